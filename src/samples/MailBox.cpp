/*
 * Keeps whether a letter is there, and starts or ends the hop, the sparkles and the sound along
 * with it.
 */
#include "samples/MailBox.h"

#include "engine/audio/AudioSource.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"

using namespace Engine;

const Type<MailBox> MailBox::type{
    "MailBox", Component::type, {{"sparkles", &MailBox::sparkles}}, {.needs = &AudioSource::type}};

void MailBox::TakeLetter() {
    hasLetter = true;
    GetSceneObject()->GetComponent<AudioSource>().Play();
    sparkles->SetActive(true);
    // The jump ends at the place where it begins, so the box comes down where it stood.
    const Ref<Transform>& place = GetTransform();
    hop = Tween::Jump(place, &Transform::LocalPosition, &Transform::SetLocalPosition, place->LocalPosition(),
                      1.6f, 2, 0.6f)
              .EndWith(this);
}

void MailBox::Empty() {
    // Ends a hop still under way before the box counts as empty.
    hop.Complete();
    hasLetter = false;
    sparkles->SetActive(false);
}
