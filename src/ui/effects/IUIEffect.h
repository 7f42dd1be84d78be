#pragma once

#include "core/tokens/ControlToken.h"
#include "ui/effects/AttentionPoint.h"

namespace Zelk {

/// An effect over the whole screen, which a component plays while anybody asks for it.
class IUIEffect {
public:
    struct Params {
        AttentionPoint at;
        float alpha = 1;
        bool operator==(const Params&) const = default;
    };
    virtual std::shared_ptr<ControlToken<Params>> Register(bool enable = false) = 0;

protected:
    virtual ~IUIEffect() = default;
};

}  // namespace Zelk
