/*
 * Turns the bytes of a glTF file into a ModelFile. A Reader first walks the scene's node tree,
 * storing poses and each node's place in the model, then goes over the stored nodes again to read
 * their meshes, hang them on bones and measure them. The second pass depends on the first, because
 * bones are looked up among the places. Materials and pictures end up as plain numbers in the
 * vertices. Whatever is damaged or not supported goes to buffers.Fail, and the lines after such a
 * call rely on it not returning. Lookups by name and places of nodes work on the finished model
 * alone.
 */
#include "engine/models/ModelFile.h"

#include <map>
#include <optional>

#include "engine/base/Errors.h"
#include "engine/models/detail/GltfBuffers.h"

namespace Engine {
namespace {

// More than any model needs; a small file that names the same big list many times ends here.
constexpr std::size_t mostNumbers = std::size_t(1) << 22;
// The largest size, with either sign, that Finite lets through.
constexpr float farthest = 1e6f;
// ReadNode calls itself for each level of the tree, so this also bounds the stack it uses.
constexpr int deepest = 100;

/// Numbers in a file may be anything, even NaN.
float Share(float value) { return value > 0 ? std::min(value, 1.f) : 0; }
// Adding 0.5 before the cut rounds to the nearest step: 0.5 becomes 128, and 1 becomes 255.5, cut
// to 255.
std::uint8_t ToByte(float value) { return std::uint8_t(Share(value) * 255 + 0.5f); }

// What ReadPrimitive needs to paint its vertices. `surface` is the vertex they start as copies of,
// so its window, glow and gloss reach them all.
struct Material {
    Color color = Color::White();
    ToyVertex surface;
    /// Null where the colour is the same everywhere.
    const Image* picture = nullptr;
    /// Which list of places in the picture the corners go by.
    std::string places;
};

/// Pictures repeat beyond their edges; the first row of a place is the top one.
Color PixelAt(const Image& picture, Vector2 place) {
    // Subtracting the floor wraps a place into the picture: with 4 pixels, 1.25 becomes 0.25 and
    // pixel 1, while -0.25 becomes 0.75 and pixel 3. A tiny negative share can round up to exactly
    // 1, which would be one pixel too far; the clamp catches that.
    auto pixel = [](float share, int count) {
        return std::clamp(int((share - std::floor(share)) * float(count)), 0, count - 1);
    };
    // Colours are multiplied in linear light, so the pixel is decoded here and ReadPrimitive
    // encodes the finished product.
    return ToLinear(
        Color(picture.Pixel(pixel(place.x, picture.Width()), pixel(1 - place.y, picture.Height()))));
}

/// glTF is right-handed: x is turned round.
Matrix4x4 Mirrored(Matrix4x4 matrix) {
    // The same as mirroring x before and after the matrix. Entries that lie in the x row or the x
    // column, but not in both, change sign; columns[0].x would change twice and stays. The
    // identity therefore remains the identity, and a shift by (2, 3, 4) becomes (-2, 3, 4).
    for (int i : {1, 2}) matrix.columns[i].x *= -1;
    matrix.columns[0].y *= -1;
    matrix.columns[0].z *= -1;
    matrix.columns[3].x *= -1;
    return matrix;
}

// Good for one file and one call of Read, which moves the model out. The fields carry what the
// steps share: places of nodes, decoded pictures, the current bones and the running count.
class Reader {
public:
    Reader(std::string_view bytes, std::string_view file, const ModelFile::OpenFile& openFile)
        : buffers(bytes, file, openFile) {}

