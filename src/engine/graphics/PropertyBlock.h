#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "engine/base/Object.h"
#include "engine/graphics/Fwd.h"
#include "engine/graphics/PropertyId.h"
#include "engine/math/Color.h"
#include "engine/math/Matrix.h"

namespace Engine {

/// Values for shaders by property name. Materials have one, renderers may, and Graphics::Globals serves all.
/// A shader looks first at the source of a blit, then at the renderer, the material, the globals, and takes
/// its declared default when none of them has the property.
///
/// A keyword is on when one of them has switched it on.
class PropertyBlock {
public:
    struct Value {
        PropertyId id;
        /// A number stands in x, a keyword as 0 or 1.
        Vector4 vector;
        Ref<Texture> texture;
        /// Matrices and lists, number after number.
        std::vector<float> list;
    };

    void SetFloat(PropertyId id, float value);
    void SetVector(PropertyId id, Vector4 value);
    void SetColor(PropertyId id, Color value) { SetVector(id, value.ToVector()); }
    void SetMatrix(PropertyId id, const Matrix4x4& value);
    /// Null unsets it.
    void SetTexture(PropertyId id, const Ref<Texture>& value);
    void SetFloats(PropertyId id, std::span<const float> values);
    void SetVectors(PropertyId id, std::span<const Vector4> values);
    void SetKeyword(PropertyId id, bool isOn) { SetFloat(id, isOn ? 1 : 0); }
    void Unset(PropertyId id);
    void Clear();

    /// Null when unset.
    const Value* TryFind(PropertyId id) const;
    // Zero, null or off when unset.
    float GetFloat(PropertyId id) const { return GetVector(id).x; }
    Vector4 GetVector(PropertyId id) const;
    Ref<Texture> GetTexture(PropertyId id) const;
    bool IsKeywordOn(PropertyId id) const { return GetFloat(id) != 0; }

    const std::vector<Value>& Values() const { return values; }
    /// Another number after each change; no two different blocks have the same one.
    std::uint64_t Version() const { return version; }

private:
    Value& Change(PropertyId id);

    std::vector<Value> values;  // Sorted by id.
    std::uint64_t version = 0;
};

}  // namespace Engine
