/*
 * Picks one text per id for the current language and country from all registered sheets. It starts
 * with the device's locale; a new sheet or another locale rebuilds the whole dictionary and then
 * tells the listeners. GetText only looks up what was chosen there.
 */
#include "ui/texts/TextManager.h"

#include "core/objects/SingletonUtil.h"
#include "engine/assets/Assets.h"
#include "engine/device/Device.h"
#include "ui/texts/TextDatasheet.h"

namespace Zelk {

const Type<TextManager> TextManager::type{"Zelk::TextManager", Object::type};

const Ref<TextManager>& TextManager::Instance() { return SingletonUtil::Require<TextManager>(); }

TextManager::TextManager() {
    Locale locale = Device::Current().GetLocale();
    currentLanguageIdentifier = locale.language;
    currentCountryIdentifier = locale.country;
    Register(Assets::TryLoad<TextDatasheet>("MirokQRNText"));
}

void TextManager::ChangeLanguage(std::string_view language, std::string_view country) {
    if (language == currentLanguageIdentifier && country == currentCountryIdentifier) return;
    currentLanguageIdentifier = language;
    currentCountryIdentifier = country;
    ReadyTextDict();
}

void TextManager::Register(const Ref<TextDatasheet>& sheet) {
    // A sheet that could not be loaded arrives as null and is passed over, like one already
    // registered.
    if (!sheet || std::ranges::find(textDatasheets, sheet) != textDatasheets.end()) return;
    textDatasheets.push_back(sheet);
    ReadyTextDict();
}

int TextManager::CalcWeight(std::string_view language, std::string_view country) const {
    // Language outweighs country. For a player with en and AU, en_AU weighs 12, en 11, en_US 10
    // and ja 1; for one with ja and JP, plain en still gets 6 as the substitute.
    int weight = language == currentLanguageIdentifier ? 10 : language == "en" ? 5 : 0;
    return weight + (country == currentCountryIdentifier ? 2 : country.empty() ? 1 : 0);
}

void TextManager::ReadyTextDict() {
    dict.clear();
    // The keys are views of the sheets' own strings, which must not change during the loop.
    std::unordered_map<std::string_view, int> weights;
    for (const Ref<TextDatasheet>& sheet : textDatasheets)
        for (const auto& [id, language, country, text] : sheet->values) {
            int weight = CalcWeight(language, country);
            auto [place, isNew] = weights.try_emplace(id, weight);
            // On equal weight the earlier entry stays, so the order of registration matters.
            if (!isNew && place->second >= weight) continue;
            place->second = weight;
            dict[id] = text;
        }
    // Comes last, since listeners such as SetTextHelper ask for their texts again.
    changed.Push();
}

std::string TextManager::GetText(std::string_view id, std::string_view fallback) const {
    auto found = dict.find(std::string(id));
    return found == dict.end() ? std::string(fallback) : found->second;
}

}  // namespace Zelk
