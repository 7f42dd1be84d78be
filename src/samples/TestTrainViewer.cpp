#include <charconv>
#include <string>
#include <vector>

#include "engine/ui/Text.h"
#include "game/common/layouts/TrainViewer.h"
#include "game/master_data/MTrain.h"
#include "game/master_data/MTrainSeries.h"
#include "zelk/core/tasks/AsyncUtilCore.h"
#include "zelk/ui/texts/TextUtil.h"

using namespace Engine;
using namespace Zelk;

/// A sample: a photo in which trains run, one after the other. Shows how any screen films a train live, and
/// how a new series looks on the rails.
class TestTrainViewer final : public Component {
public:
    static const Type<TestTrainViewer> type;

private:
    void OnStart() override;
    Task<> ShowTrains();

    // Saved.
    Ref<TrainViewer> trainViewer;
    Ref<Text> sign;
    /// As the viewer takes them: "Layout01_bBsBpB:8,9". An empty one puts the train away for a while.
    std::vector<std::string> trains;
};

const Type<TestTrainViewer> TestTrainViewer::type{"TestTrainViewer",
                                                  Component::type,
                                                  {{"trainViewer", &TestTrainViewer::trainViewer},
                                                   {"sign", &TestTrainViewer::sign},
                                                   {"trains", &TestTrainViewer::trains}}};

/// The series of the first car.
static std::string NameOf(std::string_view train) {
    std::string_view cars = train.substr(train.find(':') + 1);
    int head = 0;
    std::from_chars(cars.data(), cars.data() + cars.size(), head);
    return std::string(MTrainSeries::FromId(MTrain::FromId(head).TrainSeriesId).GetName());
}

void TestTrainViewer::OnStart() {
    AsyncForget(this, [this] { return ShowTrains(); });
}

Task<> TestTrainViewer::ShowTrains() {
    constexpr int rounds = 10;
    constexpr int milliseconds = 5000;
    for (int round = 0; round < rounds; round++)
        for (const std::string& train : trains) {
            trainViewer->ShowTrain(train);
            TextUtil::SetText(sign, train.empty() ? TextUtil::Localized("text/ひとやすみ") : NameOf(train));
            co_await WaitUnscaledMilliseconds(milliseconds);
        }
}
