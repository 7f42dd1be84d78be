#pragma once

#include "engine/scene/Component.h"
#include "zelk/core/numbers/LinearInterp.h"
#include "zelk/core/numbers/Xor128.h"
#include "zelk/rendering/Fwd.h"

namespace Zelk {

/// What all skies have in common: they are drawn by lot from a seed, and then go their way until they are
/// paused.
class SeededSky : public Component {
public:
    static const Type<SeededSky> type;

    /// Where the seed comes from.
    enum RandomKind {
        /// All members are as they stand in the scene.
        FIXED,
        /// The same sky whenever the same scenes are loaded.
        SCENE_UNIQUE,
        RANDOM,
        /// From GlobalParameterManager, for a scene that hands its sky on; random when there is none.
        GLOBAL_PARAMETER
    };

    /// Takes a seed and draws the sky. Happens by itself.
    virtual void Initialize();
    /// Draws the sky anew from the seed. A fixed one stays as it is, here and below.
    void Make();
    void Remake() { Make(); }
    /// Another sky.
    void Random();
    /// The sky stays fixed from now on: as SCENE_UNIQUE has it, or else a random one.
    void Fixed();
    /// The same with a random one, also for a fixed sky.
    void ResetRandom();

    void SetPause(bool isPaused) { pause = isPaused; }
    /// Lets so many seconds pass.
    virtual void Process(float deltaTime) = 0;

    // Saved.
    RandomKind randomKind = SCENE_UNIQUE;
    std::int32_t seed = 1;
    bool pause = false;

    /// With which a sky's shader draws the hour that shaders know: nights may have a second one.
    static int PassOfHour(const Ref<Material>& material);

protected:
    explicit SeededSky(const char* seedKey) : seedKey(seedKey) {}
    /// The order of the draws is part of what a seed means.
    virtual void DrawByLot(Xor128& random) = 0;
    /// What shaders are told in each frame, a paused sky tells them now.
    virtual void OnMade() { Process(0); }

    void OnCreate() override;
    void OnUpdate() override;

    using SunColors = std::initializer_list<std::pair<float, Color>>;
    static LinearInterpColor MakeColors(SunColors colors);

private:
    void SetRandomValue();

    const char* seedKey;
    bool initialized = false;
};

}  // namespace Zelk

template <>
inline const Engine::EnumerationNames<Zelk::SeededSky::RandomKind>
    Engine::enumerationNames<Zelk::SeededSky::RandomKind>{
        {{"FIXED", Zelk::SeededSky::FIXED},
         {"SCENE_UNIQUE", Zelk::SeededSky::SCENE_UNIQUE},
         {"RANDOM", Zelk::SeededSky::RANDOM},
         {"GLOBAL_PARAMETER", Zelk::SeededSky::GLOBAL_PARAMETER}}};
