#pragma once

#include "engine/base/Task.h"
#include "engine/ui/RawImage.h"
#include "zelk/app/time/TimeScaleManager.h"
#include "zelk/rendering/video/VideoPlayer.h"
#include "zelk/ui/dialogs/IScreenShotDialog.h"

/// Shows the player a picture or a film that he has just made, full size, to keep or to share it; or a film
/// from the web. DialogLayer opens it. Game time stands still meanwhile.
class ScreenShotDialog final : public Engine::Component, public Zelk::IScreenShotDialog {
public:
    static const Engine::Type<ScreenShotDialog> type;

    void StartCaptureScreenShot(const Engine::Ref<Engine::Texture2D>& picture) override;
    void StartCaptureScreenShot(const std::string& text, const Engine::Ref<Engine::Texture2D>& picture);
    /// The screen recording, which ends now.
    void ShowRecordedVideo(std::string_view text) override;
    void ShowRecordedVideo(const std::string& path, const std::string& text);
    /// A link to a film, which may stand behind "video_id=".
    void ShowYoutube(std::string_view url) override;

    /// For buttons: the same as the one that closes it.
    void Back() { pressedClose = true; }
    void Cancel() { touchBG = true; }

private:
    void OnCreate() override;

    Engine::Task<> ShowPicture(Engine::Ref<Engine::Texture2D> picture, std::string text);
    Engine::Task<> ShowAndShare(std::string path, std::string text);
    Engine::Task<> ShowAndYoutube(std::string link);
    /// The path of the last recording; empty when there is none in time.
    Engine::Task<std::string> FinishRecording();

    void Setup();
    void Cleanup();
    void ViewButtons();
    void ShowTarget(const Engine::Ref<Engine::Texture>& picture);
    bool IsClosing() const { return pressedClose || touchBG; }
    /// What the buttons do with a picture or film.
    struct Actions {
        Engine::Function<bool()> save;
        Engine::Function<bool()> share;
        std::string saved;  // The id of what the player is told then.
    };
    Engine::Task<> AnswerButtons(Actions actions);
    /// Where a film stops meanwhile.
    Engine::Task<bool> Work(Engine::Function<bool()> action);

    Engine::Ref<Engine::RawImage> image;
    Engine::Ref<Engine::SceneObject> Close, Save, Share;
    Engine::Ref<Zelk::VideoPlayer> video;
    std::shared_ptr<Zelk::IControlToken> timeStop, audio, processingMark;
    bool pressedClose = false;
    bool pressedSave = false;
    bool pressedShare = false;
    bool touchBG = false;
};
