#pragma once

#include "Events.h"
#include "Presentation.h"

#include <exception>
#include <typeindex>

namespace Kinetra {

// Whether an event continues to the parent.
enum class Climb { Continue, Break };

class AnyControl;

// Requests a new agent. The root creates it from its `AgentTable` before `Notify` returns.
struct CreateControlEventArgs : EventArgs {
    explicit CreateControlEventArgs(std::type_index control) : Control(control) {}

    std::type_index Control;
    // The parent object of the view. If it is null, the view becomes a child of the root's object.
    Engine::Ref<Engine::Object> PresentationRoot;
    Engine::Ref<IMediator> Parent;
    std::shared_ptr<void> Options;   // points to the `Options` of the control's class
    Engine::Ref<AnyControl> Created; // the new agent, or null if it has already ended

    template <class TControl>
    bool Is() const {
        return Control == typeid(TControl);
    }
};

struct ControlEventArgs : EventArgs {
    explicit ControlEventArgs(AnyControl& newControl);
    Engine::Ref<AnyControl> Control;
    template <class T>
    bool Is() const {
        return dynamic_cast<T*>(Control.Get());
    }
};
struct ControlCreatedEventArgs : ControlEventArgs {
    using ControlEventArgs::ControlEventArgs;
};
struct ControlDisposedEventArgs : ControlEventArgs {
    using ControlEventArgs::ControlEventArgs;
};

struct NoOptions {};

// The control of an agent: it makes the decisions, and is a component of the same object as the view. It sends events
// only to its parent, and requests its children from the root.
//
// A control may be disposed while one of its own functions runs, and more than once. The function can still finish,
// because the object exists until the end of the frame, but every `Ref` to the control is already null.
class AnyControl : public Engine::Component, public IMediator {
public:
    // Controls that set this to true begin hidden, and show their view themselves.
    static constexpr bool BeginsHidden = false;

    // Receives the events of all agents below this one in the tree, unless an agent in between stops them.
    void Notify(const EventPtr& event) final;

    // Ends the agent at once, without hiding the view first. Its children end before it.
    void Dispose();
    // Hides the view, then disposes the agent and calls back. Doesn't call back if the agent is already disposed, or if
    // its parent is disposed first.
    void DisposeAsync(std::function<void()> onComplete = {});
    // Returns whether this agent or one of its ancestors is leaving.
    bool IsLeaving() const;

protected:
    // Override this to fill the view and to subscribe to its events. Called once, after the parents have received
    // `ControlCreatedEventArgs` and the view is shown (unless `BeginsHidden`).
    virtual void Start() {}
    virtual Climb OnNotify(const EventPtr& /*event*/) { return Climb::Continue; }
    // Override this to clean up. Called once, before the children are disposed.
    virtual void Disposing() {}

    void Tell(const EventPtr& event) const;
    template <std::derived_from<EventArgs> TEvent>
    void Tell(TEvent event) const {
        Tell(EventPtr(std::make_shared<TEvent>(std::move(event))));
    }

    // Disables input, hides the view, disposes the agent, and then sends the event to the parent.
    void Close(EventPtr event = nullptr);
    template <std::derived_from<EventArgs> TEvent>
    void Close(TEvent event) {
        Close(EventPtr(std::make_shared<TEvent>(std::move(event))));
    }
    // Disables input and the back key. For controls that have something to finish before `Close`, such as saving.
    void BeginLeaving();

    // Sets what the back key does, until `PopWayBack` or the end of the agent. While the agent leaves, the key does
    // nothing.
    void PushWayBack(std::function<void()> action) { Tell(BackNavigationPushEventArgs(*this, std::move(action))); }
    void PopWayBack() { Tell(BackNavigationPopEventArgs(*this)); }

    // Creates and starts a child agent. Returns null if the child or this agent has already been disposed.
    template <class TControl>
    Engine::Ref<TControl> CreateChild(Engine::Ref<Engine::Object> presentationRoot = {},
                                      typename TControl::Options options = {}) {
        auto request = MakeRequest<TControl>(*this, presentationRoot, std::move(options));
        Request(request);
        return static_cast<TControl*>(request->Created.Get());
    }

private:
    template <class, class>
    friend class Control;
    friend class AgentTable;
    friend class Root;

    template <class TControl>
    static std::shared_ptr<CreateControlEventArgs>
    MakeRequest(IMediator& parent, Engine::Ref<Engine::Object> presentationRoot, typename TControl::Options options) {
        auto request = std::make_shared<CreateControlEventArgs>(typeid(TControl));
        request->Parent = parent;
        request->PresentationRoot = presentationRoot;
        request->Options = std::make_shared<typename TControl::Options>(std::move(options));
        return request;
    }
    void Request(const EventPtr& request) const;
    void Begin(CreateControlEventArgs& request, bool hidden);

    Engine::Ref<IMediator> parent;
    Presentation* view = nullptr;
    std::vector<Engine::Ref<AnyControl>> children;
    std::vector<std::function<void()>> afterwards;
    bool isLeaving = false, isHiding = false, isDisposed = false;
};

inline ControlEventArgs::ControlEventArgs(AnyControl& newControl) : Control(newControl) {}

// The base class of all controls:
//
//     class BlockHelpControl final : public Control<BlockHelpPresentation> {
//     public:
//         explicit BlockHelpControl(ITexts& newTexts) : texts(newTexts) {}
//         void Start() override {
//             View().CloseClicked.Add(this, [this] { Close(BlockHelpClosedEventArgs()); });
//             PushWayBack([this] { Close(BlockHelpClosedEventArgs()); });
//         }
//     ...
//
// If an agent has options, `TOptions` is their type. `CreateChild` and `Root::Open` take their values.
template <class TPresentation, class TOptions = NoOptions>
class Control : public AnyControl {
public:
    using PresentationType = TPresentation;
    using Options = TOptions;

protected:
    TPresentation& View() const { return static_cast<TPresentation&>(*view); }
};

} // namespace Kinetra
