/*
 * Reads small glTF models through ModelFile::Read and checks the nodes, vertices, bounds and error
 * messages that come out. The tests start from one text, the tower, and Changed swaps single
 * places in it, often several times in a row. ReadTower supplies the matching buffer when the
 * reader asks for "tower.bin". Expected positions have x negated against the numbers in the text,
 * because the reader mirrors right-handed models.
 */
#include "engine/models/ModelFile.h"

#include <gmock/gmock.h>

#include <cstring>

#include "engine/base/Errors.h"
#include "engine/graphics/Image.h"

namespace Engine {
namespace {

// A small tower as another program writes it: one triangle that faces the viewer (+z, right-handed), and a
// point on top. Its buffer holds three positions, three normals and three indices.
constexpr std::string_view tower = R"({
    "asset": {"version": "2.0"},
    "scene": 0,
    "scenes": [{"nodes": [0]}],
    "nodes": [
        {"name": "Tower", "translation": [1, 2, 3], "mesh": 0, "children": [1]},
        {"name": "Top", "translation": [5, 4, 0], "rotation": [0, 0.7071068, 0, 0.7071068]},
        {"mesh": 1}],
    "materials": [{"name": "wall", "pbrMetallicRoughness": {"baseColorFactor": [1, 0, 0, 1], "roughnessFactor": 0.2}}],
    "meshes": [
        {"primitives": [{"attributes": {"POSITION": 0, "NORMAL": 1}, "indices": 2, "material": 0}]},
        {"primitives": [{"attributes": {"POSITION": 0, "NORMAL": 1}}]}],
    "accessors": [
        {"bufferView": 0, "componentType": 5126, "count": 3, "type": "VEC3"},
        {"bufferView": 0, "byteOffset": 36, "componentType": 5126, "count": 3, "type": "VEC3"},
        {"bufferView": 1, "componentType": 5123, "count": 3, "type": "SCALAR"}],
    "bufferViews": [{"buffer": 0, "byteLength": 72}, {"buffer": 0, "byteOffset": 72, "byteLength": 6}],
    "buffers": [{"uri": "tower.bin", "byteLength": 78}]})";

// Laid out as the accessors expect: positions in bytes 0 to 35, normals from 36 to 71, indices
// from 72 to 77. The corners are (0, 0, 0), (2, 0, 0) and (0, 3, 0).
std::string TowerBuffer() {
    float numbers[18] = {0, 0, 0, 2, 0, 0, 0, 3, 0, 0, 0, 1, 0, 0, 1, 0, 0, 1};
    std::uint16_t indices[3] = {0, 1, 2};
    std::string buffer(78, ' ');
    std::memcpy(buffer.data(), numbers, 72);
    std::memcpy(buffer.data() + 72, indices, 6);
    return buffer;
}

/// A text, at first the tower's, changed in one place.
std::string Changed(std::string_view from, std::string_view to, std::string text = std::string(tower)) {
    // Finds the first occurrence only, so the text to replace must be long enough to hit the right
    // place. When it is not there, replace throws std::out_of_range and the test ends.
    std::size_t at = text.find(from);
    EXPECT_NE(at, std::string::npos) << from;
    return text.replace(at, from.size(), to);
}

ModelFile ReadTower(std::string_view text) {
    return ModelFile::Read(text, "tower.gltf", [](const std::string& name) {
        // Buffers with a data uri are decoded by the reader itself and do not come here.
        EXPECT_EQ(name, "tower.bin");
        return TowerBuffer();
    });
}

