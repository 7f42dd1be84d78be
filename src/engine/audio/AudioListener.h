#pragma once

#include "engine/audio/Fwd.h"
#include "engine/scene/Component.h"

namespace Engine {

/// The ears: spatial sources are heard from where it is and how it is turned. Without one they are silent,
/// and all others go on.
class AudioListener final : public Component {
public:
    static const Type<AudioListener> type;

    /// The one that hears: of those that are active, the one that has been so for the longest time.
    static Ref<AudioListener> TryGetCurrent();

private:
    void OnEnable() override;
    void OnDisable() override;
};

}  // namespace Engine
