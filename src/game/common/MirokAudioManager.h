#pragma once

#include <unordered_map>

#include "engine/audio/AudioSource.h"
#include "engine/base/Tween.h"
#include "game/common/MirokAudioClips.h"

/// Plays all music and effects of the game, each by its name: "b_home" is music, "j_stage_clear" a jingle,
/// for which the music falls silent, and "s_push" an effect.
///
///     MirokAudioManager::Instance()->Play("s_push");
///
/// Everything here goes by real time, whatever the game's clock does. Main thread only.
class MirokAudioManager final
    : public Zelk::ManagedQuorvelManager<std::string, MirokAudioClips, MirokAudioManager> {
public:
    static const Engine::Type<MirokAudioManager> type;

    /// The beginning of the name says how.
    void Play(std::string_view clipname);
    void PlaySE(std::string_view clipname);
    void PlayJingle(std::string_view clipname);
    /// Goes over from the present music within that many seconds. The same music just goes on.
    void PlayBGM(std::string_view clipname, float fadeTime);
    void StopBGM(float fadeTime);

    /// For callers who play it on a source of their own. Null when there is no such sound.
    Engine::Ref<Engine::AudioClip> GetClip(std::string_view clipname);

    /// For cuts from one camera to another: nothing of the scene is heard for a frame, and then it comes
    /// back.
    void OneTimeMute();

    void Remove(const std::string& key, const Engine::Ref<MirokAudioClips>& entity) override;

private:
    struct Music {
        Engine::Ref<Engine::AudioSource> source;
        float volume = 1;  // Before jingles.
        Engine::Tween fade;
    };

    void OnCreate() override;
    void OnUpdate() override;

    Engine::Ref<Engine::AudioSource> AddSource(std::string_view group, bool isLooping);
    /// The clip of an effect or a jingle. Logs an error when there is no such sound.
    Engine::Ref<Engine::AudioClip> RequireClip(const std::string& path);
    Engine::Ref<Engine::AudioClip> TryGetMusic(const std::string& path);
    /// Music that ends in silence stops there.
    void Fade(Music& music, float volume, float seconds);
    void Start(Music& music, const Engine::Ref<Engine::AudioClip>& clip, float fadeTime);
    void SetMusicVolumes();
    void BringMusicBack();
    void BringSceneBack();

    Music audioSourceBGMList[2];
    Engine::Ref<Engine::AudioSource> jingle;
    std::vector<Engine::Ref<Engine::AudioSource>> audioSourceSEList;

    /// Of the resource that was asked for last; empty when the music was stopped.
    std::string currentPlayingBGM;
    std::unordered_map<std::string, Engine::Ref<Engine::AudioClip>> audioDict;
    /// The music that is kept, the one asked for last at the end.
    std::vector<std::pair<std::string, Engine::Ref<Engine::AudioClip>>> bgms;

    /// From the beginning of a jingle until the music is back.
    bool playJingle = false;
    /// Rises by 1 a second when the jingle is over; the music is heard from 0 on.
    float jingleAfterBGMVolume = 1;

    /// Below 1 while the scene's sounds come back.
    float sceneVolume = 1;
    std::int64_t muteFrame = 0;
    Engine::Ref<Engine::AudioListener> mutedListener;
};
