#include "game/common/MirokAudioManager.h"

#include "engine/assets/Assets.h"
#include "engine/audio/AudioListener.h"
#include "engine/base/Log.h"
#include "engine/base/Time.h"
#include "engine/rendering/Camera.h"
#include "engine/scene/SceneObject.h"
#include "zelk/app/sound/AudioVolumeManager.h"
#include "zelk/input/cameras/CameraHolder.h"
#include "zelk/input/cameras/VirtualCameraManager.h"

using namespace Engine;
using namespace Zelk;

const Type<MirokAudioManager> MirokAudioManager::type{"MirokAudioManager", ManagedQuorvelManager::type};

namespace {

constexpr int effectCount = 16;
constexpr int keptMusic = 3;
constexpr float usualFadeTime = 0.5f;
/// Two of the same effect that begin closer together are one.
constexpr double sameMoment = 0.05;

/// Where the sound of that name lies.
std::string Rename(std::string_view clipname) {
    constexpr std::pair<std::string_view, std::string_view> folders[] = {
        {"b_", "BGM/"}, {"j_", "Jingle/"}, {"s_", "SE/"}};
    for (auto [beginning, folder] : folders)
        if (clipname.starts_with(beginning)) return std::string(folder).append(clipname);
    return std::string(clipname);
}

}  // namespace

void MirokAudioManager::OnCreate() {
    for (Music& music : audioSourceBGMList) music.source = AddSource("BGM", true);
    jingle = AddSource("SE", false);
    for (int i = 0; i < effectCount; i++) audioSourceSEList.push_back(AddSource("SE", false));
    Zelk::VirtualCameraManager::OnChangeCamera().Subscribe(this, [this] { OneTimeMute(); });
}

Ref<AudioSource> MirokAudioManager::AddSource(std::string_view group, bool isLooping) {
    Ref<AudioSource> source = GetSceneObject()->AddComponent<AudioSource>();
    source->SetLooping(isLooping);
    source->SetMixerGroup(AudioVolumeManager::Instance()->GetAudioMixerGroup(group));
    return source;
}

void MirokAudioManager::OnUpdate() {
    BringMusicBack();
    BringSceneBack();
    SetMusicVolumes();
}

void MirokAudioManager::Play(std::string_view clipname) {
    std::string path = Rename(clipname);
    if (path.starts_with("SE"))
        PlaySE(path);
    else if (path.starts_with("BGM"))
        PlayBGM(path, usualFadeTime);
    else if (path.starts_with("Jingle"))
        PlayJingle(path);
}

// Effects and jingles.

Ref<AudioClip> MirokAudioManager::GetClip(std::string_view clipname) {
    std::string path = Rename(clipname);
    Ref<AudioClip>& clip = audioDict[path];
    if (!clip) clip = Assets::TryLoad<AudioClip>(path);
    return clip;
}

Ref<AudioClip> MirokAudioManager::RequireClip(const std::string& path) {
    Ref<AudioClip> clip = GetClip(path);
    if (!clip) Log::Error("Nothing " + path);
    return clip;
}

void MirokAudioManager::PlaySE(std::string_view clipname) {
    std::string path = Rename(clipname);
    Ref<AudioClip> clip = RequireClip(path);
    if (!clip) return;
    Ref<AudioSource> idle;
    for (const Ref<AudioSource>& source : audioSourceSEList) {
        if (!source->IsPlaying()) {
            if (!idle) idle = source;
        } else if (source->Clip() == clip && source->PlaybackTime() < sameMoment) {
            Log::Information("Multiple SE " + path);
            return;
        }
    }
    if (!idle) return;
    idle->SetClip(clip);
    idle->Play();
}

void MirokAudioManager::PlayJingle(std::string_view clipname) {
    Ref<AudioClip> clip = RequireClip(Rename(clipname));
    if (!clip || jingle->IsPlaying()) return;
    jingle->SetClip(clip);
    jingle->Play();
    playJingle = true;
    jingleAfterBGMVolume = -1;
    SetMusicVolumes();
}

void MirokAudioManager::BringMusicBack() {
    if (!playJingle || jingle->IsPlaying()) return;
    jingleAfterBGMVolume += Time::UnscaledDelta();
    playJingle = jingleAfterBGMVolume < 1;
}

// Music.

