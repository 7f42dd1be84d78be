#pragma once

#include <string>
#include <string_view>

#include "core/objects/SingletonUtil.h"

namespace Zelk {

/// The language of the game's texts. It follows LanguageSetting, where the player chooses it.
class TextManager final : public Object, public ISingletonInitializable {
public:
    static const Type<TextManager> type;
    static const Ref<TextManager>& Instance();

    /// "ja" for example.
    const std::string& CurrentLanguage() const { return currentLanguageIdentifier; }
    /// Tells everything on the screen that looks different then.
    void ChangeLanguage(std::string_view language, std::string_view country);

    /// The first value for Japanese players, the second for all others. The values are not looked into.
    template <class T>
    const T& ChoiceLanguage(const T& ja, const T& en) const {
        return currentLanguageIdentifier == "ja" ? ja : en;
    }

private:
    void InitializeInstance() override;

    std::string currentLanguageIdentifier;
    std::string currentCountryIdentifier;
};

}  // namespace Zelk
