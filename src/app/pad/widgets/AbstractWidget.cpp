/*
 * Implements what widgets share: passing on configuration, binding channels, and being shown as
 * transparent or tinted. For the latter, `SetAlpha` and `SetColorOverlay` only store their state,
 * and `UpdateGraphics` derives from both whether the live parts or a picture of them is visible.
 * The picture is taken when it is first needed and again after it was marked as outdated.
 */
#include "AbstractWidget.h"

#include "Applicators.h"
#include "app/pad/PartPicture.h"
#include "engine/ui/controls/Selectable.h"

namespace Kinetra {

using namespace Engine;

static const Color overlayColor = ToColor({255, 62, 71, 76});

void AbstractWidget::BindToChannel(std::optional<int> id) {
    for (auto channel : channels)
        channel->AssignID(id);
}

// Also lets a widget show values if it was never configured, starting with one it may have
// received already.
void AbstractWidget::Initialize() {
    hasLook = true;
    InformListeners(true);
}

void AbstractWidget::ApplyConfiguration(const WidgetConfiguration& configuration) {
    Editable = configuration.Editable;
    AddressEditable = configuration.IsAddressEditable;
    for (auto part : GetObject().FindAllInChildren<IConfigurableComponent>())
        part->ApplyConfiguration(configuration);
    // The parts have their configuration by now, so they can show the stored value. The new
    // picture is not taken here, but at the next change of transparency or tint.
    hasLook = true;
    InformListeners(true);
    MarkPreviewAsDirty();
}

CellMatrix AbstractWidget::GetBounds() const {
    // Uses the saved scale, because a short animation changes the current one when the user begins to drag the widget.
    auto size = SizeDelta() * (Definition ? Definition->Item().Scale.Flat() : Vector2{1, 1});
    // A size of 3 x 2 with a scale of 1.5 gives 4 x 3 cells. Even a tiny widget keeps one cell.
    return {std::max(Truncate(size.x), 1), std::max(Truncate(size.y), 1), !LiesBelowOthers()};
}

void AbstractWidget::SetAlpha(float alpha) {
    externalAlpha = alpha;
    UpdateGraphics();
}

void AbstractWidget::SetColorOverlay(bool enable) {
    colorOverlayEnabled = enable;
    UpdateGraphics();
}

// Replaces the parts by a picture while the widget is transparent or tinted. Otherwise the parts would shine through
// each other.
void AbstractWidget::UpdateGraphics() {
    bool isSeenThrough = externalAlpha < 1, isFlat = isSeenThrough || colorOverlayEnabled;
    auto parts = GetObject().FindChild(PartsName);
    if (isFlat && isPreviewOutdated && parts)
        TakePreview(*parts);
    // If no picture could be taken, the parts stay visible.
    bool hasPreview = isFlat && previewImage && previewImage->GetSprite();
    if (previewImage)
        previewImage->GetObject().SetActive(hasPreview);
    if (parts)
        parts->Get<Canvas>().SetEnabled(!hasPreview);

    bool isColored = colorOverlayEnabled && !isSeenThrough;
    if (isColored && !colorOverlay)
        colorOverlay = Cover("ColorOverlay", overlayColor);
    if (colorOverlay)
        colorOverlay->GetObject().SetActive(isColored);
    // A tint limits the opacity to 0.5, but a lower `externalAlpha` still counts: 0.3 stays 0.3.
    if (auto group = GetObject().Find<Group>())
        group->SetAlpha(std::min(externalAlpha, colorOverlayEnabled ? 0.5f : 1));
}

// Shows the parts at full opacity for the picture, since the group's alpha would otherwise be
// applied twice. If there is no picture, it stays marked as outdated, so the next update tries
// again.
void AbstractWidget::TakePreview(Object& parts) {
    auto group = GetObject().Find<Group>();
    float alpha = group ? group->Alpha() : 1;
    if (group)
        group->SetAlpha(1);
    parts.Get<Canvas>().SetEnabled(true);
    if (auto picture = PictureOf(parts)) {
        if (!previewImage)
            previewImage = Cover("Preview", Color());
        previewImage->SetSprite(std::move(picture));
        isPreviewOutdated = false;
    }
    if (group)
        group->SetAlpha(alpha);
}

Image& AbstractWidget::Cover(const char* name, Color color) {
    auto& object = GetObject().AddChild(name);
    object.Rect().Stretch();
    // Places the image above the parts of the widget, but below the frame that edit mode shows.
    object.SetSiblingIndex(GetObject().FindChild(PartsName)->SiblingIndex() + 1);
    return object.Add<Image>(ImageLook{.color = color, .receivesPointer = false});
}

void AbstractWidget::SetInteractable(bool on) {
    SetEnabled(on);
    // Includes inactive controls, so that they have the right state when they appear later.
    for (auto control : GetObject().FindAllInChildren<Selectable>(Inactive::Include)) {
        control->SetEnabled(on);
        control->SetInteractable(on);
    }
}

// Adds a canvas only when an order is set. Null without a canvas changes nothing.
void AbstractWidget::SetSortingOrder(std::optional<int> order) {
    auto canvas = GetObject().Find<Canvas>();
    if (!canvas && order)
        canvas = &GetObject().Add<Canvas>();
    if (canvas)
        canvas->SetSortingOrder(order);
}

void AbstractWidget::Dispose() {
    if (IsGone())
        return;
    // Unbinds before `Disposed` is raised, so that listeners deal with a widget that is no longer
    // connected but still exists.
    BindToChannel(std::nullopt);
    Disposed();
    GetObject().Destroy();
}

} // namespace Kinetra
