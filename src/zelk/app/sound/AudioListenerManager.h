#pragma once

#include "engine/audio/Fwd.h"
#include "engine/base/Stream.h"
#include "engine/scene/Component.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// Knows the listener that hears the game's sounds, which changes with scenes and cameras.
class AudioListenerManager final : public Component {
public:
    static const Type<AudioListenerManager> type;
    static const Ref<AudioListenerManager>& Instance();

    /// Null when there is no listener.
    Ref<AudioListener> CurrentAudioListener() const;
    /// Brought up to date once a frame.
    ReadOnlyValue<Ref<AudioListener>> OnAudioListener() const { return current; }

private:
    void OnCreate() override { current.Set(CurrentAudioListener()); }
    void OnUpdate() override { current.Set(CurrentAudioListener()); }

    ObservableValue<Ref<AudioListener>> current;
};

}  // namespace Zelk
