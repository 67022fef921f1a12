#include "CodeCanvasUtilityBar.h"

#include "app/activities/DevelopmentSettings.h"
#include "engine/services/Saving.h"
#include "engine/services/Screen.h"
#include "engine/sound/AudioSource.h"
#include "engine/sound/PackagedClip.h"
#include "engine/ui/Pointers.h"
#include "foundation/ui/kit/Kit.h"
#include "palette/PalettePresentation.h"
#include "qbe/bridge/QBEBridge.h"
#include "qbe/canvas/ProgrammingCanvasView.h"

namespace Kinetra {

using namespace Engine;
using namespace Programming;
using namespace Common::Kit;

namespace {

constexpr float disc = 64;
constexpr const char* levelIcons[]{"ui/icons/level-1.svg", "ui/icons/level-2.svg", "ui/icons/level-3.svg"};

// A row or column of buttons that unfolds from behind another button.
class FoldingLine {
public:
    static constexpr float CollapsedSpacing = -disc, ExpandedSpacing = 12;

    explicit FoldingLine(Vector2 newDirection) : direction(newDirection) {}

    std::vector<Ref<Object>> parts;

    bool IsOpen() const { return spacing > CollapsedSpacing + 0.01f; }
    void Open(const Component& owner) {
        tweener.OverSeconds(0.25f).EvaluatedBy(Tweening::Easings::BackOut());
        Move(owner, ExpandedSpacing, {});
    }
    void Close(const Component& owner, std::function<void()> onComplete) {
        tweener.OverSeconds(0.2f).EvaluatedBy(Tweening::Easings::CubicInOut());
        Move(owner, CollapsedSpacing, std::move(onComplete));
    }
    void CloseImmediate() {
        tweener.Stop();
        Place(CollapsedSpacing);
    }

private:
    void Move(const Component& owner, float to, std::function<void()> onComplete) {
        tweener.Start(
            &owner, spacing, to, [this](float now) { Place(now); }, std::move(onComplete));
    }
    void Place(float newSpacing) {
        spacing = newSpacing;
        for (std::size_t i = 0; i < parts.size(); ++i) {
            parts[i]->Rect().SetAnchoredPosition(direction * (float(i + 1) * (disc + spacing)));
            parts[i]->SetActive(IsOpen());
        }
    }

    Vector2 direction;
    float spacing = CollapsedSpacing;
    Tweening::FloatTweener tweener;
};

} // namespace

class CodeCanvasUtilityBarPresentation final : public Presentation {
public:
    Ref<Button> barToggle, undoButton, redoButton, zoomToFitButton, duplicationButton, levelToggle;
    Ref<Button> levelButtons[std::size(levelIcons)]; // indexed by `ExpertiseLevel`
    Ref<Object> levelPlace;
    Ref<AudioSource> audioSource;

    void Created() override {
        for (auto& button : {undoButton, redoButton, zoomToFitButton, duplicationButton})
            bar.parts.emplace_back(button->GetObject());
        bar.parts.push_back(levelPlace);
        for (auto& button : levelButtons)
            column.parts.emplace_back(button->GetObject());
        CloseUtilityBarImmediate();
    }

    bool IsOpen() const { return bar.IsOpen(); }
    void OpenUtilityBar() {
        PlaySound(*expandSound);
        TurnIcon(openAngle);
        bar.Open(*this);
    }
    void CloseUtilityBar(std::function<void()> onComplete = {}) {
        CloseExpertiseColumn([this, onComplete = std::move(onComplete)] {
            if (bar.IsOpen()) {
                PlaySound(*collapseSound);
                TurnIcon(closedAngle);
                bar.Close(*this, onComplete);
            } else if (onComplete) {
                onComplete();
            }
        });
    }
    void CloseUtilityBarImmediate() {
        column.CloseImmediate();
        bar.CloseImmediate();
        turner.Stop();
        Turn(closedAngle);
    }

    bool IsExpertiseColumnOpen() const { return column.IsOpen(); }
    void OpenExpertiseColumn() {
        PlaySound(*expandSound);
        column.Open(*this);
    }
    void CloseExpertiseColumn(std::function<void()> onComplete = {}) {
        if (column.IsOpen()) {
            PlaySound(*collapseSound);
            column.Close(*this, std::move(onComplete));
        } else if (onComplete) {
            onComplete();
        }
    }
    void HideExpertiseLevelSelector() {
        std::erase(bar.parts, levelPlace);
        levelPlace->SetActive(false);
    }
    void SetExpertiseLevel(ExpertiseLevel level) {
        auto chosen = std::size_t(level);
        for (std::size_t i = 0; i < std::size(levelIcons); ++i)
            Paint(*levelButtons[i], i == chosen);
        dynamic_cast<Image&>(*Sinking(*levelToggle).sign)
            .SetSprite(chosen < std::size(levelIcons) ? LoadSprite(levelIcons[chosen]) : nullptr);
    }
    void HighlightDuplication(bool on) { Paint(*duplicationButton, on); }

private:
    static constexpr float closedAngle = 0, openAngle = 90;

