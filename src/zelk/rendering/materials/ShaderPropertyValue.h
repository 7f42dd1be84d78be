/*
 * Gives each kind of material property a small type that holds one value and writes it with the
 * matching setter of the material. The owner of a list of such values calls Set through the common
 * base and need not know the kind. Nothing here checks that the shader has such a property.
 */
#pragma once

#include "engine/base/Type.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Texture.h"
#include "zelk/rendering/Fwd.h"

namespace Zelk {

/// A value that a scene file gives to a property of a material, whose shader decides which kind it is.
struct IShaderPropertyValue {
    static const Type<IShaderPropertyValue> type;
    virtual ~IShaderPropertyValue() = default;
    virtual void Set(PropertyId key, Material& material) const = 0;
};

struct ShaderPropertyColor final : IShaderPropertyValue {
    static const Type<ShaderPropertyColor> type;
    void Set(PropertyId key, Material& material) const override { material.SetColor(key, value); }
    Color value;
};

struct ShaderPropertyVector final : IShaderPropertyValue {
    static const Type<ShaderPropertyVector> type;
    void Set(PropertyId key, Material& material) const override { material.SetVector(key, value); }
    Vector4 value;
};

struct ShaderPropertyFloat final : IShaderPropertyValue {
    static const Type<ShaderPropertyFloat> type;
    void Set(PropertyId key, Material& material) const override { material.SetFloat(key, value); }
    float value = 0;
};

// Written just like ShaderPropertyFloat, as a plain number and without clamping. It is a type of
// its own, so scene files can name it.
struct ShaderPropertyRange final : IShaderPropertyValue {
    static const Type<ShaderPropertyRange> type;
    void Set(PropertyId key, Material& material) const override { material.SetFloat(key, value); }
    float value = 0;
};

// A null texture is passed on to the material as it is, not skipped.
struct ShaderPropertyTexEnv final : IShaderPropertyValue {
    static const Type<ShaderPropertyTexEnv> type;
    void Set(PropertyId key, Material& material) const override { material.SetTexture(key, value); }
    Ref<Texture> value;
};

}  // namespace Zelk
