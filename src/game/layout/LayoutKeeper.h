#pragma once

#include <set>

#include "engine/base/Task.h"
#include "engine/device/Fwd.h"
#include "game/layout/LayoutModeSaveDataManager.h"

/// Brings the player's layouts to the disk. A full one may still have room for them without their pictures.
/// When it has not even that, the player is asked before the program ends, wherever he is by then.
class LayoutKeeper final : public Engine::Object, public Zelk::ISingletonInitializable {
public:
    static const Engine::Type<LayoutKeeper> type;
    static const Engine::Ref<LayoutKeeper>& Instance();

    /// What the player had built cannot be read now, so nothing may take its place.
    static bool IsMissing(int layoutBaseId);

    /// From now on it is the player's layout.
    void Keep(int layoutBaseId, std::shared_ptr<LayoutModeSaveDataManager::SaveData> layout);
    /// Waits until all that was kept is on the disk. False when that refuses, and gets it later.
    Engine::Task<bool> BringToDisk();
    /// The player wants to leave, and is asked about what the disk refuses.
    bool IsQuitting() const { return isQuitting; }

private:
    void InitializeInstance() override;
    void OnQuitRequest(Engine::QuitRequest& request);
    Engine::Task<> SaveAndQuit();
    void OnPause(bool isPaused);
    /// Saves those again for which that is a change.
    void SavePictures(bool hasPictures);

    std::set<int> unsaved;  // By their bases. Also those that are on the disk without their pictures.
    bool isQuitting = false;
    bool isSure = false;
};
