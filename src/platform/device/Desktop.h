#pragma once

#include "engine/services/Clipboard.h"
#include "engine/services/System.h"

#include <QObject>

namespace Platform {

class SystemClipboard : public Engine::Clipboard {
public:
    std::string GetText() const override;
    void SetText(std::string text) override;
};

class Desktop : public Engine::System {
public:
    Desktop();
    void OpenLink(const std::string& address) override;
    void Quit(int exitCode) override;
    void KeepScreenOn(bool on) override;
    std::int64_t MemoryInUse() const override;

private:
    void Inhibit(bool on);

    bool keepsScreenOn = false; // whether the screen stays on while the app is in front
    QObject listener;
};

} // namespace Platform
