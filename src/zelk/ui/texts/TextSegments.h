#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "zelk/scene_objects/ObjectOrComponent.h"

namespace Zelk {

/// On an object whose text is to end its lines between words, also where it has no blanks.
class AutomaticLineBreak final : public Component {
public:
    static const Type<AutomaticLineBreak> type;
};

namespace TextUtil {

/// Adds to the list what stays together on a line: words with the punctuation behind them, whatever stands in
/// brackets, tags.
void GetSegments(std::u16string_view text, std::vector<std::u16string>& output);

/// Writes one page of the text into the object's Text, in lines that end between words. Returns how many
/// characters that page has; 0, and no text, when there is no such page.
int SetTextSegment(const ObjectOrComponent& object, std::string_view text, int page = 0);

}  // namespace TextUtil

}  // namespace Zelk
