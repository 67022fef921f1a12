#pragma once

#include "DeviceType.h"
#include "MessageCodec.h"

#include <cstdint>
#include <span>
#include <string>
#include <variant>
#include <vector>

// The messages between the app and a hub. Create a message by naming its fields, and handle received messages by type:
//
//     device.SendMessage(MessageHubProperty{.property = HubProperty::NAME, .operation = HubPropertyOperation::RESET});
//
//     Visit(ParseMessage(packet),
//           [&](const MessagePortValueSingle& value) { ... },
//           [&](const PortMetadataRelated auto& answer) { interrogation.Handle(answer); });
//
// A field of a received message may have a value that its enumeration has no name for. The message is still valid,
// unless the field is the message type or a selector (see MessageCodec.h).
namespace Voxa {

using Engine::ToText;

enum class VoxaMessageType : std::uint8_t {
    PROPERTY = 0x01,
    ACTION = 0x02,
    ALERT = 0x03,
    ATTACHED_IO = 0x04,
    ERROR = 0x05,
    FIRMWARE_BOOT_MODE = 0x10,
    PORT_INFORMATION_REQUEST = 0x21,
    PORT_MODE_INFORMATION_REQUEST = 0x22,
    PORT_INPUT_FORMAT_SETUP_SINGLE = 0x41,
    PORT_INPUT_FORMAT_SETUP_COMBINED = 0x42,
    PORT_INFORMATION = 0x43,
    PORT_MODE_INFORMATION = 0x44,
    PORT_VALUE_SINGLE = 0x45,
    PORT_VALUE_COMBINED = 0x46,
    PORT_INPUT_FORMAT_SINGLE = 0x47,
    PORT_INPUT_FORMAT_COMBINED = 0x48,
    VIRTUAL_PORT_SETUP = 0x61,
    PORT_OUTPUT_COMMAND = 0x81,
    PORT_OUTPUT_COMMAND_FEEDBACK = 0x82,
};

// Messages about the hub as a whole.

enum class HubProperty : std::uint8_t {
    NAME = 1,
    BUTTON,
    FIRMWARE_VERSION,
    HARDWARE_VERSION,
    RSSI,
    BATTERY_VOLTAGE,
    BATTERY_TYPE,
    MANUFACTURER_NAME,
    RADIO_FIRMWARE_VERSION,
    WIRELESS_PROTOCOL_VERSION,
    HARDWARE_SYSTEM_TYPE,
    HARDWARE_NETWORK_ID,
    PRIMARY_MAC_ADDRESS,
    SECONDARY_MAC_ADDRESS,
    HARDWARE_NETWORK_FAMILY,
    BATTERY_CHARGING_STATUS,
    BATTERY_CHARGE_VOLTAGE_PRESENT,
    SPEAKER_VOLUME,
};

// The hub sends UPDATE. All other operations are requests to the hub.
enum class HubPropertyOperation : std::uint8_t {
    SET = 1,
    ENABLE_UPDATES,
    DISABLE_UPDATES,
    RESET,
    REQUEST_UPDATE,
    UPDATE,
};

bool CanBeSubscribedTo(HubProperty property);
bool CanBeSet(HubProperty property);

struct MessageHubProperty {
    std::uint8_t hubID = 0;
    HubProperty property{};
    HubPropertyOperation operation{};
    Bytes payload{};
    VOXA_MESSAGE(MessageHubProperty, VoxaMessageType::PROPERTY, property, operation, payload)
};

enum class HubAction : std::uint8_t {
    SWITCH_OFF = 1,
    DISCONNECT,
    VCC_PORT_CONTROL_ON,
    VCC_PORT_CONTROL_OFF,
    ACTIVATE_BUSY_INDICATION,
    DEACTIVATE_BUSY_INDICATION,
    REBOOT,
    // Only hubs send the following actions, as announcements:
    WILL_SWITCH_OFF = 0x30,
    WILL_DISCONNECT,
    WILL_GO_INTO_BOOT_MODE,
    WILL_LOCK_MEM,
    WILL_REBOOT,
};

struct MessageHubAction {
    std::uint8_t hubID = 0;
    HubAction action{};
    VOXA_MESSAGE(MessageHubAction, VoxaMessageType::ACTION, action)
};

enum class HubAlert : std::uint8_t { LOW_VOLTAGE = 1, HIGH_CURRENT, LOW_SIGNAL_STRENGTH, HIGH_POWER_USE };
enum class HubAlertOperation : std::uint8_t { ENABLE_UPDATES = 1, DISABLE_UPDATES, REQUEST_UPDATE, UPDATE };

bool IsSupportedByHub(HubAlert alert, const DeviceType& deviceType);
bool CanBeSubscribedTo(HubAlert alert);

struct MessageHubAlert {
    std::uint8_t hubID = 0;
    HubAlert alert{};
    HubAlertOperation operation{};
    Bytes payload{};
    VOXA_MESSAGE(MessageHubAlert, VoxaMessageType::ALERT, alert, operation, payload)
};

enum class ErrorType : std::uint8_t { ACK = 1, NACK, BUFFER_OVERFLOW, TIMEOUT, COMMAND_NOT_RECOGNIZED, INVALID_USE };

struct MessageError {
    std::uint8_t hubID = 0;
    std::uint8_t commandID = 0; // the type of the message that the hub responds to
    ErrorType errorType{};
    Bytes payload{};
    VOXA_MESSAGE(MessageError, VoxaMessageType::ERROR, commandID, errorType, payload)
};

// Makes a hub restart into its bootloader. Never log the content, which is the text from `BootModeGuard`.
struct MessageFirmwareBootMode {
    std::uint8_t hubID = 0;
    Bytes rawInputValues{};
    VOXA_MESSAGE(MessageFirmwareBootMode, VoxaMessageType::FIRMWARE_BOOT_MODE, rawInputValues)
};

// Requests to drive two ports as one, and to separate them again.

struct MessageVirtualPortSetupDisconnect {
    static constexpr std::uint8_t subCommand = 0;
    std::uint8_t hubID = 0;
    std::uint8_t portID = 0;
    VOXA_MESSAGE(MessageVirtualPortSetupDisconnect, VoxaMessageType::VIRTUAL_PORT_SETUP, subCommand, portID)
};

struct MessageVirtualPortSetupConnect {
    static constexpr std::uint8_t subCommand = 1;
    std::uint8_t hubID = 0;
    std::uint8_t portA = 0, portB = 0;
    VOXA_MESSAGE(MessageVirtualPortSetupConnect, VoxaMessageType::VIRTUAL_PORT_SETUP, subCommand, portA, portB)
};

// Messages about what is attached to a port.

namespace Protocol {

// The same numbers as in `Voxa::IOType`, but with the names that appear in logged messages. A type without a name here
// is logged as a number.
enum class IOType : std::uint16_t {
    IO_TYPE_GENERIC = 0,
    IO_TYPE_MOTOR = 1,
    IO_TYPE_TRAIN_MOTOR = 2,
    IO_TYPE_LIGHT = 8,
    IO_TYPE_VOLTAGE = 20,
    IO_TYPE_CURRENT = 21,
    IO_TYPE_PIEZO_TONE_PLAYER = 22,
    IO_TYPE_RGB_LIGHT = 23,
    IO_TYPE_TILT_SENSOR = 34,
    IO_TYPE_MOTION_SENSOR = 35,
    IO_TYPE_GLINT_SENSOR = 37,
    IO_TYPE_MOTOR_WITH_TACHO = 38,
    IO_TYPE_INTERNAL_MOTOR_WITH_TACHO = 39,
    IO_TYPE_INTERNAL_TILT_SENSOR_THREE_AXIS = 40,
    IO_TYPE_QX_MOTOR = 41,
    IO_TYPE_SOUND_PLAYER = 42,
    IO_TYPE_COLOR_SENSOR = 43,
    IO_TYPE_MOVE_SENSOR = 44,
    IO_TYPE_GANTRIX_MOTOR_LARGE = 46,
    IO_TYPE_GANTRIX_MOTOR_EXTRA_LARGE = 47,
    IO_TYPE_GANTRIX_AZURE_ANGULAR_MOTOR_MEDIUM = 48,
    IO_TYPE_GANTRIX_AZURE_ANGULAR_MOTOR_LARGE = 49,
    IO_TYPE_GANTRIX_3_AXIS_GESTURE = 54,
    IO_TYPE_REMOTE_CONTROL_BUTTON_SENSOR = 55,
    IO_TYPE_GANTRIX_3_AXIS_ACCELEROMETER = 57,
    IO_TYPE_GANTRIX_3_AXIS_GYRO_SENSOR = 58,
    IO_TYPE_GANTRIX_3_AXIS_ORIENTATION_SENSOR = 59,
    IO_TYPE_GANTRIX_TEMPERATURE_SENSOR = 60,
    IO_TYPE_GANTRIX_COLOR_SENSOR = 61,
    IO_TYPE_GANTRIX_DISTANCE_SENSOR = 62,
    IO_TYPE_GANTRIX_FORCE_SENSOR = 63,
    IO_TYPE_ZINTLE_LED_MATRIX = 64,
    IO_TYPE_GANTRIX_AZURE_ANGULAR_MOTOR_SMALL = 65,
    IO_TYPE_ZUNDRA_VM = 66,
    IO_TYPE_ORRIN_GAME_ENGINE = 70,
    IO_TYPE_ORRIN_GESTURE = 71,
    IO_TYPE_ORRIN_DISPLAY = 72,
    IO_TYPE_ORRIN_TAG = 73,
    IO_TYPE_ORRIN_PANTS = 74,
    IO_TYPE_CHARGING_LIGHT = 78,
    IO_TYPE_ORRIN_FRIENDSHIP = 85,
};

using Engine::ToText;

} // namespace Protocol

struct MessageHubAttachedIODetached {
    static constexpr std::uint8_t eventType = 0;
    std::uint8_t hubID = 0;
    std::uint8_t portID = 0;
    VOXA_MESSAGE(MessageHubAttachedIODetached, VoxaMessageType::ATTACHED_IO, portID, eventType)
};

struct MessageHubAttachedIOAttached {
    static constexpr std::uint8_t eventType = 1;
    std::uint8_t hubID = 0;
    std::uint8_t portID = 0;
    Protocol::IOType ioType{};
    VoxaRevision hardwareRevision{}, firmwareRevision{};
    VOXA_MESSAGE(MessageHubAttachedIOAttached, VoxaMessageType::ATTACHED_IO, portID, eventType, ioType,
                 hardwareRevision, firmwareRevision)
};

// Reports that the hub now drives two ports as one.
struct MessageHubAttachedIOVirtualAttached {
    static constexpr std::uint8_t eventType = 2;
    std::uint8_t hubID = 0;
    std::uint8_t portID = 0;
    Protocol::IOType ioType{};
    std::uint8_t portA = 0, portB = 0;
    VOXA_MESSAGE(MessageHubAttachedIOVirtualAttached, VoxaMessageType::ATTACHED_IO, portID, eventType, ioType, portA,
                 portB)
};

// Messages about what a port and its modes can do.

enum class PortInformationType : std::uint8_t { VALUE, MODE_INFO, ALLOWED_MODE_COMBINATIONS };

enum class PortModeInformationType : std::uint8_t {
    NAME,
    RAW,
    PCT,
    SI,
    SYMBOL,
    MAPPING,
    VALUE_FORMAT = 0x80,
};

struct MessagePortInformationRequest {
    std::uint8_t hubID = 0;
    std::uint8_t portID = 0;
    PortInformationType information{};
    VOXA_MESSAGE(MessagePortInformationRequest, VoxaMessageType::PORT_INFORMATION_REQUEST, portID, information)
};

struct MessagePortModeInformationRequest {
    std::uint8_t hubID = 0;
    std::uint8_t portID = 0;
    std::uint8_t mode = 0;
    PortModeInformationType information{};
    VOXA_MESSAGE(MessagePortModeInformationRequest, VoxaMessageType::PORT_MODE_INFORMATION_REQUEST, portID, mode,
                 information)
};

struct MessagePortInformationModeInfo {
    static constexpr auto informationType = PortInformationType::MODE_INFO;
    static constexpr std::uint8_t CombinableCapability = 0x04;
    std::uint8_t hubID = 0;
    std::uint8_t portID = 0;
    std::uint8_t capabilities = 0;
    std::uint8_t modeCount = 0;
    std::uint16_t inputModes = 0, outputModes = 0; // one bit for each mode
    VOXA_MESSAGE(MessagePortInformationModeInfo, VoxaMessageType::PORT_INFORMATION, portID, informationType,
                 capabilities, modeCount, inputModes, outputModes)
};

struct MessagePortInformationAllowedCombinations {
    static constexpr auto informationType = PortInformationType::ALLOWED_MODE_COMBINATIONS;
    std::uint8_t hubID = 0;
    std::uint8_t portID = 0;
    Bytes allowedCombinations{}; // 16 bits for each combination, with one bit for each mode
    VOXA_MESSAGE(MessagePortInformationAllowedCombinations, VoxaMessageType::PORT_INFORMATION, portID, informationType,
                 allowedCombinations)
};

// Both functions return the combinations of modes that the port allows, as lists of mode numbers or as bit masks. They
// throw an exception if the last combination is incomplete.
std::vector<std::vector<int>> ParseAllowedCombinations(const MessagePortInformationAllowedCombinations& message);
std::vector<std::uint32_t> ParseAllowedCombinationMasks(const MessagePortInformationAllowedCombinations& message);

struct MessagePortModeInformationName {
    static constexpr auto information = PortModeInformationType::NAME;
    std::uint8_t hubID = 0;
    std::uint8_t portID = 0;
    std::uint8_t mode = 0;
    std::string name{};
    VOXA_MESSAGE(MessagePortModeInformationName, VoxaMessageType::PORT_MODE_INFORMATION, portID, mode, information,
                 name)
};

struct MessagePortModeInformationRaw {
    static constexpr auto information = PortModeInformationType::RAW;
    std::uint8_t hubID = 0;
    std::uint8_t portID = 0;
    std::uint8_t mode = 0;
    float minRaw = 0, maxRaw = 0;
    VOXA_MESSAGE(MessagePortModeInformationRaw, VoxaMessageType::PORT_MODE_INFORMATION, portID, mode, information,
                 minRaw, maxRaw)
};

struct MessagePortModeInformationPct {
    static constexpr auto information = PortModeInformationType::PCT;
    std::uint8_t hubID = 0;
    std::uint8_t portID = 0;
    std::uint8_t mode = 0;
    float minPct = 0, maxPct = 0;
    VOXA_MESSAGE(MessagePortModeInformationPct, VoxaMessageType::PORT_MODE_INFORMATION, portID, mode, information,
                 minPct, maxPct)
};

struct MessagePortModeInformationSI {
    static constexpr auto information = PortModeInformationType::SI;
    std::uint8_t hubID = 0;
    std::uint8_t portID = 0;
    std::uint8_t mode = 0;
    float minSI = 0, maxSI = 0;
    VOXA_MESSAGE(MessagePortModeInformationSI, VoxaMessageType::PORT_MODE_INFORMATION, portID, mode, information, minSI,
                 maxSI)
};

struct MessagePortModeInformationSymbol {
    static constexpr auto information = PortModeInformationType::SYMBOL;
    std::uint8_t hubID = 0;
    std::uint8_t portID = 0;
    std::uint8_t mode = 0;
    std::string symbol{};
    VOXA_MESSAGE(MessagePortModeInformationSymbol, VoxaMessageType::PORT_MODE_INFORMATION, portID, mode, information,
                 symbol)
};

struct MessagePortModeInformationMapping {
    static constexpr auto information = PortModeInformationType::MAPPING;
    std::uint8_t hubID = 0;
    std::uint8_t portID = 0;
    std::uint8_t mode = 0;
    std::uint8_t mappingOutput = 0, mappingInput = 0;
    VOXA_MESSAGE(MessagePortModeInformationMapping, VoxaMessageType::PORT_MODE_INFORMATION, portID, mode, information,
                 mappingOutput, mappingInput)
};

enum class ModeInformationValueFormatType : std::uint8_t { TYPE_8BIT, TYPE_16BIT, TYPE_32BIT, TYPE_FLOAT };

// Returns the size in bytes of one data set (one of the numbers that make up a value), or 0 for an unknown type.
int ByteSize(ModeInformationValueFormatType type);

struct MessagePortModeInformationValueFormat {
    static constexpr auto information = PortModeInformationType::VALUE_FORMAT;
    std::uint8_t hubID = 0;
    std::uint8_t portID = 0;
    std::uint8_t mode = 0;
    std::uint8_t valueFormatCount = 0; // number of data sets
    ModeInformationValueFormatType valueFormatType{};
    std::uint8_t valueFormatFigures = 0, valueFormatDecimals = 0;
    VOXA_MESSAGE(MessagePortModeInformationValueFormat, VoxaMessageType::PORT_MODE_INFORMATION, portID, mode,
                 information, valueFormatCount, valueFormatType, valueFormatFigures, valueFormatDecimals)
};

// Messages about the values that a port reports.

struct MessagePortInputFormatSetupSingle {
    std::uint8_t hubID = 0;
    std::uint8_t portID = 0;
    std::uint8_t mode = 0;
    std::uint32_t deltaInterval = 0;
    bool notificationEnabled = false;
    VOXA_MESSAGE(MessagePortInputFormatSetupSingle, VoxaMessageType::PORT_INPUT_FORMAT_SETUP_SINGLE, portID, mode,
                 deltaInterval, notificationEnabled)
};

struct MessagePortInputFormatSingle {
    std::uint8_t hubID = 0;
    std::uint8_t portID = 0;
    std::uint8_t mode = 0;
    std::uint32_t deltaInterval = 0;
    bool notificationEnabled = false;
    VOXA_MESSAGE(MessagePortInputFormatSingle, VoxaMessageType::PORT_INPUT_FORMAT_SINGLE, portID, mode, deltaInterval,
                 notificationEnabled)
};

enum class PortInputFormatSetupCombinedSubCommandTypeEnum : std::uint8_t {
    SET_MODE_AND_DATA = 1,
    LOCK = 2,
    UNLOCK_AND_START_MULTI_UPDATE_ENABLED = 3,
    UNLOCK_AND_START_MULTI_UPDATE_DISABLED = 4,
    RESET = 6,
};

struct MessagePortInputFormatSetupCombined {
    std::uint8_t hubID = 0;
    std::uint8_t portID = 0;
    PortInputFormatSetupCombinedSubCommandTypeEnum subCommand{};
    // With SET_MODE_AND_DATA, these bytes select what the port reports. The first byte is the index of an allowed
    // combination of modes. Each further byte stands for one data set: the high four bits are its mode, the low four
    // bits its index in this mode.
    Bytes rawInputValue{};
    VOXA_MESSAGE(MessagePortInputFormatSetupCombined, VoxaMessageType::PORT_INPUT_FORMAT_SETUP_COMBINED, portID,
                 subCommand, rawInputValue)
};

struct MessagePortInputFormatCombined {
    std::uint8_t hubID = 0;
    std::uint8_t portID = 0;
    std::uint8_t combinedControlByte = 0;
    std::uint16_t dataSetPointer = 0;
    VOXA_MESSAGE(MessagePortInputFormatCombined, VoxaMessageType::PORT_INPUT_FORMAT_COMBINED, portID,
                 combinedControlByte, dataSetPointer)

