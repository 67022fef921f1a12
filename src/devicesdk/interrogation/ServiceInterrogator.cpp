#include "ServiceInterrogator.h"

#include "devicesdk/device/VoxaDevice.h"
#include "devicesdk/protocol/ProtocolUtils.h"

namespace Voxa {

static Logger::ILog& log = Logger::LogManager::GetLogger("Voxa.ServiceInterrogator");

namespace {

std::string KeyOf(PortInformationType information) {
    return "PI:" + ToText(information);
}

std::string KeyOfMode(int mode) {
    return "PMI:" + std::to_string(mode);
}

} // namespace

// What is known about one mode, and the responses that are still pending.
struct ServiceInterrogator::Mode {
    VoxaModeInformation information;
    CheckList<PortModeInformationType> waitingFor;
};

ServiceInterrogator::ServiceInterrogator(VoxaDevice& newDevice, VoxaConnectInfo newConnectInfo,
                                         std::function<void()> onMinorProgress, OnCompletion newOnCompletion)
    : device(newDevice),
      connectInfo(std::move(newConnectInfo)),
      onCompletion(std::move(newOnCompletion)),
      cache(connectInfo.Type, connectInfo.HardwareRevision, connectInfo.SoftwareRevision),
      waitingFor(std::move(onMinorProgress), [this] { Complete(); }) {
    log.Debug("ServiceInterrogator created for ", device->DeviceID(), " port ", connectInfo.PortID);
}

void ServiceInterrogator::Initialize() {
    auto self = HoldSelf();
    waitingFor.Suspend();
    Ask(PortInformationType::MODE_INFO);
    waitingFor.Resume();
}

template <class Request>
bool ServiceInterrogator::AnswerFromCache(const Request& request) {
    auto answer = cache.LookupInfo(request);
    if constexpr (requires { request.mode; })
        log.Debug("Using cached answer for ", request.portID, "#", request.mode, "/", request.information, " ? ",
                  answer ? "True" : "False");
    else
        log.Debug("Using cached answer for ", request.portID, "/", request.information, " ? ",
                  answer ? "True" : "False");
    if (!answer)
        return false;
    try {
        Take(*answer);
        return true;
    } catch (const std::exception& error) {
        log.Warn("Error using cache lookup result: ", error.what());
        return false;
    }
}

void ServiceInterrogator::Ask(PortInformationType information) {
    MessagePortInformationRequest request{.portID = static_cast<std::uint8_t>(connectInfo.PortID),
                                          .information = information};
    if (AnswerFromCache(request))
        return;
    waitingFor.MarkAsPending(KeyOf(information));
    device->SendMessage(request);
}

void ServiceInterrogator::AskMode(Mode& mode) {
    using enum PortModeInformationType;
    mode.waitingFor.Suspend();
    for (auto information : {NAME, RAW, PCT, SI, SYMBOL, MAPPING, VALUE_FORMAT}) {
        MessagePortModeInformationRequest request{.portID = static_cast<std::uint8_t>(connectInfo.PortID),
                                                  .mode = static_cast<std::uint8_t>(mode.information.Number),
                                                  .information = information};
        if (AnswerFromCache(request))
            continue;
        mode.waitingFor.MarkAsPending(information);
        device->SendMessage(request);
    }
    mode.waitingFor.Resume();
}

void ServiceInterrogator::HandleMessage(const VoxaMessage& message) {
    auto self = HoldSelf();
    Visit(
        message, [&]<class M>(const M& own) requires requires { own.informationType; } {
            auto key = KeyOf(own.informationType);
            if (!waitingFor.Find(key))
                return;
            Take(message);
            cache.PopulateWith(message);
            waitingFor.CheckOff(key);
        },
        [&]<class M>(const M& own) requires requires {
            own.mode;
            own.information;
        } {
            cache.PopulateWith(message);
            auto found = waitingFor.Find(KeyOfMode(own.mode));
            if (!found)
                return;
            auto mode = *found;
            Take(message);
            mode->waitingFor.CheckOff(own.information);
        });
}

void ServiceInterrogator::Take(const VoxaMessage& answer) {
    auto mode = [&](const auto& own) -> VoxaModeInformation& {
        return (*waitingFor.Find(KeyOfMode(own.mode)))->information;
    };
    Visit(
        answer, [&](const MessagePortInformationModeInfo& own) { TakeModeCount(own); },
        [&](const MessagePortInformationAllowedCombinations& own) {
            modeInformation.AllowedModeCombinations = ParseAllowedCombinations(own);
            modeInformation.AllowedModeCombinationMasks = ParseAllowedCombinationMasks(own);
        },
        [&](const MessagePortModeInformationName& own) {
            log.Debug(own.ClassName, " portId:", own.portID, "/", own.information, " NAME:", own.name);
            mode(own).Name = own.name;
        },
        [&](const MessagePortModeInformationSymbol& own) { mode(own).Symbol = own.symbol; },
        [&](const MessagePortModeInformationRaw& own) {
            mode(own).MinRaw = own.minRaw;
            mode(own).MaxRaw = own.maxRaw;
        },
        [&](const MessagePortModeInformationPct& own) {
            mode(own).MinPct = own.minPct;
            mode(own).MaxPct = own.maxPct;
        },
        [&](const MessagePortModeInformationSI& own) {
            mode(own).MinSI = own.minSI;
            mode(own).MaxSI = own.maxSI;
        },
        [&](const MessagePortModeInformationValueFormat& own) {
            auto& information = mode(own);
            information.ValueFormatDataSetCount = own.valueFormatCount;
            information.ValueFormatDataSetType = static_cast<VoxaModeInformationValueFormatType>(own.valueFormatType);
            information.ValueFormatFigures = own.valueFormatFigures;
            information.ValueFormatDecimals = own.valueFormatDecimals;
        });
}

void ServiceInterrogator::TakeModeCount(const MessagePortInformationModeInfo& answer) {
    modeInformation.ModeCount = answer.modeCount;
    modeInformation.InputModes = ProtocolUtils::IntegerListFromBitSet(answer.inputModes);
    modeInformation.OutputModes = ProtocolUtils::IntegerListFromBitSet(answer.outputModes);
    modeInformation.AttachedIOModeInformation.resize(answer.modeCount);
    if (answer.capabilities & MessagePortInformationModeInfo::CombinableCapability)
        Ask(PortInformationType::ALLOWED_MODE_COMBINATIONS);
    for (int number = 0; number < answer.modeCount; ++number) {
        auto mode = std::make_shared<Mode>(
            Mode{{}, {[this] { waitingFor.MinorProgressDidHappen(); }, [this, number] { CompleteMode(number); }}});
        mode->information.Number = number;
        waitingFor.MarkAsPending(KeyOfMode(number), mode);
        AskMode(*mode);
    }
}

void ServiceInterrogator::CompleteMode(int number) {
    auto key = KeyOfMode(number);
    modeInformation.AttachedIOModeInformation.at(static_cast<std::size_t>(number)) =
        (*waitingFor.Find(key))->information;
    waitingFor.CheckOff(key);
}

void ServiceInterrogator::Complete() {
    cache.CompletedPopulating();
    onCompletion(connectInfo, std::move(modeInformation));
}

void ServiceInterrogator::ReportMissing(std::string& report) const {
    waitingFor.ReportMissing(report, [](std::string& text, const std::shared_ptr<Mode>& mode) {
        if (!mode)
            return;
        text += " [";
        mode->waitingFor.ReportMissing(text);
        text += " ]";
    });
}

} // namespace Voxa
