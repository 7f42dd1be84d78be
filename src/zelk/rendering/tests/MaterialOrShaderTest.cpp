#include "zelk/rendering/materials/MaterialOrShader.h"

#include "engine/base/Data.h"
#include "zelk/rendering/materials/ShaderPropertyValue.h"
#include "zelk/rendering/tests/CaptureFixture.h"

namespace Zelk {
namespace {

using MaterialOrShaderTest = CaptureFixture;

TEST_F(MaterialOrShaderTest, AllShareOneMaterialUntilOneHasValuesOfItsOwn) {
    MaterialOrShader a("Zelk/Util/CopyRGBLod"), b(Shader::TryFind("Zelk/Util/CopyRGBLod"));
    Ref<Material> shared = a.GetMaterial();
    EXPECT_EQ(b.GetMaterial(), shared);

    MaterialOrShader own("Zelk/Util/CopyRGBLod");
    auto level = std::make_shared<ShaderPropertyFloat>();
    level->value = 2;
    own.properties = {{"_Lod", level}};
    Ref<Material> copy = own.GetMaterial();
    EXPECT_NE(copy, shared);
    EXPECT_EQ(copy->GetFloat("_Lod"), 2);
    EXPECT_EQ(shared->GetFloat("_Lod"), 1);
    EXPECT_EQ(own.GetMaterial(), copy);

    level->value = 3;
    EXPECT_EQ(own.GetMaterial()->GetFloat("_Lod"), 2);
    own.Refresh();
    EXPECT_EQ(own.GetMaterial()->GetFloat("_Lod"), 3);

    DestroyNow(shared);
    EXPECT_TRUE(a.GetMaterial());
}

TEST_F(MaterialOrShaderTest, MembersSayWhichShadersTheyAreFor) {
    int count = 0;
    for (const TypeInfo* type : TypeInfo::All())
        for (const Member& member : type->Members())
            if (auto* mark = member.TryGetMark<MaterialOrShaderSearchPatternAttribute>()) {
                count++;
                EXPECT_FALSE(mark->Fits("Zelk/Blit")) << type->Name() << "." << member.Name();
            }
    EXPECT_GE(count, 7);
    EXPECT_TRUE(MaterialOrShaderSearchPatternAttribute{"Outline.*Blit"}.Fits("Zelk/Outline/Blit"));
    EXPECT_FALSE(MaterialOrShaderSearchPatternAttribute{"outline"}.Fits("Zelk/Outline/Blit"));
    EXPECT_TRUE((MaterialOrShaderSearchPatternAttribute{"outline", "i"}.Fits("Zelk/Outline/Blit")));
}

TEST_F(MaterialOrShaderTest, TellsWhatItStandsFor) {
    Ref<Material> material = Paint(Color::White());
    material->SetName("Wallpaper");
    struct {
        MaterialOrShader reference;
        bool isEmpty;
        std::string name;
        bool hasMaterial;
    } cases[] = {{{}, true, "", false},
                 {"Zelk/No/Such", false, "Zelk/No/Such", false},
                 {"Zelk/InvertBlit", false, "Zelk/InvertBlit", true},
                 {material, false, "Wallpaper", true}};
    for (auto& [reference, isEmpty, name, hasMaterial] : cases) {
        EXPECT_EQ(reference.IsEmpty(), isEmpty) << name;
        EXPECT_EQ(reference.DisplayName(), name);
        EXPECT_EQ(bool(reference.GetMaterial()), hasMaterial) << name;
    }
    EXPECT_EQ(cases[3].reference.GetMaterial(), material);
    cases[3].reference.Dispose();
    EXPECT_TRUE(material);
}

TEST_F(MaterialOrShaderTest, IsWrittenInSceneFiles) {
    MaterialOrShader reference;
    ReadContext context;
    ReadMembers(MaterialOrShader::type, &reference,
                ReadYaml(R"(
shaderName: Zelk/UI/ScreenCopy
properties:
  - {key: _Lod, value: {ShaderPropertyFloat: {value: 2}}}
)",
                         "test.yaml"),
                context);
    EXPECT_EQ(reference.GetMaterial()->GetFloat("_Lod"), 2);
}

}  // namespace
}  // namespace Zelk
