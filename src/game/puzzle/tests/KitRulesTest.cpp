/*
 * Checks the rules by which a kit is put together: which part may come next, how sub-assemblies
 * nest, where parts snap to and what glue adds to all this. Each test writes a small kit as YAML,
 * opens it through KitTest and then asks the parts and the registry. Place does not ask whether a
 * part may be placed, so the tests can reach any state directly. The names in the YAML are the
 * ones that Part and Place look for.
 */
#include "game/puzzle/ModelPartsGlue.h"
#include "game/puzzle/NextModelParts.h"
#include "game/puzzle/tests/KitTest.h"
#include "zelk/core/numbers/RandExt.h"
#include "zelk/scene_objects/FindObjects.h"

using namespace Engine;
using testing::ElementsAre;

namespace {

class KitRulesTest : public KitTest {
protected:
    /// Of its ghost, what the player sees.
    bool IsShownAsNext(std::string_view name) const {
        // The ghost is a clone under the dummy of the part, hence the suffix in the path. The
        // whole hierarchy counts, as a switched-off parent hides it too.
        return Zelk::Find<NextModelParts>(Part(name)->Dummy(), "/" + std::string(name) + "(Clone)")
            ->GetSceneObject()
            ->IsActiveInHierarchy();
    }
    // In the order of the parts list, with a space after each name; that is why the expected texts
    // end with one.
    std::string WhatIsNext() const {
        std::string names;
        for (const auto& part : kit.partsList)
            if (IsShownAsNext(part->GetSceneObject()->Name())) names += part->GetSceneObject()->Name() + " ";
        return names;
    }
};

TEST_F(KitRulesTest, PartsWaitForWhatTheyStandOnAndMakeWay) {
    Open(R"(
Kit:
  +ModelPartsBase:
  Floor: {model: bench, +ModelParts: }
  Table: {model: bench, +ModelParts: {dependentList: [Floor], obstacleList: [Roof]}}
  Walls: {model: bench, +ModelParts: {dependentList: [Floor, Floor]}}
  Roof: {model: bench, +ModelParts: {dependentList: [Walls]}}
  Old: {active: false, model: bench, +ModelParts: }
)");
    // Old is switched off, so it is not counted among the parts and is even taken out of the kit.
    EXPECT_EQ(kit.partsList.size(), 4u);
    EXPECT_FALSE(Zelk::TryFind(kit.root, "Old"));
    Step(2);
    EXPECT_EQ(WhatIsNext(), "Floor ");
    Place("Floor");
    Step();
    // Both stand on the floor alone. The roof still waits for the walls, and as it is not placed,
    // it does not block the table.
    EXPECT_EQ(WhatIsNext(), "Table Walls ");
    Place("Walls");
    Place("Roof");
    Step();
    // The roof now stands in the way of the table, so nothing can follow although the kit is
    // unfinished. Taking it off again is the only way on.
    EXPECT_EQ(WhatIsNext(), "");
    EXPECT_FALSE(registry->IsCompletedAll());
    registry->RemovePlaced(Part("Roof"));
    Place("Table");
    Step();
    EXPECT_EQ(WhatIsNext(), "Roof ");
    registry->AddPlaced(Part("Roof"));
    EXPECT_TRUE(registry->IsCompletedAll());
    EXPECT_EQ(registry->Find(Part("Roof")->Id()), Part("Roof"));
    // An id that no part has gives an empty reference, not an error.
    EXPECT_FALSE(registry->Find("roof"));
}

TEST_F(KitRulesTest, SubAssembliesAreFinishedByThemselvesFirst) {
    Open(R"(
Kit:
  +ModelPartsBase: {UIPriority: 1}
  Body: {model: bench, +ModelParts: }
  Bogie:
    model: bench
    +ModelParts: {UIPriority: 2}
    +ModelPartsBase: {UIPriority: 5}
    Small: {model: bench, +ModelParts: {UIPriority: -1}}
    # Stands on the bogie itself.
    Wheel: {model: bench, +ModelParts: {dependentList: [Bogie]}}
    Wheel2: {model: bench, +ModelParts: }
)");
    Ref<ModelPartsBase> bogie = Part("Bogie")->SelfOrParentModelBase();
    // The inner base comes before the one that contains it.
    EXPECT_THAT(kit.baseList, ElementsAre(bogie, kit.root));
    // The higher UIPriority comes first, and equal ones keep the order of the kit: Wheel and
    // Wheel2 before Small with -1. The bogie is a part of the root here, while its own base lists
    // only what is inside it.
    EXPECT_THAT(kit.root->Parts(), ElementsAre(Part("Bogie"), Part("Body")));
    EXPECT_THAT(bogie->Parts(), ElementsAre(Part("Wheel"), Part("Wheel2"), Part("Small")));
    EXPECT_EQ(bogie->ParentModelBase(), kit.root);

    // The root is the current base at first, and parts of another base cannot be placed.
    EXPECT_FALSE(registry->IsPlacable(Part("Wheel")));
    registry->SetCurrentBase(bogie);
    // The wheel depends on the bogie, which is not placed. That does not hold it back, because the
    // bogie is the very base that is being built.
    EXPECT_TRUE(registry->IsPlacable(Part("Wheel")));
    // IsCompleted asks for the parts inside, not whether the part itself is placed: the body has
    // none and counts as complete at once.
    EXPECT_FALSE(registry->IsCompleted(Part("Bogie")));
    EXPECT_TRUE(registry->IsCompleted(Part("Body")));
    for (const char* name : {"Wheel", "Wheel2", "Small", "Body"}) Place(name);
    EXPECT_TRUE(registry->IsCompleted(Part("Bogie")));
    // Holds without the bogie being placed, unlike IsCompletedAll below.
    EXPECT_TRUE(registry->IsCompleted(kit.root));
    EXPECT_FALSE(registry->IsCompletedAll());  // The bogie is still in the player's hands.
    registry->AddPlaced(Part("Bogie"));
    EXPECT_TRUE(registry->IsCompletedAll());

    // The pictures of the finished sub-assembly are taken of a complete copy, the ghosts show single parts.
    Ref<SceneObject> copy = kit.copiedBaseDict.Get(bogie);
    EXPECT_FALSE(copy->IsActive());
    // The bogie itself and its three parts.
    EXPECT_EQ(copy->GetComponentsInChildren<ModelParts>(true).size(), 4u);
    EXPECT_EQ(Part("Bogie")->Dummy()->GetComponentsInChildren<ModelParts>(true).size(), 1u);
}

TEST_F(KitRulesTest, AnchorsKeepPartsWhereTheyBelong) {
    Open(R"(
Kit:
  position: [1, 2, 3]
  rotation: 40
  +ModelPartsBase:
  Floor: {model: bench, position: [0, 1, 0], +ModelParts: {sameId: plank}}
  Door: {model: bench, position: [4, 0, 0], rotation: 90, +ModelParts: {sameId: plank}}
  Window: {model: bench, +ModelParts: }
  Wall: {model: bench, +ModelParts: }
)");
    // Parts with the same sameId can stand in for each other, and none lists itself. Window and
    // Wall both have no sameId, which does not make them a pair.
    EXPECT_THAT(Part("Floor")->ExchangableItems, ElementsAre(Part("Door")));
    EXPECT_THAT(Part("Wall")->ExchangableItems, ElementsAre());

    Ref<ModelParts> door = Part("Door");
    Vector3 place = door->GetTransform()->Position(), center = door->BoundsCenter();
    EXPECT_LT(Distance(center, door->DummyBoundsCenter()), 1e-4f);
    Ref<SceneObject> tray = SceneObject::Create("Tray");
    // Parent, position and scale all change, so that each of them has to be put right below.
    door->GetTransform()->SetParent(tray->GetTransform());
    door->GetTransform()->SetLocalPosition({9, 9, 9});
    door->GetTransform()->SetLocalScale(Vector3::One() * 3);

    // The kit turns while the door is away. The door has to go to its place within the kit, not
    // back to where it was in the world.
    kit.root->GetTransform()->SetLocalRotation(Quaternion::Euler({0, 130, 0}));
    door->AdjustDummyTransform();
    EXPECT_EQ(door->GetTransform()->Parent(), kit.root->GetTransform());
    EXPECT_LT(Distance(door->GetTransform()->LocalPosition(), {4, 0, 0}), 1e-4f);
    EXPECT_LT(Distance(door->GetTransform()->LossyScale(), Vector3::One()), 1e-4f);
    // Shows that the turn was followed: the local place is the old one, the place in the world is
    // not.
    EXPECT_GT(Distance(door->GetTransform()->Position(), place), 1);
    // Gives back what the part had before the adjustment, including the tray as its parent.
    door->RevertAdjustDummyTransform();
    EXPECT_EQ(door->GetTransform()->Parent(), tray->GetTransform());
    EXPECT_LT(Distance(door->GetTransform()->LocalPosition(), {9, 9, 9}), 1e-4f);
    EXPECT_LT(Distance(door->GetTransform()->LocalScale(), Vector3::One() * 3), 1e-4f);

    EXPECT_FALSE(door->IsEmptyParts());
    door->GetSceneObject()->SetActive(false);
    // With its object switched off the part counts as empty, unless the argument asks to include
    // what is inactive.
    EXPECT_TRUE(door->IsEmptyParts());
    EXPECT_FALSE(door->IsEmptyParts(true));
}

TEST_F(KitRulesTest, GluedPartsHangWhereTheyAreGlued) {
    Open(R"(
Kit:
  +ModelPartsBase:
  Pole: {}
  Floor: {model: bench, Spot: {position: [1, 0, 0]}, +ModelParts: }
  Wall: {model: bench, Spot: {}, +ModelParts: }
  Roof:
    model: bench
    position: [0, 3, 0]
    +ModelParts:
    Tab: {position: [0, 0, 1], +ModelPartsGlue: {target: Floor/Spot, angle: 30, color: "#FF0000"}}
    Tab2: {+ModelPartsGlue: {target: Wall/Spot}}
  Flag:
    model: bench
    +ModelParts:
    Tab: {+ModelPartsGlue: {target: Pole}}
)");
    Ref<ModelParts> roof = Part("Roof");
    // Follows from the glue alone, in the order of the tabs, as the kit has no dependentList. The
    // pole is no part, so the flag depends on nothing.
    EXPECT_THAT(roof->Dependents, ElementsAre(Part("Floor"), Part("Wall")));
    // The ghost hangs below the wall, the target of the last tab.
    EXPECT_EQ(roof->Dummy()->GetTransform()->Parent()->Parent(), Part("Wall")->GetTransform());
    EXPECT_THAT(Part("Flag")->Dependents, ElementsAre());

    // A twin of the tab lies where it is glued, and goes along.
    auto twins = Part("Floor")->GetSceneObject()->GetComponentsInChildren<ModelPartsGlueDestenation>();
    ASSERT_EQ(twins.size(), 1u);
    EXPECT_EQ(twins[0]->Source, roof);
    EXPECT_EQ(twins[0]->GlueSource, roof->Glues[0]);
    // The twin has the place of the tab, not of the spot: the roof at (0, 3, 0) plus (0, 0, 1).
    // Moving the floor by 5 takes it along.
    EXPECT_LT(Distance(twins[0]->GetTransform()->Position(), {0, 3, 1}), 1e-4f);
    Part("Floor")->GetTransform()->SetPosition({5, 0, 0});
    EXPECT_LT(Distance(twins[0]->GetTransform()->Position(), {5, 3, 1}), 1e-4f);
    // The twin must not be a tab itself, or it would be taken for glue in its own right.
    EXPECT_FALSE(twins[0]->GetSceneObject()->TryGetComponent<ModelPartsGlue>());
}

TEST_F(KitRulesTest, GlueThatCannotHoldIsTold) {
    Open(R"(
Kit:
  +ModelPartsBase:
  Floor: {model: bench, +ModelParts: , Tab: {+ModelPartsGlue: {target: Floor/Spot}}, Spot: {}}
  Bogie: {model: bench, +ModelParts: , +ModelPartsBase: , Wheel: {model: bench, +ModelParts: , Spot: {}}}
  Roof: {model: bench, +ModelParts: , Tab: {+ModelPartsGlue: {target: Wheel/Spot}}}
)");
    // The floor is glued to itself and so would have to wait for itself.
    EXPECT_FALSE(registry->IsPlacable(Part("Floor")));
    // Other messages may be there as well, since the roof is glued to a wheel of another
    // sub-assembly.
    EXPECT_THAT(errors, testing::Contains(testing::StartsWith("のりしろ先が同じパーツを指している Tab")));
    errors.clear();
}

// Nothing has been read into the scene here.
TEST_F(KitRulesTest, WithoutAKitThereIsNoPuzzle) { EXPECT_THROW(PuzzleKit::Open(), InvalidOperationError); }

}  // namespace
