#pragma once

#include "engine/base/Object.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// How much the device can draw. Once it is set, shaders see it as one of the keywords ZELK_SPEC_LOW, _MEDIUM
/// and _HIGH; effects ask for it as a number.
class SpecShaderManager final : public Object {
public:
    enum SpecKind : int { LOW, MEDIUM, HIGH };
    static const Type<SpecShaderManager> type;
    static const Ref<SpecShaderManager>& Instance();

    SpecKind Spec() const { return spec; }
    /// A level beyond these is stored, but shaders keep the one that they see.
    void SetSpec(SpecKind newSpec);
    /// 0 at `min` and below, 1 at `max` and above.
    float GetSpec0to1Value(int min, int max) const;

private:
    SpecKind spec = LOW;
};

}  // namespace Zelk
