/*
 * Stores the activity groups as one JSON text in the preferences. `Update` and
 * `SetLastVisitedProduct` read the whole model, change it and write it back, so the order of the
 * product list survives a restart. The product properties come from a constant table instead,
 * which is linked to the groups only by the id.
 */
#include "InternalModel.h"

#include "engine/draw/Assets.h"
#include "engine/services/Preferences.h"
#include "foundation/logging/LogFactory.h"

namespace Kinetra {

static Logging::ILog& logger = Logging::LogFactory::Create("Kinetra.InternalModel");

constexpr const char* fileName = "InternalModel.json";

static void Write(const InternalModel& model) {
    Engine::Preferences::Current().SetText(fileName, Common::SerializeToJson(model, {.compact = true}));
}

void InternalModel::Members(Common::JsonMembers& json) {
    json("version", Version);
    json("product-activity-groups", ProductActivityGroups);
    json("freeplay-activity-group", FreeplayActivityGroup);
    json("controller-activity-group", ControllerActivityGroup);
}

InternalModel InternalModel::Read() {
    auto text = Engine::Preferences::Current().GetText(fileName);
    if (text.empty())
        return {};
    try {
        return Common::DeserializeJson<InternalModel>(text);
    } catch (const Common::JsonException& error) {
        logger.Warn("The stored products cannot be read: ", error.what());
        return {};
    }
}

void InternalModel::Update() {
    auto stored = Read();
    InternalModel update;
    // Also returns if nothing readable is stored, because `Read` then yields the defaults, which
    // have the current version.
    if (stored.Version == update.Version)
        return;
    auto isIn = [](const std::vector<ActivityGroup>& groups) {
        return [&groups](const ActivityGroup& group) {
            return std::ranges::count(groups, group.Id, &ActivityGroup::Id) > 0;
        };
    };
    auto& products = update.ProductActivityGroups;
    auto kept = stored.ProductActivityGroups;
    // Must run before the next line shortens `products`, otherwise no stored product would be
    // kept. For example, with 3, 12, 99 stored and 12, 11, 3 in the update, `kept` becomes 3, 12
    // and `products` becomes 11, so the result is 11, 3, 12.
    std::erase_if(kept, std::not_fn(isIn(products)));
    std::erase_if(products, isIn(stored.ProductActivityGroups));
    products.insert(products.end(), kept.begin(), kept.end());
    stored.ProductActivityGroups = products;
    stored.Version = update.Version;
    Write(stored);
}

void InternalModel::SetLastVisitedProduct(const ActivityGroup& product) {
    auto model = Read();
    auto& products = model.ProductActivityGroups;
    auto visited = std::ranges::find(products, product.Id, &ActivityGroup::Id);
    if (visited == products.end())
        return;
    // Shifts the products before the visited one back by one place and keeps their order: 12, 11,
    // 10, 9 becomes 10, 12, 11, 9 after a visit to 10.
    std::rotate(products.begin(), visited, visited + 1);
    Write(model);
}

ProductData GetProductData(int productId) {
    static constexpr ProductData products[]{
        {12, "487230", true, false}, {11, "48497", true, false}, {10, "48385", true, false}, {9, "48386", true, false},
        {8, "48162", true, false},   {7, "00000", true, false},  {6, "48051", true, false},  {5, "48508", true, false},
        {3, "48273", true, false},   {4, "48274", true, false},  {2, "48619", true, false}};
    // Searches by id, so the order of the table does not matter.
    auto found = std::ranges::find(products, productId, &ProductData::Id);
    if (found != std::end(products))
        return *found;
    logger.Warn("Box data is null for id ", productId);
    return {};
}

Engine::SpritePtr GetProductPicture(const ActivityGroup& product, std::string_view name) {
    return Engine::LoadSprite("products/" + product.ContextId + "/" + std::string(name) + ".svg");
}

} // namespace Kinetra
