#include "VoxaService.h"

#include "devicesdk/device/VoxaDevice.h"

#include <stdexcept>

namespace Voxa {

namespace {
[[noreturn]] void Missing() {
    throw std::logic_error("not built yet");
}
} // namespace

VoxaService::VoxaService(VoxaDevice&, VoxaConnectInfo, VoxaAttachedIOModeInformation) {}
const std::string& VoxaService::ServiceName() const {
    Missing();
}
ServiceState VoxaService::State() const {
    Missing();
}
const VoxaConnectInfo& VoxaService::ConnectInfo() const {
    Missing();
}
IVoxaDevice& VoxaService::Device() const {
    Missing();
}
const VoxaAttachedIOModeInformation& VoxaService::ModeInformation() const {
    Missing();
}
const VoxaModeInformation* VoxaService::ModeInformationForModeNo(int) const {
    Missing();
}
const VoxaModeInformation* VoxaService::ModeInformationForModeName(std::string_view) const {
    Missing();
}
const VoxaInputFormat* VoxaService::InputFormat() const {
    Missing();
}
const VoxaInputFormatCombined* VoxaService::InputFormatCombined() const {
    Missing();
}
const VoxaValue* VoxaService::ValueForMode(int) const {
    Missing();
}
VoxaInputFormat VoxaService::DefaultInputFormat() const {
    Missing();
}
void VoxaService::UpdateInputFormat(const VoxaInputFormat&) {
    Missing();
}
void VoxaService::UpdateCurrentInputFormatWithNewMode(int) {
    Missing();
}
void VoxaService::AddCombinedMode(int, int) {
    Missing();
}
void VoxaService::ActivateCombinedModes() {
    Missing();
}
void VoxaService::ResetCombinedModesConfiguration() {
    Missing();
}
void VoxaService::SendReadValueRequest() {
    Missing();
}
void VoxaService::SendResetStateRequest() {
    Missing();
}
void VoxaService::SendCommand(const VoxaServiceCommand&, Completion) {
    Missing();
}
void VoxaService::DidChangeState(ServiceState) {
    Missing();
}
void VoxaService::ResetQuaDisconnect() {
    Missing();
}
void VoxaService::HandleMessage(const MessagePortInputFormatSingle&) {
    Missing();
}
void VoxaService::HandleMessage(const MessagePortInputFormatCombined&) {
    Missing();
}
void VoxaService::HandleMessage(const MessagePortValueCombined&) {
    Missing();
}
bool VoxaService::DidUpdateValueData(ByteReader&) {
    Missing();
}
void VoxaService::DidReceiveFeedback(std::uint8_t) {
    Missing();
}

} // namespace Voxa
