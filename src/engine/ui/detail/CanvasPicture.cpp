/*
 * Turns the objects below a canvas into one mesh and a list of draws. UpdateTrees walks the marked
 * hierarchies and compares the elements it finds with those of last time; Update then works out
 * marked graphics again and either merges the whole mesh anew or overwrites vertices where they
 * stand; Record hands out the draws. UpdateTrees has to run before Update, which works on the
 * lists the walk leaves behind. Three flags carry the news between these steps, one each for the
 * tree, the elements and the content, and each is cleared as it is read.
 */
#include "engine/ui/detail/CanvasPicture.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <typeinfo>

#include "engine/base/Log.h"
#include "engine/graphics/CommandBuffer.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/Kept.h"
#include "engine/graphics/Mesh.h"
#include "engine/graphics/RenderTexture.h"
#include "engine/scene/RectTransform.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Mask.h"
#include "engine/ui/Modifiers.h"
#include "engine/ui/RawImage.h"
#include "engine/ui/detail/ForEachActive.h"
#include "engine/ui/detail/GlyphTexture.h"
#include "engine/ui/detail/TriangleKind.h"

namespace Engine::Detail {
namespace {

const PropertyId mainTexture = Material::MainTextureId(), glyphTexture = "_Glyphs", alphaCut = "_AlphaCut";
Kept<Material> ownMaterial;

/// A vertex as the driver gets it: the beginning of a UiVertex, then what the canvas asks for.
constexpr int commonSize = offsetof(UiVertex, uv2);
// WriteVertices copies these bytes in one piece, and Merge describes them as 12 for the position,
// 4 for the colour and 16 for each of two texture coordinates, which makes 48.
static_assert(commonSize == 48);
struct Channel {
    Canvas::Channels flag;
    VertexElement element;
    int offset;
};
// Merge builds the layout and WriteVertices packs the bytes in this order, so both have to go
// through this one table.
constexpr Channel channels[] = {
    {Canvas::Uv2, {VertexAttribute::Uv2, VertexFormat::Float32, 4}, offsetof(UiVertex, uv2)},
    {Canvas::Uv3, {VertexAttribute::Uv3, VertexFormat::Float32, 4}, offsetof(UiVertex, uv3)},
    {Canvas::Normal, {VertexAttribute::Normal, VertexFormat::Float32, 3}, offsetof(UiVertex, normal)},
    {Canvas::Tangent, {VertexAttribute::Tangent, VertexFormat::Float32, 4}, offsetof(UiVertex, tangent)},
};

/// The masks up to a depth are one bit each, see Mask::Bits.
Stencil Within(int depth) {
    // Outside of masks the default stencil asks for nothing, which lets Finish use the material
    // itself instead of a copy.
    if (depth == 0) return {};
    return {Mask::Bits(depth), Comparison::Equal, Stencil::Operation::Keep, Mask::Bits(depth), 0};
}
Stencil Begin(int depth) {
    // Draws the shape of a mask inside of depth others. At depth 1 it writes only the bit 1 << 1 =
    // 2, and only where the outer mask's bit is set, so an inner mask cannot reach beyond the
    // outer one.
    return {Mask::Bits(depth + 1), Comparison::Equal, Stencil::Operation::Replace, Mask::Bits(depth),
            1 << depth};
}
// Takes back just this mask's bit, whatever stands there, so that the next mask at the same depth
// finds it empty while the outer masks stay.
Stencil End(int depth) { return {0, Comparison::Always, Stencil::Operation::Zero, 255, 1 << depth}; }

/// Deep enough for what is turned a little.
Bounds BoxAround(const Rect& rect) {
    constexpr float depth = 10000;
    return Bounds::FromCorners({rect.Min().x, rect.Min().y, -depth}, {rect.Max().x, rect.Max().y, depth});
}

// The box inside both. Where they do not meet, the maximum is held at the minimum: 0 to 10 and 20
// to 30 give 20 to 20, an empty box and not an inverted one.
Bounds Common(const Bounds& a, const Bounds& b) {
    Vector3 min = a.Min(), max = a.Max();
    for (int i = 0; i < 3; i++) {
        min[i] = std::max(min[i], b.Min()[i]);
        max[i] = std::max(min[i], std::min(max[i], b.Max()[i]));
    }
    return Bounds::FromCorners(min, max);
}

/// What a component has to say about the picture.
enum class Part : unsigned char { Nothing, Canvas, Group, Graphic, Mask };

/// Known for each class after its first component: a canvas may have thousands of objects, and is looked
/// through whenever one of them moves.
Part PartOf(Component& component) {
    struct Known {
        const std::type_info* type = nullptr;
        Part part = Part::Nothing;
    };
    static std::array<Known, 1024> known;
    const std::type_info* type = &typeid(component);
    // One slot for each address, without its lowest four bits. Two classes may fall on the same
    // slot and push each other out; as the type is compared first, that costs new casts but gives
    // no wrong answer.
    Known& found = known[(reinterpret_cast<std::uintptr_t>(type) >> 4) % known.size()];
    if (found.type == type) return found.part;
    Part part = dynamic_cast<Canvas*>(&component)        ? Part::Canvas
                : dynamic_cast<CanvasGroup*>(&component) ? Part::Group
                : dynamic_cast<Graphic*>(&component)     ? Part::Graphic
                : dynamic_cast<Mask*>(&component)        ? Part::Mask
                                                         : Part::Nothing;
    found = {type, part};
    return part;
}

}  // namespace

// Without a material of their own, a missing texture goes with any other: a plain rectangle can
// join a draw with texture A. Add then keeps A in the batch, so that a graphic with texture B
// after it still begins a new one.
bool GraphicLook::GoesWith(const GraphicLook& other) const {
    if (material != other.material) return false;
    auto goTogether = [&](const Ref<Texture>& a, const Ref<Texture>& b) {
        return a == b || (!material && (!a || !b));
    };
    return goTogether(texture, other.texture) && goTogether(glyphs, other.glyphs);
}

bool CanvasPicture::haveStraysMoved = false;

// Only takes note; the bits gather until Rebuild takes them all at once. A graphic without a home
// keeps its bits for the canvas that takes it in.
void GraphicMesh::MarkLook(GraphicPart part) {
    stale |= int(part);
    if (home) home->isContentStale = true;
}

void GraphicMesh::Watcher::OnMoved() {
    (mesh.home ? mesh.home->isTreeStale : CanvasPicture::haveStraysMoved) = true;
}

// Leaves out firstVertex, which Merge gives out later: fresh elements from a walk have 0 there and
// would otherwise differ from the old ones each time.
bool CanvasPicture::Element::IsLike(const Element& other) const {
    return graphic == other.graphic && area == other.area && matrix == other.matrix && alpha == other.alpha &&
           stencil == other.stencil && writesColor == other.writesColor;
}

// The graphics are reached through plain pointers, so they must still exist here. Afterwards they
// are strays, and the flag lets other canvases look for them.
void CanvasPicture::Clear() {
    for (Graphic* graphic : graphics) graphic->drawn->home = nullptr;
    graphics.clear();
    elements.clear();
    batches.clear();
    mesh = nullptr;
    isTreeStale = areElementsNew = haveStraysMoved = true;
}

// Must come before a graphic is destroyed, as both lists hold plain pointers to it. The merged
// mesh still contains it until the next Update, which areElementsNew forces to merge.
void CanvasPicture::Forget(const Graphic& graphic) {
    std::erase(graphics, &graphic);
    std::erase_if(elements, [&](const Element& element) { return element.graphic == &graphic; });
    graphic.drawn->home = nullptr;
    isTreeStale = areElementsNew = true;
}

bool CanvasPicture::Update() {
    // Glyphs may have lost their place in the texture, so what shows any is marked. This stands
    // before the flags are read, so that the marks count in this same Update.
    if (int evictions = GlyphTexture::Evictions(); evictions != seenEvictions) {
        seenEvictions = evictions;
        for (Graphic* graphic : graphics)
            if (graphic->drawn->look.glyphs) graphic->MarkDirty(GraphicPart::Vertices);
    }
    bool mustMerge = std::exchange(areElementsNew, false) || extraChannels != canvas.ExtraChannels();
    // The flag is cleared before any graphic is rebuilt: a mark set by a graphic's own code during
    // that time survives for the next Update.
    if (!std::exchange(isContentStale, false) && !mustMerge) return false;

    bool isAnyRebuilt = false;
    // Counts with an index and asks for the size each time, because Forget may erase from this
    // list during Rebuild and would make iterators invalid.
    for (std::size_t i = 0; i < graphics.size(); i++) {
        // Its own code may take it off the canvas.
        Graphic& graphic = *graphics[i];
        if (graphic.drawn->stale == 0) continue;
        try {
            mustMerge |= Rebuild(graphic);
        } catch (...) {
            // One failure does not stop the others. Its bits are already taken, so it is not tried
            // again until it is marked, and its buffer keeps the former vertices, as Rebuild swaps
            // in new ones only at its end.
            Log::Exception(std::current_exception(), graphic.NameInLog());
        }
        isAnyRebuilt = true;
    }
    if (!mustMerge && !isAnyRebuilt) return false;
    // Shared by all canvases, so that no two pictures have the same number, and 0 stays for one
    // that was not updated yet.
    static std::uint64_t lastVersion = 0;
    version = ++lastVersion;
    if (mustMerge) {
        Merge();
    } else {
        // Goes through elements and not graphics, since a graphic that shapes a mask stands in the
        // list up to three times: as itself, to begin the mask and to end it. For the same reason
        // isRebuilt is cleared only after the loop.
        for (const Element& element : elements) {
            if (!element.graphic || !element.graphic->drawn->isRebuilt) continue;
            const MeshBuffer& buffer = element.graphic->drawn->buffer;
            WriteVertices(element, buffer);
            std::size_t begin = std::size_t(element.firstVertex * stride);
            mesh->SetVertexData(
                std::span(vertices).subspan(begin, buffer.Vertices().size() * std::size_t(stride)), 0,
                int(begin));
        }
    }
    for (Graphic* graphic : graphics) graphic->drawn->isRebuilt = false;
    return true;
}

// If a graphic moves from canvas B to A and A comes first in the list without a mark, A is passed
// over in the first round; B then misses the graphic and sets haveStraysMoved, and the second
// round looks at A, too.
void CanvasPicture::UpdateTrees(const std::vector<Canvas*>& canvases) {
    // A second time when graphics have moved from one canvas to another.
    for (int round = 0; round < 2; round++) {
        bool isAny = std::exchange(haveStraysMoved, false);
        for (Canvas* canvas : canvases) {
            CanvasPicture& picture = canvas->Picture();
            picture.isTreeStale |= isAny;
            picture.UpdateTree();
        }
    }
}

void CanvasPicture::UpdateTree() {
    if (!std::exchange(isTreeStale, false)) return;
    std::swap(graphics, formerGraphics);
    graphics.clear();
    walked.clear();
    // Walk sets the home again for those it meets, so whoever has none afterwards has left this
    // canvas.
    for (Graphic* graphic : formerGraphics)
        if (graphic->drawn->home == this) graphic->drawn->home = nullptr;
    const Canvas& root = canvas.Root();
    // Only a root canvas on the screen leaves out what is beyond its rectangle. For others the box
    // reaches from -1e8 to 1e8.
    bool fillsScreen = &root == &canvas && canvas.Mode() != CanvasMode::World;
    constexpr float far = 1e8f;
    Place place;
    place.seen = BoxAround(fillsScreen ? canvas.GetRect().Rect() : Rect{-far, -far, 2 * far, 2 * far});
    place.pixelsPerUnit = root.ScaleFactor();
    const SceneObject& object = *canvas.GetSceneObject();
    // Groups above the canvas lie outside the walk, so their alpha has to be brought in here; Walk
    // multiplies those from the canvas's own object downwards.
    if (Ref<Transform> parent = object.GetTransform()->Parent())
        place.alpha = CanvasGroup::StateOf(*parent->GetSceneObject()).alpha;
    Walk(*object.GetTransform(), place);

    // Those that have left are on another canvas now, which may not know them yet.
    for (Graphic* graphic : formerGraphics) haveStraysMoved |= !graphic->drawn->home;
    formerGraphics.clear();
    // With equal lists the old elements stay, along with their places in the mesh, and nothing
    // needs merging.
    if (std::ranges::equal(walked, elements, [](const Element& a, const Element& b) { return a.IsLike(b); }))
        return;
    std::swap(elements, walked);
    areElementsNew = true;
}

// Lists an object before its children, which is the order of drawing. Each level works on its own
// copy of the place, so what a group or mask changes reaches its children but not its siblings.
void CanvasPicture::Walk(const Transform& at, const Place& parent) {
    const SceneObject& object = *at.GetSceneObject();
    if (!object.IsActiveInHierarchy()) return;
    Place place = parent;
    Mask* mask = nullptr;
    std::size_t firstGraphic = graphics.size();
    for (const Ref<Component>& component : object.Components()) {
        Part part = PartOf(*component);
        if (part == Part::Nothing) continue;
        if (part == Part::Canvas) {
            auto& nested = static_cast<Canvas&>(*component);
            // Such a canvas takes its whole branch out of this picture, including graphics already
            // listed from earlier components of the same object. Any other nested canvas is drawn
            // as a part of this one.
            if (&nested != &canvas && (nested.OverridesSorting() || !nested.IsEnabled())) {
                graphics.resize(firstGraphic);
                return;
            }
        } else if (!component->IsEnabled()) {
            continue;
        } else if (part == Part::Group) {
            auto& group = static_cast<CanvasGroup&>(*component);
            // Under an alpha of 0.5, a group with 0.4 gives 0.2, or 0.4 if it ignores its parents.
            place.alpha = (group.IgnoresParents() ? 1 : place.alpha) * group.Alpha();
        } else if (part == Part::Graphic) {
            graphics.push_back(static_cast<Graphic*>(component.Get()));
        } else {
            mask = static_cast<Mask*>(component.Get());
        }
    }
    // Most of what stands in a long list is empty.
    if (at.ChildCount() == 0 && graphics.size() == firstGraphic) return;
    // From local poses, so that a canvas that moves as a whole stays as it is.
    if (&at != canvas.GetTransform())
        place.matrix =
            parent.matrix * Matrix4x4::Compose(at.LocalPosition(), at.LocalRotation(), at.LocalScale());

    Element shape;
    for (std::size_t i = firstGraphic; i < graphics.size(); i++) {
        Graphic& graphic = *graphics[i];
        // Until now another canvas may have drawn it, which is a part of this one from now on.
        if (graphic.drawn->home && graphic.drawn->home != this) graphic.drawn->home->Forget(graphic);
        graphic.drawn->home = this;
        // The next move shall be heard of.
        graphic.GetTransform()->LocalToWorld();
        graphic.OnPlaced(place.matrix, place.seen, place.pixelsPerUnit);
        // The stencil is that of the masks outside; a mask on this same object raises the depth
        // only further down, for the children.
        Element element{&graphic, {}, place.matrix, place.alpha * graphic.fadeAlpha, Within(place.maskDepth)};
        if (!graphic.isCulled && (!mask || mask->ShowsGraphic())) walked.push_back(element);
        // Kept even if the graphic itself is not drawn, as a mask still needs its shape. Of
        // several graphics the last one counts.
        shape = element;
    }
    if (auto* rect = dynamic_cast<RectMask*>(mask)) {
        shape = {};
        shape.area = rect->GetRect().Rect();
        shape.matrix = place.matrix;
    } else if (!shape.graphic) {
        mask = nullptr;  // Without a shape it masks nothing.
    }
    // Each level needs a stencil bit of its own. A mask beyond the maximum is passed over, and
    // setting it to null below also prevents an end without a beginning.
    if (mask && place.maskDepth < Mask::maximumDepth) {
        shape.alpha = 1;
        shape.writesColor = false;
        shape.stencil = Begin(place.maskDepth);
        walked.push_back(shape);
        place.maskDepth++;
        place.seen = Common(place.seen, place.matrix.Box(BoxAround(mask->GetRect().Rect())));
    } else {
        mask = nullptr;
    }
    for (const Transform* child : at.Children()) Walk(*child, place);
    if (mask) {
        // The depth was raised above, hence the 1 less: an outermost mask begins with bit 0, its
        // children are drawn within depth 1, and it ends with bit 0 again.
        shape.stencil = End(place.maskDepth - 1);
        walked.push_back(shape);
    }
}

bool CanvasPicture::Rebuild(Graphic& graphic) {
    GraphicMesh& drawn = *graphic.drawn;
    int stale = std::exchange(drawn.stale, 0);
    const SceneObject& object = *graphic.GetSceneObject();
    if (stale & int(GraphicPart::Material)) graphic.UpdateMaterial();
    GraphicLook look{graphic.GetMaterial(), graphic.MainTexture(), graphic.GlyphPicture()};
    ForEachActive<MaterialModifier>(
        object, [&](MaterialModifier& modifier) { look.material = modifier.ModifyMaterial(look.material); });
    look.isAlive = dynamic_cast<RenderTexture*>(look.texture.Get()) ||
                   (look.texture && dynamic_cast<RawImage*>(&graphic));
    // A marked material merges even if it is the same object, because Finish reads its stencil and
    // colour writing and may have made a copy of it.
    bool mustMerge = stale & int(GraphicPart::Material) || look.material != drawn.look.material ||
                     look.texture != drawn.look.texture || look.glyphs != drawn.look.glyphs;
    bool isPlain = !look.material && !look.texture;
    bool wasPlain = !drawn.look.material && !drawn.look.texture;
    drawn.look = look;
    // Becoming plain or ceasing to be so changes uv0.w in the vertices, so they are made again
    // even if only the material was marked.
    if (!(stale & int(GraphicPart::Vertices)) && isPlain == wasPlain) return mustMerge;

    static MeshBuffer fresh;
    fresh.Clear();
    graphic.Populate(fresh);
    ForEachActive<MeshModifier>(object, [](MeshModifier& modifier) { modifier.ModifyMesh(fresh); });
    if (graphic.tint != Color())
        for (UiVertex& vertex : fresh.Vertices()) vertex.color = Color32(Color(vertex.color) * graphic.tint);
    // In a draw with others, `_MainTex` may be theirs.
    if (isPlain)
        for (UiVertex& vertex : fresh.Vertices())
            if (vertex.uv0.w == TriangleKind::picture) vertex.uv0.w = TriangleKind::plain;
    // With the same count and indices, Update can overwrite the vertices in place, as after a
    // change of colour. Otherwise later elements would have to shift, and all is merged.
    mustMerge |=
        fresh.VertexCount() != drawn.buffer.VertexCount() || fresh.Indices() != drawn.buffer.Indices();
    std::swap(fresh, drawn.buffer);
    drawn.isRebuilt = true;
    return mustMerge;
}

void CanvasPicture::Merge() {
    extraChannels = canvas.ExtraChannels();
    // With Uv2 and Normal asked for, a vertex takes 48 + 16 + 12 = 76 bytes.
    stride = commonSize;
    std::vector<VertexElement> layout = {{VertexAttribute::Position, VertexFormat::Float32, 3},
                                         {VertexAttribute::Color, VertexFormat::UNorm8, 4},
                                         {VertexAttribute::Uv0, VertexFormat::Float32, 4},
                                         {VertexAttribute::Uv1, VertexFormat::Float32, 4}};
    for (const Channel& channel : channels) {
        if (!(extraChannels & channel.flag)) continue;
        layout.push_back(channel.element);
        stride += channel.element.Size();
    }
    vertices.clear();
    indices.clear();
    batches.clear();
    for (Element& element : elements) {
        if (element.graphic) {
            Add(element, element.graphic->drawn->buffer, element.graphic->drawn->look);
            continue;
        }
        MeshBuffer rectangle;
        UiVertex vertex;
        vertex.uv0.w = TriangleKind::plain;
        rectangle.AddQuad(vertex, element.area, {0, 0, 1, 1});
        Add(element, rectangle, {});
    }
    // Only after the last element, since each one added may still bring a batch its texture or
    // glyphs.
    for (Batch& batch : batches) Finish(batch);

    if (!mesh) mesh = New<Mesh>("Canvas");
    mesh->SetLayout(int(vertices.size()) / stride, layout);
    mesh->SetVertexData(vertices);
    mesh->SetIndexLayout(int(indices.size()), IndexFormat::UInt32);
    mesh->SetIndexData(std::as_bytes(std::span(indices)));
    mesh->SetSubMeshCount(std::max(int(batches.size()), 1));
    // A batch and its submesh share one number, by which Record draws it.
    for (std::size_t i = 0; i < batches.size(); i++)
        mesh->SetSubMesh(int(i), {batches[i].firstIndex, batches[i].indexCount});
}

void CanvasPicture::Add(Element& element, const MeshBuffer& buffer, const GraphicLook& look) {
    element.firstVertex = int(vertices.size()) / stride;
    if (buffer.Indices().empty()) return;
    Batch* batch = batches.empty() ? nullptr : &batches.back();
    // Only the last batch is asked, because joining an earlier one would change the order:
    // textures A, B, A make three draws.
    if (batch && batch->look.GoesWith(look) && batch->stencil == element.stencil &&
        batch->writesColor == element.writesColor) {
        if (!batch->look.texture) batch->look.texture = look.texture;
        if (!batch->look.glyphs) batch->look.glyphs = look.glyphs;
        batch->look.isAlive |= look.isAlive;
    } else {
        batch = &batches.emplace_back();
        batch->look = look;
        batch->stencil = element.stencil;
        batch->writesColor = element.writesColor;
        batch->firstIndex = int(indices.size());
    }
    // The indices of a graphic count from its own first vertex; with firstVertex 8, index 2
    // becomes 10.
    for (int index : buffer.Indices()) indices.push_back(std::uint32_t(element.firstVertex + index));
    batch->indexCount += int(buffer.Indices().size());
    // Must come before WriteVertices, which writes to the element's place without making room.
    vertices.resize(vertices.size() + buffer.Vertices().size() * std::size_t(stride));
    WriteVertices(element, buffer);
}

void CanvasPicture::WriteVertices(const Element& element, const MeshBuffer& buffer) {
    std::byte* to = vertices.data() + element.firstVertex * stride;
    bool isFaded = element.alpha != 1;
    for (const UiVertex& vertex : buffer.Vertices()) {
        std::memcpy(to, &vertex, commonSize);
        Vector3 position = element.matrix.Point(vertex.position);
        // Relies on the position being first in UiVertex, and replaces the copied one by its place
        // on the canvas.
        std::memcpy(to, &position, sizeof position);
        if (!element.writesColor) {
            // A mask is as large as its picture, however faint that is shown.
            std::memset(to + offsetof(UiVertex, color), 255, sizeof(Color32));
        } else if (isFaded) {
            // An alpha byte of 200 at 0.25 becomes 50. The clamp keeps the result within a byte.
            float alpha = float(vertex.color.a) * std::clamp(element.alpha, 0.f, 1.f);
            to[offsetof(UiVertex, color) + 3] = std::byte(std::lrintf(alpha));
        }
        std::byte* extra = to + commonSize;
        for (const Channel& channel : channels) {
            if (!(extraChannels & channel.flag)) continue;
            std::memcpy(extra, reinterpret_cast<const std::byte*>(&vertex) + channel.offset,
                        std::size_t(channel.element.Size()));
            extra += channel.element.Size();
        }
        to += stride;
    }
}

void CanvasPicture::Finish(Batch& batch) {
    Ref<Material>& material = batch.look.material;
    // Filled in only now, as a null material is what tells GoesWith that textures may be mixed. It
    // goes into the look itself, where Record and IsAtRest read it.
    if (!material)
        material = ownMaterial.Require([] { return New<Material>(Shader::TryFind("Zelk/UI/Default")); });
    batch.drawn = material;
    // A material with a stencil of its own keeps it.
    bool asksNothing = material->GetStencil() == Stencil() && material->WritesColor();
    if (asksNothing && (batch.stencil != Stencil() || !batch.writesColor)) {
        // Others may use the same material, and a stencil set on it directly would mask them as
        // well.
        batch.drawn = New<Material>(material);
        batch.drawn->SetStencil(batch.stencil);
        batch.drawn->SetWritesColor(batch.writesColor);
    }
    batch.valuesVersion = material->Values().Version();
    if (!batch.look.texture && !batch.look.glyphs && batch.writesColor) return;
    batch.properties = std::make_shared<PropertyBlock>();
    if (batch.look.texture) batch.properties->SetTexture(mainTexture, batch.look.texture);
    if (batch.look.glyphs) batch.properties->SetTexture(glyphTexture, batch.look.glyphs);
    if (!batch.writesColor) batch.properties->SetFloat(alphaCut, 0.5f);
}

// Has to be asked before Record, which takes over the present versions and so makes changed
// materials look unchanged. Without batches it is true.
bool CanvasPicture::IsAtRest() const {
    return std::ranges::all_of(batches, [](const Batch& batch) {
        const Ref<Material>& material = batch.look.material;
        return !batch.look.isAlive && material && material->Values().Version() == batch.valuesVersion;
    });
}

// The mesh is in units of the canvas, so a canvas that moves as a whole only needs another toWorld
// and no new vertices.
void CanvasPicture::Record(CommandBuffer& commands, const Matrix4x4& toWorld) {
    for (std::size_t i = 0; i < batches.size(); i++) {
        Batch& batch = batches[i];
        const Ref<Material>& material = batch.look.material;
        if (!material) continue;
        // A copy follows its original.
        std::uint64_t present = material->Values().Version();
        // The exchange stands first so that the version is noted for uncopied materials, too;
        // IsAtRest depends on it.
        if (present != std::exchange(batch.valuesVersion, present) && batch.drawn != material)
            batch.drawn->Values() = material->Values();
        commands.DrawMesh(mesh, toWorld, batch.drawn, int(i), 0, batch.properties);
    }
}

}  // namespace Engine::Detail
