/*
 * Stores a list of versions through a compressing or an encrypting box, damages what arrived in
 * the store, and reads it back through the same box. What comes out is then read as a list of
 * versions. The first input byte chooses the way, the rest is the damage.
 */
#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "zelk/save_data/boxes/EncryptedFileBox.h"
#include "zelk/save_data/boxes/GZipCompressedFileBox.h"
#include "zelk/save_data/fuzz/Damage.h"
#include "zelk/save_data/records/SaveDataInfo.h"

namespace Zelk {
namespace {

/// Keeps one entry.
class OneEntry final : public FileBoxLayer {
public:
    // There is no box beneath; Write and Read are answered here, whatever the key.
    OneEntry() : FileBoxLayer(nullptr) {}
    void Write(const FileBoxKey&, SaveRawData data) override { entry = data.GetBinaryData(); }
    SaveRawData Read(const FileBoxKey&) override { return SaveRawData(entry); }
    // Open to the fuzzer, which puts the damaged bytes in between Write and Read.
    ByteRange entry;
};

}  // namespace
}  // namespace Zelk

/// Damaged entries, compressed, encrypted and as lists of versions, read as something or throw.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* input, std::size_t size) {
    using namespace Zelk;
    // The first byte is read below in any case.
    if (size == 0) return 0;
    static const auto store = std::make_shared<OneEntry>();
    static const std::shared_ptr<IFileBox> boxes[] = {std::make_shared<GZipCompressedFileBox>(store),
                                                      std::make_shared<EncryptedFileBox>("password", store)};
    static const std::string text = [] {
        std::string json = R"({"_":[)";
        for (int i = 0; i < 20; i++)
            json += R"({"a":{"ticksValue":)" + std::to_string(638396640000000000 + i * 7) + "}},";
        return json + R"({"a":{"ticksValue":638396650000000000}}]})";
    }();
    static const FileBoxKey name("Record");
    Log::Listener quiet([](const Log::Entry&) {});
    try {
        const std::shared_ptr<IFileBox>& box = boxes[input[0] % 2];
        // Written anew each time, so that no damage is left from the input before.
        box->Write(name, SaveRawData(ByteRange(text)));
        store->entry = ByteRange(Damage(std::string(store->entry.View()), input + 1, size - 1));
        SaveRawData data = box->Read(name);
        if (data.IsEmpty()) return 0;
        ByteRange bytes = data.GetBinaryData();
        // The second bit of the first byte chooses the form: 0 reads JSON text, 1 the five-byte
        // form. A first byte of 3 means encrypted and five-byte.
        SaveDataInfo info =
            SaveDataInfo::Deserialize(SaveRawData(bytes, {std::uint8_t(input[0] / 2 % 2), 0}));
        // Serialize loses seconds but must not lose versions, so only their number is compared.
        if (SaveDataInfo::Deserialize(info.Serialize()).versions.size() != info.versions.size())
            __builtin_trap();
    } catch (const Error&) {
    }
    return 0;
}
