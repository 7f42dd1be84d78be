#include "engine/base/Log.h"
#include "engine/device/Device.h"
#include "engine/scene/Component.h"
#include "zelk/core/tasks/AsyncUtilCore.h"

using namespace Engine;
using namespace Zelk;

namespace {

/// A sample: tells the log in which order things happen when nobody waits for a task.
class TestTween2 final : public Component {
public:
    static const Type<TestTween2> type;

private:
    void OnStart() override {
        // It has nothing to wait for, so it has ended before the next line.
        AsyncForget(this, [this] { return Go(); });
        Log::Information("BBBB");
        // This one goes on by itself after its first line.
        AsyncForget(this, [this] { return Count("Second "); });
        Log::Information("width " + std::to_string(Device::Current().ScreenSize().width));
    }
    Task<> Go() {
        Log::Information("AAAA");
        Log::Information("End");
        co_return;
    }
    Task<> Count(std::string a) {
        for (int i = 0; i < 4; i++) {
            Log::Information(a + std::to_string(i));
            co_await WaitMilliseconds(1000);
        }
    }
};
const Type<TestTween2> TestTween2::type{"TestTween2", Component::type};

}  // namespace
