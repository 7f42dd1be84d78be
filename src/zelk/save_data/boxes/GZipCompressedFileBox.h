#pragma once

#include "zelk/save_data/boxes/IFileBox.h"

namespace Zelk {

/// What is stored for an entry: a flag, then the bytes. 0 says that they are as they were, anything else that
/// they are a gzip stream. Small entries, and those that gzip would make longer, stay as they were.
class GZipCompressStreamSaveRawData final : public ConvertedSaveRawData {
public:
    explicit GZipCompressStreamSaveRawData(std::shared_ptr<ISaveRawData> data)
        : ConvertedSaveRawData(std::move(data)) {}
    SaveRawDataLowCostMethod LowCostMethod() const override { return SaveRawDataLowCostMethod::None; }

private:
    ByteRange Convert(const ByteRange& bytes) const override;
    SaveDataLength ConvertLength(std::int64_t length) const override { return length + 1; }
};

/// The way back. Damaged bytes throw a FormatError.
class GZipDecompressStreamSaveRawData final : public ConvertedSaveRawData {
public:
    explicit GZipDecompressStreamSaveRawData(std::shared_ptr<ISaveRawData> data)
        : ConvertedSaveRawData(std::move(data)) {}
    SaveRawDataLowCostMethod LowCostMethod() const override { return SaveRawDataLowCostMethod::GetStream; }

private:
    ByteRange Convert(const ByteRange& bytes) const override;
    SaveDataLength ConvertLength(std::int64_t) const override { return SaveDataLength::Unknown(); }
};

/// Compresses the entries of the box below.
class GZipCompressedFileBox final : public FileBoxLayer {
public:
    using FileBoxLayer::FileBoxLayer;
    void Write(const FileBoxKey& name, SaveRawData data) override;
    SaveRawData Read(const FileBoxKey& name) override;
};

}  // namespace Zelk
