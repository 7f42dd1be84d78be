/*
 * Measures frames with two helper components on its own object, one ordered far before the other
 * components and one far after. The first calls BeginUpdates, which counts frames and starts the
 * clock; the second calls EndUpdates, which records the time of the updates. EndFrame then records
 * the time from there to the end of the frame. The flag isDrawn passes between the last two, so
 * that frames without drawing are noticed.
 */
#include "zelk/app/time/PerformanceInstrumentsManager.h"

#include "engine/base/Time.h"
#include "engine/scene/SceneObject.h"
#include "zelk/app/program/ApplicationUtil.h"
#include "zelk/core/objects/SingletonUtil.h"

namespace Zelk {

/// Has its turn before the updates of other components.
class PerformanceInstrumentsManager::FirstExecutionOrder final : public Component {
public:
    static const Type<FirstExecutionOrder> type;

private:
    void OnUpdate() override {
        GetSceneObject()->TryGetComponent<PerformanceInstrumentsManager>()->BeginUpdates();
    }
};
const Type<PerformanceInstrumentsManager::FirstExecutionOrder>
    PerformanceInstrumentsManager::FirstExecutionOrder::type{
        "Zelk::FirstExecutionOrder", Component::type, {}, {.order = -10000}};

/// Has its turn after the late updates of the others.
class PerformanceInstrumentsManager::LastExecutionOrder final : public Component {
public:
    static const Type<LastExecutionOrder> type;

private:
    void OnLateUpdate() override {
        GetSceneObject()->TryGetComponent<PerformanceInstrumentsManager>()->EndUpdates();
    }
};
const Type<PerformanceInstrumentsManager::LastExecutionOrder>
    PerformanceInstrumentsManager::LastExecutionOrder::type{
        "Zelk::LastExecutionOrder", Component::type, {}, {.order = 10000}};

const Type<PerformanceInstrumentsManager> PerformanceInstrumentsManager::type{
    "Zelk::PerformanceInstrumentsManager", Component::type};

const Ref<PerformanceInstrumentsManager>& PerformanceInstrumentsManager::Instance() {
    return SingletonUtil::Require<PerformanceInstrumentsManager>();
}

void PerformanceInstrumentsManager::OnCreate() {
    // Should EndUpdates come before the first BeginUpdates, it measures from here and not from
    // zero.
    fpsBegan = updatesBegan = Clock::Current().Seconds();
    GetSceneObject()->AddComponent<FirstExecutionOrder>();
    GetSceneObject()->AddComponent<LastExecutionOrder>();
    ApplicationUtil::OnEndOfFrame().Subscribe(this, [this] { EndFrame(); });
}

void PerformanceInstrumentsManager::BeginUpdates() {
    updatesBegan = Clock::Current().Seconds();
    frameCount++;
    // The rate is renewed only when more than 0.1 seconds have passed: 7 frames in 0.112 seconds
    // give 62.5. Until the first time it stays -1.
    double passed = updatesBegan - fpsBegan;
    if (passed <= 0.1) return;
    fpsValue = float(frameCount / passed);
    frameCount = 0;
    fpsBegan = updatesBegan;
}

void PerformanceInstrumentsManager::EndUpdates() {
    // If EndFrame has not run since the last call, half the last drawn cost is added: after 8 ms,
    // two such frames add 4 each, as gpuTime itself stays.
    updatesEnded = Clock::Current().Seconds();
    cpuTimeValue.Add(float((updatesEnded - updatesBegan) * 1000));
    // A frame that was not drawn costs something all the same.
    if (!isDrawn) gpuTimeValue.Add(gpuTime / 2);
    isDrawn = false;
}

void PerformanceInstrumentsManager::EndFrame() {
    // The flag starts as true, so an end of frame before the first EndUpdates, when updatesEnded
    // is still 0, is left out.
    if (isDrawn) return;  // Made in the middle of this frame.
    gpuTime = float((Clock::Current().Seconds() - updatesEnded) * 1000);
    gpuTimeValue.Add(gpuTime);
    isDrawn = true;
}

}  // namespace Zelk
