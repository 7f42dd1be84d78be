/*
 * Makes toys of random kinds and looks for a free spot for each by casting rays down from the sky.
 * A spot is first checked for ground and other toys along the ray alone; only then is the toy
 * moved there and its whole body tested for room. What finds a place is handed to the layout, the
 * rest is destroyed at once, so it cannot stand in the way of later toys.
 */
#include "FullTown.h"

#include <gtest/gtest.h>

#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Solid.h"
#include "engine/scene/Layers.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Transform.h"
#include "game/layout/LayoutMode.h"
#include "game/layout/PlacedModel.h"
#include "game/railway/StructureList.h"
#include "zelk/core/numbers/RandExt.h"
#include "zelk/scene_objects/BoundsExt.h"

using namespace Engine;

namespace {

// The ray is as long as its start is high, so it ends at height 0. The model is sought in the
// parents, since the collider that was hit may belong to a part of the toy.
bool HasToyBelow(Ray down) {
    CastHit hits[8];
    int count = Physics::RaycastAll(
        down, hits, {.layers = Layers::Mask({"Default", "Rail", "Parts"}), .length = down.origin.y});
    return std::any_of(hits, hits + count, [](const CastHit& hit) {
        return hit.collider->GetSceneObject()->TryGetComponentInParents<PlacedModel>();
    });
}

/// Nothing stands there but the ground, and no track is in the way.
bool HasRoom(PlacedModel& toy) {
    // The toy has just been moved, so the triggers must catch up before Colliding can speak of the
    // new place.
    Physics::UpdateTriggers();
    if (toy.Colliding()) return false;
    // Ground may rise a little below it.
    Bounds size = Zelk::GetMeshLocalBounds(toy.GetSceneObject());
    // Lifts the underside of the box. With half height 1 and center 1, it reaches from 0 to 2; now
    // the half height is 0.7, the center 1.21, and the box reaches from 0.51 to 1.91.
    size.extents.y *= 0.7f;
    size.center.y += 0.3f * size.extents.y;
    const Transform& place = *toy.GetTransform();
    Solid body =
        Solid::Box(place.Position() + place.Rotation() * size.center, size.extents, place.Rotation());
    // Rails are not in this mask, as touching a track has been ruled out above.
    return !Physics::OverlapAny(body, {.layers = Layers::Mask({"Default", "Parts", "Surroundings"})});
}

/// False when it finds no place.
bool FindPlaceFor(PlacedModel& toy, Zelk::Xor128& random) {
    constexpr int maxTries = 100, halfWidth = 80, halfDepth = 45;
    constexpr float sky = 100;
    for (int i = 0; i < maxTries; i++) {
        // Whole numbers across the board, from a height of 100. The ray serves both checks below,
        // before the toy is moved at all.
        Vector3 above{float(Zelk::RandExt::Range(random, -halfWidth, halfWidth)), sky,
                      float(Zelk::RandExt::Range(random, -halfDepth, halfDepth))};
        Ray down{above, -Vector3::Up()};
        auto ground = LayoutPlacing::FindPlace(down, toy.GetSceneObject());
        if (!ground || HasToyBelow(down)) continue;
        // Quarter turns only. Position and rotation are both set before HasRoom, which reads them
        // from the transform.
        toy.rotation = float(90 * Zelk::RandExt::Range(random, 0, 4));
        toy.GetTransform()->SetPosition(ground->point);
        LayoutPlacing::AdjustRotation(toy.GetTransform(), toy.rotation, toy.normal);
        if (HasRoom(toy)) return true;
    }
    return false;
}

}  // namespace

void FillTown(Player& player, std::size_t toys) {
    LayoutMode& layout = *Scenes::TryFindFirst<LayoutMode>();
    Zelk::Xor128 random(1);
    const std::vector<int> kinds = StructureList::Instance()->GetList();
    // Toys that find no place use up tries, too. With 100 wanted there are at most 300 tries, so a
    // crowded board ends the loop.
    for (std::size_t i = 0; i < 3 * toys && layout.PlacedModels().size() < toys; i++) {
        int kind = Zelk::RandExt::Choose(random, kinds);
        Task<Ref<SceneObject>> making = StructureList::Instance()->Instatiate(kind);
        // The result may be taken only from a finished task, and the game has to run on for it to
        // finish.
        player.WaitUntil("a toy", [&] { return making.IsDone(); });
        Ref<SceneObject> object = making.await_resume();
        Ref<PlacedModel> toy = LayoutPlacing::RequirePlacingModel(object, false);
        toy->itemId = kind;
        // Taken before a place is sought, so a toy that is destroyed uses up an id and the numbers
        // may have gaps.
        toy->uniqueId = layout.TakeUniqueId();
        if (FindPlaceFor(*toy, random))
            layout.PlaceToy(object, LayoutMode::Describe(*toy));
        else
            DestroyNow(object);
    }
    EXPECT_GE(layout.PlacedModels().size(), toys);
}
