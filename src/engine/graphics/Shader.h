#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Object.h"
#include "engine/graphics/Fwd.h"
#include "engine/graphics/PropertyId.h"
#include "engine/math/Vector.h"

namespace Engine {

template <class T>
class Type;

/// A property that a shader file declares, with the value it has until another one is set.
struct ShaderProperty {
    enum class Kind : unsigned char { Texture, Cubemap, Color, Vector, Number, Keyword };

    Kind kind = Kind::Number;
    PropertyId id;
    /// Of a texture, the one colour that it then has.
    Vector4 value;
};

/// How a picture is made of a mesh: one readable file (content/shaders/README.md tells how to write them).
///
/// A file with a mistake is a shader all the same: the log names file and line, and whatever is drawn with it
/// shows a magenta checkerboard.
class Shader final : public Object {
public:
    static const Type<Shader> type;

    /// "Zelk/Toy" stands in Zelk/Toy.shader below the shader folder. Null when there is no such file.
    static Ref<Shader> TryFind(std::string_view name);
    /// From a text in place of a file; `file` is the name that mistakes show.
    static Ref<Shader> FromText(std::string_view text, std::string_view file);
    /// Where TryFind and includes look from now on. Forgets what it has found.
    static void SetFolder(std::string_view path);

    const std::string& Name() const;
    /// False when the file has a mistake or the driver does not accept it.
    bool IsSupported() const;
    /// Less is drawn earlier; 3000 and more is transparent.
    int RenderQueue() const;
    /// Passes are drawn by index; there are up to 10.
    int PassCount() const;
    /// The pass that draws the surface into shadow maps; -1 where its whole shape casts the shadow.
    int ShadowPass() const;
    /// Answers from the declared list, read or not.
    bool HasProperty(PropertyId id) const { return TryFindProperty(id) != nullptr; }
    const ShaderProperty* TryFindProperty(PropertyId id) const;

    explicit Shader(std::shared_ptr<Detail::ShaderProgram> program);

private:
    friend class Detail::GlDevice;
    std::shared_ptr<Detail::ShaderProgram> program;
};

/// The usual render queues.
struct RenderQueue {
    static constexpr int background = 1000;
    static constexpr int opaque = 2000;
    static constexpr int cutout = 2450;
    static constexpr int transparent = 3000;
    static constexpr int overlay = 4000;
};

}  // namespace Engine