    ModelFile Read() {
        CheckExtensions();
        const Data& json = buffers.Json();
        const Data* scenes = json.TryFind("scenes");
        if (!scenes || scenes->Count() == 0) buffers.Fail("there is no scene");
        // A file need not say which scene it opens with; then the first one is taken.
        const Data* scene = buffers.TryFollow(json, "scene", "scenes");
        if (!scene) scene = &scenes->Items()[0];
        // Sized by the nodes of the whole file, not just those of the scene. The entries start out
        // empty, which ReadNode and ReadBones both test.
        if (const Data* nodes = json.TryFind("nodes")) places.resize(nodes->Count());
        if (const Data* roots = scene->TryFind("nodes"))
            for (const Data& root : roots->Items()) ReadNode(root, -1, Matrix4x4(), 0);
        if (model.nodes.empty()) buffers.Fail("there is nothing in it");
        // Bones stand anywhere in the tree, so all poses are read before the first mesh.
        for (std::size_t i = 0; i < model.nodes.size(); i++) ReadMeshes(numbers[i], model.nodes[i]);
        // Meshes keep the pose they have at rest, and the maker is told that movement was dropped.
        if (const Data* movements = json.TryFind("animations"); movements && movements->Count() > 0)
            model.leftOut.insert("movement");
        // A member is not moved on return by itself; without the move all vertices would be
        // copied.
        return std::move(model);
    }

private:
    void CheckExtensions() {
        // Only required extensions can make a file fail. Optional ones are ignored, apart from the
        // few that are looked up further down.
        const Data* wanted = buffers.Json().TryFind("extensionsRequired");
        if (!wanted) return;
        for (const Data& name : wanted->Items()) {
            const std::string& text = name.AsText();
            // Those that only say how surfaces look are folded into the vertices as far as they go.
            if (text != "KHR_mesh_quantization" && !text.starts_with("KHR_materials_") &&
                !text.starts_with("KHR_texture_"))
                buffers.Fail("needs \"" + text + "\", which is not supported; export it without");
        }
    }

    // Stores a node, then its children, so a parent's index in the model is smaller than theirs.
    // `above` is the parent's place in the model's space.
    void ReadNode(const Data& index, int parent, const Matrix4x4& above, int depth) {
        const Data& data = buffers.Follow(index, "nodes");
        std::size_t number = std::size_t(index.AsInteger());
        // A place that is already filled means the node was reached before, through a second
        // parent or a circle. Without this test a circle would run until the depth limit, and a
        // shared node would be stored twice.
        if (places[number] || depth > deepest) buffers.Fail("the nodes are no tree");

        ModelNode node;
        node.parent = parent;
        if (const Data* name = data.TryFind("name")) node.name = name->AsText();
        ReadPose(data, node);
        Matrix4x4 place = above * Matrix4x4::Compose(node.position, node.rotation, node.scale);
        places[number] = place;

        // Children are given the index, not a reference: storing them may move the vector's
        // contents.
        int self = int(model.nodes.size());
        model.nodes.push_back(std::move(node));
        // Kept in step with model.nodes, so that the second pass finds a stored node's entry in
        // the file again.
        numbers.push_back(number);
        if (const Data* children = data.TryFind("children"))
            for (const Data& child : children->Items()) ReadNode(child, self, place, depth + 1);
    }

    // `number` counts in the file, `node` belongs to the model. ReadBones has to come first, since
    // both meshes hang on the bones it leaves behind, and Measure last, since it needs the
    // finished corners.
    void ReadMeshes(std::size_t number, ModelNode& node) {
        const Data& data = buffers.Json().Get("nodes").Items()[number];
        const Matrix4x4& place = *places[number];
        ReadBones(data, place);
        if (const Data* mesh = buffers.TryFollow(data, "mesh", "meshes")) ReadMesh(*mesh, node.near);
        if (const Data* mesh = TryFindFarMesh(data)) ReadMesh(*mesh, node.far);
        Measure(node, place);
    }

    /// What each bone of a node's skin does to corners in the node's space. The node's own pose does not
    /// count for them.
    void ReadBones(const Data& node, const Matrix4x4& place) {
        // Cleared before the early return, or a node without a skin would be bent by the bones of
        // the node before it.
        bones.clear();
        const Data* skin = buffers.TryFollow(node, "skin", "skins");
        if (!skin) return;
        const std::vector<Data>& joints = skin->Get("joints").Items();
        // Counted for each node that uses the skin, because the matrices are worked out anew each
        // time.
        Count(joints.size());
        GltfNumbers bindings = GetAttribute(*skin, "inverseBindMatrices", 16, joints.size());
        // Corners are stored in the node's space and get its place again when they are shown. The
        // inverse cancels that: place * toNode * bone * binding leaves bone * binding.
        Matrix4x4 toNode = place.Inverse();
        for (std::size_t i = 0; i < joints.size(); i++) {
            buffers.Follow(joints[i], "nodes");
            const std::optional<Matrix4x4>& bone = places[std::size_t(joints[i].AsInteger())];
            // Empty for nodes that the scene does not reach, which have no place to hang anything
            // on.
            if (!bone) buffers.Fail("a bone is missing in the scene");
            Matrix4x4 binding;
            // The file lists matrices column by column: number 13 goes to column 3, y. Without
            // bindings the matrix stays the identity.
            if (bindings.data)
                for (int k = 0; k < 16; k++) (&binding.columns[k / 4].x)[k % 4] = bindings.Number(i, k);
            // Read from right to left: from the mesh into the bone's own space, out to where the
            // bone stands in the model, then into the node's space. The bone's place is made of
            // poses already mirrored, so the binding alone still needs it.
            bones.push_back(toNode * *bone * Mirrored(binding));
        }
    }

