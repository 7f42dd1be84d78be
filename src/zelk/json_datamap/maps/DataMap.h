#pragma once

#include "zelk/json_datamap/maps/DynamicDataMap.h"
#include "zelk/save_data/boxes/SaveRawData.h"

namespace Zelk {

/// Flags and variables that a scene file gives to an object and everything below it. With a save group they
/// are the player's: what is persistent is saved under that group and the map's category, as all saved data
/// is, and is there again when another scene has a map of the same two names.
class DataMap : public DynamicDataMap {
public:
    static const Type<DataMap> type;

    Node TryGetValue(const std::string& name) override;
    std::vector<DataMapKey> CollectKeys() const override;
    std::vector<std::pair<std::string, Node>> GetValues() const override;

    /// Back to how the scene begins, then to what the record says. Names that it lacks keep their first
    /// value, and what was registered is forgotten. Empty data is an empty record; damaged data throws a
    /// FormatError and changes nothing.
    void Load(const SaveRawData& record);
    /// Does nothing without a save group.
    void Save();

protected:
    void Dispose() override;

private:
    using SaveMap = StringDictionary;  // The text form of each value, by name.

    void OnStart() override { Init(); }
    /// Once, before the first value is read or loaded.
    void Init();
    void LoadSaved();
    void Assign(const SaveMap& saved);
    SaveMap MakeSaveMap() const;
    SaveRawData MakeRecord() const;

    // Saved with the scene.
    std::string saveGroup;
    Map data;

    std::optional<SaveMap> initialData;  // How the scene began; null until Init, and without a save group.
    std::string known;                   // The record as it was loaded or saved last.
};

/// One whose values are found from everywhere, in all scenes.
class SceneDataMap final : public DataMap {
public:
    static const Type<SceneDataMap> type;
};

}  // namespace Zelk
