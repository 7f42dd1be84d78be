#pragma once

#include <optional>

#include "engine/scene/Component.h"
#include "zelk/app/sound/BeatDetector.h"
#include "zelk/app/time/FramerateTimingWatch.h"
#include "zelk/core/objects/SingletonUtil.h"
#include "zelk/core/tokens/ControlTokenTable.h"

namespace Zelk {

/// How much the music beats at this moment: each pulse jumps to 1 and falls to 0 within a fifth of a second.
/// Effects also use it for weights, and then the base value is always added.
struct BeatValue {
    static const Type<BeatValue> type;
    bool enable = false;
    float baseValue = 0;
    float kick = 0;
    float snare = 0;
    float hithat = 0;
    float energy = 0;
};

/// A tempo for the times when no music beats.
struct BPMParams {
    double priority = 0;
    float bpm = 0;
    bool operator==(const BPMParams&) const = default;
};

/// Turns music into pulses for shaders and effects:
///
///     _Zelk_Beat             kick, snare, hi-hat, energy, each from 0 to 1
///     _Zelk_SpectrumLevels   the eight bands of AudioSpectrum, while it listens
///
/// It listens while a request stands. When there was no beat for two seconds, it makes some of its own: at
/// the tempo of the highest request, or 135 a minute.
class BeatDetectorManager final : public Component, public ISingletonInitializable {
public:
    static const Type<BeatDetectorManager> type;
    /// Null when the program quits.
    static const Ref<BeatDetectorManager>& Instance();

    const Zelk::BeatValue& BeatValue() const { return beatValue; }
    const AudioSpectrum::Values& SpectrumLevels() const { return detector.SpectrumLevels(); }
    /// A request to listen to the music.
    std::shared_ptr<IControlToken> Register(bool flag) { return requests.Register(flag); }
    std::shared_ptr<ControlToken<BPMParams>> RegisterBPM(BPMParams params, bool enable) {
        return tempos.Register(params, enable);
    }
    bool IsDetecting() const { return detecting; }
    /// Of the music; -1 until there were enough beats.
    float BPM() const { return detector.BPM(); }
    /// Of its own beats; -1 while it makes none.
    float VirtualBPM() const { return virtualBPM; }
    /// Until another request is the highest. Less than 0 for none.
    void SetVirtualBPM(float value);

private:
    void InitializeInstance() override;
    void OnUpdate() override;
    void OnLateUpdate() override;
    void Decay();
    void Beat(BeatType beats);

    BeatDetector detector;
    bool detecting = false;
    Zelk::BeatValue beatValue;
    double lastBeat = 0;
    bool isMuted = false;
    ControlTokenTable<> requests;
    ControlTokenTable<BPMParams> tempos{[](const BPMParams& params) { return params.priority; }};
    BPMParams chosen{.bpm = -1};  // Of the highest request; -1 without one.
    std::shared_ptr<ControlToken<BPMParams>> defaultBPM;
    float virtualBPM = -1;
    std::optional<FramerateTimingWatch> virtualTiming;  // Null while it makes no beats.
};

}  // namespace Zelk
