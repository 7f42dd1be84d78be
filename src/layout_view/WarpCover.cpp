#include "layout_view/WarpCover.h"

#include "engine/cameras/VirtualCamera.h"
#include "layout_view/TrainCoach.h"
#include "scene_objects/TransformExt.h"
#include "ui/covers/ScreenCover.h"

using namespace Engine;

void CoverWarp(const Ref<TrainCoach>& coach, const Ref<VirtualCamera>& camera,
               std::shared_ptr<Zelk::ControlToken<float>>& cover) {
    if (!camera || !Zelk::IsAncestorOf(camera->GetTransform(), coach->GetTransform())) return;
    Zelk::ScreenCover::Instance()->Register(1, true)->SetLifetime(1)->AssignTo(cover);
}
