#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Object.h"
#include "zelk/rendering/Fwd.h"

namespace Zelk {

struct IShaderPropertyValue;

/// What to draw with: a material, or a shader, for which there is one shared material. With property values
/// of its own it draws with a copy of that. Looked up when it is first needed.
///
///     transition: {shaderName: Zelk/Transition/Circle}        # in a scene file
///     MaterialOrShader lens{"Hidden/Zelk/FisheyeLens"};       // in code
class MaterialOrShader {
public:
    static const Type<MaterialOrShader> type;

    /// A value for a property, by the property's name.
    struct Item {
        static const Type<Item> type;
        std::string key;
        std::shared_ptr<IShaderPropertyValue> value;
    };

    MaterialOrShader() = default;
    MaterialOrShader(std::string_view shaderName) : shaderName(shaderName) {}
    MaterialOrShader(const char* shaderName) : shaderName(shaderName) {}
    MaterialOrShader(const Ref<Shader>& shader);
    MaterialOrShader(const Ref<Material>& material) : material(material) {}

    /// Neither a material nor a shader was chosen.
    bool IsEmpty() const { return shaderName.empty() && !material; }
    /// That of the material or of the shader.
    const std::string& DisplayName() const;

    /// Null when there is no such shader.
    Ref<Shader> GetShader();
    Ref<Material> GetMaterial();
    /// Drops the copy; the next one is made with the values of that moment.
    void Refresh() { used = nullptr; }
    void Dispose() { Refresh(); }

    /// The shared material of that shader. Null without a shader.
    static Ref<Material> GetMaterial(const Ref<Shader>& shader);
    static Ref<Material> GetMaterial(std::string_view shaderName);

    // Saved.
    std::vector<Item> properties;

private:
    std::string shaderName;
    Ref<Material> material;

    // This run only.
    Ref<Shader> shader;
    Ref<Material> used;
};

/// Marks a member of that class with the shaders that it is for: a regular expression for their names, with
/// options as letters, such as "i" where case does not matter. Says what a tool should offer; others work,
/// too.
///
///     {"blitMat", &FisheyeLensRenderer::blitMat, MaterialOrShaderSearchPatternAttribute{"FisheyeLens"}}
struct MaterialOrShaderSearchPatternAttribute {
    std::string pattern;
    std::string options = {};
    bool Fits(std::string_view shaderName) const;
};

}  // namespace Zelk
