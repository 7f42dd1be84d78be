/*
 * Writes time and frame values into the global shader properties at each early update, once the
 * constructor has subscribed. The time is the smooth one from TimeManager, so the waves made from
 * it do not jump after a long frame.
 */
#include "zelk/app/time/ShaderTimeUpdater.h"

#include <cmath>

#include "engine/base/Time.h"
#include "engine/graphics/Graphics.h"
#include "zelk/app/program/ApplicationUtil.h"
#include "zelk/app/time/TimeManager.h"
#include "zelk/core/objects/SingletonUtil.h"

namespace Zelk {

const Type<ShaderTimeUpdater> ShaderTimeUpdater::type{
    "Zelk::ShaderTimeUpdater", Object::type, {}, {.startUp = 0}};

const Ref<ShaderTimeUpdater>& ShaderTimeUpdater::Instance() {
    return SingletonUtil::Require<ShaderTimeUpdater>();
}

ShaderTimeUpdater::ShaderTimeUpdater() { ApplicationUtil::OnEarlyUpdate().Subscribe(this, Update); }

void ShaderTimeUpdater::Update() {
    // Static, so that the property ids are made once, in the first call.
    static const PropertyId realTime("_Zelk_RealTime");
    static const PropertyId sinRealTime("_Zelk_SinRealTime");
    static const PropertyId cosRealTime("_Zelk_CosRealTime");
    static const PropertyId counter("_Zelk_Counter");

    PropertyBlock& globals = Graphics::Globals();
    std::int64_t frame = Time::Frame();
    // The remainders are taken from the integer: a float no longer holds every whole number above
    // 16777216, and the 0, 1, 0, 1 pattern would break.
    globals.SetVector(counter, {float(frame), float(frame % 2), float(frame % 3), 0});
    float t = TimeManager::SmoothUnscaledTimef();
    globals.SetVector(realTime, {t / 20, t, t * 2, t * 3});
    globals.SetVector(sinRealTime, {std::sin(t / 8), std::sin(t / 4), std::sin(t / 2), std::sin(t)});
    globals.SetVector(cosRealTime, {std::cos(t / 8), std::cos(t / 4), std::cos(t / 2), std::cos(t)});
}

}  // namespace Zelk
