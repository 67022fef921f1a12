#pragma once

#include "Activity.h"

namespace Kinetra {

// The groups that activities belong to. Products stand in the order in which the user saw them last.
struct InternalModel {
    std::string Version = "5.10.0.0";
    std::vector<ActivityGroup> ProductActivityGroups{
        {12, "OrbitRover", "orbit-rover"},        {11, "Alpine Gondola", "alpine-gondola"},
        {10, "Freight Runner", "freight-runner"}, {9, "Coach Runner", "coach-runner"},
        {8, "Concert Keys", "concert-keys"},      {7, "Mudlark", "mudlark"},
        {6, "Gloom Manor", "gloom-manor"},        {5, "Parade Express", "parade-express"},
        {3, "Metro Commuter", "metro-commuter"},  {4, "Metro Freight", "metro-freight"},
        {2, "Caped Squad", "caped-squad"}};
    ActivityGroup FreeplayActivityGroup{0, "Freeplay", "freeplay"};       // the user's own
    ActivityGroup ControllerActivityGroup{1, "Controller", "controller"}; // control pads, of which copies are made

    // The stored model; the one above where that is nothing, or damaged.
    static InternalModel Read();
    // Brings the products of this version into the stored ones, new ones first.
    static void Update();
    // Moves it to the front.
    static void SetLastVisitedProduct(const ActivityGroup& product);

    void Members(Common::JsonMembers& json);
};

// What else is known about a product.
struct ProductData {
    int Id = 0;
    std::string_view TrackingName;
    bool HardwareRequired = false;
    bool IsLocked = false; // as long as it has no activities
};

// Empty, with a warning, for an unknown one.
ProductData GetProductData(int productId);
// "model", "hardware"; of products with several activities also "background" and "logo". None where there is none.
Engine::SpritePtr GetProductPicture(const ActivityGroup& product, std::string_view name);

} // namespace Kinetra
