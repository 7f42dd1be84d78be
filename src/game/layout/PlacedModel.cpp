#include "game/layout/PlacedModel.h"

#include "engine/scene/SceneObject.h"
#include "game/master_data/MStructure.h"
#include "game/master_data/MStructureCategory.h"
#include "game/railway/Structure.h"
#include "zelk/core/lookups/CachedLayerMask.h"

using namespace Engine;

const Type<PlacedModel> PlacedModel::type{"PlacedModel", Component::type};

const MStructureCategory& PlacedModel::Category() {
    if (!mcategory) mcategory = &MStructureCategory::FromId(MStructure::FromId(itemId).StructureCategoryId);
    return *mcategory;
}

bool PlacedModel::IsHouse() {
    constexpr std::int32_t homes = 1, shops = 2;  // Rows of MStructureCategory.
    std::int32_t category = Category().StructureCategoryId;
    return category == homes || category == shops;
}

void PlacedModel::OnTriggerEnter(const Ref<Component>& collider) {
    if (Minds(*collider)) collidingCount++;
}

void PlacedModel::OnTriggerExit(const Ref<Component>& collider) {
    if (Minds(*collider)) collidingCount--;
}

/// Rails have two rows of boxes: one right beside the tracks, and a wider one.
bool PlacedModel::Minds(const Component& collider) {
    static const Zelk::CachedLayerName railcolnear{"RailColliderNear"}, railcol{"RailCollider"};
    const Zelk::CachedLayerName& minded = Category().TrainNearable > 0 ? railcolnear : railcol;
    return collider.GetSceneObject()->Layer() == minded.Name();
}
