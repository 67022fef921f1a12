/*
 * Connects the permission interface with a Java class on Android. The constructor reads the
 * system's own permission and feature names into two tables. Requests use these tables to turn a
 * type into names, and OnNativeMessageReceived uses them in the opposite direction to find the
 * type for the names in a message. Status queries call Java directly, while the outcome of a
 * request comes back as a message.
 */
#include "AndroidRequester.h"

#include "engine/core/Text.h"

#include <iostream>
#include <stdexcept>

namespace Ble {

namespace {

// Returns whether the device runs at least the Android version with this letter. Older versions do not know the letter,
// so reading its constant throws.
bool HasVersion(Engine::IAndroidRuntime& runtime, const std::string& letter, const char* level) {
    auto deviceLevel = runtime.FindClass("android.os.Build$VERSION")->Field<int>("SDK_INT");
    try {
        // Reading the constant is inside the try block because the exception is the expected
        // result on older versions and simply means false.
        return deviceLevel >= runtime.FindClass("android.os.Build$VERSION_CODES")->Field<int>(letter);
    } catch (const std::exception& error) {
        std::cout << "Could not access " << letter << "_VERSION_CODE - API < " << level << " - SDK_INT=" << deviceLevel
                  << " : exception message : " << error.what() << std::endl;
        return false;
    }
}

// Recognizes the first text by its address and not by its content, so repeated texts still get
// their separators. An empty list gives an empty text.
std::string Join(const std::vector<std::string>& texts, std::string_view separator) {
    std::string joined;
    for (auto& text : texts)
        joined.append(&text == &texts.front() ? "" : separator).append(text);
    return joined;
}

// Removes the text up to the next "|" from `rest` and returns it.
std::string_view TakePart(std::string_view& rest) {
    auto part = rest.substr(0, rest.find('|'));
    // The extra 1 skips the separator, and the minimum covers the last part, which has none. From
    // "A|B" the first call removes 2 characters and leaves "B". The second would remove 2 but is
    // limited to 1, which leaves an empty text. Further calls return empty parts.
    rest.remove_prefix(std::min(part.size() + 1, rest.size()));
    return part;
}

// Ignores case, so "True" is accepted. An empty text, as from a message without a result, throws.
bool ParseBool(std::string_view text) {
    auto lower = Engine::ToLowerAscii(text);
    if (lower != "true" && lower != "false")
        throw std::invalid_argument("Native input not in a valid format.");
    return lower == "true";
}

// Waits for one frame before it raises the event, so that a caller of a status query gets the
// answer after the query has returned, and not in the middle of it.
template <class Changed, class Type>
Engine::Routine ReportInNextFrame(Engine::Ref<AndroidRequester> requester, Changed changed, Type type, bool value) {
    co_await Engine::NextFrame();
    ((*requester).*changed)(type, value);
}

} // namespace

AndroidRequester::AndroidRequester(Engine::IAndroidRuntime& runtime)
    : fragment(runtime.FindClass("brezo.voxa.modules.permissions.PermissionsFragment")) {
    // Must come before the first use of Fragment(), which reads the static field for the instance.
    fragment->Call("initialize");

    auto manifest = runtime.FindClass("android.Manifest$permission");
    auto read = [&](std::initializer_list<const char*> names) {
        Permissions values;
        for (auto name : names)
            values.push_back(manifest->Field<std::string>(name));
        return values;
    };
    // The entries must be in the order of PermissionType, because Of uses the type as an index.
    // The names depend on the system: version Q and later use the fine location permission, and
    // Bluetooth has permissions of its own only from version S on. Before that its list is empty.
    permissions = {
        HasVersion(runtime, "Q", "29") ? read({"ACCESS_FINE_LOCATION"}) : read({"ACCESS_COARSE_LOCATION"}),
        read({"READ_EXTERNAL_STORAGE", "WRITE_EXTERNAL_STORAGE"}),
        read({"RECORD_AUDIO"}),
        HasVersion(runtime, "S", "31") ? read({"BLUETOOTH_SCAN", "BLUETOOTH_CONNECT"}) : Permissions(),
    };

    auto settings = runtime.FindClass("android.provider.Settings");
    auto location = settings->Field<std::string>("ACTION_LOCATION_SOURCE_SETTINGS");
    // Indexed by FeatureType, so the order matters here too. Bluetooth has separate actions for
    // switching it on and for opening its settings, while location uses the settings page for
    // both.
    features = {{
        {runtime.FindClass("android.bluetooth.BluetoothAdapter")->Field<std::string>("ACTION_REQUEST_ENABLE"),
         settings->Field<std::string>("ACTION_BLUETOOTH_SETTINGS")},
        {location, location},
    }};
}

void AndroidRequester::OnNativeMessageReceived(std::string_view nativeMessage) {
    auto kind = TakePart(nativeMessage);
    auto subject = TakePart(nativeMessage);
    auto result = TakePart(nativeMessage);
    if (kind == "OnPermissionChanged") {
        // The result is parsed before the subject, so a message with two invalid parts is reported
        // as a wrong format and not as an unknown permission.
        bool granted = ParseBool(result);
        OnPermissionChanged(ParsePermissions(subject), granted);
    } else if (kind == "OnFeatureChanged") {
        bool on = ParseBool(result);
        OnFeatureChanged(ParseFeature(subject), on);
    }
}

// Finds the type whose joined names equal the text exactly, so the message must list the names in
// the order of the table. On versions before S, "OnPermissionChanged||true" has an empty subject,
// which equals the joined empty list of Bluetooth and gives that type.
PermissionType AndroidRequester::ParsePermissions(std::string_view text) const {
    for (auto type :
         {PermissionType::Bluetooth, PermissionType::Location, PermissionType::Storage, PermissionType::Microphone})
        if (Join(Of(type), ",") == text)
            return type;
    std::string message = "Unable to map ";
    // Replaces the commas, so that the text has the same form as the expected lists in the
    // message.
    for (char character : text)
        message += character == ',' ? std::string(" - ") : std::string(1, character);
    throw std::invalid_argument(message + "\nFromString BluetoothPermissions " +
                                Join(Of(PermissionType::Bluetooth), " - ") + "\nFromString LocationPermissions " +
                                Join(Of(PermissionType::Location), " - "));
}

FeatureType AndroidRequester::ParseFeature(std::string_view text) const {
    for (auto type : {FeatureType::Bluetooth, FeatureType::Location})
        if (Of(type).requestIdentifier == text)
            return type;
    throw std::invalid_argument("Unable to find matching feature to " + std::string(text));
}

// Java answers at once, but the event follows in the next frame. Listeners can therefore still be
// added right after this call.
void AndroidRequester::RequestPermissionStatus(PermissionType type) {
    bool granted = Fragment()->Call<bool>("hasPermissions", Of(type));
    StartRoutine(ReportInNextFrame(this, &AndroidRequester::OnPermissionChanged, type, granted));
}

// Returns without a result. The decision arrives later in OnNativeMessageReceived.
void AndroidRequester::RequestPermission(PermissionType type) {
    Fragment()->Call("requestPermission", Of(type));
}

void AndroidRequester::RequestFeatureStatus(FeatureType type) {
    bool on = Fragment()->Call<bool>("hasFeature", Of(type).requestIdentifier);
    StartRoutine(ReportInNextFrame(this, &AndroidRequester::OnFeatureChanged, type, on));
}

void AndroidRequester::RequestFeature(FeatureType type) {
    Fragment()->Call("requestFeature", Of(type).requestIdentifier);
}

void AndroidRequester::RequestOpenSettings() {
    Fragment()->Call("openAppSettings");
}

// Uses the identifier of the settings page. The one for requests would ask to switch Bluetooth on
// instead.
void AndroidRequester::RequestOpenFeaturePage(FeatureType type) {
    Fragment()->Call("openFeaturePage", Of(type).settingsIdentifier);
}

} // namespace Ble
