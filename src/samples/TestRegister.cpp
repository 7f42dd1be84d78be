#include "engine/base/Log.h"
#include "engine/scene/SceneObject.h"
#include "zelk/app/display/BlackScreen.h"
#include "zelk/app/time/ElapsedTime.h"
#include "zelk/app/time/StepByStepObsExt.h"
#include "zelk/core/tokens/ControlToken.h"
#include "zelk/scene_objects/FindObjects.h"
#include "zelk/ui/texts/TextUtil.h"

using namespace Engine;
using namespace Zelk;

namespace {

/// A sample: how requests hang together, and how long they last. The screen stays black for the first second;
/// then a number below the object runs up to a thousand.
class TestRegister final : public Component {
public:
    static const Type<TestRegister> type;

private:
    void OnStart() override {
        // Counts while the object is active and the other one is on, and ends with whichever ends first.
        auto other = std::make_shared<ControlToken<>>()->SetEnabled();
        t = std::make_shared<ControlToken<>>()->SetEnabled()->BindTo(other)->BindTo(GetSceneObject());
        t->AddDispose([] { Log::Information("Dispose!!"); });
        other->Dispose();

        // Nobody needs to keep a request that ends by itself.
        BlackScreen::Instance()->Register(true)->SetLifetime(1);

        TextUtil::SetTextLocalized(Find(this, "%StepByStep"), "text/{0}人目のお客さま")
            .Format(TextArg(0.f, StepByStepObsExt::StepByStep(visitors.Reader(), 2, 1), 0));
    }
    double PlayedTime() const { return ept.Elapsed(); }

    std::shared_ptr<ControlToken<>> t;
    ElapsedPlayingTime ept;
    ObservableValue<float> visitors{1000};
};
const Type<TestRegister> TestRegister::type{
    "TestRegister", Component::type, {{"ept", &TestRegister::PlayedTime}}};

}  // namespace
