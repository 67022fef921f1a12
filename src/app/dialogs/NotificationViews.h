#pragma once

#include "app/agents/BackNavigationStack.h"
#include "app/services/PolicyTexts.h"
#include "foundation/ui/dialogs/NotificationPresenter.h"
#include "foundation/ui/kit/Kit.h"

// Notifications, which are cards above every screen. `NotificationPresenter` shows them:
//
//     presenter.Show<NotificationView>(std::make_shared<NotificationData>(NotificationData{...}), false);
namespace Kinetra {

enum class ViewType { Medium, Large, XLarge };

// All texts may contain rich-text markup. A button without text is hidden.
struct NotificationData {
    ViewType Type = ViewType::Medium;
    // Called with true for OK, and with false if the card is closed in any other way. If the asker is destroyed, the
    // card closes without a call.
    std::function<void(bool)> ResponseAction{};
    std::optional<Engine::Ref<const Engine::Trackable>> Asker{};
    bool ShowCloseButton = false;
    std::string HeaderText{}, BodyText{}, OkButtonText{}, CancelButtonText{};
    bool IsDeleting = false; // shows a bin and a red OK button
};

struct SmallNotificationData {
    int lifeTimeInSeconds = 5;
    std::string bodyText{}, notificationIcon{}; // the icon is the path of a packaged picture
};

struct HardwareRequiredNotificationData {
    std::string prefab; // path of the picture that shows what to plug in
};

struct LegalConsentData {
    std::function<void()> OnConsentGiven{};
    LegalContent Content{};
    std::string ConsentText{};
};

// A card that drops in from above, tilted, and leaves in the same way. If it has a `Background`, the screen behind it
// darkens.
class CardView : public Common::BaseNotificationView, public IMediator {
public:
    Engine::Ref<Engine::Object> Container;
    Engine::Ref<Engine::Graphic> Background;

    void Show(std::function<void()> onComplete) override;
    void Hide(std::function<void()> onComplete) override;
    // Receives no events. The card is only an `IMediator` because it owns an entry in the `BackNavigationStack`.
    void Notify(const EventPtr&) override {}

    BackNavigationStack* wayBack = nullptr; // lets the back key close the card; null if the key must not do this

protected:
    virtual void Dismiss() { RequestClosingNotification(); }

private:
    void Place(float progress);
    void Fade(float alpha, std::function<void()> onComplete = {});

    Tweening::FloatTweener tweener, fade;
};

class NotificationView final : public CardView {
public:
    Engine::Ref<Engine::Text> Header, Body;
    Engine::Ref<Common::Kit::LabelButton> CancelButton, OkButton;
    Engine::Ref<Engine::Button> closeButton;
    Engine::Ref<Engine::Image> ContentBackground;
    Engine::Ref<Engine::Object> bin;

    void SetContent(const NotificationData& data);
    void Created() override;
    void Update() override;

protected:
    void Dismiss() override { Answer(false); }

private:
    void Answer(bool yes);

    std::function<void(bool)> responseAction;
    std::optional<Engine::Ref<const Engine::Trackable>> asker;
};

// A short message that closes by itself.
class SmallNotificationView final : public CardView {
public:
    Engine::Ref<Engine::Text> bodyText;
    Engine::Ref<Engine::Image> icon;

    void SetContent(const SmallNotificationData& data);
    void Show(std::function<void()> onComplete) override;
    void Update() override;

private:
    int lifeTimeInSeconds = 0;
    std::optional<double> timeOfCreation; // when the message appeared; empty while no message is shown
};

// Asks a yes-or-no question. The card is shown immediately, above all screens and other notifications:
//
//     Ask(notifications, *this, {.ResponseAction = [this](bool yes) { ... },
//                                .BodyText = TextOf("kinetra/DeleteOwnBlock"),
//                                .OkButtonText = TextOf("kinetra/Yes"),
//                                .CancelButtonText = TextOf("kinetra/No")});
void Ask(Common::NotificationPresenter& notifications, const Engine::Trackable& asker, NotificationData question);

// Shows a short message that something has failed.
void ShowFailure(Common::NotificationPresenter& notifications, std::string text, int seconds = 2);

class HardwareRequiredNotificationView final : public CardView {
public:
    Engine::Ref<Engine::Button> closeButton;
    Engine::Ref<Engine::Image> content;

    void SetContent(const HardwareRequiredNotificationData& data);
    void Created() override;
};

class LegalConsentView final : public CardView {
public:
    Engine::Ref<Engine::ScrollView> scrollView;
    Engine::Ref<Engine::Slider> scrollBar; // only visible in development mode
    Engine::Ref<Engine::Object> controls;  // the switch and the buttons below the texts
    Engine::Ref<Common::Kit::LabelButton> continueButton, declineButton;
    Engine::Ref<Common::Kit::AnimatedToggle> consentToggle;
    Engine::Ref<Engine::Text> consentText;
    Engine::Ref<Engine::Button> consentButton; // makes `consentText` react to taps, which toggle the switch
    Engine::Ref<Engine::Object> more;          // contains `arrow`; visible while there is more text below
    Engine::Ref<Engine::Button> arrow;

    void SetContent(const LegalConsentData& data);
    void Created() override;
    void Update() override;

private:
    struct Line {
        enum Kind { Title, Header, Paragraph };
        std::string text;
        Kind kind;
    };
    static void Collect(const LegalContent& content, std::vector<Line>& lines);
    static Engine::Routine LayOut(Engine::Ref<LegalConsentView> view, std::vector<Line> lines);
    void OnConsentChanged(bool hasConsent);

    std::function<void()> onContinue;
    double lastScrolledAt = -1; // when the text was last moving or not yet at its end
};

class KinetraNotificationViewFactory final : public Common::INotificationViewFactory {
public:
    explicit KinetraNotificationViewFactory(BackNavigationStack& newWayBack) : wayBack(newWayBack) {}
    Common::BaseNotificationView* Create(std::type_index viewType) override;

private:
    BackNavigationStack& wayBack;
    Engine::Ref<Engine::Object> notificationCenter;
};

} // namespace Kinetra
