#include "samples/SawnHouse.h"

#include "engine/audio/AudioSource.h"
#include "engine/physics/Physics.h"
#include "engine/rendering/Camera.h"
#include "engine/rendering/MeshRenderer.h"
#include "engine/ui/events/PointerEvent.h"
#include "zelk/geometry/MeshCutter.h"

using namespace Engine;
using namespace Zelk;

const Type<SawnHouse> SawnHouse::type{"SawnHouse",
                                      Component::type,
                                      {{"inside", &SawnHouse::inside}, {"aside", &SawnHouse::aside}},
                                      {.needs = &AudioSource::type}};

void SawnHouse::OnPointerClick(PointerEvent& event) {
    if (leap.IsPlaying()) return;
    std::optional<CastHit> hit = Physics::Raycast(event.camera->ScreenToRay(event.position));
    if (lowerPart)
        PutBack();
    else if (hit)
        Saw(hit->point);
}

void SawnHouse::Saw(Vector3 point) {
    MeshRenderer& renderer = GetSceneObject()->GetComponent<MeshRenderer>();
    whole = renderer.GetMesh();
    wholeFromAfar = renderer.FarMesh();
    // Not quite level, as by hand.
    Plane blade = MeshCutter::CalcPlane(GetTransform(), point, {0.06f, 1, -0.1f});
    lowerPart = MeshCutter().Cut(GetSceneObject(), blade, inside);
    if (!lowerPart) return;
    GetSceneObject()->GetComponent<AudioSource>().Play();
    const Ref<Transform>& place = GetTransform();
    Vector3 end = place->LocalPosition() + aside;
    end.y -= renderer.WorldBounds().Min().y - place->Position().y;
    leap = Tween::Jump(place, &Transform::LocalPosition, &Transform::SetLocalPosition, end, 4, 1, 0.9f)
               .EndWith(this);
}

void SawnHouse::PutBack() {
    const Ref<Transform>& place = GetTransform();
    leap = Tween::Jump(place, &Transform::LocalPosition, &Transform::SetLocalPosition,
                       lowerPart->GetTransform()->LocalPosition(), 4, 1, 0.9f)
               .OnComplete([this] {
                   GetSceneObject()->GetComponent<MeshRenderer>().SetMesh(whole, wholeFromAfar);
                   GetSceneObject()->GetComponent<AudioSource>().Play();
                   DestroyNow(lowerPart);
               })
               .EndWith(this);
}
