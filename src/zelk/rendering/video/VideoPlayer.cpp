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

struct VideoPlayer::FetchedFile {
    FetchedFile() = default;
    FetchedFile(const FetchedFile&) = delete;
    ~FetchedFile() {
        Log::Guard("Tidying up after a film", [this] { Files::Delete(path); });
    }

    static inline int count = 0;
    std::string path = Device::Current().TemporaryFolder() + "/fetched" + std::to_string(getpid()) + "-" +
                       std::to_string(count++);
};

const Type<VideoPlayer> VideoPlayer::type{
    "Zelk::VideoPlayer", Component::type, {}, {.needs = &VideoSource::type}};

Ref<VideoPlayer> VideoPlayer::Create(const Ref<Transform>& parent) {
    return SceneObject::Create("VideoPlayer", parent)->AddComponent<VideoPlayer>();
}

VideoSource& VideoPlayer::Source() const { return GetSceneObject()->GetComponent<VideoSource>(); }

void VideoPlayer::OnDestroy() {
    renderTarget.Release();
    onPlay.Complete();
    onFailure.Complete();
}

void VideoPlayer::Play(const std::string& path) {
    GetSceneObject()->SetActive(true);
    Stop();
    film = path;
}

void VideoPlayer::PlayYoutube(const std::string& link) {
    GetSceneObject()->SetActive(true);
    Stop();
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
    if (request != requests) co_return;
    if (!isFetched) {
        onFailure.Push();
        co_return;
    }
    film = file->path;
    fetched = file;
}

void VideoPlayer::OnUpdate() {
    if (!film.empty()) Begin();
    if (playState != PlayState::None && Source().PictureCount() != shownPictures) ShowPicture();
}

void VideoPlayer::Begin() {
    std::string path = std::exchange(film, "");
    // What plays has opened the file, which may go then.
    std::shared_ptr<FetchedFile> file = std::exchange(fetched, nullptr);
    Source().SetLooping(true);
    ExpectComponent<AudioSource>(this)->SetMixerGroup(
        AudioVolumeManager::Instance()->GetAudioMixerGroup("ScreenShot"));
    try {
        Source().Play(path);
    } catch (const FormatError& error) {
        Log::Error(error.what());
        return onFailure.Push();
    }
    shownPictures = Source().PictureCount();
    playState = PlayState::WaitPlaying;
}

void VideoPlayer::ShowPicture() {
    shownPictures = Source().PictureCount();
    Ref<Texture2D> picture = Source().Picture();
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
    film.clear();
    fetched = nullptr;
    Source().Stop();
}

void VideoPlayer::SetDirectAudioMute(bool isMute) {
    ExpectComponent<AudioSource>(this)->SetVolume(isMute ? 0.f : 1.f);
}

void VideoPlayer::Cleanup() {
    Stop();
    renderTarget.Release();
}

}  // namespace Zelk
