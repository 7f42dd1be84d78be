#pragma once

#include "engine/math/Vector.h"
#include "zelk/core/objects/SingletonUtil.h"
#include "zelk/core/tokens/ControlTokenTable.h"

namespace Zelk {

/// Changes the gravity of flat things while somebody wants another one. Of several wishes the weakest counts.
class Physics2DGravityManager final : public Object, public ISingletonFinalizable {
public:
    static const Type<Physics2DGravityManager> type;
    static const Ref<Physics2DGravityManager>& Instance();
    Physics2DGravityManager();

    std::shared_ptr<ControlToken<Vector2>> Register(Vector2 gravity, bool enable = false) {
        return list.Register(gravity, enable);
    }

private:
    void FinalizeInstance() override { list.Dispose(); }
    void SetGravity();

    Vector2 defaultGravity;
    ControlTokenTable<Vector2> list{[](Vector2 gravity) { return -Length(gravity); }};
};

}  // namespace Zelk
