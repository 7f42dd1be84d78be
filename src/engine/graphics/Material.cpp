/*
 * Looks up what a material shows for a property: its own value first, then the default its shader
 * declares, then a plain Vector4. Colors and texture parts are read through GetVector, so this
 * order holds for them too.
 */
#include "engine/graphics/Material.h"

#include "engine/base/Type.h"
#include "engine/graphics/Texture.h"

namespace Engine {

const Type<Material> Material::type{"Material"};

namespace {

// `_MainTex` becomes `_MainTex_Rect`, the name under which the part is both stored and read.
PropertyId RectOf(PropertyId texture) { return texture.Name() + "_Rect"; }

}  // namespace

// The original must not be null. The shader is shared with it, while later changes to the values
// of one do not reach the other.
Material::Material(const Ref<Material>& original)
    : name(original->name),
      shader(original->shader),
      values(original->values),
      renderQueue(original->renderQueue),
      stencil(original->stencil),
      writesColor(original->writesColor) {}

void Material::SetTextureRect(PropertyId id, Rect part) {
    SetVector(RectOf(id), {part.x, part.y, part.width, part.height});
}

Rect Material::GetTextureRect(PropertyId id) const {
    Vector4 part = GetVector(RectOf(id));
    return {part.x, part.y, part.z, part.w};
}

Vector4 Material::GetVector(PropertyId id) const {
    if (const PropertyBlock::Value* own = values.TryFind(id)) return own->vector;
    const ShaderProperty* declared = shader ? shader->TryFindProperty(id) : nullptr;
    return declared ? declared->value : Vector4();
}

Color Material::GetColor(PropertyId id) const {
    Vector4 value = GetVector(id);
    return {value.x, value.y, value.z, value.w};
}

PropertyId Material::MainTextureId() {
    // Made on the first call and kept, so the name is turned into an id once.
    static const PropertyId id("_MainTex");
    return id;
}
Ref<Texture> Material::MainTexture() const { return GetTexture(MainTextureId()); }
void Material::SetMainTexture(const Ref<Texture>& texture) { SetTexture(MainTextureId(), texture); }

}  // namespace Engine
