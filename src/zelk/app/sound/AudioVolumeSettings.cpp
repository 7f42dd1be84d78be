/*
 * Stores the player's volumes in decibels and marks the record dirty only when a value really
 * changes.
 */
#include "zelk/app/sound/AudioVolumeSettings.h"

#include "zelk/core/numbers/MathUtil.h"

namespace Zelk {

const Type<AudioVolumeSettings> AudioVolumeSettings::type{
    "Zelk::AudioVolumeSettings", SavedRecord::type, {{"voluems", &AudioVolumeSettings::voluems}}};

void AudioVolumeSettings::SetVolumeDecibel(const std::string& name, float decibel) {
    // Clamped before the comparison, so that pushing a slider past its end does not count as a
    // change.
    decibel = std::clamp(decibel, -80.f, 0.f);
    const float* present = voluems.TryFind(name);
    if (present && MathUtil::Approximately(*present, decibel)) return;
    voluems.Add(name, decibel);
    SetDirty();
}

void AudioVolumeSettings::SetVolume0To1(const std::string& name, float value) {
    // Even steps, the reverse of GetVolume0To1: 0.5 becomes -40.
    SetVolumeDecibel(name, value <= 0.001f ? -80 : value * 80 - 80);
}

}  // namespace Zelk
