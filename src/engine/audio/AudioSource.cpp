/*
 * Turns what is asked of a source into voices, and the voices into orders that say how each is to
 * be heard. Start makes a voice and puts it into playing; main points at the one among them that
 * plays the clip. A stopped voice moves to released, where it gets End orders until it is over.
 * The lists active and released are shared by all sources without a lock, so one thread has to do
 * all of this.
 */
#include "engine/audio/AudioSource.h"

#include <algorithm>
#include <cmath>

#include "engine/audio/AudioListener.h"
#include "engine/audio/AudioOutput.h"
#include "engine/audio/detail/Voice.h"
#include "engine/base/Log.h"
#include "engine/scene/Transform.h"

namespace Engine {
namespace {

constexpr float lowestPitch = 1 / 8.f, highestPitch = 8;

// These pointers own nothing: OnEnable adds a source and OnDisable takes it out, which has to
// happen before it is destroyed.
std::vector<AudioSource*> active;
/// Stopped, and still to fade away.
std::vector<std::shared_ptr<Voice>> released;

}  // namespace

const Type<AudioSource> AudioSource::type{"AudioSource",
                                          Component::type,
                                          {
                                              {"clip", &AudioSource::clip},
                                              {"mixerGroup", &AudioSource::mixerGroup},
                                              {"volume", &AudioSource::volume},
                                              {"pitch", &AudioSource::pitch},
                                              {"spatialBlend", &AudioSource::spatialBlend},
                                              {"nearDistance", &AudioSource::nearDistance},
                                              {"farDistance", &AudioSource::farDistance},
                                              {"isLooping", &AudioSource::isLooping},
                                              {"playsOnStart", &AudioSource::playsOnStart},
                                          }};

void AudioSource::SetClip(const Ref<AudioClip>& newClip) {
    if (clip == newClip) return;
    // Only the main voice stops; sounds from PlayOnce go on. Setting the same clip again
    // interrupts nothing.
    StopMain();
    clip = newClip;
}

void AudioSource::SetRollOff(float newNearDistance, float newFarDistance) {
    // Not checked here. With a far distance at or below the near one, FindLoudness never reaches
    // the slope: full volume up to the far distance, then silence.
    nearDistance = newNearDistance;
    farDistance = newFarDistance;
}

void AudioSource::Play(double startTime) {
    StopMain();
    isPaused = false;
    main = Start(clip, startTime, 1);
}

// The voice is not kept as main, so a later Play or SetClip leaves it alone and it never loops.
void AudioSource::PlayOnce(const Ref<AudioClip>& other, float otherVolume) { Start(other, 0, otherVolume); }

std::shared_ptr<Voice> AudioSource::Start(const Ref<AudioClip>& started, double startTime,
                                          float startedVolume) {
    if (!started || !IsActiveAndEnabled()) return nullptr;
    std::shared_ptr<const Sound> sound = started->TryGetSound();
    if (!sound) return nullptr;
    // A looping clip of 4 seconds started at 10 begins at 2.
    if (isLooping) startTime = std::fmod(startTime, started->Length());
    // Seconds become frames: half a second at a rate of 44100 is frame 22050. Negative times begin
    // at 0, and a start at or past the end gives no voice.
    std::int64_t start = std::llround(std::max(startTime, 0.) * sound->rate);
    if (start >= sound->length) return nullptr;
    try {
        auto voice = std::make_shared<Voice>(std::move(sound), start);
        if (voice->Stream()) AudioOutput::Feed(voice->Stream());
        playing.push_back({voice, startedVolume});
        return voice;
    } catch (...) {
        // Failing to begin costs only this sound: the caller gets null, as for a missing clip, and
        // no exception.
        Log::Exception(std::current_exception(), "The AudioClip '" + started->Name() + "' cannot be played");
        return nullptr;
    }
}

void AudioSource::StopMain() {
    if (!main) return;
    // This has to come before the move, which leaves main null and nothing to compare with.
    std::erase_if(playing, [&](const Playing& each) { return each.voice == main; });
    released.push_back(std::move(main));
}

void AudioSource::Stop() {
    for (Playing& each : playing) released.push_back(std::move(each.voice));
    playing.clear();
    main = nullptr;
    isPaused = false;
}

bool AudioSource::IsPlaying() const {
    return !isPaused &&
           std::ranges::any_of(playing, [](const Playing& each) { return !each.voice->IsOver(); });
}

double AudioSource::PlaybackTime() const { return main && !main->IsOver() ? main->Position() : 0; }

void AudioSource::SetPlaybackTime(double seconds) {
    if (!main || main->IsOver()) return;
    // A voice is not moved; a new one begins at the wanted place while the old one fades. Unlike
    // Play, this keeps a pause.
    StopMain();
    main = Start(clip, seconds, 1);
}

void AudioSource::OnEnable() { active.push_back(this); }

void AudioSource::OnStart() {
    if (playsOnStart) Play();
}

void AudioSource::OnDisable() {
    // The voices go to released, which GiveAllOrders walks through by itself, so they still fade
    // after the source has left active.
    Stop();
    std::erase(active, this);
}

void AudioSource::GiveAllOrders(std::vector<VoiceOrder>& orders) {
    for (AudioSource* source : active)
        if (!source->playing.empty()) source->GiveOrders(orders);
    // Dropping the finished ones first means that End goes only to voices that still have
    // something to fade.
    std::erase_if(released, [](const auto& voice) { return voice->IsOver(); });
    for (const auto& voice : released) orders.push_back({.voice = voice, .kind = VoiceOrder::Kind::End});
}

void AudioSource::GiveOrders(std::vector<VoiceOrder>& orders) {
    if (main && main->IsOver()) main = nullptr;
    std::erase_if(playing, [](const Playing& each) { return each.voice->IsOver(); });
    Loudness loudness = FindLoudness();
    for (const Playing& each : playing) {
        orders.push_back({.voice = each.voice,
                          .loudness = loudness * each.volume,
                          .pitch = pitch > lowestPitch ? std::min(pitch, highestPitch) : lowestPitch,
                          .isLooping = isLooping && each.voice == main,
                          .kind = isPaused ? VoiceOrder::Kind::Pause : VoiceOrder::Kind::Play});
    }
}

Loudness AudioSource::FindLoudness() const {
    // The negated comparison catches NaN as well as 0 and less.
    if (!(volume > 0)) return {};
    float full = std::min(volume, 1.f) * (mixerGroup ? mixerGroup->Gain() : 1);
    float blend = spatialBlend > 0 ? std::min(spatialBlend, 1.f) : 0;
    Loudness loudness{.flat = full * (1 - blend)};
    Ref<AudioListener> listener = AudioListener::TryGetCurrent();
    if (blend == 0 || !listener) return loudness;

    const Transform& ears = *listener->GetTransform();
    // Seen from the listener's own axes, so that a positive x lies to its right, however it is
    // turned.
    Vector3 way = ears.Rotation().Inverse() * (GetTransform()->Position() - ears.Position());
    float distance = Length(way);
    if (!(distance < farDistance)) return loudness;
    float spatial = full * blend;
    // With distances of 10 and 100, a source 55 away keeps (100 - 55) / 90, one half. The divisor
    // is above 0, as the distance lies between the two here.
    if (distance > nearDistance) spatial *= (farDistance - distance) / (farDistance - nearDistance);
    // Never in one ear alone: that is unpleasant with headphones. Around the head, no side at all.
    constexpr float widest = .8f, aroundTheHead = 1;
    // Straight to the right, a source 5 away gets .8, and one half a unit away gets .4, so passing
    // through the listener does not jump from ear to ear.
    float side = widest * way.x / std::max(distance, aroundTheHead);
    // Equally strong on the way from one side to the other, and as it is in the middle.
    constexpr float quarter = 3.14159265f / 4;
    // In the middle both factors are 1. At a side of .8 they are about .22 and 1.4; the squares
    // add up to 2 in both cases.
    loudness.left = spatial * std::sqrt(2.f) * std::cos((1 + side) * quarter);
    loudness.right = spatial * std::sqrt(2.f) * std::sin((1 + side) * quarter);
    return loudness;
}

}  // namespace Engine
