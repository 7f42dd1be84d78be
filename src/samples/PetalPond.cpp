/*
 * Simulates water on a grid and lets petals drift on it. The start marks the rim and the stones as
 * walls and scatters the petals. Each frame adds the spring's flow, advances the water and then
 * moves and turns each petal by the flow at its place, while presses and drags add flows of their
 * own. Petals live for a limited time and are then dropped anew elsewhere.
 */
#include <optional>
#include <vector>

#include "engine/base/Time.h"
#include "engine/rendering/Camera.h"
#include "engine/scene/Component.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/Transform.h"
#include "engine/ui/events/Handlers.h"
#include "engine/ui/events/PointerEvent.h"
#include "zelk/core/numbers/RandExt.h"
#include "zelk/core/numbers/Xor128.h"
#include "zelk/geometry/fields/CPUFlowField.h"

using namespace Engine;
using namespace Zelk;

/// A round pond whose water turns and carries petals round the stones in it. A finger stirs it.
class PetalPond final : public Component, public PressHandler, public DragHandler {
public:
    static const Type<PetalPond> type;

private:
    struct Petal {
        Ref<Transform> place;
        Vector2 position = {};
        float angle = 0;  // Degrees.
        float age = 0;    // Seconds.
    };

    void OnStart() override;
    void OnUpdate() override;
    void OnPointerDown(PointerEvent& event) override;
    void OnPointerUp(PointerEvent&) override {}
    void OnDrag(PointerEvent& event) override;
    /// In the space of the water.
    Vector2 PlaceOf(const PointerEvent& event, Vector2 position) const;
    void Drop(Petal& petal);

    // Saved.
    float radius = 6;
    int count = 60;
    Ref<SceneObject> petal;   // What the others are copies of.
    Ref<SceneObject> stones;  // With a stone as each child.

    // This run only.
    std::optional<CPUFlowField> water;
    std::vector<Petal> petals;
    Xor128 random{7};
};

const Type<PetalPond> PetalPond::type{"PetalPond",
                                      Component::type,
                                      {{"radius", &PetalPond::radius},
                                       {"count", &PetalPond::count},
                                       {"petal", &PetalPond::petal},
                                       {"stones", &PetalPond::stones}}};

namespace {

constexpr float life = 14;

// The water is flat: its second coordinate is z in the scene.
Vector2 OnWater(Vector3 position) { return {position.x, position.z}; }

}  // namespace

void PetalPond::OnStart() {
    Vector2 corner{radius, radius};
    // The grid covers the square around the pond. With a radius of 6, a cell is 12 / 48 = 0.25
    // wide.
    water.emplace(-corner, corner, Vector2Int{48, 48});
    const CellFieldRect& cells = water->Cells();
    cells.AccessCells([&](int index, Vector2Int cell) {
        Vector2 place = cells.Restore(cell);
        // This also closes the corners of the square outside the circle.
        bool isWall = Length(place) > radius - 0.3f;
        // A stone's x scale serves as its radius. Its local position is compared with places on
        // the water, so the stones' parent has to lie in the pond's origin, neither turned nor
        // scaled.
        for (const Transform* stone : stones->GetTransform()->Children())
            isWall |= Distance(place, OnWater(stone->LocalPosition())) < stone->LocalScale().x;
        if (isWall) water->SetBoundary(index);
    });
    for (int i = 0; i < count; i++) {
        petals.push_back({.place = Instantiate(petal, GetTransform())->GetTransform()});
        Drop(petals.back());
        // Set after the drop, which makes the age zero. With different ages the petals don't all
        // vanish at once.
        petals.back().age = RandExt::Range(random, 0.f, life);
    }
    petal->SetActive(false);
}

void PetalPond::Drop(Petal& each) {
    // The root spreads them evenly over the area: a quarter of the petals falls within half the
    // distance, which is a quarter of the circle. Without it they would crowd in the middle. The
    // 0.6 keeps them off the rim's wall.
    float angle = RandExt::Range(random, 0.f, 2 * pi),
          far = std::sqrt(RandExt::Range(random, 0.f, 1.f)) * (radius - 0.6f);
    each.position = {far * std::cos(angle), far * std::sin(angle)};
    each.angle = RandExt::Range(random, 0.f, 360.f);
    each.age = 0;
}

void PetalPond::OnUpdate() {
    // A spring at the edge keeps it turning.
    water->AddFlow({0, -radius * 0.7f}, radius * 0.3f, {0.03f, 0});
    water->Update();
    for (Petal& each : petals) {
        each.age += Time::Delta();
        // The size has shrunk to nothing by now, so the move to another place is not seen.
        if (each.age > life) Drop(each);
        each.position += water->Vel4Cells(each.position) * (1.5f * Time::Delta());
        each.angle += water->Vorticity(each.position) * 60 * Time::Delta();
        each.place->SetLocalPose({each.position.x, 0, each.position.y},
                                 Quaternion::Euler({0, each.angle, 0}));
        // They come and go without a jump.
        float size = Clamp01(std::min(each.age, life - each.age) * 2);
        // At an age of 0.25 the size is 0.5; from 0.5 to 13.5 seconds it is full, and at 13.75 it
        // is 0.5 again.
        each.place->SetLocalScale(Vector3::One() * size);
    }
}

Vector2 PetalPond::PlaceOf(const PointerEvent& event, Vector2 position) const {
    Ray ray = event.pressCamera->ScreenToRay(position);
    float distance = 0;
    Plane::Through(GetTransform()->Position(), Vector3::Up()).Raycast(ray, distance);
    // Only the position is taken off, so this matches the petals' local places as long as the pond
    // is neither turned nor scaled.
    return OnWater(ray.At(distance) - GetTransform()->Position());
}

void PetalPond::OnPointerDown(PointerEvent& event) {
    // Like a pebble: everything is pushed away.
    water->AddFlowIn(PlaceOf(event, event.position), radius * 0.35f, -1);
}

void PetalPond::OnDrag(PointerEvent& event) {
    Vector2 place = PlaceOf(event, event.position),
            way = place - PlaceOf(event, event.position - event.delta);
    // Long ways are cut to a length of 1, so a fast finger doesn't stir without limit; shorter
    // ones, such as 0.4, stay as they are.
    water->AddFlow(place, radius * 0.3f, way / std::max(Length(way), 1.f));
}
