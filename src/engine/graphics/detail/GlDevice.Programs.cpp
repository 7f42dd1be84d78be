#include <epoxy/gl.h>

#include "engine/base/Log.h"
#include "engine/graphics/detail/GlDevice.h"

namespace Engine::Detail {
namespace {

constexpr const char* builtInNames[] = {"ObjectToWorld",  "View",           "Projection",
                                        "ViewProjection", "CameraPosition", "TargetSize"};

// One pass for colours and one for depths.
constexpr std::string_view copyText = R"(shader Copy
texture _MainTex
pass
cull off
depth off
vertex
out vec2 uv;
void main() { uv = Position.xy * 0.5 + 0.5; gl_Position = vec4(Position.xy, 0.0, 1.0); }
fragment
in vec2 uv;
out vec4 result;
void main() { result = texture(_MainTex, uv); }
pass
cull off
depth always write
vertex
out vec2 uv;
void main() { uv = Position.xy * 0.5 + 0.5; gl_Position = vec4(Position.xy, 0.0, 1.0); }
fragment
in vec2 uv;
void main() { gl_FragDepth = texture(_MainTex, uv).r; }
)";

// One pass for meshes and one for the whole screen.
constexpr std::string_view brokenText = R"(shader Broken
pass
cull off
vertex
void main() { gl_Position = ViewProjection * ObjectToWorld * vec4(Position, 1.0); }
fragment
out vec4 result;
void main() {
    ivec2 field = ivec2(gl_FragCoord.xy) / 8;
    result = vec4((field.x + field.y) % 2 == 0 ? vec3(1.0, 0.0, 1.0) : vec3(0.0), 1.0);
}
pass
cull off
depth off
vertex
void main() { gl_Position = vec4(Position.xy, 0.0, 1.0); }
fragment
out vec4 result;
void main() {
    ivec2 field = ivec2(gl_FragCoord.xy) / 8;
    result = vec4((field.x + field.y) % 2 == 0 ? vec3(1.0, 0.0, 1.0) : vec3(0.0), 1.0);
}
)";

/// Empty when it compiles; otherwise what the driver says.
std::string CompileStage(GLuint program, GLenum stage, const std::string& text) {
    GLuint shader = glCreateShader(stage);
    const char* source = text.c_str();
    glShaderSource(shader, 1, &source, nullptr);
    glCompileShader(shader);
    GLint isFine = 0, length = 0;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &isFine);
    glGetShaderiv(shader, GL_INFO_LOG_LENGTH, &length);
    std::string messages(std::size_t(std::max(length, 1)), ' ');
    glGetShaderInfoLog(shader, length, &length, messages.data());
    glAttachShader(program, shader);
    glDeleteShader(shader);  // Lives on with the program.
    messages.resize(std::size_t(length));
    return isFine ? std::string() : messages.empty() ? "does not compile" : messages;
}

}  // namespace

void GlDevice::MakeBuiltInShaders() {
    for (auto [program, text] : {std::pair{&copyShader, copyText}, {&brokenShader, brokenText}}) {
        *program =
            std::make_shared<ShaderProgram>(ShaderFile::Parse(text, "built-in shader", nullptr), false);
        Compile(**program);
    }
}

bool GlDevice::Compile(ShaderProgram& program) {
    if (program.isBroken || program.run == run) return !program.isBroken;
    program.run = run;
    program.passes.clear();
    for (const ShaderFile::Pass& pass : program.file.passes) {
        GlProgram& linked = program.passes.emplace_back();
        linked.name = glCreateProgram();
        std::string mistakes = CompileStage(linked.name, GL_VERTEX_SHADER, program.file.VertexText(pass));
        if (mistakes.empty())
            mistakes = CompileStage(linked.name, GL_FRAGMENT_SHADER, program.file.FragmentText(pass));
        if (mistakes.empty()) {
            glLinkProgram(linked.name);
            GLint isFine = 0;
            glGetProgramiv(linked.name, GL_LINK_STATUS, &isFine);
            char text[1000] = "";
            glGetProgramInfoLog(linked.name, sizeof text, nullptr, text);
            // What does not fit together has no line; the pass has.
            if (!isFine) mistakes = "0:" + std::to_string(pass.line) + ": " + text;
        }
        if (!mistakes.empty()) {
            Log::Error(program.file.Explain(mistakes));
            program.isBroken = true;
            return false;
        }
        ListUniforms(linked, program.file);
    }
    return true;
}

ShaderProgram::~ShaderProgram() {
    if (auto* device = GlDevice::TryGet()) device->Delete(*this);
}

void GlDevice::Delete(ShaderProgram& program) {
    if (program.run != run) return;
    for (GlProgram& pass : program.passes) {
        if (usedProgram == pass.name) glUseProgram(usedProgram = 0);
        glDeleteProgram(pass.name);
    }
    program.passes.clear();
}

