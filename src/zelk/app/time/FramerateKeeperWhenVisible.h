#pragma once

#include "engine/rendering/Fwd.h"
#include "engine/scene/Component.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// Asks for a steady frame rate while the camera sees the renderer beside it: for what moves all the time.
///
///     Windmill: {use: Mill, +FramerateKeeperWhenVisible: {framerate: 30}}
class FramerateKeeperWhenVisible final : public Component {
public:
    static const Type<FramerateKeeperWhenVisible> type;

private:
    void OnEnable() override;
    void OnUpdate() override;

    int framerate = 30;  // Saved.
    std::shared_ptr<ControlToken<float>> token;
};

}  // namespace Zelk
