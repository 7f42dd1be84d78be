#include "engine/graphics/detail/ShaderFile.h"

#include <charconv>
#include <span>

#include "engine/base/Data.h"
#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/base/Regex.h"
#include "engine/math/Color.h"

namespace Engine::Detail {
namespace {

constexpr std::size_t maxPasses = 10;
/// Which file a line of the joined text comes from is told by its number: the first file's lines begin at 0,
/// the next one's at 10000. (Drivers often lose the file number that GLSL has for this.)
constexpr int linesPerFile = 10000;

template <class T>
struct Word {
    std::string_view text;
    T value;
};

constexpr Word<Cull> culls[] = {{"back", Cull::Back}, {"front", Cull::Front}, {"off", Cull::Off}};
constexpr Word<DepthTest> depthTests[] = {{"less", DepthTest::Less},     {"less-equal", DepthTest::LessEqual},
                                          {"equal", DepthTest::Equal},   {"greater", DepthTest::Greater},
                                          {"always", DepthTest::Always}, {"off", DepthTest::Off}};
constexpr Word<Blend> blends[] = {
    {"off", Blend::Off}, {"alpha", Blend::Alpha},       {"premultiplied", Blend::Premultiplied},
    {"add", Blend::Add}, {"subtract", Blend::Subtract}, {"multiply", Blend::Multiply},
    {"max", Blend::Max}, {"keep", Blend::Keep},         {"clear", Blend::Clear}};
constexpr Word<int> queues[] = {{"background", RenderQueue::background},
                                {"opaque", RenderQueue::opaque},
                                {"cutout", RenderQueue::cutout},
                                {"transparent", RenderQueue::transparent},
                                {"overlay", RenderQueue::overlay}};
constexpr Word<ShaderProperty::Kind> kinds[] = {
    {"texture", ShaderProperty::Kind::Texture}, {"cubemap", ShaderProperty::Kind::Cubemap},
    {"colour", ShaderProperty::Kind::Color},    {"vector", ShaderProperty::Kind::Vector},
    {"number", ShaderProperty::Kind::Number},   {"keyword", ShaderProperty::Kind::Keyword}};
constexpr Word<Vector4> textures[] = {
    {"white", {1, 1, 1, 1}}, {"black", {0, 0, 0, 1}}, {"clear", {0, 0, 0, 0}}};
// What each kind is in the code.
constexpr std::string_view typeNames[] = {"sampler2D", "samplerCube", "vec4", "vec4", "float", "bool"};

constexpr std::string_view preamble = R"(#version 310 es
precision highp float;
precision highp int;
precision highp sampler2D;
precision highp sampler2DShadow;
precision highp samplerCube;
uniform mat4 ObjectToWorld, View, Projection, ViewProjection;
uniform vec3 CameraPosition;
uniform vec4 TargetSize;
)";
constexpr std::string_view vertexPreamble = R"(#define VERTEX
layout(location = 0) in vec3 Position;
layout(location = 1) in vec3 Normal;
layout(location = 2) in vec4 Tangent;
layout(location = 3) in vec4 Colour;
layout(location = 4) in vec4 Uv0;
layout(location = 5) in vec4 Uv1;
layout(location = 6) in vec4 Uv2;
layout(location = 7) in vec4 Uv3;
layout(location = 8) in vec4 Surface;
vec3 WorldNormal() { return normalize(mat3(ObjectToWorld) * Normal); }
)";

/// Reads the lines before and between the blocks of code, word by word.
class Parser {
public:
    Parser(ShaderFile& result, std::string_view text, std::string_view file,
           const ShaderFile::Reader& include)
        : result(result), rest(text), file(file), include(include) {}

