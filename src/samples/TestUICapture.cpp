#include "engine/base/Task.h"
#include "engine/base/Tween.h"
#include "engine/scene/Component.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Sprite.h"
#include "engine/ui/SpriteRenderer.h"
#include "engine/ui/controls/Button.h"
#include "zelk/rendering/capture/UICapture.h"

using namespace Engine;

/// A sample: a billboard in the toy world, whose posters are pieces of UI. A button puts up the next one.
/// Shows how a canvas becomes a picture, and how a task waits for tweens. Stands on the billboard's sprite.
class TestUICapture final : public Component {
public:
    static const Type<TestUICapture> type;

private:
    void OnStart() override;
    Task<> PutUpNext();
    Tween Turn(float angle);

    // Saved.
    Ref<Zelk::UICapture> capture;
    /// On the captured canvas. Each of its children is a poster.
    Ref<RectTransform> target;
    Ref<Button> button;

    // This run only.
    int present = 0;
};

const Type<TestUICapture> TestUICapture::type{"TestUICapture",
                                              Component::type,
                                              {{"capture", &TestUICapture::capture},
                                               {"target", &TestUICapture::target},
                                               {"button", &TestUICapture::button}},
                                              {.needs = &SpriteRenderer::type}};

void TestUICapture::OnStart() {
    // Later pictures are drawn into the same texture.
    auto poster = New<Sprite>(capture->Render());
    constexpr float pixelsPerMetre = 100;
    poster->SetPixelsPerUnit(pixelsPerMetre);
    GetSceneObject()->GetComponent<SpriteRenderer>().SetSprite(poster);
    button->OnClick().Subscribe(this, [this] { return PutUpNext(); });
}

Task<> TestUICapture::PutUpNext() {
    button->SetInteractable(false);
    co_await Turn(90);
    target->Child(present)->GetSceneObject()->SetActive(false);
    present = (present + 1) % target->ChildCount();
    target->Child(present)->GetSceneObject()->SetActive(true);
    co_await WaitFrames(1);  // Its texts come with its first frame.
    capture->Render();
    GetTransform()->SetLocalRotation(Quaternion::Euler({0, -90, 0}));
    co_await Turn(0);
    button->SetInteractable(true);
}

Tween TestUICapture::Turn(float angle) {
    return Tween::To(GetTransform(), &Transform::LocalRotation, &Transform::SetLocalRotation,
                     Quaternion::Euler({0, angle, 0}), 0.35f)
        .EndWith(this);
}
