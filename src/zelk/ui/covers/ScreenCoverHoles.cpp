/*
 * Opens holes in a cover by clearing the stencil where a target's graphics lie, and lets touches
 * and selection through only there. Cut runs at each update and each token change: it compares the
 * enabled tokens with the open holes, closes and makes what differs, and then chooses the usable
 * controls again. A hole holds one part for each graphic found under its target, and each part
 * follows its graphic's place and mesh.
 */
#include "zelk/ui/covers/ScreenCoverHoles.h"

#include "engine/base/Tween.h"
#include "engine/graphics/Material.h"
#include "engine/scene/RectTransform.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Mask.h"
#include "engine/ui/MeshBuffer.h"
#include "engine/ui/ScreenPoint.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/Selectable.h"
#include "zelk/scene_objects/TransformExt.h"

namespace Zelk {
namespace {

/// Lies where another graphic lies, in its shape, and takes that out of the mask above. It comes down on it
/// from far away, to lead the eye there.
class HolePart final : public Graphic {
public:
    static const Type<HolePart> type;

    void Begin(const Ref<Graphic>& newSource) {
        source = newSource;
        // The zoom does not play yet, so this takes over the scale as well. That scale is read
        // below as the end of the zoom.
        Follow();
        SetRaycastTarget(false);
        // Works on a copy, so that the stencil and colour settings below do not change how the
        // source itself is drawn.
        Ref<Material> original = source->GetMaterial();
        auto material =
            original ? New<Material>(original) : New<Material>(Shader::TryFind("Zelk/UI/Default"));
        int bits = Mask::Bits(Mask::DepthOf(*GetSceneObject()));
        // Passes everywhere and writes zero to this mask's bits only. The cover's picture is drawn
        // later and finds the mask gone there, which makes the hole.
        material->SetStencil({bits, Comparison::Always, Stencil::Operation::Zero, 0, bits});
        // Only the stencil may change, or the part would paint over what the hole should show.
        material->SetWritesColor(false);
        if (material->HasProperty("_AlphaCut")) material->SetFloat("_AlphaCut", 0.5f);
        SetMaterial(material);
        constexpr float farAway = 50, seconds = 0.5f;
        RectTransform& rect = GetRect();
        Vector3 end = rect.LocalScale();
        rect.SetLocalScale({farAway, farAway, farAway});
        // Shrinks from 50 to the final scale in half a second, in unscaled time, so it also runs
        // while the game's time stands still.
        zoom = Tween::To(&rect, &Transform::LocalScale, &Transform::SetLocalScale, end, seconds)
                   .SetEase(Ease::OutCubic)
                   .SetUnscaled()
                   .EndWith(this);
    }

    // During the zoom the rectangle is up to 50 times its size and would let touches through far
    // beside the target, so nothing passes until it rests. The rectangle decides, not the drawn
    // shape.
    bool LetsThrough(Vector2 point, const Ref<Camera>& camera) const {
        return source && source->IsActiveAndEnabled() && !zoom.IsPlaying() &&
               IsInRect(GetRect(), point, camera);
    }

    Ref<Texture> MainTexture() const override { return source ? source->MainTexture() : nullptr; }

private:
    void OnLateUpdate() override {
        if (!source) return;
        Follow();
        // The source's mesh, alpha or visibility may change without notice to this part, so the
        // mesh is built anew each time.
        MarkDirty(GraphicPart::Vertices);
    }
    void Follow() {
        Ref<RectTransform> place = &source->GetRect();
        // While the zoom plays, the scale belongs to it. Copying the source's scale then would
        // undo the zoom at each late update.
        zoom.IsPlaying() ? FitToWithOutScale(&GetRect(), place) : FitTo(&GetRect(), place);
    }
    void Populate(MeshBuffer& mesh) override {
        if (!source || !source->IsActiveAndEnabled() || source->IsCulled()) return;
        // A text is seen with the ground that it stands on.
        if (dynamic_cast<Text*>(source.Get()))
            mesh.AddQuad({}, GetRect().Rect(), {0, 0, 1, 1});
        else
            mesh = source->DrawnMesh();
        // The hole fades with its source. A vertex alpha of 0.8 with a fade of 0.5 and a group
        // alpha of 0.5 becomes 0.2.
        float alpha = source->FadeAlpha() * CanvasGroup::StateOf(*source->GetSceneObject()).alpha;
        for (UiVertex& vertex : mesh.Vertices())
            vertex.color = Color32(Color(vertex.color).WithAlpha(Color(vertex.color).a * alpha));
    }

