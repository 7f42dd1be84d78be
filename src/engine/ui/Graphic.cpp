#include "engine/ui/Graphic.h"

#include "engine/graphics/Material.h"
#include "engine/scene/RectTransform.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Modifiers.h"
#include "engine/ui/ScreenPoint.h"
#include "engine/ui/detail/CanvasPicture.h"
#include "engine/ui/detail/ForEachActive.h"

namespace Engine {

const Type<Graphic> Graphic::type{"Graphic",
                                  UiComponent::type,
                                  {{"color", &Graphic::color},
                                   {"material", &Graphic::material},
                                   {"raycastTarget", &Graphic::isRaycastTarget}}};

Graphic::Graphic() : drawn(std::make_unique<Detail::GraphicMesh>()) {}
Graphic::~Graphic() = default;

void Graphic::SetColor(Color newColor) {
    if (newColor == color) return;
    color = newColor;
    MarkDirty(GraphicPart::Vertices);
}

void Graphic::SetMaterial(const Ref<Material>& newMaterial) {
    material = newMaterial;
    MarkDirty(GraphicPart::Material);
}

Ref<Texture> Graphic::MainTexture() const {
    Ref<Material> used = GetMaterial();
    return used ? used->MainTexture() : nullptr;
}

Ref<Texture> Graphic::GlyphPicture() const { return nullptr; }

void Graphic::OnPlaced(const Matrix4x4&, const Bounds&, float) {}

void Graphic::SetCulled(bool culled) {
    if (culled == isCulled) return;
    isCulled = culled;
    if (drawn->Home()) drawn->Home()->MarkTree();
}

void Graphic::SetFadeAlpha(float alpha) {
    if (alpha == fadeAlpha) return;
    fadeAlpha = alpha;
    if (drawn->Home()) drawn->Home()->MarkTree();
}

void Graphic::SetTint(Color newTint) {
    if (newTint == tint) return;
    tint = newTint;
    MarkDirty(GraphicPart::Vertices);
}

void Graphic::MarkDirty(GraphicPart part) {
    if (!GetSceneObject() || !IsActiveAndEnabled()) return;
    drawn->MarkLook(part);
    if (int(part) & int(GraphicPart::Layout)) Layout::Mark(GetTransform());
}

bool Graphic::Contains(Vector2 screenPoint) const {
    Ref<Canvas> canvas = GetCanvas();
    if (!canvas || isCulled) return false;
    Ref<Camera> camera = canvas->EventCamera();
    if (!IsInRect(GetRect(), screenPoint, camera)) return false;
    if (!CanvasGroup::StateOf(*GetSceneObject()).blocksRaycasts) return false;
    bool isTaken = true;
    for (Ref<Transform> at = GetTransform(); at && isTaken; at = at->Parent()) {
        Detail::ForEachActive<RaycastFilter>(*at->GetSceneObject(), [&](const RaycastFilter& filter) {
            isTaken = isTaken && filter.Takes(screenPoint, camera);
        });
        // What is drawn by itself is not masked from outside either.
        Ref<Canvas> drawnBy = at->GetSceneObject()->TryGetComponent<Canvas>();
        if (drawnBy && drawnBy->IsDrawnByItself()) break;
    }
    return isTaken;
}

const MeshBuffer& Graphic::DrawnMesh() const { return drawn->Buffer(); }

void Graphic::OnEnable() {
    drawn->Follow(*GetTransform());
    GetTransform()->LocalToWorld();  // The watcher hears only of what is known.
    Canvas::MarkTreeOf(*GetSceneObject());
    MarkDirty();
}

void Graphic::OnDisable() {
    drawn->Leave();
    if (drawn->Home()) drawn->Home()->Forget(*this);
    Canvas::MarkTreeOf(*GetSceneObject());
    // The object itself may be gone when the marks are looked at.
    if (Ref<Transform> parent = GetTransform()->Parent()) Layout::MarkWithoutChild(parent);
}

void Graphic::OnRectChanged() { MarkDirty(GraphicPart::Vertices); }

void Graphic::OnParentChanged() {
    if (drawn->Home()) drawn->Home()->Forget(*this);
    Canvas::MarkTreeOf(*GetSceneObject());
}

}  // namespace Engine
