/*
 * Runs path searches over one fixed scene and compares the results as texts. A table pairs paths
 * with the objects expected, in their order, and tries both the search for all and the search for
 * the first. Further tests cover components, error texts, searches through several scenes and
 * fields that remember what they found. PathOf and PathsOf make the texts, so a failure shows
 * where the found objects stand.
 */
#include "zelk/scene_objects/FindObjects.h"

#include "engine/base/Data.h"
#include "engine/base/Log.h"
#include "engine/scene/SceneFile.h"
#include "engine/scene/Transform.h"
#include "zelk/core/tests/FrameFixture.h"

namespace Zelk {
namespace {

// Has no data; it marks two objects, A1 and the Ok in the dialog, so that searches for a component
// have something to tell apart.
class Sign final : public Component {
public:
    static const Type<Sign> type;
};
const Type<Sign> Sign::type{"Sign", Component::type};

/// Where an object stands, from its root: "Screen/Dialog/Ok".
std::string PathOf(const Ref<SceneObject>& object) {
    std::string path;
    // The list begins with the object and goes up, so each name is put before what is there.
    for (const Ref<SceneObject>& each : AncestorsWithSelfListPool(object))
        path = each->Name() + (path.empty() ? "" : "/" + path);
    return path;
}

// The order found is kept, since the tests check it. The space between paths also marks where the
// first one ends.
std::string PathsOf(const ObjectList& objects) {
    std::string paths;
    for (const Ref<SceneObject>& object : objects) paths += (paths.empty() ? "" : " ") + PathOf(object);
    return paths;
}

class FindObjectsTest : public FrameFixture {
protected:
    FindObjectsTest() {
        SceneFile::ReadScene(ReadYaml(R"(
Screen:
  A: {A1: {+Sign: {}}, A2: }
  B: {B1: {Ok: , $Odd: }}
  Dialog: {Content: {Text: }, Buttons: {Ok: {+Sign: , Text: }}}
  Car1: {Lamp: }
  Car2: {Lamp: {Lamp: }}
  Twin: {Leaf: }
  Twin2: {Leaf: {Leaf: }}
Events: {Leaf: }
)",
                                      "Screen.yaml"),
                             *Scenes::Active());
        screen = Scenes::Active()->Roots()[0];
        // A YAML mapping cannot hold one key twice, so the second Twin is read under another name
        // and renamed here.
        Child(screen, "Twin2")->SetName("Twin");
    }
    Ref<SceneObject> screen;
};

TEST_F(FindObjectsTest, FollowsPathsFromAnObject) {
    // "/" leads to children, "%" to any depth, ".." to the parent, "^" starts a regular expression
    // and ":" begins at the roots. The order follows the walk downwards, which enters the last
    // child first: "%Ok" gives the Ok below Dialog before the one below B, though B stands before
    // Dialog.
    struct {
        std::string path, found;
    } cases[] = {
        {"", "Screen"},
        {"/", "Screen"},
        {"A", "Screen/A"},
        {"/A", "Screen/A"},
        {"A1", ""},
        {"a", ""},
        {"%A1", "Screen/A/A1"},
        {"%%A1", "Screen/A/A1"},
        {"%Ok", "Screen/Dialog/Buttons/Ok Screen/B/B1/Ok"},
        {"%Buttons%Ok%Text", "Screen/Dialog/Buttons/Ok/Text"},
        {"%Dialog%Text", "Screen/Dialog/Buttons/Ok/Text Screen/Dialog/Content/Text"},
        {"Dialog%Text", "Screen/Dialog/Buttons/Ok/Text Screen/Dialog/Content/Text"},
        {"Buttons%Text", ""},
        {"%Dialog/Content", "Screen/Dialog/Content"},
        {"%Dialog/Text", ""},
        {"Dialog/Buttons/Ok", "Screen/Dialog/Buttons/Ok"},
        {"Dialog/%Ok", "Screen/Dialog/Buttons/Ok"},
        {"Dialog/../A", "Screen/A"},
        {"Dialog/..B", "Screen/B"},
        {"..", ""},
        {"../Events", "Events"},
        // An ambiguous head; what follows it is a name.
        {"Twin/Leaf", "Screen/Twin/Leaf Screen/Twin/Leaf"},
        {"Twin/../A", ""},
        // The name of an object counts without its dollar, but for the head of a path.
        {"%Odd", "Screen/B/B1/$Odd"},
        {"%$Odd", "Screen/B/B1/$Odd"},
        {"%B1/$Odd", ""},
        // Regular expressions.
        {"^Car[0-9]$", "Screen/Car1 Screen/Car2"},
        {"%^Car%Lamp", "Screen/Car2/Lamp Screen/Car2/Lamp/Lamp Screen/Car1/Lamp"},
        {"%^.*[2]$/Lamp", "Screen/Car2/Lamp"},
        {"%$^Car", ""},
        // Equal names: one object may be both, but not its own parent.
        {"%Lamp%Lamp", "Screen/Car2/Lamp Screen/Car2/Lamp/Lamp Screen/Car1/Lamp"},
        {"%Lamp/Lamp", "Screen/Car2/Lamp/Lamp"},
        {":", ""},
        {":Events", "Events"},
        {":Events/Leaf", "Events/Leaf"},
        {":%Content", "Screen/Dialog/Content"},
        {":Screen%Content", "Screen/Dialog/Content"},
        {":Content", ""},
    };
    for (const auto& [path, found] : cases) {
        EXPECT_EQ(PathsOf(FindAllListPool(screen, path)), found) << path;
        Ref<SceneObject> first = TryFind(screen, path);
        // The first object must be the head of the list. Without a space substr takes the whole
        // text, and an empty text stands for null.
        EXPECT_EQ(first ? PathOf(first) : "", found.substr(0, found.find(' '))) << path;
    }
}

TEST_F(FindObjectsTest, TakesChildrenFirstThenWhatIsBelowTheLastOfThem) {
    SceneFile::ReadScene(ReadYaml("Top: {A: {A1: , A2: }, B: {B1: }}", "Top.yaml"), *Scenes::Active());
    // A and B come first, then what is below B, the last of them, and A's children at the end.
    EXPECT_EQ(PathsOf(DescendantsListPool(Find(":Top"))), "Top/A Top/B Top/B/B1 Top/A/A1 Top/A/A2");
    // A bare "%" fits whatever is below, but not the start itself, so the answer is A and not Top.
    EXPECT_EQ(PathOf(Find(Find(":Top"), "%")), "Top/A");
}

TEST_F(FindObjectsTest, GivesTheComponentOfTheFirstObject) {
    EXPECT_EQ(Find<Sign>(screen, "%A1")->GetSceneObject()->Name(), "A1");
    // The expression fits every name, so the type decides. The Ok in the dialog is reached before
    // A1, because A is entered last.
    EXPECT_EQ(PathOf(Find(screen, Sign::type, "%^.*")->GetSceneObject()), "Screen/Dialog/Buttons/Ok");
    EXPECT_EQ(FindAllListPool<Sign>(screen, "%")->size(), 2u);
    // Components stand for their objects.
    EXPECT_EQ(Find(Find<Sign>(screen, "%A1"), "../A2")->Name(), "A2");
}

TEST_F(FindObjectsTest, SaysWhatWasNotFound) {
    // Returns the error's text. A call that throws nothing gives a text of its own, so the
    // comparison fails and says why.
    auto textOf = [](auto call) -> std::string {
        try {
            call();
        } catch (const InvalidOperationError& error) {
            return error.what();
        }
        return "nothing thrown";
    };
    Ref<Sign> sign;
    EXPECT_EQ(textOf([&] { Find(screen, "%Nobody"); }), "Empty source squence. [Screen%Nobody]");
    EXPECT_EQ(textOf([&] { Find("Nobody"); }), "Empty source squence. [Nobody]");
    // With the type as an argument, objects without it are left out, and nothing remains. The
    // template in the next check takes the first object and then misses the component, hence
    // another text.
    EXPECT_EQ(textOf([&] { Find(screen, Sign::type, "A"); }), "Empty source squence. [ScreenA]");
    EXPECT_EQ(textOf([&] { Find<Sign>(screen, "%Ok%Text"); }), "Bad ExpectComponent. %Ok%Text");
    // Counts components, not objects: "%" fits many objects but two Signs, and "%Text" fits two
    // objects but no Sign.
    EXPECT_EQ(textOf([&] { BindOnly(screen, "%", sign); }), "Invalid ExpectOne. Found 2");
    EXPECT_EQ(textOf([&] { BindOnly(screen, "%Text", sign); }), "Invalid ExpectOne. Found 0");
    EXPECT_EQ(textOf([&] { ExpectOne(FindAllListPool(screen, "%Ok")); }), "Invalid ExpectOne. Found 2");
    EXPECT_EQ(PathOf(ExpectOne(FindAllListPool(screen, "%A1"))), "Screen/A/A1");
    // An expression that cannot be read is an error, not an empty result.
    EXPECT_THROW(Find(screen, "^("), ArgumentError);
}

TEST_F(FindObjectsTest, WithoutAnObjectAllScenesAreSearched) {
    Ref<SceneObject> kept = SceneObject::Create("Kept");
    kept->Persist();
    // With A destroyed, Child returns null in the next line, and a null start means a search
    // through all scenes.
    DestroyNow(Find(screen, "A"));
    EXPECT_EQ(PathsOf(FindAllListPool(Child(screen, "A"), "Kept")), "Kept");
    EXPECT_EQ(PathsOf(FindAllListPool("%Content")), "Screen/Dialog/Content");

    Scenes::SetActive(Scenes::Create("Attic"));
    SceneObject::Create("Kept");
    EXPECT_EQ(FindAllListPool("%Kept")->size(), 2u);
    EXPECT_EQ(CollectGameObjects("Attic", "%Kept")->size(), 1u);
    // The colon goes to the roots of all scenes, so the scene's name no longer limits the search
    // and the persistent Kept counts too.
    EXPECT_EQ(CollectGameObjects("Attic", ":Kept")->size(), 2u);
    // A scene that does not exist gives an empty list and no error.
    EXPECT_EQ(CollectGameObjects("Cellar", "%Kept")->size(), 0u);
}

TEST_F(FindObjectsTest, FieldsAreFilledOnceAndAgainAfterADestruction) {
    Ref<SceneObject> field;
    Ref<Sign> sign;
    EXPECT_EQ(BindObject(screen, "A", field)->Name(), "A");
    // The field still holds A, so the path "B" is not even followed. Only a destroyed or empty
    // field is searched for again.
    EXPECT_EQ(BindObject(screen, "B", field)->Name(), "A");
    DestroyNow(field);
    EXPECT_EQ(BindObject(screen, "B", field)->Name(), "B");
    // Two objects are called Ok, but one has a Sign, and that is what has to be unique.
    EXPECT_EQ(BindOnly(screen, "%Ok", sign)->GetSceneObject()->Name(), "Ok");
    DestroyNow(sign);
    // The Sign is gone but its object is not, so a new one is added to the first Ok.
    EXPECT_EQ(BindRequired(screen, "%Ok", sign)->GetSceneObject(), Find(screen, "%Ok"));
}

}  // namespace
}  // namespace Zelk
