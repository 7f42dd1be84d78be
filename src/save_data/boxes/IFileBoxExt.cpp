/*
 * Removes the entries of a file box whose names fit a regular expression, or begin with a given
 * group, which is escaped first.
 */
#include <cctype>

#include "engine/base/Log.h"
#include "engine/base/Regex.h"
#include "save_data/boxes/IFileBox.h"

namespace Zelk {

void IFileBoxExt::RemovePattern(IFileBox& box, std::string_view pattern) {
    Regex regex(pattern);
    for (const FileBoxKey& name : box.GetFiles()) {
        if (!regex.IsFoundIn(name.Value())) continue;
        Log::Information("del " + name.Value());
        box.Remove(name);
    }
}

void IFileBoxExt::RemoveGroup(IFileBox& box, std::string_view group) {
    std::string pattern = "^";
    for (char letter : group) {
        // Only letters and digits may not be escaped.
        if ((letter & 0x80) == 0 && !std::isalnum(letter)) pattern += '\\';
        pattern += letter;
    }
    // "a.b" is passed on as "^a\.b.": the name must go on after the group, so "a.b" itself stays.
    RemovePattern(box, pattern + ".");
}

}  // namespace Zelk
