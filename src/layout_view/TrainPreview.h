#pragma once

#include <string>
#include <vector>

#include "engine/base/Task.h"
#include "engine/cameras/Fwd.h"
#include "engine/scene/Component.h"
#include "layout_mode/LayoutTime.h"
#include "layout_view/Fwd.h"

/// Lets trains run on the rails of its scene and looks at them from one place after the other: a way to see a
/// layout without the game around it.
class TrainPreview final : public Engine::Component {
public:
    static const Engine::Type<TrainPreview> type;

    struct TrainSet {
        static const Engine::Type<TrainSet> type;
        int track = 10;
        /// Ids of MTrain, the head first; the tail comes by itself.
        std::vector<int> cars;
        /// Where the train begins, in metres along its track.
        float start = 0;
    };
    struct View {
        static const Engine::Type<View> type;
        /// Name of a virtual camera: in a car of that track's train, the first one from its head, or else
        /// anywhere in the scene, and then it follows the train with its eyes or,
        /// as a CameraFollow says, on its way.
        std::string camera;
        int track = 0;
    };

private:
    void OnCreate() override;
    void OnStart() override;
    void OnUpdate() override;
    Engine::Task<> Couple(TrainSet set);
    /// With a train, the camera has come into a tunnel or a house.
    bool IsBuried() const;
    /// False while its train is still being put together.
    bool Show(const View& view);

    // Saved.
    std::vector<TrainSet> trains;
    /// Without any, the scene's own camera stays where it is.
    std::vector<View> views;
    float secondsPerView = 8;
    LayoutTime time = LayoutTime::Daytime;

    // This run only.
    std::vector<std::shared_ptr<IRail>> tracks;
    std::size_t nextView = 0;
    float secondsLeft = 0;
    Engine::Ref<Engine::VirtualCamera> shown;
};
