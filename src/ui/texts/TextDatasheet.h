#pragma once

#include <string>
#include <vector>

#include "core/Fwd.h"
#include "engine/base/Type.h"

namespace Zelk {

/// Texts in several languages, from a file in content/texts:
///
///     text/はい: {ja: はい, en: "Yes", en_AU: Yeah}
class TextDatasheet final : public Object {
public:
    static const Type<TextDatasheet> type;

    struct Entity {
        std::string id;
        std::string language;
        /// Empty for any country.
        std::string country;
        std::string text;
    };
    std::vector<Entity> values;
};

}  // namespace Zelk
