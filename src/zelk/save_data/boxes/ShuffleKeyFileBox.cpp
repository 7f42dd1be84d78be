/*
 * Lists the entries below under their restored names, and scrambles each name once, keeping the
 * result for later calls.
 */
#include "zelk/save_data/boxes/ShuffleKeyFileBox.h"

#include "zelk/save_data/boxes/ShuffleStringUtil.h"

namespace Zelk {

std::vector<FileBoxKey> ShuffleKeyFileBox::GetFiles() {
    std::vector<FileBoxKey> names;
    for (const FileBoxKey& name : filebox->GetFiles())
        names.emplace_back(ShuffleStringUtil::UnshuffleString(name.Value(), code), name.Original());
    return names;
}

const std::string& ShuffleKeyFileBox::CacheShuffle(const std::string& str) {
    auto [entry, isNew] = shuffled.try_emplace(str);
    if (isNew) entry->second = ShuffleStringUtil::ShuffleString(str, code);
    // Stays valid when more names are added, since the map does not move its elements.
    return entry->second;
}

}  // namespace Zelk
