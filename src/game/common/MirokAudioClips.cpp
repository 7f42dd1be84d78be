#include "game/common/MirokAudioClips.h"

#include <ranges>

#include "engine/audio/AudioClip.h"
#include "game/common/MirokAudioManager.h"

using namespace Engine;

const Type<MirokAudioClips::Named> MirokAudioClips::Named::type{
    "MirokAudioClips::Named", {{"name", &Named::name}, {"audioClip", &Named::audioClip}}};
const Type<MirokAudioClips> MirokAudioClips::type{
    "MirokAudioClips", ManagedQuorvel::type, {{"clips", &MirokAudioClips::clips}}};

Ref<AudioClip> MirokAudioClips::TryGetClip(std::string_view name) const {
    for (const Named& clip : std::views::reverse(clips))
        if (clip.name == name) return clip.audioClip;
    return nullptr;
}

Ref<AudioClip> MirokAudioClips::TryGetClip(int index) const {
    return index >= 0 && index < int(clips.size()) ? clips[std::size_t(index)].audioClip : nullptr;
}
