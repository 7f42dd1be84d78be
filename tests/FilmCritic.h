#pragma once

#include <string>
#include <vector>

#include "engine/base/Object.h"
#include "engine/cameras/Fwd.h"
#include "engine/math/Shapes.h"
#include "engine/rendering/Fwd.h"
#include "engine/scene/Fwd.h"

class LayoutMode;

/// Looks at a film of a layout, and tells which of its views a viewer would not like. A ride in a car may
/// show what it wants.
class FilmCritic {
public:
    /// To be asked so often in a second.
    static constexpr int often = 12;
    void See(const Engine::Ref<Engine::VirtualCamera>& shown, const Engine::Camera& camera,
             const LayoutMode& layout);

    /// Which of the views they are, for whoever looks at pictures of them.
    struct Faults {
        std::vector<std::string> glimpses;  ///< Gone before one has seen what it is.
        std::vector<std::string> repeats;   ///< Something standing has shown the same shortly before.
        std::vector<std::string> walls;     ///< Something near fills the picture in the last second.
        std::vector<std::string> lost;      ///< No train in the last second.
        std::vector<std::string> stops;     ///< The camera turned, and stood still at once.
    };
    const Faults& Found() const { return faults; }
    /// Of all pictures, from 0 to 1.
    float ShareWithTrain() const { return all == 0 ? 0 : float(withTrain) / float(all); }

private:
    struct View {
        Engine::Ref<Engine::VirtualCamera> camera;
        bool isRide, isStanding;
        double start;
        std::vector<Engine::Ray> pictures = {};
        std::vector<bool> hasWall = {}, hasTrain = {};
    };
    void Judge(const View& view);
    bool IsKnown(const View& view) const;

    std::vector<View> views;
    Faults faults;
    int withTrain = 0, all = 0;
};