    static SinkingButton& Sinking(Button& button) { return dynamic_cast<SinkingButton&>(button); }
    static void Paint(Button& button, bool chosen) {
        Sinking(button).face->Get<Image>().SetColor(chosen ? Ink : Paper);
        Sinking(button).sign->SetColor(chosen ? Paper : Ink);
    }
    void PlaySound(PackagedClip& sound) {
        audioSource->SetClip(sound.Get());
        audioSource->Play();
    }
    void Turn(float angle) { Sinking(*barToggle).sign->Rect().SetLocalEulerAngles({0, 0, angle}); }
    void TurnIcon(float angle) {
        turner.OverSeconds(0.1f).EvaluatedBy(Tweening::Easings::CubicInOut());
        turner.Start(this, Sinking(*barToggle).sign->Rect().LocalEulerAngles().z, angle,
                     [this](float now) { Turn(now); });
    }

    std::shared_ptr<PackagedClip> expandSound = LoadClip("QBE/InteractionSounds/Expand.ogg"),
                                  collapseSound = LoadClip("QBE/InteractionSounds/Collapse.ogg");
    FoldingLine bar{{1, 0}}, column{{0, -1}};
    Tweening::FloatTweener turner;
};

static Node CodeCanvasUtilityBarTemplate(CodeCanvasUtilityBarPresentation& view) {
    auto button = [](const char* icon, Ref<Button>& field) {
        return DiscButton(icon, disc, field, Anchored(Place::TopLeft, disc, disc), OnMat);
    };
    return {"Utility bar", Anchored(Place::TopLeft, disc, disc, Common::PlatformUtil::ScreenMargin() + 96, 18),
            AudioSource() >> view.audioSource,
            // Each toggle comes last, so that it lies above the buttons that fold behind it.
            Node{"Level", Anchored(Place::TopLeft, disc, disc), button(levelIcons[2], view.levelButtons[2]),
                 button(levelIcons[1], view.levelButtons[1]), button(levelIcons[0], view.levelButtons[0]),
                 button(levelIcons[0], view.levelToggle)} >>
                view.levelPlace,
            button("ui/icons/copy.svg", view.duplicationButton), button("ui/icons/fit.svg", view.zoomToFitButton),
            button("ui/icons/redo.svg", view.redoButton), button("ui/icons/undo.svg", view.undoButton),
            button("ui/icons/down.svg", view.barToggle)};
}

// Returns which fractions of the screen's height the utility bar and the palette cover.
static std::pair<float, float> CoveredHeights() {
    float height = ScreenUnits().y, palette = Common::PlatformUtil::IsPhone() ? 134 + 44 : 150 + 56;
    return {96 / height, palette / height};
}

void FitProgram(QBEBridge& programs) {
    auto [top, bottom] = CoveredHeights();
    auto& camera = *programs.ProgrammingCamera;
    auto& limits = *CameraManager::Instance;
    // Limits how close `CanvasZoomToFit` zooms in, so that a single block does not fill the screen.
    limits.SetMinZoom(Common::PlatformUtil::PlatformSettings->MinZoom());
    camera.SetEdgeOffsetPercentages(0.05f, 0.05f, top, bottom);
    camera.CanvasZoomToFit();
    // Only the palette still counts as covered, so that users can scroll to free space below the program. The canvas
    // does not scroll when a block is dragged over an area that counts as covered.
    camera.SetEdgeOffsetPercentages(0, 0, 0, PaletteHeight() / ScreenUnits().y);
    limits.SetMinZoom(1.5f);
}

// Returns whether the program has blocks, but none of them is visible. Blocks of which only an edge is visible count as
// invisible.
static bool IsProgramOutOfSight() {
    auto [top, bottom] = CoveredHeights();
    auto& camera = *CameraManager::Instance;
    Vector2 screen = Screen::Current().size;
    Vector2 low = camera.ScreenToWorldPoint({0, screen.y * bottom});
    Vector2 high = camera.ScreenToWorldPoint({screen.x, screen.y * (1 - top)});
    auto& canvas = *ProgrammingCanvasPropertyManager::Instance->MainCanvasView;
    return !canvas.IsEmpty() && !canvas.ShowsBlocksIn({low.x, low.y, high.x - low.x, high.y - low.y});
}

void CodeCanvasUtilityBarControl::GoAStep(void (QBEBridge::*step)()) {
    // Closes an open picker first. A value that the user has changed in the picker only becomes a step that can be
    // undone when the picker closes.
    programs->CloseActiveAdorner();
    ((*programs).*step)();
    if (IsProgramOutOfSight())
        FitProgram(*programs);
}

void CodeCanvasUtilityBarControl::Start() {
    auto& view = View();
    view.barToggle->Clicked.Add(this, [this] {
        Pointers::Current().IgnoreSecondTap(); // it would undo this
        if (View().IsOpen())
            CloseUtilityBar();
        else
            View().OpenUtilityBar();
    });
    view.undoButton->Clicked.Add(this, [this] { GoAStep(&QBEBridge::Undo); });
    view.redoButton->Clicked.Add(this, [this] { GoAStep(&QBEBridge::Redo); });
    view.zoomToFitButton->Clicked.Add(this, [this] { FitProgram(*programs); });
    view.duplicationButton->Clicked.Add(this, [this] {
        if (isDuplicating)
            return programs->ExitDuplicationMode();
        auto highlight = [this](bool on) {
            return IfExists(this, [this, on] {
                isDuplicating = on;
                View().HighlightDuplication(on);
            });
        };
        programs->EnterDuplicationMode(highlight(true), highlight(false));
    });

    auto allow = [this](std::size_t undoCount, std::size_t redoCount) {
        View().undoButton->SetInteractable(undoCount > 0);
        View().redoButton->SetInteractable(redoCount > 0);
    };
    programs->OnUndoRedoCountChanged.Add(this, allow);
    allow(0, 0);
    // Shows the blocks of a custom block if nothing is visible where the user left it. Otherwise it would look empty.
    // The main canvas stays where it was, because the user may want to continue at an empty place.
    programs->OnCanvasChanged.Add(this, [this](const std::optional<std::string>& block) {
        if (!block || block->empty() || !IsProgramOutOfSight())
            return;
        FitProgram(*programs);
        CameraManager::Instance->FinishAnimation();
    });
    programs->BigLibrary().OnBigLibraryChangedState.Add(this, [this](BigLibraryState state) {
        if (state == BigLibraryState::Opening)
            View().CloseUtilityBar(IfExists(this, [this] { HidePresentation(); }));
        else if (state == BigLibraryState::Closed)
            ShowPresentation();
    });

    // With `IsInternalPaletteEnabled`, the palette offers the blocks of all levels, so there is no level to choose.
    if (!options.CanChooseLevel || DevelopmentSettingsProvider::GetSettings().IsInternalPaletteEnabled)
        return view.HideExpertiseLevelSelector();
    view.SetExpertiseLevel(options.OpenActivity->GetExpertiseLevel());
    view.levelToggle->Clicked.Add(this, [this] {
        Pointers::Current().IgnoreSecondTap(); // it would undo this
        if (View().IsExpertiseColumnOpen())
            View().CloseExpertiseColumn();
        else
            View().OpenExpertiseColumn();
    });
    for (auto level : {ExpertiseLevel::Beginner, ExpertiseLevel::Intermediate, ExpertiseLevel::Advanced})
        view.levelButtons[std::size_t(level)]->Clicked.Add(this, [this, level] { ChooseLevel(level); });
}

void CodeCanvasUtilityBarControl::ChooseLevel(ExpertiseLevel level) {
    GuardSaving("saving the level of an activity", [&] { options.OpenActivity->SetExpertiseLevel(level); });
    View().SetExpertiseLevel(level);
    Tell(PaletteConditionsChangedEventArgs());
    Tell(EventTrackingEventArgs("expertise_level_changed", {{"level", int(level)}}));
}

// Also ends the duplication mode. Otherwise the next tap on a block would copy it, although no button shows this any
// more.
void CodeCanvasUtilityBarControl::CloseUtilityBar() {
    programs->ExitDuplicationMode();
    View().CloseUtilityBar();
}
void CodeCanvasUtilityBarControl::HidePresentation() {
    View().CloseUtilityBarImmediate();
    View().HideImmediate();
}
void CodeCanvasUtilityBarControl::ShowPresentation() {
    View().ShowImmediate();
}

void AddCodeCanvasUtilityBar(AgentTable& agents, QBEBridge& programs) {
    agents.Add<CodeCanvasUtilityBarControl>(CodeCanvasUtilityBarTemplate, [&programs](CodeToolsOptions& options) {
        return CodeCanvasUtilityBarControl(std::move(options), programs);
    });
}

} // namespace Kinetra
