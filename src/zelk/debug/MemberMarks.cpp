/*
 * Each check lets a good value pass in silence and otherwise calls Fail on the data, with a text
 * that quotes the value.
 */
#include "zelk/debug/MemberMarks.h"

#include "engine/assets/Assets.h"

namespace Zelk {

void Limits::Check(const Data& data) const {
    double number = data.AsNumber();
    // Both ends are allowed: Limits{1, 5} takes 1 and 5, but not 5.5.
    if (number < minimum || number > maximum)
        data.Fail("'" + data.AsText() + "' does not lie between " + NumberText(minimum) + " and " +
                  NumberText(maximum));
}

void ScenePath::Check(const Data& data) const {
    if (data.IsNone() || data.AsText().empty()) return;
    if (Assets::FindFile("scenes/*.yaml", data.AsText()).path.empty())
        data.Fail("there is no scene '" + data.AsText() + "'");
}

}  // namespace Zelk
