#pragma once

#include "app/activities/ActivityPersistence.h"
#include "app/activities/UserSettings.h"
#include "app/agents/Control.h"
#include "foundation/ui/dialogs/NotificationPresenter.h"
#include "foundation/ui/kit/Kit.h"
#include "foundation/util/LocalizedTexts.h"
#include "foundation/util/PlatformSettings.h"

namespace Kinetra {

struct SettingsServices {
    Common::PackagedTexts& texts;
    SettingsProvider& settings;
    Common::NotificationPresenter& notifications;
    ActivityPersistence& activities;
};

inline constexpr float SectionPadding = 28, SettingHeight = 72;

// Builds a section: a header above scrolling rows. Rows can also be added later, to `scrollRect`.
template <class... Rows>
Engine::Node Section(std::string name, const std::string& headerKey, Engine::Ref<Engine::ScrollView>& scrollRect,
                     Rows&&... rows) {
    using namespace Engine;
    using namespace Common::Kit;
    float margin = std::max(SectionPadding, Common::PlatformUtil::ScreenMargin());
    Node header = Words(headerKey, Title());
    header.Add(LayoutElement({.minimumHeight = 100}));
    return {std::move(name), Stretched(), Column({.padding = {SectionPadding, 0, margin, 0}, .expandWidth = true}),
            std::move(header),
            Scrolling(scrollRect, {.spacing = 16, .padding = {0, 28, 0, 36}}, std::forward<Rows>(rows)...)};
}

// Builds the row of a setting: an optional icon, a name, and on the right the control that changes the setting.
Engine::Node SettingRow(const char* icon, const std::string& key, Engine::Node control);

// A row that opens a page of the settings or a web page.
class LinkRow final : public Common::Kit::SinkingButton {
public:
    Engine::Ref<Engine::Text> label;
};
Engine::Built<LinkRow> LinkTo(const std::string& key = {});

} // namespace Kinetra
