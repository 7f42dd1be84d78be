#pragma once

#include "engine/graphics/PropertyId.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// A keyword that all shaders see: `static const CachedShaderKeyword night{"NIGHT"};`
class CachedShaderKeyword {
public:
    CachedShaderKeyword(std::string_view keyword) : keyword(keyword) {}

    void Set(bool enable) const;
    void Enable() const { Set(true); }
    void Disable() const { Set(false); }
    /// The same as Disable: both also undo what other code has switched on.
    void DisableForce() const { Disable(); }

private:
    PropertyId keyword;
};

}  // namespace Zelk