    Ref<Graphic> source;
    Tween zoom;
};
const Type<HolePart> HolePart::type{"Zelk::ScreenCoverHoles.HolePart", Graphic::type};

}  // namespace

const Type<ScreenCoverHoles> ScreenCoverHoles::type{"Zelk::ScreenCoverHoles", Component::type};

void ScreenCoverHoles::OnCreate() {
    mask = GetSceneObject()->AddComponent<RectMask>();
    mask->SetEnabled(false);
    table.OnAnyTokenChanged().Subscribe(this, [this] { Cut(); });
}

std::shared_ptr<ScreenCoverHoles::Token> ScreenCoverHoles::Register(const Ref<SceneObject>& target,
                                                                    bool enable) {
    return table.Register(target, enable);
}

void ScreenCoverHoles::Cut() {
    auto isWanted = [this](const Ref<SceneObject>& target) {
        // Several tokens may name one target. Its hole stays until none of them is enabled, or
        // until the target is gone.
        return target && std::ranges::any_of(table.GetTokens(), [&](const auto& token) {
                   return token->Enabled() && token->Params() == target;
               });
    };
    bool hasChanged = std::erase_if(holes, [&](const Hole& hole) {
        if (isWanted(hole.target)) return false;
        Destroy(hole.object);
        return true;
    });
    for (const auto& token : table.GetTokens()) {
        const Ref<SceneObject>& target = token->Params();
        // The search includes holes added earlier in this loop, so a second token for the same
        // target makes no second hole.
        bool isThere = std::ranges::find(holes, target, &Hole::target) != holes.end();
        if (!token->Enabled() || !target || isThere) continue;
        holes.push_back({target, Make(target)});
        hasChanged = true;
    }
    // Cut runs at every update, so the search through all scenes below is left for real changes.
    if (!hasChanged) return;
    if (holes.empty()) mask->SetEnabled(false);
    ChooseSelectables();
}

Ref<SceneObject> ScreenCoverHoles::Make(const Ref<SceneObject>& target) {
    // Has to come before the parts: Begin works out its stencil bits from the mask depth once and
    // keeps them.
    mask->SetEnabled(true);
    Ref<SceneObject> hole = SceneObject::CreateRect("Hole(" + target->Name() + ")", GetTransform());
    // Before the cover's picture is drawn.
    hole->GetTransform()->SetSiblingIndex(0);
    // Covers the graphics found at this moment. One that is added to the target later gets no part
    // while this hole stays open.
    for (const Ref<Graphic>& graphic : target->GetComponentsInChildren<Graphic>())
        SceneObject::CreateRect("Part", hole->GetTransform())->AddComponent<HolePart>()->Begin(graphic);
    return hole;
}

void ScreenCoverHoles::ChooseSelectables() {
    // The earlier choice ends first, so that closing the last hole leaves nothing disabled and a
    // new choice does not pile up on the old one.
    disableSelectables.Dispose();
    if (holes.empty()) return;
    for (const Ref<Selectable>& selectable : Scenes::FindAll<Selectable>())
        if (!Shows(*selectable->GetSceneObject())) disableSelectables.Add(selectable);
}

bool ScreenCoverHoles::Shows(const SceneObject& object) const {
    return std::ranges::any_of(holes, [&](const Hole& hole) {
        // A target may have been destroyed since the last Cut, so it is tested before its
        // transform is used.
        return hole.target && object.GetTransform()->IsChildOf(*hole.target->GetTransform());
    });
}

// False lets the touch go on to what lies below. One resting part under the point is enough, and
// without holes the cover takes everything.
bool ScreenCoverHoles::Takes(Vector2 screenPoint, const Ref<Camera>& camera) const {
    for (const Hole& hole : holes)
        for (const Ref<HolePart>& part : hole.object->GetComponentsInChildren<HolePart>())
            if (part->LetsThrough(screenPoint, camera)) return false;
    return true;
}

}  // namespace Zelk
