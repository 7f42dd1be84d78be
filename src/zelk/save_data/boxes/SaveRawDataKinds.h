#pragma once

#include "zelk/save_data/boxes/ISaveRawData.h"

namespace Zelk {

/// Text, or bytes that are one. Its length is only an estimate until the bytes were asked for.
class TextSaveRawData final : public ISaveRawData, public IDisposableTrackable {
public:
    explicit TextSaveRawData(std::string text) : bytes(std::move(text)), hasText(true) {}
    explicit TextSaveRawData(ByteRange binary) : bytes(std::move(binary)), hasBinary(!bytes.IsNone()) {}

    std::string GetStringData() override;
    ByteRange GetBinaryData() override;
    std::shared_ptr<ByteStream> GetStream() override;
    void CopyTo(ByteStream& destination) override;
    SaveDataLength DataLength() const override;
    SaveRawDataLowCostMethod LowCostMethod() const override;
    void Dispose() override;
    bool IsDisposed() const override { return !hasText && !hasBinary; }

private:
    ByteRange bytes;
    bool hasText = false;
    bool hasBinary = false;
};

class BinarySaveRawData final : public ISaveRawData, public IDisposableTrackable {
public:
    explicit BinarySaveRawData(ByteRange data) : data(std::move(data)) {}

    std::string GetStringData() override { return std::string(data.View()); }
    ByteRange GetBinaryData() override { return data; }
    std::shared_ptr<ByteStream> GetStream() override { return std::make_shared<MemoryStream>(data); }
    void CopyTo(ByteStream& destination) override { destination.Write(data.View()); }
    SaveDataLength DataLength() const override { return std::int64_t(data.Count()); }
    SaveRawDataLowCostMethod LowCostMethod() const override {
        return SaveRawDataLowCostMethod::GetBinary | SaveRawDataLowCostMethod::CopyTo;
    }
    void Dispose() override { data = {}; }
    bool IsDisposed() const override { return data.IsNone(); }

private:
    ByteRange data;
};

/// Owns the stream, which must be able to go back to its beginning.
class StreamSaveRawData final : public ISaveRawData, public IDisposableTrackable {
public:
    explicit StreamSaveRawData(std::shared_ptr<ByteStream> stream) : stream(std::move(stream)) {}

    std::string GetStringData() override;
    ByteRange GetBinaryData() override;
    std::shared_ptr<ByteStream> GetStream() override;
    void CopyTo(ByteStream& destination) override { GetStream()->CopyTo(destination); }
    SaveDataLength DataLength() const override;
    SaveRawDataLowCostMethod LowCostMethod() const override {
        return SaveRawDataLowCostMethod::GetStream | SaveRawDataLowCostMethod::CopyTo;
    }
    void Dispose() override;
    bool IsDisposed() const override { return !stream; }

private:
    std::shared_ptr<ByteStream> stream;
};

/// Wraps raw data for a callee that disposes what it is given: the wrapped data stays.
class NotDisposeSaveRawData final : public ISaveRawData {
public:
    explicit NotDisposeSaveRawData(std::shared_ptr<ISaveRawData> data) : data(std::move(data)) {}

    std::string GetStringData() override { return data->GetStringData(); }
    ByteRange GetBinaryData() override { return data->GetBinaryData(); }
    std::shared_ptr<ByteStream> GetStream() override { return data->GetStream(); }
    void CopyTo(ByteStream& destination) override { data->CopyTo(destination); }
    SaveDataLength DataLength() const override { return data->DataLength(); }
    SaveRawDataLowCostMethod LowCostMethod() const override { return data->LowCostMethod(); }
    void Dispose() override {}

private:
    std::shared_ptr<ISaveRawData> data;
};

/// Base of what the layers make of other raw data, which it owns: compressed, encrypted and back. Converted
/// anew at each call.
class ConvertedSaveRawData : public ISaveRawData, public IDisposableTrackable {
public:
    std::string GetStringData() final;
    ByteRange GetBinaryData() final;
    std::shared_ptr<ByteStream> GetStream() final;
    void CopyTo(ByteStream& destination) final;
    SaveDataLength DataLength() const final;
    void Dispose() final;
    bool IsDisposed() const final { return !data; }

protected:
    explicit ConvertedSaveRawData(std::shared_ptr<ISaveRawData> data) : data(std::move(data)) {}

    virtual ByteRange Convert(const ByteRange& bytes) const = 0;
    /// The most that so many bytes can become.
    virtual SaveDataLength ConvertLength(std::int64_t length) const = 0;

private:
    std::shared_ptr<ISaveRawData> data;
};

namespace SaveRawDataUtil {
/// The same bytes, by way of the data's stream.
ByteRange GetBinaryDataByStream(ISaveRawData& data);
std::string GetStringDataByBinaryData(ISaveRawData& data);
}  // namespace SaveRawDataUtil

}  // namespace Zelk
