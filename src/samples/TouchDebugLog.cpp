#include "engine/base/Log.h"
#include "engine/base/Time.h"
#include "engine/ui/controls/Button.h"
#include "zelk/input/touch/ExclusiveSelectableManager.h"

using namespace Engine;

namespace {

/// A sample: stands on buttons of which only one may count, even when two fingers press two of them at once.
/// The first one keeps the others from being pressed in the same frame, and tells the log.
class TouchDebugLog final : public Component {
public:
    static const Type<TouchDebugLog> type;
    /// How many frames all of them have seen.
    static inline int counter = 0;

private:
    void OnStart() override {
        GetSceneObject()->GetComponent<Button>().OnClick().Subscribe(this, [this] {
            Zelk::ExclusiveSelectableManager::Instance()->Actuate();
            Log::Information(GetSceneObject()->Name() + " was touched in frame " +
                             std::to_string(Time::Frame()));
        });
    }
    void OnUpdate() override { counter++; }
};
const Type<TouchDebugLog> TouchDebugLog::type{"TouchDebugLog", Component::type, {}, {.needs = &Button::type}};

}  // namespace
