#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Object.h"
#include "rendering/Fwd.h"

namespace Zelk {

struct IShaderPropertyValue;

/// What to draw with: a material, or a shader, for which there is one material that all share. With values of
/// its own it draws with a copy. Looked up when it is first needed.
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

    /// Nobody has said what to draw with.
    bool IsEmpty() const { return shaderName.empty() && !material; }
    /// That of the material or of the shader.
    const std::string& DisplayName() const;

    /// None when there is no such shader.
    Ref<Shader> GetShader();
    Ref<Material> GetMaterial();
    /// Lets go of the copy; the next one has the values of then.
    void Refresh() { used = nullptr; }
    void Dispose() { Refresh(); }

    /// The material that all share who draw with that shader. None without a shader.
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

}  // namespace Zelk
