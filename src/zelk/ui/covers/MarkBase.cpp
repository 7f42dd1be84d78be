#include "zelk/ui/covers/MarkBase.h"

#include "engine/base/Time.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/RectTransform.h"
#include "engine/ui/CanvasGroup.h"
#include "zelk/app/program/LibrarySettings.h"
#include "zelk/app/time/TimeManager.h"
#include "zelk/app/transitions/TransitionCanvas.h"
#include "zelk/core/tasks/AsyncUtilCore.h"
#include "zelk/rendering/capture/WithoutScreenshot.h"
#include "zelk/save_data/records/SaveDataManager.h"
#include "zelk/scene_objects/FindObjects.h"
#include "zelk/scene_objects/RectTransformExt.h"
#include "zelk/ui/layers/CanvasManagers.h"

namespace Zelk {

const Type<MarkBase> MarkBase::type{"Zelk::MarkBase", Component::type};
const Type<SavingMark> SavingMark::type{"Zelk::SavingMark", MarkBase::type, {}, {.startUp = 0}};
const Type<SceneLoadingMark> SceneLoadingMark::type{"Zelk::SceneLoadingMark", MarkBase::type};
const Type<LoadingMark> LoadingMark::type{"Zelk::LoadingMark", MarkBase::type};
const Type<ProcessingMark> ProcessingMark::type{"Zelk::ProcessingMark", MarkBase::type};

template <class Mark>
static const Ref<Mark>& FindMark(Ref<SceneObject> LibrarySettings::Marks::* original) {
    return TopLevelCanvasManager::AddSingletonManager<Mark>(
        nullptr, CanvasLayer::MatchParent::MatchSafeAreaParentChild, TopLevelPriority::ProgressMark,
        [original] {
            // A program without pictures for its marks has invisible ones.
            const Ref<SceneObject>& mark = LibrarySettings::Instance()->marks.*original;
            return mark ? Instantiate(mark) : SceneObject::CreateRect("Mark");
        });
}
const Ref<SavingMark>& SavingMark::Instance() {
    return FindMark<SavingMark>(&LibrarySettings::Marks::savingMark);
}
const Ref<SceneLoadingMark>& SceneLoadingMark::Instance() {
    return FindMark<SceneLoadingMark>(&LibrarySettings::Marks::loadingMark);
}
const Ref<LoadingMark>& LoadingMark::Instance() {
    return FindMark<LoadingMark>(&LibrarySettings::Marks::loadingMark);
}
const Ref<ProcessingMark>& ProcessingMark::Instance() {
    return FindMark<ProcessingMark>(&LibrarySettings::Marks::processingMark);
}

void MarkBase::OnCreate() {
    RequireComponent<WithoutScreenshot>(this);
    group = RequireComponent<CanvasGroup>(this);
    group->SetAlpha(0);
    group->SetBlocksRaycasts(false);
    Ref<RectTransform> rect = RequireComponent<RectTransform>(this);
    SetPivotAndAnchors(rect, {1, 0});
    rect->SetAnchoredPosition({-30, 80});
    if (Ref<SceneObject> found = TryFind(this, "%Ring")) ring = found->GetTransform();
    enableList.OnEnabled().Subscribe(this, [this](bool isWanted) {
        if (isWanted) linger = 4;
    });
    AsyncForget(this, [this] { return Run(); });
}

void SavingMark::OnCreate() {
    MarkBase::OnCreate();
    Register(true)->BindTo(SaveDataManager::Instance()->Processing());
}

void SceneLoadingMark::OnCreate() {
    MarkBase::OnCreate();
    wait = 2;
    RegisterDisable(true)->BindTo(SavingMark::Instance()->OnShow());
}

void LoadingMark::OnCreate() {
    MarkBase::OnCreate();
    RegisterDisable(true)->BindTo(SavingMark::Instance()->OnShow());
    RegisterDisable(true)->BindTo(SceneLoadingMark::Instance()->OnShow());
}

void ProcessingMark::OnCreate() {
    MarkBase::OnCreate();
    Ref<RectTransform> rect = RequireComponent<RectTransform>(this);
    SetPivotAndAnchors(rect, {0.5f, 0.5f});
    rect->SetAnchoredPosition({});
}

void MarkBase::OnUpdate() {
    constexpr float degreesPerSecond = 120;
    float turn = float(std::fmod(TimeManager::SmoothUnscaledTime() * degreesPerSecond, 360));
    if (ring) ring->SetLocalRotation(Quaternion::Euler({0, 0, -turn}));
}

Task<> MarkBase::Run() {
    GetSceneObject()->SetActive(false);
    co_await WaitFrames(3);
    for (idleSince = Time::RealSinceStart();; co_await WaitFrames(1)) ShowOrHide();
}

void MarkBase::ShowOrHide() {
    if (TransitionCanvas::IsCapturing) {
        alpha = 0;
        group->SetAlpha(0);
        return;
    }
    float seconds = TimeManager::SmoothUnscaledDeltaTimef();
    bool isActive = GetSceneObject()->IsActive();
    if (!disableList.Enabled() && (enableList.Enabled() || linger > 0)) {
        linger = std::max(linger - 1, 0);
        if (Time::RealSinceStart() - idleSince <= wait) return;
        alpha = std::min(alpha + seconds * showSpeed, 1.f);
        GetSceneObject()->SetActive(true);
        onShow.Set(true);
    } else if (isActive) {
        constexpr float atOnce = 64;
        alpha = std::max(alpha - seconds * (disableList.Enabled() ? atOnce : unshowSpeed), 0.f);
        if (alpha == 0) {
            GetSceneObject()->SetActive(false);
            onShow.Set(false);
        }
    } else {
        idleSince = Time::RealSinceStart();
    }
    group->SetAlpha(alpha);
}

}  // namespace Zelk
