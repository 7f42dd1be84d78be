/*
 * Cuts the mesh of a graphic into pieces and draws them with a material of its own while
 * `dissolve` is set. Starting and stopping only change the flag and mark the graphic dirty; the
 * work is done in ModifyMesh and ModifyMaterial when the graphic is rebuilt. With the flag off,
 * both leave what they are given as it is.
 */
#include "zelk/ui/effects/UISimpleDissolveEffect.h"

#include "engine/ui/Graphic.h"
#include "zelk/app/time/TimeManager.h"
#include "zelk/core/lookups/CachedObjects.h"
#include "zelk/core/pools/ListPool.h"
#include "zelk/scene_objects/FindObjects.h"
#include "zelk/ui/images/SliceAndDiceTriangles.h"
#include "zelk/ui/images/UISimpleImageBase.h"

namespace Zelk {

const Type<UISimpleEffectBase> UISimpleEffectBase::type{"Zelk::UISimpleEffectBase", Component::type};
const Type<UISimpleDissolveEffect> UISimpleDissolveEffect::type{
    "Zelk::UISimpleDissolveEffect",
    UISimpleEffectBase::type,
    {{"threthold", &UISimpleDissolveEffect::threthold}}};

const Ref<Graphic>& UISimpleEffectBase::GetGraphic() { return BindComponent(this, graphic); }

void UISimpleEffectBase::SetVerticesDirty() {
    if (GetGraphic()) GetGraphic()->MarkDirty(GraphicPart::Vertices);
}

void UISimpleDissolveEffect::StartDissolve(float threshold) {
    threthold = threshold;
    dissolve = true;
    Refresh();
}

void UISimpleDissolveEffect::StopDissolve() {
    // A second stop finds the flag already off and causes no rebuild.
    if (std::exchange(dissolve, false)) Refresh();
}

void UISimpleDissolveEffect::Refresh() {
    // The material is kept between runs, so a later start must set the time anew. At the first
    // start there is none yet, and ModifyMaterial sets the time when it makes it.
    if (mat) mat->SetFloat("_Start", TimeManager::SmoothUnscaledTimef());
    if (GetGraphic()) GetGraphic()->MarkDirty();
}

void UISimpleDissolveEffect::ModifyMesh(MeshBuffer& mesh) {
    if (!dissolve) return;
    static SliceAndDiceTriangles sliceAndDiceTriangles;
    if (auto* image = dynamic_cast<UISimpleImageBase*>(GetGraphic().Get())) image->Unpack(mesh);
    auto triangles = ListPool<UiVertex>::Rent();
    // The triangles are copied out before the mesh is cleared, as the pieces go into the same
    // mesh.
    mesh.GetTriangles(*triangles);
    mesh.Clear();
    sliceAndDiceTriangles.Generate(mesh, *triangles, threthold);
}

Ref<Material> UISimpleDissolveEffect::ModifyMaterial(const Ref<Material>& material) {
    if (!dissolve) return material;
    static CachedResource<Material> resmat{"UISimpleDissolveMaterial"};
    if (!mat) {
        mat = New<Material>(resmat.Value());
        mat->SetFloat("_Start", TimeManager::SmoothUnscaledTimef());
    }
    // Only the main texture and its rectangle come from the graphic's material; everything else is
    // that of the dissolve material.
    if (material) {
        PropertyId texture = Material::MainTextureId();
        mat->SetTexture(texture, material->GetTexture(texture));
        mat->SetTextureRect(texture, material->GetTextureRect(texture));
    }
    return mat;
}

}  // namespace Zelk
