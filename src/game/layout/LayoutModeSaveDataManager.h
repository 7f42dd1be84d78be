#pragma once

#include "engine/graphics/Fwd.h"
#include "engine/math/Vector.h"
#include "engine/ui/Fwd.h"
#include "game/master_data/Fwd.h"
#include "game/railway/LayoutTime.h"
#include "zelk/save_data/records/SerializableSingleton.h"

/// What the player has built: a record for each layout base, which has the base's first layout until
/// something is saved. Layouts are replaced as a whole, and never change while the record has them.
class LayoutModeSaveDataManager final : public Zelk::SerializableSingleton<LayoutModeSaveDataManager> {
public:
    static const Engine::Type<LayoutModeSaveDataManager> type;

    /// The structures of a layout, in the order in which they were placed.
    struct Structures {
        struct Item {
            std::int32_t id = 0;  // In MStructure.
            std::int64_t uniqueId = 0;
            std::int64_t onUniqueId = 0;
            Engine::Vector3 position;
            float rotation = 0;
            Engine::Vector3 normal;
            bool operator==(const Item&) const = default;
        };
        std::vector<Item> items;
    };

    class SaveData {
    public:
        static const Engine::Type<SaveData> type;

        struct TrainInfo {
            static const Engine::Type<TrainInfo> type;
            std::int32_t railId = 0;           // The track's number.
            std::vector<std::int32_t> coachs;  // In MTrain, the head first, without the tail car.
        };

        SaveData() = default;
        SaveData(const SaveData&) = delete;

        /// Those that can be read, and that the game knows; the log names all others.
        const Structures& StructuresDecoded() const;
        void SetStructures(const Structures& newStructures);
        /// What they cost together.
        int GetTotalCost() const;

        /// Either picture may be empty; the second has the transparency of the first. Takes a while, so do it
        /// on a worker before others get the layout.
        void SetThumbnail(const Engine::Image& picture, const Engine::Image& alpha);
        bool HasThumbnail() const { return !thumbnail.empty(); }
        /// Null when there is none to see, or when it is damaged. Made when first asked for, and destroyed
        /// when another layout is saved in place of this one.
        const Engine::Ref<Engine::Sprite>& ThumbnailSprite();
        void Dispose();

        // Saved.
        std::int32_t version = 1;
        std::vector<TrainInfo> trains;
        LayoutTime time = LayoutTime::Daytime;

        // This run only.
        /// What this version of the game does not know is left out. It is lost when another layout takes the
        /// place of this one, so a copy of the file stays then.
        mutable bool isShownInPart = false;

    private:
        friend class LayoutModeSaveDataManager;
        /// So that a layout without a picture still counts as one.
        void TakeThumbnailOf(const SaveData& other);
        std::shared_ptr<SaveData> WithoutPicture() const;

        // Saved, in Base64.
        std::string structures;
        std::string thumbnail;       // JPEG with an alpha picture, otherwise PNG.
        std::string thumbnailAlpha;  // PNG.

        // This run only.
        mutable std::shared_ptr<const Structures> decoded;
        Engine::Ref<Engine::Sprite> sprite;
    };

    static constexpr int LayoutMaxCost = 10000;

    static Engine::Ref<LayoutModeSaveDataManager> GetInstance(int layoutBaseId) {
        return SerializableSingleton::GetInstance(std::to_string(layoutBaseId));
    }
    /// There is none without a layout base.
    static void Instance() = delete;

    /// How a base looks until the player changes it. Null when it has no first layout.
    static std::shared_ptr<SaveData> LoadFirst(const MLayoutBase& base);
    /// The player's layout, or the first layout of that base.
    const std::shared_ptr<SaveData>& Load(int layoutBaseId);
    /// Replaces the layout. One without a picture gets that of the former.
    void Save(std::shared_ptr<SaveData> layout);
    /// Pictures need most of the room on a disk. Saves the layout as it is now without its picture, or with
    /// it again; does nothing when that was said already. The next layout has its picture.
    void SavePicture(bool hasPicture);
    /// From now on Load gives the first layout again. That alone is not saved.
    void Delete();
    /// Has any structures.
    bool IsEdited() const { return !savedata->StructuresDecoded().items.empty(); }

private:
    Zelk::SaveRawData ToData() override;
    void FromData(const Zelk::SaveRawData& data) override;
    void ValidateData() override;

    std::shared_ptr<SaveData> savedata = std::make_shared<SaveData>();
    std::shared_ptr<SaveData> first;  // As the base brings it. Never saved.
    bool savesPicture = true;
};
