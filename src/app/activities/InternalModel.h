#pragma once

#include "Activity.h"

namespace Kinetra {

// The groups that activities belong to. When the user opens a product, its group moves to the front of
// `ProductActivityGroups`.
struct InternalModel {
    std::string Version = "5.10.0.0";
    std::vector<ActivityGroup> ProductActivityGroups{
        {12, "OrbitRover", "orbit-rover"},        {11, "Alpine Gondola", "alpine-gondola"},
        {10, "Freight Runner", "freight-runner"}, {9, "Coach Runner", "coach-runner"},
        {8, "Concert Keys", "concert-keys"},      {7, "Mudlark", "mudlark"},
        {6, "Gloom Manor", "gloom-manor"},        {5, "Parade Express", "parade-express"},
        {3, "Metro Commuter", "metro-commuter"},  {4, "Metro Freight", "metro-freight"},
        {2, "Caped Squad", "caped-squad"}};
    ActivityGroup FreeplayActivityGroup{0, "Freeplay", "freeplay"};       // the user's own activities
    ActivityGroup ControllerActivityGroup{1, "Controller", "controller"}; // the control pads for new activities

    // Returns the stored model, or the default values above if it is missing or damaged.
    static InternalModel Read();
    // After an update of the app, puts new products in front of the stored ones, and removes outdated ones.
    static void Update();
    // Moves the product to the front of `ProductActivityGroups`.
    static void SetLastVisitedProduct(const ActivityGroup& product);

    void Members(Common::JsonMembers& json);
};

struct ProductData {
    int Id = 0;
    std::string_view TrackingName;
    bool HardwareRequired = false;
    bool IsLocked = false; // whether a lock covers the product, because it has no activities yet
};

// Returns the fixed properties of a product. If the product is unknown, logs a warning and returns empty data.
ProductData GetProductData(int productId);
// Returns a picture of the product, or null if it doesn't exist. `name` is "model" or "hardware", or for products with
// several activities also "background" or "logo".
Engine::SpritePtr GetProductPicture(const ActivityGroup& product, std::string_view name);

} // namespace Kinetra
