#include "zelk/app/program/LanguageSetting.h"

#include <algorithm>
#include <cctype>

namespace Zelk {
namespace {

struct Row {
    SystemLanguage language;
    std::string_view name;
    std::string_view code;
    std::string_view country;
};
// The first one serves for all others.
constexpr Row rows[] = {
    {SystemLanguage::English, "english", "en", "US"}, {SystemLanguage::Japanese, "japanese", "ja", "JP"},
    {SystemLanguage::French, "french", "fr", "FR"},   {SystemLanguage::German, "german", "de", "DE"},
    {SystemLanguage::Italian, "italian", "it", "IT"}, {SystemLanguage::Spanish, "spanish", "es", "ES"}};

template <class T>
const Row& Find(T Row::* member, T value) {
    const Row* found = std::ranges::find(rows, value, member);
    return found == std::end(rows) ? rows[0] : *found;
}

}  // namespace

const Type<LanguageSetting> LanguageSetting::type{
    "Zelk::LanguageSetting",
    SavedRecord::type,
    {{"_language", &LanguageSetting::_language}, {"systemLanguage", &LanguageSetting::systemLanguage}}};

SystemLanguage LanguageSetting::StrToLang(std::string_view name) {
    std::string lower(name);
    std::ranges::transform(lower, lower.begin(), [](unsigned char c) { return char(std::tolower(c)); });
    return Find(&Row::name, std::string_view(lower)).language;
}

Locale LanguageSetting::GetLocale() const {
    const Row& row = Find(&Row::language, lang);
    return {std::string(row.code), std::string(row.country)};
}

void LanguageSetting::SetLanguage(SystemLanguage language) {
    if (language == lang) return;
    lang = language;
    SetValue(_language, std::string(Find(&Row::language, language).name));
}

void LanguageSetting::StartData() {
    const std::string code = Device::Current().GetLocale().language;
    const Row& device = Find(&Row::code, std::string_view(code));
    // A language without texts goes by its code.
    std::string name(device.code == code ? device.name : code);
    if (!_language.empty() && name == systemLanguage) {
        lang = StrToLang(_language);
        return;
    }
    _language.clear();
    lang = device.language;
    systemLanguage = std::move(name);
    SetDirty();
}

}  // namespace Zelk
