#pragma once

#include "engine/scene/Component.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// For something that moves all the time: while it is switched on, there are at least so many frames a
/// second.
///
///     Fountain: {+FramerateUpper: {framerate: 30}}
class FramerateUpper final : public Component {
public:
    static const Type<FramerateUpper> type;

private:
    void OnCreate() override;
    float framerate = 30;  // Saved.
};

/// For a screen on which nothing moves: while it is switched on, so many are enough.
class FramerateLower final : public Component {
public:
    static const Type<FramerateLower> type;

private:
    void OnCreate() override;
    float framerate = 30;  // Saved.
};

}  // namespace Zelk
