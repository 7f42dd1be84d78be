/*
 * Gathers pictures and labels during a frame and shows them later. DrawTexture and HandleLabel
 * only add to a list, with the place already taken to the world by the matrix of the open scope,
 * which will be closed by the time of drawing. Textures are drawn by a render pass of the main
 * camera, then `forget` empties their list. PlaceLabels turns labels into Text objects on a canvas
 * and empties its list itself. DrawRect alone draws its lines directly.
 */
#include "zelk/debug/GizmosUtil.h"

#include <limits>

#include "engine/graphics/Kept.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Mesh.h"
#include "engine/rendering/Camera.h"
#include "engine/rendering/RenderPass.h"
#include "engine/scene/FrameLoop.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Text.h"
#include "zelk/debug/DebugDrawExt.h"
#include "zelk/debug/GizmosDraw.h"

namespace Zelk::GizmosUtil {
namespace {

// Of this frame.
struct ShownTexture {
    Ref<Texture> texture;
    Matrix4x4 place;
};
std::vector<ShownTexture> textures;

struct Label {
    std::string text;
    Vector3 place;
    float size;
    Color color;
};
std::vector<Label> labels;

class TexturePass final : public RenderPass {
public:
    TexturePass() : RenderPass(PassEvent::AfterRendering) {}
    void Execute(PassContext& context) override {
        Ref<Material> drawn =
            opaqueMaterial.Require([] { return New<Material>(Shader::TryFind("Unlit/Texture")); });
        for (const auto& [texture, place] : textures) {
            // A block for each draw, so that one material can serve different textures.
            auto properties = std::make_shared<PropertyBlock>();
            properties->SetTexture("_MainTex", texture);
            context.commands.DrawMesh(square.Require(MakeSquare), place, drawn, 0, 0, properties);
        }
    }

private:
    // One unit wide and high around zero, so the scale in a texture's matrix is its size in the
    // scope's units. The Uv0 list has the order of the corners, with (0, 0) at the lower left.
    static Ref<Mesh> MakeSquare() {
        auto mesh = New<Mesh>("Square");
        mesh->Set(
            VertexAttribute::Position,
            std::vector<Vector3>{{-0.5f, -0.5f, 0}, {-0.5f, 0.5f, 0}, {0.5f, 0.5f, 0}, {0.5f, -0.5f, 0}});
        mesh->Set(VertexAttribute::Uv0, std::vector<Vector2>{{0, 0}, {0, 1}, {1, 1}, {1, 0}});
        mesh->SetTriangles(std::vector{0, 1, 2, 0, 2, 3});
        return mesh;
    }

