#pragma once

#include "engine/scene/Component.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// The scene object above all managers that are components. It persists.
class DontDestroyDefaultRoot final : public Component {
public:
    static const Type<DontDestroyDefaultRoot> type;
    static const Ref<DontDestroyDefaultRoot>& Instance();
};

}  // namespace Zelk
