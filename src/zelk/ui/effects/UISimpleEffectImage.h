#pragma once

#include "engine/ui/Graphic.h"
#include "zelk/app/sound/BeatDetectorManager.h"
#include "zelk/rendering/materials/MaterialOrShader.h"

namespace Zelk {

/// Base of graphics that are made by a shader alone. It reads
///
///     _UIEffectRect     left, bottom, right and top of the rectangle, seen from the pivot, in units
///     _UIEffectParams   seconds since it was enabled, alpha, a number from 0 to 1 by chance, how much it
///     shows
///
/// The music can make the time run faster, and the effect show more.
class UISimpleEffectImageBase : public Graphic {
public:
    static const Type<UISimpleEffectImageBase> type;

    float Alpha() const { return param.y; }
    void SetAlpha(float alpha);

    /// A copy of its own of the effect's material, or of the one that was set.
    Ref<Material> GetMaterial() const override;
    void SetMaterial(const Ref<Material>& material) override;

    // Weights of the music's beats; not enabled, they change nothing.
    BeatValue BeatAdvancedTimeFactor;
    BeatValue BeatShowFactor;

protected:
    void OnEnable() override;
    void OnUpdate() override;
    void UpdateMaterial() override;

private:
    void WriteParams();

    MaterialOrShader effect;  // Saved.

    mutable Ref<Material> mat;
    Vector4 param{0, 1, 0, 1};
    std::shared_ptr<ControlToken<float>> token;
};

/// A cloud of small triangles or squares, which all lie at the pivot: the shader puts them elsewhere. uv1 is
/// the particle's number, from 0 to 1, and the angle at which the object stands.
class UISimpleEffectParticles final : public UISimpleEffectImageBase {
public:
    static const Type<UISimpleEffectParticles> type;
    enum class PolygonType { Triangle, Quad };

    int ParticleCount() const { return particleCount; }
    void SetParticleCount(int count);
    PolygonType Polygon() const { return polygonType; }
    void SetPolygon(PolygonType polygon);

private:
    void Populate(MeshBuffer& mesh) override;

    // Saved.
    int particleCount = 64;
    PolygonType polygonType = PolygonType::Triangle;
};

}  // namespace Zelk

template <>
inline const Engine::EnumerationNames<Zelk::UISimpleEffectParticles::PolygonType>
    Engine::enumerationNames<Zelk::UISimpleEffectParticles::PolygonType>{
        {{"Triangle", Zelk::UISimpleEffectParticles::PolygonType::Triangle},
         {"Quad", Zelk::UISimpleEffectParticles::PolygonType::Quad}}};
