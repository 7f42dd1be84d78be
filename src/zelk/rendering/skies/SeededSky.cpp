/*
 * Gives a sky its seed and has the subclass draw its members from it, then lets time pass in each
 * update. Initialize picks the seed by randomKind and Make draws from it. A FIXED sky skips the
 * draw but still runs OnMade.
 */
#include "zelk/rendering/skies/SeededSky.h"

#include "engine/base/Time.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/Material.h"
#include "zelk/core/numbers/RandExt.h"
#include "zelk/core/objects/SceneUtil.h"
#include "zelk/debug/MemberMarks.h"
#include "zelk/save_data/records/GlobalParameterManager.h"

namespace Zelk {

const Type<SeededSky> SeededSky::type{"Zelk::SeededSky",
                                      Component::type,
                                      {{"randomKind", &SeededSky::randomKind},
                                       {"seed", &SeededSky::seed, ReadOnlyInInspector{}},
                                       {"pause", &SeededSky::pause},
                                       {"Random", &SeededSky::Random, CallButton{}},
                                       {"Fixed", &SeededSky::Fixed, CallButton{}}}};

void SeededSky::Initialize() {
    // Keeps OnCreate from drawing a second time when somebody has called Initialize before.
    initialized = true;
    if (randomKind == SCENE_UNIQUE) {
        seed = SceneUtil::SceneUniqueSeed();
    } else if (randomKind != FIXED) {
        // Also the fallback that FetchInt gets below.
        seed = RandExt::NextInt(Xor128::Instance());
        if (randomKind == GLOBAL_PARAMETER)
            seed = GlobalParameterManager::Instance()->FetchInt(seedKey, seed);
    }
    Make();
}

void SeededSky::Make() {
    if (randomKind != FIXED) SetRandomValue();
    OnMade();
}

void SeededSky::Random() {
    seed = RandExt::NextInt(Xor128::Instance());
    Make();
}

void SeededSky::Fixed() {
    if (randomKind == FIXED) return;
    // The seed has to be chosen before randomKind becomes FIXED, which forgets where it came from.
    seed = randomKind == SCENE_UNIQUE ? SceneUtil::SceneUniqueSeed() : RandExt::NextInt(Xor128::Instance());
    randomKind = FIXED;
    // Not by Make, which would pass over a sky that is FIXED by now.
    SetRandomValue();
}

void SeededSky::ResetRandom() {
    // Otherwise Fixed would return at once for a fixed sky, or take the seed of the scene.
    randomKind = RANDOM;
    Fixed();
}

void SeededSky::SetRandomValue() {
    // A new generator for each draw, so that the same seed gives the same sky.
    Xor128 random(seed);
    DrawByLot(random);
}

int SeededSky::PassOfHour(const Ref<Material>& material) {
    static const PropertyId night("NIGHT");
    // The truth value is the pass: 1 at night if the material has a second pass, else 0.
    return material && material->PassCount() > 1 && Graphics::Globals().IsKeywordOn(night);
}

void SeededSky::OnCreate() {
    if (!initialized) Initialize();
}

void SeededSky::OnUpdate() {
    if (!pause) Process(Time::Delta());
}

LinearInterpColor SeededSky::MakeColors(SunColors colors) {
    LinearInterpColor table;
    for (const auto& [height, color] : colors) table.AddKeyframe(height, color);
    return table;
}

}  // namespace Zelk
