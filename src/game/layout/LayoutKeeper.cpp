#include "game/layout/LayoutKeeper.h"

#include <limits>

#include "engine/device/Application.h"
#include "engine/device/Device.h"
#include "engine/scene/Scene.h"
#include "game/common/dialogs/MirokDialogManager.h"
#include "game/layout/LayoutMode.h"
#include "zelk/app/program/ApplicationUtil.h"
#include "zelk/app/scenes/SceneTransitionManager.h"
#include "zelk/core/objects/ObjectDestroyer.h"
#include "zelk/core/tasks/AsyncUtilCore.h"
#include "zelk/ui/covers/ScreenCover.h"
#include "zelk/ui/texts/TextUtil.h"

using namespace Engine;
using namespace Zelk;

const Type<LayoutKeeper> LayoutKeeper::type{"LayoutKeeper", Object::type, {}, {.startUp = 0}};

const Ref<LayoutKeeper>& LayoutKeeper::Instance() { return SingletonUtil::Require<LayoutKeeper>(); }

/// All layouts share a file.
static std::string FileOf(int layoutBaseId) {
    return LayoutModeSaveDataManager::GetInstance(layoutBaseId)->GetSaveDataNamespaceAndKey().nameSpace;
}

bool LayoutKeeper::IsMissing(int layoutBaseId) {
    auto box = SaveDataManager::Instance()->GetFileBox(FileOf(layoutBaseId));
    return box && box->IsMissing();
}

void LayoutKeeper::InitializeInstance() {
    // The manager asks everything to save when it hears of the same, and has to be the first for that.
    SaveDataManager::Instance();
    Application::OnQuitRequest().Subscribe(this, [this](QuitRequest* request) { OnQuitRequest(*request); });
    ApplicationUtil::OnApplicationPause().Subscribe(this, [this](bool isPaused) { OnPause(isPaused); });
}

void LayoutKeeper::Keep(int layoutBaseId, std::shared_ptr<LayoutModeSaveDataManager::SaveData> layout) {
    auto record = LayoutModeSaveDataManager::GetInstance(layoutBaseId);
    record->Save(std::move(layout));
    record->SaveChanges();
    if (!IsMissing(layoutBaseId)) unsaved.insert(layoutBaseId);
}

Task<bool> LayoutKeeper::BringToDisk() {
    if (unsaved.empty()) co_return true;
    const std::string file = FileOf(*unsaved.begin());
    // The second time, pictures may have the room of the former ones.
    for (int round = 0; round < 2; round++) {
        SavePictures(true);
        if (co_await SaveDataManager::Instance()->CommitAsync(file)) {
            unsaved.clear();
            co_return true;
        }
        SavePictures(false);
        if (!co_await SaveDataManager::Instance()->CommitAsync(file)) co_return false;
    }
    co_return true;
}

void LayoutKeeper::SavePictures(bool hasPictures) {
    for (int layoutBaseId : unsaved)
        LayoutModeSaveDataManager::GetInstance(layoutBaseId)->SavePicture(hasPictures);
}

void LayoutKeeper::OnQuitRequest(QuitRequest& request) {
    if (!isQuitting && (std::exchange(isSure, false) || unsaved.empty())) return;
    request.Refuse();
    if (!std::exchange(isQuitting, true)) AsyncForget(this, [this] { return SaveAndQuit(); });
}

Task<> LayoutKeeper::SaveAndQuit() {
    bool quits = true;  // Also when something fails.
    ObjectDestroyer atEnd;
    atEnd.AddPostProcess([&] {
        isQuitting = false;
        isSure = quits;
        if (quits) Application::RequestQuit();
    });
    // What the player is building gets a new picture.
    if (Ref<LayoutMode> layout = Scenes::TryFindFirst<LayoutMode>()) co_await layout->Save();
    ObjectDestroyer untilSaved;
    untilSaved.AddDispose(ScreenCover::Instance()->Register(0.65f, true));
    if (co_await BringToDisk()) co_return;
    // Nobody would see the question behind a transition.
    co_await WaitWhile([] { return SceneTransitionManager::Instance()->IsTransitionNow(); });
    untilSaved.Dispose();
    Device::Current().RaiseWindow();
    quits = co_await MirokDialogManager::ShowWarningDialogOKCancel(
        TextUtil::Localized("text/ほぞんしないでおわりますか"));
}

void LayoutKeeper::OnPause(bool isPaused) {
    // Without its display the program ends after this, and nobody can be asked.
    if (!isPaused || !Application::IsQuitting() || unsaved.empty()) return;
    constexpr int noEnd = std::numeric_limits<int>::max();
    if (SaveDataManager::Instance()->Commit(noEnd, FileOf(*unsaved.begin()))) return;
    SavePictures(false);
    SaveDataManager::Instance()->Commit(noEnd);
}