    /// Puts corners where their bones hold them.
    void Hang(const Data& attributes, std::span<ToyVertex> vertices) {
        // Sums what the bones make of a corner, each by its weight, and divides by the weights at
        // the end. The sums are kept apart because all sets must start from the corner as it was
        // read.
        std::vector<Vector3> positions(vertices.size()), normals(vertices.size());
        std::vector<float> sums(vertices.size());
        // A set names four bones for a corner. Sets are numbered from 0, and the first one without
        // joints or weights ends the loop.
        for (int set = 0;; set++) {
            std::string ending = std::to_string(set);
            GltfNumbers joints = GetAttribute(attributes, "JOINTS_" + ending, 4, vertices.size());
            GltfNumbers weights = GetAttribute(attributes, "WEIGHTS_" + ending, 4, vertices.size());
            if (!joints.data || !weights.data) break;
            for (std::size_t i = 0; i < vertices.size(); i++)
                for (int k = 0; k < 4; k++) {
                    float joint = joints.Number(i, k), weight = Share(weights.Number(i, k));
                    // Skipped before the joint is looked at, so an unused slot may name a bone
                    // that does not exist.
                    if (weight == 0) continue;
                    // Written as a negated range so that NaN fails too, before it is turned into
                    // an index.
                    if (!(joint >= 0 && joint < float(bones.size()))) buffers.Fail("a bone is missing");
                    const Matrix4x4& bone = bones[std::size_t(joint)];
                    positions[i] += weight * bone.Point(vertices[i].position);
                    normals[i] += weight * bone.Direction(ToyVertex::Unpack(vertices[i].normal));
                    sums[i] += weight;
                }
        }
        for (std::size_t i = 0; i < vertices.size(); i++) {
            // A corner that no bone holds stays where it was read.
            if (sums[i] == 0) continue;
            // Weights need not add up to 1. With x = 2 at weight 0.5 and x = 5 at weight 0.25 the
            // sum is 2.25, and divided by 0.75 that is 3. Normals skip the division, as they are
            // brought to length 1 anyway.
            vertices[i].position = positions[i] / sums[i];
            for (int axis = 0; axis < 3; axis++) Finite(vertices[i].position[axis]);
            vertices[i].normal = ToyVertex::Pack(Normalized(normals[i]));
        }
    }

    /// The coarsest of the levels that a node names.
    const Data* TryFindFarMesh(const Data& node) {
        const Data* extensions = node.TryFind("extensions");
        const Data* levels = extensions ? extensions->TryFind("MSFT_lod") : nullptr;
        if (!levels || levels->Get("ids").Count() == 0) return nullptr;
        // The list runs from fine to coarse, so the last entry is taken. It names a node, of which
        // just the mesh is used; its pose is not applied. If it has no mesh, the far mesh stays
        // empty and the near one serves.
        const Data& last = buffers.Follow(levels->Get("ids").Items().back(), "nodes");
        return buffers.TryFollow(last, "mesh", "meshes");
    }

    float Finite(double number) {
        // The negated comparison turns away NaN along with numbers that are too large, and does so
        // before the conversion to float. Some callers ignore the result and want just this check.
        if (!(std::abs(number) <= farthest)) buffers.Fail("a number is out of range");
        return float(number);
    }

    /// False when there is no such entry. Callers turn x round.
    bool ReadList(const Data& data, std::string_view entry, std::span<float> numbers) {
        const Data* list = data.TryFind(entry);
        if (!list) return false;
        // The length must match exactly, and without an entry `numbers` stays untouched. Callers
        // can therefore keep their defaults when this returns false.
        if (list->Count() != numbers.size())
            buffers.Fail("\"" + std::string(entry) + "\" has the wrong length");
        for (std::size_t i = 0; i < numbers.size(); i++) numbers[i] = Finite(list->Items()[i].AsNumber());
        return true;
    }

