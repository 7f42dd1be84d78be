/*
 * Resolves a choice of material or shader name to the one material that is drawn with. An explicit
 * material wins; otherwise the shader is looked up by name and its shared material is taken from a
 * table with one entry per shader. Property values turn the result into a private copy, which is
 * kept until Refresh. The type tables at the top tie the saved members to their keys in scene
 * files.
 */
#include "zelk/rendering/materials/MaterialOrShader.h"

#include <unordered_map>

#include "engine/base/Regex.h"
#include "engine/graphics/Kept.h"
#include "zelk/rendering/materials/ShaderPropertyValue.h"

namespace Zelk {
namespace {

struct SharedMaterials final : Object {
    std::unordered_map<Ref<Shader>, Ref<Material>> byShader;
};
Kept<SharedMaterials> sharedMaterials;

}  // namespace

const Type<IShaderPropertyValue> IShaderPropertyValue::type{"Zelk::IShaderPropertyValue"};
const Type<ShaderPropertyColor> ShaderPropertyColor::type{
    "Zelk::ShaderPropertyColor", IShaderPropertyValue::type, {{"value", &ShaderPropertyColor::value}}};
const Type<ShaderPropertyVector> ShaderPropertyVector::type{
    "Zelk::ShaderPropertyVector", IShaderPropertyValue::type, {{"value", &ShaderPropertyVector::value}}};
const Type<ShaderPropertyFloat> ShaderPropertyFloat::type{
    "Zelk::ShaderPropertyFloat", IShaderPropertyValue::type, {{"value", &ShaderPropertyFloat::value}}};
const Type<ShaderPropertyRange> ShaderPropertyRange::type{
    "Zelk::ShaderPropertyRange", IShaderPropertyValue::type, {{"value", &ShaderPropertyRange::value}}};
const Type<ShaderPropertyTexEnv> ShaderPropertyTexEnv::type{
    "Zelk::ShaderPropertyTexEnv", IShaderPropertyValue::type, {{"value", &ShaderPropertyTexEnv::value}}};

const Type<MaterialOrShader::Item> MaterialOrShader::Item::type{
    "Zelk::MaterialOrShader.Item", {{"key", &Item::key}, {"value", &Item::value}}};
const Type<MaterialOrShader> MaterialOrShader::type{"Zelk::MaterialOrShader",
                                                    {{"shaderName", &MaterialOrShader::shaderName},
                                                     {"material", &MaterialOrShader::material},
                                                     {"properties", &MaterialOrShader::properties}}};

MaterialOrShader::MaterialOrShader(const Ref<Shader>& shader)
    : shaderName(shader ? shader->Name() : ""), shader(shader) {}

const std::string& MaterialOrShader::DisplayName() const { return material ? material->Name() : shaderName; }

Ref<Shader> MaterialOrShader::GetShader() {
    // The material hides a saved shader name. A failed lookup leaves the field null, so the next
    // call searches again.
    if (material) return material->GetShader();
    if (!shader && !shaderName.empty()) shader = Shader::TryFind(shaderName);
    return shader;
}

Ref<Material> MaterialOrShader::GetMaterial() {
    if (used) return used;
    used = material ? material : GetMaterial(GetShader());
    // Without property values this is the shared material or the chosen one itself, so changing it
    // changes it for its other users too.
    if (!used || properties.empty()) return used;
    // The copy comes before the values are set, which keeps them out of the shared material.
    // Values edited later have no effect until Refresh drops this copy.
    used = New<Material>(used);
    for (const Item& item : properties)
        if (item.value) item.value->Set(item.key, *used);
    return used;
}

Ref<Material> MaterialOrShader::GetMaterial(const Ref<Shader>& shader) {
    if (!shader) return nullptr;
    auto& materials = sharedMaterials.Require([] { return New<SharedMaterials>(); })->byShader;
    // A reference into the table: a new shader gets an empty slot here, and the next line fills
    // it.
    Ref<Material>& found = materials[shader];
    if (!found) found = New<Material>(shader);
    return found;
}

Ref<Material> MaterialOrShader::GetMaterial(std::string_view shaderName) {
    return GetMaterial(Shader::TryFind(shaderName));
}

bool MaterialOrShaderSearchPatternAttribute::Fits(std::string_view shaderName) const {
    // Options "i" and pattern "FisheyeLens" become "(?i)FisheyeLens", which is found inside
    // "Hidden/Zelk/FisheyeLens".
    return Regex("(?" + options + ")" + pattern).IsFoundIn(shaderName);
}

}  // namespace Zelk
