/*
 * Plays bursts of particles and checks that they clean up after themselves. Each burst is a child
 * of the given place, so the number of children tells how many are running.
 */
#include "app/dialogs/ParticleEffect.h"

#include "tests/engine/PackagedPictures.h"
#include "tests/engine/ui/TouchStage.h"

using namespace Kinetra;
using namespace Engine;

namespace {

class ParticleEffectTest : public TouchStage {
protected:
    PackagedPictures pictures;
    Object& place = canvas.GetObject().AddChild("Place");
    ParticleEffect& effect = NewObject("Effect").Add<ParticleEffect>();
    ParticleEffectArguments arguments{{3, 4}, 0.1f, 0.1f, 0.2f, 0.8f, ColorSet{"#FF0000FF", "#00FF00FF"}};
};

TEST_F(ParticleEffectTest, ABurstGoesByItself) {
    effect.Play(arguments, place);
    Frames(11);
    // At this moment, 50 particles with four vertices each make 200.
    EXPECT_EQ(place.Child(0).Get<Graphic>().GetMesh()->vertices.size(), 4u * 50);
    Frames(60);
    EXPECT_EQ(place.ChildCount(), 0u);
}

TEST_F(ParticleEffectTest, AllStopAtOnceAndWithoutColoursThereIsNone) {
    effect.Play(arguments, place);
    // A second burst runs beside the first instead of replacing it.
    effect.Play(arguments, place);
    EXPECT_EQ(place.ChildCount(), 2u);
    effect.StopImmediate();
    EXPECT_EQ(place.ChildCount(), 0u);
    arguments.ColorSet.reset();
    effect.Play(arguments, place);
    EXPECT_EQ(place.ChildCount(), 0u);
}

} // namespace
