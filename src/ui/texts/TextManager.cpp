#include "ui/texts/TextManager.h"

#include "core/objects/SingletonUtil.h"

namespace Zelk {

const Type<TextManager> TextManager::type{"Zelk::TextManager", Object::type};

const Ref<TextManager>& TextManager::Instance() { return SingletonUtil::Require<TextManager>(); }

void TextManager::ChangeLanguage(std::string_view language, std::string_view country) {
    currentLanguageIdentifier = language;
    currentCountryIdentifier = country;
}

}  // namespace Zelk
