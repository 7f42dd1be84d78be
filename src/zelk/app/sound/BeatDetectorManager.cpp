/*
 * Turns beats into four pulses for the shaders, each jumping to 1 and fading to 0. They come from
 * the music through BeatDetector, or from a virtual tempo chosen among the registered requests.
 * OnUpdate switches the fallback tempo and takes the sound; OnLateUpdate of the same frame
 * evaluates it, so the flag detecting links the two. Sound is taken only while someone requests
 * it.
 */
#include "zelk/app/sound/BeatDetectorManager.h"

#include "engine/base/Time.h"
#include "engine/graphics/Graphics.h"
#include "zelk/app/sound/AudioVolumeManager.h"
#include "zelk/core/numbers/RandExt.h"
#include "zelk/core/objects/SingletonUtil.h"

namespace Zelk {
namespace {

/// Without a beat of the music, in seconds.
constexpr double patience = 2;

// Shaders find kick, snare, hithat and energy in x, y, z and w.
void TellShaders(const BeatValue& value) {
    static const PropertyId beat("_Zelk_Beat");
    Graphics::Globals().SetVector(beat, {value.kick, value.snare, value.hithat, value.energy});
}

void TellShaders(const AudioSpectrum::Values& levels) {
    static const PropertyId spectrumLevels("_Zelk_SpectrumLevels");
    Graphics::Globals().SetFloats(spectrumLevels, levels);
}

}  // namespace

const Type<BeatValue> BeatValue::type{"Zelk::BeatValue",
                                      {{"enable", &BeatValue::enable},
                                       {"baseValue", &BeatValue::baseValue},
                                       {"kick", &BeatValue::kick},
                                       {"snare", &BeatValue::snare},
                                       {"hithat", &BeatValue::hithat},
                                       {"energy", &BeatValue::energy}}};
const Type<BeatDetectorManager> BeatDetectorManager::type{
    "Zelk::BeatDetectorManager", Component::type, {}, {.order = -1000}};

const Ref<BeatDetectorManager>& BeatDetectorManager::Instance() {
    return SingletonUtil::Require<BeatDetectorManager>();
}

void BeatDetectorManager::InitializeInstance() {
    lastBeat = Time::RealSinceStart();
    // Registered as disabled; OnUpdate turns it on when the music is muted or has had no beat for
    // the time of patience.
    defaultBPM = tempos.Register({.priority = -100'000, .bpm = 135}, false);
    tempos.OnAnyChanged().Subscribe(this, [this] {
        BPMParams wanted = tempos.Enabled() ? tempos.Params() : BPMParams{.bpm = -1};
        // Sets the virtual tempo only when the choice differs from the last one. Otherwise each
        // change of a token would start the timing anew and break the rhythm.
        if (std::exchange(chosen, wanted) != wanted) SetVirtualBPM(wanted.bpm);
    });
    AudioVolumeManager::Instance()->OnValue().Events().Subscribe(this, [this] {
        isMuted = BeatDetector::IsMusicSilent();
        if (!isMuted) return;
        // Clears what the shaders still hold from the music, because no spectrum is sent while it
        // is muted.
        TellShaders(Zelk::BeatValue());
        TellShaders(AudioSpectrum::Values());
    });
}

void BeatDetectorManager::SetVirtualBPM(float value) {
    virtualBPM = value < 0 ? -1 : value;
    virtualTiming.reset();
    // The timing takes beats a second: 135 a minute become 2.25.
    if (value >= 0) virtualTiming.emplace(value / 60);
}

void BeatDetectorManager::OnUpdate() {
    defaultBPM->SetEnabled(isMuted || Time::RealSinceStart() - lastBeat > patience);
    // EndUpdate may follow only when this is true, as BeginUpdate takes no sound while the music
    // is silent.
    detecting = requests.Enabled() && detector.BeginUpdate();
}

void BeatDetectorManager::OnLateUpdate() {
    beatValue.enable = virtualTiming || detecting;
    if (virtualTiming) {
        // Fading comes before the new beat, so that the beat reaches the shaders at its full 1.
        Decay();
        if (virtualTiming->IsTimingAndNext(false)) {
            beatValue.kick = 1;
            Xor128& random = Xor128::Instance();
            // Each virtual beat has a kick; the others are drawn separately, so that the pattern
            // varies.
            if (RandExt::NextFloat(random) < 0.3f) beatValue.snare = 1;
            if (RandExt::NextFloat(random) < 0.5f) beatValue.hithat = 1;
            if (RandExt::NextFloat(random) < 0.1f) beatValue.energy = 1;
        }
    }
    if (detecting) {
        detector.EndUpdate();
        Decay();
        Beat(detector.DetectedBeat());
        TellShaders(detector.SpectrumLevels());
    }
    if (beatValue.enable) TellShaders(beatValue);
}

void BeatDetectorManager::Decay() {
    // A full pulse is gone after 0.2 seconds. Unscaled time keeps it fading when the game's time
    // is slowed or stopped.
    float fall = 5 * Time::UnscaledDelta();
    for (float* pulse : {&beatValue.kick, &beatValue.snare, &beatValue.hithat, &beatValue.energy})
        *pulse = std::max(*pulse - fall, 0.f);
}

void BeatDetectorManager::Beat(BeatType beats) {
    auto beat = [&](BeatType kind, float& pulse) {
        // A pulse must have fallen to half, which takes 0.1 seconds, before it can jump again. A
        // beat 0.06 seconds after another finds it at about 0.7 and leaves it alone.
        if (Contains(beats, kind) && pulse <= 0.5f) pulse = 1;
    };
    beat(BeatType::Kick, beatValue.kick);
    beat(BeatType::Snare, beatValue.snare);
    beat(BeatType::Hithat, beatValue.hithat);
    beat(BeatType::Energy, beatValue.energy);
    // Counts even when no pulse jumped. Virtual beats do not pass here; if they did, the fallback
    // tempo would keep switching itself off.
    if (beats != BeatType::None) lastBeat = Time::RealSinceStart();
}

}  // namespace Zelk
