#pragma once

#include <map>
#include <string>
#include <variant>
#include <vector>

#include "Player.h"
#include "engine/math/Vector.h"
#include "zelk/core/numbers/Xor128.h"

/// Goes through all views of the layout that is open, by touch, and tells the test when one is otherwise than
/// the last time. For play tests that do something else between two tours.
///
/// Where the player has turned the map or a picture of the whole, it stays like that: note it then. Whatever
/// he builds changes the views: forget them all. Main thread only.
class LayoutTour {
public:
    /// The keys that lead to a view, the first one from wherever the player watches.
    using Way = std::vector<std::string>;
    struct View {
        std::string name;
        Way way;
        /// That of a view that stays as the player has left it. Several may show the same one. Empty for a
        /// view that begins anew each time.
        std::string keptCamera = {};
    };
    /// What stands in one row: where its first key leads, and on from there.
    using Row = std::vector<View>;

    explicit LayoutTour(Player& player) : player(player) {}

    /// What there is to see now.
    static std::vector<Row> Rows();
    /// From any state of watching, or of building with nothing in the hand.
    void Go(const Way& way);
    /// As soon as the key can be touched.
    void Tap(const std::string& key);
    /// `before` says what the player has done since the last tour.
    void GoThroughAll(Zelk::Xor128& random, const std::string& before);

    /// The player has moved the view that he sees.
    void Note(const View& view);
    /// He may have moved any of those that stay like that.
    void ForgetKeptViews();
    /// He may have built something, or have chosen another time of day. Then all is noted anew.
    void AcceptTown();
    void ForgetAll() { notes.clear(); }

private:
    using Value = std::variant<std::string, float, Engine::Vector3>;
    /// What is noted of a view.
    struct Thing {
        const char* name;
        Value (*read)();
        /// In metres, degrees, or as it is for numbers without a unit.
        float tolerance = 0;
        /// Of the camera, and not of the screen around its picture.
        bool isOfCamera = false;
    };
    static const Thing things[];
    static const Thing zoom;

    void Compare(const View& view, const std::string& before);
    static std::string KeyOf(const View& view, const Thing& thing);
    static float Difference(const Value& a, const Value& b);
    static std::string ToText(const Value& value);

    Player& player;
    std::map<std::string, Value> notes;
    std::string town;
    std::string previous;
};