TEST(ModelFile, TurnsRightHandedModelsIntoOurSpace) {
    ModelFile model = ReadTower(tower);
    // The text has three nodes, but the scene starts at node 0, whose only child is node 1. Node 2
    // is not reached.
    ASSERT_EQ(model.nodes.size(), 2u);
    const ModelNode& body = model.nodes[0];
    const ModelMesh& mesh = body.near;
    ASSERT_EQ(mesh.triangles.size(), 3u);
    EXPECT_EQ(body.position, (Vector3{-1, 2, 3}));

    Vector3 corners[3];
    for (int i = 0; i < 3; i++) corners[i] = mesh.vertices[mesh.triangles[i]].position;
    EXPECT_EQ(mesh.vertices[1].position, (Vector3{-2, 0, 0}));
    // Mirroring turns triangles inside out. In the old order (0, 0, 0), (-2, 0, 0), (0, 3, 0) the
    // cross product would be (0, 0, -6), against the normal (0, 0, 1), so the reader has to swap
    // corners.
    Vector3 outward = Cross(corners[1] - corners[0], corners[2] - corners[0]);
    EXPECT_GT(Dot(outward, ToyVertex::Unpack(mesh.vertices[0].normal)), 0);
    EXPECT_EQ(body.bounds.Min(), (Vector3{-2, 0, 0}));
    // A node's bounds leave out its pose, the model's include it: the highest corner (0, 3, 0)
    // plus the position (-1, 2, 3) gives (-1, 5, 3).
    EXPECT_EQ(model.bounds.Max(), (Vector3{-1, 5, 3}));

    // A quarter turn to the left there is one to the right here; the parent's pose counts.
    const ModelNode* top = model.TryFind("Top");
    ASSERT_TRUE(top);
    EXPECT_TRUE(top->near.IsEmpty());
    Matrix4x4 place = model.GetPlace(*top);
    // The parent's (-1, 2, 3) plus the mirrored (-5, 4, 0).
    EXPECT_TRUE(AreClose(place.Position(), Vector3{-6, 6, 3}));
    EXPECT_TRUE(AreClose(place.Direction(Vector3::Forward()), Vector3{-1, 0, 0}));
    EXPECT_EQ(model.TryFind("Cellar"), nullptr);
}

TEST(ModelFile, ReadsAMatrixLikeItsParts) {
    ModelFile parts = ReadTower(tower);
    // glTF writes matrices column by column, so the last four numbers hold the translation. The
    // first three columns are the same quarter turn about y as the quaternion.
    ModelFile matrix =
        ReadTower(Changed(R"("translation": [5, 4, 0], "rotation": [0, 0.7071068, 0, 0.7071068])",
                          R"("matrix": [0, 0, -1, 0, 0, 1, 0, 0, 1, 0, 0, 0, 5, 4, 0, 1])"));
    EXPECT_TRUE(AreClose(parts.nodes[1].position, matrix.nodes[1].position));
    EXPECT_LT(Angle(parts.nodes[1].rotation, matrix.nodes[1].rotation), 0.1f);
}

TEST(ModelFile, FoldsMaterialsIntoTheVertices) {
    struct Case {
        const char* material;
        Color32 color;
        int window, glow, gloss;
    };
    // Gloss is the opposite of roughness: (1 - 0.2) * 255 = 204. Names beginning with "window", in
    // small or capital letters, give a full window and full gloss. A glowing material takes the
    // emissive colour at full brightness instead of its red. An emission of 0.5 gives a glow of
    // 64, and 0.5 * 9 = 4.5 is held at 255.
    const Case cases[] = {
        {R"("name": "wall")", {255, 0, 0}, 0, 0, 204},
        {R"("name": "window.001")", {255, 0, 0}, 255, 0, 255},
        {R"("name": "Window glass")", {255, 0, 0}, 255, 0, 255},
        {R"("name": "lamp", "emissiveFactor": [0, 0.5, 0])", {0, 255, 0}, 0, 64, 204},
        {R"("emissiveFactor": [0, 0.5, 0], "extensions": {"KHR_materials_emissive_strength": {"emissiveStrength": 9}})",
         {0, 255, 0},
         0,
         255,
         204},
    };
    for (const Case& expected : cases) {
        SCOPED_TRACE(expected.material);
        ToyVertex vertex =
            ReadTower(Changed(R"("name": "wall")", expected.material)).nodes[0].near.vertices[0];
        EXPECT_EQ(vertex.color, expected.color);
        EXPECT_EQ(vertex.window, expected.window);
        EXPECT_EQ(vertex.glow, expected.glow);
        EXPECT_EQ(vertex.gloss, expected.gloss);
    }
}