    void ReadPose(const Data& data, ModelNode& node) {
        float m[16];
        // A matrix takes precedence over separate parts. It is split into position, rotation and
        // scale because a node stores nothing else, so a shear is not kept.
        if (ReadList(data, "matrix", m)) {
            Matrix4x4 matrix;
            for (int i = 0; i < 16; i++) (&matrix.columns[i / 4].x)[i % 4] = m[i];
            matrix = Mirrored(matrix);
            node.position = matrix.Position();
            node.rotation = matrix.Rotation();
            node.scale = matrix.LossyScale();
        } else {
            if (ReadList(data, "translation", std::span(m, 3))) node.position = {-m[0], m[1], m[2]};
            // Mirroring x keeps a turn about the x axis and reverses turns about y and z, hence
            // the two signs. The file's numbers may be slightly off length 1, so they are
            // normalised.
            if (ReadList(data, "rotation", std::span(m, 4)))
                node.rotation = Normalized(Quaternion{m[0], -m[1], -m[2], m[3]});
            // Scale needs no mirroring: its x factor lies in both the x row and the x column,
            // where the two sign changes cancel.
            if (ReadList(data, "scale", std::span(m, 3))) node.scale = {m[0], m[1], m[2]};
        }
    }

    // Null gives the default, plain white. Opacity is dropped: the colour's alpha is set to 1 in
    // both places below.
    Material ReadMaterial(const Data* data) {
        Material material;
        if (!data) return material;
        float smooth = 0;
        if (const Data* surface = data->TryFind("pbrMetallicRoughness")) {
            float color[4];
            if (ReadList(*surface, "baseColorFactor", color))
                material.color = {Share(color[0]), Share(color[1]), Share(color[2]), 1};
            ReadPicture(*surface, material);
            // Gloss is the opposite of roughness. A file that gives no roughness means 1, fully
            // rough, so gloss is then 0.
            smooth = 1 - Finite(buffers.Number(*surface, "roughnessFactor", 1));
        }
        float light[3];
        if (ReadList(*data, "emissiveFactor", light)) {
            float strength = 1;
            if (const Data* extensions = data->TryFind("extensions"))
                if (const Data* emission = extensions->TryFind("KHR_materials_emissive_strength"))
                    strength = Finite(buffers.Number(*emission, "emissiveStrength", 1));
            float brightest = std::max({light[0], light[1], light[2]});
            // Lamps are modelled as a dark surface that sends out coloured light.
            if (brightest > 0) {
                // Dividing by the brightest channel keeps the hue and leaves the strength to glow.
                // Light (1, 0.5, 0) gives that same colour at full brightness, and it replaces the
                // base colour and its picture.
                material.color = {light[0] / brightest, light[1] / brightest, light[2] / brightest, 1};
                material.picture = nullptr;
            }
            // Halved, so that glow has room above ordinary emission: brightness 1 at strength 1
            // gives 128, and strength 2 reaches 255. Anything stronger stays at 255.
            material.surface.glow = ToByte(brightest * strength / 2);
        }
        const Data* nameData = data->TryFind("name");
        const std::string name = nameData ? nameData->AsText() : "";
        const Data* alpha = data->TryFind("alphaMode");
        // The surface is still shown, as an opaque one; the note tells the maker which material it
        // concerns.
        if (alpha && alpha->AsText() != "OPAQUE") model.leftOut.insert("transparency of \"" + name + "\"");
        bool isWindow = name.starts_with("window") || name.starts_with("Window");
        material.surface.window = isWindow ? 255 : 0;
        // Windows are fully glossy whatever roughness the file gives them.
        material.surface.gloss = isWindow ? 255 : ToByte(smooth);
        return material;
    }

