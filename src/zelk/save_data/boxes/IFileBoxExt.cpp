/*
 * Removes entries in bulk by a test on their names, which both functions hand to RemoveEach. It
 * walks a list returned by value, so removing does not disturb the loop.
 */
#include "engine/base/Log.h"
#include "engine/base/Regex.h"
#include "zelk/save_data/boxes/IFileBox.h"

namespace Zelk {

static void RemoveEach(IFileBox& box, auto isMeant) {
    for (const FileBoxKey& name : box.GetFiles()) {
        if (!isMeant(name.Value())) continue;
        Log::Information("del " + name.Value());
        box.Remove(name);
    }
}

void IFileBoxExt::RemovePattern(IFileBox& box, std::string_view pattern) {
    Regex regex(pattern);
    RemoveEach(box, [&](const std::string& name) { return regex.IsFoundIn(name); });
}

void IFileBoxExt::RemoveGroup(IFileBox& box, std::string_view group) {
    // For the group "map", "map1" goes and "map" itself stays.
    RemoveEach(box, [&](const std::string& name) { return name.starts_with(group) && name != group; });
}

}  // namespace Zelk
