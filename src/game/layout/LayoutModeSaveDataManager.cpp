/*
 * Keeps the layout that a player built on a layout base, and turns it into the texts of the record
 * and back. Structures and picture are stored as Base64; each is decoded when first asked for and
 * then cached. Whether there is a thumbnail tells a saved layout from an empty one: without it,
 * Load turns to the first layout of the base. So Save puts in a picture of one pixel when there is
 * no real one. What ToData writes may differ from what stays in memory.
 */
#include "game/layout/LayoutModeSaveDataManager.h"

#include "engine/assets/TextAsset.h"
#include "engine/base/Base64.h"
#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/base/Saved.h"
#include "engine/graphics/Texture2D.h"
#include "engine/ui/Sprite.h"
#include "game/common/MirokLoadManager.h"
#include "game/layout/detail/StructureStream.h"
#include "game/master_data/Tables.h"
#include "zelk/core/changes/TemporaryChange.h"

using namespace Engine;

using SaveData = LayoutModeSaveDataManager::SaveData;

const Type<LayoutModeSaveDataManager> LayoutModeSaveDataManager::type{
    "LayoutModeSaveDataManager", SavedRecord::type, {{"savedata", &LayoutModeSaveDataManager::savedata}}};
const Type<SaveData> SaveData::type{"LayoutModeSaveDataManager.SaveData",
                                    {{"version", &SaveData::version},
                                     {"trains", &SaveData::trains},
                                     {"structures", &SaveData::structures},
                                     {"thumbnail", &SaveData::thumbnail},
                                     {"thumbnailAlpha", &SaveData::thumbnailAlpha},
                                     {"time", &SaveData::time}}};
const Type<SaveData::TrainInfo> SaveData::TrainInfo::type{
    "LayoutModeSaveDataManager.TrainInfo", {{"railId", &TrainInfo::railId}, {"coachs", &TrainInfo::coachs}}};

namespace {

constexpr std::string_view firstLayoutPrefix = "structuredata_";
constexpr int jpgQuality = 50;
/// Thumbnails have less than half of that.
constexpr int mostPixels = 1 << 22;

std::string Encode(const std::vector<std::byte>& file) {
    return ToBase64({reinterpret_cast<const std::uint8_t*>(file.data()), file.size()});
}

/// How many pixels a PNG or JPEG file claims to have; 0 when that cannot be found.
std::uint64_t CountPixels(const std::vector<std::uint8_t>& file) {
    // Reads big-endian numbers. Bytes beyond the end count as 0, so the loop below also stops in a
    // file that breaks off, as 0 is not 0xff.
    auto number = [&](std::size_t offset, int bytes) {
        std::uint64_t value = 0;
        for (int i = 0; i < bytes; i++, offset++)
            value = value << 8 | (offset < file.size() ? file[offset] : 0);
        return value;
    };
    // A PNG has its width at byte 16 and its height at byte 20. The product of two 32-bit numbers
    // fits into 64 bits.
    if (number(0, 4) == 0x89504e47) return number(16, 4) * number(20, 4);
    // Segments with their lengths, one of which describes the picture.
    for (std::size_t at = 2; number(at, 1) == 0xff; at += 2 + number(at + 2, 2)) {
        std::uint64_t kind = number(at + 1, 1);
        // These kinds start a frame, but for the three exceptions. Marker, length and one byte of
        // precision come before height and width, hence the offsets 5 and 7.
        if (kind >= 0xc0 && kind <= 0xcf && kind != 0xc4 && kind != 0xc8 && kind != 0xcc)
            return number(at + 5, 2) * number(at + 7, 2);
    }
    return 0;
}

Image Decode(const std::string& text) {
    std::vector<std::uint8_t> file = FromBase64(text);
    // Checked on the header, before decoding takes memory for the pixels. 4096 by 1024 is just
    // allowed.
    std::uint64_t pixels = CountPixels(file);
    if (pixels == 0 || pixels > mostPixels)
        throw FormatError("The picture of a layout is damaged or too large.");
    return Image::Decode(std::as_bytes(std::span(file)), "The picture of a layout");
}

// Both pictures must be Rgba8 already. With equal sizes, the index stays within both spans.
void TakeAlpha(Image& picture, const Image& alpha) {
    if (alpha.Width() != picture.Width() || alpha.Height() != picture.Height())
        throw FormatError("The picture of a layout has another size than its transparency.");
    // Four bytes for each pixel, the last one alpha.
    std::span<std::uint8_t> to = picture.Bytes();
    std::span<const std::uint8_t> from = alpha.Bytes();
    for (std::size_t i = 3; i < to.size(); i += 4) to[i] = from[i];
}

}  // namespace

// A failed read is cached too, as an empty list. The reference holds until SetStructures drops the
// cache.
const LayoutModeSaveDataManager::Structures& SaveData::StructuresDecoded() const {
    if (decoded) return *decoded;
    auto read = std::make_shared<Structures>();
    try {
        if (!structures.empty()) *read = StructureStream::Read(FromBase64(structures));
    } catch (const Error&) {
        Log::Exception(std::current_exception(), "The structures of a layout cannot be read");
    }
    std::erase_if(read->items, [this](const Structures::Item& item) {
        if (MStructure::Table().TryFindByStructureId(item.id)) return false;
        Log::Error("A layout has the unknown structure " + std::to_string(item.id) + ", which is left out.");
        // Marks the layout and, as the same value, tells erase_if to remove the item.
        return isShownInPart = true;
    });
    decoded = read;
    return *decoded;
}

void SaveData::SetStructures(const Structures& newStructures) {
    structures = ToBase64(StructureStream::Write(newStructures));
    decoded = nullptr;
}

