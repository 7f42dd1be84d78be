#include "zelk/ui/texts/Localize.h"

#include "engine/scene/SceneFile.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Text.h"
#include "zelk/scene_objects/GameObjectExt.h"
#include "zelk/ui/texts/SetTextHelper.h"
#include "zelk/ui/texts/TextUtil.h"

namespace Zelk {

const Type<TextID> TextID::type{"Zelk::TextID", {{"key", &TextID::key}, {"value", &TextID::value}}};
const Type<Localize> Localize::type{"Zelk::Localize", Component::type, {{"textID", &Localize::textID}}};

static const SceneWord word("textID", [](const Ref<SceneObject>& object, const Data& value,
                                         ReadContext& context) {
    Ref<Engine::Text> label = object->TryGetComponentInChildren<Engine::Text>(true);
    if (!label) value.Fail("'" + object->Name() + "' has no text to write on");
    TextID id;
    ValueRules<TextID>::Read(id, value, context);
    RequireComponent<Localize>(label->GetSceneObject())->SetTextID(id);
});

static bool HasText(const SceneObject& object) {
    Ref<SetTextHelper> helper = object.TryGetComponent<SetTextHelper>();
    return helper && helper->HasTerm();
}

void Localize::SetTextID(const TextID& id) {
    textID = id;
    if (IsActiveAndEnabled() || HasText(*GetSceneObject())) TextUtil::SetText(this, textID);
}

void Localize::OnEnable() {
    // The last text stays, whoever has set it.
    if (!HasText(*GetSceneObject())) RefreshLanguage();
}

void Localize::RefreshLanguage() {
    // What stands in a file without an id stays.
    if (!textID.IsEmpty()) TextUtil::SetText(this, textID);
}

}  // namespace Zelk