TEST(ModelFile, TakesTheColoursOfAPictureToTheCorners) {
    // The corners lie at (0, 0), (2, 0) and (0, 3) of the picture, which repeats.
    std::string text = Changed(R"("baseColorFactor": [1, 0, 0, 1])",
                               R"("baseColorFactor": [1, 1, 0, 1], "baseColorTexture": {"index": 0})");
    // Accessor 0 holds the positions. Used as texture coordinates too, their x and y give the
    // places named above.
    text = Changed(R"("NORMAL": 1}, "indices")", R"("NORMAL": 1, "TEXCOORD_0": 0}, "indices")", text);
    text = Changed(R"("materials")",
                   R"("textures": [{"source": 0}], "images": [{"uri": "paint.png"}], "materials")", text);
    Image picture(2, 2);
    picture.SetPixel(0, 1, {255, 0, 0});
    picture.SetPixel(1, 1, {0, 255, 0});
    picture.SetPixel(0, 0, {255, 255, 255});
    std::vector<std::byte> png = picture.EncodePng();
    // The length allows the same model to be read with a picture that is cut off.
    auto read = [&](std::size_t length) {
        return ModelFile::Read(text, "tower.gltf", [&](const std::string& name) {
            return name == "paint.png" ? std::string(reinterpret_cast<const char*>(png.data()), length)
                                       : TowerBuffer();
        });
    };
    ModelFile model = read(png.size());
    const std::vector<ToyVertex>& corners = model.nodes[0].near.vertices;
    // glTF counts a picture's rows from the top, and the first corner gets the red of row 1, so
    // row 0 of an Image is the lowest.
    EXPECT_EQ(corners[0].color, Color32(255, 0, 0));
    // Exactly at (2, 0) the repeating picture starts again with its red left column. Expected is
    // the green of the right one, on the side where the triangle lies.
    EXPECT_EQ(corners[1].color, Color32(0, 255, 0));
    // The white pixel times the factor (1, 1, 0).
    EXPECT_EQ(corners[2].color, Color32(255, 255, 0));
    EXPECT_THROW(read(png.size() / 2), FormatError);
}

TEST(ModelFile, ReadsTheFarLevelAndMeshesWithoutNormals) {
    ModelFile model = ReadTower(Changed(
        R"("mesh": 0, "children")", R"("mesh": 0, "extensions": {"MSFT_lod": {"ids": [2]}}, "children")"));
    // Node 2 becomes the far mesh of node 0 and not a node of its own.
    ASSERT_EQ(model.nodes.size(), 2u);
    // Mesh 1 has no indices, so its three corners form the triangle in the order they are stored.
    EXPECT_EQ(model.nodes[0].far.triangles.size(), 3u);

    ModelFile flat = ReadTower(Changed(R"(, "NORMAL": 1}, "indices")", R"(}, "indices")"));
    // With no normals in the file, the normal has to come from the triangle itself, which faces
    // +z.
    EXPECT_TRUE(AreClose(ToyVertex::Unpack(flat.nodes[0].near.vertices[0].normal), Vector3::Forward()));
}

