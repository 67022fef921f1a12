#pragma once

#include "foundation/ui/kit/Kit.h"

namespace Kinetra {

// One of several things to choose from. `IconOption` and its like make the usual ones.
class PickableOption final : public Common::Kit::SinkingButton {
public:
    // What takes other colours while the option is the chosen one, as far as it has that.
    Engine::Ref<Engine::Graphic> background, frame, sign;
    Engine::Ref<Engine::Object> mark; // is there only then
    Engine::Color ink, chosenInk;     // of the sign

    void SetSelected(bool selected);
};

using OptionNode = Engine::Built<PickableOption>;
inline constexpr float OptionSize = 64, OptionSpacing = 16;

// White with an edge, and black while it is chosen. What it shows is recoloured with it. Where that brings its own
// colours, only the edge turns black.
OptionNode FramedOption(Engine::Node sign, Engine::Color ink, bool recolors = true);
OptionNode IconOption(Engine::SpritePtr icon, Engine::Color idle = Common::Kit::SoftInk);
OptionNode TextOption(const std::string& text, Engine::Color idle = Engine::Color{0, 0, 0});
// Cannot be chosen now.
OptionNode TakenOption(const std::string& text);
OptionNode ColorOption(Engine::Color primary, Engine::Color secondary);

// Options of which one is chosen, or keys that are only pressed. It knows neither what they mean nor how they lie: its
// object, or the one that it is told, has a layout group of its own.
//
//     for (int address = 0; address < 100; ++address)
//         row.Add(std::to_string(address), TextOption(std::to_string(address)), [=] { store(address); });
//     row.Choose(std::to_string(handle.Address));
class OptionRow : public Engine::Component {
public:
    enum class Taps { Choose, ChooseOrClear, Press };

    Engine::Ref<Engine::Object> optionsParent;
    Taps taps = Taps::Choose;
    std::function<void()> cleared; // a tap on the chosen one took the choice back

    // A second option with the same key is left out. The action runs after each tap, also on the chosen one.
    void Add(const std::string& key, OptionNode option, std::function<void()> store);
    void AddSpacer();

    // Tells nobody. An unknown key chooses nothing.
    void Choose(const std::string& key);
    const std::string& ChosenKey() const { return chosen; }
    PickableOption* SelectedOption() const { return OptionOf(chosen); }
    PickableOption* OptionOf(const std::string& key) const;

    // Brings the chosen one near the left end of a strip. It begins so.
    void LeftAlignSelection();
    void Started() override { LeftAlignSelection(); }

private:
    Engine::Object& Parent() const { return optionsParent ? *optionsParent : GetObject(); }
    void Tap(const std::string& key, const std::function<void()>& store);

    std::map<std::string, Engine::Ref<PickableOption>> options;
    std::string chosen;
};

// Options in a line that scrolls sideways; all other drags go to the list around it.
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
