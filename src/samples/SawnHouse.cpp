/*
 * Cuts the house's mesh in two at the touched point and joins it again at the next touch. This
 * object itself becomes the upper part and leaps aside, while the cutter's new object stays as the
 * lower one. Whether that object exists decides what a touch does.
 */
#include "engine/audio/AudioSource.h"
#include "engine/base/Tween.h"
#include "engine/physics/Physics.h"
#include "engine/rendering/Camera.h"
#include "engine/rendering/MeshRenderer.h"
#include "engine/scene/Component.h"
#include "engine/ui/events/Handlers.h"
#include "engine/ui/events/PointerEvent.h"
#include "zelk/geometry/MeshCutter.h"

using namespace Engine;
using namespace Zelk;

/// A house that a touch saws through, where it is touched. The upper part stands beside the lower one until
/// the next touch puts it back.
class SawnHouse final : public Component, public ClickHandler {
public:
    static const Type<SawnHouse> type;

private:
    void OnPointerClick(PointerEvent& event) override;
    void Saw(Vector3 point);
    void PutBack();

    // Saved.
    Ref<Material> inside;
    Vector3 aside{9, 0, 0};  // From the lower part to the upper one.

    // This run only.
    Ref<Mesh> whole;
    // Both meshes are kept from before the cut and put back together.
    Ref<Mesh> wholeFromAfar;
    Ref<SceneObject> lowerPart;
    Tween leap;
};

const Type<SawnHouse> SawnHouse::type{"SawnHouse",
                                      Component::type,
                                      {{"inside", &SawnHouse::inside}, {"aside", &SawnHouse::aside}},
                                      {.needs = &AudioSource::type}};

void SawnHouse::OnPointerClick(PointerEvent& event) {
    // A touch during a leap is dropped, so no second leap starts from midair.
    if (leap.IsPlaying()) return;
    std::optional<CastHit> hit = Physics::Raycast(event.camera->ScreenToRay(event.position));
    if (lowerPart)
        PutBack();
    else if (hit)
        Saw(hit->point);
}

void SawnHouse::Saw(Vector3 point) {
    MeshRenderer& renderer = GetSceneObject()->GetComponent<MeshRenderer>();
    // Has to come before the cut, which leaves this renderer with the upper part only.
    whole = renderer.GetMesh();
    wholeFromAfar = renderer.FarMesh();
    // Not quite level, as by hand.
    Plane blade = MeshCutter::CalcPlane(GetTransform(), point, {0.06f, 1, -0.1f});
    lowerPart = MeshCutter().Cut(GetSceneObject(), blade, inside);
    // Nothing was cut: the house stays whole, and the next touch tries again.
    if (!lowerPart) return;
    GetSceneObject()->GetComponent<AudioSource>().Play();
    const Ref<Transform>& place = GetTransform();
    Vector3 end = place->LocalPosition() + aside;
    // If the lowest point of the upper part is 3 above the object's origin, the end lies 3 lower,
    // so that the part stands on the ground. The bounds are those after the cut.
    end.y -= renderer.WorldBounds().Min().y - place->Position().y;
    leap = Tween::Jump(place, &Transform::LocalPosition, &Transform::SetLocalPosition, end, 4, 1, 0.9f)
               .EndWith(this);
}

void SawnHouse::PutBack() {
    const Ref<Transform>& place = GetTransform();
    leap = Tween::Jump(place, &Transform::LocalPosition, &Transform::SetLocalPosition,
                       lowerPart->GetTransform()->LocalPosition(), 4, 1, 0.9f)
               .OnComplete([this] {
                   // Only on landing does the whole mesh come back, together with the end of the
                   // lower part; earlier, the two would be seen at once. The next touch saws again
                   // only if lowerPart then reads as null.
                   GetSceneObject()->GetComponent<MeshRenderer>().SetMesh(whole, wholeFromAfar);
                   GetSceneObject()->GetComponent<AudioSource>().Play();
                   DestroyNow(lowerPart);
               })
               .EndWith(this);
}
