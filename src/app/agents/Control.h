#pragma once

#include "Events.h"
#include "Presentation.h"

#include <exception>
#include <typeindex>

namespace Kinetra {

// What becomes of an event that passes by.
enum class Climb { Continue, Break };

class AnyControl;

// Asks for a new agent; the root's table builds it within the call.
struct CreateControlEventArgs : EventArgs {
    explicit CreateControlEventArgs(std::type_index control) : Control(control) {}

    std::type_index Control;
    Engine::Ref<Engine::Object> PresentationRoot; // where its view lies; none: where the root puts it
    Engine::Ref<IMediator> Parent;
    std::shared_ptr<void> Options; // of the control's own type
    std::function<void(AnyControl&)> OnComplete;

    template <class TControl>
    bool Is() const {
        return Control == typeid(TControl);
    }
};

struct ControlEventArgs : EventArgs {
    explicit ControlEventArgs(AnyControl& newControl);
    Engine::Ref<AnyControl> Control;
    template <class T>
    bool Is() const {
        return dynamic_cast<T*>(Control.Get());
    }
};
struct ControlCreatedEventArgs : ControlEventArgs {
    using ControlEventArgs::ControlEventArgs;
};
struct ControlDisposedEventArgs : ControlEventArgs {
    using ControlEventArgs::ControlEventArgs;
};

struct NoOptions {};

// The half of an agent that decides. It sits on its view's object and lives as long; it talks to its parent only, and
// asks for its children. It may end inside any of its own calls, more than once, and with its parent: what it is stays
// usable to the end of the frame, what others hold of it reads as none.
class AnyControl : public Engine::Component, public IMediator {
public:
    // True for an agent that waits unseen until it shows itself.
    static constexpr bool BeginsHidden = false;

    // What comes from below.
    void Notify(const EventPtr& event) final;

    // Ends the agent at once, its children first.
    void Dispose();
    // Lets the view leave before. The callback belongs to the parent, and goes with it.
    void DisposeAsync(std::function<void()> onComplete = {});
    // True also while an agent above it leaves.
    bool IsLeaving() const;

protected:
    // Everybody has heard that it exists, its view is shown and wired: now it fills it and listens to it.
    virtual void Start() {}
    virtual Climb OnNotify(const EventPtr& /*event*/) { return Climb::Continue; }
    // Once, before its children end.
    virtual void Disposing() {}

    void Tell(const EventPtr& event) const;
    template <std::derived_from<EventArgs> TEvent>
    void Tell(TEvent event) const {
        Tell(EventPtr(std::make_shared<TEvent>(std::move(event))));
    }

    // Closes the agent and tells when it has gone: input off, the view leaves, the agent ends, the event goes up.
    void Close(EventPtr event = nullptr);
    template <std::derived_from<EventArgs> TEvent>
    void Close(TEvent event) {
        Close(EventPtr(std::make_shared<TEvent>(std::move(event))));
    }
    // For who has something to finish before `Close`, such as saving: input and back key rest from here on.
    void BeginLeaving();

    // What the back key does from now on. It is taken back by itself when the agent ends or leaves.
    void PushWayBack(std::function<void()> action) { Tell(BackNavigationPushEventArgs(*this, std::move(action))); }
    void PopWayBack() { Tell(BackNavigationPopEventArgs(*this)); }

    // The new agent is handed over within the call.
    template <class TControl>
    void CreateChild(std::function<void(TControl&)> onComplete, Engine::Ref<Engine::Object> presentationRoot = {},
                     typename TControl::Options options = {}) {
        Request(MakeRequest<TControl>(*this, std::move(onComplete), presentationRoot, std::move(options)));
    }

private:
    template <class, class>
    friend class Control;
    friend class AgentTable;
    friend class Root;

    template <class TControl>
    static std::shared_ptr<CreateControlEventArgs>
    MakeRequest(IMediator& parent, std::function<void(TControl&)> onComplete,
                Engine::Ref<Engine::Object> presentationRoot, typename TControl::Options options) {
        auto request = std::make_shared<CreateControlEventArgs>(typeid(TControl));
        request->Parent = parent;
        request->PresentationRoot = presentationRoot;
        request->Options = std::make_shared<typename TControl::Options>(std::move(options));
        if (onComplete)
            request->OnComplete = [onComplete = std::move(onComplete)](AnyControl& made) {
                onComplete(static_cast<TControl&>(made));
            };
        return request;
    }
    void Request(const EventPtr& request) const;
    void Begin(CreateControlEventArgs& request, bool hidden);

    Engine::Ref<IMediator> parent;
    Presentation* view = nullptr; // on the same object
    std::vector<Engine::Ref<AnyControl>> children;
    std::vector<std::function<void()>> afterwards;
    bool isLeaving = false, isHiding = false, isDisposed = false;
};

inline ControlEventArgs::ControlEventArgs(AnyControl& newControl) : Control(newControl) {}

// The base of every agent:
//
//     class BlockHelpControl final : public Control<BlockHelpPresentation> {
//     public:
//         explicit BlockHelpControl(ITexts& newTexts) : texts(newTexts) {}
//         void Start() override {
//             View().CloseClicked.Add(this, [this] { Close(BlockHelpClosedEventArgs()); });
//             PushWayBack([this] { Close(BlockHelpClosedEventArgs()); });
//         }
//     ...
//
// An agent with options names their type; who requests it hands them over.
template <class TPresentation, class TOptions = NoOptions>
class Control : public AnyControl {
public:
    using PresentationType = TPresentation;
    using Options = TOptions;

protected:
    TPresentation& View() const { return static_cast<TPresentation&>(*view); }
};

} // namespace Kinetra
