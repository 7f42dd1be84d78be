#include "ui/texts/TextManager.h"

#include "app/program/LanguageSetting.h"
#include "app/program/LocalizeTextBase.h"
#include "engine/base/Log.h"
#include "engine/scene/Scene.h"

namespace Zelk {

const Type<TextManager> TextManager::type{"Zelk::TextManager", Object::type};

const Ref<TextManager>& TextManager::Instance() { return SingletonUtil::Require<TextManager>(); }

void TextManager::InitializeInstance() {
    LanguageSetting::Instance()->OnValue().Subscribe(this, [this](const Ref<LanguageSetting>& setting) {
        Locale locale = setting->GetLocale();
        ChangeLanguage(locale.language, locale.country);
    });
}

void TextManager::ChangeLanguage(std::string_view language, std::string_view country) {
    if (language == currentLanguageIdentifier && country == currentCountryIdentifier) return;
    currentLanguageIdentifier = language;
    currentCountryIdentifier = country;
    for (const Ref<LocalizeTextBase>& text : Scenes::FindAll<LocalizeTextBase>())
        Log::Guard("A change of the language", [&] { text->OnChangedLanguage(); });
}

}  // namespace Zelk
