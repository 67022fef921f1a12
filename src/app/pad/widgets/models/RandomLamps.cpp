/*
 * Draws a plate with a row of four lamps and recolors them at random moments while the widget's
 * value is true. The template creates one `Lamp` for each image, and `Update` runs a separate
 * countdown for each, so that the lamps don't change in step.
 */
#include "app/pad/widgets/Readings.h"
#include "app/pad/widgets/WidgetKinds.h"

#include <random>

namespace Kinetra {

using namespace Engine;
using namespace Common::Kit;

namespace {

float RandomBetween(float least, float most) {
    // Seeded on the first call and shared by the lamps afterwards. Without `static`, each call
    // would seed a new generator.
    static std::minstd_rand random(std::random_device{}());
    return std::uniform_real_distribution(least, most)(random);
}

// A row of lamps. While the widget's value is true, each lamp changes its color at random times.
class RandomObserverStateWidget final : public ValueWidget<bool> {
public:
    struct Lamp {
        Ref<Image> light;
        float wait = 0;
    };
    std::vector<Lamp> lamps;

    void ResetWidget() override { Show(false); }
    void InformListeners(bool /*instant*/) override {
        for (auto& lamp : lamps) {
            // With no wait left, the lamp chooses a color in the next `Update` with a true value,
            // instead of finishing an old countdown.
            lamp.wait = 0;
            lamp.light->SetColor(SoftInk);
        }
    }
    void Update() override {
        static constexpr Color colors[]{SoftInk, Good, Lit, Wrong};
        if (!Value())
            return;
        for (auto& [light, wait] : lamps) {
            wait -= Time().DeltaTime();
            if (wait <= 0) {
                // The cast cuts off the fraction: 2.7 gives index 2. The limit of 3.99 keeps the
                // index within the four colors.
                light->SetColor(colors[int(RandomBetween(0, 3.99f))]);
                wait = RandomBetween(0.2f, 1);
            }
        }
    }
};

Node RandomLampsTemplate(RandomObserverStateWidget& view) {
    auto screen = InUnits("Screen", 208, 64, Piece(12, Ink));
    for (int i = 0; i < 4; ++i)
        screen.Add(Node{"Lamp", Anchored(Place::Left, 32, 32, 16 + 48 * float(i)),
                        Piece(16, SoftInk) >> view.lamps.emplace_back().light});
    return WidgetPlate("Random lamps", std::move(screen));
}

} // namespace

std::span<const WidgetKind> RandomLampsKinds() {
    static constexpr WidgetKind kinds[]{
        {WidgetId::RandomLamps, CategoryType::Display, {5, 2}, Made<RandomLampsTemplate>}};
    return kinds;
}

} // namespace Kinetra
