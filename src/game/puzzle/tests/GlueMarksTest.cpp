/*
 * Checks what the player sees of glue: the marks that a hint lays over a tab and its place, and
 * the mesh of the ring. The first test builds a canvas with a prototype mark, opens a kit and then
 * looks after every change which objects have a mark over them. Frames have to pass in between, as
 * marks come and go over time.
 */
#include "engine/graphics/Mesh.h"
#include "engine/rendering/MeshRenderer.h"
#include "engine/scene/Instantiate.h"
#include "engine/ui/Graphic.h"
#include "game/puzzle/ModelPartsGlue.h"
#include "game/puzzle/ModelPartsGlueSimplePolygon.h"
#include "game/puzzle/ModelPartsHintMarkManager.h"
#include "game/puzzle/tests/KitTest.h"
#include "zelk/app/program/ApplicationUtil.h"
#include "zelk/app/time/TimeManager.h"
#include "zelk/scene_objects/FindObjects.h"
#include "zelk/ui/effects/UIFollowTarget.h"

using namespace Engine;

namespace {

class GlueMarksTest : public KitTest {
protected:
    void SetUp() override {
        Zelk::ApplicationUtil::Initialize();
        Zelk::TimeManager::Instance();  // Moves what comes and goes.
    }

    /// The marks that can be seen, by the objects that they lie over.
    std::map<std::string, Ref<SceneObject>> Marks() {
        std::map<std::string, Ref<SceneObject>> marks;
        // Keyed by the part that holds the target, so two marks over the same part count once.
        for (const Ref<Zelk::UIFollowTarget>& follower : Scenes::FindAll<Zelk::UIFollowTarget>())
            marks[Zelk::Parent(follower->target)->Name()] = follower->GetSceneObject();
        return marks;
    }
};

TEST_F(GlueMarksTest, AHintMarksTheTabAndItsPlace) {
    Instantiate(SceneFile::ReadTemplate(ReadYaml(R"(
Marks:
  +Canvas:
  +ModelPartsHintMarkManager: {prototype: Mark}
  Mark: {rect: centre 0 0 40 40, +Picture: }
)",
                                                 "Marks.yaml")));
    Open(R"(
Kit:
  +ModelPartsBase:
  Floor: {model: bench, +ModelParts: }
  Roof:
    model: bench
    +ModelParts:
    Tab: {+ModelPartsGlue: {target: Floor, angle: 30, color: "#FF0000"}}
  Wall:
    model: bench
    +ModelParts:
    Tab: {+ModelPartsGlue: {target: Floor}}
)");
    Ref<ModelParts> roof = Part("Roof");
    roof->ShowHint(true);
    roof->ShowHint(true);
    Step(2);
    EXPECT_TRUE(roof->IsShowedHint());
    auto marks = Marks();
    ASSERT_EQ(marks.size(), 2u);
    for (const char* place : {"Roof", "Floor"}) {
        // Both marks take the colour and the angle from the tab in the kit.
        EXPECT_EQ(marks[place]->GetComponent<Graphic>().GetColor(), Color(1, 0, 0, 1)) << place;
        EXPECT_NEAR(marks[place]->GetTransform()->LocalRotation().ToEuler().z, 30, 0.01f) << place;
    }

    // The place shows whether the part is turned the right way.
    roof->ShowTargetHint(false);
    Step(2);
    EXPECT_EQ(Marks().size(), 1u);
    roof->GetSceneObject()->SetActive(false);
    Step(2);
    EXPECT_EQ(Marks().size(), 0u);
    // The mark comes back without a new ShowHint, and the one switched off by ShowTargetHint stays
    // away: one, not two.
    roof->GetSceneObject()->SetActive(true);
    Step(2);
    EXPECT_EQ(Marks().size(), 1u);
    roof->ShowHint(false);
    Step(2);
    EXPECT_EQ(Marks().size(), 0u);

    // A colour is drawn once, and stays.
    Ref<ModelPartsGlue> tab = Part("Wall")->Glues[0];
    // This tab has no colour in the kit. It has to have an opaque one even after ShowHint(false),
    // and showing the hint must not draw another.
    Part("Wall")->ShowHint(false);
    Color drawn = tab->color;
    EXPECT_EQ(drawn.a, 1);
    Part("Wall")->ShowHint(true);
    EXPECT_EQ(tab->color, drawn);
    DestroyNow(Part("Wall")->GetSceneObject());
    Step(2);
    // The roof's hint is off by now, so the mark that is left comes from the hint of the destroyed
    // wall.
    EXPECT_EQ(Marks().size(), 1u);
}

TEST_F(GlueMarksTest, RingsAreOpenAtOneSide) {
    Ref<SceneObject> object = SceneObject::Create("Ring");
    Ref<ModelPartsGlueSimplePolygon> ring = object->AddComponent<ModelPartsGlueSimplePolygon>();
    // The ring starts with a whole number as its rotation; 0 is set next so that the first point
    // is known.
    EXPECT_EQ(ring->rot, std::floor(ring->rot));
    ring->rot = 0;
    ring->size = 0.4f;
    Step();
    Ref<Mesh> mesh = object->GetComponent<MeshRenderer>().GetMesh();
    ASSERT_TRUE(mesh);
    std::vector<Vector3> places = mesh->Positions();
    std::vector<Vector4> widths = mesh->Get(VertexAttribute::Uv1);
    // One vertex at index 0 and two runs of 32. Neighbours in a run are joined by two triangles,
    // and as the last is not joined to the first, there are 31 x 2 = 62.
    ASSERT_EQ(places.size(), 65u);
    EXPECT_EQ(mesh->Indices().size(), 3 * 62u);
    EXPECT_LT(Distance(places[1], {0, 1, 0}), 1e-5f);
    // The gap: the first and the last point of a run are far apart.
    EXPECT_GT(Distance(places[1], places[32]), 1);
    for (std::size_t i = 1; i <= 32; i++) {
        // The two runs share their positions; only the second number of Uv1, 0 or 1, tells them
        // apart, while the first carries the size.
        EXPECT_EQ(places[i], places[i + 32]);
        EXPECT_EQ(widths[i], Vector4(0.4f, 0, 0, 0));
        EXPECT_EQ(widths[i + 32], Vector4(0.4f, 1, 0, 0));
    }
    ring->show = false;
    ring->Validate();
    // The same mesh is emptied, so whoever holds it sees the change.
    EXPECT_TRUE(mesh->Positions().empty());
}

}  // namespace
