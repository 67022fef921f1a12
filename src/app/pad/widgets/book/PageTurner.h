#pragma once

#include "engine/ui/Pointers.h"
#include "engine/ui/Template.h"
#include "foundation/ui/tweening/Tweener.h"

namespace Kinetra {

// An open book whose pages can be turned. A finger turns a single page. `TurnToIndex` turns many pages in a row. The
// function that is passed to `Open` creates the content of the pages.
//
// Positions are in units of the book, measured from the lower end of its fold.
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

    Engine::Ref<Engine::Object> pageArea;     // contains the pages that do not turn
    Engine::Ref<Engine::Object> turnMask;     // clips the turning page at its fold
    Engine::Ref<Engine::Object> turningPages; // a child of `turnMask` that stays in place while the mask moves
    Engine::Ref<Engine::Object> pageShadow;   // of the turning page
    Engine::Ref<Engine::Image> dropShadow;    // along the fold, on the page that is uncovered
    Engine::Ref<Engine::Image> pageBlur;

    // Raised when the pages have stopped turning and another double page is open.
    Engine::Event<> Turned;

    // Opens a book with `newCount` double pages. `newMake` creates each double page when it is first needed.
    void Open(int newCount, std::function<Sheet(int index)> newMake);
    int Count() const { return int(sheets.size()); }
    int CurrentDoublePageIndex() const { return current; }
    bool IsPageTurning() const { return direction != 0; }

    // Turns one page forward (1) or back (-1). Does nothing while a page is already turning.
    void TurnPage(int newDirection);
    // Turns pages one after the other until the double page `index` is open. A page that is already turning towards
    // `index` is finished first. A page that is turning in another direction falls back first.
    void TurnToIndex(int index);
    // Ends `TurnToIndex` after the page that is turning now.
    void EndChain() { target.reset(); }

    void BeginDrag(Engine::Pointer& pointer) override;
    void Drag(Engine::Pointer&) override {}
    void EndDrag(Engine::Pointer& pointer) override;
    void Update() override;
    void Enabled() override { oneFinger = Engine::Pointers::Current().HoldOneFinger(); }
    // Lets go of the page, because a disabled component is not told when the finger is lifted.
    void Disabled() override;
    void LetGo();

private:
    const Sheet& SheetAt(int index);
    bool HasNeighbour(int side) const { return current + side >= 0 && current + side < Count(); }
    void PreparePageTurn(int newDirection);
    void PlacePage(Engine::Object& page, bool isRight) const;
    // Draws the turning page with its lower outer corner at `newCorner`.
    void Fold(Engine::Vector2 newCorner);
    Engine::Vector2 GetTargetPosition() const;
    void TurnPageAutomatically(bool fallsBack);
    void RearrangePages(bool fellBack);
    void GoOn();
    void Blur(float size);

    std::vector<Sheet> sheets;
    std::function<Sheet(int)> make;
    int current = 0, told = 0;
    std::optional<int> target; // the double page that `TurnToIndex` wants to reach
    int chainBegin = 0;

    int direction = 0; // 1: the right page turns, -1: the left page turns, 0: no page turns
    Engine::Vector2 corner;
    Engine::Ref<Engine::Object> frontPage, backPage;
    float speed = 1; // 1 is the normal speed of turning
    Tweening::FloatTweener tweener;
    std::shared_ptr<Engine::Pointer> finger;
    std::shared_ptr<void> oneFinger;
};

Engine::Node PageTurnerTemplate(PageTurner& view);

} // namespace Kinetra
