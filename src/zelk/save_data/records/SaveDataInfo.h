#pragma once

#include <vector>

#include "zelk/save_data/boxes/SaveRawData.h"
#include "zelk/save_data/values/SerializableDateTime.h"

namespace Zelk {

/// Which versions of a key are stored, the oldest first. It lies in the box under the key itself.
class SaveDataInfo {
public:
    static const Type<SaveDataInfo> type;

    struct Item {
        static const Type<Item> type;

        SerializableDateTime begun;  // In UTC.
        // This run only.
        std::int64_t dataSize = 0;  // As it is stored; 0 for versions of this run.
    };
    std::vector<Item> versions;

    // This run only.
    SaveRawData newestData;  // The data of the newest version, when it is small.

    /// Five bytes for each version. Loses the seconds.
    SaveRawData Serialize() const;
    /// Reads that form, and the JSON text of version 0. Throws when the data is damaged, and disposes it in
    /// any case.
    static SaveDataInfo Deserialize(SaveRawData data);
};

}  // namespace Zelk
