#pragma once

#include "engine/base/Object.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// Tells all shaders the smooth time and the number of the frame:
///
///     _Zelk_RealTime                       t/20, t, 2t, 3t
///     _Zelk_SinRealTime, _Zelk_CosRealTime of t/8, t/4, t/2, t
///     _Zelk_Counter                        frame, frame mod 2, frame mod 3, 0
class ShaderTimeUpdater final : public Object {
public:
    static const Type<ShaderTimeUpdater> type;
    static const Ref<ShaderTimeUpdater>& Instance();
    ShaderTimeUpdater();

private:
    static void Update();
};

}  // namespace Zelk
