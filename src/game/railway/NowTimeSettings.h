#pragma once

#include "engine/base/Stream.h"
#include "game/railway/LayoutTime.h"
#include "zelk/core/objects/SingletonUtil.h"

/// The time of day on the layout, for lamps, lit windows and everything else that follows it. Not saved: it
/// is set each time a layout is opened.
class NowTimeSettings final : public Engine::Object {
public:
    static const Engine::Type<NowTimeSettings> type;
    static const Engine::Ref<NowTimeSettings>& Instance() {
        return Zelk::SingletonUtil::Require<NowTimeSettings>();
    }

    const Engine::ObservableValue<LayoutTime>& Value() const { return value; }

private:
    Engine::ObservableValue<LayoutTime> value{LayoutTime::Daytime};
};
