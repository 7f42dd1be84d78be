#include "engine/base/Text.h"
#include "game/common/dialogs/MirokDialogManager.h"
#include "game/common/elements/ButtonElement.h"
#include "game/common/elements/ScrollElement.h"
#include "game/common/scenes/MirokSceneInitializer.h"
#include "zelk/input/gamepad/InputMonitor.h"
#include "zelk/scene_objects/BindExt.h"
#include "zelk/scene_objects/FindObjects.h"
#include "zelk/ui/texts/TextUtil.h"

using namespace Zelk;

/// A sample: the screen to copy for a new one of the game. It has a list, a question and a way back.
/// Here lies what people have left in the trains. Who finds something of his own takes it along.
class LostProperty final : public Component {
public:
    static const Type<LostProperty> type;

private:
    void OnCreate() override { MirokSceneInitializer::Awake(); }
    void OnStart() override;
    Task<> Ask(Ref<ButtonElement> thing, std::string name);

    // Bound.
    Ref<ScrollElement<ButtonElement>> things;
};

const Type<LostProperty> LostProperty::type{
    "LostProperty", Component::type, {{"things", &LostProperty::things, Bind{"%Things"}}}};

void LostProperty::OnStart() {
    BindProperties(this, {.nestCall = true});
    for (const char* name : {"text/かさ", "text/ぼうし", "text/えほん", "text/手ぶくろ", "text/おべんとう",
                             "text/虫とりあみ", "text/ふえ", "text/くまのぬいぐるみ"}) {
        Ref<ButtonElement> thing = things->AddItem();
        TextUtil::SetTextLocalized(Find(thing, "%Label"), name);
        thing->OnClick().Subscribe(this, [this, thing, name] { return Ask(thing, name); });
    }
    // Where a gamepad begins.
    InputMonitor::Instance()->RegisterPrioritySelectable(true, things->GetSceneObject());
}

Task<> LostProperty::Ask(Ref<ButtonElement> thing, std::string name) {
    std::string question =
        Format(TextUtil::Localized("text/{0}は、あなたのですか？"), TextUtil::Localized(name));
    if (co_await MirokDialogManager::ShowMessageDialogOKCancel(question)) things->RemoveItem(thing);
}
