#include "zelk/core/tokens/ControlToken.h"

#include "engine/base/FirstError.h"
#include "engine/base/Task.h"
#include "engine/base/Time.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"

namespace Zelk {

namespace Detail {

void ControlTokenCore::Switch(bool enable) {
    isWanted = enable;
    Evaluate();
}

void ControlTokenCore::Evaluate() {
    core.SetFrom([this] { return isWanted && std::ranges::all_of(conditions, &ReadOnlyValue<bool>::Get); });
}

void ControlTokenCore::Dispose() {
    if (core.HasEnded()) return;
    std::shared_ptr<ControlTokenCore> keep = shared_from_this();
    FirstError errors;
    errors.Try([&] { core.Dispose(); });
    errors.Try([&] { lifetime.End(); });
    errors.Try([&] { OnDispose(); });
    conditions.clear();
    errors.Rethrow();
}

void ControlTokenCore::Bind(const ReadOnlyValue<bool>& condition) {
    if (core.HasEnded()) return;
    conditions.push_back(condition);
    lifetime.Keep(condition.SubscribeToChanges([this](bool) { Evaluate(); }, [this] { Dispose(); }));
    Evaluate();
}

void ControlTokenCore::Bind(SceneObject& target) { Bind(*target.GetTransform()); }
void ControlTokenCore::Bind(Component& target) { Bind(target.OnActiveAndEnabled()); }
void ControlTokenCore::Bind(Object& target) { EndWithLifetime(target.GetLifetime()); }

void ControlTokenCore::EndWithLifetime(Lifetime& owner) {
    lifetime.Keep(owner.Token().OnCancelled([this] { Dispose(); }));
}

static Task<> CallWhen(Function<bool()> isTime, Function<void()> change) {
    co_await WaitUntil(std::move(isTime));
    change();
}

void ControlTokenCore::After(float sec, Function<void()> change) {
    // A microsecond less, since frame times do not add up exactly.
    double length = sec - 1e-6;
    auto isTime = [gameTime = Time::Now() + length, realTime = Time::RealSinceStart() + length] {
        return Time::Now() >= gameTime && Time::RealSinceStart() >= realTime;
    };
    StartTaskEndingWith(this, [=] { return CallWhen(isTime, change); });
}

void ControlTokenCore::AfterFrames(int frames, Function<void()> change) {
    auto isTime = [frame = Time::Frame() + frames] { return Time::Frame() >= frame; };
    StartTaskEndingWith(this, [=] { return CallWhen(isTime, change); });
}

}  // namespace Detail

std::shared_ptr<ControlToken<>> NullControlToken() {
    static const std::shared_ptr<ControlToken<>> token = [] {
        auto ended = std::make_shared<ControlToken<>>();
        ended->Dispose();
        return ended;
    }();
    return token;
}

}  // namespace Zelk
