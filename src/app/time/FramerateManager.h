#pragma once

#include "core/tokens/ControlTokenTable.h"
#include "engine/base/Object.h"

namespace Zelk {

/// Knows how many pictures a second the game needs at least. It always draws as many as the display can show,
/// so every request is met.
class FramerateManager final : public Object {
public:
    static const Type<FramerateManager> type;
    static const Ref<FramerateManager>& Instance();

    /// Of the display, in pictures a second.
    static int MaxRefreshRate();

    std::shared_ptr<ControlToken<float>> RegisterUpper(float framerate, bool enable) {
        return upperList.Register(framerate, enable);
    }
    /// Asks for as many as the display can show.
    std::shared_ptr<ControlToken<float>> RegisterUpper(bool enable = false) {
        return RegisterUpper(float(MaxRefreshRate()), enable);
    }
    /// The highest that is asked for now; 0 without a request.
    float UpperFramerate() const { return upperList.Enabled() ? upperList.Params() : 0; }

private:
    ControlTokenTable<float> upperList{[](float framerate) { return framerate; }};
};

}  // namespace Zelk
