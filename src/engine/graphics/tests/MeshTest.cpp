#include "engine/graphics/Mesh.h"

#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/graphics/ToyVertex.h"
#include "engine/graphics/tests/GraphicsTest.h"

namespace Engine {
namespace {

class MeshTest : public GraphicsTest {
protected:
    static constexpr Vector3 corners[] = {{-1, -1, 0}, {-1, 1, 0}, {1, 1, 0}, {1, -1, 0}};
    static constexpr int square[] = {0, 1, 2, 0, 2, 3};

    static Ref<Mesh> Square() {
        Ref<Mesh> mesh = New<Mesh>("Square");
        mesh->Set(VertexAttribute::Position, corners);
        mesh->SetTriangles(square);
        return mesh;
    }
    /// Fills a target with the mesh and tells what the shader got.
    static Color Show(const Ref<Mesh>& mesh, const std::string& attribute) {
        Ref<Material> material = New<Material>(Shader::FromText(R"(shader T
vertex
out vec4 value;
void main() { value = )" + attribute + R"(; gl_Position = vec4(Position, 1.0); }
fragment
in vec4 value;
out vec4 result;
void main() { result = value; }
)",
                                                                "mesh.shader"));
        Ref<RenderTexture> target =
            New<RenderTexture>(RenderTextureDescription{1, 1, 0, RenderFormat::ArgbFloat});
        CommandBuffer commands;
        commands.SetRenderTarget(target);
        commands.DrawMesh(mesh, {}, material);
        Graphics::Execute(commands);
        return target->ReadColors()[0];
    }
};

TEST_F(MeshTest, EachFormatReachesTheShaderAsItReadsBack) {
    struct {
        VertexFormat format;
        int dimension;
        std::vector<std::uint8_t> bytes;
        Vector4 expected;
    } cases[] = {
        {VertexFormat::Float32, 1, {0, 0, 0x20, 0x40}, {2.5f, 0, 0, 1}},
        {VertexFormat::Float16, 2, {0, 0x41, 0, 0xc0}, {2.5f, -2, 0, 1}},
        {VertexFormat::UNorm8, 4, {255, 0, 51, 102}, {1, 0, .2f, .4f}},
        {VertexFormat::SNorm8, 4, {127, 129, 0, 128}, {1, -1, 0, -1}},
        {VertexFormat::UInt8, 4, {255, 0, 51, 102}, {255, 0, 51, 102}},
        {VertexFormat::SInt8, 4, {255, 127, 1, 128}, {-1, 127, 1, -128}},
        {VertexFormat::UNorm16, 2, {255, 255, 0, 0}, {1, 0, 0, 1}},
        {VertexFormat::SNorm16, 2, {255, 127, 1, 128}, {1, -1, 0, 1}},
        {VertexFormat::UInt16, 2, {0, 1, 2, 0}, {256, 2, 0, 1}},
        {VertexFormat::SInt16, 2, {255, 255, 2, 0}, {-1, 2, 0, 1}},
        {VertexFormat::UInt32, 1, {0, 0, 1, 0}, {65536, 0, 0, 1}},
        {VertexFormat::SInt32, 1, {254, 255, 255, 255}, {-2, 0, 0, 1}},
        // 511, -511 and 0, and 1 in the two bits on top.
        {VertexFormat::SNorm10, 4, {255, 5, 8, 64}, {1, -1, 0, 1}},
    };
    for (const auto& [format, dimension, bytes, expected] : cases) {
        Ref<Mesh> mesh = New<Mesh>();
        VertexElement layout[] = {{VertexAttribute::Position, VertexFormat::Float32, 3, 0},
                                  {VertexAttribute::Uv2, format, dimension, 1}};
        mesh->SetLayout(4, layout);
        mesh->SetVertexData(std::as_bytes(std::span(corners)));
        for (int i = 0; i < 4; i++)
            mesh->SetVertexData(std::as_bytes(std::span(bytes)), 1, i * int(bytes.size()));
        mesh->SetTriangles(square);
        EXPECT_TRUE(SquaredLength(mesh->Get(VertexAttribute::Uv2)[3] - expected) < 1e-6f) << int(format);
        Color shown = Show(mesh, "Uv2");
        EXPECT_TRUE(SquaredLength(shown.ToVector() - expected) < 1e-6f)
            << int(format) << ": " << shown.r << " " << shown.g << " " << shown.b << " " << shown.a;
    }
}

TEST_F(MeshTest, AttributesCanBeAddedChangedAndRemoved) {
    Ref<Mesh> mesh = Square();
    std::vector<Color32> colors(4, {255, 0, 51});
    EXPECT_EQ(Show(mesh, "Colour"), Color::White());
    mesh->Set(VertexAttribute::Color, colors);
    mesh->Set(VertexAttribute::Uv0, std::vector<Vector2>(4, {.5f, .25f}));
    EXPECT_EQ(Color32(Show(mesh, "Colour")), Color32(255, 0, 51));
    EXPECT_EQ(Show(mesh, "Uv0"), (Color{.5f, .25f, 0, 1}));
    mesh->Set(VertexAttribute::Color, std::span<const Color32>());
    EXPECT_EQ(Show(mesh, "Colour"), Color::White());
    EXPECT_EQ(Show(mesh, "Uv0"), (Color{.5f, .25f, 0, 1}));
    EXPECT_THROW(mesh->Set(VertexAttribute::Color, std::span(colors).first(3)), ArgumentError);
    EXPECT_THROW(mesh->SetTriangles(std::vector<int>{0, 1, 4}), ArgumentOutOfRangeError);
}

TEST_F(MeshTest, SubMeshesKeepTheirIndices) {
    Ref<Mesh> mesh = Square();
    mesh->SetTriangles(std::vector<int>{3, 2, 1}, 2);
    mesh->SetTriangles(std::vector<int>{1, 2, 3}, 0);
    EXPECT_EQ(mesh->SubMeshCount(), 3);
    EXPECT_THAT(mesh->Indices(0), testing::ElementsAre(1, 2, 3));
    EXPECT_THAT(mesh->Indices(1), testing::ElementsAre());
    EXPECT_THAT(mesh->Indices(2), testing::ElementsAre(3, 2, 1));
    // More vertices than 16 bits can count.
    mesh->Set(VertexAttribute::Position, std::vector<Vector3>(70000));
    mesh->SetTriangles(std::vector<int>{1, 2, 69999}, 1);
    EXPECT_EQ(mesh->GetIndexFormat(), IndexFormat::UInt32);
    EXPECT_THAT(mesh->Indices(1), testing::ElementsAre(1, 2, 69999));
    EXPECT_THAT(mesh->Indices(2), testing::ElementsAre(3, 2, 1));
}

TEST_F(MeshTest, NormalsTangentsAndBoundsAreWorkedOut) {
    Ref<Mesh> mesh = Square();
    mesh->Set(VertexAttribute::Uv0, std::vector<Vector2>{{0, 0}, {0, 1}, {1, 1}, {1, 0}});
    mesh->RecalculateNormals();
    mesh->RecalculateTangents();
    EXPECT_EQ(mesh->Get(VertexAttribute::Normal)[2].Xyz(), (Vector3{0, 0, -1}));
    EXPECT_EQ(mesh->Get(VertexAttribute::Tangent)[2].Xyz(), (Vector3{1, 0, 0}));
    // The third axis, along which v grows, is the cross product of the two times the fourth number.
    Vector4 tangent = mesh->Get(VertexAttribute::Tangent)[2];
    EXPECT_EQ(Cross({0, 0, -1}, tangent.Xyz()) * tangent.w, (Vector3{0, 1, 0}));
    EXPECT_EQ(mesh->GetBounds(), (Bounds{{0, 0, 0}, {1, 1, 0}}));
}

TEST_F(MeshTest, AMeshWithIndicesThatLeadNowhereIsNotDrawn) {
    std::vector<std::string> logged;
    Log::Listener listener([&](const Log::Entry& entry) { logged.push_back(entry.text); });
    Ref<Mesh> mesh = Square();
    std::uint16_t wrong[] = {0, 1, 60000};
    mesh->SetIndexData(std::as_bytes(std::span(wrong)));
    EXPECT_EQ(Show(mesh, "Colour"), Color::Clear());
    EXPECT_EQ(Show(mesh, "Colour"), Color::Clear());
    mesh->SetTriangles(square);
    EXPECT_EQ(Show(mesh, "Colour"), Color::White());
    mesh->SetSubMesh(0, {0, 600});
    EXPECT_EQ(Show(mesh, "Colour"), Color::Clear());
    std::string error = "The mesh \"Square\" is not drawn: it has indices that lead nowhere.";
    EXPECT_THAT(logged, testing::ElementsAre(error, error));
}

TEST_F(MeshTest, ToyVerticesAreUnderstood) {
    ToyVertex vertices[4];
    for (int i = 0; i < 4; i++)
        vertices[i] = {corners[i], ToyVertex::Pack({0, -1, 0}), {51, 102, 153, 204}, 255, 0, 51, 0};
    Ref<Mesh> mesh = New<Mesh>();
    mesh->SetLayout(4, ToyVertex::layout);
    mesh->SetVertexData(std::as_bytes(std::span(vertices)));
    mesh->SetTriangles(square);
    EXPECT_EQ(Show(mesh, "vec4(Normal, 1.0)"), (Color{0, -1, 0, 1}));
    EXPECT_EQ(Color32(Show(mesh, "Colour")), Color32(51, 102, 153, 204));
    EXPECT_EQ(Color32(Show(mesh, "Surface")), Color32(255, 0, 51, 0));
}

}  // namespace
}  // namespace Engine
