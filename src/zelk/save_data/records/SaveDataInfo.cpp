/*
 * Turns a list of versions into a count with five bytes for each version, and back; lists of
 * version 0 are read as JSON text instead.
 */
#include "zelk/save_data/records/SaveDataInfo.h"

#include <cstring>

#include "engine/base/Errors.h"

namespace Zelk {

const Type<SaveDataInfo::Item> SaveDataInfo::Item::type{"Zelk::SaveDataInfo.Item", {{"a", &Item::begun}}};
const Type<SaveDataInfo> SaveDataInfo::type{"Zelk::SaveDataInfo", {{"_", &SaveDataInfo::versions}}};

SaveRawData SaveDataInfo::Serialize() const {
    std::string bytes(4, '\0');
    auto count = std::int32_t(versions.size());
    std::memcpy(bytes.data(), &count, 4);
    for (const Item& item : versions) {
        CalendarTime time = CalendarTime::FromTicks(item.begun);
        // 2024-03-05 07:09 becomes 24, 3, 5, 7, 9. The century is dropped, and Deserialize adds
        // 2000.
        for (int part : {time.year % 100, time.month, time.day, time.hour, time.minute}) bytes += char(part);
    }
    return SaveRawData(ByteRange(std::move(bytes)), {1, 0});
}

SaveDataInfo SaveDataInfo::Deserialize(SaveRawData data) {
    ByteRange content = data.GetBinaryData();
    // Comes after the content is taken and before anything below can throw.
    data.Dispose();
    std::string_view bytes = content.View();
    SaveDataInfo info;
    if (data.Version().MajorVersion == 0) {
        if (!FromJsonOverwrite(bytes, info)) throw FormatError("A list of versions is empty.");
        for (const Item& item : info.versions) item.begun.ToDateTime();
        return info;
    }

    std::int32_t count = -1;
    if (bytes.size() >= 4) std::memcpy(&count, bytes.data(), 4);
    // With fewer than four bytes the count is still -1, so the subtraction can't go below zero.
    // Dividing keeps a huge count from overflowing: 14 bytes allow (14 - 4) / 5 = 2 versions.
    if (count < 0 || (bytes.size() - 4) / 5 < std::size_t(count))
        throw EndOfStreamError("A list of versions ends too early.");
    for (const char* part = bytes.data() + 4; count > 0; count--, part += 5)
        info.versions.push_back(
            {CalendarTime{2000 + part[0], part[1], part[2], part[3], part[4]}.ToTicks(), 0});
    return info;
}

}  // namespace Zelk
