#pragma once

#include "engine/graphics/PropertyBlock.h"
#include "engine/graphics/Shader.h"
#include "engine/math/Shapes.h"

namespace Engine {

enum class Comparison : unsigned char {
    Always,
    Never,
    Less,
    LessEqual,
    Equal,
    NotEqual,
    GreaterEqual,
    Greater
};

/// What a draw asks of the stencil, and what it leaves there where the answer is yes, also behind other
/// things. Masks and holes of the UI are made of these.
struct Stencil {
    enum class Operation : unsigned char { Keep, Zero, Replace, Increment, Decrement, Invert };

    int reference = 0;
    Comparison comparison = Comparison::Always;
    Operation operation = Operation::Keep;
    int readMask = 255;
    int writeMask = 255;

    bool operator==(const Stencil&) const = default;
};

/// A shader with values of its own. May be shared by any number of renderers; its values are read when it is
/// drawn.
class Material final : public Object {
public:
    static const Type<Material> type;

    /// Without a shader, or with a broken one, it draws a magenta checkerboard.
    explicit Material(const Ref<Shader>& shader) : shader(shader) {}
    /// A copy with everything that the original has now.
    explicit Material(const Ref<Material>& original);

    const std::string& Name() const { return name; }
    void SetName(std::string_view newName) { name = newName; }
    const Ref<Shader>& GetShader() const { return shader; }
    int PassCount() const { return shader ? shader->PassCount() : 1; }

    /// Whether the shader declares it.
    bool HasProperty(PropertyId id) const { return shader && shader->HasProperty(id); }
    void SetFloat(PropertyId id, float value) { values.SetFloat(id, value); }
    void SetVector(PropertyId id, Vector4 value) { values.SetVector(id, value); }
    void SetColor(PropertyId id, Color value) { values.SetColor(id, value); }
    void SetMatrix(PropertyId id, const Matrix4x4& value) { values.SetMatrix(id, value); }
    void SetTexture(PropertyId id, const Ref<Texture>& value) { values.SetTexture(id, value); }
    /// The part of the texture that is shown, in texture coordinates. Shaders read it as `NAME_Rect`.
    void SetTextureRect(PropertyId id, Rect part);
    void SetKeyword(PropertyId id, bool isOn) { values.SetKeyword(id, isOn); }
    /// All own values; also for what the functions here leave out.
    const PropertyBlock& Values() const { return values; }
    PropertyBlock& Values() { return values; }

    // The shader's declared default when the material has no value.
    float GetFloat(PropertyId id) const { return GetVector(id).x; }
    Vector4 GetVector(PropertyId id) const;
    Color GetColor(PropertyId id) const;
    /// Null when the material has no value.
    Ref<Texture> GetTexture(PropertyId id) const { return values.GetTexture(id); }
    Rect GetTextureRect(PropertyId id) const;

    /// `_MainTex`.
    static PropertyId MainTextureId();
    Ref<Texture> MainTexture() const;
    void SetMainTexture(const Ref<Texture>& texture);

    /// The shader's, unless set.
    int GetRenderQueue() const { return renderQueue >= 0 || !shader ? renderQueue : shader->RenderQueue(); }
    /// -1 gives it back to the shader.
    void SetRenderQueue(int queue) { renderQueue = queue; }

    const Stencil& GetStencil() const { return stencil; }
    void SetStencil(const Stencil& newStencil) { stencil = newStencil; }
    /// Off for what only marks the stencil.
    bool WritesColor() const { return writesColor; }
    void SetWritesColor(bool writes) { writesColor = writes; }

private:
    std::string name;
    Ref<Shader> shader;
    PropertyBlock values;
    int renderQueue = -1;
    Stencil stencil;
    bool writesColor = true;
};

}  // namespace Engine
