#pragma once

#include "zelk/json_datamap/maps/DynamicDataMap.h"
#include "zelk/save_data/boxes/SaveRawData.h"

namespace Zelk {

/// Flags and variables that a scene file gives to an object and everything below it. With a save group they
/// are the player's: what is persistent is saved under that group and the map's category, as all saved data
/// is, and is there again when another scene has a map of the same two names. Each map saves only what it has
/// changed itself, and need not know all of the variables.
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
    /// Empty without a record; also, with a logged error, when it is damaged.
    SaveMap ReadRecord() const;
    void Assign(const SaveMap& saved);
    SaveMap MakeSaveMap() const;

    // Saved with the scene.
    std::string saveGroup;
    Map data;

    std::optional<SaveMap> initialData;  // How the scene began; null until Init, and without a save group.
    SaveMap known;                       // The values as they were loaded or saved last.
};

/// One whose values are found from everywhere, in all scenes.
class SceneDataMap final : public DataMap {
public:
    static const Type<SceneDataMap> type;
};

}  // namespace Zelk
