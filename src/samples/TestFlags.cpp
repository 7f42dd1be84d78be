#include "engine/base/Log.h"
#include "zelk/json_datamap/maps/IDataMapValue.h"

namespace Zelk::Flags {
namespace {

/// Shows its object while a condition is true, as DataMapVisibleObject does, and tells the log of each
/// change.
class TestFlags final : public Component {
public:
    static const Type<TestFlags> type;

private:
    void OnStart() override {
        if (!check) return;
        Show();
        check->OnChanged(GetSceneObject()).Subscribe(this, [this](const DataMapValue&) {
            Log::Information(Show() ? "OnChanged True" : "OnChanged False");
        });
    }
    bool Show() const {
        bool isTrue = check->GetValue(GetSceneObject()).ToBool();
        GetSceneObject()->SetActive(isTrue);
        return isTrue;
    }

    std::shared_ptr<IDataMapReadableValue> check;  // Saved.
};
const Type<TestFlags> TestFlags::type{
    "Zelk::Flags::TestFlags", Component::type, {{"check", &TestFlags::check}}};

}  // namespace
}  // namespace Zelk::Flags