    void ReadPicture(const Data& surface, Material& material) {
        const Data* use = surface.TryFind("baseColorTexture");
        const Data* texture = use ? buffers.TryFollow(*use, "index", "textures") : nullptr;
        const Data* image = texture ? buffers.TryFollow(*texture, "source", "images") : nullptr;
        // A gap at any link from use to texture to image leaves the material with its plain
        // colour.
        if (!image) return;
        // Pictures are known by their entry in the file, so one that many materials share is
        // decoded once. The pointer handed out stays valid because a std::map does not move its
        // values when it grows.
        auto [entry, isNew] = pictures.try_emplace(image);
        if (isNew) entry->second = buffers.GetImage(*image);
        material.picture = &entry->second;
        const Data* list = use->TryFind("texCoord");
        material.places = "TEXCOORD_" + std::to_string(list ? list->AsInteger() : 0);
    }

    void ReadMesh(const Data& data, ModelMesh& mesh) {
        for (const Data& primitive : data.Get("primitives").Items()) {
            // Modes are 0 for points, 1 to 3 for lines, 4 for separate triangles and above that
            // strips and fans. Points and lines are noted and skipped, while strips and fans would
            // leave holes in the model and so fail.
            double mode = buffers.Number(primitive, "mode", 4);
            if (mode < 4) {
                model.leftOut.insert(mode > 0 ? "lines" : "points");
                continue;
            }
            if (mode > 4) buffers.Fail("strips and fans of triangles are not supported");
            ReadPrimitive(primitive, mesh);
        }
    }

    // An absent attribute gives numbers whose `data` is null, which callers test. One that is
    // present must be at least as wide and long as asked, so loops up to `count` stay inside it.
    // Wider is fine: a colour may have three or four parts.
    GltfNumbers GetAttribute(const Data& attributes, std::string_view name, int width, std::size_t count) {
        const Data* accessor = buffers.TryFollow(attributes, name, "accessors");
        if (!accessor) return {};
        GltfNumbers numbers = buffers.GetNumbers(*accessor);
        if (numbers.width < width || numbers.count < count)
            buffers.Fail("\"" + std::string(name) + "\" is too short");
        return numbers;
    }

    void Count(std::size_t numbers) {
        // One sum for the whole file, raised again whenever the same list is reused. Callers count
        // before they fill their own lists, so a file that is too big stops early.
        total += numbers;
        if (total > mostNumbers) buffers.Fail("the model is too big");
    }

    // Adds one primitive to a mesh that may already hold others. Triangles come before vertices
    // because ReadPaint needs them to find the middles, so for a while they point at corners that
    // are not there yet.
    void ReadPrimitive(const Data& primitive, ModelMesh& mesh) {
        const Data& attributes = primitive.Get("attributes");
        GltfNumbers positions = GetAttribute(attributes, "POSITION", 3, 1);
        if (!positions.data) buffers.Fail("a mesh has no positions");
        GltfNumbers normals = GetAttribute(attributes, "NORMAL", 3, positions.count);
        GltfNumbers colors = GetAttribute(attributes, "COLOR_0", 3, positions.count);
        GltfNumbers surfaces = GetAttribute(attributes, "_SURFACE", 3, positions.count);
        Material material = ReadMaterial(buffers.TryFollow(primitive, "material", "materials"));

        Count(positions.count);
        // Where this primitive's share of the mesh begins. The later steps must leave what lies
        // before these marks alone.
        std::size_t first = mesh.vertices.size(), firstCorner = mesh.triangles.size();
        ReadTriangles(primitive, first, positions.count, mesh);
        std::vector<Color> paint = ReadPaint(material, attributes, positions.count,
                                             std::span(mesh.triangles).subspan(firstCorner), first);
        mesh.vertices.reserve(first + positions.count);
        for (std::size_t i = 0; i < positions.count; i++) {
            ToyVertex vertex = material.surface;
            Vector3 at = positions.Vector(i);
            for (int axis = 0; axis < 3; axis++) Finite(at[axis]);
            vertex.position = {-at.x, at.y, at.z};
            if (normals.data) {
                Vector3 normal = normals.Vector(i);
                vertex.normal = ToyVertex::Pack({-normal.x, normal.y, normal.z});
            }
            // Material, picture and vertex colour multiply each other: 0.5 from the picture and
            // 0.5 at the vertex give 0.25, still in linear light.
            Color color = paint[i];
            if (colors.data)
                color = color * Color{Share(colors.Number(i, 0)), Share(colors.Number(i, 1)),
                                      Share(colors.Number(i, 2)),
                                      colors.width > 3 ? Share(colors.Number(i, 3)) : 1};
            vertex.color = Color32(ToEncoded(color));
            // A mesh can set window, glow and gloss corner by corner, in this order; this
            // overrides what the material said.
            if (surfaces.data) {
                vertex.window = ToByte(surfaces.Number(i, 0));
                vertex.glow = ToByte(surfaces.Number(i, 1));
                vertex.gloss = ToByte(surfaces.Number(i, 2));
            }
            mesh.vertices.push_back(vertex);
        }
        // Bones come before flat normals for two reasons: weights are looked up by the file's
        // vertex numbers, which MakeFlat replaces, and the normals must fit the triangles as the
        // bones hold them.
        if (!bones.empty()) Hang(attributes, std::span(mesh.vertices).subspan(first));
        if (!normals.data) MakeFlat(mesh, first, firstCorner);
    }