int SaveData::GetTotalCost() const {
    int cost = 0;
    for (const Structures::Item& item : StructuresDecoded().items) cost += MStructure::FromId(item.id).Cost;
    return cost;
}

// JPEG has no transparency, so it is used only when a second picture brings that. An alpha picture
// alone is dropped.
void SaveData::SetThumbnail(const Image& picture, const Image& alpha) {
    bool hasBoth = !picture.IsEmpty() && !alpha.IsEmpty();
    thumbnail =
        picture.IsEmpty() ? "" : Encode(hasBoth ? picture.EncodeJpg(jpgQuality) : picture.EncodePng());
    thumbnailAlpha = hasBoth ? Encode(alpha.EncodePng()) : "";
}

void SaveData::TakeThumbnailOf(const SaveData& other) {
    thumbnail = other.thumbnail;
    thumbnailAlpha = other.thumbnailAlpha;
    // ThumbnailSprite knows this single pixel by its size and shows nothing for it.
    if (!HasThumbnail()) SetThumbnail(Image(1, 1), {});
}

std::shared_ptr<SaveData> SaveData::WithoutPicture() const {
    // A copy, because the layout in memory keeps its picture while the file goes without.
    auto layout = std::make_shared<SaveData>();
    layout->version = version;
    layout->trains = trains;
    layout->time = time;
    layout->structures = structures;
    layout->TakeThumbnailOf({});
    return layout;
}

const Ref<Sprite>& SaveData::ThumbnailSprite() {
    if (sprite || !HasThumbnail()) return sprite;
    try {
        Image picture = Decode(thumbnail).Converted(PixelFormat::Rgba8);
        if (!thumbnailAlpha.empty()) TakeAlpha(picture, Decode(thumbnailAlpha).Converted(PixelFormat::Rgba8));
        bool isMissing = picture.Width() == 1 && picture.Height() == 1;
        if (!isMissing) sprite = New<Sprite>(New<Texture2D>(std::move(picture)));
    } catch (const Error&) {
        Log::Exception(std::current_exception(), "A layout has no picture");
    }
    return sprite;
}

void SaveData::Dispose() {
    if (!sprite) return;
    // Fetched first, since it can only be reached through the sprite.
    Ref<Texture> texture = sprite->GetTexture();
    DestroyNow(sprite);
    DestroyNow(texture);
    sprite = nullptr;
}

Zelk::SaveRawData LayoutModeSaveDataManager::ToData() {
    // Puts the real layout back when the function returns, which is after the base class has built
    // the data.
    Zelk::TemporaryChange untilWritten(
        this, &LayoutModeSaveDataManager::savedata,
        [](LayoutModeSaveDataManager& record, const auto& layout) { record.savedata = layout; });
    // An unchanged first layout is written as an empty one, so that the next run takes it from the
    // base again.
    if (savedata == first)
        savedata = std::make_shared<SaveData>();
    else if (!savesPicture)
        savedata = savedata->WithoutPicture();
    return SavedRecord::ToData();
}

void LayoutModeSaveDataManager::FromData(const Zelk::SaveRawData& data) {
    // Otherwise data without a layout would leave the former one here, and the check below would
    // miss it.
    savedata = nullptr;
    SavedRecord::FromData(data);
    // Throws, so that an older version takes the place of a damaged one.
    if (!savedata) throw FormatError("The layout cannot be read.");
    // The result is not needed. Damaged structures have to fail here, because StructuresDecoded
    // would only log them and show an empty layout.
    if (!savedata->structures.empty()) StructureStream::Read(FromBase64(savedata->structures));
}

void LayoutModeSaveDataManager::ValidateData() {
    if (!savedata) savedata = std::make_shared<SaveData>();
}

std::shared_ptr<SaveData> LayoutModeSaveDataManager::LoadFirst(const MLayoutBase& base) {
    std::string name(base.Thumbnail);
    // A base whose ModelName is "hill" and whose Thumbnail lacks the prefix gets
    // "structuredata_hill".
    if (!name.starts_with(firstLayoutPrefix))
        name = std::string(firstLayoutPrefix) + std::string(base.ModelName);
    Ref<TextAsset> file = MirokLoadManager::Instance()->LoadSmallData<TextAsset>(name);
    return file ? FromJson<SaveData>(file->Content()) : nullptr;
}

const std::shared_ptr<SaveData>& LayoutModeSaveDataManager::Load(int layoutBaseId) {
    if (savedata->HasThumbnail()) return savedata;
    first = LoadFirst(MLayoutBase::FromId(layoutBaseId));
    // Without a first layout the empty one stays, so the result is not null.
    if (first) savedata = first;
    return savedata;
}

void LayoutModeSaveDataManager::Save(std::shared_ptr<SaveData> layout) {
    if (savedata->isShownInPart) Zelk::SaveDataManager::Instance()->ErrorData(GetSaveDataNamespaceAndKey());
    // Has to happen while savedata is still the former layout.
    if (!layout->HasThumbnail()) layout->TakeThumbnailOf(*savedata);
    savedata->Dispose();
    savedata = std::move(layout);
    savesPicture = true;
    SetDirty();
}

void LayoutModeSaveDataManager::SavePicture(bool hasPicture) {
    // ToData reads the flag, so it has to change before the record is written.
    if (std::exchange(savesPicture, hasPicture) != hasPicture) SavedRecord::Save();
}

void LayoutModeSaveDataManager::Delete() {
    savedata->Dispose();
    // The new layout has no thumbnail, and that is what sends Load back to the first layout.
    savedata = std::make_shared<SaveData>();
}
