#include "zelk/rendering/video/VideoPlayer.h"

#include <unistd.h>

#include "engine/audio/AudioSource.h"
#include "engine/base/Errors.h"
#include "engine/base/Files.h"
#include "engine/base/Jobs.h"
#include "engine/base/Log.h"
#include "engine/device/Device.h"
#include "engine/graphics/Graphics.h"
#include "engine/web/Web.h"
#include "zelk/app/sound/AudioVolumeManager.h"
#include "zelk/core/tasks/AsyncUtilCore.h"
#include "zelk/scene_objects/GameObjectExt.h"

namespace Zelk {
namespace {

/// A place for a film from the web. The last one who needs it tidies up, also when the player has gone before
/// the film came.
struct FetchedFile {
    FetchedFile() = default;
    FetchedFile(const FetchedFile&) = delete;
    ~FetchedFile() {
        Log::Guard("Tidying up after a film", [this] { Files::Delete(path); });
    }

    static inline int count = 0;
    std::string path = Device::Current().TemporaryFolder() + "/fetched" + std::to_string(getpid()) + "-" +
                       std::to_string(count++);
};

}  // namespace

const Type<VideoPlayer> VideoPlayer::type{
    "Zelk::VideoPlayer", Component::type, {}, {.needs = &VideoSource::type}};

Ref<VideoPlayer> VideoPlayer::Create(const Ref<Transform>& parent) {
    return SceneObject::Create("VideoPlayer", parent)->AddComponent<VideoPlayer>();
}

void VideoPlayer::OnCreate() {
    source = ExpectComponent<VideoSource>(this);
    source->SetLooping(true);
    ExpectComponent<AudioSource>(this)->SetMixerGroup(
        AudioVolumeManager::Instance()->GetAudioMixerGroup("ScreenShot"));
}

void VideoPlayer::OnDestroy() {
    renderTarget.Release();
    onPlay.Complete();
    onFailure.Complete();
}

void VideoPlayer::Play(const std::string& path) {
    GetSceneObject()->SetActive(true);
    Stop();
    if (!Begin(path)) onFailure.Push();
}

bool VideoPlayer::Begin(const std::string& path) {
    try {
        source->Play(path);
    } catch (const FormatError& error) {
        Log::Error(error.what());
        return false;
    }
    shownPictures = source->PictureCount();
    playState = PlayState::WaitPlaying;
    return true;
}

void VideoPlayer::PlayYoutube(const std::string& link) {
    GetSceneObject()->SetActive(true);
    Stop();
    playState = PlayState::WaitPlaying;
    AsyncForget(this, [this, link] { return Fetch(link); });
}

Task<> VideoPlayer::Fetch(std::string link) {
    int request = requests;
    auto file = std::make_shared<FetchedFile>();
    bool isFetched = false;
    try {
        co_await RunInBackground([link, file] { Files::Write(file->path, Web::Get(link)); });
        isFetched = true;
    } catch (const IoError& error) {
        Log::Error(error.what());
    }
    // What plays has opened the file, which may go then.
    if (request == requests && !(isFetched && Begin(file->path))) onFailure.Push();
}

void VideoPlayer::OnUpdate() {
    if (playState == PlayState::None || source->PictureCount() == shownPictures) return;
    shownPictures = source->PictureCount();
    Ref<Texture2D> picture = source->Picture();
    bool isFirst = playState == PlayState::WaitPlaying;
    if (isFirst) {
        Size2D size(picture->Width(), picture->Height());
        if (maxRenderTargetSize >= 0) size = size.AdjustedMaxSize(maxRenderTargetSize);
        renderTarget.Create(Size2D(std::max(size.width, 4), std::max(size.height, 4)));
    }
    Graphics::Blit(picture, renderTarget);
    if (!isFirst) return;
    playState = PlayState::Playing;
    onPlay.Push();
}

void VideoPlayer::Stop() {
    requests++;
    playState = PlayState::None;
    source->Stop();
}

void VideoPlayer::SetDirectAudioMute(bool isMute) {
    ExpectComponent<AudioSource>(this)->SetVolume(isMute ? 0.f : 1.f);
}

void VideoPlayer::Cleanup() {
    Stop();
    renderTarget.Release();
}

}  // namespace Zelk