    void Run() {
        result.files.emplace_back(file);
        std::string* code = nullptr;
        while (NextLine()) {
            words = line;
            std::string_view first = Next();
            bool standsAlone = std::string_view(words).find_first_not_of(" \t") == std::string_view::npos;
            if (first == "pass" && (standsAlone || Next() == "shadow")) {
                if (!standsAlone) result.shadowPass = int(result.passes.size());
                AddPass();
                code = nullptr;
            } else if (standsAlone && (first == "vertex" || first == "fragment")) {
                if (result.passes.empty()) AddPass();
                code = first == "vertex" ? &result.passes.back().vertex : &result.passes.back().fragment;
                if (!code->empty()) Fail("the pass has its \"" + std::string(first) + "\" block already");
                *code = "#line " + std::to_string(number + 1) + "\n";
                if (first == "fragment") result.passes.back().line = number;
            } else if (code) {
                code->append(line).push_back('\n');
            } else if (!first.empty()) {
                Statement(first);
            }
        }
        Finish();
    }

private:
    std::string Here(const std::string& what) const {
        return std::string(file) + ":" + std::to_string(number) + ": " + what;
    }
    [[noreturn]] void Fail(const std::string& what) const { throw FormatError(Here(what)); }

    bool NextLine() {
        if (rest.empty()) return false;
        std::size_t end = std::min(rest.find('\n'), rest.size());
        line = rest.substr(0, end);
        rest.remove_prefix(std::min(end + 1, rest.size()));
        if (line.ends_with('\r')) line.remove_suffix(1);
        number++;
        return true;
    }

    /// The next word of the line; empty at its end or before a comment. A comment is a "#" that begins the
    /// line or stands alone, so that colours are no comments.
    std::string_view Next() {
        bool isFirst = words.size() == line.size();
        words.remove_prefix(std::min(words.find_first_not_of(" \t"), words.size()));
        std::string_view word = words.substr(0, words.find_first_of(" \t"));
        if (word == "#" || (isFirst && word.starts_with('#'))) word = words = {};
        words.remove_prefix(word.size());
        return word;
    }

    template <class T>
    T Choose(std::string_view word, std::span<const Word<T>> table, const std::string& what) const {
        for (const Word<T>& entry : table)
            if (entry.text == word) return entry.value;
        std::string all;
        for (const Word<T>& entry : table) all.append(all.empty() ? "" : ", ").append(entry.text);
        Fail("\"" + std::string(word) + "\" is no " + what + "; there are " + all);
    }

    float Number(std::string_view word) const {
        float value = 0;
        if (!ParseNumber(word, value)) Fail("\"" + std::string(word) + "\" is no number");
        return value;
    }

    void AddPass() {
        if (result.passes.size() == maxPasses) Fail("there are more than 10 passes");
        result.passes.emplace_back();
        statedCull.push_back(false);
        statedDepth.push_back(false);
    }
    PassState& State() {
        if (result.passes.empty()) AddPass();
        return result.passes.back().state;
    }

    void Statement(std::string_view word) {
        if (word == "shader") {
            result.name = Next();
        } else if (word == "queue") {
            std::string_view queue = Next();
            std::int64_t exact = 0;
            result.renderQueue = ParseNumber(queue, exact) ? int(exact) : Choose<int>(queue, queues, "queue");
        } else if (word == "without") {
            result.needed = PropertyId(Next());
            result.simpler = Next();
            if (result.simpler.empty()) Fail("\"without\" needs a number's name and a shader");
            CheckSimpler();
            lineOfNeeded = number;
        } else if (word == "include") {
            result.common += Include(Next());
        } else if (word == "cull") {
            State().cull = Choose<Cull>(Next(), culls, "cull mode");
            statedCull.back() = true;
        } else if (word == "depth") {
            State().depthTest = Choose<DepthTest>(Next(), depthTests, "depth mode");
            std::string_view write = Next();
            if (!write.empty() && write != "write") Fail("after the depth mode comes \"write\" or nothing");
            State().writesDepth = !write.empty();
            statedDepth.back() = true;
        } else if (word == "blend") {
            State().blend = Choose<Blend>(Next(), blends, "blend mode");
            std::string_view alpha = Next();
            State().alphaBlend = alpha.empty() ? State().blend : Choose<Blend>(alpha, blends, "blend mode");
        } else if (word == "channels") {
            State().channels = 0;
            std::string_view channels = Next();
            for (char channel : channels == "none" ? "" : channels) {
                std::size_t place = std::string_view("rgba").find(channel);
                if (place == std::string_view::npos) Fail("channels are some of \"rgba\", or \"none\"");
                State().channels |= 1 << place;
            }
        } else if (word == "offset") {
            State().depthOffsetFactor = Number(Next());
            State().depthOffsetUnits = Number(Next());
        } else {
            Property(word);
        }
        std::string_view more = Next();
        if (!more.empty()) Fail("\"" + std::string(more) + "\" is one word too many");
    }