TEST(ModelFile, SkinnedMeshesStandWhereTheirBonesHoldThem) {
    // The point on top is the only bone. It was bound where it stands; the mesh has a pose that must not
    // count.
    std::string text = Changed(R"("mesh": 0, "children")", R"("mesh": 0, "skin": 0, "children")");
    text = Changed(R"("materials")", R"("skins": [{"joints": [1], "inverseBindMatrices": 3}], "materials")",
                   text);
    text = Changed(R"("NORMAL": 1}, "indices")", R"("NORMAL": 1, "JOINTS_0": 4, "WEIGHTS_0": 5}, "indices")",
                   text);
    // The three lists share one view: a matrix of 16 * 4 = 64 bytes, then three corners with 4
    // joints of one byte, then as many weights. 64 + 12 + 12 = 88 is the byteLength given below.
    text = Changed(R"("type": "SCALAR"}])", R"("type": "SCALAR"},
        {"bufferView": 2, "componentType": 5126, "count": 1, "type": "MAT4"},
        {"bufferView": 2, "byteOffset": 64, "componentType": 5121, "count": 3, "type": "VEC4"},
        {"bufferView": 2, "byteOffset": 76, "componentType": 5121, "normalized": true, "count": 3, "type": "VEC4"}])",
                   text);
    text = Changed(R"("byteLength": 6}])", R"("byteLength": 6}, {"buffer": 1, "byteLength": 88}])", text);
    // The bone's binding, then joints and weights of the three corners.
    std::string skin =
        "AAAAAAAAAAAAAIA/AAAAAAAAAAAAAIA/AAAAAAAAAAAAAIC/AAAAAAAAAAAAAAAAAABAQAAAwMAAAMDAAACAPw"
        "AAAAAAAAAAAAAAAP8AAAD/AAAA/wAAAA==";
    text = Changed(R"("byteLength": 78}])", R"("byteLength": 78}, {"uri": "data:;base64,)" + skin + R"("}])",
                   text);
    auto cornerOf = [](const ModelFile& model) {
        return model.GetPlace(model.nodes[0]).Point(model.nodes[0].near.vertices[1].position);
    };
    ModelFile model = ReadTower(text);
    // If the pose of the mesh's node counted, its (-1, 2, 3) would move this corner to (-3, 2, 3).
    EXPECT_TRUE(AreClose(cornerOf(model), Vector3{-2, 0, 0}));
    EXPECT_TRUE(AreClose(ToyVertex::Unpack(model.nodes[0].near.vertices[1].normal), Vector3::Forward()));
    EXPECT_TRUE(AreClose(model.bounds.Max(), Vector3{0, 3, 0}));
    // The bone has risen by one and turned round since.
    model = ReadTower(Changed("[5, 4, 0], \"rotation\": [0, 0.7071068, 0, 0.7071068]",
                              "[5, 5, 0], \"rotation\": [0, -0.7071068, 0, 0.7071068]", text));
    // In the file's space the bone was bound at (6, 6, 3), so the corner (2, 0, 0) lies (-4, -6,
    // -3) away from it. Half a turn about y makes that (4, -6, 3). From the bone's new place (6,
    // 7, 3) this leads to (10, 1, 6), and then x is mirrored.
    EXPECT_TRUE(AreClose(cornerOf(model), Vector3{-10, 1, 6}));

    // Node 2 is in the file but not in the scene, so it cannot serve as a bone.
    EXPECT_THROW(ReadTower(Changed(R"("joints": [1])", R"("joints": [2])", text)), FormatError);
}

TEST(ModelFile, TellsWhatItLeavesOut) {
    // Mode 1 of a glTF primitive stands for lines.
    std::string text = Changed(R"("indices": 2)", R"("mode": 1)");
    text = Changed(R"("name": "wall")", R"("name": "Pane", "alphaMode": "BLEND")", text);
    // The blended material is not reported yet: the only primitive that uses it has been left out
    // as lines.
    EXPECT_THAT(ReadTower(text).leftOut, testing::ElementsAre("lines"));
    text = Changed(R"({"attributes": {"POSITION": 0, "NORMAL": 1}}]})",
                   R"({"attributes": {"POSITION": 0}, "material": 0}]})", text);
    // Now mesh 1 uses the material, and node 2 brings it into the scene.
    text = Changed(R"([{"nodes": [0]}])", R"([{"nodes": [0, 2]}])", text);
    EXPECT_THAT(ReadTower(text).leftOut, testing::ElementsAre("lines", "transparency of \"Pane\""));
}