void GlDevice::ListUniforms(GlProgram& program, const ShaderFile& file) {
    glUseProgram(program.name);
    usedProgram = program.name;
    for (int i = 0; i < GlProgram::BuiltInCount; i++)
        program.builtIns[i] = glGetUniformLocation(program.name, builtInNames[i]);

    GLint count = 0;
    glGetProgramiv(program.name, GL_ACTIVE_UNIFORMS, &count);
    for (GLint i = 0; i < count; i++) {
        char text[256] = "";
        GLint length = 0;
        GLenum type = 0;
        glGetActiveUniform(program.name, GLuint(i), sizeof text, nullptr, &length, &type, text);
        int location = glGetUniformLocation(program.name, text);
        bool isBuiltIn = std::count(std::begin(program.builtIns), std::end(program.builtIns), location) > 0;
        if (location < 0 || isBuiltIn) continue;
        std::string_view name = text;
        name = name.substr(0, name.find('['));
        PropertyId id(name);
        Vector4 initial;
        bool isDeclared = false;
        for (const ShaderProperty& property : file.properties) {
            if (property.id != id) continue;
            initial = property.value;
            isDeclared = true;
        }
        switch (type) {
            case GL_SAMPLER_2D:
            case GL_SAMPLER_CUBE:
            case GL_SAMPLER_2D_SHADOW:
                glUniform1i(location, int(program.samplers.size()));
                program.samplers.push_back({id, type, isDeclared ? initial : Vector4{1, 1, 1, 1}});
                break;
            default: {
                int size = type == GL_FLOAT_VEC2   ? 2
                           : type == GL_FLOAT_VEC3 ? 3
                           : type == GL_FLOAT_VEC4 ? 4
                           : type == GL_FLOAT_MAT4 ? 16
                                                   : 1;
                program.uniforms.push_back({id, location, type, length, size, initial, {}});
            }
        }
    }
}

void GlDevice::SetView(GlProgram& program, const GlView& view) {
    if (program.view != view.version) {
        program.view = view.version;
        const std::pair<int, const Matrix4x4&> matrices[] = {
            {GlProgram::View, view.view},
            {GlProgram::Projection, view.projection},
            {GlProgram::ViewProjection, view.viewProjection}};
        for (const auto& [place, matrix] : matrices)
            if (program.builtIns[place] >= 0)
                glUniformMatrix4fv(program.builtIns[place], 1, GL_FALSE, matrix.Data());
        if (int location = program.builtIns[GlProgram::CameraPosition]; location >= 0)
            glUniform3fv(location, 1, &view.cameraPosition.x);
    }
    int location = program.builtIns[GlProgram::TargetSize];
    if (location >= 0 && (program.targetWidth != target.width || program.targetHeight != target.height)) {
        program.targetWidth = target.width;
        program.targetHeight = target.height;
        glUniform4f(location, float(target.width), float(target.height), 1.f / target.width,
                    1.f / target.height);
    }
}

void GlDevice::SetValues(GlProgram& program, const GlDraw& draw) {
    for (GlProgram::Uniform& uniform : program.uniforms) {
        const PropertyBlock::Value* found = nullptr;
        for (const PropertyBlock* block : draw.values) {
            const PropertyBlock::Value* value = block ? block->TryFind(uniform.id) : nullptr;
            // A keyword is on when it is on anywhere.
            if (value && (uniform.type != GL_BOOL || value->vector.x != 0)) {
                found = value;
                break;
            }
        }
        const float* numbers = found ? &found->vector.x : &uniform.initial.x;
        std::size_t count = std::min(uniform.size, 4);
        if (found && !found->list.empty()) {
            numbers = found->list.data();
            count = std::min(found->list.size(), std::size_t(uniform.size) * uniform.count);
        }
        if (std::equal(numbers, numbers + count, uniform.last.begin(), uniform.last.end())) continue;
        uniform.last.assign(numbers, numbers + count);
        GLsizei elements = GLsizei(count) / uniform.size;
        switch (uniform.type) {
            case GL_FLOAT:
                glUniform1fv(uniform.location, elements, numbers);
                break;
            case GL_FLOAT_VEC2:
                glUniform2fv(uniform.location, elements, numbers);
                break;
            case GL_FLOAT_VEC3:
                glUniform3fv(uniform.location, elements, numbers);
                break;
            case GL_FLOAT_VEC4:
                glUniform4fv(uniform.location, elements, numbers);
                break;
            case GL_FLOAT_MAT4:
                glUniformMatrix4fv(uniform.location, elements, GL_FALSE, numbers);
                break;
            default:
                glUniform1i(uniform.location, int(numbers[0]));
        }
    }
}

void GlDevice::FindTextures(GlProgram& program, const GlDraw& draw) {
    const PropertyId mainTexture = Material::MainTextureId();
    for (GlProgram::Sampler& sampler : program.samplers) {
        bool isCube = sampler.type == GL_SAMPLER_CUBE;
        bool isShadow = sampler.type == GL_SAMPLER_2D_SHADOW;
        Texture* texture = sampler.id == mainTexture ? draw.source : nullptr;
        for (const PropertyBlock* block : draw.values) {
            if (texture) break;
            const PropertyBlock::Value* value = block ? block->TryFind(sampler.id) : nullptr;
            if (value) texture = value->texture.Get();
        }
        unsigned name = texture ? NameOf(*texture) : 0;
        int color = sampler.initial.x > 0 ? 0 : sampler.initial.w > 0 ? 1 : 2;
        if (!texture || texture->gpu.isCube != isCube)
            name = isShadow ? farDepth : plainTextures[isCube][color];
        sampler.texture = name;
        sampler.sampler = isShadow ? shadowSampler : 0;
    }
}

}  // namespace Engine::Detail
