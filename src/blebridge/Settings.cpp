/*
 * Provides the fixed list of GATT services with their characteristics, and turns a filter made of
 * such services into JSON text. `ReadFilter` in `RadioPlugin.cpp` reads the same format.
 */
#include "Settings.h"

#include "Types.h"

namespace Ble {

const std::vector<GattService>& GattService::AllServices() {
    // Built once, at the first call, so the returned reference stays valid for later callers.
    static const std::vector<GattService> services = [] {
        using namespace Constants;
        using namespace OAD::Characteristics;
        auto notified = [](std::string_view uuid) { return GattCharacteristic{std::string(uuid), true}; };
        auto silent = [](std::string_view uuid) { return GattCharacteristic{std::string(uuid), false}; };
        return std::vector<GattService>{
            {std::string(HUBKIT::V3_SERVICE), {notified(HUBKIT::V3_CHARACTERISTIC)}},
            {std::string(HUBKIT::V3_BOOTLOADER_SERVICE), {notified(HUBKIT::V3_BOOTLOADER_CHARACTERISTIC)}},
            {std::string(OAD::SERVICE),
             {notified(IMAGE_NOTIFY), notified(IMAGE_BLOCK_REQUEST), silent(COUNT), silent(STATUS), notified(CONTROL)}},
        };
    }();
    return services;
}

std::string ToText(const BleSettings::Filtering& filter) {
    // Puts a comma before each item except the first: no items give `[]`, and two give `[a,b]`.
    auto list = [](const auto& items, auto toText) {
        std::string text;
        for (auto& item : items)
            text += (text.empty() ? "" : ",") + toText(item);
        return "[" + text + "]";
    };
    // Writes `NotifyValue` as the text "True" or "False" and not as a JSON boolean, because
    // `ReadFilter` compares it with "True".
    auto characteristic = [](const GattCharacteristic& item) {
        return R"({"Uuid":")" + item.Uuid + R"(","NotifyValue":")" + (item.NotifyValue ? "True" : "False") + R"("})";
    };
    auto service = [&](const GattService& item) {
        return R"({"Uuid":")" + item.Uuid + R"(","Characteristics":)" + list(item.Characteristics, characteristic) +
               "}";
    };
    return R"({"GattServices":)" + list(filter.GattServices, service) + "}";
}

} // namespace Ble
