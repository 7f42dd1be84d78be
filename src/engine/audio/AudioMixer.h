#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/audio/Fwd.h"
#include "engine/base/Type.h"

namespace Engine {

class Data;

/// Groups of sounds that are turned up and down together, in a tree. An asset made of a content file:
///
///     Music:   {exposes: MusicVolume}
///     Effects: {volume: -3, groups: {Steps: , Doors: {exposes: DoorVolume}}}
///
/// Volumes are in decibels: 0 changes nothing, -80 and less is silence. The game changes those that are
/// exposed, by their names. Main thread only.
class AudioMixer final : public Object {
public:
    static const Type<AudioMixer> type;

    static Ref<AudioMixer> FromData(const Data& data);

    /// In the file's order, parents first: those whose path ends in the given one. "" finds all, "Steps" and
    /// "Effects/Steps" the same one.
    std::vector<Ref<AudioMixerGroup>> FindGroups(std::string_view subPath);

    /// Empty when no volume is exposed under that name.
    std::optional<float> TryGetVolume(std::string_view name);
    /// False when there is none.
    bool SetVolume(std::string_view name, float decibels);
    /// Puts the file's volume back. False when there is none.
    bool ClearVolume(std::string_view name);

private:
    friend class AudioMixerGroup;
    struct Group {
        std::string path;
        int parent = -1;  // -1 at the top.
        std::string exposed = {};
        float volumeInFile = 0;
        float volume = 0;
        AudioMixerGroup* object = nullptr;  // Null while nothing refers to it.
    };

    void AddGroups(const Data& data, int parent);
    Group* TryFindExposed(std::string_view name);

    std::vector<Group> groups;
};

/// One group of a mixer, which it keeps alive. Scene files call it "GlobalAudioMixer@SE".
class AudioMixerGroup final : public Object {
public:
    static const Type<AudioMixerGroup> type;

    AudioMixerGroup(const Ref<AudioMixer>& mixer, int index) : mixer(mixer), index(index) {}

    /// The last part of its path.
    std::string_view Name() const;
    const std::string& Path() const;
    /// What its volume and those above it make together, as a factor.
    float Gain() const;

private:
    void OnEnd() override;

    Ref<AudioMixer> mixer;
    int index;
};

}  // namespace Engine
