#pragma once

#include <string>
#include <string_view>

#include "core/Fwd.h"
#include "engine/base/Type.h"

namespace Zelk {

/// The language of the game's texts.
class TextManager final : public Object {
public:
    static const Type<TextManager> type;
    static const Ref<TextManager>& Instance();

    /// "ja" for example; empty until a language was chosen.
    const std::string& CurrentLanguage() const { return currentLanguageIdentifier; }
    void ChangeLanguage(std::string_view language, std::string_view country);

    /// The first value for Japanese players, the second for all others. The values are not looked into.
    template <class T>
    const T& ChoiceLanguage(const T& ja, const T& en) const {
        return currentLanguageIdentifier == "ja" ? ja : en;
    }

private:
    std::string currentLanguageIdentifier;
    std::string currentCountryIdentifier;
};

}  // namespace Zelk
