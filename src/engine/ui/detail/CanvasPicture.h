#pragma once

#include <cstddef>
#include <memory>
#include <optional>
#include <vector>

#include "engine/graphics/Material.h"
#include "engine/math/Matrix.h"
#include "engine/math/Shapes.h"
#include "engine/scene/Transform.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/MeshBuffer.h"

namespace Engine {

class CommandBuffer;

namespace Detail {

class CanvasPicture;

/// What a draw needs beside its mesh. Null means the UI's own material, and no texture.
struct GraphicLook {
    Ref<Material> material;
    Ref<Texture> texture;
    Ref<Texture> glyphs;
    bool isAlive = false;  // The texture's contents change without notice, as those of a film.

    /// Whether both can be drawn at once; the UI's own material passes over what it does not need.
    bool GoesWith(const GraphicLook& other) const;
};

/// What a graphic looks like, kept until it is marked, and where its canvas has it.
class GraphicMesh {
public:
    const MeshBuffer& Buffer() const { return buffer; }
    /// The canvas that draws it. Null while it is not drawn.
    CanvasPicture* Home() const { return home; }

    /// The graphic looks different: works out these parts again before it is drawn. Where it stands and how
    /// far it is faded are marked with CanvasPicture::MarkTree.
    void MarkLook(GraphicPart part);

    /// From now on a moved graphic moves in the canvas's picture, too.
    void Follow(Transform& transform) { watcher.emplace(transform, *this); }
    void Leave() { watcher.reset(); }

private:
    friend class CanvasPicture;
    class Watcher final : public TransformWatcher {
    public:
        Watcher(Transform& transform, GraphicMesh& mesh) : TransformWatcher(transform), mesh(mesh) {}

    private:
        void OnMoved() override;
        GraphicMesh& mesh;
    };

    MeshBuffer buffer;
    GraphicLook look;
    int stale = int(GraphicPart::All);
    bool isRebuilt = false;
    CanvasPicture* home = nullptr;
    std::optional<Watcher> watcher;
};

/// All that a canvas draws: the graphics below it in their order, in one mesh, cut into as few draws as their
/// materials, textures and masks allow.
///
/// What has not been marked is drawn as it was. There are two marks: MarkTree for the place of things, and
/// GraphicMesh::MarkLook for each graphic.
class CanvasPicture {
public:
    explicit CanvasPicture(Canvas& canvas) : canvas(canvas) {}
    ~CanvasPicture() { Clear(); }

    /// Something on the canvas has come, gone, moved or faded: looks at the hierarchy again.
    void MarkTree() { isTreeStale = true; }
    /// It differs from what was drawn last.
    bool IsMarked() const { return isTreeStale || areElementsNew || isContentStale; }

    /// Looks at the hierarchies that are marked.
    static void UpdateTrees(const std::vector<Canvas*>& canvases);
    /// Then brings the picture up to date. True when it has changed.
    bool Update();
    void Clear();
    /// Adds the draws.
    void Record(CommandBuffer& commands, const Matrix4x4& toWorld);

    void Forget(const Graphic& graphic);
    const std::vector<Graphic*>& Graphics() const { return graphics; }
    /// Another number after each change.
    std::uint64_t Version() const { return version; }
    /// Whether materials and textures look the same as when the picture was recorded last.
    bool IsAtRest() const;

private:
    friend class GraphicMesh;
    /// One graphic in its place, or the shape of a mask.
    struct Element {
        Graphic* graphic = nullptr;  // Null for a mere rectangle.
        Rect area;                   // Of a mere rectangle.
        Matrix4x4 matrix;
        float alpha = 1;
        Stencil stencil;
        bool writesColor = true;

        int firstVertex = 0;

        bool IsLike(const Element& other) const;
    };
    /// One draw.
    struct Batch {
        GraphicLook look;
        Stencil stencil;
        bool writesColor = true;
        int firstIndex = 0;
        int indexCount = 0;

        Ref<Material> drawn;
        std::uint64_t valuesVersion = 0;
        std::shared_ptr<PropertyBlock> properties;
    };
    struct Place {
        Matrix4x4 matrix;
        float alpha = 1;
        int maskDepth = 0;
        /// Around what masks and the screen's edges leave, in units of the canvas.
        Bounds seen;
        float pixelsPerUnit = 1;
    };

    void UpdateTree();
    void Walk(const Transform& at, const Place& parent);
    /// True when the canvas's mesh must be put together anew.
    bool Rebuild(Graphic& graphic);
    void Merge();
    void Add(Element& element, const MeshBuffer& buffer, const GraphicLook& look);
    void WriteVertices(const Element& element, const MeshBuffer& buffer);
    void Finish(Batch& batch);

    /// Graphics that no canvas knows have moved, perhaps onto one.
    static bool haveStraysMoved;

    Canvas& canvas;
    bool isTreeStale = true;
    bool isContentStale = true;
    std::vector<Element> elements;
    std::vector<Element> walked;
    bool areElementsNew = false;
    std::vector<Graphic*> graphics;
    std::vector<Graphic*> formerGraphics;
    std::vector<Batch> batches;
    std::uint64_t version = 0;
    int seenEvictions = 0;
    Ref<Mesh> mesh;
    int extraChannels = 0;  // Of the canvas, as the mesh has them.
    int stride = 0;
    std::vector<std::byte> vertices;
    std::vector<std::uint32_t> indices;
};

}  // namespace Detail
}  // namespace Engine
