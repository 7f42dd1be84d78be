// How a kit becomes a puzzle.
#include "game/puzzle/PuzzleMode.h"
#include "engine/rendering/Camera.h"
#include "game/puzzle/ModelParts.h"
#include "game/puzzle/ModelPartsBase.h"
#include "game/puzzle/ModelPartsGlue.h"
#include "game/puzzle/PuzzleModePartsUI.h"
#include "zelk/scene_objects/GameObjectExt.h"

using namespace Engine;
using namespace Zelk;

/// What is switched off in the kit's scene takes no part in the puzzle.
template <class T>
static void RemoveDisabledComponents() {
    // Has to look at inactive objects as well, since those are the ones sought. One that is
    // enabled itself still goes when its object is switched off.
    for (const Ref<T>& component : FindObjectsOfTypeListPool<T>(true))
        if (component && !component->IsActiveAndEnabled()) DestroyNow(component);
}

Task<> PuzzleMode::InitPuzzle() {
    // Before the kit is opened, so that no part or sub-assembly finds a switched-off one while it
    // sets itself up.
    RemoveDisabledComponents<ModelPartsBase>();
    RemoveDisabledComponents<ModelParts>();
    RemoveDisabledComponents<ModelPartsGlue>();
    kit = PuzzleKit::Open();
    directionModel->SetActive(false);
    partsUI->Init(cam);

    // Parts that cannot be seen from the camera of their sub-assembly: nobody could place them.
    std::vector<Ref<ModelParts>> mistakeList;
    for (const Ref<ModelPartsBase>& base : kit.baseList) {
        if (base->FixedViewCamera) {
            LookThrough(base->FixedViewCamera);
            // The camera needs a frame to take effect before the tray judges by it whether a part
            // can be seen.
            co_await WaitFrames(1);
        }
        for (const Ref<ModelParts>& part : base->Parts()) {
            part->Build(kit.partsList);
            if (!part->GetSceneObject()->TryGetComponent<ModelPartsBase>()) part->ShowHint(false);
            bool isSeen = partsUI->Add(part, base->FixedViewCamera,
                                       [this](const Ref<ModelParts>& dropped) { OnPartsDropped(dropped); });
            if (!isSeen) mistakeList.push_back(part);
        }
    }
    for (const Ref<ModelPartsBase>& base : kit.baseList)
        partsUI->AddTab(base, [this, base] { ChangeBase(base, "ChangeTab"); });
    partsUI->FinishAddTab();

    // Hides the whole model; TakeUp then switches on just the sub-assembly to be shown.
    kit.root->GetSceneObject()->SetActive(false);
    co_await ChangeBaseRaw(kit.baseList.front());
    // Only now, because PlaceParts asks whether the current sub-assembly is complete, and there is
    // none before ChangeBaseRaw. Forced parts stay out of the history and show no effect, but they
    // do count towards the end of the puzzle.
    for (const Ref<ModelParts>& part : mistakeList) PlaceParts(part, {.force = true});
    PlaceEmptyParts();
}
