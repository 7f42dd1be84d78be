#pragma once

#include "engine/audio/Fwd.h"
#include "engine/scene/Component.h"

namespace Engine {

/// The ears: spatial sources are heard from where it is and how it is turned. Without one they are silent,
/// and all others go on.
class AudioListener final : public Component {
public:
    static const Type<AudioListener> type;

    /// The one in use: of the active listeners, the one that has been active for the longest time.
    static Ref<AudioListener> TryGetCurrent();

private:
    void OnEnable() override;
    void OnDisable() override;
};

}  // namespace Engine
