/*
 * Checks the helpers that write vertices and indices into a MeshBuffer: a builder that works
 * vertex by vertex, a copier of finished meshes, a cutter of triangles and a builder of lines. No
 * scene or frame is needed; each test fills a buffer and compares numbers. Several start with
 * vertices already in the buffer, because new indices must then be shifted by their count.
 */
#include <gmock/gmock.h>

#include "engine/graphics/Mesh.h"
#include "engine/ui/Canvas.h"
#include "zelk/ui/images/DynamicLineBuilder.h"
#include "zelk/ui/images/SliceAndDiceTriangles.h"
#include "zelk/ui/images/UIMeshVerticesGetter.h"

namespace Zelk {
namespace {

using testing::ElementsAre;

// The quad takes vertices 0 to 3, so the builder's own are 4 and 5. Colours are clamped and
// rounded to bytes: 0.25 gives 64, 0.5 gives 128, 2 gives 255 and -1 gives 0. The second vertex
// sets neither z, alpha nor texture coordinates and so keeps 3, 64 and (4, 5).
TEST(UIMeshBuilder, AVertexIsLikeTheOneBeforeButForWhatWasSet) {
    MeshBuffer mesh;
    mesh.AddQuad({}, {0, 0, 1, 1}, {0, 0, 1, 1});
    UIMeshBuilder builder(mesh);
    builder.Begin();
    builder.Vertex(1, 2, 3);
    builder.Color(0, 0, 0, 0.25f);
    builder.Texcoord0(4, 5);
    builder.Next();
    builder.Vertex(Vector2{6, 7});
    builder.Color(0.5f, 2, -1);
    builder.Next();
    // Counted from the first vertex after Begin, here 4, so 0, 2, 1 is stored as 4, 6, 5.
    builder.AddTriangle(0, 2, 1);
    ASSERT_EQ(mesh.VertexCount(), 6);
    EXPECT_EQ(mesh.Vertices()[4].color, (Color32{0, 0, 0, 64}));
    const UiVertex& second = mesh.Vertices()[5];
    EXPECT_EQ(second.position, (Vector3{6, 7, 3}));
    EXPECT_EQ(second.color, (Color32{128, 255, 0, 64}));
    EXPECT_EQ(second.uv0, (Vector4{4, 5, 0, 0}));
    EXPECT_THAT(std::vector(mesh.Indices().end() - 3, mesh.Indices().end()), ElementsAre(4, 6, 5));
}

TEST(UIMeshVerticesGetter, BringsWhatTheCanvasAsksFor) {
    UiVertex vertex;
    vertex.uv1 = {1, 2, 3, 4};
    vertex.uv2 = {5, 6, 7, 8};
    vertex.normal = {0, 1, 0};
    MeshBuffer original;
    original.AddQuad(vertex, {0, 0, 2, 2}, {0, 0, 1, 1});
    Mesh& mesh = *New<Mesh>();
    original.WriteTo(mesh);
    // One round asks for neither uv1 nor the normal, the other for both, which is why a single
    // flag can decide the two expectations below. A round with just one of them would need two
    // flags.
    for (int channels : {int(Canvas::Uv2 | Canvas::Uv3), int(Canvas::Uv1 | Canvas::Normal)}) {
        UIMeshVerticesGetter getter(channels);
        getter.Fetch(mesh);
        MeshBuffer copy;
        // One vertex ahead of the copy moves all its indices up by one, and puts the quad's third
        // corner at 3.
        copy.AddVertex({});
        getter.Store(copy);
        ASSERT_EQ(copy.VertexCount(), 5);
        EXPECT_THAT(copy.Indices(), ElementsAre(1, 2, 3, 1, 3, 4));
        const UiVertex& third = copy.Vertices()[3];
        bool isAsked = channels & Canvas::Uv1;
        EXPECT_EQ(third.position, (Vector3{2, 2, 0}));
        EXPECT_EQ(third.uv0, (Vector4{1, 1, 0, 0}));
        EXPECT_EQ(third.uv1, isAsked ? (Vector4{1, 2, 0, 0}) : Vector4());
        EXPECT_EQ(third.normal, isAsked ? (Vector3{0, 1, 0}) : (Vector3{0, 0, -1}));
        EXPECT_EQ(third.uv2, Vector4());
    }
}

TEST(SliceAndDiceTriangles, CutsUntilThePiecesAreSmall) {
    MeshBuffer quad, pieces;
    quad.AddQuad({}, {0, 0, 100, 100}, {0, 0, 1, 1});
    std::vector<UiVertex> triangles;
    quad.GetTriangles(triangles);
    // Growing from 6 to 9 adds three default vertices, all in one place. The slicer drops such a
    // triangle, so 6 vertices come out below.
    triangles.resize(9);  // The third one has no area.
    SliceAndDiceTriangles slicer;
    slicer.Generate(pieces, triangles, 200);
    EXPECT_EQ(pieces.VertexCount(), 6);
    // Larger by a factor from 1.25 to 4, with a circle in them that touches the legs of the right angle.
    std::span<const UiVertex> corners(pieces.Vertices().data(), 3);
    float shortest = 1000;
    for (int i = 0; i < 3; i++)
        shortest = std::min(
            shortest, Distance(corners[std::size_t(i)].position, corners[std::size_t((i + 1) % 3)].position));
    EXPECT_GE(shortest, 125);
    EXPECT_LE(shortest, 400);
    EXPECT_EQ(std::ranges::count_if(corners,
                                    [](const UiVertex& corner) {
                                        // True for a corner whose uv1 is a corner of the unit
                                        // square. Only the right angle lies there, as the circle
                                        // touches both its legs.
                                        return std::abs(std::abs(corner.uv1.x - 0.5f) - 0.5f) < 1e-4f &&
                                               std::abs(std::abs(corner.uv1.y - 0.5f) - 0.5f) < 1e-4f;
                                    }),
              1);

    pieces.Clear();
    slicer.Generate(pieces, triangles, 30);
    EXPECT_GT(pieces.VertexCount(), 3 * 8);
    pieces.Clear();
    triangles.resize(6);
    // This limit is out of reach, so what ends the cutting is a bound on the number of pieces:
    // 2049 triangles.
    slicer.Generate(pieces, triangles, 0.01f);
    EXPECT_EQ(pieces.VertexCount(), 3 * 2049);
}

TEST(DynamicLineBuilder, HasTwoVerticesAtEachPlaceAndNoGaps) {
    MeshBuffer mesh;
    DynamicLineBuilder line(mesh);
    // A single point makes no line, and End must leave the mesh empty.
    line.Begin();
    line.Vertex(5, 5);
    line.End();
    EXPECT_EQ(mesh.VertexCount(), 0);

    line.Begin();
    line.Width(2);
    for (Vector2 point : {Vector2{0, 0}, {10, 0}, {10, 10}}) line.Vertex(point);
    line.End();
    std::vector<Vector2> places;
    // Vertices come in pairs at the same position, so the positions alone give the line no width.
    for (int i = 0; i < mesh.VertexCount(); i += 2) {
        EXPECT_EQ(mesh.Vertices()[std::size_t(i)].position, mesh.Vertices()[std::size_t(i + 1)].position);
        places.push_back(mesh.Vertices()[std::size_t(i)].position.Xy());
    }
    // Start and bend are repeated, and the line goes on past its end by its width, from 10 to 12.
    // Seven places have six stretches between them, with two triangles and so six indices each.
    EXPECT_THAT(places, ElementsAre(Vector2{0, 0}, Vector2{0, 0}, Vector2{0, 0}, Vector2{10, 0},
                                    Vector2{10, 0}, Vector2{10, 10}, Vector2{10, 12}));
    // The bend is longer, by its angle.
    EXPECT_EQ(mesh.Vertices()[6].uv1, (Vector4{1, 1, 0, 2}));
    EXPECT_EQ(mesh.Indices().size(), 6u * 6);
}

}  // namespace
}  // namespace Zelk
