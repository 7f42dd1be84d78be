/*
 * Puts a literal or a looked-up text on an object and renews the looked-up one when TextManager
 * reports a change. The setters of TextUtil require a SetTextHelper on the object and hand it the
 * term. Localize takes the same way with its saved key, each time it is enabled.
 */
#include "ui/texts/SetTextHelper.h"

#include "engine/ui/Text.h"
#include "scene_objects/GameObjectExt.h"
#include "ui/texts/TextManager.h"
#include "ui/texts/TextUtil.h"

namespace Zelk {

const Type<SetTextHelper> SetTextHelper::type{"Zelk::SetTextHelper", Component::type};
const Type<Localize> Localize::type{"Zelk::Localize", Component::type, {{"key", &Localize::key}}};

void SetTextHelper::OnCreate() {
    auto follow = [this] {
        // A literal does not depend on the language, so the Text is left alone.
        if (localized) Refresh();
    };
    TextManager::Instance()->OnChanged().Subscribe(this, follow);
    follow();  // The language may have changed while the object was not active.
}

void SetTextHelper::SetTerm(bool isId, std::string_view text) {
    localized = isId;
    // Copied, as the caller's view may be gone by the next change of language.
    term = text;
    Refresh();
}

void SetTextHelper::Refresh() {
    // Without a Text nothing is shown, but the term is kept for a later Refresh.
    if (Ref<Text> text = GetSceneObject()->TryGetComponent<Text>())
        text->SetText(localized ? TextUtil::Localized(term) : term);
}

void Localize::OnEnable() {
    // What stands in a file without an id stays.
    if (!key.empty()) TextUtil::SetTextLocalized(this, key);
}

void TextUtil::SetText(const ObjectOrComponent& object, std::string_view text) {
    RequireComponent<SetTextHelper>(object)->SetTerm(false, text);
}
void TextUtil::SetTextLocalized(const ObjectOrComponent& object, std::string_view id) {
    RequireComponent<SetTextHelper>(object)->SetTerm(true, id);
}
void TextUtil::SetTextSegment(const ObjectOrComponent& object, std::string_view text) {
    SetText(object, text);
}
std::string TextUtil::Localized(std::string_view id) { return TextManager::Instance()->GetText(id); }
std::string TextUtil::Localized(std::string_view id, std::string_view fallback) {
    return TextManager::Instance()->GetText(id, fallback);
}

}  // namespace Zelk
