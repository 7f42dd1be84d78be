#include "engine/graphics/ToyVertex.h"
#include "engine/graphics/tests/GraphicsTest.h"

namespace Engine {
namespace {

/// A square of grey ground, seen from above. The numbers are worked out by hand.
class ToyLightTest : public GraphicsTest {
protected:
    void SetUp() override {
        GraphicsTest::SetUp();
        PropertyBlock& globals = Graphics::Globals();
        globals.SetVector("_LightDirection", {0, 1, 0, 0});
        globals.SetVector("_LightColor", {1.5f, 1.5f, 1.5f, 0});
        globals.SetVector("_SkyLight", {.6f, .6f, .6f, 0});
        globals.SetVector("_FogColor", {1, .5f, 0, 0});
        globals.SetFloat("_EmissionStrength", 1);
        globals.SetVector("_GlassBright", {0, 0, 0, 1});
    }

    static Color32 Show(Vector3 place, std::uint8_t window = 0) {
        ToyVertex vertices[4];
        for (int i = 0; i < 4; i++)
            vertices[i] = {.position = {i % 2 ? 1.f : -1.f, 0, i / 2 ? 1.f : -1.f},
                           .normal = ToyVertex::Pack(Vector3::Up()),
                           .color = {128, 128, 128},
                           .window = window,
                           .gloss = 0};
        Ref<Mesh> mesh = New<Mesh>();
        mesh->SetLayout(4, ToyVertex::layout);
        mesh->SetVertexData(std::as_bytes(std::span(vertices)));
        mesh->SetTriangles(std::vector<int>{0, 2, 1, 1, 2, 3});
        Ref<RenderTexture> target = New<RenderTexture>(1, 1);
        CommandBuffer commands;
        commands.SetRenderTarget(target);
        commands.SetViewProjection(Matrix4x4::LookAt(place + Vector3{0, 10, 0}, place, Vector3::Forward()),
                                   Matrix4x4::Orthographic(-1, 1, -1, 1, 0, 20));
        commands.DrawMesh(mesh, Matrix4x4::Translate(place), New<Material>(Shader::TryFind("Zelk/Toy")));
        Graphics::Execute(commands);
        return PixelOf(target);
    }
};

TEST_F(ToyLightTest, SunAndShadow) {
    EXPECT_NEAR(Show({}).g, 179, 1);
    // Everything is behind something.
    Ref<RenderTexture> shadows = New<RenderTexture>(RenderTextureDescription{4, 4, 16, RenderFormat::Depth});
    CommandBuffer commands;
    commands.SetRenderTarget({}, shadows);
    commands.ClearRenderTarget({.depthValue = 0});
    Graphics::Execute(commands);
    Graphics::Globals().SetTexture("_ShadowMap", shadows);
    Graphics::Globals().SetMatrix("_ShadowMatrix", Matrix4x4::Translate({.5f, .5f, .5f}));
    EXPECT_NEAR(Show({}).g, 101, 1);
}

TEST_F(ToyLightTest, LampsWindowsAndFog) {
    Graphics::Globals().SetVector("_LightColor", {});
    EXPECT_NEAR(Show({}).g, 101, 1);
    Graphics::Globals().SetFloat("_LampStrength", .9f);
    EXPECT_NEAR(Show({}).g, 154, 1);         // White, where no map is set.
    EXPECT_NEAR(Show({0, 9, 0}).g, 101, 1);  // Above the reach of lamps.
    // A dim reflection and a warm room.
    Graphics::Globals().SetVector("_GlassBright", {.5f, .45f, .35f, .5f});
    Color32 room = Show({}, 255);
    EXPECT_GT(room.r, room.g);
    EXPECT_GT(room.g, room.b + 50);
    EXPECT_EQ(Show({500, 0, 0}), Color32(255, 128, 0));
}

}  // namespace
}  // namespace Engine
