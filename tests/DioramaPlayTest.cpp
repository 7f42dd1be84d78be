#include <gtest/gtest.h>

#include "Player.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Transform.h"
#include "game/railway/TrainCoach.h"
#include "game/railway/TrainController.h"

using namespace Engine;

namespace {

double Brightness(const Image& picture) {
    double sum = 0;
    for (std::uint8_t value : picture.Bytes()) sum += value;
    return sum / double(picture.Bytes().size());
}

TEST(DioramaPlayTest, TrainsRunByDayAndByNight) {
    double brightness[2];
    for (int night : {0, 1}) {
        Player player(night ? "DioramaNight" : "Diorama", {64, 36});
        // They stand for a moment before they start.
        player.WaitSeconds(3);
        Ref<TrainController> train = Scenes::TryFindFirst<TrainController>();
        ASSERT_TRUE(train);
        ASSERT_GT(train->GetCount(), 2);
        Ref<Transform> head = train->GetTrainCoachs().front()->GetTransform();
        Vector3 before = head->Position();
        player.WaitSeconds(.25);
        EXPECT_GT(Distance(head->Position(), before), 2);
        EXPECT_NEAR(head->Position().y, 0.84f, 1e-4f);
        brightness[night] = Brightness(player.Look(night ? "Night" : "Day"));
    }
    EXPECT_GT(brightness[0], brightness[1] + 40);
}

}  // namespace
