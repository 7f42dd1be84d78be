#pragma once

#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/base/Stream.h"
#include "zelk/core/objects/SingletonUtil.h"

namespace Zelk {

class TextDatasheet;

/// All texts of the game by their ids, in the player's language, which LanguageSetting knows. TextUtil.h puts
/// them on the screen.
class TextManager final : public Object, public ISingletonInitializable {
public:
    static const Type<TextManager> type;
    static const Ref<TextManager>& Instance();

    /// "ja" for example.
    const std::string& CurrentLanguage() const { return currentLanguageIdentifier; }
    /// "ja-JP" for example.
    std::string Calture() const { return currentLanguageIdentifier + "-" + currentCountryIdentifier; }
    void ChangeLanguage(std::string_view language, std::string_view country);
    /// There are other texts for the ids now. Each LocalizeTextBase that is active has been told already.
    Observable<> OnChanged() const { return changed; }

    /// Adds the texts of a sheet. Where several fit equally well, those of the earlier sheet stay.
    void Register(const Ref<TextDatasheet>& sheet);
    bool ContainsKey(std::string_view id) const { return dict.contains(id); }
    /// The id itself when there is no such text.
    std::string GetText(std::string_view id) const { return GetText(id, id); }
    std::string GetText(std::string_view id, std::string_view fallback) const;

    /// Calls the function with each text of all sheets, whatever its language.
    void GetTextAll(const Function<void(const std::string& id, const std::string& language,
                                        const std::string& country, const std::string& text)>& use) const;

    /// The first value for Japanese players, the second for all others. The values are not looked into.
    template <class T>
    const T& ChoiceLanguage(const T& ja, const T& en) const {
        return currentLanguageIdentifier == "ja" ? ja : en;
    }

private:
    struct Hash : std::hash<std::string_view> {
        using is_transparent = void;
    };

    void InitializeInstance() override;
    void ReadyTextDict();
    int CalcWeight(std::string_view language, std::string_view country) const;

    std::string currentLanguageIdentifier;
    std::string currentCountryIdentifier;
    std::vector<Ref<TextDatasheet>> textDatasheets;
    std::unordered_map<std::string, std::string, Hash, std::equal_to<>> dict;
    Subject<> changed;
};

}  // namespace Zelk
