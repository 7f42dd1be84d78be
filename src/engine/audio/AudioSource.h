#pragma once

#include <memory>
#include <vector>

#include "engine/audio/AudioClip.h"
#include "engine/audio/AudioMixer.h"
#include "engine/scene/Component.h"

namespace Engine {

class Voice;
struct Loudness;
struct VoiceOrder;

/// Plays clips. With a spatial blend of 0 they sound as they are, with 1 they come from the object's place:
/// softer with the distance, and from the listener's left or right.
///
/// What is changed within a frame is heard at its end, all of it together, and never clicks. Only active
/// sources play; one that is switched off stops.
class AudioSource final : public Component {
public:
    static const Type<AudioSource> type;

    const Ref<AudioClip>& Clip() const { return clip; }
    /// Stops another clip that plays.
    void SetClip(const Ref<AudioClip>& newClip);
    /// 0 to 1, as a factor.
    float Volume() const { return volume; }
    void SetVolume(float newVolume) { volume = newVolume; }
    /// Speed and height together: 1 is the clip's own, 1/8 the lowest, 8 the highest.
    void SetPitch(float newPitch) { pitch = newPitch; }
    /// An end to looping lets the present round play to its end.
    void SetLooping(bool loops) { isLooping = loops; }
    void SetSpatialBlend(float blend) { spatialBlend = blend; }
    /// Full volume up to the first distance, then falling in a straight line, and silence from the second on.
    void SetRollOff(float newNearDistance, float newFarDistance);
    const Ref<AudioMixerGroup>& MixerGroup() const { return mixerGroup; }
    void SetMixerGroup(const Ref<AudioMixerGroup>& group) { mixerGroup = group; }

    /// Plays the clip from that second on; anew when it plays already. Without a clip nothing happens.
    void Play(double startTime = 0);
    /// Plays another clip on top, once and to its end, unless the source is stopped.
    void PlayOnce(const Ref<AudioClip>& other, float otherVolume = 1);
    /// Holds everything where it is.
    void Pause() { isPaused = true; }
    void Resume() { isPaused = false; }
    void Stop();

    /// Something of it is to be heard. Not while paused.
    bool IsPlaying() const;
    /// Seconds into the clip; 0 when it does not play.
    double PlaybackTime() const;
    void SetPlaybackTime(double seconds);

private:
    friend class AudioOutput;
    friend struct Studio;
    struct Playing {
        std::shared_ptr<Voice> voice;
        float volume;
    };

    void OnEnable() override;
    void OnStart() override;
    void OnDisable() override;
    /// Null when the clip cannot be played.
    std::shared_ptr<Voice> Start(const Ref<AudioClip>& started, double startTime, float startedVolume);
    void StopMain();

    /// Says how everything that plays anywhere is to be heard from now on.
    static void GiveAllOrders(std::vector<VoiceOrder>& orders);
    void GiveOrders(std::vector<VoiceOrder>& orders);
    Loudness FindLoudness() const;

    // Saved.
    Ref<AudioClip> clip;
    Ref<AudioMixerGroup> mixerGroup;
    float volume = 1;
    float pitch = 1;
    float spatialBlend = 0;
    float nearDistance = 10;
    float farDistance = 100;
    bool isLooping = false;
    bool playsOnStart = false;

    // This run only.
    bool isPaused = false;
    std::shared_ptr<Voice> main;   // Plays the clip.
    std::vector<Playing> playing;  // The main voice, too.
};

}  // namespace Engine
