#include "zelk/ui/texts/TextUtil.h"

#include "engine/text/Font.h"
#include "engine/ui/Text.h"
#include "zelk/app/program/LibrarySettings.h"
#include "zelk/scene_objects/GameObjectExt.h"
#include "zelk/ui/texts/Localize.h"
#include "zelk/ui/texts/SetTextHelper.h"
#include "zelk/ui/texts/TextManager.h"

namespace Zelk {

static ITextArgumentFormat& Impl(const ObjectOrComponent& object, std::string_view id,
                                 std::string_view text) {
    Ref<SetTextHelper> helper = RequireComponent<SetTextHelper>(object);
    helper->SetTerm(id, text);
    return *helper;
}

ITextArgumentFormat& TextUtil::SetText(const ObjectOrComponent& object, std::string_view text) {
    return Impl(object, {}, text);
}
ITextArgumentFormat& TextUtil::SetTextLocalized(const ObjectOrComponent& object, std::string_view id) {
    return Impl(object, id, {});
}
ITextArgumentFormat& TextUtil::SetText(const ObjectOrComponent& object, const TextID& textID) {
    return Impl(object, textID.key, textID.value);
}

ITextArgumentFormat& TextUtil::Text(const ObjectOrComponent& object) {
    Ref<SetTextHelper> helper = RequireComponent<SetTextHelper>(object);
    if (Ref<Localize> localize = object->TryGetComponent<Localize>(); localize && !helper->HasTerm())
        localize->RefreshLanguage();
    // What stands in the scene's file is a pattern as well as any.
    if (!helper->HasTerm()) helper->SetTerm({}, GetText(object));
    return *helper;
}

std::string TextUtil::GetText(const ObjectOrComponent& object) {
    if (Ref<SetTextHelper> helper = object->TryGetComponent<SetTextHelper>(); helper && helper->HasTerm())
        return helper->GetText();
    if (Ref<Localize> localize = object->TryGetComponent<Localize>())
        if (const std::string& key = localize->GetTextID().key; TextManager::Instance()->ContainsKey(key))
            return Localized(key);
    Ref<Engine::Text> text = object->TryGetComponent<Engine::Text>();
    return text ? text->GetText() : "";
}

void TextUtil::SetDefaultTextMaterial(const ObjectOrComponent& object) {
    if (Ref<Engine::Text> text = object->TryGetComponent<Engine::Text>())
        text->SetFont(LibrarySettings::Instance()->uistyle.fontAsset);
}

std::string TextUtil::Localized(std::string_view id) { return TextManager::Instance()->GetText(id); }
std::string TextUtil::Localized(std::string_view id, std::string_view fallback) {
    return TextManager::Instance()->GetText(id, fallback);
}

}  // namespace Zelk
