/*
 * Keeps the numbers that the effect shaders read up to date, and builds the mesh of the particles.
 * OnUpdate moves the time on, weighs the beat and writes `param` into the material in each frame,
 * while the rectangle is written in UpdateMaterial. All writes go through GetMaterial, which makes
 * a private copy at the first use, so that graphics with the same effect don't overwrite each
 * other's values.
 */
#include "zelk/ui/effects/UISimpleEffectImage.h"

#include "engine/graphics/Material.h"
#include "engine/scene/RectTransform.h"
#include "engine/ui/Canvas.h"
#include "zelk/app/time/FramerateManager.h"
#include "zelk/app/time/TimeManager.h"
#include "zelk/core/numbers/RandExt.h"
#include "zelk/scene_objects/RectTransformExt.h"
#include "zelk/ui/images/UIMeshBuilder.h"

namespace Zelk {
namespace {

// Doesn't look at `enable`, which is for the caller to check. A base of 1 and a kick weight of 2
// give 2 at a kick of 0.5, when the other beats are 0.
float Weigh(const BeatValue& weights, const BeatValue& beat) {
    return weights.baseValue + beat.kick * weights.kick + beat.snare * weights.snare +
           beat.hithat * weights.hithat + beat.energy * weights.energy;
}

}  // namespace

const Type<UISimpleEffectImageBase> UISimpleEffectImageBase::type{
    "Zelk::UISimpleEffectImageBase",
    Graphic::type,
    {{"effect", &UISimpleEffectImageBase::effect},
     {"BeatAdvancedTimeFactor", &UISimpleEffectImageBase::BeatAdvancedTimeFactor},
     {"BeatShowFactor", &UISimpleEffectImageBase::BeatShowFactor}}};
const Type<UISimpleEffectParticles> UISimpleEffectParticles::type{
    "Zelk::UISimpleEffectParticles",
    UISimpleEffectImageBase::type,
    {{"particleCount", &UISimpleEffectParticles::particleCount},
     {"polygonType", &UISimpleEffectParticles::polygonType}}};

void UISimpleEffectImageBase::SetAlpha(float alpha) {
    param.y = alpha;
    WriteParams();
}

// A given `effect` goes before the material of the graphic. When neither yields one, null is
// returned and the next call tries again.
Ref<Material> UISimpleEffectImageBase::GetMaterial() const {
    if (mat) return mat;
    Ref<Material> original =
        effect.IsEmpty() ? Graphic::GetMaterial() : MaterialOrShader(effect).GetMaterial();
    return mat = original ? New<Material>(original) : nullptr;
}

void UISimpleEffectImageBase::SetMaterial(const Ref<Material>& material) {
    // Without this, GetMaterial would go on returning the copy of the former material.
    mat = nullptr;
    Graphic::SetMaterial(material);
}

void UISimpleEffectImageBase::OnEnable() {
    Graphic::OnEnable();
    // Time and alpha start over, so a value from SetAlpha lasts only until the object is enabled
    // again. The random number is drawn anew.
    param = {0, 1, RandExt::NextFloat(Xor128::Instance()), param.w};
    if (!token) token = FramerateManager::Instance()->RegisterUpper(15, true)->BindTo(this);
}

void UISimpleEffectImageBase::OnUpdate() {
    float dt = TimeManager::SmoothUnscaledDeltaTimef();
    const Ref<BeatDetectorManager>& detector = BeatDetectorManager::Instance();
    BeatValue beat = detector ? detector->BeatValue() : BeatValue();
    // The weighted beat is a speed: with a weight of 2, a frame of 0.02 seconds moves the time on
    // by 0.04. With a base value of 0, the time stands still while there is no beat.
    param.x += beat.enable && BeatAdvancedTimeFactor.enable ? dt * Weigh(BeatAdvancedTimeFactor, beat) : dt;
    param.w = beat.enable && BeatShowFactor.enable ? Weigh(BeatShowFactor, beat) : 1;
    WriteParams();
}

void UISimpleEffectImageBase::WriteParams() {
    if (Ref<Material> material = GetMaterial()) material->SetVector("_UIEffectParams", param);
}

void UISimpleEffectImageBase::UpdateMaterial() {
    Ref<Material> material = GetMaterial();
    Ref<Canvas> canvas = GetCanvas();
    if (!material || !canvas) return;
    Vector3 scale = GetTransform()->LossyScale(), ofCanvas = canvas->GetTransform()->LossyScale();
    // Dividing by the canvas's scale leaves the scale within the canvas. An object at 0.02 on a
    // canvas at 0.01 has a factor of 2, and a left side at -50 is written as -100.
    float x = scale.x / ofCanvas.x, y = scale.y / ofCanvas.y;
    Vector4 sides = GetLeftTopAndRightBottom(&GetRect());
    material->SetVector("_UIEffectRect", {sides.x * x, sides.y * y, sides.z * x, sides.w * y});
    // The material may be a fresh copy, which would otherwise lack its parameters until the next
    // OnUpdate.
    WriteParams();
}

void UISimpleEffectParticles::SetParticleCount(int count) {
    if (count == particleCount) return;
    particleCount = count;
    MarkDirty(GraphicPart::Vertices);
}

void UISimpleEffectParticles::SetPolygon(PolygonType polygon) {
    if (polygon == polygonType) return;
    polygonType = polygon;
    MarkDirty(GraphicPart::Vertices);
}

void UISimpleEffectParticles::Populate(MeshBuffer& mesh) {
    struct Corner {
        Vector2 place, uv;
    };
    static constexpr Corner triangle[] = {{{0, -1}, {0.5f, 0}}, {{-1, 1}, {0, 1}}, {{1, 1}, {1, 1}}};
    static constexpr Corner quad[] = {
        {{-1, -1}, {0, 0}}, {{1, -1}, {1, 0}}, {{-1, 1}, {0, 1}}, {{1, 1}, {1, 1}}};
    bool isQuad = polygonType == PolygonType::Quad;
    std::span<const Corner> corners = isQuad ? std::span<const Corner>(quad) : triangle;

    float angle = Radians(GetTransform()->Rotation().ToEuler().z);
    UIMeshBuilder builder(mesh);
    builder.Clear();
    for (int i = 0; i < particleCount; i++) {
        builder.Begin();
        builder.Color(GetColor());
        // With 64 particles the numbers run from 0 to 63/64, so 1 itself is not reached. A count
        // of 0 never gets to this division, since the loop doesn't run.
        builder.Texcoord1(float(i) / float(particleCount), angle);
        for (const Corner& corner : corners) {
            // Small enough to lie at the pivot, yet the corners still differ in place.
            builder.Vertex(corner.place * 0.001f);
            builder.Texcoord0(corner.uv);
            builder.Next();
        }
        // The indices count from the particle's own Begin. A quad's second triangle shares the
        // edge between corners 1 and 2.
        builder.AddTriangle(0, 2, 1);
        if (isQuad) builder.AddTriangle(2, 3, 1);
        builder.End();
    }
    UpdateMaterial();
}

}  // namespace Zelk
