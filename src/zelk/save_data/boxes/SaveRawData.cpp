/*
 * Packs versioned content as text and unpacks it: objects become JSON content, while bytes become
 * a version header followed by Base64. Both directions leave out empty data.
 */
#include "zelk/save_data/boxes/SaveRawData.h"

#include "engine/base/Errors.h"
#include "zelk/core/numbers/HashExt.h"

namespace Zelk {

SaveRawData SaveRawData::SerializeToJson(const TypeInfo& type, void* obj, SaveDataVersion version) {
    return {std::make_shared<TextSaveRawData>(ToJson(type, obj)), version};
}

ISaveRawData& SaveRawData::Content() const {
    // Dispose keeps the pointer, so disposed data passes this check and its own kind decides what
    // to answer.
    if (!rawData) throw InvalidOperationError("SaveRawData: there is no data.");
    return *rawData;
}

std::string SaveRawData::BinaryToString() const {
    if (IsEmpty()) return {};
    constexpr std::string_view digits = "0123456789abcdef";
    std::string text;
    // Major before minor, high digit before low: version 1.26 becomes "011a", which StringToBinary
    // cuts off as its first four letters.
    for (std::uint8_t part : {version.MajorVersion, version.MinorVersion})
        text += {digits[part >> 4], digits[part & 15]};
    ByteRange bytes = GetBinaryData();
    return text + HashExt::ToBase64String(
                      {reinterpret_cast<const std::uint8_t*>(bytes.View().data()), bytes.Count()});
}

SaveRawData SaveRawData::StringToBinary(std::string_view v) {
    if (v.size() < 4) return {};
    std::vector<std::uint8_t> head = HashExt::HexStringToBytes(v.substr(0, 4));
    std::vector<std::uint8_t> bytes = HashExt::FromBase64String(v.substr(4));
    return SaveRawData(ByteRange(std::string(bytes.begin(), bytes.end())), {head[0], head[1]});
}

}  // namespace Zelk
