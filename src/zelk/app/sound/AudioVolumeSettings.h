#pragma once

#include "zelk/save_data/records/SerializableSingleton.h"
#include "zelk/save_data/values/SerializableDictionary.h"

namespace Zelk {

/// How loud the player wants each group of the mixer. Kept from run to run. In decibels from -80, which is
/// silence, to 0; sliders use the same steps from 0 to 1.
class AudioVolumeSettings final : public SerializableSingleton<AudioVolumeSettings> {
public:
    using StringFloatDictionary = SerializableDictionary<std::string, float>;
    static const Type<AudioVolumeSettings> type;

    /// 0 for a group that the player has not changed.
    float GetVolumeDecibel(const std::string& name) const { return voluems.Get(name); }
    void SetVolumeDecibel(const std::string& name, float decibel);
    float GetVolume0To1(const std::string& name) const { return (GetVolumeDecibel(name) + 80) / 80; }
    void SetVolume0To1(const std::string& name, float value);

private:
    StringFloatDictionary voluems;
};

}  // namespace Zelk
