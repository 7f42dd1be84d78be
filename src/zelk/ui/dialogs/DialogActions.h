#pragma once

#include <vector>

#include "engine/scene/SceneObject.h"
#include "zelk/core/Fwd.h"

// What buttons of scenes and templates may do without code of their own. Some are called by a button,
//     +Button: {onClick: CloseButton.DestroyAction.Execute}
// the others stand beside theirs.

namespace Zelk {

/// Hides the target with its animation, and destroys it then.
class DestroyAction final : public Component {
public:
    static const Type<DestroyAction> type;
    void Execute();

private:
    Ref<SceneObject> target;  // Saved.
};

/// Shows the target, or hides it.
class SwitchVisibleAction final : public Component {
public:
    static const Type<SwitchVisibleAction> type;
    void Execute();

private:
    Ref<SceneObject> target;  // Saved.
};

/// Shows an advertisement.
class AdMovieAction final : public Component {
public:
    static const Type<AdMovieAction> type;
    void Execute();
};

/// Opens the options.
class OptionViewButton final : public Component {
public:
    static const Type<OptionViewButton> type;

private:
    void OnStart() override;
};

/// Shows some objects and hides others.
class ActiveObjectButton final : public Component {
public:
    static const Type<ActiveObjectButton> type;
    void Action();

private:
    void OnStart() override;

    // Saved.
    bool autoRegisterSelf = true;  // Listens to its own button.
    std::vector<Ref<SceneObject>> toActiveList;
    std::vector<Ref<SceneObject>> toInactiveList;
};

}  // namespace Zelk
