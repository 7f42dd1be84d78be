/*
 * Turns, swaps, labels and hops a toy as the controls ask. Hop, Turn, ChooseToy and WriteSign are
 * listed by name in the type table beside the saved fields, and the last three read their controls
 * anew instead of being handed a value. That is why OnStart can simply call them to bring the toy
 * into line with the controls. While spinning is on, OnUpdate adds to spin and calls Turn again.
 */
#include "engine/base/Time.h"
#include "engine/base/Tween.h"
#include "engine/scene/Component.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/Slider.h"
#include "engine/ui/controls/TextField.h"
#include "engine/ui/controls/Toggle.h"
#include "zelk/ui/texts/TextUtil.h"

using namespace Engine;

/// A sample: the toy that the controls of the scene "Widgets" play with.
class WidgetShow final : public Component {
public:
    static const Type<WidgetShow> type;

private:
    void OnStart() override;
    void OnUpdate() override;
    void Hop();
    void Turn();
    void ChooseToy();
    void WriteSign();

    // Saved.
    Ref<Slider> turning;
    Ref<Toggle> spinning;
    Ref<ToggleGroup> choice;
    Ref<TextField> name;
    Ref<Text> sign;
    /// Whose children are shown one at a time, in the order of the choices.
    Ref<Transform> toys;

    // This run only.
    float spin = 0;
    Tween hop;
};

const Type<WidgetShow> WidgetShow::type{"WidgetShow",
                                        Component::type,
                                        {{"turning", &WidgetShow::turning},
                                         {"spinning", &WidgetShow::spinning},
                                         {"choice", &WidgetShow::choice},
                                         {"name", &WidgetShow::name},
                                         {"sign", &WidgetShow::sign},
                                         {"toys", &WidgetShow::toys},
                                         {"Hop", &WidgetShow::Hop},
                                         {"Turn", &WidgetShow::Turn},
                                         {"ChooseToy", &WidgetShow::ChooseToy},
                                         {"WriteSign", &WidgetShow::WriteSign}}};

void WidgetShow::OnStart() {
    Turn();
    ChooseToy();
    WriteSign();
}

void WidgetShow::OnUpdate() {
    if (!spinning->IsOn()) return;
    // Grows by 20 per second at any frame rate. It keeps its value while spinning is off, so the
    // toy later goes on from where it stopped.
    spin += 20 * Time::Delta();
    Turn();
}

void WidgetShow::Hop() {
    // The position is read when a hop begins; a second one begun in mid-air would take a place in
    // the air for it.
    if (hop.IsPlaying()) return;
    hop = Tween::Jump(toys, &Transform::LocalPosition, &Transform::SetLocalPosition, toys->LocalPosition(), 3,
                      2, 0.7f)
              .EndWith(this);
}

void WidgetShow::Turn() {
    // Slider and spin add up: a slider at 90 after 2 seconds of spinning gives 130.
    toys->SetLocalRotation(Quaternion::AngleAxis(turning->Value() + spin, Vector3::Up()));
}

void WidgetShow::ChooseToy() {
    Ref<Toggle> chosen = choice->Active();
    // Without a choice the toys stay as they are.
    if (!chosen) return;
    // A toggle stands for the toy with the same place among its siblings, so both must keep the
    // same order. A toggle beyond the last toy would hide them all.
    for (int i = 0; i < toys->ChildCount(); i++)
        toys->Child(i)->GetSceneObject()->SetActive(i == chosen->GetTransform()->SiblingIndex());
}

void WidgetShow::WriteSign() {
    std::string text = name->GetText();
    // An empty field falls back to a localized text, so the sign is not left blank.
    if (text.empty())
        Zelk::TextUtil::SetTextLocalized(sign, "text/なまえのないまち");
    else
        Zelk::TextUtil::SetText(sign, text);
}
