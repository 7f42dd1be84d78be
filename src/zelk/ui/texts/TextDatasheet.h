#pragma once

#include <string>
#include <vector>

#include "engine/base/Type.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// Texts in several languages. The build makes the game's own, "MirokQRNText", of the tables in
/// content/texts.
class TextDatasheet final : public Object {
public:
    static const Type<TextDatasheet> type;

    /// One text, which says by numbers what it is for.
    struct Entity {
        static const Type<Entity> type;
        std::int32_t i = 0;  // In `ids`.
        std::int32_t l = 0;  // In `languages`.
        std::int32_t c = 0;  // In `countries`.
        std::string v;
    };
    std::vector<std::string> ids;
    std::vector<std::string> languages;
    /// An empty one stands for any country.
    std::vector<std::string> countries;
    std::vector<Entity> values;

    /// Calls `use(id, language, country, text)` for each entry, in order, but for those that refer to
    /// nothing.
    template <class Use>
    void GetTextAll(Use use) const {
        auto isIn = [](std::int32_t number, const auto& list) { return std::size_t(number) < list.size(); };
        for (const Entity& entry : values)
            if (isIn(entry.i, ids) && isIn(entry.l, languages) && isIn(entry.c, countries))
                use(ids[std::size_t(entry.i)], languages[std::size_t(entry.l)],
                    countries[std::size_t(entry.c)], entry.v);
    }
};

}  // namespace Zelk