    /// A colour for each vertex. Those of a picture are taken a little inside the triangles: palettes have
    /// another colour just beyond.
    std::vector<Color> ReadPaint(const Material& material, const Data& attributes, std::size_t count,
                                 std::span<const std::uint32_t> triangles, std::size_t first) {
        // The plain colour stands for meshes without a picture or places in it, and for vertices
        // that no triangle uses.
        std::vector<Color> paint(count, material.color);
        if (!material.picture) return paint;
        GltfNumbers numbers = GetAttribute(attributes, material.places, 2, count);
        if (!numbers.data) return paint;
        std::vector<Vector2> places(count), middles(count);
        std::vector<float> uses(count);
        for (std::size_t i = 0; i < count; i++)
            places[i] = {Finite(numbers.Number(i, 0)), Finite(numbers.Number(i, 1))};
        for (std::size_t i = 0; i < triangles.size(); i += 3) {
            std::span<const std::uint32_t> corners = triangles.subspan(i, 3);
            Vector2 middle;
            // Triangles hold indices into the whole mesh, while places count from this primitive's
            // first vertex, hence `- first`.
            for (std::uint32_t corner : corners) middle += places[corner - first] / 3;
            for (std::uint32_t corner : corners) {
                middles[corner - first] += middle;
                uses[corner - first]++;
            }
        }
        // A corner moves a tenth of the way to the average middle of its triangles. On a palette
        // edge at 0.5, with a middle at 0.4, it reads at 0.45 + 0.04 = 0.49, inside its own
        // colour. Testing `uses` also keeps the division from meeting zero.
        for (std::size_t i = 0; i < count; i++)
            if (uses[i] > 0)
                paint[i] = material.color *
                           PixelAt(*material.picture, places[i] * 0.9f + middles[i] * (0.1f / uses[i]));
        return paint;
    }

    // Without indices the vertices themselves are the corners, in the order they come.
    void ReadTriangles(const Data& primitive, std::size_t first, std::size_t vertexCount, ModelMesh& mesh) {
        const Data* accessor = buffers.TryFollow(primitive, "indices", "accessors");
        GltfNumbers indices = accessor ? buffers.GetNumbers(*accessor) : GltfNumbers();
        // Drops corners left over after the last whole triangle: 8 becomes 6. ReadPaint and
        // MakeFlat step by three and rely on this.
        std::size_t count = (accessor ? indices.count : vertexCount) / 3 * 3;
        Count(count);
        mesh.triangles.reserve(mesh.triangles.size() + count);
        // Corners 0 1 2 3 4 5 are fetched as 0 2 1 3 5 4. Looking one ahead stays inside the list
        // because the count is a multiple of three.
        for (std::size_t i = 0; i < count; i++) {
            // Mirrored space: each triangle is walked the other way round.
            std::size_t corner = i % 3 == 0 ? i : i % 3 == 1 ? i + 1 : i - 1;
            std::size_t vertex = accessor ? indices.Index(corner) : corner;
            // Checked before `first` is added, so a triangle cannot reach past the vertices of its
            // own primitive. The sum fits 32 bits because Count limits the total.
            if (vertex >= vertexCount) buffers.Fail("a triangle has a corner past the last one");
            mesh.triangles.push_back(std::uint32_t(first + vertex));
        }
    }

