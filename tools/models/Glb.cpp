#include <meshoptimizer.h>

#include <algorithm>
#include <cstring>

#include "Model.h"

namespace ModelTool {
namespace {

constexpr std::string_view generator = "toy railway models";

/// A corner as it stands in the file: right-handed, colours as amounts of light.
struct FileVertex {
    float position[3];
    float normal[3];
    std::uint16_t color[4];
    /// Window, glow and gloss.
    std::uint8_t surface[4];
};
static_assert(sizeof(FileVertex) == 36);

Data Number(float value) { return Data::Text(NumberText(value)); }
Data Number(std::size_t value) { return Data::Text(NumberText(std::int64_t(value))); }
Data Number(int value) { return Data::Text(NumberText(std::int64_t(value))); }
Data Text(std::string_view text) { return Data::Text(std::string(text), true); }
template <class... Items>
Data List(Items... items) {
    Data list = Data::List();
    (list.Add(Number(items)), ...);
    return list;
}
Data Entry(std::string name, Data value) {
    Data map = Data::Map();
    map.Add(std::move(name), std::move(value));
    return map;
}

template <class Whole>
Whole ToWhole(float share) {
    return Whole(Clamp01(share) * float(std::numeric_limits<Whole>::max()) + 0.5f);
}

FileVertex ToFile(const Corner& corner) {
    Color light = ToLinear(corner.paint.color);
    const Paint& paint = corner.paint;
    // Adding zero makes a negative zero positive, so that equal corners have equal bytes.
    return {{0 - corner.position.x, corner.position.y + 0, corner.position.z + 0},
            {0 - corner.normal.x, corner.normal.y + 0, corner.normal.z + 0},
            {ToWhole<std::uint16_t>(light.r), ToWhole<std::uint16_t>(light.g),
             ToWhole<std::uint16_t>(light.b), ToWhole<std::uint16_t>(corner.openness)},
            {ToWhole<std::uint8_t>(paint.window), ToWhole<std::uint8_t>(paint.glow / 2),
             ToWhole<std::uint8_t>(paint.gloss), 0}};
}

class Writer {
public:
    std::string Write(const Model& model, const std::string& mark) {
        AddNode(model[0], "");
        for (std::size_t i = 1; i < model.size(); i++) children.Add(Number(AddNode(model[i], model[i].name)));
        if (children.Count() > 0) nodes[0].Add("children", std::move(children));

        Data json = Data::Map();
        Data& asset = json.Add("asset", Data::Map());
        asset.Add("generator", Text(std::string(generator) + " " + mark));
        asset.Add("version", Text("2.0"));
        json.Add("scene", Number(0));
        json.Add("scenes", Data::List()).Add(Entry("nodes", List(0)));
        Data& nodeList = json.Add("nodes", Data::List());
        for (Data& node : nodes) nodeList.Add(std::move(node));
        if (meshes.Count() > 0) {
            json.Add("extensionsUsed", Data::List()).Add(Text("MSFT_lod"));
            json.Add("materials", Data::List()).Add(Entry("name", Text("painted")));
            json.Add("meshes", std::move(meshes));
            json.Add("accessors", std::move(accessors));
            json.Add("bufferViews", std::move(views));
            json.Add("buffers", Data::List()).Add(Entry("byteLength", Number(binary.size())));
        }
        std::string text = WriteJson(json);
        text.resize((text.size() + 3) / 4 * 4, ' ');

        std::string file = "glTF";
        auto add = [&](std::size_t number) { file.append(reinterpret_cast<const char*>(&number), 4); };
        add(2);
        add(12 + 8 + text.size() + (binary.empty() ? 0 : 8 + binary.size()));
        add(text.size());
        file += "JSON" + text;
        if (!binary.empty()) {
            add(binary.size());
            file += std::string_view("BIN\0", 4);
            file += binary;
        }
        return file;
    }

private:
    std::size_t AddNode(const ModelPart& part, const std::string& name) {
        std::size_t self = nodes.size();
        nodes.push_back(Data::Map());
        if (!name.empty()) nodes[self].Add("name", Text(name));
        AddPose(part, self);
        if (part.near.pieceStarts.empty()) {
            AddLevels(part, GetPiece(part.near, 0), GetPiece(part.far, 0), self);
            return self;
        }
        // A node for each piece, so that each can be left out of the picture by itself.
        Data pieces = Data::List();
        for (std::size_t i = 0; i <= part.near.pieceStarts.size(); i++) {
            Piece near = GetPiece(part.near, i);
            if (near.IsEmpty()) continue;
            std::size_t node = nodes.size();
            nodes.push_back(Data::Map());
            AddLevels(ModelPart(), near, GetPiece(part.far, i), node);
            (self == 0 ? children : pieces).Add(Number(node));
        }
        if (pieces.Count() > 0) nodes[self].Add("children", std::move(pieces));
        return self;
    }

    struct Piece {
        const Shape& shape;
        std::size_t first;
        std::size_t last;
        bool IsEmpty() const { return first == last; }
    };

    static Piece GetPiece(const Shape& shape, std::size_t index) {
        const std::vector<std::uint32_t>& starts = shape.pieceStarts;
        return {shape, index == 0 ? 0 : starts[index - 1],
                index < starts.size() ? starts[index] : shape.triangles.size()};
    }

