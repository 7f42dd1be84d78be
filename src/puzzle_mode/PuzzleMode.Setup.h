#pragma once

// How a kit becomes a puzzle. PuzzleMode.cpp includes this, and nobody else.

#include "app/scenes/SceneLoader.h"
#include "core/tasks/AsyncUtilCore.h"
#include "engine/cameras/VirtualCamera.h"
#include "engine/rendering/Camera.h"
#include "input/cameras/VirtualCameraManager.h"
#include "puzzle_mode/ModelParts.h"
#include "puzzle_mode/ModelPartsBase.h"
#include "puzzle_mode/PuzzleMode.h"
#include "puzzle_mode/PuzzleModePartsUI.h"

inline Engine::Task<> PuzzleMode::InitPuzzle() {
    using namespace Engine;
    using namespace Zelk;
    kit = PuzzleKit::Open();
    directionModel->SetActive(false);
    partsUI->Init(uiRoot);
    rootRotation = kit.root->GetTransform()->Rotation();

    // Parts that cannot be seen from the camera of their sub-assembly: nobody could place them.
    std::vector<Ref<ModelParts>> mistakeList;
    for (const Ref<ModelPartsBase>& base : kit.baseList) {
        VirtualCameraManager::Instance()->ChangeCamera(base->FixedViewCamera, 0);
        cam->isOrthographic = false;
        co_await WaitFrame(1);
        for (const Ref<ModelParts>& part : base->Parts()) {
            part->Build(kit.partsList);
            if (!part->GetSceneObject()->TryGetComponent<ModelPartsBase>()) part->ShowHint(false);
            bool isSeen =
                co_await partsUI->Add(part, base->FixedViewCamera,
                                      [this](const Ref<ModelParts>& dropped) { OnPartsDropped(dropped); });
            if (!isSeen) mistakeList.push_back(part);
        }
    }
    for (const Ref<ModelPartsBase>& base : kit.baseList)
        partsUI->AddTab(base, [this, base] { ChangeBase(base, "ChangeTab"); });
    partsUI->FinishAddTab();
    kit.root->GetTransform()->SetRotation(rootRotation);
    SceneLoader::TemporaryActivateRootGameObjects(false);

    co_await WaitFrame(1);
    co_await ChangeBaseRaw(kit.root);
    co_await WaitFrame(1);
    co_await ChangeBaseRaw(kit.baseList.front());
    for (const Ref<ModelParts>& part : mistakeList) PlaceParts(part, false, true);
}
