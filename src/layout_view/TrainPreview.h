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
        /// anywhere in the scene, and then it turns with the train or, with a CameraFollow, moves along with
        /// it.
        std::string camera;
        int track = 0;
    };

private:
    void OnCreate() override;
    void OnStart() override;
    void OnUpdate() override;
    /// A transition that leads here shows them when they stand there.
    Engine::Task<> CoupleAll();
    Engine::Task<> Couple(TrainSet set);
    /// Nothing is right beside the camera, and the train that it rides in is not in a tunnel.
    bool HasRoom() const;
    /// No ground, house or tree hides the train that the camera looks at, if it looks at one.
    bool SeesTrain() const;
    /// False when there is nothing good to see: without its camera, while its train is still being put
    /// together, or when the train will soon be hidden.
    bool Show(const View& view);
    /// False when it cannot be seen.
    bool LookAt(const Engine::Ref<Engine::Transform>& target);

    // Saved.
    std::vector<TrainSet> trains;
    /// The view that was not shown for the longest time comes next. Without any, the scene's own camera stays
    /// where it is.
    std::vector<View> views;
    float secondsPerView = 8;
    LayoutTime time = LayoutTime::Daytime;

    // This run only.
    std::vector<std::shared_ptr<IRail>> tracks;
    float secondsLeft = 0;
    float secondsUnseen = 0;
    Engine::Ref<Engine::VirtualCamera> shown;
    bool isInTrain = false;
    /// Where the train that is to be shown will be.
    Engine::Ref<Engine::Transform> soon;
};
