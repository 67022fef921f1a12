#pragma once

#include "app/agents/BackNavigationStack.h"
#include "app/services/PolicyTexts.h"
#include "foundation/ui/dialogs/NotificationPresenter.h"
#include "foundation/ui/kit/Kit.h"

// The cards above every screen, as the presenter shows them:
//
//     presenter.Show<NotificationView>(std::make_shared<NotificationData>(NotificationData{...}), false);
namespace Kinetra {

enum class ViewType { Medium, Large, XLarge };

// All texts may be marked up. An answer without words has no button.
struct NotificationData {
    ViewType Type = ViewType::Medium;
    // Hears true for OK, and false for all other ways out. Once the asker is gone, nobody hears, and the card goes.
    std::function<void(bool)> ResponseAction{};
    std::optional<Engine::Ref<const Engine::Trackable>> Asker{};
    bool ShowCloseButton = false;
    std::string HeaderText{}, BodyText{}, OkButtonText{}, CancelButtonText{};
    bool IsDeleting = false; // OK is red, below the picture of a bin
};

struct SmallNotificationData {
    int lifeTimeInSeconds = 5;
    std::string bodyText{}, notificationIcon{}; // a picture among the packaged ones
};

struct HardwareRequiredNotificationData {
    std::string prefab; // the picture that tells what to plug in
};

struct LegalConsentData {
    std::function<void()> OnConsentGiven{};
    LegalContent Content{};
    std::string ConsentText{};
};

// Drops in from above, tilted, while the screen behind gets dark, and leaves as it came.
class CardView : public Common::BaseNotificationView, public IMediator {
public:
    Engine::Ref<Engine::Object> Container;
    Engine::Ref<Engine::Graphic> Background; // or none

    void Show(std::function<void()> onComplete) override;
    void Hide(std::function<void()> onComplete) override;
    // It only owns its way back.
    void Notify(const EventPtr&) override {}

    BackNavigationStack* wayBack = nullptr; // as long as the key closes the card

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

// A line that goes by itself.
class SmallNotificationView final : public CardView {
public:
    Engine::Ref<Engine::Text> bodyText;
    Engine::Ref<Engine::Image> icon;

    void SetContent(const SmallNotificationData& data);
    void Show(std::function<void()> onComplete) override;
    void Update() override;

private:
    int lifeTimeInSeconds = 0;
    std::optional<double> timeOfCreation; // while it counts
};

// A question of yes or no, at once and above every screen:
//
//     Ask(notifications, *this, {.ResponseAction = [this](bool yes) { ... },
//                                .BodyText = TextOf("kinetra/DeleteOwnBlock"),
//                                .OkButtonText = TextOf("kinetra/Yes"),
//                                .CancelButtonText = TextOf("kinetra/No")});
void Ask(Common::NotificationPresenter& notifications, const Engine::Trackable& asker, NotificationData question);

// A short word about something that did not work.
void ShowFailure(Common::NotificationPresenter& notifications, std::string text);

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
    Engine::Ref<Engine::Slider> scrollBar; // for developers
    Engine::Ref<Engine::Object> controls;  // below the texts
    Engine::Ref<Common::Kit::LabelButton> continueButton, declineButton;
    Engine::Ref<Common::Kit::AnimatedToggle> consentToggle;
    Engine::Ref<Engine::Text> consentText;
    Engine::Ref<Engine::Button> consentButton; // the words beside the switch
    Engine::Ref<Engine::Object> more;          // over the lower edge of the texts, while some are below it
    Engine::Ref<Engine::Button> arrow;         // in there, goes on to them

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
};

// Makes the views, below one object of their own.
class KinetraNotificationViewFactory final : public Common::INotificationViewFactory {
public:
    explicit KinetraNotificationViewFactory(BackNavigationStack& newWayBack) : wayBack(newWayBack) {}
    Common::BaseNotificationView* Create(std::type_index viewType) override;

private:
    BackNavigationStack& wayBack;
    Engine::Ref<Engine::Object> notificationCenter;
};

} // namespace Kinetra
