#include "game/layout/watching/CameraRowState.h"

#include "zelk/ui/buttons/UISimpleButtonExt.h"

using namespace Engine;
using namespace Zelk;

void CameraRowState::OnInitialize() {
    LayoutMode& layout = *Parent();
    auto connect = [this](const Ref<SceneObject>& arrow, int by) {
        BindActive(arrow);
        Wrap(UISimpleButtonExt::OnClick(arrow)).Subscribe(this, [this, by] { Step(by); });
    };
    connect(layout.NextButton, 1);
    connect(layout.PrevButton, -1);
    LayoutMode::RegisterWaysOut(*this, layout);
    LayoutMode::RegisterCameraButtons(*this, layout);
    OnUpdate().Subscribe(this, [this] {
        if (std::exchange(isChosen, false)) UpdateViewCamera();
    });
}

void CameraRowState::Step(int by) {
    int count = CameraCount();
    if (count == 0) return;
    nowCameraIndex = (count + nowCameraIndex + by) % count;
    isChosen = true;
}