    int CombinationIndex() const { return combinedControlByte & 0x0F; }
    bool MultiUpdateEnabled() const { return combinedControlByte & 0x80; }
};

struct MessagePortValueSingle {
    std::uint8_t hubID = 0;
    std::uint8_t portID = 0;
    Bytes rawInputValue{};
    VOXA_MESSAGE(MessagePortValueSingle, VoxaMessageType::PORT_VALUE_SINGLE, portID, rawInputValue)
};

struct MessagePortValueCombined {
    std::uint8_t hubID = 0;
    std::uint8_t portID = 0;
    std::uint16_t datasetBitmask = 0; // hubs send the high byte first, so receivers must swap the two bytes
    Bytes rawInputValues{};
    VOXA_MESSAGE(MessagePortValueCombined, VoxaMessageType::PORT_VALUE_COMBINED, portID, datasetBitmask, rawInputValues)
};

// Commands for a port, and the feedback to them.

enum class PortOutputCommandSubCommandTypeEnum : std::uint8_t {
    NO_OPERATION = 0x00,
    START_POWER_MOTOR_ONE_AND_TWO = 0x02,
    SET_ACC_TIME = 0x05,
    SET_DEC_TIME = 0x06,
    START_SPEED = 0x07,
    START_SPEED_MOTOR_ONE_AND_TWO = 0x08,
    SPEED_FOR_TIME = 0x09,
    SPEED_FOR_TIME_MOTOR_ONE_AND_TWO = 0x0A,
    START_SPEED_FOR_DEGREES = 0x0B,
    START_SPEED_FOR_DEGREES_MOTOR_ONE_AND_TWO = 0x0C,
    START_SPEED_GOTO_ABSOLUTE_POSITION = 0x0D,
    START_SPEED_GOTO_ABSOLUTE_POSITION_MOTOR_ONE_AND_TWO = 0x0E,
    PRESET_ENCODER_MOTOR_ONE_AND_TWO = 0x14,
    SET_RGB_COLOR_NO = 0x40,
    SET_RGB_RAW = 0x41,
    ACTIVATE_BEHAVIOR = 0x4A,
    DEACTIVATE_BEHAVIOR = 0x4B,
    DIRECT_WRITE = 0x50,
    DIRECT_MODE_WRITE = 0x51,
};

struct MessagePortOutputCommand {
    std::uint8_t hubID = 0;
    std::uint8_t portID = 0;
    std::uint8_t startupAndCompletion = 0;
    PortOutputCommandSubCommandTypeEnum subCommand{};
    Bytes payload{};
    VOXA_MESSAGE(MessagePortOutputCommand, VoxaMessageType::PORT_OUTPUT_COMMAND, portID, startupAndCompletion,
                 subCommand, payload)
};

struct MessagePortOutputCommandFeedback {
    std::uint8_t hubID = 0;
    std::uint8_t portID = 0;
    std::uint8_t feedback = 0;
    Bytes optionalFeedback{}; // two bytes for each further port: its number and its feedback
    VOXA_MESSAGE(MessagePortOutputCommandFeedback, VoxaMessageType::PORT_OUTPUT_COMMAND_FEEDBACK, portID, feedback,
                 optionalFeedback)
};

using VoxaMessage = std::variant<
    MessageHubProperty, MessageHubAction, MessageHubAlert, MessageHubAttachedIODetached, MessageHubAttachedIOAttached,
    MessageHubAttachedIOVirtualAttached, MessageError, MessageFirmwareBootMode, MessageVirtualPortSetupDisconnect,
    MessageVirtualPortSetupConnect, MessagePortInformationRequest, MessagePortModeInformationRequest,
    MessagePortInformationModeInfo, MessagePortInformationAllowedCombinations, MessagePortModeInformationName,
    MessagePortModeInformationRaw, MessagePortModeInformationPct, MessagePortModeInformationSI,
    MessagePortModeInformationSymbol, MessagePortModeInformationMapping, MessagePortModeInformationValueFormat,
    MessagePortInputFormatSetupSingle, MessagePortInputFormatSetupCombined, MessagePortValueSingle,
    MessagePortValueCombined, MessagePortInputFormatSingle, MessagePortInputFormatCombined, MessagePortOutputCommand,
    MessagePortOutputCommandFeedback>;

// Groups of messages about one port, for handlers that accept several types.
template <class M>
concept PortConnectivityRelated = M::msgType == VoxaMessageType::ATTACHED_IO;

template <class M>
concept PortMetadataRelated =
    M::msgType == VoxaMessageType::PORT_INFORMATION_REQUEST ||
    M::msgType == VoxaMessageType::PORT_MODE_INFORMATION_REQUEST || M::msgType == VoxaMessageType::PORT_INFORMATION ||
    M::msgType == VoxaMessageType::PORT_MODE_INFORMATION;

template <class M>
concept PortDynamicsRelated =
    M::msgType == VoxaMessageType::PORT_INPUT_FORMAT_SETUP_SINGLE ||
    M::msgType == VoxaMessageType::PORT_INPUT_FORMAT_SETUP_COMBINED ||
    M::msgType == VoxaMessageType::PORT_VALUE_COMBINED || M::msgType == VoxaMessageType::PORT_INPUT_FORMAT_SINGLE ||
    M::msgType == VoxaMessageType::PORT_INPUT_FORMAT_COMBINED || M::msgType == VoxaMessageType::PORT_OUTPUT_COMMAND;

// Parses a packet, which must contain exactly one message. For an invalid packet, throws an exception that describes
// the error.
VoxaMessage ParseMessage(std::span<const std::uint8_t> packet);
Bytes UnparseMessage(const VoxaMessage& message);
std::string ToText(const VoxaMessage& message);

} // namespace Voxa
