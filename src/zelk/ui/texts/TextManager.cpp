#include "zelk/ui/texts/TextManager.h"

#include "engine/assets/Assets.h"
#include "engine/base/Log.h"
#include "engine/scene/Scene.h"
#include "zelk/app/program/LanguageSetting.h"
#include "zelk/app/program/LocalizeTextBase.h"
#include "zelk/ui/texts/TextDatasheet.h"

namespace Zelk {

const Type<TextManager> TextManager::type{"Zelk::TextManager", Object::type, {}, {.outlivesQuit = true}};

const Ref<TextManager>& TextManager::Instance() { return SingletonUtil::Require<TextManager>(); }

void TextManager::InitializeInstance() {
    if (Ref<TextDatasheet> own = Assets::TryLoad<TextDatasheet>("MirokQRNText"))
        textDatasheets.push_back(own);
    // Texts are asked for even when the program quits, and saved records are gone then.
    const Ref<LanguageSetting>& language = LanguageSetting::Instance();
    if (!language) return ReadyTextDict();
    language->OnValue().Subscribe(this, [this](const Ref<LanguageSetting>& setting) {
        Locale locale = setting->GetLocale();
        ChangeLanguage(locale.language, locale.country);
    });
}

void TextManager::ChangeLanguage(std::string_view language, std::string_view country) {
    if (language == currentLanguageIdentifier && country == currentCountryIdentifier) return;
    currentLanguageIdentifier = language;
    currentCountryIdentifier = country;
    ReadyTextDict();
}

void TextManager::Register(const Ref<TextDatasheet>& sheet) {
    if (!sheet || std::ranges::find(textDatasheets, sheet) != textDatasheets.end()) return;
    textDatasheets.push_back(sheet);
    ReadyTextDict();
}

int TextManager::CalcWeight(std::string_view language, std::string_view country) const {
    int weight = language == currentLanguageIdentifier ? 10 : language == "en" ? 5 : 0;
    return weight + (country == currentCountryIdentifier ? 2 : country.empty() ? 1 : 0);
}

void TextManager::ReadyTextDict() {
    dict.clear();
    std::unordered_map<std::string_view, int> weights;
    GetTextAll([&](const std::string& id, const std::string& language, const std::string& country,
                   const std::string& text) {
        int weight = CalcWeight(language, country);
        auto [place, isNew] = weights.try_emplace(id, weight);
        if (!isNew && place->second >= weight) return;
        place->second = weight;
        dict[id] = text;
    });
    for (const Ref<LocalizeTextBase>& text : Scenes::FindAll<LocalizeTextBase>())
        if (text) Log::Guard("A change of the language", [&] { text->OnChangedLanguage(); });
    changed.Push();
}

void TextManager::GetTextAll(const Function<void(const std::string&, const std::string&, const std::string&,
                                                 const std::string&)>& use) const {
    for (const Ref<TextDatasheet>& sheet : textDatasheets)
        if (sheet) sheet->GetTextAll(use);
}

std::string TextManager::GetText(std::string_view id, std::string_view fallback) const {
    auto found = dict.find(id);
    return found == dict.end() ? std::string(fallback) : found->second;
}

}  // namespace Zelk
