#pragma once

#include "zelk/rendering/skies/SeededSky.h"

/// Tells the shaders of flat skies of light clouds that drift: `_CloudParams` has how far they have drifted
/// along x and z, which share of the sky they cover, and a number of their own. One sky in eight has rings.
class Clouds final : public Zelk::SeededSky {
public:
    static const Engine::Type<Clouds> type;
    enum class CloudKind { Normal, Circle };
    Clouds() : SeededSky("Zelk/CloudsRandomSeed") {}

    void Initialize() override;
    void Process(float deltaTime) override;

    // Saved.
    /// A second.
    float windx = 0;
    float windz = 0;
    CloudKind cloudKind = CloudKind::Normal;
    /// From 0 to 1, like the next one.
    float amount = 0;
    float random = 0;

private:
    void DrawByLot(Zelk::Xor128& source) override;

    // This run only.
    float windxSum = 0;
    float windzSum = 0;
};

template <>
inline const Engine::EnumerationNames<Clouds::CloudKind> Engine::enumerationNames<Clouds::CloudKind>{
    {{"Normal", Clouds::CloudKind::Normal}, {"Circle", Clouds::CloudKind::Circle}}};
