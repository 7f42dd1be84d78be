#pragma once

#include "zelk/save_data/boxes/IFileBox.h"

namespace Zelk {

/// How an entry is encrypted: AES-128 in CBC mode.
struct EntryCipher {
    std::string key;
    std::string iv;
};

/// What is stored for an entry: the flag 1, then its bytes, encrypted.
class EncryptStreamSaveRawData final : public ConvertedSaveRawData {
public:
    EncryptStreamSaveRawData(std::shared_ptr<ISaveRawData> data, EntryCipher cipher)
        : ConvertedSaveRawData(std::move(data)), cipher(std::move(cipher)) {}
    SaveRawDataLowCostMethod LowCostMethod() const override { return SaveRawDataLowCostMethod::None; }

private:
    ByteRange Convert(const ByteRange& bytes) const override;
    SaveDataLength ConvertLength(std::int64_t length) const override { return 16 * (length / 16 + 1) + 1; }

    EntryCipher cipher;
};

/// The way back. After the flag 0 the bytes are as they were. With a wrong password it mostly throws a
/// FormatError.
class DecryptStreamSaveRawData final : public ConvertedSaveRawData {
public:
    DecryptStreamSaveRawData(std::shared_ptr<ISaveRawData> data, EntryCipher cipher)
        : ConvertedSaveRawData(std::move(data)), cipher(std::move(cipher)) {}
    SaveRawDataLowCostMethod LowCostMethod() const override {
        return SaveRawDataLowCostMethod::GetStream | SaveRawDataLowCostMethod::CopyTo;
    }

private:
    ByteRange Convert(const ByteRange& bytes) const override;
    SaveDataLength ConvertLength(std::int64_t length) const override { return length - 1; }

    EntryCipher cipher;
};

/// Encrypts the entries of the box below. Their names can be read. Each name has an initialisation vector of
/// its own, which the password gives, so that none is stored.
class EncryptedFileBox final : public FileBoxLayer {
public:
    /// The caller says the password; the program has none of its own.
    EncryptedFileBox(std::string_view password, std::shared_ptr<IFileBox> filebox);

    void Write(const FileBoxKey& name, SaveRawData data) override;
    SaveRawData Read(const FileBoxKey& name) override;

    /// Fills both, the key first, from PBKDF2 with HMAC-SHA1.
    static void GenerateKeyFromPassword(std::string_view password, int keySize, std::string& key,
                                        int blockSize, std::string& iv);

private:
    EntryCipher CipherOf(const FileBoxKey& name) const;

    std::string key;
    std::string ivKey;
};

}  // namespace Zelk
