#pragma once

#include <memory>
#include <vector>

#include "zelk/debug/SimpleMenuDialog.h"

namespace Zelk {

/// Changes components while the game runs. Fills a SimpleMenuDialog with a page for each of some objects,
/// made of what their components tell about themselves: a switch for what is on or off, a slider for each
/// number, and a button for each method with a CallButton. Other kinds of members are left out, and so are
/// components whose classes have no marks. MemberMarks.h has what a class may say beyond that.
///
///     +MemberMenu: {dialog: SimpleMenuDialog, objects: [Hat, Ball]}
///
/// What is changed lasts as long as the scene.
class MemberMenu final : public Component {
public:
    static const Type<MemberMenu> type;

    /// Adds rows to a page, for all that can be changed about a component.
    void AddRows(const std::string& category, const Ref<Component>& component);

private:
    struct Row;

    void OnStart() override;
    void OnUpdate() override;

    // Saved.
    Ref<SimpleMenuDialog> dialog;
    std::vector<Ref<SceneObject>> objects;

    // This run only.
    std::vector<std::shared_ptr<Row>> rows;
};

}  // namespace Zelk
