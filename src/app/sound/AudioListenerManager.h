#pragma once

#include "core/Fwd.h"
#include "engine/audio/Fwd.h"
#include "engine/base/Stream.h"
#include "engine/scene/Component.h"

namespace Zelk {

/// Knows who hears the game's sounds, which changes with scenes and cameras.
class AudioListenerManager final : public Component {
public:
    static const Type<AudioListenerManager> type;
    static const Ref<AudioListenerManager>& Instance();

    /// None when nobody hears.
    Ref<AudioListener> CurrentAudioListener() const;
    /// Looked at once a frame.
    ReadOnlyValue<Ref<AudioListener>> OnAudioListener() const { return subject; }

private:
    void OnCreate() override { subject.Set(CurrentAudioListener()); }
    void OnUpdate() override { subject.Set(CurrentAudioListener()); }

    ObservableValue<Ref<AudioListener>> subject;
};

}  // namespace Zelk
