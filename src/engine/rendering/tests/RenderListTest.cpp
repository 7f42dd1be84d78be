/*
 * Checks which renderers a RenderList finds, in what order, and what it draws for them. Objects
 * have names of one character, and Find joins the names of the items, opaque ones before
 * transparent ones, so one string states both the choice and the order. The later tests look at
 * the list itself: the draw commands it writes, the mesh it picks by apparent size, and the memory
 * that whole frames take.
 */
#include "engine/rendering/RenderList.h"

#include "engine/base/tests/Allocations.h"
#include "engine/rendering/DetailGroup.h"
#include "engine/rendering/tests/RenderingTest.h"

namespace Engine {
namespace {

using testing::ElementsAre;

class RenderListTest : public RenderingTest {
protected:
    /// From the origin along z, 90 degrees wide and high.
    static std::string Find(RenderQuery query = {}) {
        // Replaces the projection of the query that was passed in. With 90 degrees the view
        // reaches as far sideways and up as it is deep: at z = 30 from -30 to 30. It begins at z =
        // 1 and ends at z = 100.
        query.projection = Matrix4x4::Perspective(90, 1, 1, 100);
        RenderList list;
        list.Find(query);
        std::string names;
        for (const auto* items : {&list.Opaque(), &list.Transparent()})
            for (const RenderItem& item : *items) names += item.renderer->GetSceneObject()->Name();
        return names;
    }
    // A square without a material is still found, among the opaque items.
    static Ref<MeshRenderer> Add(const char* name, Vector3 place, const Ref<Material>& material = nullptr) {
        Ref<MeshRenderer> renderer = MakeSquare(place, material);
        renderer->GetSceneObject()->SetName(name);
        return renderer;
    }
};

TEST_F(RenderListTest, HoldsWhatTouchesTheView) {
    Add("A", {0, 0, 10});
    Add("B", {10.9f, 0, 20});
    // The square spans x from 29.5 to 31.5, and the view ends at 30.
    Add("C", {30.5f, 0, 30});  // Across the edge.
    // Spans 41 to 43, where the view ends at 40.
    Add("d", {42, 0, 40});     // Beside it.
    Add("e", {0, 0, -5});      // Behind.
    Add("f", {0, 0, 101});     // Too far.
    // Spans y from -51.9 to -49.9, so a strip of 0.1 lies above the lower edge at -50.
    Add("G", {0, -50.9f, 50});
    Add("h", {0, 0, 60})->SetEnabled(false);
    Add("i", {0, 0, 60})->GetSceneObject()->SetActive(false);
    Add("j", {0, 0, 60})->SetMesh(nullptr);
    // Turned so that a corner reaches into the view.
    Add("K", {71.3f, 0, 70})->GetTransform()->SetRotation(Quaternion::Euler({0, 0, 45}));
    // Unturned, K would begin at x = 70.3, outside the edge at 70. Its half diagonal of 1.41
    // brings the corner to 69.89.
    EXPECT_EQ(Find(), "ABCGK");
    Renderer::Enabled()[0]->GetSceneObject()->SetLayer(3);
    // Layers are a mask of bits, so layer 3 is 1 << 3. The others have stayed in another layer.
    EXPECT_EQ(Find({.layers = 1 << 3}), "A");
    // C stands at exactly 30 and drops out. The object d passes the filter but is still outside
    // the view.
    EXPECT_EQ(Find({.filter = [](const Renderer& each) { return each.WorldBounds().center.z > 30; }}), "GK");
}

TEST_F(RenderListTest, AGroupShowsOneLevelAfterTheOther) {
    Ref<SceneObject> tower = SceneObject::Create("Tower");
    Ref<DetailGroup> group = tower->AddComponent<DetailGroup>();
    group->size = 2;
    // The square 0 belongs to no level, so the group's choice leaves it alone.
    Ref<MeshRenderer> always = Add("0", {}), fine = Add("1", {}), plain = Add("2", {});
    for (const auto& each : {always, fine, plain}) each->GetTransform()->SetParent(tower->GetTransform());
    group->SetLevels(
        {{.height = 0.1f, .fadeWidth = 0.5f, .renderers = {fine}}, {.height = 0.02f, .renderers = {plain}}});
    auto shownAt = [&](float distance, const RenderQuery& query = {}) {
        tower->GetTransform()->SetPosition({0, 0, distance});
        return Find(query);
    };
    // It fills the view's height at a distance of one metre.
    EXPECT_EQ(shownAt(1.5f), "01");
    // At distance d the view is 2d high, so a size of 2 fills 1 / d of it. At 5 that is 0.2, above
    // the first limit, yet the second level already fades in beside the first. At 11 it is 0.09
    // and at 60 it is 0.017, below both limits.
    EXPECT_EQ(shownAt(5), "012");
    EXPECT_EQ(shownAt(11), "02");
    EXPECT_EQ(shownAt(60), "0");
    EXPECT_EQ(shownAt(60, {.keepsSmallGroups = true}), "02");
    // Levels count from 0, so this is the plain one, shown however near the tower is.
    group->forcedLevel = 1;
    EXPECT_EQ(shownAt(1.5f), "02");
    // Without its group nothing is chosen: both levels show, even with a forced level set and at a
    // distance that hid them before.
    group->SetEnabled(false);
    EXPECT_EQ(shownAt(60), "012");
}

TEST_F(RenderListTest, IsInDrawingOrder) {
    Ref<Material> red = Paint(Color::Hex(0xff0000)), glass = Paint({0, 1, 0, .5f}, "queue transparent"),
                  late = New<Material>(red);
    late->SetRenderQueue(RenderQueue::cutout);
    // Each name is the expected place, and the objects are added out of order. Opaque ones go from
    // near to far, the cutout queue follows although it is nearest, and glass goes from far to
    // near. Sorting layer and sorting order outrank distance: 4 is the nearest glass and still
    // first, 8 the farthest and still last.
    Add("5", {0, 0, 30}, glass);
    Add("6", {0, 0, 20}, glass);
    Add("8", {0, 0, 90}, glass)->sortingOrder = 1;
    Add("7", {0, 0, 10}, glass);
    Add("4", {0, 0, 9}, glass)->sortingLayer = -1;
    Add("3", {0, 0, 5}, late);
    Add("2", {0, 0, 50}, red);
    Add("1", {0, 0, 40}, red);
    EXPECT_EQ(Find(), "12345678");
    // Those with the same texture stand together.
    Ref<Material> poster = New<Material>(red);
    poster->SetMainTexture(Texture::White());
    Add("a", {0, 0, 45}, poster);
    Add("b", {0, 0, 35}, poster);
    // By distance alone it would be b, 1, a, 2. Each pair stays in order from near to far, and
    // either pair may come first.
    EXPECT_THAT(Find(), testing::AnyOf("12ba345678", "ba12345678"));
}

TEST_F(RenderListTest, DrawsPartsWithTheirMaterials) {
    Ref<Material> first = Paint(Color::White()), last = Paint(Color::White()), shadow = Paint(Color::Black());
    Ref<MeshRenderer> renderer = Add("A", {0, 0, 10});
    // The square has one part of its own, so these make three parts for two materials. The last
    // material serves the parts left over.
    renderer->GetMesh()->SetTriangles(std::vector<int>{0, 1, 2}, 1);
    renderer->GetMesh()->SetTriangles(std::vector<int>{0, 1, 2}, 2);
    renderer->SetSharedMaterials({first, last});
    renderer->Properties().SetFloat("_Wind", 3);
    RenderList list;
    list.Find({.projection = Matrix4x4::Perspective(90, 1, 1, 100)});
    for (const Ref<Material>& replacement : {Ref<Material>(), shadow}) {
        CommandBuffer commands;
        list.DrawOpaque(commands, replacement);
        std::vector<Ref<Material>> materials(3);
        for (const Command& command : commands.List()) {
            // Throws if the list holds any other kind of command.
            const auto& draw = std::get<Commands::DrawMesh>(command);
            materials.at(draw.subMesh) = draw.material;
            EXPECT_EQ(draw.matrix.Position(), Vector3(0, 0, 10));
            EXPECT_EQ(draw.properties->GetFloat("_Wind"), 3);
        }
        EXPECT_THAT(materials,
                    replacement ? ElementsAre(shadow, shadow, shadow) : ElementsAre(first, last, last));
    }
}

TEST_F(RenderListTest, ShowsLessFromAfar) {
    Ref<MeshRenderer> renderer = Add("A", {0, 0, 10});
    Ref<Mesh> near = renderer->GetMesh(), far = Square();
    renderer->SetMesh(near, far);
    // The view pushes the square, which already stands at z = 10, farther away by the given
    // distance. At 20 it fills about 14% of a 40 degree view's height, at 110 about 2.5%. Through
    // 5 degrees it is about 21% even at 110, while the sun's view, 100 high, leaves it 2%.
    auto shown = [](float distance, const Matrix4x4& projection) {
        RenderList list;
        list.Find({.view = Matrix4x4::Translate({0, 0, distance}), .projection = projection});
        return Ref<Mesh>(list.Opaque().at(0).mesh);
    };
    Matrix4x4 eye = Matrix4x4::Perspective(40, 1, 1, 1000),
              binoculars = Matrix4x4::Perspective(5, 1, 1, 1000);
    EXPECT_EQ(shown(10, eye), near);
    EXPECT_EQ(shown(100, eye), far);
    EXPECT_EQ(shown(100, binoculars), near);
    // The sun sees the whole board.
    EXPECT_EQ(shown(10, Matrix4x4::Orthographic(-90, 90, -50, 50, 0, 100)), far);
}

TEST_F(RenderListTest, ASteadyFrameAllocatesNothing) {
    // The driver takes memory as it likes.
    GraphicsDevice::Shutdown();
    MakeCamera()->smoothsEdges = true;
    Ref<Material> material = Paint(Color::White()), glass = Paint(Color::White(), "queue transparent");
    for (int i = 0; i < 40; i++)
        Add("A", {0, 0, float(i + 5)}, i % 2 ? material : glass)->Properties().SetFloat("_Wind", 1);
    // Lets buffers that are kept from frame to frame grow to their size before counting begins.
    for (int i = 0; i < 20; i++) Step();
    Allocations allocations;
    for (int i = 0; i < 10; i++) {
        // Moving one object in each frame changes the order, so the sorting has work to do.
        Renderer::Enabled()[std::size_t(i)]->GetTransform()->SetPosition({0, 0, float(30 - i)});
        Step();
    }
    EXPECT_EQ(allocations.Count(), 0);
    // The check above doesn't end the test when it fails, so the device is started again for those
    // that follow.
    GraphicsDevice::Start();
}

}  // namespace
}  // namespace Engine
