/*
 * Finds the row for the type of a requested agent and runs its function, which builds the view and
 * the control and passes both to `Begin`. An unknown type throws.
 */
#include "AgentTable.h"

#include "engine/core/Guard.h"

namespace Kinetra {

void AgentTable::Create(CreateControlEventArgs& request, Engine::Object& defaultPlace) const {
    auto row = rows.find(request.Control);
    if (row == rows.end())
        throw std::out_of_range("Received unexpected create control event of type: " + Engine::NameOf(request.Control));
    row->second.create(request, request.PresentationRoot ? *request.PresentationRoot : defaultPlace);
}

void AgentTable::BuildViews(Engine::Object& place) const {
    for (auto& [control, row] : rows)
        row.buildView(place);
}

void AgentTable::Begin(CreateControlEventArgs& request, AnyControl& control, Presentation& view, bool hidden,
                       std::unique_ptr<Engine::Object> object, Engine::Object& place) {
    control.parent = request.Parent;
    control.view = &view;
    place.AddChild(std::move(object));
    // Hides the view before the control begins, because `Start` may already show it again.
    if (hidden)
        view.HideImmediate();
    control.Begin(request, hidden);
}

} // namespace Kinetra
