#pragma once

#include "foundation/ui/kit/Kit.h"

namespace Kinetra {

// An option that the user can choose. `IconOption` and the other functions below create the usual ones.
class PickableOption final : public Common::Kit::SinkingButton {
public:
    // Parts that change their colors while the option is selected. `sign` is the icon, text or check mark. Each part
    // may be null.
    Engine::Ref<Engine::Graphic> background, frame, sign;
    Engine::Ref<Engine::Object> mark; // only visible while the option is selected
    Engine::Color ink, chosenInk;     // colors of `sign`: normally, and while the option is selected

    void SetSelected(bool selected);
};

using OptionNode = Engine::Built<PickableOption>;
inline constexpr float OptionSize = 64, OptionSpacing = 16;

// Creates a white option with a grey edge. When the option is selected, it turns black, and `sign` changes its color.
// If `recolors` is false, only the edge turns black, and `sign` keeps its colors.
OptionNode FramedOption(Engine::Node sign, Engine::Color ink, bool recolors = true);
OptionNode IconOption(Engine::SpritePtr icon, Engine::Color idle = Common::Kit::SoftInk);
OptionNode TextOption(const std::string& text, Engine::Color idle = Engine::Color{0, 0, 0});
// A disabled option, for a value that is already in use.
OptionNode TakenOption(const std::string& text);
OptionNode ColorOption(Engine::Color primary, Engine::Color secondary);

// A row of options, of which one can be selected. With `Taps::Press`, the options are buttons that only call `store`.
// The options become children of `optionsParent`, or of this component's object if `optionsParent` is null. This parent
// needs a layout group, which arranges the options.
//
//     for (int address = 0; address < 100; ++address)
//         row.Add(std::to_string(address), TextOption(std::to_string(address)), [=] { store(address); });
//     row.Choose(std::to_string(handle.Address));
class OptionRow : public Engine::Component {
public:
    enum class Taps { Choose, ChooseOrClear, Press };

    Engine::Ref<Engine::Object> optionsParent;
    Taps taps = Taps::Choose;
    std::function<void()> cleared; // called when a tap on the selected option has deselected it

    // Adds an option, unless the row already has one with the same key. `store` is called after each tap on the option,
    // even if the option was already selected. If the tap deselects the option, `cleared` is called instead.
    void Add(const std::string& key, OptionNode option, std::function<void()> store);
    void AddSpacer();

    // Selects an option without calling its `store`. An unknown key selects none.
    void Choose(const std::string& key);
    const std::string& ChosenKey() const { return chosen; }
    PickableOption* SelectedOption() const { return OptionOf(chosen); }
    PickableOption* OptionOf(const std::string& key) const;

    // Scrolls the row sideways until the selected option is near the left end. Does nothing if the row cannot scroll.
    void LeftAlignSelection();
    void Started() override { LeftAlignSelection(); }

private:
    Engine::Object& Parent() const { return optionsParent ? *optionsParent : GetObject(); }
    void Tap(const std::string& key, const std::function<void()>& store);

    std::map<std::string, Engine::Ref<PickableOption>> options;
    std::string chosen;
};

// Scrolls a line of options sideways. Passes vertical drags to the scroll view that contains the line.
class OptionPickerScrollRect final : public Engine::ScrollView {
public:
    OptionPickerScrollRect() : ScrollView({.vertical = false}) {}

    void PotentialDrag(Engine::Pointer& pointer) override;
    void BeginDrag(Engine::Pointer& pointer) override;
    void Drag(Engine::Pointer& pointer) override;
    void EndDrag(Engine::Pointer& pointer) override;

private:
    ScrollView* ParentScrollRect() const;

    bool isHorizontalScrolling = true;
};
Engine::Built<OptionRow> OptionStrip();

// A titled section of a shelf.
class EditorCategory final : public Engine::Component {
public:
    Engine::Ref<Engine::Text> header;
    Engine::Ref<Engine::Object> optionsParent;

    // Shows the text in capitals.
    void SetHeader(const std::string& text);
    Engine::Object& GetOptionsParent() const { return *optionsParent; }
    void Created() override;
};
Engine::Node EditorCategoryTemplate(EditorCategory& category);

} // namespace Kinetra