void MirokAudioManager::PlayBGM(std::string_view clipname, float fadeTime) {
    std::string path = Rename(clipname);
    auto& [first, second] = audioSourceBGMList;
    if (path == currentPlayingBGM && (first.source->IsPlaying() || second.source->IsPlaying())) return;
    currentPlayingBGM = path;
    if (Ref<AudioClip> clip = TryGetMusic(path)) {
        bgms.emplace_back(path, clip);
        // A third piece takes the place of the first.
        if (first.source->IsPlaying() && second.source->IsPlaying()) first.source->Stop();
        Music& incoming = first.source->IsPlaying() ? second : first;
        Music& outgoing = first.source->IsPlaying() ? first : second;
        if (outgoing.source->IsPlaying()) Fade(outgoing, 0, fadeTime);
        Start(incoming, clip, fadeTime);
    } else {
        Log::Error("Nothing " + path);
    }
    while (bgms.size() > keptMusic) {
        if (bgms.front().second) bgms.front().second->Unload();
        bgms.erase(bgms.begin());
    }
}

Ref<AudioClip> MirokAudioManager::TryGetMusic(const std::string& path) {
    Ref<AudioClip> clip;
    std::erase_if(bgms, [&](const auto& kept) {
        if (kept.first != path) return false;
        clip = kept.second;
        return true;
    });
    return clip ? clip : Assets::TryLoad<AudioClip>(path);
}

void MirokAudioManager::StopBGM(float fadeTime) {
    currentPlayingBGM.clear();
    for (Music& music : audioSourceBGMList)
        if (music.source->IsPlaying()) Fade(music, 0, fadeTime);
}

void MirokAudioManager::Start(Music& music, const Ref<AudioClip>& clip, float fadeTime) {
    music.volume = 0;
    Fade(music, 1, fadeTime);
    SetMusicVolumes();
    music.source->SetClip(clip);
    music.source->Play();
}

void MirokAudioManager::Fade(Music& music, float volume, float seconds) {
    music.fade.Kill();
    music.fade = Tween::To([&music] { return music.volume; }, [&music](float value) { music.volume = value; },
                           volume, seconds)
                     .SetEase(Ease::Linear)
                     .SetUnscaled()
                     .EndWith(this);
    if (volume == 0) music.fade.OnComplete([&music] { music.source->Stop(); });
}

void MirokAudioManager::SetMusicVolumes() {
    float share = playJingle ? std::clamp(jingleAfterBGMVolume, 0.f, 1.f) : 1;
    for (Music& music : audioSourceBGMList) music.source->SetVolume(music.volume * share);
}

// The scene.

void MirokAudioManager::OneTimeMute() {
    AudioVolumeManager::Instance()->SetVolume0To1("SE3D", 0);
    if (mutedListener) mutedListener->SetEnabled(true);
    Ref<Camera> camera = CameraHolder::Get();
    mutedListener = camera ? camera->GetSceneObject()->TryGetComponent<AudioListener>() : nullptr;
    if (mutedListener) mutedListener->SetEnabled(false);
    sceneVolume = 0;
    muteFrame = Time::Frame();
}

void MirokAudioManager::BringSceneBack() {
    if (sceneVolume >= 1 || Time::Frame() == muteFrame) return;
    if (Ref<AudioListener> listener = std::exchange(mutedListener, nullptr)) listener->SetEnabled(true);
    constexpr float perSecond = 5;
    AudioVolumeManager::Instance()->SetVolume0To1("SE3D", sceneVolume);
    sceneVolume += perSecond * Time::UnscaledDelta();
    if (sceneVolume >= 1) AudioVolumeManager::Instance()->SetVolume0To1("SE3D", 1);
}

// Sounds of scenes.

void MirokAudioManager::Remove(const std::string& key, const Ref<MirokAudioClips>& entity) {
    for (const MirokAudioClips::Named& clip : entity->Clips()) {
        if (Rename(clip.name) == currentPlayingBGM) StopBGM(0);
        auto release = [&](const Ref<AudioSource>& source) {
            if (source->Clip() == clip.audioClip) source->SetClip(nullptr);
        };
        for (Music& music : audioSourceBGMList) release(music.source);
        std::ranges::for_each(audioSourceSEList, release);
    }
    ManagedQuorvelManager::Remove(key, entity);
}
