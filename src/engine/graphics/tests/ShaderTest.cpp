#include "engine/graphics/Shader.h"

#include <filesystem>

#include "engine/base/Log.h"
#include "engine/graphics/tests/GraphicsTest.h"

namespace Engine {
namespace {

class ShaderTest : public GraphicsTest {};

TEST_F(ShaderTest, EveryFileOfTheContentIsSupported) {
    std::filesystem::path folder = Assets::FolderOfProgram() + "/shaders";
    Shader::SetFolder(folder.string());  // What was read before would tell nothing again.
    std::vector<std::string> logged;
    Log::Listener listener([&](const Log::Entry& entry) { logged.push_back(entry.text); });
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder)) {
        if (entry.path().extension() != ".shader") continue;
        std::string name = std::filesystem::relative(entry.path(), folder).replace_extension().string();
        Ref<Shader> shader = Shader::TryFind(name);
        ASSERT_TRUE(shader) << name;
        EXPECT_TRUE(shader->IsSupported()) << name;
    }
    EXPECT_THAT(logged, testing::IsEmpty());
}

TEST_F(ShaderTest, PropertiesAnswerFromTheDeclarationsWithTheirDefaults) {
    Ref<Shader> shader = Shader::FromText(R"(# A comment.
shader   Test/Properties   # Another.
texture  _Marker = black
colour   _Tint = #FF800033
vector   _Range = 1 2 -3 4.5
number   _Lod = 2
keyword  NIGHT
queue    transparent
fragment
void main() { result = vec4(1.0); }
)",
                                          "x.shader");
    Ref<Material> material = New<Material>(shader);
    EXPECT_EQ(shader->Name(), "Test/Properties");
    EXPECT_TRUE(material->HasProperty("_Marker"));  // Although nothing reads it.
    EXPECT_FALSE(material->HasProperty("_MainTex"));
    EXPECT_EQ(material->GetColor("_Tint"), (Color{1, 128 / 255.f, 0, .2f}));
    EXPECT_EQ(material->GetVector("_Range"), (Vector4{1, 2, -3, 4.5f}));
    EXPECT_EQ(material->GetFloat("_Lod"), 2);
    EXPECT_EQ(material->GetRenderQueue(), 3000);
    material->SetFloat("_Lod", 1);
    Ref<Material> copy = New<Material>(material);
    material->SetFloat("_Lod", 5);
    EXPECT_EQ(copy->GetFloat("_Lod"), 1);
}

TEST_F(ShaderTest, MistakesAreLoggedWithFileAndLine) {
    std::string fragment = "fragment\nvoid main() { result = vec4(1.0); }\n";
    struct {
        std::string text;
        std::string error;
    } cases[] = {
        {"texture _A\n" + fragment, R"(a.shader:1: the file must say "shader NAME")"},
        {"shader T\ncull bakc\n" + fragment,
         R"(a.shader:2: "bakc" is no cull mode; there are back, front, off)"},
        {"shader T\n\ncolour _C = red\n" + fragment,
         R"(a.shader:3: "red" is no colour like #FF8000 or, with alpha, #FF800080)"},
        {"shader T\nnumber _N = 1 2\n" + fragment, R"(a.shader:2: "2" is one word too many)"},
        {"shader T\nnumber _N\ntexture _N\n" + fragment, R"(a.shader:3: "_N" is declared twice)"},
        {"shader T\ntxture _N\n" + fragment, R"(a.shader:2: "txture" is no word of shader files)"},
        {"shader T\ninclude ../x\n" + fragment, R"(a.shader:2: there is no file "../x" to include)"},
        {"shader T\nvertex\nvoid main() {}\n", R"(a.shader:1: pass 0 has no "fragment" block)"},
        {"shader T\ncolour _C\nfragment\nvoid main() {\n    result = _D;\n}\n",
         "a.shader:5: error: `_D' undeclared"},
        {"shader T\ntexture _A\nnumber View\n" + fragment,
         "a.shader:3: error: redeclaration of `View' has incorrect type"},
        {"shader T\n\nfragment\nvoid Main() {}\n", "a.shader:3: error: fragment shader lacks `main'"},
    };
    for (const auto& [text, error] : cases) {
        std::vector<std::string> logged;
        Log::Listener listener([&](const Log::Entry& entry) { logged.push_back(entry.text); });
        Ref<Shader> shader = Shader::FromText(text, "a.shader");
        EXPECT_THAT(logged, testing::ElementsAre(error));
        EXPECT_FALSE(shader->IsSupported());
    }
}

