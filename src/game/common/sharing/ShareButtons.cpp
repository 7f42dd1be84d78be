#include "game/common/sharing/ShareButtons.h"

#include "engine/scene/RectTransform.h"
#include "engine/ui/RawImage.h"
#include "zelk/core/tasks/AsyncUtilCore.h"
#include "zelk/rendering/video/ScreenRecorderManager.h"
#include "zelk/scene_objects/GameObjectExt.h"
#include "zelk/ui/animations/UIAnimUtil.h"
#include "zelk/ui/buttons/UISimpleButtonExt.h"
#include "zelk/ui/dialogs/DialogLayers.h"
#include "zelk/ui/dialogs/InformationView.h"

using namespace Engine;
using namespace Zelk;
using UISimpleButtonExt::OnClick;

namespace {

constexpr float testDelay = 0.2f;  // In seconds.

Task<> Repeat(float seconds, Function<void()> action) {
    for (;; co_await WaitSecUnscaled(seconds)) action();
}

}  // namespace

const Type<SimpleShareButton> SimpleShareButton::type{
    "SimpleShareButton",
    Component::type,
    {{"panel", &SimpleShareButton::panel},
     {"TestRecord", &SimpleShareButton::TestRecord},
     {"TestFasterRecord", &SimpleShareButton::TestFasterRecord},
     {"TestStop", &SimpleShareButton::TestStop}}};
const Type<PlayYoutubeURL> PlayYoutubeURL::type{
    "PlayYoutubeURL", Component::type, {{"URL", &PlayYoutubeURL::URL}}};
const Type<PlayYoutubeButton> PlayYoutubeButton::type{
    "PlayYoutubeButton", Component::type, {{"URL", &PlayYoutubeButton::URL}}};
const Type<RecordButton> RecordButton::type{"RecordButton", Component::type};

void SimpleShareButton::OnStart() {
    OnClick(this).Subscribe(this, [] { return OverlayDialogLayer::Instance()->ShowScreenShotDialog(); });
    if (!panel) return;
    panel->SetActive(false);
    image = panel->TryGetComponentInChildren<RawImage>(true);
    if (!ScreenRecorderManager::IsRecordingSupported()) return;
    AsyncForget(this, [this] { return Repeat(1, [this] { TellErrors(); }); });
    AsyncForget(this, [this] {
        return Repeat(ScreenRecorderManager::GetThumbnailTickSec(), [this] { ShowThumbnail(); });
    });
    OnClick(panel).Subscribe(this, [] { return OverlayDialogLayer::Instance()->ShowRecordedVideoDialog(); });
}

void SimpleShareButton::TestRecord() { ScreenRecorderManager::Instance()->StartRecording(testDelay); }
void SimpleShareButton::TestFasterRecord() {
    ScreenRecorderManager::Instance()->StartRecordingFasterRate(testDelay);
}
void SimpleShareButton::TestStop() { ScreenRecorderManager::Instance()->StopRecording(testDelay); }

void SimpleShareButton::TellErrors() {
    const Ref<ScreenRecorderManager>& recorder = ScreenRecorderManager::Instance();
    if (!recorder->IsError()) return;
    InformationView::Instance()->ShowTopText(recorder->Error());
    recorder->ClearError();
}

void SimpleShareButton::ShowThumbnail() {
    const Ref<ScreenRecorderManager>& recorder = ScreenRecorderManager::Instance();
    Ref<RenderTexture> thumbnail = recorder->GetThumbnail(thumbnailIndex++);
    if (thumbnail) {
        image->SetTexture(thumbnail);
        Size2D size = (recorder->GetThumbnailSize() * 100).AdjustedMaxSize(300);
        ExpectComponent<RectTransform>(panel)->SetSizeDelta(size.ToVector());
    }
    bool shows = bool(thumbnail);
    if (std::exchange(isShown, shows) != shows) UIAnimUtil::UIAnim(panel, shows);
}

void PlayYoutubeButton::OnStart() {
    OnClick(this).Subscribe(this, [this]() -> Task<> {
        std::string link = URL;
        auto shared = FindObjectsOfTypeListPool<PlayYoutubeURL>();
        if (link.empty() && !shared->empty()) link = shared->front()->URL;
        return OverlayDialogLayer::Instance()->ShowYoutubeDialog(link);
    });
}

void RecordButton::OnStart() {
    OnClick(this).Subscribe(this, [] {
        const Ref<ScreenRecorderManager>& recorder = ScreenRecorderManager::Instance();
        recorder->IsRecording() ? recorder->StopRecording(0) : recorder->StartRecording(0);
    });
}
