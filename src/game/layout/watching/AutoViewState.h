#pragma once

#include "engine/cameras/Fwd.h"
#include "game/layout/LayoutMode.h"
#include "game/layout/watching/AutoZoomCameraUtil.h"
#include "zelk/input/cameras/RememberedCamera.h"

/// Films the trains by itself. Every few seconds it finds another view: from beside a train, from the places
/// that the layout base offers, through the eyes of photographers, out of a car. A view goes sooner when a
/// house hides the train or something comes too near.
///
/// Also behind other screens, and then without any keys.
class LayoutMode::AutoViewState final : public State {
public:
    /// For the player who has seen enough of this one.
    void NextCamera();
    /// Looks for another view, now and, if nothing is good enough, in the next frames.
    void NextAutoChangeCamera();
    /// Whether the camera can show a train. With `changeCamera` it is not shown yet, and has to be good at
    /// once; the one that is shown may lose its train for a moment.
    bool CanViewTrain(const Engine::Ref<Engine::VirtualCamera>& camera, bool innerTrainCamera,
                      bool changeCamera);

private:
    /// One that was there before the director came, and gets back what he has changed.
    struct ViewCamera {
        Engine::Ref<Engine::VirtualCamera> vcamera;
        Zelk::RememberedCamera own;
        /// The photographer who holds it. Null for others.
        Engine::Ref<Engine::SceneObject> baseObject;
        /// The train that it rides in. Null for others.
        Engine::Ref<TrainController> innerTrain;
        double shownTime = -1000;
    };
    /// One that runs beside a train, or waits beside its way.
    struct TrainOuterCamera {
        Engine::Ref<Engine::VirtualCamera> vcamera;
        Engine::Ref<TrainController> train;
        /// What it looks at, and follows if it runs.
        Engine::Ref<Engine::Transform> target;
        bool runs = true;
        double shownTime = -1000, triedTime = -1000;
    };
    /// What the next view is to be like, and after how many tries that is given up: what matters most is
    /// last.
    enum class Wish {
        Ride = 30,      ///< It is out of a car, when that was wanted.
        Contrast = 30,  ///< It is from elsewhere than the one before.
        Quality = 250,  ///< Little of it is hidden or empty.
        Outside = 500,  ///< It is not out of a car: that is nearly always good, and would win each time.
        News = 500,     ///< It was not shown lately.
        Train = 800,    ///< It is any of them, and not just the whole layout.
    };
    /// What somebody has seen from a camera that stands.
    struct Shot {
        double time;
        Engine::Vector3 place, way;
    };

    void OnInitialize() override;
    void Begin();
    void End();
    void Update();
    void LeaveWarpingCar(const Engine::Ref<TrainCoach>& coach);

    // Which cameras there are.
    void AddOuterCameras(const char* rig, const Engine::Ref<TrainController>& train,
                         const Engine::Ref<Engine::Transform>& target);
    void CollectViewCameras();
    void AddViewCamera(const Engine::Ref<Engine::VirtualCamera>& camera,
                       const Engine::Ref<Engine::SceneObject>& baseObject = nullptr);

    /// Without waiting for the best one.
    void ChangeAtOnce();

    // Which one is next. These answer how many seconds it stays, and 0 when it is not good enough.
    void Choose();
    int TryAny();
    int TryOuterCamera();
    int TryViewCamera();
    int TrySeat();
    bool Wants(Wish wish) const { return tries < int(wish); }
    /// It was not shown lately, or that does not matter any more.
    bool IsFresh(double shownTime) const;
    int TryPlace(ViewCamera& view, const Engine::Ref<TrainController>& train);
    /// The first of the layout's own places from which one sees a train.
    bool ShowFirstPlace();
    /// Whether the present one is still good.
    bool CanStay();
    /// Keeps in mind what it shows.
    void Remember();
    /// From any camera.
    bool WasShown(const Engine::VirtualCamera& camera) const;

    /// For want of anything better.
    void ShowWhole();
    /// `view` is null for a camera beside a train.
    void Show(const Engine::Ref<Engine::VirtualCamera>& camera, ViewCamera* view);
    void Change(const Engine::Ref<Engine::VirtualCamera>& camera, ViewCamera* view);
    void ReleaseView();

    /// The photographer who holds this camera is neither in his own pictures nor in his own way, but he is
    /// in those of all others. Null, and cameras that nobody holds, bring him back.
    void LookThrough(const Engine::Ref<Engine::VirtualCamera>& camera);

    // What a camera would see: AutoViewState.Sight.cpp.
    /// Of a camera's picture, from 0 to 1.
    struct Shares {
        /// Nothing of the layout, but the empty table around it, or something right before the camera.
        float empty = 0;
        /// Trees, lamps and people that are so near that they hide what is behind them.
        float hidden = 0;
        /// All that stands near, and not only plants.
        float foreground = 0;
    };
    static Shares Examine(const Engine::VirtualCamera& camera);
    /// Whether any train will be right beside the camera then.
    bool MeetsTrain(Engine::Vector3 eye, float seconds) const;
    /// Nothing stands right before the camera, and it is in no wall, tree or hill.
    static bool HasRoom(const Engine::VirtualCamera& camera);
    /// Puts the camera beside the way that its train is about to come, and as high as it has to be to see
    /// that.
    bool PlaceBesideWay(const Engine::Ref<Engine::VirtualCamera>& camera, TrainController& train);
    /// For how long the same holds on the train's way, and nothing hides it: a view's seconds, at most so
    /// many, or 0 when that is too short for one.
    int SecondsGood(const Engine::Ref<Engine::VirtualCamera>& camera, TrainController& train, int most);
    /// The same for a camera that does not turn: until the train has passed.
    int SecondsInPicture(const Engine::VirtualCamera& camera, TrainController& train, int most) const;
    /// Whether a car will be in the open for some seconds.
    bool StaysInTheOpen(const Engine::VirtualCamera& camera, const TrainController& train);

    std::vector<ViewCamera> viewCameras;
    std::vector<ViewCamera> seats;
    std::vector<TrainOuterCamera> trainOuterCameras;
    /// Those that are not to come again yet.
    std::vector<Shot> shots;
    /// Among the first two. Null while a camera beside a train is shown.
    ViewCamera* prevViewCamera = nullptr;
    Engine::Ref<Engine::VirtualCamera> currentCamera;
    /// Which train the latest camera was chosen for.
    Engine::Ref<TrainController> passing;
    /// Through whose eyes one looks, if anybody's.
    Engine::Ref<Structure> looking;
    AutoZoomCameraUtil animation;
    /// Other screens begin with a view of the town, until that has been seen.
    bool isOpening = false;
    // In seconds of real time.
    double nextChangedTime = 0;
    double lastChangedTime = 0;
    double prevViewTrainTime = 0;  // When the present one has seen a train last.
    double examinedTime = 0;
    /// The first view is from beside a train.
    bool firstCamera = true;
    int prevSelectedtrainOuterCameras = -1;

    bool isPhotoComing = false;  // The screen darkens, and then shows what the player has seen.
    bool isChoosing = false;
    bool wantsRide = false;  // The next view is out of a car, if one is good.
    int tries = 0;           // Since it began.
    int effort = 0;          // In this frame. Looking closely takes time.
    /// Where a train will be.
    Engine::Ref<Engine::Transform> soon;
    /// What the present camera looks at when its train has gone into a tunnel.
    Engine::Ref<Engine::Transform> vanishing;
};
