/*
 * Turns an object into a stream of snapshots and back, working through a table of leaves that each
 * find one value inside the object. A stream starts with a JSON header that gives every key its
 * index; each snapshot after it is a run of index bytes with their values, closed by an end byte.
 * Add must have filled the table first, and the header call has to come before the changes, since
 * it sets up brw.
 */
#include "zelk/save_data/values/SerialData.h"

#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/base/Saved.h"

namespace Zelk {
namespace {

// Stands where an index byte would, so real indices run from 0 to 254.
constexpr std::uint8_t endOfSnapshot = 255;

/// The header of a stream.
struct SerialDataMap {
    struct Item {
        static const Type<Item> type;
        std::int32_t index = 0;
        std::string key;
    };
    static const Type<SerialDataMap> type;
    std::int32_t version = 0;
    std::vector<Item> items;
};
const Type<SerialDataMap::Item> SerialDataMap::Item::type{"Zelk::SerialDataMap.Item",
                                                          {{"index", &Item::index}, {"key", &Item::key}}};
const Type<SerialDataMap> SerialDataMap::type{
    "Zelk::SerialDataMap", {{"version", &SerialDataMap::version}, {"items", &SerialDataMap::items}}};

}  // namespace

void SerialStream::Add(const SerialLeaf& leaf) {
    if (leaves.size() == endOfSnapshot) throw ArgumentError("SerialData: there are more than 255 values.");
    // The size before push_back is the index the new leaf gets.
    if (!indicesByKey.emplace(leaf.key, int(leaves.size())).second)
        throw ArgumentError("SerialData: '" + leaf.key + "' is listed twice.");
    leaves.push_back(leaf);
}

std::string SerialStream::MakeHeader() const {
    SerialDataMap map;
    for (const SerialLeaf& leaf : leaves) map.items.push_back({std::int32_t(map.items.size()), leaf.key});
    return ToJson(map);
}

void SerialStream::PrintMapping() const { Log::Information(MakeHeader()); }

void SerialStream::WriteHeader(std::shared_ptr<ByteStream> bw) {
    brw = {.bw = std::move(bw), .br = nullptr};
    std::string header = MakeHeader();
    brw.Write(std::int32_t(header.size()));
    brw.bw->Write(header);
}

void SerialStream::WriteChanges(void* current, void* previous) {
    for (std::size_t i = 0; i < leaves.size(); i++) {
        const SerialLeaf& leaf = leaves[i];
        // Must be set before Accept: this is the byte ReadChanges looks up ahead of the value.
        brw.mark = std::uint8_t(i);
        brw.Accept(leaf.type, leaf.find(current), leaf.find(previous));
    }
    // Needed even when nothing changed, or the reader would run on into the next snapshot.
    brw.Write(endOfSnapshot);
}

void SerialStream::ReadHeader(std::shared_ptr<ByteStream> br) {
    brw = {.bw = nullptr, .br = std::move(br)};
    auto left = std::int64_t(brw.Read<std::int32_t>());
    if (left < 0) throw FormatError("SerialData: the stream's header is damaged.");
    // No more than there is, whatever the stream claims.
    std::string header;
    // A length of 10000 is read as 4096, 4096 and 1808 bytes.
    while (left > 0) {
        std::size_t start = header.size(), part = std::size_t(std::min<std::int64_t>(left, 4096));
        header.resize(start + part);
        brw.br->ReadExactly({&header[start], part});
        left -= std::int64_t(part);
    }
    SerialDataMap map;
    FromJsonOverwrite(header, map);
    indicesFromStream.clear();
    for (const SerialDataMap::Item& item : map.items) {
        auto found = indicesByKey.find(item.key);
        if (found == indicesByKey.end())
            throw KeyNotFoundError("SerialData: there is no field '" + item.key + "'.");
        // From the stream's index to this class's: if "speed" was 0 when written and is 2 now, 0
        // leads to leaf 2.
        indicesFromStream[item.index] = found->second;
    }
}

void SerialStream::ReadChanges(void* current) {
    for (std::uint8_t index; (index = brw.Read<std::uint8_t>()) != endOfSnapshot;) {
        auto found = indicesFromStream.find(index);
        if (found == indicesFromStream.end())
            throw KeyNotFoundError("SerialData: the stream has no field " + std::to_string(index) + ".");
        const SerialLeaf& leaf = leaves[std::size_t(found->second)];
        void* value = leaf.find(current);
        // The value serves as both current and previous, so fields the snapshot doesn't mention
        // keep what the last one left.
        brw.Accept(leaf.type, value, value);
    }
}

}  // namespace Zelk
