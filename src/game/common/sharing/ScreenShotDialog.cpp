#include "game/common/sharing/ScreenShotDialog.h"

#include "engine/base/Time.h"
#include "engine/ui/layout/SizeFitter.h"
#include "zelk/app/program/ShareTextManager.h"
#include "zelk/app/sound/AudioVolumeManager.h"
#include "zelk/core/tasks/AsyncUtilCore.h"
#include "zelk/input/gamepad/InputMonitor.h"
#include "zelk/rendering/sharing/Downscaling.h"
#include "zelk/rendering/sharing/Gallary.h"
#include "zelk/rendering/sharing/Sharing.h"
#include "zelk/rendering/video/ScreenRecorderManager.h"
#include "zelk/scene_objects/FindObjects.h"
#include "zelk/ui/animations/UIAnimUtil.h"
#include "zelk/ui/buttons/UISimpleButtonExt.h"
#include "zelk/ui/covers/MarkBase.h"
#include "zelk/ui/dialogs/InformationView.h"
#include "zelk/ui/texts/TextUtil.h"

using namespace Engine;
using namespace Zelk;

const Type<ScreenShotDialog> ScreenShotDialog::type{
    "ScreenShotDialog",
    Component::type,
    {{"Back", &ScreenShotDialog::Back}, {"Cancel", &ScreenShotDialog::Cancel}}};

void ScreenShotDialog::OnCreate() {
    image = Find<RawImage>(this, "%Panel%Image");
    image->GetSceneObject()->SetActive(false);
    auto bind = [this](Ref<SceneObject>& button, const char* path, bool& isPressed) {
        button = Find(this, path);
        UISimpleButtonExt::OnClick(button).Subscribe(this, [&isPressed] { isPressed = true; });
    };
    bind(Close, "%Close", pressedClose);
    bind(Save, "%Save", pressedSave);
    bind(Share, "%Share", pressedShare);
    UISimpleButtonExt::OnClick(this).Subscribe(this, [this] { Cancel(); });
    InputMonitor::Instance()->RegisterPrioritySelectable(true, Save, 1);
    video = VideoPlayer::Create(GetTransform());

    // Above all others.
    constexpr double priority = 2147483647;
    timeStop = TimeScaleManager::Instance()->Register({.timeScale = 0, .priority = priority})->EndWith(this);
    audio = AudioVolumeManager::Instance()->Register("Other", 0, false)->EndWith(this);
    processingMark = ProcessingMark::Instance()->Register()->EndWith(this);
}

void ScreenShotDialog::StartCaptureScreenShot(const Ref<Texture2D>& picture) {
    StartCaptureScreenShot(ShareTextManager::Instance()->GetText(), picture);
}
void ScreenShotDialog::StartCaptureScreenShot(const std::string& text, const Ref<Texture2D>& picture) {
    AsyncForget(this, [=, this] { return ShowPicture(picture, text); });
}
void ScreenShotDialog::ShowRecordedVideo(std::string_view text) {
    ShowRecordedVideo("", text.empty() ? ShareTextManager::Instance()->GetText() : std::string(text));
}
void ScreenShotDialog::ShowRecordedVideo(const std::string& path, const std::string& text) {
    AsyncForget(this, [=, this] { return ShowAndShare(path, text); });
}
void ScreenShotDialog::ShowYoutube(std::string_view url) {
    constexpr std::string_view mark = "video_id=";
    std::size_t at = url.find(mark);
    std::string link(at == std::string_view::npos ? url : url.substr(at + mark.size()));
    if (link.empty()) return Cleanup();
    AsyncForget(this, [=, this] { return ShowAndYoutube(link); });
}

void ScreenShotDialog::Setup() {
    timeStop->SetEnabled();
    audio->SetEnabled();
    for (const Ref<SceneObject>& button : {Close, Save, Share}) button->SetActive(false);
    touchBG = false;
}

void ScreenShotDialog::Cleanup() {
    timeStop->SetEnabled(false);
    UIAnimUtil::UIAnimOutAndDestroy(this);
}

void ScreenShotDialog::ViewButtons() {
    pressedClose = pressedSave = pressedShare = false;
    Close->SetActive(true);
    Save->SetActive(Gallary::IsEnable());
    Share->SetActive(Sharing::IsEnable());
}

