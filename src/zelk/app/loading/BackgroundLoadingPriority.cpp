/*
 * Passes the priority of the enabled request on to the engine whenever the requests change, and
 * restores the first value when none is left.
 */
#include "zelk/app/loading/BackgroundLoadingPriority.h"

#include "zelk/core/objects/SingletonUtil.h"

namespace Zelk {

const Type<BackgroundLoadingPriority> BackgroundLoadingPriority::type{"Zelk::BackgroundLoadingPriority",
                                                                      Object::type};

const Ref<BackgroundLoadingPriority>& BackgroundLoadingPriority::Instance() {
    return SingletonUtil::Require<BackgroundLoadingPriority>();
}

// firstValue is read when the members are initialised, before this subscription can change the
// engine's priority.
BackgroundLoadingPriority::BackgroundLoadingPriority() {
    tokenSet.OnAnyChanged().Subscribe(
        this, [this] { Assets::SetLoadingPriority(tokenSet.Enabled() ? tokenSet.Params() : firstValue); });
}

}  // namespace Zelk