TEST_F(ShaderTest, MistakesInAnIncludeNameTheInclude) {
    std::string logged;
    Log::Listener listener([&](const Log::Entry& entry) { logged += entry.text; });
    Shader::FromText("shader T\nvector _FogDensity\ninclude light.glsl\nfragment\nvoid main() {}\n",
                     "a.shader");
    EXPECT_THAT(logged,
                testing::MatchesRegex("light.glsl:[0-9]+: error: redeclaration of `_FogDensity'(.|\n)*"));
}

TEST_F(ShaderTest, WhatIsDrawnWithABrokenShaderShowsACheckerboard) {
    Log::Listener listener([](const Log::Entry&) {});
    Ref<Material> broken = New<Material>(Shader::FromText("shader T\nfragment\nnonsense\n", "a.shader"));
    Ref<RenderTexture> target = New<RenderTexture>(16, 8);
    Graphics::Blit({}, target, broken);
    EXPECT_EQ(PixelOf(target, 0), Color32(255, 0, 255));
    EXPECT_EQ(PixelOf(target, 15), Color32(0, 0, 0));
}

TEST_F(ShaderTest, ASimplerOneTakesOverWhileWhatItLacksIsNotNeeded) {
    Ref<Material> white = Fill("result = vec4(1.0);", "without _Lamps Zelk/InvertBlit\nnumber _Lamps");
    Ref<RenderTexture> target = New<RenderTexture>(1, 1);
    for (float lamps : {0.f, 0.5f, 0.f}) {
        Graphics::Globals().SetFloat("_Lamps", lamps);
        Graphics::Blit(Texture2D::Black(), target, white);
        EXPECT_EQ(PixelOf(target), lamps > 0 ? Color32(255, 255, 255) : Color32(0, 0, 0));
    }
}

TEST_F(ShaderTest, WithoutTheSimplerOneItShowsTheSame) {
    struct {
        std::string line;
        std::string error;
    } cases[] = {
        {"without _Lamps Zelk/InvertBilt", R"(test.shader:2: there is no shader "Zelk/InvertBilt")"},
        {"without _Lamp Zelk/InvertBlit", R"(test.shader:2: there is no number "_Lamp")"},
    };
    Graphics::Globals().SetFloat("_Lamps", 0);
    for (const auto& [line, error] : cases) {
        std::vector<std::string> logged;
        Log::Listener listener([&](const Log::Entry& entry) { logged.push_back(entry.text); });
        Ref<Material> white = Fill("result = vec4(1.0);", line + "\nnumber _Lamps");
        Ref<RenderTexture> target = New<RenderTexture>(1, 1);
        for (int i = 0; i < 2; i++) Graphics::Blit(Texture2D::Black(), target, white);
        EXPECT_EQ(PixelOf(target), Color32(255, 255, 255));
        EXPECT_THAT(logged, testing::ElementsAre(error));
    }
}

TEST_F(ShaderTest, UnknownNamesFindNothing) {
    EXPECT_FALSE(Shader::TryFind("No/Such"));
    EXPECT_FALSE(Shader::TryFind(""));
    EXPECT_FALSE(Shader::TryFind("../shaders/Zelk/Toy"));
    EXPECT_EQ(Shader::TryFind("Zelk/Toy"), Shader::TryFind("Zelk/Toy"));
}

}  // namespace
}  // namespace Engine