void ScreenShotDialog::ShowTarget(const Ref<Texture>& picture) {
    ExpectComponent<AspectFitter>(image)->SetRatio(float(picture->Width()) / float(picture->Height()));
    image->SetTexture(picture);
    image->GetSceneObject()->SetActive(true);
}

Task<bool> ScreenShotDialog::Work(Function<bool()> action) {
    // The mark is to be seen before a long moment begins.
    constexpr float pause = .5f;
    processingMark->SetEnabled();
    video->Pause();
    co_await WaitSecUnscaled(pause);
    bool isDone = action();
    co_await WaitSecUnscaled(pause);
    processingMark->SetEnabled(false);
    video->Resume();
    co_return isDone;
}

Task<> ScreenShotDialog::AnswerButtons(Actions actions) {
    for (; !IsClosing() || pressedSave || pressedShare; co_await WaitFrames(1)) {
        if (!pressedSave && !pressedShare) continue;
        bool saves = pressedSave;
        bool isDone = co_await Work(saves ? actions.save : actions.share);
        (saves ? pressedSave : pressedShare) = false;
        if (!isDone)
            InformationView::Instance()->ShowFailedMessage();
        else if (saves)
            InformationView::Instance()->ShowTopText(TextUtil::Localized(actions.saved));
    }
}

Task<> ScreenShotDialog::ShowPicture(Ref<Texture2D> picture, std::string text) {
    Setup();
    if (picture) {
        ViewButtons();
        co_await WaitFrames(1);
        ShowTarget(picture);
        co_await AnswerButtons({.save = [picture] { return Gallary::SaveToCameraRoll(picture); },
                                .share =
                                    [picture, text] {
                                        Ref<Texture2D> small = Downscaling::Downscale(picture);
                                        return small && Sharing::ShareImage(small, text);
                                    },
                                .saved = "text/しゃしんをしまいました"});
    }
    Cleanup();
}

Task<std::string> ScreenShotDialog::FinishRecording() {
    const Ref<ScreenRecorderManager>& recorder = ScreenRecorderManager::Instance();
    recorder->StopRecording(0);
    constexpr double patience = 5;
    for (double end = Time::UnscaledNow() + patience;
         !recorder->IsRecordingAvailable() && !recorder->IsError() && Time::UnscaledNow() < end;)
        co_await WaitFrames(1);
    co_return recorder->OutputVideoPath();
}

Task<> ScreenShotDialog::ShowAndShare(std::string path, std::string text) {
    Setup();
    if (path.empty()) path = co_await FinishRecording();
    if (!path.empty()) {
        ViewButtons();
        co_await WaitFrames(2);
        video->OnPlay().Subscribe(this, [this] { ShowTarget(video->Texture()); });
        video->OnFailure().Subscribe(this, [this] {
            InformationView::Instance()->ShowFailedMessage();
            Back();
        });
        video->SetMaxRenderTargetSize(600);
        // The sound comes when the dialog stands.
        video->SetDirectAudioMute(true);
        DelayFrames(this, 30, [this] { video->SetDirectAudioMute(false); });
        video->Play(path);
        co_await AnswerButtons({.save = [path] { return Gallary::SaveToCameraRoll(path); },
                                .share = [path, text] { return Sharing::ShareVideo(path, text); },
                                .saved = "text/ビデオをしまいました"});
        video->Stop();
    }
    Cleanup();
}

Task<> ScreenShotDialog::ShowAndYoutube(std::string link) {
    Setup();
    processingMark->SetEnabled();
    pressedClose = false;
    Close->SetActive(true);
    co_await WaitFrames(1);
    video->OnPlay().Subscribe(this, [this] {
        ShowTarget(video->Texture());
        processingMark->SetEnabled(false);
    });
    video->OnFailure().Subscribe(this, [this] {
        InformationView::Instance()->ShowTopText(TextUtil::Localized("text/このビデオは見られません"));
        Back();
    });
    video->PlayYoutube(link);
    co_await WaitUntil([this] { return IsClosing(); });
    processingMark->SetEnabled(false);
    video->Stop();
    Cleanup();
}
