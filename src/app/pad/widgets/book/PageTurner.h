#pragma once

#include "engine/ui/Pointers.h"
#include "engine/ui/Template.h"
#include "foundation/ui/tweening/Tweener.h"

namespace Kinetra {

// Two pages lie open. One of them can be on its way to the other side: under a finger, by itself, or as one of many on
// the way to a page further on. What stands on them is up to others.
//
// Places are units of the book, seen from the lower end of its fold.
class PageTurner final : public Engine::Component,
                         public Engine::IBeginDrag,
                         public Engine::IDrag,
                         public Engine::IEndDrag {
public:
    static constexpr float PageWidth = 590, PageHeight = 560;

    // A double page.
    struct Sheet {
        Engine::Ref<Engine::Object> leftPage, rightPage;
        void SetActive(bool isActive) const;
    };

    Engine::Ref<Engine::Object> pageArea;     // pages at rest
    Engine::Ref<Engine::Object> turnMask;     // shows what lies behind the fold
    Engine::Ref<Engine::Object> turningPages; // below it, as if it were not there
    Engine::Ref<Engine::Object> pageShadow;   // of the one that turns
    Engine::Ref<Engine::Image> dropShadow;    // along the fold, on the page that comes to light
    Engine::Ref<Engine::Image> pageBlur;

    // Pages lie still, and others than before.
    Engine::Event<> Turned;

    // Sheets are made when they are first seen.
    void Open(int newCount, std::function<Sheet(int index)> newMake);
    int Count() const { return int(sheets.size()); }
    int CurrentDoublePageIndex() const { return current; }
    bool IsPageTurning() const { return direction != 0; }

    // Turns one page forward (1) or back (-1), unless one turns already.
    void TurnPage(int newDirection);
    // Turns one page after the other. One that is on its way lies down first.
    void TurnToIndex(int index);
    // The page that lies open now is the last one of a chain.
    void EndChain() { target.reset(); }

    void BeginDrag(Engine::Pointer& pointer) override;
    void Drag(Engine::Pointer&) override {}
    void EndDrag(Engine::Pointer& pointer) override;
    void Update() override;
    void Enabled() override { oneFinger = Engine::Pointers::Current().HoldOneFinger(); }
    // Whoever is switched off hears no finger leave.
    void Disabled() override;
    void LetGo();

private:
    const Sheet& SheetAt(int index);
    bool HasNeighbour(int side) const { return current + side >= 0 && current + side < Count(); }
    void PreparePageTurn(int newDirection);
    void PlacePage(Engine::Object& page, bool isRight) const;
    // The page that turns, with its lower outer corner there.
    void Fold(Engine::Vector2 newCorner);
    Engine::Vector2 GetTargetPosition() const;
    void TurnPageAutomatically(bool fallsBack);
    void RearrangePages(bool fellBack);
    void GoOn();
    void Blur(float size);

    std::vector<Sheet> sheets;
    std::function<Sheet(int)> make;
    int current = 0, told = 0;
    std::optional<int> target; // of a chain
    int chainBegin = 0;

    int direction = 0; // 1: the right page turns, -1: the left one
    Engine::Vector2 corner;
    Engine::Ref<Engine::Object> frontPage, backPage;
    float speed = 1; // as many times faster
    Tweening::FloatTweener tweener;
    std::shared_ptr<Engine::Pointer> finger;
    std::shared_ptr<void> oneFinger;
};

Engine::Node PageTurnerTemplate(PageTurner& view);

} // namespace Kinetra
