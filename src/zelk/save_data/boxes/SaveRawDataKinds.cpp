/*
 * Gives the different kinds of raw data one way of being read: as text, bytes or a stream. Text
 * keeps its bytes and flags that tell what is known of them, a stream is rewound and read through,
 * and converted data fetches the bytes of what it owns and passes them to Convert. After disposal,
 * streams and converted data throw when read, while text is simply empty.
 */
#include "zelk/save_data/boxes/SaveRawDataKinds.h"

#include "engine/base/Errors.h"

namespace Zelk {
namespace {

// A four-byte character counts twice, once for its leading byte and once for the 0xF0 pattern, so
// "a" and one such character give 3.
std::int64_t CountUtf16Units(std::string_view text) {
    std::int64_t count = 0;
    // Every character has one byte that does not go on with another, and four bytes are two units.
    for (char letter : text) count += (letter & 0xC0) != 0x80 ? 1 + ((letter & 0xF8) == 0xF0) : 0;
    return count;
}

}  // namespace

std::string TextSaveRawData::GetStringData() {
    // With both flags cleared by Dispose this stays false, so reading does not revive disposed
    // data.
    hasText |= hasBinary;
    return std::string(bytes.View());
}

ByteRange TextSaveRawData::GetBinaryData() {
    hasBinary |= hasText;
    return bytes;
}

std::shared_ptr<ByteStream> TextSaveRawData::GetStream() {
    return std::make_shared<MemoryStream>(GetBinaryData());
}

void TextSaveRawData::CopyTo(ByteStream& destination) { destination.Write(GetBinaryData().View()); }

SaveDataLength TextSaveRawData::DataLength() const {
    // "abc" counts as 12 until its bytes are asked for, then as 3. A unit takes at most three
    // bytes of well-formed UTF-8, so the estimate is not too low.
    return hasBinary ? std::int64_t(bytes.Count()) : 4 * CountUtf16Units(bytes.View());
}

SaveRawDataLowCostMethod TextSaveRawData::LowCostMethod() const {
    return hasText ? SaveRawDataLowCostMethod::GetString | SaveRawDataLowCostMethod::GetBinary
                   : SaveRawDataLowCostMethod::None;
}

void TextSaveRawData::Dispose() {
    bytes = {};
    hasText = hasBinary = false;
}

std::string StreamSaveRawData::GetStringData() { return SaveRawDataUtil::GetStringDataByBinaryData(*this); }

ByteRange StreamSaveRawData::GetBinaryData() { return SaveRawDataUtil::GetBinaryDataByStream(*this); }

std::shared_ptr<ByteStream> StreamSaveRawData::GetStream() {
    if (!stream) throw InvalidOperationError("StreamSaveRawData: the data has been disposed.");
    // Callers share one stream, so this also moves the position for whoever got it earlier.
    stream->SetPosition(0);
    return stream;
}

SaveDataLength StreamSaveRawData::DataLength() const {
    if (!stream) return 0;
    return stream->CanSeek() ? stream->Length() : SaveDataLength::Unknown();
}

void StreamSaveRawData::Dispose() {
    // Emptied first, so a second call finds nothing to close.
    if (auto ended = std::exchange(stream, nullptr)) ended->Close();
}

std::string ConvertedSaveRawData::GetStringData() { return std::string(GetBinaryData().View()); }

ByteRange ConvertedSaveRawData::GetBinaryData() {
    if (!data) throw InvalidOperationError("The saved data has been disposed.");
    return Convert(data->GetBinaryData());
}

std::shared_ptr<ByteStream> ConvertedSaveRawData::GetStream() {
    return std::make_shared<MemoryStream>(GetBinaryData());
}

void ConvertedSaveRawData::CopyTo(ByteStream& destination) { destination.Write(GetBinaryData().View()); }

SaveDataLength ConvertedSaveRawData::DataLength() const {
    if (!data) return 0;
    SaveDataLength length = data->DataLength();
    // An unknown length is passed on, as ConvertLength needs a number to work with.
    return length.UnknownLength() ? length : ConvertLength(length.BufferLength());
}

void ConvertedSaveRawData::Dispose() {
    if (auto ended = std::exchange(data, nullptr)) ended->Dispose();
}

ByteRange SaveRawDataUtil::GetBinaryDataByStream(ISaveRawData& data) {
    // Only for kinds whose GetStream does not itself call GetBinaryData, or the two would call
    // each other without end.
    return ByteRange(data.GetStream()->ReadToEnd());
}

std::string SaveRawDataUtil::GetStringDataByBinaryData(ISaveRawData& data) {
    return std::string(data.GetBinaryData().View());
}

}  // namespace Zelk
