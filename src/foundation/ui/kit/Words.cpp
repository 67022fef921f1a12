#include "Words.h"

#include "engine/services/Culture.h"
#include "foundation/util/LocalizedTexts.h"

namespace Common::Kit {

using namespace Engine;

namespace {

bool IsKey(const std::string& words) {
    return words.starts_with("kinetra/");
}

// Updates a text when the language changes, unless other code has changed the text.
class FollowsLanguage final : public Component {
public:
    explicit FollowsLanguage(std::string newKey) : key(std::move(newKey)), shown(TextOf(key)) {}

    void Created() override {
        ILocalizedTextProvider::Current().LanguageChanged.Add(this, [this] { Show(); });
        Show();
    }

private:
    void Show() {
        auto& text = GetObject().Get<Text>();
        if (text.GetText() == shown)
            text.SetText(shown = TextOf(key));
    }

    std::string key, shown;
};

} // namespace

std::string TextOf(const std::string& key) {
    return IsKey(key) ? ILocalizedTextProvider::Current().GetText(key) : key;
}

std::string Capitals(std::string_view text) {
    return Cultures::Known().ToUpper({.name = ILocalizedTextProvider::Current().Culture()}, text);
}

Built<Text> Words(const std::string& key, const TextStyle& style, Color color) {
    Node node{"Words", Stretched()};
    Text& text = node.Get().Add<Text>(TextOf(key), style, color);
    if (IsKey(key))
        node.Add(FollowsLanguage(key));
    return {std::move(node), text};
}

Node Words(Ref<Text>& text, const TextStyle& style, Color color) {
    return {"Words", Stretched(), Text("", style, color) >> text};
}

} // namespace Common::Kit
