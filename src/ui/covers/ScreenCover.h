#pragma once

#include "core/tokens/ControlTokenTable.h"
#include "engine/scene/Component.h"
#include "engine/ui/Fwd.h"

namespace Zelk {

/// Lies over the whole UI while any request is enabled: takes all touches, and dims what is below as much as
/// the strongest request says. 0 is invisible, 1 black, and 2 black at once.
class ScreenCover final : public Component {
public:
    static const Type<ScreenCover> type;
    static const Ref<ScreenCover>& Instance();

    std::shared_ptr<ControlToken<float>> Register(float alpha = 0.65f, bool enable = false) {
        return table.Register(alpha, enable);
    }

private:
    void OnCreate() override;
    void OnUpdate() override { Fade(true); }
    void Fade(bool hasTime);

    ControlTokenTable<float> table{[](float alpha) { return alpha; }};
    Ref<RawImage> shade;
};

}  // namespace Zelk