    /// Files may leave out the normals of faceted meshes.
    void MakeFlat(ModelMesh& mesh, std::size_t first, std::size_t firstCorner) {
        // A vertex holds one normal, so triangles that meet at an edge cannot share corners here.
        // Each triangle gets three of its own, gathered in a new list while the old vertices are
        // still being read.
        std::vector<ToyVertex> vertices;
        Count(mesh.triangles.size() - firstCorner);
        for (std::size_t i = firstCorner; i < mesh.triangles.size(); i += 3) {
            ToyVertex corners[3];
            for (std::size_t k = 0; k < 3; k++) corners[k] = mesh.vertices[mesh.triangles[i + k]];
            // With corners clockwise from the front this points to the viewer: (0, 0, 0), (0, 1,
            // 0), (1, 0, 0) gives (0, 0, -1), towards someone looking forward. A triangle without
            // area gets a zero normal.
            Vector3 normal = Normalized(
                Cross(corners[1].position - corners[0].position, corners[2].position - corners[0].position));
            for (std::size_t k = 0; k < 3; k++) {
                corners[k].normal = ToyVertex::Pack(normal);
                mesh.triangles[i + k] = std::uint32_t(first + vertices.size());
                vertices.push_back(corners[k]);
            }
        }
        // Swaps this primitive's old vertices for the new ones. The triangles already point at the
        // new positions, and vertices of earlier primitives keep theirs.
        mesh.vertices.resize(first);
        mesh.vertices.insert(mesh.vertices.end(), vertices.begin(), vertices.end());
    }

    // Fits the node's box around both meshes, then widens the model's box by that box's eight
    // corners as they stand in the model. For a turned node this can be somewhat larger than the
    // meshes themselves.
    void Measure(ModelNode& node, const Matrix4x4& place) {
        bool isFirst = true;
        for (const ModelMesh* mesh : {&node.near, &node.far})
            for (const ToyVertex& vertex : mesh->vertices) {
                // The box starts as a point on the first vertex; started from the default it would
                // always take in the origin.
                if (isFirst) node.bounds = {vertex.position, Vector3()};
                node.bounds.Encapsulate(vertex.position);
                isFirst = false;
            }
        // Nodes without vertices are passed over, so a named point does not stretch the model's
        // box.
        for (int i = 0; i < 8 && !isFirst; i++) {
            // The three bits of i choose the sides: 5 is binary 101 and gives (1, -1, 1).
            Vector3 side{i & 1 ? 1.f : -1.f, i & 2 ? 1.f : -1.f, i & 4 ? 1.f : -1.f};
            Vector3 corner = place.Point(node.bounds.center + node.bounds.extents * side);
            for (int axis = 0; axis < 3; axis++) Finite(corner[axis]);
            if (!isMeasured) model.bounds = {corner, Vector3()};
            model.bounds.Encapsulate(corner);
            isMeasured = true;
        }
    }

    GltfBuffers buffers;
    ModelFile model;
    std::map<const Data*, Image> pictures;
    /// By the node's number in the file, in the model's space. Null for nodes outside the scene.
    std::vector<std::optional<Matrix4x4>> places;
    /// That number for each node of the model.
    std::vector<std::size_t> numbers;
    /// Of the node whose meshes are being read.
    std::vector<Matrix4x4> bones;
    // What Count has added up so far.
    std::size_t total = 0;
    // True once model.bounds holds a corner. Unlike isFirst in Measure it lasts across all nodes.
    bool isMeasured = false;
};

}  // namespace

ModelFile ModelFile::Read(std::string_view bytes, std::string_view file, const OpenFile& openFile) {
    return Reader(bytes, file, openFile).Read();
}

// Searches from the front. The pointer leads into `nodes`, so it holds just as long as that list
// is not changed.
const ModelNode* ModelFile::TryFind(std::string_view name) const {
    auto found = std::ranges::find(nodes, name, &ModelNode::name);
    return found == nodes.end() ? nullptr : &*found;
}

// Climbs to the top and multiplies on the way back, parent on the left, which is the same product
// ReadNode made. The node must belong to this model, as its parent is an index into these nodes;
// that index is smaller than the node's own, so the climb ends.
Matrix4x4 ModelFile::GetPlace(const ModelNode& node) const {
    Matrix4x4 place = Matrix4x4::Compose(node.position, node.rotation, node.scale);
    return node.parent < 0 ? place : GetPlace(nodes[std::size_t(node.parent)]) * place;
}

}  // namespace Engine