    void AddPose(const ModelPart& part, std::size_t node) {
        Vector3 position = part.position;
        Quaternion rotation = part.rotation;
        if (position != Vector3())
            nodes[node].Add("translation", List(0 - position.x, position.y, position.z));
        if (rotation != Quaternion())
            nodes[node].Add("rotation", List(rotation.x, 0 - rotation.y, 0 - rotation.z, rotation.w));
    }

    void AddLevels(const ModelPart& part, const Piece& near, const Piece& far, std::size_t node) {
        if (near.IsEmpty()) return;
        nodes[node].Add("mesh", Number(AddMesh(near)));
        if (far.IsEmpty()) return;
        std::size_t level = nodes.size();
        nodes.push_back(Entry("mesh", Number(AddMesh(far))));
        AddPose(part, level);
        nodes[node].Add("extensions", Entry("MSFT_lod", Entry("ids", List(level))));
    }

    std::size_t AddMesh(const Piece& piece) {
        std::vector<FileVertex> corners;
        // In mirrored space, triangles are walked the other way round.
        for (std::size_t i = piece.first; i < piece.last; i += 3)
            for (std::size_t corner : {i, i + 2, i + 1})
                corners.push_back(ToFile(piece.shape.corners[piece.shape.triangles[corner]]));
        std::vector<std::uint32_t> order(corners.size());
        std::size_t count = meshopt_generateVertexRemap(order.data(), nullptr, corners.size(), corners.data(),
                                                        corners.size(), sizeof(FileVertex));
        std::vector<FileVertex> vertices(count);
        meshopt_remapVertexBuffer(vertices.data(), corners.data(), corners.size(), sizeof(FileVertex),
                                  order.data());

        constexpr int vertexData = 34962;
        constexpr int indexData = 34963;
        constexpr int byte = 5121, shortNumber = 5123, integer = 5125, floatNumber = 5126;
        std::size_t view = AddView(vertices.data(), vertices.size() * sizeof(FileVertex), vertexData);
        Data attributes = Data::Map();
        auto add = [&](const char* name, std::size_t offset, int type, const char* width, bool isShare) {
            attributes.Add(name, Number(accessors.Count()));
            return &AddNumbers(view, offset, type, width, count, isShare);
        };
        Data* positions = add("POSITION", offsetof(FileVertex, position), floatNumber, "VEC3", false);
        float low[3], high[3];
        for (int axis = 0; axis < 3; axis++) {
            auto part = [axis](const FileVertex& vertex) { return vertex.position[axis]; };
            low[axis] = part(*std::ranges::min_element(vertices, {}, part));
            high[axis] = part(*std::ranges::max_element(vertices, {}, part));
        }
        positions->Add("min", List(low[0], low[1], low[2]));
        positions->Add("max", List(high[0], high[1], high[2]));
        add("NORMAL", offsetof(FileVertex, normal), floatNumber, "VEC3", false);
        add("COLOR_0", offsetof(FileVertex, color), shortNumber, "VEC4", true);
        add("_SURFACE", offsetof(FileVertex, surface), byte, "VEC4", true);

        std::size_t indices = accessors.Count();
        if (count <= 65535) {
            std::vector<std::uint16_t> narrow(order.begin(), order.end());
            AddNumbers(AddView(narrow.data(), narrow.size() * 2, indexData), 0, shortNumber, "SCALAR",
                       order.size(), false);
        } else {
            AddNumbers(AddView(order.data(), order.size() * 4, indexData), 0, integer, "SCALAR", order.size(),
                       false);
        }
        Data primitive = Data::Map();
        primitive.Add("attributes", std::move(attributes));
        primitive.Add("indices", Number(indices));
        primitive.Add("material", Number(0));
        Data mesh = Data::Map();
        mesh.Add("primitives", Data::List()).Add(std::move(primitive));
        meshes.Add(std::move(mesh));
        return meshes.Count() - 1;
    }

    std::size_t AddView(const void* bytes, std::size_t size, int target) {
        Data view = Data::Map();
        view.Add("buffer", Number(0));
        view.Add("byteOffset", Number(binary.size()));
        view.Add("byteLength", Number(size));
        if (target == 34962) view.Add("byteStride", Number(sizeof(FileVertex)));
        view.Add("target", Number(target));
        views.Add(std::move(view));
        binary.append(static_cast<const char*>(bytes), size);
        binary.resize((binary.size() + 3) / 4 * 4);
        return views.Count() - 1;
    }

    Data& AddNumbers(std::size_t view, std::size_t offset, int type, const char* width, std::size_t count,
                     bool isShare) {
        Data numbers = Data::Map();
        numbers.Add("bufferView", Number(view));
        numbers.Add("byteOffset", Number(offset));
        numbers.Add("componentType", Number(type));
        if (isShare) numbers.Add("normalized", Data::Text("true"));
        numbers.Add("count", Number(count));
        numbers.Add("type", Text(width));
        return accessors.Add(std::move(numbers));
    }

    std::vector<Data> nodes;
    /// Of the first node.
    Data children = Data::List();
    Data meshes = Data::List();
    Data accessors = Data::List();
    Data views = Data::List();
    std::string binary;
};

}  // namespace

std::string WriteGlb(const Model& model, const std::string& mark) { return Writer().Write(model, mark); }

bool HasMark(const std::string& bytes, const std::string& mark) {
    return bytes.find("\"" + std::string(generator) + " " + mark) < 100;
}

}  // namespace ModelTool
