#include "layout_view/WarpCover.h"

#include "engine/cameras/VirtualCamera.h"
#include "layout_mode/LayoutMode.h"
#include "layout_view/TrainCoach.h"
#include "scene_objects/TransformExt.h"
#include "ui/animations/UIAnimUtil.h"

using namespace Engine;
using namespace Zelk;

void CoverWarp(const Ref<TrainCoach>& coach, const Ref<VirtualCamera>& camera, const LayoutMode& layout) {
    if (!camera || !IsAncestorOf(camera->GetTransform(), coach->GetTransform())) return;
    constexpr float seconds = 0.6f;
    UIAnimUtil::UIAnimIn(layout.Tunnel);
    UIAnimUtil::UIAnimOut(layout.Tunnel, seconds);
}
