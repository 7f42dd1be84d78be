#include "game/puzzle/PrevSelectPuzzleSaveData.h"

#include "engine/base/Log.h"
#include "engine/base/Text.h"

using namespace Engine;
using namespace Zelk;

const Type<PrevSelectPuzzleSaveData> PrevSelectPuzzleSaveData::type{
    "PrevSelectPuzzleSaveData",
    SavedRecord::type,
    {{"currentScene", &PrevSelectPuzzleSaveData::currentScene},
     {"values", &PrevSelectPuzzleSaveData::values}}};
const Type<PrevSelectPuzzleSaveData::Entry> PrevSelectPuzzleSaveData::Entry::type{
    "PrevSelectPuzzleSaveData.Entry",
    {{"currentDificult", &Entry::currentDificult}, {"values", &Entry::values}}};

int PrevSelectPuzzleSaveData::GetDifficult() const {
    const Entry* entry = values.TryFind(currentScene);
    return entry ? entry->currentDificult : 0;
}

int PrevSelectPuzzleSaveData::GetPuzzleId() const {
    const Entry* entry = values.TryFind(currentScene);
    const std::int32_t* puzzle = entry ? entry->values.TryFind(entry->currentDificult) : nullptr;
    if (!puzzle) return 0;
    Log::Information(Format("aa {0}", *puzzle));
    return *puzzle;
}

PrevSelectPuzzleSaveData::Entry& PrevSelectPuzzleSaveData::RequireEntry(int scene) {
    SetSceneId(scene);
    if (!values.ContainsKey(scene)) values.Add(scene, {});
    return *values.TryFind(scene);
}

void PrevSelectPuzzleSaveData::SetDifficult(int scene, int difficulty) {
    RequireEntry(scene).currentDificult = difficulty;
    SetDirty();
}

void PrevSelectPuzzleSaveData::SetPuzzleId(int scene, int difficulty, int puzzle) {
    Entry& entry = RequireEntry(scene);
    entry.currentDificult = difficulty;
    entry.values.Add(difficulty, puzzle);
    SetDirty();
}
