#pragma once

#include "engine/assets/Assets.h"
#include "zelk/core/tokens/ControlTokenTable.h"

namespace Zelk {

/// How much of each frame goes into loading. Only this sets the engine's priority. The first enabled
/// request says it; without one it is what it was at the beginning.
class BackgroundLoadingPriority final : public Object {
public:
    static const Type<BackgroundLoadingPriority> type;
    static const Ref<BackgroundLoadingPriority>& Instance();
    BackgroundLoadingPriority();

    std::shared_ptr<ControlToken<LoadingPriority>> Register(LoadingPriority priority, bool enable = false) {
        return tokenSet.Register(priority, enable);
    }

private:
    void OnEnd() override { Assets::SetLoadingPriority(firstValue); }

    const LoadingPriority firstValue = Assets::GetLoadingPriority();
    ControlTokenTable<LoadingPriority> tokenSet;
};

}  // namespace Zelk
