#include "LayoutTour.h"

#include <gtest/gtest.h>

#include <limits>

#include "engine/audio/AudioListener.h"
#include "engine/audio/AudioMixer.h"
#include "engine/base/Text.h"
#include "engine/cameras/CameraBrain.h"
#include "engine/cameras/VirtualCamera.h"
#include "engine/lighting/Environment.h"
#include "engine/scene/Scene.h"
#include "engine/ui/events/EventSystem.h"
#include "game/layout/LayoutMode.h"
#include "game/layout/PlacedModel.h"
#include "game/railway/IRail.h"
#include "game/railway/NowTimeSettings.h"
#include "game/railway/Structure.h"
#include "game/railway/TrainCoach.h"
#include "game/railway/TrainController.h"
#include "zelk/app/scenes/SceneTransitionManager.h"
#include "zelk/app/sound/AudioVolumeManager.h"
#include "zelk/core/numbers/RandExt.h"
#include "zelk/input/touch/ClickableUtil.h"

using namespace Engine;

namespace {

LayoutMode& Layout() { return *Scenes::TryFindFirst<LayoutMode>(); }
const VirtualCamera& Live() { return *CameraBrain::Enabled().front()->Live(); }
const std::string& NameOf(const Ref<VirtualCamera>& camera) { return camera->GetSceneObject()->Name(); }

// Cars and figures take their cameras along.

Vector3 Place() {
    const Ref<Transform>& carrier = Live().GetTransform()->Parent();
    Vector3 place = Live().State().Position();
    return carrier ? carrier->WorldToLocal().Point(place) : place;
}
Vector3 Direction() {
    const Ref<Transform>& carrier = Live().GetTransform()->Parent();
    Vector3 direction = Live().State().Orientation() * Vector3::Forward();
    return carrier ? carrier->Rotation().Inverse() * direction : direction;
}
/// How far its picture leans to the side, in degrees.
float Lean() { return Degrees(std::asin((Live().State().Orientation() * Vector3::Right()).y)); }

std::string Light() {
    const EnvironmentSettings& now = Environment::Current();
    std::string text = now.reflection ? "mirrors" : "plain";
    for (float value : {now.sunAzimuth, now.sunHeight, now.sunStrength, now.stars, now.haze, now.lampStrength,
                        now.emissionStrength})
        text += Format(" {0}", value);
    for (Color color : {now.sunColor, now.ambientSky, now.ambientEquator, now.ambientGround, now.skyTop,
                        now.skyHorizon, now.sunGlow, now.glassBright})
        text += Format(" ({0} {1} {2} {3})", color.r, color.g, color.b, color.a);
    return text;
}

std::string Volumes() {
    const Ref<Zelk::AudioVolumeManager>& manager = Zelk::AudioVolumeManager::Instance();
    std::string text = AudioListener::TryGetCurrent() ? "" : "nobody listens, ";
    for (const std::string& name : manager->GetKeys())
        text += Format("{0} {1}, ", name, manager->GetAudioMixerGroup(name)->Gain());
    return text;
}

std::string Selection() {
    Ref<SceneObject> selected = EventSystem::Current() ? EventSystem::Current()->Selected() : nullptr;
    return selected ? selected->Name() : "nothing";
}

std::string Keys() {
    std::vector<std::string> names;
    for (const Ref<SceneObject>& key : Zelk::ClickableUtil::FindClickableObjects(true))
        if (key->Name() != "ScreenTouchPanel") names.push_back(key->Name());
    std::ranges::sort(names);
    std::string text;
    for (const std::string& name : names) text += name + " ";
    return text;
}

/// What the player has built and chosen, and what runs there.
std::string Town() {
    std::string text = Format("time {0}: ", int(NowTimeSettings::Instance()->Value().Get()));
    for (const Ref<PlacedModel>& model : Layout().PlacedModels()) {
        Vector3 place = model->GetTransform()->Position();
        text += Format("{0} at {1} {2} {3}, ", model->GetSceneObject()->Name(), std::round(place.x * 10),
                       std::round(place.y * 10), std::round(place.z * 10));
    }
    for (const Ref<TrainController>& train : Layout().GetTrains()) {
        text += train->Running() || train->GetCount() == 0 ? "train" : "standing train";
        for (const Ref<TrainCoach>& car : train->GetTrainCoachs()) text += Format(" {0}", car->Id);
        text += ", ";
    }
    return text;
}

/// Of a direction.
constexpr float twoDegrees = 0.035f;

}  // namespace

const LayoutTour::Thing LayoutTour::things[] = {
    {"place", [] { return Value(Place()); }, 0.2f, true},
    {"direction", [] { return Value(Direction()); }, twoDegrees, true},
    {"lean", [] { return Value(Lean()); }, 5, true},
    {"lens", [] { return Value(Live().State().lens.fieldOfView); }, 0.5f, true},
    {"light", [] { return Value(Light()); }},
    {"time scale", [] { return Value(Time::Scale()); }},
    {"volumes", [] { return Value(Volumes()); }},
    {"selection", [] { return Value(Selection()); }},
    {"keys", [] { return Value(Keys()); }},
    {"town", [] { return Value(Town()); }},
};
/// The director chooses his views and moves their lenses himself.
const LayoutTour::Thing LayoutTour::zoom{
    "zoom", [] { return Value(Live().State().lens.fieldOfView / Live().lens.fieldOfView); }, 0.1f};

