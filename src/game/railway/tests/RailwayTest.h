/*
 * Gives railway tests the real content folders, a clock that moves by hand and a scene of their
 * own. The constructor has to set clock, folders, graphics device and layers before a test loads
 * or makes anything. Rails are built from lists of points, either ready for use or still inactive
 * so that a test can change them first. After that, time passes through Step alone, so a test
 * decides how long each frame lasts.
 */
#pragma once

#include <gtest/gtest.h>

#include "engine/assets/Assets.h"
#include "engine/base/Time.h"
#include "engine/graphics/GraphicsDevice.h"
#include "engine/graphics/Shader.h"
#include "engine/scene/FrameLoop.h"
#include "engine/scene/Layers.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "game/railway/Rail.h"
#include "game/railway/RailPoint.h"
#include "game/railway/RailSelector.h"

/// A game with the real content but without a camera, and a railway made by hand.
class RailwayTest : public testing::Test {
protected:
    using Place = Engine::Vector3;

    RailwayTest() {
        Engine::Clock::Replace(&clock);
        std::string content = Engine::Assets::FolderOfProgram();
        Engine::Assets::SetFolders({content});
        Engine::Shader::SetFolder(content + "/shaders");
        if (!Engine::GraphicsDevice::IsRunning()) Engine::GraphicsDevice::Start();
        Engine::Layers::SetNames(
            {"Default", "Train", "Rail", "RailCollider", "RailColliderNear", "RailCollider2"});
        scene = Engine::Scenes::Create("Railway");
        Engine::Scenes::SetActive(scene);
    }
    ~RailwayTest() override {
        Engine::FrameLoop::Shutdown();
        Engine::Layers::SetNames({});
        Engine::Assets::SetFolders({});
    }

    struct PointPlan {
        Place place;
        std::vector<Place> controls = {};
        bool isWarp = false;
    };

    /// Not yet created: its members may still be set.
    Engine::Ref<Rail> PlanRail(const std::vector<PointPlan>& points) {
        Engine::Ref<Engine::SceneObject> object = Engine::SceneObject::Create("Rail");
        object->SetActive(false);
        for (const PointPlan& plan : points) {
            Engine::Ref<Engine::SceneObject> point =
                Engine::SceneObject::Create("Point", object->GetTransform());
            point->GetTransform()->SetPosition(plan.place);
            point->AddComponent<RailPoint>()->IsWarp = plan.isWarp;
            for (Place control : plan.controls)
                Engine::SceneObject::Create("Control", point->GetTransform())
                    ->GetTransform()
                    ->SetPosition(control);
        }
        return object->AddComponent<Rail>();
    }
    Engine::Ref<Rail> MakeRail(const std::vector<PointPlan>& points) {
        Engine::Ref<Rail> rail = PlanRail(points);
        rail->GetSceneObject()->SetActive(true);
        return rail;
    }
    /// A side that trains leave out, if so.
    static PointPlan Side(Place from, Place to, bool isWarp) {
        return {from, {from + (to - from) / 3, from + (to - from) * 2 / 3}, isWarp};
    }
    /// 400 by 200 metres: tracks of about 1200 m.
    Engine::Ref<Rail> MakeBigLoop(bool hasWarp = false) {
        return MakeRail({{{0, 0, 0}},
                         {{399, 0, 0}},
                         Side({400, 0, 0}, {400, 0, 200}, hasWarp),
                         {{400, 0, 200}},
                         {{0, 0, 200}}});
    }

    // The clock moves before the frame runs, so that the frame already sees the new time. With 0
    // seconds a frame runs while time stands still.
    void Step(double seconds, int frames = 1) {
        for (int i = 0; i < frames; i++) {
            clock.Advance(seconds);
            Engine::FrameLoop::Step();
        }
    }

    Engine::ManualClock clock;
    Engine::Ref<Engine::Scene> scene;
};
