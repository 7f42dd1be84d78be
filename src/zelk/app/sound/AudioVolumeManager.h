#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/audio/Fwd.h"
#include "engine/base/Type.h"
#include "zelk/core/tokens/ControlTokenTable.h"

namespace Zelk {

/// How loud each group of the game's mixer is now: "BGM", "SE", "SE3D" and others. Follows what the player
/// has set, and takes requests to be less loud for a while. Code that plays a sound gets the sound's group
/// here.
///
/// Decibels go from -80, which is silence, to 0. Sliders from 0 to 1 are louder in the middle than the middle
/// of the decibels. A name that the mixer does not have is an error in the log, and does nothing.
class AudioVolumeManager final : public Object {
public:
    static const Type<AudioVolumeManager> type;
    static const Ref<AudioVolumeManager>& Instance();
    AudioVolumeManager();

    /// Null for an unknown name.
    const ObservableValue<float>* VolumeDecibel(std::string_view name) const;
    float GetVolume0To1(std::string_view name) const;
    void SetVolume0To1(std::string_view name, float value);
    /// While the request is enabled, the group is at most that loud.
    std::shared_ptr<IControlToken> Register(std::string_view name, float decibels, bool enable);
    /// Null for an unknown name.
    Ref<AudioMixerGroup> GetAudioMixerGroup(std::string_view name) const;

    std::vector<std::string> GetKeys() const;
    /// The same with the groups above them, as "SE/SE3D".
    std::vector<std::string> GetHierarchyKeys() const;

    /// Added to all groups, from the next change of a volume or of the scene on.
    float VolumeAddDecibel() const { return addedDecibels; }
    void SetVolumeAddDecibel(float decibels);
    /// Sends all volumes to the mixer again.
    void ResetVolume();

    const Ref<AudioMixer>& GetAudioMixer() const { return audioMixer; }

    /// The manager, now and whenever the mixer has taken the volumes.
    Observable<Ref<AudioVolumeManager>> OnValue() const;

private:
    struct Item {
        std::string name;
        std::string exposedName;
        Ref<AudioMixerGroup> mixerGroup;
        const Item* parent = nullptr;
        ObservableValue<float> decibel;
        /// The quietest request wins.
        ControlTokenTable<float> limits{[](float decibels) { return -decibels; }};

        std::string GetPath() const { return parent ? parent->GetPath() + "/" + name : name; }
    };

    void AddItem(const Ref<AudioMixerGroup>& group);
    const Item* FindParent(const Item& item) const;
    /// Null, with an error in the log, when there is no such group.
    Item* Find(std::string_view name) const;

    Ref<AudioMixer> audioMixer;
    std::vector<std::unique_ptr<Item>> items;  // In the mixer's order.
    float addedDecibels = 0;
    Subject<> applied;
};

}  // namespace Zelk
