/*
 * Checks how managers are made on demand, kept, replaced and released. The managers write words
 * into the shared list events from their constructors and callbacks; TakeEvents() hands the list
 * over and empties it, so an expectation sees what happened since the last take. Gatekeeper is a
 * component on a scene object, while the Clerks are plain objects with settings in their type.
 * Quitting blocks the making of managers until FinishAll(), with an exception for those that
 * outlive it.
 */
#include <filesystem>
#include <fstream>

#include "engine/assets/Assets.h"
#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Transform.h"
#include "zelk/core/objects/InactiveGameObject.h"
#include "zelk/core/tests/FrameFixture.h"

namespace Zelk {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

std::vector<std::string> events;
bool clerksFail = false;
std::vector<std::string> TakeEvents() { return std::exchange(events, {}); }

/// A manager that is a component, and writes down what happens to it.
class Gatekeeper : public Component,
                   public ISingletonInitializable,
                   public ISingletonByKeyInitializer,
                   public ISingletonFinalizable {
public:
    static const Type<Gatekeeper> type;
    static const Ref<Gatekeeper>& Instance() { return SingletonUtil::Require<Gatekeeper>(); }

private:
    void OnCreate() override { events.push_back("create"); }
    void OnDestroy() override { events.push_back("destroy"); }
    void InitializeInstance() override {
        // Asks for the instance while it is being set up: by then it is already the known one. A
        // manager made for a key finds the plain one here instead.
        events.push_back(Instance() == this ? "initialize" : "initialize another");
    }
    void InitializeMultipleInstance(std::string_view key) override {
        events.push_back("key " + std::string(key));
    }
    void FinalizeInstance() override { events.push_back(Exists() ? "finalize alive" : "finalize"); }
};
const Type<Gatekeeper> Gatekeeper::type{"Zelk::Gatekeeper", Component::type};

/// Plain managers. Some are made with the first scene.
template <int number>
class Clerk : public Object, public ISingletonFinalizable {
public:
    static const Type<Clerk> type;
    Clerk() { events.push_back("clerk " + std::to_string(number)); }

private:
    void FinalizeInstance() override {
        events.push_back("clerk " + std::to_string(number) + " goes");
        // During quitting a request for a manager gives null. Clerk 3 is excepted by outlivesQuit,
        // so clerk 2 still gets it, and the request makes it if there is none.
        if (!SingletonUtil::CreatableSingletonOnPlayMode()) {
            EXPECT_FALSE(Gatekeeper::Instance());
            if constexpr (number == 2) EXPECT_TRUE(SingletonUtil::Require<Clerk<3>>());
        }
        // Thrown last, so that the word is written even when the release fails.
        if (clerksFail) throw ArgumentError("no");
    }
};
template <>
const Type<Clerk<1>> Clerk<1>::type{"Clerk1", Object::type, {}, {.startUp = 2}};
// The lower number is made first, so clerk 2 comes before clerk 1.
template <>
const Type<Clerk<2>> Clerk<2>::type{"Clerk2", Object::type, {}, {.startUp = 1}};
template <>
const Type<Clerk<3>> Clerk<3>::type{"Clerk3", Object::type, {}, {.outlivesQuit = true}};

class SingletonTest : public FrameFixture {
protected:
    SingletonTest() {
        // The list outlives a test, and words from the one before may still be in it.
        events.clear();
        clerksFail = false;
    }
    ~SingletonTest() override {
        // Lets go of the folder before it is deleted.
        Assets::SetFolders({});
        std::filesystem::remove_all(folder);
    }

    void LoadEmptyScene(const std::string& name) {
        std::filesystem::create_directories(folder / "scenes");
        std::ofstream(folder / "scenes" / (name + ".yaml")) << "Ground:\n";
        Assets::SetFolders({folder.string(), Assets::FolderOfProgram()});
        Scenes::Load(name);
        Step();
    }

