#include "game/common/elements/AdventureCharactor.h"

#include "zelk/scene_objects/FindObjects.h"
#include "zelk/ui/animations/UIAnimUtil.h"

using namespace Zelk;

const Type<AdventureCharactor> AdventureCharactor::type{"AdventureCharactor", Component::type};

static constexpr int milliseconds = 500;  // On the way in and out.

const Ref<SceneObject>& AdventureCharactor::Images() { return BindObject(this, "Images", images); }

void AdventureCharactor::OnCreate() {
    if (currentImage.empty()) ChangeImage("Default");
    if (!isCalled) GetSceneObject()->SetActive(false);
}

void AdventureCharactor::ChangeImage(std::string_view name) {
    if (name == currentImage) return;
    for (const Ref<SceneObject>& face : ChildrenListPool(Images())) face->SetActive(false);
    Ref<SceneObject> face = Child(Images(), name);
    UIAnimUtil::UIAnimIn(face ? face : Child(Images(), "Default"));
    currentImage = name;
}

Task<> AdventureCharactor::Show() {
    isCalled = true;
    bool wasThere = GetSceneObject()->IsActive();
    UIAnimUtil::UIAnimIn(this);  // Also when he is just going.
    if (!wasThere) co_await WaitMilliseconds(milliseconds);
}

Task<> AdventureCharactor::Hide() {
    if (!GetSceneObject()->IsActive()) co_return;
    UIAnimUtil::UIAnimOut(this);
    co_await WaitMilliseconds(milliseconds);
}

void AdventureCharactor::Speak() {
    hop.Complete();  // Two of them never add up.
    const Ref<Transform>& transform = Images()->GetTransform();
    hop = Tween::Jump(transform, &Transform::LocalPosition, &Transform::SetLocalPosition,
                      transform->LocalPosition(), 30, 3, 0.5f)
              .EndWith(this);
}
