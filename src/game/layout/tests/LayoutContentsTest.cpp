/*
 * Checks what a layout holds: which cars may run together, how near the tracks a structure may
 * stand, and what becomes of structures and trains between being added and being deleted. The
 * fixture makes them as bare scene objects, and frames have to be stepped before physics and tasks
 * show a result. In the last test ReadyLayout has to come before the trains, as these are put on
 * the tracks that Rails() gives after it.
 */
#include "game/layout/LayoutContents.h"

#include <gmock/gmock.h>

#include "engine/physics/BoxCollider.h"
#include "engine/physics/Rigidbody.h"
#include "game/layout/PlacedModel.h"
#include "game/railway/TrainCoach.h"
#include "game/railway/TrainController.h"
#include "game/railway/tests/RailwayTest.h"
#include "zelk/core/objects/SingletonUtil.h"

using namespace Engine;
using testing::ElementsAre;

namespace {

// Of the master data.
constexpr int redHead = 10, redMiddle = 11, expressMiddle = 9;
constexpr int house = 101, platform = 302, bench = 507;

class LayoutContentsTest : public RailwayTest {
protected:
    // Ends the singletons that a test has brought up, so that the next one does not start with
    // them.
    ~LayoutContentsTest() override { Zelk::SingletonUtil::FinishAll(); }

    static Ref<PlacedModel> MakeStructure(int id, Vector3 place = {}) {
        Ref<SceneObject> object = SceneObject::Create("Structure");
        object->GetTransform()->SetPosition(place);
        object->AddComponent<BoxCollider>();
        object->AddComponent<Rigidbody>();
        Ref<PlacedModel> model = object->AddComponent<PlacedModel>();
        model->itemId = id;
        return model;
    }
    Ref<Rail> AddRail(int number, bool hasTwoTracks) {
        Ref<Rail> rail = PlanRail({{{0, 0, 0}}, {{100, 0, 0}}, {{100, 0, 100}}});
        // Number and tracks are set while the object is not yet made active, so that what runs on
        // activation finds them.
        rail->number = number;
        rail->IsDubleTruck = hasTwoTracks;
        rail->GetSceneObject()->SetActive(true);
        return rail;
    }

    LayoutContents contents;
};

TEST_F(LayoutContentsTest, TellsWhichCarsMakeATrain) {
    struct Case {
        const char* name;
        std::vector<int> cars;
        bool isValid;
    };
    // The limit lies between six cars and seven. An empty row passes, so a valid row need not have
    // a first car.
    const Case cases[] = {
        {"none", {}, true},
        {"one", {redHead}, true},
        {"the most", {redHead, redMiddle, redMiddle, redMiddle, redMiddle, redMiddle}, true},
        {"too many", {redHead, redMiddle, redMiddle, redMiddle, redMiddle, redMiddle, redMiddle}, false},
        {"two series", {redHead, expressMiddle}, false},
    };
    for (const Case& test : cases)
        EXPECT_EQ(LayoutContents::IsValidCoachs(test.cars), test.isValid) << test.name;
}

TEST_F(LayoutContentsTest, StructuresMindTheTracksByTheirCategory) {
    MakeBigLoop();
    struct Case {
        const char* name;
        int id;
        float away;  // From the middle between the tracks.
        bool isColliding;
    };
    // At 5 the house still collides while platform and bench are free, so the answer depends on
    // the id and not on the place alone. The house is free somewhere between 5 and 9.
    const Case cases[] = {
        {"house on the track", house, 1, true},     {"house beside it", house, 5, true},
        {"house farther off", house, 9, false},     {"platform on the track", platform, 1, true},
        {"platform beside it", platform, 5, false}, {"bench on that", bench, 5, false}};
    for (const Case& test : cases) {
        SCOPED_TRACE(test.name);
        Ref<PlacedModel> model = MakeStructure(test.id, {200, 1, -test.away});
        Step(0.05, 2);  // The first frame of all takes no time.
        EXPECT_EQ(model->Colliding(), test.isColliding);
        // Going away must be counted as well as coming near: a contact that is not taken back
        // would leave the count above 0 out here.
        model->GetTransform()->SetPosition({200, 1, -50});
        Step(0.05, 2);  // The first frame of all takes no time.
        EXPECT_EQ(model->collidingCount, 0);
        DestroyNow(model->GetSceneObject());
    }
}

TEST_F(LayoutContentsTest, KeepsStructuresAndTrains) {
    AddRail(2, false);
    AddRail(1, true);
    contents.ReadyLayout(scene);
    std::vector<int> numbers;
    for (const auto& rail : contents.Rails()) numbers.push_back(rail->Number());
    // A track's number is ten times its rail's plus its place in the rail: rail 1 with two tracks
    // gives 10 and 11, rail 2 gives 20. They come in this order although rail 2 was added first.
    EXPECT_THAT(numbers, ElementsAre(10, 11, 20));

    // Loaded, with its id, and then a new one. Both were made in another scene.
    Scenes::SetActive(Scenes::Create("Another"));
    Ref<PlacedModel> loaded = MakeStructure(house), placed = MakeStructure(house);
    loaded->uniqueId = 5;
    // Adding a structure with id 5 moves the next free id to 6, so a new structure cannot get the
    // id of a loaded one.
    contents.AddStructure(loaded);
    placed->uniqueId = contents.TakeUniqueId();
    contents.AddStructure(placed);
    EXPECT_EQ(placed->uniqueId, 6);
    EXPECT_EQ(contents.TakeUniqueId(), 7);
    EXPECT_EQ(placed->GetSceneObject()->GetScene(), scene);
    // Removing takes the structure off the list but does not destroy it, so the reference below
    // still holds.
    contents.RemoveStructure(loaded);
    EXPECT_THAT(contents.PlacedModels(), ElementsAre(placed));
    EXPECT_TRUE(loaded);

    // Trains on the first and the last track; only the latter gets a car, and with it a tail.
    Ref<TrainController> trains[2];
    for (int i : {0, 1}) {
        trains[i] = contents.AddTrainController();
        // Index 0 is track 10 and index 2 is track 20; the factor skips 11.
        trains[i]->Init(contents.Rails()[std::size_t(i) * 2]);
        contents.Rails()[std::size_t(i) * 2]->SetTrain(trains[i]);
    }
    EXPECT_THAT(contents.GetTrains(), ElementsAre(trains[0], trains[1]));
    EXPECT_FALSE(contents.IsPlacedTrains());
    Ref<TrainCoach> car = SceneObject::Create("Car")->AddComponent<TrainCoach>();
    car->Id = redHead;
    // Nobody waits for this task; the frames stepped below let it finish.
    trains[1]->AddCoach(car).Forget();
    Step(0.02, 5);
    EXPECT_TRUE(contents.IsPlacedTrains());

    contents.AllDelete();
    Step(0.02);
    EXPECT_FALSE(placed);
    EXPECT_FALSE(car);
    EXPECT_TRUE(contents.PlacedModels().empty());
    EXPECT_FALSE(contents.IsPlacedTrains());
    // The trains themselves outlast the deletion, only without cars.
    EXPECT_EQ(contents.CountTrain(), 2);
}

}  // namespace