    // The process id keeps test programs apart that run at the same time.
    std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("singleton-test-" + std::to_string(getpid()));
};

TEST_F(SingletonTest, AComponentGetsAPersistentObjectOfItsOwn) {
    const Ref<Gatekeeper>& keeper = Gatekeeper::Instance();
    EXPECT_THAT(TakeEvents(), ElementsAre("create", "initialize"));
    EXPECT_EQ(Gatekeeper::Instance(), keeper);
    EXPECT_EQ(keeper->GetSceneObject()->Name(), "Gatekeeper");
    Ref<Transform> root = keeper->GetTransform()->Parent();
    EXPECT_EQ(root->GetSceneObject()->Name(), "DontDestroyDefaultRoot");
    EXPECT_EQ(root->Parent(), nullptr);
    EXPECT_EQ(root->GetSceneObject()->GetScene(), Scenes::Persistent());

    // keeper refers to the place where the instance is kept and shows the new one after a change.
    // first is a copy and stays with the old one.
    Ref<Gatekeeper> first = keeper;
    SingletonUtil::Delete<Gatekeeper>();
    EXPECT_THAT(TakeEvents(), ElementsAre("destroy", "finalize"));
    EXPECT_FALSE(SingletonUtil::IsValid<Gatekeeper>());
    EXPECT_NE(Gatekeeper::Instance(), first);

    // After one was destroyed by hand, the next call makes a new one, too.
    TakeEvents();
    DestroyNow(keeper->GetSceneObject());
    EXPECT_TRUE(Gatekeeper::Instance());
    // The destroyed one is still released, and before its successor is made.
    EXPECT_THAT(TakeEvents(), ElementsAre("destroy", "finalize", "create", "initialize"));
}

/// Asks for itself even when it is released.
class Clingy : public Component, public ISingletonFinalizable {
public:
    static const Type<Clingy> type;
    static const Ref<Clingy>& Instance() { return SingletonUtil::Require<Clingy>(); }

private:
    // At the release the old one is no longer the instance, so asking makes a new one. When play
    // mode finishes, asking gives null, which ends the chain.
    void FinalizeInstance() override { events.push_back(Instance() ? "another" : "nobody"); }
};
const Type<Clingy> Clingy::type{"Clingy", Component::type};

TEST_F(SingletonTest, MayAskForItselfWhenItIsReleased) {
    Ref<Clingy> first = Clingy::Instance();
    SingletonUtil::Delete<Clingy>();
    EXPECT_THAT(TakeEvents(), ElementsAre("another"));
    EXPECT_NE(Clingy::Instance(), first);
    SingletonUtil::FinishPlayMode();
    EXPECT_THAT(TakeEvents(), ElementsAre("nobody"));
}

TEST_F(SingletonTest, AFunctionMayMakeItOrNot) {
    // A function that returns null leaves the place open for the next request.
    EXPECT_FALSE(SingletonUtil::Require<Gatekeeper>([] { return Ref<Gatekeeper>(); }));
    Ref<SceneObject> gate = SceneObject::Create("Gate");
    auto makeAtTheGate = [&] { return gate->AddComponent<Gatekeeper>(); };
    EXPECT_EQ(SingletonUtil::Require<Gatekeeper>(makeAtTheGate)->GetSceneObject(), gate);
    EXPECT_EQ(Gatekeeper::Instance()->GetSceneObject(), gate);
    // The object is not the manager's, and stays.
    SingletonUtil::Delete<Gatekeeper>();
    EXPECT_TRUE(gate);
    EXPECT_FALSE(gate->TryGetComponent<Gatekeeper>());
}

TEST_F(SingletonTest, SomebodyElsesMayTakeItsPlace) {
    Ref<Gatekeeper> own = Gatekeeper::Instance();
    Ref<Gatekeeper> guest = SceneObject::Create("Gate")->AddComponent<Gatekeeper>();
    TakeEvents();
    SingletonUtil::Set<Gatekeeper>(guest);
    EXPECT_EQ(Gatekeeper::Instance(), guest);
    EXPECT_EQ(SingletonUtil::RequireByKey<Gatekeeper>(""), guest);
    // Delete leaves both alone: the guest keeps the place, and own waits behind it until Set with
    // null brings it back.
    SingletonUtil::Delete<Gatekeeper>();
    EXPECT_EQ(SingletonUtil::TryGet<Gatekeeper>(), guest);
    EXPECT_THAT(TakeEvents(), IsEmpty());
    SingletonUtil::Set<Gatekeeper>(nullptr);
    EXPECT_EQ(Gatekeeper::Instance(), own);
}

TEST_F(SingletonTest, EachKeyHasItsInstance) {
    Ref<Gatekeeper> plain = SingletonUtil::RequireByKey<Gatekeeper>("");
    EXPECT_EQ(plain, Gatekeeper::Instance());
    EXPECT_FALSE(SingletonUtil::TryGet<Gatekeeper>("north"));
    TakeEvents();
    Ref<Gatekeeper> north = SingletonUtil::RequireByKey<Gatekeeper>("north");
    // It is another because the plain manager holds the place. The key is told last.
    EXPECT_THAT(TakeEvents(), ElementsAre("create", "initialize another", "key north"));
    EXPECT_NE(north, plain);
    EXPECT_EQ(SingletonUtil::RequireByKey<Gatekeeper>("north"), north);
    EXPECT_EQ(SingletonUtil::TryGet<Gatekeeper>("north"), north);
}

TEST_F(SingletonTest, AllAreReleasedWhenTheProgramQuits) {
    std::vector<std::string> errors;
    Log::Listener listener([&](const Log::Entry& entry) { errors.push_back(entry.text); });
    SingletonUtil::InitPlayMode();
    Gatekeeper::Instance();
    SingletonUtil::Require<Clerk<1>>();
    SingletonUtil::Require<Clerk<2>>();
    TakeEvents();
    // Both clerks throw at their release. The error is logged with the name of the type and the
    // releasing goes on; clerk 3 is made on the way, by the request of clerk 2.
    clerksFail = true;
    Application::Quit();
    EXPECT_THAT(TakeEvents(), ElementsAre("destroy", "finalize", "clerk 1 goes", "clerk 2 goes", "clerk 3"));
    EXPECT_THAT(errors, ElementsAre("Releasing Clerk1: no", "Releasing Clerk2: no"));
    // Clerk 3 is still to be released, this time without an error.
    clerksFail = false;
    EXPECT_TRUE(SingletonUtil::IsValid<Clerk<3>>());
    EXPECT_FALSE(SingletonUtil::IsValid<Clerk<1>>());
    // Scenes end later. What asks for managers then brings none back.
    EXPECT_FALSE(SingletonUtil::CreatableSingletonOnPlayMode());
    EXPECT_FALSE(SingletonUtil::Require<Clerk<1>>());
    // The one that outlived the quit goes here, and managers can be made again.
    SingletonUtil::FinishAll();
    EXPECT_TRUE(SingletonUtil::CreatableSingletonOnPlayMode());
    EXPECT_THAT(TakeEvents(), ElementsAre("clerk 3 goes"));
}

TEST_F(SingletonTest, MarkedOnesComeWithTheFirstScene) {
    SingletonUtil::InitPlayMode();
    LoadEmptyScene("Home");
    EXPECT_THAT(TakeEvents(), ElementsAre("clerk 2", "clerk 1"));
    // The start-up happens once. This second call makes no new clerks, and clerk 2 stays away when
    // another scene comes.
    SingletonUtil::Initialize();
    SingletonUtil::Delete<Clerk<2>>();
    LoadEmptyScene("Garden");
    EXPECT_THAT(TakeEvents(), ElementsAre("clerk 2 goes"));
}

TEST_F(SingletonTest, TheStartSceneMakesThemItself) {
    SingletonUtil::InitPlayMode();
    // When a scene of this name comes first, no clerk is made, and the scene after it does not
    // make up for that.
    LoadEmptyScene("InitializeScene");
    LoadEmptyScene("Home");
    EXPECT_THAT(TakeEvents(), IsEmpty());
}

TEST_F(SingletonTest, CopiesBelowTheInactiveObjectSleep) {
    Ref<SceneObject> original = SceneObject::Create("Original");
    original->AddComponent<Gatekeeper>();
    TakeEvents();
    Ref<SceneObject> copy = InactiveGameObject::InstantiateDeactivated(original);
    EXPECT_EQ(copy->Name(), "Original");
    EXPECT_THAT(TakeEvents(), IsEmpty());
    // Taken out from below the inactive object, the copy wakes. There is no initialize, because
    // SingletonUtil did not make it.
    copy->GetTransform()->SetParent(nullptr);
    EXPECT_THAT(TakeEvents(), ElementsAre("create"));
}

}  // namespace
}  // namespace Zelk
