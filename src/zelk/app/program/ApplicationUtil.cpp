#include "zelk/app/program/ApplicationUtil.h"

#include "engine/device/Application.h"
#include "engine/scene/FrameLoop.h"
#include "zelk/core/objects/SingletonUtil.h"

namespace Zelk {
namespace {

struct Streams {
    Subject<> earlyUpdate;
    Subject<> update;
    Subject<> gui;
    Subject<> quit;
    Subscription quitting;
};

Streams& Present() {
    // Kept until the end: who listens may be static, too.
    static auto* streams = new Streams;
    return *streams;
}

void Quit() {
    Subject<> ending = std::exchange(Present().quit, Subject<>());
    ending.Push();
}

class EarlyUpdateExecuter final : public Component {
public:
    static const Type<EarlyUpdateExecuter> type;

private:
    void OnUpdate() override { Present().earlyUpdate.Push(); }
};
const Type<EarlyUpdateExecuter> EarlyUpdateExecuter::type{
    "Zelk::EarlyUpdateExecuter", Component::type, {}, {.order = -1000000}};

class UpdateExecuter final : public Component {
public:
    static const Type<UpdateExecuter> type;

private:
    void OnUpdate() override { Present().update.Push(); }
};
const Type<UpdateExecuter> UpdateExecuter::type{"Zelk::UpdateExecuter", Component::type};

class OnGUIExecuter final : public Component {
public:
    static const Type<OnGUIExecuter> type;

private:
    void OnLateUpdate() override { Present().gui.Push(); }
};
const Type<OnGUIExecuter> OnGUIExecuter::type{"Zelk::OnGUIExecuter", Component::type, {}, {.order = 1000000}};

}  // namespace

void ApplicationUtil::Start() {
    if (!Present().quitting.HasEnded()) return;
    // First of all, since the managers that listen here are released after it.
    Present().quitting = Application::OnQuit().Subscribe(Quit);
    SingletonUtil::InitPlayMode();
}

void ApplicationUtil::Initialize() {
    SingletonUtil::Require<EarlyUpdateExecuter>();
    SingletonUtil::Require<UpdateExecuter>();
    SingletonUtil::Require<OnGUIExecuter>();
}

Observable<> ApplicationUtil::OnEarlyUpdate() { return Present().earlyUpdate; }
Observable<> ApplicationUtil::OnUpdate() { return Present().update; }
Observable<> ApplicationUtil::OnGUI() { return Present().gui; }
Observable<> ApplicationUtil::OnEndOfFrame() { return FrameLoop::OnEndOfFrame(); }
Observable<bool> ApplicationUtil::OnApplicationPause() { return Application::OnPause(); }
Observable<> ApplicationUtil::OnApplicationPreQuit() { return Application::OnQuitRequest().Events(); }
Observable<> ApplicationUtil::OnApplicationQuit() { return Present().quit; }
Observable<Scenes::LoadedEvent> ApplicationUtil::OnSceneLoaded() { return Scenes::OnLoaded(); }

void ApplicationUtil::NextUpdate(Function<void()> callback) {
    OnUpdate().First().Subscribe(std::move(callback)).Detach();
}

}  // namespace Zelk
