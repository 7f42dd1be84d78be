#pragma once

#include "engine/base/Saved.h"
#include "zelk/save_data/boxes/SaveRawDataKinds.h"

namespace Zelk {

/// Raw data with its version: what records, the manager and the boxes hand to each other. Copies share the
/// content, and disposing one of them empties all. Without content it is empty data.
class SaveRawData {
public:
    SaveRawData() = default;
    SaveRawData(std::shared_ptr<ISaveRawData> rawData, SaveDataVersion version)
        : rawData(std::move(rawData)), version(version) {}
    explicit SaveRawData(ByteRange bytes, SaveDataVersion version = {})
        : SaveRawData(std::make_shared<BinarySaveRawData>(std::move(bytes)), version) {}

    /// The text of a described object.
    template <class T>
    static SaveRawData SerializeToJson(T& obj, SaveDataVersion version = {}) {
        return SerializeToJson(TypeOf<T>(), &obj, version);
    }
    static SaveRawData SerializeToJson(const TypeInfo& type, void* obj, SaveDataVersion version);
    /// What BinaryToString has made. A text of less than four letters is empty data; anything else that is no
    /// such text throws a FormatError.
    static SaveRawData StringToBinary(std::string_view v);

    /// The same with other content, for boxes that change it on its way.
    SaveRawData With(std::shared_ptr<ISaveRawData> content) const {
        SaveRawData changed = *this;
        changed.rawData = std::move(content);
        return changed;
    }

    const std::shared_ptr<ISaveRawData>& RawData() const { return rawData; }
    SaveDataVersion Version() const { return version; }
    /// Nobody has changed it in this run, so it gives way to what another game has saved meanwhile.
    bool IsUnchanged() const { return isUnchanged; }
    SaveRawData AsUnchanged(bool unchanged = true) const {
        SaveRawData marked = *this;
        marked.isUnchanged = unchanged;
        return marked;
    }
    /// Data of unknown length is not empty.
    bool IsEmpty() const { return DataLength() == 0; }
    SaveDataLength DataLength() const { return rawData ? rawData->DataLength() : 0; }
    SaveRawDataLowCostMethod LowCostMethod() const { return Content().LowCostMethod(); }

    // These throw an InvalidOperationError when there is no raw data.
    std::string GetStringData() const { return Content().GetStringData(); }
    ByteRange GetBinaryData() const { return Content().GetBinaryData(); }
    std::shared_ptr<ByteStream> GetStream() const { return Content().GetStream(); }
    void CopyTo(ByteStream& destination) const { Content().CopyTo(destination); }

    /// Null when the text is empty. Malformed text throws a FormatError.
    template <class T>
    std::unique_ptr<T> DeserializeFromJson() const {
        return FromJson<T>(GetStringData());
    }
    template <class T>
    void DeserializeFromJsonOverwrite(T& obj) const {
        DeserializeFromJsonOverwrite(TypeOf<T>(), &obj);
    }
    void DeserializeFromJsonOverwrite(const TypeInfo& type, void* obj) const {
        FromJsonOverwrite(GetStringData(), type, obj);
    }
    /// The version in four hexadecimal digits, then the bytes in Base64. Empty data gives an empty text.
    std::string BinaryToString() const;

    void Dispose() const {
        if (rawData) rawData->Dispose();
    }

private:
    ISaveRawData& Content() const;

    std::shared_ptr<ISaveRawData> rawData;
    SaveDataVersion version;
    bool isUnchanged = false;
};

}  // namespace Zelk
