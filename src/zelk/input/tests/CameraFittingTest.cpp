#include "engine/rendering/Camera.h"
#include "zelk/input/cameras/CameraFieldOfViewAdjuster.h"
#include "zelk/input/cameras/CameraRangeLimitter.h"
#include "zelk/input/cameras/CameraTranslateVanishingPoint.h"
#include "zelk/input/cameras/FitCamera.h"
#include "zelk/ui/tests/LibraryUiTest.h"

namespace Zelk {
namespace {

class CameraFittingTest : public LibraryUiTest {
protected:
    void SetUp() override {
        LibraryUiTest::SetUp();
        camera = SceneObject::Create("Camera")->AddComponent<Camera>();
        camera->GetTransform()->SetPosition({0, 0, -10});
    }
    template <class T>
    Ref<T> Add() {
        return camera->GetSceneObject()->AddComponent<T>();
    }
    Vector3 Place() const { return camera->GetTransform()->Position(); }

    Ref<Camera> camera;
};

TEST_F(CameraFittingTest, ARectangleIsSeenWholeOrFillsThePicture) {
    camera->isOrthographic = true;
    Ref<FitCamera> fit = Add<FitCamera>();
    Step();
    EXPECT_NEAR(camera->orthographicSize, 16, 1e-3f);
    fit->inner = true;
    Step();
    EXPECT_NEAR(camera->orthographicSize, 9, 1e-3f);

    camera->isOrthographic = false;
    Step();
    EXPECT_NEAR(camera->ViewportToWorld({0.5f, 1, 10}).y, 9, 1e-2f);

    fit->Push();
    Ref<FitCameraTarget> target = SceneObject::Create("Target")->AddComponent<FitCameraTarget>();
    target->width = target->height = 16;
    target->GetTransform()->SetPosition({8, 4, -10});
    fit->MoveToTarget(target, 1);
    StepSeconds(0.5);
    EXPECT_GT(Place().x, 4);
    EXPECT_LT(Place().x, 8);
    StepSeconds(1);
    EXPECT_EQ(fit->Range(), target->Range());
    fit->Pop(0);
    Step();
    EXPECT_EQ(fit->Range(), (Rect{-16, -16, 32, 32}));
    EXPECT_THROW(fit->Pop(0), InvalidOperationError);
}

TEST_F(CameraFittingTest, TheFieldOfViewGoesWithTheShapeOfTheScreen) {
    Add<CameraFieldOfViewAdjuster>();
    struct Case {
        int width, height;
        float angle;
    };
    for (const Case& screen : {Case{192, 108, 60}, {108, 192, 90}, {160, 120, 70.97f}, {200, 100, 54.51f}}) {
        SetScreen(screen.width, screen.height);
        Step(3);
        EXPECT_NEAR(camera->fieldOfView, screen.angle, 0.1f) << screen.width;
    }
    // What others zoom stays zoomed.
    SetScreen(192, 108);
    camera->isOrthographic = true;
    Step(3);
    float usual = camera->orthographicSize;
    camera->orthographicSize *= 2;
    Step(3);
    EXPECT_NEAR(camera->orthographicSize, 2 * usual, 1e-3f);
}

TEST_F(CameraFittingTest, WhatStraysOutOfItsRangeComesBackSoftly) {
    camera->isOrthographic = true;
    camera->orthographicSize = 9;  // 16 to both sides.
    Add<CameraRangeLimitter>();
    Step();
    camera->GetTransform()->SetPosition({74, 0, -10});
    Step();
    EXPECT_NEAR(Place().x, 74 - 1.58f, 0.01f);
    StepSeconds(10);
    EXPECT_LT(Place().x, 64.5f);
    EXPECT_GT(Place().x, 63.9f);
    for (float size : {1.f, 1000.f}) {
        camera->orthographicSize = size;
        Step();
        EXPECT_NEAR(camera->orthographicSize, size < 5 ? 5 : 45, 1e-2f);
    }
}

TEST_F(CameraFittingTest, TheVanishingPointMovesAside) {
    Vector3 far{0, 0, 900}, before = camera->WorldToViewport({1, 2, 30});
    CameraTranslateVanishingPoint::SetVanishingPoint({}, *camera);
    EXPECT_LT(Distance(camera->WorldToViewport({1, 2, 30}), before), 1e-3f);
    CameraTranslateVanishingPoint::SetVanishingPoint({0.05f, 0}, *camera);
    Vector3 seen = camera->WorldToViewport(far);
    EXPECT_GT(seen.x, 0.6f);
    EXPECT_NEAR(seen.y, 0.5f, 1e-4f);
}

}  // namespace
}  // namespace Zelk
