/*
 * Checks how graphics build their meshes, let modifiers change them, take touches and reach the
 * screen. Small components are registered under test names, so that scenes written as YAML can add
 * them with a plus sign. A test reads such a scene, steps frames and then looks at how often a
 * mesh was asked for, at the vertices of DrawnMesh or at pixels of the frame. Meshes are made
 * during a step, so a change shows in the counts only after the next one.
 */
#include "engine/ui/Graphic.h"

#include "engine/base/tests/Allocations.h"
#include "engine/ui/MeshBuffer.h"
#include "engine/ui/Modifiers.h"
#include "engine/ui/Picture.h"
#include "engine/ui/tests/UiTest.h"

namespace Engine {
namespace {

/// Counts how often it is asked for its mesh.
class Counter : public Graphic {
public:
    static const Type<Counter> type;
    void Populate(MeshBuffer& mesh) override {
        count++;
        UiVertex vertex;
        vertex.color = Color32(GetColor());
        mesh.AddQuad(vertex, GetRect().Rect(), {0, 0, 1, 1});
        // Sets a mark in the middle of the work it asks for, to show that such a mark is neither
        // lost nor served within the same frame.
        if (marksItself) MarkDirty(GraphicPart::Vertices);
    }
    // Sets the count back to zero as it returns it, so each check sees only the calls since the
    // last one.
    int Take() { return std::exchange(count, 0); }
    int count = 0;
    bool marksItself = false;
};
const Type<Counter> Counter::type{"TestCounter", Graphic::type};

class Shift : public Component, public MeshModifier {
public:
    static const Type<Shift> type;
    void ModifyMesh(MeshBuffer& mesh) override {
        // Factor first, then offset: the result depends on the order of two such components, which
        // a test below relies on.
        for (UiVertex& vertex : mesh.Vertices()) vertex.position.x = vertex.position.x * factor + offset;
    }
    float factor = 1, offset = 0;
};
// The fields named here are those that scene text can set.
const Type<Shift> Shift::type{
    "TestShift", Component::type, {{"factor", &Shift::factor}, {"offset", &Shift::offset}}};

class Paint : public Component, public MeshModifier {
public:
    static const Type<Paint> type;
    void ModifyMesh(MeshBuffer& mesh) override {
        // The four numbers are read as a colour by the shader of the channel test: no red, full
        // green, no blue, opaque.
        for (UiVertex& vertex : mesh.Vertices()) vertex.uv2 = {0, 1, 0, 1};
    }
};
const Type<Paint> Paint::type{"TestPaint", Component::type};

class Filter : public Component, public RaycastFilter {
public:
    static const Type<Filter> type;
    // With a camera each point is taken; without one only those left of x = 10.
    bool Takes(Vector2 point, const Ref<Camera>& camera) const override { return camera || point.x < 10; }
};
const Type<Filter> Filter::type{"TestFilter", Component::type};

class GraphicTest : public UiTest {};

TEST_F(GraphicTest, OnlyWhatHasChangedIsMadeAnew) {
    Read(R"(
UI: {+Canvas: , Box: {rect: fill, A: {rect: bottom-left 0 0 10 10, +TestCounter: }, B: {rect: fill, +TestCounter: }}}
)");
    Counter &a = Get<Counter>("Box/A"), &b = Get<Counter>("Box/B");
    auto& box = static_cast<RectTransform&>(*Find("Box")->GetTransform());
    // Each row stands for one frame: both counts are taken, and so emptied, even if the first
    // comparison fails.
    auto expect = [&](const char* what, int ofA, int ofB) {
        Step();
        EXPECT_EQ(a.Take(), ofA) << what;
        EXPECT_EQ(b.Take(), ofB) << what;
    };
    expect("the first frame", 1, 1);
    expect("a still frame", 0, 0);
    a.SetColor(Color::Black());
    expect("a colour", 1, 0);
    a.SetColor(Color::Black());
    expect("the same colour", 0, 0);
    // Only the place changes and no size, so the meshes stay as they are and are merely drawn
    // elsewhere.
    box.SetAnchoredPosition({3, 0});
    expect("a new place", 0, 0);
    EXPECT_EQ(Shown(1, 1).r, 0);
    // The box now reaches from x = 3 to 67, so B still covers this pixel.
    EXPECT_EQ(Shown(63, 1).r, 255);
    // B fills the box and gets narrower with it, while A has a fixed size of 10 x 10 and keeps its
    // mesh.
    box.SetSizeDelta({-10, 0});
    expect("a new size", 0, 1);
    Find("Box")->SetActive(false);
    expect("nothing to see", 0, 0);
    Find("Box")->SetActive(true);
    expect("switched on again", 1, 1);
    b.marksItself = true;
    b.MarkDirty();
    expect("a mark while the mesh is made", 0, 1);
    expect("which counts for the next frame", 0, 1);
}

TEST_F(GraphicTest, AStillScreenAllocatesNothing) {
    std::string text = "UI:\n  +Canvas:\n";
    for (int i = 0; i < 20; i++)
        text += "  Cell" + std::to_string(i) + ": {rect: bottom-left " + std::to_string(i) +
                " 0 10 10, +Plate: , Label: {rect: fill, +Text: {text: はい}}}\n";
    Read(text);
    // The first frames build meshes and letters and may allocate; counting starts after them.
    for (int i = 0; i < 3; i++) Step();
    Allocations allocations;
    for (int i = 0; i < 10; i++) Step();
    EXPECT_EQ(allocations.Count(), 0);
}

TEST_F(GraphicTest, ModifiersWorkInTheirOrder) {
    Read(R"(
UI:
  +Canvas:
  A: {rect: bottom-left 0 0 10 10, +TestCounter: , +TestShift: {factor: 2}, Part: {rect: fill}}
  B: {rect: bottom-left 0 0 10 10, +TestCounter: , +TestShift: {factor: 2, enabled: false}}
)");
    // The corner at x = 10 becomes 20 by the first component and 25 by this one. In the other
    // order it would be (10 + 5) * 2 = 30. B keeps its 10, since a disabled modifier is passed
    // over.
    Ref<Shift> second = Find("A")->AddComponent<Shift>();
    second->offset = 5;
    Step();
    EXPECT_EQ(Get<Graphic>("A").DrawnMesh().Vertices()[2].position, (Vector3{25, 10, 0}));
    EXPECT_EQ(Get<Graphic>("B").DrawnMesh().Vertices()[2].position, (Vector3{10, 10, 0}));
}

TEST_F(GraphicTest, TouchesArriveWhereNothingLetsThemThrough) {
    Read(R"(
UI:
  +Canvas:
  A: {rect: bottom-left 0 0 20 20, +TestFilter: , Inner: {rect: fill, +Picture: {color: "#00000000"}}}
)");
    Step();
    Picture& picture = Get<Picture>("A/Inner");
    EXPECT_TRUE(picture.Contains({5, 5}));  // Although it is transparent.
    // Inside the rectangle of 20 x 20, but refused by the filter on the parent.
    EXPECT_FALSE(picture.Contains({15, 5}));
    EXPECT_FALSE(picture.Contains({5, 25}));
    // Holds at once, without another frame.
    Get<Filter>("A").SetEnabled(false);
    EXPECT_TRUE(picture.Contains({15, 5}));
    // A itself has no graphic, so the picture is the only one listed.
    EXPECT_EQ(Canvas::InOrder()[0]->Graphics(), std::vector<Graphic*>{&picture});
}

TEST_F(GraphicTest, ShadowAndRimDoNotShineThroughAFadingPlate) {
    Read(R"(
UI:
  +Canvas:
  Plate:
    rect: fill 2
    +CanvasGroup: {alpha: 0.5}
    +Plate: {color: "#00FF00", style: {radius: 12, rim: 3, rimColor: "#FF0000", shine: 0, shadowColor: "#0000FF", shadowSize: 6, shadowOffset: [0, -3]}}
)");
    Step();
    Color32 middle = Shown(32, 16);
    // Full green at an alpha of 0.5 gives about 128.
    EXPECT_NEAR(middle.g, 128, 2);
    // These places lie inside the rim, near edges and corners. Were shadow, rim and face blended
    // one after another, blue or red would show through the half transparent green here.
    for (Vector2 place : {Vector2{8, 16}, {32, 8}, {32, 24}, {10, 10}, {53, 22}})
        EXPECT_EQ(Shown(int(place.x), int(place.y)), middle) << place.x << ", " << place.y;
    // On the rim itself red has about half its strength.
    EXPECT_GT(Shown(3, 16).r, 100);
}

TEST_F(GraphicTest, ExtraChannelsReachTheShader) {
    Read(R"(
UI: {+Canvas: {channels: 2}, A: {rect: fill, +TestCounter: , +TestPaint: }}
)");
    Counter& graphic = Get<Counter>("A");
    graphic.SetMaterial(New<Material>(Shader::FromText(R"(
shader Test
vertex
out vec4 colour;
void main() { colour = Uv2; gl_Position = ViewProjection * ObjectToWorld * vec4(Position, 1.0); }
fragment
in vec4 colour;
out vec4 result;
void main() { result = colour; }
)",
                                                       "test.shader")));
    Step();
    // The shader puts out Uv2 as it comes, so green here proves that what Paint wrote has arrived.
    EXPECT_EQ(Shown(5, 5), (Color32{0, 255, 0}));
}

TEST_F(GraphicTest, MeshesBecomeTrianglesAndBack) {
    MeshBuffer mesh;
    mesh.AddQuad({}, {0, 0, 2, 1}, {0, 0, 1, 1});
    std::vector<UiVertex> triangles;
    mesh.GetTriangles(triangles);
    ASSERT_EQ(triangles.size(), 6u);
    mesh.Clear();
    // A lone vertex in front makes sure that the indices of the triangles start after what is
    // already there, at 1 and not at 0.
    mesh.AddVertex({});
    mesh.AddTriangles(triangles);
    EXPECT_EQ(mesh.Indices(), (std::vector<int>{1, 2, 3, 4, 5, 6}));
    Ref<Mesh> written = New<Mesh>();
    mesh.WriteTo(*written);
    EXPECT_EQ(written->VertexCount(), 7);
    // Vertex 0 is the lone one, so vertex 3 is the third of the first triangle: the quad's upper
    // right corner.
    EXPECT_EQ(written->Get(VertexAttribute::Uv0)[3], (Vector4{1, 1, 0, 0}));
    EXPECT_EQ(written->Get(VertexAttribute::Normal)[0], (Vector4{0, 0, -1, 1}));
}

}  // namespace
}  // namespace Engine