    Kept<Material> opaqueMaterial;
    Kept<Mesh> square;
};
TexturePass texturePass;

// Below the lines.
const RenderFeature feature(999, [](Camera& camera, std::vector<RenderPass*>& passes) {
    // Other cameras would show the pictures too, so they get no pass. Neither does a frame without
    // textures.
    if (!textures.empty() && Camera::Main() == &camera) passes.push_back(&texturePass);
});
// Has to come after the pass has read the list. Without it, pictures would stay and the list would
// grow with each frame.
const FrameStep forget(FrameMoment::Render, 1000, [] { textures.clear(); });

/// The labels lie on a canvas of their own, below all others. It goes with its scene.
Ref<SceneObject> canvas;

// Makes a label only when the number equals the count of children, so numbers must rise from 0
// without a gap. With two children, 0 and 1 are used again and 2 makes the third.
Text& LabelAt(int number) {
    if (number == canvas->GetTransform()->ChildCount()) {
        Ref<Text> text = SceneObject::CreateRect("Label", canvas->GetTransform())->AddComponent<Text>();
        text->SetRaycastTarget(false);
        // No size of its own: centred and unwrapped, the text spreads evenly around its anchor.
        text->GetRect().SetSizeDelta({});
    }
    const Ref<SceneObject>& label = canvas->GetTransform()->Child(number)->GetSceneObject();
    // It may have been hidden by a frame with fewer labels.
    label->SetActive(true);
    return label->GetComponent<Text>();
}

void PlaceLabels() {
    // Once there is a canvas, a frame without labels still has to go on, to hide the old ones.
    if (labels.empty() && !canvas) return;
    // True for the first label, and again when the canvas has gone with its scene.
    if (!canvas) {
        canvas = SceneObject::CreateRect("Labels");
        canvas->AddComponent<Canvas>()->SetSortingOrder(std::numeric_limits<std::int16_t>::min());
    }
    canvas->GetComponent<Canvas>().FitToScreen();
    float height = static_cast<RectTransform&>(*canvas->GetTransform()).Size().y;
    int used = 0;
    if (Ref<Camera> camera = Camera::Main()) {
        Vector3 up = camera->GetTransform()->Up();
        for (const Label& label : labels) {
            Vector3 place = camera->WorldToViewport(label.place);
            // Points behind the camera would also get a place on the screen. Skipped before `used`
            // rises, so the numbers stay without gaps.
            if (place.z < camera->nearClip) continue;
            Text& text = LabelAt(used++);
            // Viewport places run from 0 to 1 like anchors, so on a canvas that fits the screen
            // they can be used as they are: (0.5, 0.5) is the middle.
            text.GetRect().SetAnchorMin(place.Xy());
            text.GetRect().SetAnchorMax(place.Xy());
            text.GetRect().SetAnchoredPosition({});
            text.SetText(label.text);
            text.SetColor(label.color);
            // A copy, so that the size and colour of one label do not get into the shared style.
            TextStyle style = HandleLabelGuiStyle();
            // Measures how far apart the label's place and a point `size` above it appear. On a
            // canvas 1080 high, 0.50 and 0.55 give 54; farther away, the letters shrink.
            style.size = (camera->WorldToViewport(label.place + up * label.size).y - place.y) * height;
            text.SetStyle(style);
        }
    }
    // With five children and three used, hides 3 and 4. Without a main camera none is used, so all
    // are hidden.
    for (int i = used; i < canvas->GetTransform()->ChildCount(); i++)
        canvas->GetTransform()->Child(i)->GetSceneObject()->SetActive(false);
    // Also without a camera, or the labels would pile up until there is one.
    labels.clear();
}
// A label added after this step waits for that of the next frame.
const FrameStep placeLabels(FrameMoment::Layout, std::numeric_limits<int>::min(), PlaceLabels);

}  // namespace

void DrawRect(const Rect& rect) {
    // Never begun, so its own colour does not count: the lines take colour and matrix from the
    // scope that is open.
    GizmosDraw lines;
    DebugDrawExt::DrawRect(lines, rect);
}

void DrawTexture(const Ref<Texture>& tex, Vector2 center, float scale) {
    // Keeps the proportions: 512 x 256 pixels at scale 2 become 2 wide and 1 high.
    float height = scale * float(tex->Height()) / float(tex->Width());
    textures.push_back({tex, GizmosDraw::DrawnMatrix() *
                                 Matrix4x4::Compose({center.x, center.y, 0}, {}, {scale, height, 1})});
}

void HandleLabel(Vector3 position, std::string_view label, float fontSize, Color color) {
    // Copies the text, so the caller's may end before the label is shown.
    labels.push_back({std::string(label), GizmosDraw::DrawnMatrix().Point(position), fontSize, color});
}

void HandleLabel(Vector3 position, std::string_view label, float fontSize) {
    HandleLabel(position, label, fontSize, GizmosDraw::DrawnColor());
}

TextStyle& HandleLabelGuiStyle() {
    // Read when the labels are placed, so a change also counts for those already waiting.
    static TextStyle guiStyle{.isRich = false,
                              .horizontal = HorizontalAlignment::Center,
                              .vertical = VerticalAlignment::Middle,
                              .isWrapped = false,
                              .outlineColor = Color::White(),
                              .outlineWidth = 0.1f};
    return guiStyle;
}

}  // namespace Zelk::GizmosUtil
