#pragma once

#include <vector>

#include "engine/scene/Component.h"
#include "zelk/input/Fwd.h"

namespace Zelk {

/// Lets others ride on its object, and puts them down before that is destroyed.
class AutoChildSeparator final : public Component {
public:
    static const Type<AutoChildSeparator> type;

    /// The child is below the parent, or will be.
    static Ref<AutoChildSeparator> Register(const Ref<SceneObject>& parent, const Ref<SceneObject>& child);

private:
    void OnDestroy() override;

    std::vector<Ref<SceneObject>> list;
};

}  // namespace Zelk
