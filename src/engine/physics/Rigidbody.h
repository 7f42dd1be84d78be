#pragma once

#include "engine/physics/Fwd.h"
#include "engine/scene/Component.h"

namespace Engine {

/// Makes one moving thing of the colliders on its object and below: triggers notice them, and they do not
/// notice each other. Nothing moves it but its transform.
///
/// When it goes or is disabled, what it touches is forgotten without a word; when it comes back, the next
/// fixed step reports everything that it touches then.
class Rigidbody final : public Component {
public:
    static const Type<Rigidbody> type;

private:
    void OnEnable() override;
    void OnDisable() override;
};

}  // namespace Engine
