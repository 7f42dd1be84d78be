#include "zelk/save_data/boxes/EncryptedFileBox.h"

#include <openssl/evp.h>
#include <openssl/hmac.h>

#include "engine/base/Errors.h"
#include "zelk/save_data/boxes/detail/StoredConstants.h"

namespace Zelk {
namespace {

constexpr int keyBits = 128;
constexpr int blockBits = 128;
constexpr int rounds = 1000;

const unsigned char* Raw(std::string_view bytes) {
    return reinterpret_cast<const unsigned char*>(bytes.data());
}
unsigned char* Raw(std::string& bytes) { return reinterpret_cast<unsigned char*>(bytes.data()); }

/// Appends the result. False when the padding is wrong.
bool Transform(const EntryCipher& cipher, bool isEncrypting, std::string_view bytes, std::string& result) {
    std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)> context(EVP_CIPHER_CTX_new(),
                                                                            EVP_CIPHER_CTX_free);
    std::size_t start = result.size();
    result.resize(start + bytes.size() + blockBits / 8);
    int count = 0, rest = 0;
    bool isDone =
        EVP_CipherInit_ex(context.get(), EVP_aes_128_cbc(), nullptr, Raw(cipher.key), Raw(cipher.iv),
                          isEncrypting) == 1 &&
        EVP_CipherUpdate(context.get(), Raw(result) + start, &count, Raw(bytes), int(bytes.size())) == 1 &&
        EVP_CipherFinal_ex(context.get(), Raw(result) + start + count, &rest) == 1;
    result.resize(start + std::size_t(count + rest));
    return isDone;
}

}  // namespace

ByteRange EncryptStreamSaveRawData::Convert(const ByteRange& bytes) const {
    std::string result(1, '\1');
    if (!Transform(cipher, true, bytes.View(), result)) throw IoError("A saved entry cannot be encrypted.");
    return ByteRange(std::move(result));
}

ByteRange DecryptStreamSaveRawData::Convert(const ByteRange& bytes) const {
    if (bytes.Count() == 0) throw FormatError("A saved entry is damaged.");
    if (bytes.View()[0] == 0) return bytes.Slice(1);
    std::string result;
    if (!Transform(cipher, false, bytes.View().substr(1), result))
        throw FormatError("A saved entry is damaged, or has another password.");
    return ByteRange(std::move(result));
}

EncryptedFileBox::EncryptedFileBox(std::string_view password, std::shared_ptr<IFileBox> filebox)
    : FileBoxLayer(std::move(filebox)) {
    GenerateKeyFromPassword(password, keyBits, key, blockBits, ivKey);
}

void EncryptedFileBox::Write(const FileBoxKey& name, SaveRawData data) {
    if (!data.RawData()) throw ArgumentError("EncryptedFileBox: '" + name.Value() + "' comes without data.");
    filebox->Write(name,
                   data.With(std::make_shared<EncryptStreamSaveRawData>(data.RawData(), CipherOf(name))));
}

SaveRawData EncryptedFileBox::Read(const FileBoxKey& name) {
    SaveRawData data = filebox->Read(name);
    if (data.IsEmpty()) return data;
    return data.With(std::make_shared<DecryptStreamSaveRawData>(data.RawData(), CipherOf(name)));
}

EntryCipher EncryptedFileBox::CipherOf(const FileBoxKey& name) const {
    std::string iv(EVP_MAX_MD_SIZE, '\0');
    HMAC(EVP_sha256(), ivKey.data(), int(ivKey.size()), Raw(name.Value()), name.Value().size(), Raw(iv),
         nullptr);
    return {key, iv.substr(0, blockBits / 8)};
}

void EncryptedFileBox::GenerateKeyFromPassword(std::string_view password, int keySize, std::string& key,
                                               int blockSize, std::string& iv) {
    std::string_view salt = Stored::passwordSalt;
    std::string both(std::size_t(keySize / 8 + blockSize / 8), '\0');
    PKCS5_PBKDF2_HMAC_SHA1(password.data(), int(password.size()), Raw(salt), int(salt.size()), rounds,
                           int(both.size()), Raw(both));
    key = both.substr(0, std::size_t(keySize / 8));
    iv = both.substr(std::size_t(keySize / 8));
}

}  // namespace Zelk
