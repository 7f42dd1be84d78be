#pragma once

#include "engine/rendering/DetailGroup.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// Has the levels of its object's DetailGroup change at the same heights as those of another one, so that
/// many models share one setting.
class LODGroupSettings final : public Component {
public:
    static const Type<LODGroupSettings> type;
    /// Fails when the other one has more levels.
    void UpdateLOD();

private:
    void OnStart() override { UpdateLOD(); }

    Ref<DetailGroup> src;  // Saved.
};

}  // namespace Zelk
