#pragma once

#include "engine/graphics/PropertyId.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// A property of shaders by its name, which must not be empty. What takes a PropertyId takes it, too.
///
///     static const CachedShaderPropertyToID blurScale{"_BlurScale"};
///     Graphics::Globals().SetFloat(blurScale, 2);
class CachedShaderPropertyToID {
public:
    CachedShaderPropertyToID(std::string_view name) : id(name) {}

    const std::string& Name() const { return id.Name(); }
    PropertyId Value() const;
    operator PropertyId() const { return Value(); }

private:
    PropertyId id;
    mutable bool isUsed = false;
};

}  // namespace Zelk