std::vector<LayoutTour::Row> LayoutTour::Rows() {
    const std::string map = NameOf(Layout().GetFirstPosCamera());
    auto addTo = [](Row& row, std::string name, const std::string& key, std::string keptCamera = {}) {
        Way way = row.empty() ? Way() : row.back().way;
        way.push_back(key);
        row.push_back({std::move(name), std::move(way), std::move(keptCamera)});
    };
    Row whole, seats, photographers, film;
    addTo(whole, "the map", "FarCameraButton", map);
    for (const Ref<VirtualCamera>& camera : Layout().GetViewCameras())
        addTo(whole, NameOf(camera), "FarCameraButton", NameOf(camera));
    for (const Ref<TrainController>& train : Layout().GetTrains())
        for (const Ref<TrainCoach>& car : train->GetTrainCoachs())
            for (const Ref<VirtualCamera>& camera :
                 car->GetSceneObject()->GetComponentsInChildren<VirtualCamera>(true))
                addTo(seats, Format("{0} {1}", NameOf(camera), seats.size() + 1),
                      seats.empty() ? "TrainCameraButton" : "ArrowL");
    for (const Ref<PlacedModel>& model : Layout().PlacedModels())
        if (model->structure->Camera)
            addTo(photographers, Format("photographer {0}", photographers.size() + 1),
                  photographers.empty() ? "CameramanCameraButton" : "ArrowL");
    for (int i = 1; i <= 3 && Layout().IsPlacedTrains(); i++)
        addTo(film, Format("film {0}", i), "AutoCameraButton");

    std::vector<Row> rows{whole, seats, photographers, film, {{"the editor", {"EditButton"}, map}}};
    for (std::size_t i = 1; i <= Layout().Rails().size(); i++)
        rows.push_back({{Format("coupling {0}", i), {"EditButton", Format("Train{0}Button", i)}}});
    std::erase_if(rows, [](const Row& row) { return row.empty(); });
    return rows;
}

void LayoutTour::Tap(const std::string& key) {
    player.WaitUntil(key, [&] {
        return !Zelk::SceneTransitionManager::Instance()->IsTransitionNow() && player.Sees(key);
    });
    player.Tap(key);
    player.Wait(20);
}

void LayoutTour::Go(const Way& way) {
    for (int i = 0; i < 3 && !player.TryFind("CameraButtons"); i++)
        Tap(player.TryFind("BackButtonUp") ? "BackButtonUp" : "BackButton");
    // The key of the present row would only lead on to the next view.
    auto isThere = [&] { return bool(player.TryFind(way.front() + "/Face/Now")); };
    if (isThere()) {
        Tap("EditButton");
        Tap("BackButton");
    }
    for (std::size_t i = isThere(); i < way.size(); i++) Tap(way[i]);
}

void LayoutTour::GoThroughAll(Zelk::Xor128& random, const std::string& before) {
    std::vector<Row> rows = Rows();
    Zelk::RandExt::Shuffle(random, rows);
    for (const Row& row : rows)
        for (const View& view : row) {
            if (&view == &row.front())
                Go(view.way);
            else
                Tap(view.way.back());
            player.WaitSeconds(1);
            Compare(view, before);
            previous = view.name;
        }
}

void LayoutTour::Compare(const View& view, const std::string& before) {
    auto compare = [&](const Thing& thing, Value usual) {
        Value now = thing.read();
        const Value& noted = notes.try_emplace(KeyOf(view, thing), std::move(usual)).first->second;
        if (Difference(noted, now) <= thing.tolerance) return;
        ADD_FAILURE() << "After he has " << before << ", and right after " << previous << ", " << view.name
                      << " has another " << thing.name << ".\nbefore: " << ToText(noted)
                      << "\nnow:    " << ToText(now);
        notes[KeyOf(view, thing)] = now;  // Told once.
    };
    bool isFilm = view.way.front() == "AutoCameraButton";
    for (const Thing& thing : things)
        if (!isFilm) compare(thing, thing.read());
    if (isFilm) compare(zoom, 1.f);
}

void LayoutTour::Note(const View& view) {
    for (const Thing& thing : things)
        if (thing.isOfCamera) notes[KeyOf(view, thing)] = thing.read();
}

void LayoutTour::AcceptTown() {
    std::string now = Town();
    if (std::exchange(town, now) != now) ForgetAll();
}

void LayoutTour::ForgetKeptViews() {
    for (const Row& row : Rows())
        for (const View& view : row)
            for (const Thing& thing : things)
                if (thing.isOfCamera && !view.keptCamera.empty()) notes.erase(KeyOf(view, thing));
}

std::string LayoutTour::KeyOf(const View& view, const Thing& thing) {
    bool isShared = thing.isOfCamera && !view.keptCamera.empty();
    return (isShared ? view.keptCamera : view.name) + ": " + thing.name;
}

float LayoutTour::Difference(const Value& a, const Value& b) {
    struct {
        float operator()(const std::string& a, const std::string& b) const {
            return a == b ? 0 : std::numeric_limits<float>::infinity();
        }
        float operator()(float a, float b) const { return std::abs(a - b); }
        float operator()(Vector3 a, Vector3 b) const { return Distance(a, b); }
    } between;
    return std::visit(
        [&](const auto& first) { return between(first, std::get<std::decay_t<decltype(first)>>(b)); }, a);
}

std::string LayoutTour::ToText(const Value& value) {
    struct {
        std::string operator()(const std::string& text) const { return text; }
        std::string operator()(float number) const { return Format("{0}", number); }
        std::string operator()(Vector3 place) const {
            return Format("{0} {1} {2}", place.x, place.y, place.z);
        }
    } text;
    return std::visit(text, value);
}
