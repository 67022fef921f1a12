/*
 * Fills a scrolling row with product cards and closes the screen with the product that the user
 * taps. The control reads the products from `InternalModel`, asks the view to add a card for each,
 * and listens to the view's `ProductSelected` event. A tap and an accepted hardware dialog both
 * end in `Select`, which stores the product as the last visited one and passes it on in the
 * closing event.
 */
#include "ProductBrowser.h"

#include "app/activities/InternalModel.h"
#include "app/blocks/ColorConstants.h"
#include "app/hubs/HardwareRequiredDialog.h"
#include "foundation/util/PlatformSettings.h"

namespace Kinetra {

using namespace Engine;
using namespace Common::Kit;

void ProductBrowserPresentation::AddProduct(const ActivityGroup& product, bool isLocked) {
    using namespace ColorConstants;
    // The colors of the cards, by the ID of the product. Each color is chosen so that the picture of the product's
    // model stands out from the card.
    constexpr ColorPair colors[]{FlowBlockColors,   FlowBlockColors,  MotorBlockColors, SensorBlockColors,
                                 WidgetBlockColors, SoundBlockColors, MathBlockColors,  FlowBlockColors,
                                 MotorBlockColors,  SoundBlockColors, FlowBlockColors,  WidgetBlockColors,
                                 SensorBlockColors};
    // The remainder keeps the index inside the table for any ID: with 13 colors, ID 15 gets entry
    // 2, the motor colors.
    auto& pair = colors[std::size_t(product.Id) % std::size(colors)];
    ButtonColors face{ToColor(pair.Primary), ToColor(pair.Secondary), Ink};
    if (isLocked)
        face = {Hex(0x8FA8B2), Hex(0x6C8894), Ink};
    float size = Common::PlatformUtil::IsPhone() ? 190 : 290;
    Ref<Button> button;
    Node card = Card(product.Name, button, face,
                     Node{"Model", Anchored(Place::Center, size, size, 0, -20),
                          Image({.sprite = GetProductPicture(product, "model"),
                                 .color = Color().WithAlpha(isLocked ? 0.3f : 1),
                                 .keepsAspect = true,
                                 .receivesPointer = false})});
    if (isLocked) {
        button->SetInteractable(false);
        card.Add(Node{"Lock", Anchored(Place::Center, 80, 80, 0, -20), Piece(40, Paper),
                      Icon("ui/icons/lock.svg", 40, Ink)});
    } else {
        // The handler keeps its own copy of the product, because the reference is only good during
        // this call.
        button->Clicked.Add(this, [this, product] { ProductSelected(product); });
    }
    scrollViewContent->AddChild(card.Take());
}

Node ProductBrowserTemplate(ProductBrowserPresentation& view) {
    return CardsBrowser("Products", view);
}

void ProductBrowserControl::Start() {
    for (auto& product : InternalModel::Read().ProductActivityGroups)
        View().AddProduct(product, GetProductData(product.Id).IsLocked);
    View().ProductSelected.Add(this, &ProductBrowserControl::Select);
    Tell(NavigationTrackingEventArgs("browser_play"));
}

void ProductBrowserControl::Select(const ActivityGroup& product) {
    // Ignores further taps while the screen closes, so that one visit gives one closing event.
    if (IsLeaving())
        return;
    InternalModel::SetLastVisitedProduct(product);
    Close(ProductSelectedEventArgs(product));
}

// Acceptance is saved before the product is selected. Both dialog events stop here; other events
// climb on.
Climb ProductBrowserControl::OnNotify(const EventPtr& event) {
    if (auto accepted = As<HardwareRequiredEvents::Accepted>(event)) {
        settings.SetIsHardwareRequiredAccepted(accepted->ActivityGroup, true);
        Select(accepted->ActivityGroup);
    } else if (!As<HardwareRequiredEvents::Closed>(event)) {
        return Climb::Continue;
    }
    return Climb::Break;
}

} // namespace Kinetra
