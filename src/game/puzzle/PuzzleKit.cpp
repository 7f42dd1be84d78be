/*
 * Gathers the enabled parts and sub-assemblies of the loaded scenes and takes the kit apart. Parts
 * are glued to their parents first, then the sub-assemblies set themselves up, and the one without
 * a parent becomes the root. Complete copies are made before the parts are let loose. Last, the
 * placement registry is emptied and told about both lists.
 */
#include "game/puzzle/PuzzleKit.h"

#include "engine/scene/Instantiate.h"
#include "game/puzzle/ModelParts.h"
#include "game/puzzle/ModelPartsBase.h"
#include "game/puzzle/PuzzleModeModelPlacedManager.h"
#include "zelk/core/lookups/CachedLayerMask.h"
#include "zelk/scene_objects/GameObjectExt.h"

using namespace Engine;
using namespace Zelk;

PuzzleKit PuzzleKit::Open() {
    // In this order: sub-assemblies look for their parts where these are glued, and parts for what is glued
    // to them in the same sub-assembly.
    PuzzleKit kit;
    for (const Ref<ModelParts>& part : FindObjectsOfTypeListPool<ModelParts>()) {
        if (!part->IsEnabled()) continue;
        part->ReplaceParent();
        kit.partsList.push_back(part);
    }
    for (const Ref<ModelPartsBase>& base : FindObjectsOfTypeListPool<ModelPartsBase>()) {
        if (!base->IsEnabled()) continue;
        base->Setup();
        if (!base->ParentModelBase()) kit.root = base;
        kit.baseList.push_back(base);
    }
    if (!kit.root) throw InvalidOperationError("The loaded scenes have no model kit.");
    // Highest UIPriority first: 1, 3, 2 becomes 3, 2, 1, and equals stay as they were found.
    // InitPuzzle opens the puzzle with the front one.
    std::ranges::stable_sort(kit.baseList, std::greater(), [](const auto& base) { return base->UIPriority; });

    // An object may already have gone together with its parent, hence the null test.
    for (const Ref<SceneObject>& object : DescendantsListPool(kit.root))
        if (object && !object->IsActive()) DestroyNow(object);
    // Has to come before the parts leave their parents, or the copies would lack them.
    kit.MakeCopies();
    for (const Ref<ModelParts>& part : kit.partsList) part->Setup();
    for (const Ref<ModelParts>& part : kit.partsList) part->GetTransform()->SetParent(nullptr);
    static const CachedLayerName partsLayer{"Parts"};
    kit.root->GetSceneObject()->SetLayerRecursively(partsLayer.Name());

    const Ref<PuzzleModeModelPlacedManager>& registry = PuzzleModeModelPlacedManager::Instance();
    registry->Clear();
    registry->SetRoot(kit.partsList);
    registry->SetRoot(kit.baseList);
    return kit;
}

void PuzzleKit::MakeCopies() {
    for (const Ref<ModelPartsBase>& base : baseList) {
        const Ref<Transform>& place = base->GetTransform();
        Ref<SceneObject> copy =
            Instantiate(base->GetSceneObject(), place->Position(), place->Rotation(), nullptr);
        copy->SetActive(false);
        copiedBaseDict.Add(base, copy);
    }
}
