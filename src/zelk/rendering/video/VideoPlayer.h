#pragma once

#include <string>

#include "engine/base/Task.h"
#include "engine/scene/Component.h"
#include "engine/video/VideoSource.h"
#include "zelk/rendering/targets/RenderTarget.h"

namespace Zelk {

/// Plays a film again and again into a texture, for pieces of UI that show it. Its sound belongs to the
/// volume group "ScreenShot".
///
///     Ref<VideoPlayer> player = VideoPlayer::Create(GetTransform());
///     player->OnPlay().Subscribe(this, [=, this] { image->SetTexture(player->Texture()); });
///     player->Play(path);
class VideoPlayer final : public Component {
public:
    static const Type<VideoPlayer> type;
    /// On a new object below that one.
    static Ref<VideoPlayer> Create(const Ref<Transform>& parent);

    // Both also switch its object on. The film begins with the next frame, or as soon as what the player
    // stands below is shown.
    void Play(const std::string& path);
    /// A film behind a link, which is fetched first: a file, and no page around it.
    void PlayYoutube(const std::string& link);
    /// The first picture is there, in a texture of its shape.
    Observable<> OnPlay() const { return onPlay; }
    /// It cannot be played. The log says why.
    Observable<> OnFailure() const { return onFailure; }

    /// Null before the first film. Another one may have another texture.
    const Ref<RenderTexture>& Texture() const { return renderTarget.Raw(); }
    /// Of the longer side, for films that begin from now on; less than 0 for no limit.
    void SetMaxRenderTargetSize(int size) { maxRenderTargetSize = size; }

    void Pause() { Source().Pause(); }
    void Resume() { Source().Resume(); }
    void Stop();
    bool IsPlaying() const { return Source().IsPlaying(); }
    void SetDirectAudioMute(bool isMute);
    /// Stops it and gives the texture back.
    void Cleanup();

private:
    enum class PlayState { None, WaitPlaying, Playing };

    /// A film from the web. The last one who needs it tidies up, also when the player has gone before the
    /// film came.
    struct FetchedFile;

    void OnUpdate() override;
    void OnDestroy() override;
    VideoSource& Source() const;
    Task<> Fetch(std::string link);
    void Begin();
    void ShowPicture();

    std::string film;                      // The path of the one that is to begin; empty without one.
    std::shared_ptr<FetchedFile> fetched;  // Where that comes from the web.
    RenderTarget renderTarget{"VideoPlayer"};
    int maxRenderTargetSize = -1;
    PlayState playState = PlayState::None;
    int shownPictures = 0;
    int requests = 0;  // Tells whether what was fetched is still wanted.
    Subject<> onPlay;
    Subject<> onFailure;
};

}  // namespace Zelk
