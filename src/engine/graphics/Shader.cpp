/*
 * Finds shaders by name, reads and parses their files and hands them to the device to compile.
 * TryFind looks through two caches: the Shader objects in GraphicsState, then the parsed programs
 * in the Library, and only then reads the file. A file that cannot be read gives null, while one
 * with mistakes gives a Shader whose program is marked broken.
 */
#include "engine/graphics/Shader.h"

#include "engine/base/Errors.h"
#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/Type.h"
#include "engine/graphics/detail/GraphicsState.h"

namespace Engine {

const Type<Shader> Shader::type{"Shader"};

namespace {

using Detail::ShaderFile;
using Detail::ShaderProgram;

/// Programs by name; they stay when no Shader uses them, because reading and compiling takes a while.
struct Library {
    std::string folder;
    std::unordered_map<std::string, std::shared_ptr<ShaderProgram>> programs;
};
Library& GetLibrary() {
    static Library library;
    return library;
}

// Also passed to the parser for reading further files by name, so the check holds there too. It
// looks at the text alone: a name like "a..b" is refused as well.
std::string ReadText(std::string_view name) {
    // Shader names come from files, too: none of them leads out of the folder.
    if (name.empty() || name.find("..") != std::string_view::npos) throw IoError("no such file");
    return Files::Read(GetLibrary().folder + "/" + std::string(name));
}

std::shared_ptr<ShaderProgram> Read(std::string_view text, std::string_view file, std::string_view name) {
    ShaderFile result;
    bool isBroken = false;
    try {
        result = ShaderFile::Parse(text, file, &ReadText);
        if (!name.empty() && result.name != name)
            throw FormatError(std::string(file) + ":1: the shader is called \"" + result.name +
                              "\", but its file stands where \"" + std::string(name) + "\" is looked for");
    } catch (const FormatError& error) {
        // The mistake is logged and the broken program kept, so TryFind does not parse and report
        // it again at each call. If parsing failed before a name was known, the wanted name stands
        // in.
        Log::Error(error.what());
        isBroken = true;
        if (result.name.empty()) result.name = name;
    }
    return std::make_shared<ShaderProgram>(std::move(result), isBroken);
}

}  // namespace

Ref<Shader> Shader::TryFind(std::string_view name) {
    std::string key(name);
    // Makes an empty entry if there is none, as the lookup in `programs` below does; both are
    // filled further down or erased again.
    Ref<Shader>& known = Detail::GraphicsState::Get().shaders[key];
    if (known) return known;
    std::shared_ptr<ShaderProgram>& program = GetLibrary().programs[key];
    if (!program) {
        std::string file = key + ".shader", text;
        try {
            text = ReadText(file);
        } catch (const IoError&) {
            // With both entries gone, a later call tries the file again.
            GetLibrary().programs.erase(key);
            Detail::GraphicsState::Get().shaders.erase(key);
            return nullptr;
        }
        program = Read(text, file, name);
    }
    known = New<Shader>(program);
    return known;
}

Ref<Shader> Shader::FromText(std::string_view text, std::string_view file) {
    return New<Shader>(Read(text, file, {}));
}

void Shader::SetFolder(std::string_view path) {
    // Both caches must go, or TryFind would still return shaders from the old folder. Shaders held
    // elsewhere keep their program, which they share.
    GetLibrary().folder = path;
    GetLibrary().programs.clear();
    Detail::GraphicsState::Get().shaders.clear();
}

Shader::Shader(std::shared_ptr<ShaderProgram> shownProgram) : program(std::move(shownProgram)) {
    // At once, so that mistakes show when something is loaded and not when it is first seen.
    if (auto* device = Detail::GlDevice::TryGet()) device->Compile(*program);
}

const std::string& Shader::Name() const { return program->file.name; }

bool Shader::IsSupported() const {
    auto* device = Detail::GlDevice::TryGet();
    // Without a device only mistakes found while reading count.
    return device ? device->Compile(*program) : !program->isBroken;
}

int Shader::RenderQueue() const { return program->file.renderQueue; }
int Shader::PassCount() const { return int(program->file.passes.size()); }
int Shader::ShadowPass() const { return program->file.shadowPass; }
const ShaderProperty* Shader::TryFindProperty(PropertyId id) const {
    // Goes through the properties in order, comparing numbers and not texts; the first match wins.
    for (const ShaderProperty& property : program->file.properties)
        if (property.id == id) return &property;
    return nullptr;
}

}  // namespace Engine