    /// This shader shows the same, in more time.
    void DropSimpler(const std::string& why) {
        Log::Error(Here(why));
        result.simpler.clear();
    }
    void CheckSimpler() {
        try {
            include(result.simpler + ".shader");
        } catch (const std::exception&) {
            DropSimpler("there is no shader \"" + result.simpler + "\"");
        }
    }
    /// What decides between two shaders is a number that the code of this one knows.
    void CheckNeeded() {
        if (result.simpler.empty()) return;
        std::string code = result.declarations + result.common;
        for (const ShaderFile::Pass& pass : result.passes) code += pass.vertex + pass.fragment;
        if (Regex("\\buniform\\b[^;]*\\b\\Q" + result.needed.Name() + "\\E\\b").IsFoundIn(code)) return;
        number = lineOfNeeded;
        DropSimpler("there is no number \"" + result.needed.Name() + "\"");
    }

    std::string Include(std::string_view name) {
        try {
            int first = int(result.files.size()) * linesPerFile + 1;
            std::string text = "#line " + std::to_string(first) + "\n" + include(name) + "\n";
            result.files.emplace_back(name);
            return text;
        } catch (const std::exception&) {
            Fail("there is no file \"" + std::string(name) + "\" to include");
        }
    }

    void Property(std::string_view word) {
        auto kind =
            std::find_if(std::begin(kinds), std::end(kinds), [&](auto& entry) { return entry.text == word; });
        if (kind == std::end(kinds)) Fail("\"" + std::string(word) + "\" is no word of shader files");
        ShaderProperty property{kind->value, PropertyId(Next()), {}};
        if (property.id.Number() == 0) Fail("the " + std::string(word) + " needs a name");
        bool hasDefault = false;
        if (std::string_view sign = Next(); !sign.empty()) {
            if (sign != "=") Fail("after the name comes \"= default\" or nothing");
            hasDefault = true;
        }
        using Kind = ShaderProperty::Kind;
        switch (property.kind) {
            case Kind::Texture:
            case Kind::Cubemap:
                property.value = {1, 1, 1, 1};
                if (hasDefault) property.value = Choose<Vector4>(Next(), textures, "colour of textures");
                break;
            case Kind::Color:
                property.value = hasDefault ? ReadColor(Next()) : Vector4{1, 1, 1, 1};
                break;
            case Kind::Vector:
                for (float* number :
                     {&property.value.x, &property.value.y, &property.value.z, &property.value.w})
                    if (hasDefault) *number = Number(Next());
                break;
            case Kind::Number:
                if (hasDefault) property.value.x = Number(Next());
                break;
            case Kind::Keyword:
                if (hasDefault) Fail("keywords are off until code switches them on");
        }
        for (const ShaderProperty& other : result.properties)
            if (other.id == property.id) Fail("\"" + property.id.Name() + "\" is declared twice");
        Declare(property);
        if (property.kind == Kind::Texture)
            Declare({Kind::Vector, PropertyId(property.id.Name() + "_Rect"), {0, 0, 1, 1}});
    }

    void Declare(const ShaderProperty& property) {
        result.properties.push_back(property);
        result.declarations.append("#line " + std::to_string(number) + "\nuniform ")
            .append(typeNames[int(property.kind)])
            .append(" " + property.id.Name() + ";\n");
    }