TEST(ModelFile, RefusesDamageWithAReason) {
    struct Case {
        const char* from;
        const char* to;
        const char* reason;
    };
    // Several cases slip past one check to reach a later one. The count 900000000 and the offset
    // 2147483640 are below the limit for a length, so the bounds of the buffer must catch them.
    // With "indices" at 0 the float positions are read as whole numbers, and the bits of 2.0 name
    // a corner far beyond the third. The children [1, 1] reach one node twice, and [0] makes a
    // node its own child.
    const Case cases[] = {
        {R"("indices": 2)", R"("indices": 7)", "no item 7 in \"accessors\""},
        {R"("indices": 2)", R"("indices": -1)", "no item -1"},
        {R"("indices": 2)", R"("indices": 0)", "a triangle has a corner past the last one"},
        {R"("componentType": 5126, "count": 3)", R"("componentType": 5126, "count": 900000000)",
         "past the end"},
        {R"("componentType": 5126, "count": 3)", R"("componentType": 5126, "count": -3)",
         "length is impossible"},
        {R"("byteLength": 72)", R"("byteStride": 1)", "overlaps itself"},
        {R"("byteOffset": 36)", R"("byteOffset": 2147483640)", "past the end"},
        {R"("children": [1])", R"("children": [1, 1])", "no tree"},
        {R"("children": [1])", R"("children": [0])", "no tree"},
        {R"("translation": [1, 2, 3])", R"("translation": [1, 2])", "wrong length"},
        {R"("translation": [1, 2, 3])", R"("translation": [1e30, 2, 3])", "out of range"},
        {R"("type": "VEC3")", R"("type": "VEC9")", "unknown type"},
        {R"("version": "2.0"})", R"("version": "2.0"}, "extensionsRequired": ["KHR_draco_mesh_compression"])",
         "KHR_draco_mesh_compression"},
        {R"({"buffer": 0, "byteLength": 72})", R"({"buffer": 4, "byteLength": 72})", "a buffer is missing"},
        {R"("nodes": [0]})", R"("nodes": 0})", "nothing in it"},
    };
    for (const Case& damage : cases) {
        SCOPED_TRACE(damage.to);
        try {
            ReadTower(Changed(damage.from, damage.to));
            ADD_FAILURE() << "was read";
        } catch (const FormatError& error) {
            EXPECT_THAT(error.what(), testing::StartsWith("tower.gltf"));
            EXPECT_THAT(error.what(), testing::HasSubstr(damage.reason));
        }
    }
    // The literal ends at its first zero byte, so five bytes arrive, fewer than the header of
    // twelve.
    EXPECT_THROW(ModelFile::Read("glTF\2\0\0\0", "cut.glb"), FormatError);
    // No function to open files is passed here, and the tower needs "tower.bin".
    EXPECT_THROW(ModelFile::Read(tower, "alone.gltf"), FormatError);
}

TEST(ModelFile, ReadsIndicesOfAnyTypeWithinTheirBuffer) {
    for (const char* type : {"5120", "5121", "5122", "5123"}) {
        // The one-byte types see the first three bytes of the indices, 0, 0 and 1. These are still
        // valid corners, and the triangle is kept although two of them are the same.
        EXPECT_EQ(ReadTower(Changed("5123", type)).nodes[0].near.triangles.size(), 3u) << type;
    }
}

TEST(ModelFile, DoesNotGrowBeyondWhatModelsNeed) {
    // One megabyte of numbers, used by a hundred nodes.
    std::string roots = "[0";
    std::string nodes;
    // Nodes 0 to 2 are in the text already, so the added ones are numbered from 3.
    for (int i = 3; i < 100; i++) {
        roots += "," + std::to_string(i);
        nodes += R"(, {"mesh": 0})";
    }
    // 80000 positions of 12 bytes fill the 960000 bytes exactly.
    std::string text = Changed(R"("count": 3)", R"("count": 80000)");
    text = Changed(R"("byteLength": 72)", R"("byteLength": 960000)", text);
    // The list of normals still has three items, too few for the longer list of positions.
    text = Changed(R"(, "NORMAL": 1)", "", text);
    text = Changed("[0]", roots + "]", text);
    text = Changed(R"({"mesh": 1}])", R"({"mesh": 0})" + nodes + "]", text);
    try {
        // The 98 roots share mesh 0, which makes 98 * 80000 = 7840000 vertices out of less than a
        // megabyte. The size therefore has to be judged over all nodes together.
        ModelFile::Read(text, "bomb.gltf", [](const std::string&) { return std::string(960000, '\0'); });
        ADD_FAILURE() << "was read";
    } catch (const FormatError& error) {
        EXPECT_STREQ(error.what(), "bomb.gltf: the model is too big");
    }
}

}  // namespace
}  // namespace Engine
