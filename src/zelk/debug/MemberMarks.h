#pragma once

#include <string_view>

#include "engine/base/Data.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

// What described members say beside their names, to MemberMenu and to whoever reads files:
//
//     {"detail", &SphereMeshBuilder::detail, Limits{1, 5}},
//     {"Validate", &MeshBuilderBase::Validate, OnValidateEditor{}},
//     {"Align", &Rail::Align, CallButton{}}

/// The least and the most that a number may be. Files with others are refused.
struct Limits {
    double minimum = 0;
    double maximum = 1;
    void Check(const Data& data) const;
};

/// A number or switch that the menu shows, but does not change.
struct ReadOnlyInInspector {};

/// A member that matters only while another one has this value: the number of an enumeration, or true. The
/// menu shows it only then.
struct SwitchedBy {
    std::string_view variableName;
    int value = 0;
};

/// The name of a scene, or nothing. Files that name one which is not there are refused.
struct ScenePath {
    void Check(const Data& data) const;
};

/// A method that is a button of the menu, with its own name on it unless another text is given.
struct CallButton {
    std::string_view buttonText = {};
};

/// The same for what only makes sense while the game runs; in this menu it always does.
struct CallButtonPlayingOnly : CallButton {};

/// A method that is called after the menu has changed a member, to bring everything else in line with it.
struct OnValidateEditor {};

/// A method that shows with a GizmosDraw where its component is and what it reaches. DebugGizmos calls it.
struct OnDrawGizmos {};

// How a program for making scenes is to show a member. The menu does without them.

/// What is selected there can be added to the list.
struct AddSelectingObjects {};
/// Takes what is dropped onto it.
struct DragAndDrop {};
/// Its own members are always seen.
struct Expand {};
/// Only when the text is not empty.
struct HiddenIfEmptyString {};
/// All of its members in one line.
struct OneLiner {};
/// As its only member.
struct OneValue {};
/// As a lamp that is red while it is true.
struct RedLamp {};
/// With the picture, so many pixels high.
struct TexturePreview {
    int size = 48;
};
/// With a small picture of the object.
struct ThumbnailPreview {};

}  // namespace Zelk
