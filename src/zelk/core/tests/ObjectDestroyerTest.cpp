/*
 * Tests how resources are tied to an owner and released with it. Objects, tokens, subscriptions
 * and functions are handed to a destroyer, either one held directly, one added as a component, or
 * one reached through free functions on any object. They are released singly by DoDestroy,
 * together by DestroyAllResources, or when the owner is destroyed. The remaining tests cover an
 * object that removes itself, values attached to an object, and asset handles.
 */
#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/scene/Transform.h"
#include "zelk/core/lookups/CargonUtil.h"
#include "zelk/core/objects/AutoGameObjectDestroyer.h"
#include "zelk/core/objects/ListParamGameObject.h"
#include "zelk/core/objects/ObjectDestroyer.h"
#include "zelk/core/tests/FrameFixture.h"
#include "zelk/core/tokens/ControlTokenTable.h"

namespace Zelk {
namespace {

class ObjectDestroyerTest : public FrameFixture {
protected:
    Ref<SceneObject> object = SceneObject::Create("Owner");
};

TEST_F(ObjectDestroyerTest, ReleasesEverythingInOrderWhateverFails) {
    std::string released;
    Subject<> stream;
    ControlTokenTable<> table;
    // Makes a function that appends its text, so that the string records what was released and in
    // which order.
    auto note = [&](const char* what) { return [&released, what] { released += what; }; };
    Ref<ObjectDestroyerQuorvel> destroyer = object->AddComponent<ObjectDestroyerQuorvel>();
    destroyer->AddPostProcess(note("first "));
    destroyer->AddPostProcess([] { throw ArgumentError("no"); });
    // AddDispose hands back what it was given, so registering and keeping can be done in one
    // expression.
    auto request = destroyer->AddDispose(table.Register(true)->AddDispose(note("request ")));
    Ref<SceneObject> helper = destroyer->AddDestroy(SceneObject::Create("Helper"));
    auto early = destroyer->AddDispose(table.Register(true)->AddDispose(note("early ")));
    destroyer->AddDispose(stream.Subscribe(note("heard ")));
    // Releases the token at once and forgets it: its text does not appear a second time later.
    destroyer->DoDestroy(early);
    // An empty reference is ignored here, whereas the Add functions reject it.
    destroyer->DoDestroy(Ref<SceneObject>());
    EXPECT_EQ(released, "early ");
    // The error from the second function comes out only after the rest has been released: the
    // request is noted and the helper destroyed.
    EXPECT_THROW(destroyer->DestroyAllResources(), ArgumentError);
    // The subscription has ended, so "heard " must not appear.
    stream.Push();
    EXPECT_EQ(released, "early first request ");
    EXPECT_EQ(helper, nullptr);

    // The destroyer can be used again afterwards. Destroying its owner runs what was added since
    // and does not repeat the earlier functions.
    destroyer->AddPostProcess(note("last"));
    DestroyNow(object);
    EXPECT_EQ(released, "early first request last");
}

// The token is added through a pointer to a base and released through one to its own type. The two
// may hold different addresses, so the destroyer has to recognise the object itself.
TEST_F(ObjectDestroyerTest, KnowsAThingByWhateverBaseItComes) {
    ControlTokenTable<float> table;
    std::shared_ptr<ControlToken<float>> request = table.Register(1, true);
    ObjectDestroyer destroyer;
    destroyer.AddDispose(std::shared_ptr<IReadOnlyControlToken<>>(request));
    destroyer.DoDestroy(request);
    EXPECT_FALSE(request->Enabled());
}

TEST_F(ObjectDestroyerTest, TakesNoNone) {
    ObjectDestroyer destroyer;
    EXPECT_THROW(destroyer.AddDestroy(Ref<SceneObject>()), ArgumentNullError);
    EXPECT_THROW(destroyer.AddDispose(std::shared_ptr<ControlToken<>>()), ArgumentNullError);
    EXPECT_THROW(destroyer.AddPostProcess(nullptr), ArgumentNullError);
    // What was destroyed meanwhile is no mistake.
    DestroyNow(object);
    // This reference compares equal to null as well, but it once had an object and is therefore
    // accepted.
    destroyer.AddDestroy(object);
    destroyer.DestroyAllResources();
}

TEST_F(ObjectDestroyerTest, ThingsCanBeTiedToAnyObject) {
    Ref<SceneObject> early = SceneObject::Create("Early"), late = SceneObject::Create("Late");
    // Nothing has been tied to the owner yet, so this leaves the object alone. The same call
    // destroys it once it has been added.
    DoDestroy(object, early);
    EXPECT_TRUE(early);
    AddDestroy(object, early);
    AddDestroy(object, late);
    auto token = AddDispose(object, std::make_shared<ControlToken<>>());
    DoDestroy(object, early);
    EXPECT_FALSE(early);
    EXPECT_TRUE(late);
    DestroyNow(object);
    EXPECT_FALSE(late);
    // The end of its stream shows that the token was disposed of.
    EXPECT_TRUE(token->OnEnabled().HasEnded());
}

TEST_F(ObjectDestroyerTest, AFunctionHearsOfAReleaseBefore) {
    std::string released;
    // Reads the name, which requires the object to be still alive when the function is called.
    auto note = [&](const Ref<SceneObject>& each) { released += each->Name() + " "; };
    ControlTokenTable<> table;
    Ref<SceneObject> kept = SceneObject::Create("Kept"), destroyed = SceneObject::Create("Destroyed");
    // AddDelete calls the function but does not destroy the object, which is checked at the end.
    AddDelete(object, kept, note);
    AddDestroy(object, destroyed, note);
    AddDispose(object, table.Register(true), [&](const auto& token) {
        // The token must still be enabled at this point. The error that follows must not prevent
        // its release, so the table is off afterwards.
        released += token->Enabled() ? "request" : "nothing";
        throw ArgumentError("no");
    });
    Log::Listener quiet([](const Log::Entry&) {});
    // The error thrown above does not come out of this call.
    DestroyNow(object);
    EXPECT_EQ(released, "Kept Destroyed request");
    EXPECT_TRUE(kept);
    EXPECT_FALSE(destroyed);
    EXPECT_FALSE(table.Enabled());
}

TEST_F(ObjectDestroyerTest, AnObjectCanShrinkAndGoByItself) {
    object->AddComponent<AutoGameObjectDestroyerWithScale>()->firstScale = {2, 2, 2};
    std::vector<float> scales;
    // With steps of 1/8 second the scale is 1 for seven frames and 0 at the eighth, one second in.
    // At the ninth the object is gone, noted as -1, and the loop ends.
    for (int i = 0; i < 9 && object; i++) {
        clock.Advance(0.125);
        FrameLoop::Step();
        scales.push_back(object ? object->GetTransform()->LocalScale().x : -1);
    }
    EXPECT_THAT(scales, testing::ElementsAre(1, 1, 1, 1, 1, 1, 1, 0, -1));
}

// Values are kept by type, so the text does not replace the number. A type that was not set reads
// as its default.
TEST_F(ObjectDestroyerTest, AnObjectCarriesAValueOfEachType) {
    EXPECT_EQ(GetListParam<int>(object), 0);
    SetListParam(object, 5);
    SetListParam(object, std::string("five"));
    EXPECT_EQ(GetListParam<int>(object), 5);
    EXPECT_EQ(GetListParam<std::string>(object), "five");
}

TEST_F(ObjectDestroyerTest, AnAssetIsThereWhenOneLooksAtIt) {
    // Made from an object, the handle has its result at once, without a frame in between.
    AsyncOperationHandleDisposable<SceneObject> ready(object);
    EXPECT_TRUE(ready.Successd());
    EXPECT_EQ(ready.Result(), object);
    // An empty handle may be asked for its result too and answers with null.
    AsyncOperationHandleDisposable<SceneObject> none;
    EXPECT_EQ(none.Result(), nullptr);
    EXPECT_FALSE(none.Successd());
}

}  // namespace
}  // namespace Zelk
