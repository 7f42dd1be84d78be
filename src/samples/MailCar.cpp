/*
 * Drives the car and keeps count of the letters. Each frame turns the wanted direction into a
 * velocity, moves the car through its controller and takes the velocity back from the way really
 * made. Touching a mailbox without a letter raises the count, and the last one starts the
 * celebration, which empties the boxes and sets the count back to zero.
 */
#include <vector>

#include "engine/audio/AudioSource.h"
#include "engine/base/Text.h"
#include "engine/base/Time.h"
#include "engine/input/Input.h"
#include "engine/input/InputActions.h"
#include "engine/math/Vector.h"
#include "engine/physics/CharacterController.h"
#include "engine/rendering/Camera.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Text.h"
#include "samples/MailBox.h"
#include "zelk/core/tasks/AsyncUtilCore.h"
#include "zelk/ui/texts/TextUtil.h"

using namespace Engine;

/// A sample of physics, input and sound: a toy car that brings letters to all mailboxes of a village. Goes
/// where the action "Steer" points, or to where a finger or the mouse is held; houses and fences stop it.
class MailCar final : public Component {
public:
    static const Type<MailCar> type;

private:
    void OnStart() override;
    void OnUpdate() override;
    void OnTriggerEnter(const Ref<Component>& collider) override;
    /// Over the ground, as x and z, at most 1 long.
    Vector2 WantedDirection() const;
    void ShowLetters();
    /// Thanks the player, and begins anew.
    Task<> Celebrate();

    // Saved.
    float speed = 11;
    Ref<InputActions> actions;
    Ref<Text> sign;
    Ref<AudioClip> bump;
    Ref<AudioClip> fanfare;

    // This run only.
    Vector2 velocity;
    std::vector<Ref<MailBox>> boxes;
    int delivered = 0;
};

const Type<MailCar> MailCar::type{"MailCar",
                                  Component::type,
                                  {{"speed", &MailCar::speed},
                                   {"actions", &MailCar::actions},
                                   {"sign", &MailCar::sign},
                                   {"bump", &MailCar::bump},
                                   {"fanfare", &MailCar::fanfare}},
                                  {.needs = &CharacterController::type}};

void MailCar::OnStart() {
    // Gathered once, so the total to reach is fixed from here on.
    boxes = Scenes::FindAll<MailBox>();
    ShowLetters();
}

void MailCar::OnUpdate() {
    constexpr float grip = 5, fall = 10, hardBump = 4;
    // At 60 frames a second, each closes 5/60, about 8 %, of the gap to the wanted velocity. The
    // clamp keeps a frame longer than 0.2 seconds from overshooting it.
    velocity = Mix(velocity, WantedDirection() * speed, Clamp01(grip * Time::Delta()));
    const Ref<Transform>& place = GetTransform();
    if (Length(velocity) > 0.5f)
        place->SetRotation(RotateTowards(
            place->Rotation(), Quaternion::LookRotation({velocity.x, 0, velocity.y}), 400 * Time::Delta()));

    // The way made is divided by this time below.
    if (Time::Delta() == 0) return;
    Vector3 before = place->Position();
    GetSceneObject()->GetComponent<CharacterController>().Move(Vector3{velocity.x, -fall, velocity.y} *
                                                               Time::Delta());
    Vector3 moved = (place->Position() - before) / Time::Delta();
    // What stops it also takes its speed.
    Vector2 left{moved.x, moved.z};
    // Running into a wall at 11 loses all 11 and sounds. Pushing on against it builds up only
    // about 0.9 per frame at 60 frames a second, which is under the limit, so the sound does not
    // repeat.
    if (Length(velocity) - Length(left) > hardBump)
        GetSceneObject()->GetComponent<AudioSource>().PlayOnce(bump);
    velocity = left;
}

Vector2 MailCar::WantedDirection() const {
    Ref<Camera> camera = Camera::Main();
    if (!Input::Touches().empty() && camera) {
        Ray ray = camera->ScreenToRay(Input::Touches()[0].position);
        float distance = 0;
        if (!Plane().Raycast(ray, distance)) return {};
        Vector3 way = ray.At(distance) - GetTransform()->Position();
        // From 3 away or more it is full speed; at 1.5 the length is 0.5, which means half speed.
        Vector2 direction = Vector2{way.x, way.z} / 3;  // It slows down on the last metres.
        return direction / std::max(Length(direction), 1.f);
    }
    return actions->TryFindAction("Steer")->Vector();
}

void MailCar::OnTriggerEnter(const Ref<Component>& collider) {
    Ref<MailBox> box = collider->GetSceneObject()->TryGetComponent<MailBox>();
    // A box that has its letter is passed over, so driving through it again does not count twice.
    if (!box || box->HasLetter()) return;
    box->TakeLetter();
    delivered++;
    ShowLetters();
    if (delivered == int(boxes.size())) Zelk::AsyncForget(this, [this] { return Celebrate(); });
}

void MailCar::ShowLetters() {
    Zelk::TextUtil::SetTextLocalized(sign, "text/おてがみ{0}/{1}").Format(delivered, boxes.size());
}

Task<> MailCar::Celebrate() {
    co_await WaitMilliseconds(700);
    Zelk::TextUtil::SetTextLocalized(sign, "text/ぜんぶとどいたよ！");
    GetSceneObject()->GetComponent<AudioSource>().PlayOnce(fanfare);
    co_await WaitMilliseconds(5000);
    // Until here all boxes are full and a touch does nothing. Boxes and count have to be reset
    // together, since the count stands for the full boxes.
    for (const Ref<MailBox>& box : boxes) box->Empty();
    delivered = 0;
    ShowLetters();
}
