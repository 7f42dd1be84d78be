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

/// A method that is called after the menu has changed a member, to bring everything else in line with it.
struct OnValidateEditor {};

}  // namespace Zelk
