#pragma once

#include <string>
#include <vector>

#include "engine/audio/Fwd.h"
#include "game/common/Fwd.h"
#include "zelk/core/objects/ManagedQuorvel.h"

/// Sounds that a scene brings with it, under names of its own. They can be played until the scene ends.
class MirokAudioClips final : public Zelk::ManagedQuorvel<std::string, MirokAudioClips, MirokAudioManager> {
public:
    struct Named {
        static const Engine::Type<Named> type;
        std::string name;
        Engine::Ref<Engine::AudioClip> audioClip;
    };
    static const Engine::Type<MirokAudioClips> type;
    MirokAudioClips() : ManagedQuorvel("SE") {}

    const std::vector<Named>& Clips() const { return clips; }
    /// Of several with that name the last; null when there is no such sound.
    Engine::Ref<Engine::AudioClip> TryGetClip(std::string_view name) const;
    /// Null beyond the last one.
    Engine::Ref<Engine::AudioClip> TryGetClip(int index) const;

private:
    std::vector<Named> clips;  // Saved.
};