    Vector4 ReadColor(std::string_view word) const {
        Color color;
        if (!ParseColor(word, color))
            Fail("\"" + std::string(word) + "\" is no colour like #FF8000 or, with alpha, #FF800080");
        return color.ToVector();
    }

    void Finish() {
        number = 1;
        if (result.name.empty()) Fail("the file must say \"shader NAME\"");
        if (result.passes.empty()) Fail("there is no pass");
        std::string screen;
        for (std::size_t i = 0; i < result.passes.size(); i++) {
            ShaderFile::Pass& pass = result.passes[i];
            if (pass.fragment.empty()) Fail("pass " + std::to_string(i) + " has no \"fragment\" block");
            if (!pass.vertex.empty()) continue;
            // Without a vertex stage of its own the pass fills the screen.
            if (screen.empty()) screen = Include("screen.glsl");
            pass.fillsScreen = true;
            pass.vertex = screen;
            pass.fragment = screen + pass.fragment;
            if (!statedCull[i]) pass.state.cull = Cull::Off;
            if (!statedDepth[i]) {
                pass.state.depthTest = DepthTest::Off;
                pass.state.writesDepth = false;
            }
        }
        CheckNeeded();
    }

    ShaderFile& result;
    std::string_view rest;
    std::string_view file;
    const ShaderFile::Reader& include;
    std::string_view line;
    std::string_view words;
    int number = 0;
    int lineOfNeeded = 0;
    // Which passes say so themselves.
    std::vector<bool> statedCull;
    std::vector<bool> statedDepth;
};

/// "0:18(12): error: ..." or "ERROR: 0:18: ...": a number that says nothing, the line, then the message.
bool ReadPlace(std::string_view message, int& line, std::string_view& what) {
    if (message.starts_with("ERROR: ")) message.remove_prefix(7);
    const char* end = message.data() + message.size();
    int ignored = 0;
    auto first = std::from_chars(message.data(), end, ignored);
    if (first.ec != std::errc() || first.ptr == end || *first.ptr != ':') return false;
    auto second = std::from_chars(first.ptr + 1, end, line);
    if (second.ec != std::errc()) return false;
    std::size_t colon = message.find(':', second.ptr - message.data());
    if (colon == std::string_view::npos) return false;
    what = message.substr(colon + 1);
    what.remove_prefix(std::min(what.find_first_not_of(' '), what.size()));
    return true;
}

}  // namespace

ShaderFile ShaderFile::Parse(std::string_view text, std::string_view file, const Reader& include) {
    ShaderFile result;
    Parser(result, text, file, include).Run();
    return result;
}

std::string ShaderFile::VertexText(const Pass& pass) const {
    return std::string(preamble)
        .append(vertexPreamble)
        .append(declarations)
        .append(common)
        .append(pass.vertex);
}

std::string ShaderFile::FragmentText(const Pass& pass) const {
    return std::string(preamble)
        .append("#define FRAGMENT\n")
        .append(declarations)
        .append(common)
        .append(pass.fragment);
}

std::string ShaderFile::Explain(std::string_view driverMessages) const {
    std::string text;
    while (!driverMessages.empty()) {
        std::size_t end = std::min(driverMessages.find('\n'), driverMessages.size());
        std::string_view message = driverMessages.substr(0, end);
        driverMessages.remove_prefix(std::min(end + 1, driverMessages.size()));
        int line = 0;
        std::string_view what;
        if (message.empty() || message[0] == '\0') continue;
        if (!text.empty()) text += "\n";
        if (ReadPlace(message, line, what) && line / linesPerFile < int(files.size()))
            text.append(files[line / linesPerFile])
                .append(":")
                .append(std::to_string(line % linesPerFile))
                .append(": ")
                .append(what);
        else
            text.append(message);
    }
    return text;
}

}  // namespace Engine::Detail
