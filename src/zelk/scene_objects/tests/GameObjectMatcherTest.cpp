#include "zelk/scene_objects/GameObjectMatcher.h"

#include "engine/scene/Transform.h"
#include "zelk/core/tests/FrameFixture.h"
#include "zelk/scene_objects/GameObjectExt.h"

namespace Zelk {
namespace {

class Mark final : public Component {
public:
    static const Type<Mark> type;
};
const Type<Mark> Mark::type{"MatcherMark", Component::type};

TEST(GameObjectMatcher, PartsMakeAWhole) {
    using Matcher = GameObjectMatcher;
    Ref<SceneObject> root = SceneObject::Create("Root");
    Ref<SceneObject> box = SceneObject::Create("Box", root->GetTransform());
    Ref<SceneObject> innerBox = SceneObject::Create("Box", box->GetTransform());
    innerBox->AddComponent<Mark>();
    Matcher isBox("Box");
    Matcher upFromBox = isBox.Seq(Matcher::MoveParent());

    // Where each test ends that begins at the inner box.
    struct {
        const char* name;
        Matcher matcher;
        Ref<SceneObject> end;
    } cases[] = {
        {"sequence", upFromBox, box},
        {"repetition", upFromBox.Rep(), root},
        {"no repetition", Matcher("Root").Rep(), innerBox},
        {"at least once", Matcher("Root").Rep1(), nullptr},
        {"alternative", Matcher("Root").Or(upFromBox), box},
        {"option", Matcher("Root").Opt(), innerBox},
        {"not", isBox.Not(), nullptr},
        {"not does not move", Matcher("Root").Seq(Matcher::MoveParent()).Not(), innerBox},
        {"not, and after all", isBox.Not().Not().And(), innerBox},
        {"child by its name", Matcher::Ref(box).Child("Box"), box},
        {"nearest", Matcher("Root").Nearest(), root},
        {"component", Matcher::Component<Mark>(), innerBox},
        {"component by its type", Matcher::Component(Mark::type), innerBox},
        {"component above", upFromBox.Seq(Matcher::Component<Mark>()), nullptr},
        {"root", upFromBox.Rep().Seq(Matcher::Root()), root},
        {"no root", Matcher::Root(), nullptr},
    };
    for (const auto& [name, matcher, end] : cases) {
        Matcher::Result result = matcher.Invoke(innerBox->GetTransform().Get());
        EXPECT_EQ(result.value_or(nullptr), end ? end->GetTransform().Get() : nullptr) << name;
        EXPECT_EQ(result.has_value(), bool(end)) << name;
    }
    EXPECT_EQ(GetChildCount(box, isBox.ToPred()), 1);
    EXPECT_EQ(GetChildCount(box, Matcher("Root").ToPred()), 0);
    DestroyNow(root);
    FrameLoop::Shutdown();
}

}  // namespace
}  // namespace Zelk
