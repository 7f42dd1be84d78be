#pragma once

#include "engine/scene/Component.h"
#include "zelk/core/tokens/ControlTokenTable.h"
#include "zelk/scene_objects/Fwd.h"

namespace Zelk {

class ChangeSceneAction;

/// Does what the player means by "back": of all ways back that there are now, it takes the first that could
/// be pressed on the screen. So a dialog closes before the screen behind it, whose button it covers.
///
/// The back key of a phone is Escape on a keyboard and B on a gamepad, whose bar of hints names it while it
/// leads somewhere. A button becomes a way back with the component BackButton; other code registers its own.
class BackButtonManager final : public Component {
public:
    static const Type<BackButtonManager> type;
    static const Ref<BackButtonManager>& Instance();

    /// Higher priorities are asked first, then those that were registered first. Without a target the
    /// callback can always run, otherwise only while the target can be clicked.
    std::shared_ptr<IControlToken> Register(Function<void()> callback,
                                            const Ref<SceneObject>& target = nullptr, double priority = 0,
                                            bool enable = true);

    /// By force, it also takes what is covered.
    void Exectute(bool force = false);
    /// The change of scene to which the first way back leads. Null when it leads to something else, or cannot
    /// be pressed.
    Ref<ChangeSceneAction> GetNextBackTransition() const;

private:
    struct Params {
        double priority = 0;
        bool uiButton = false;
        Ref<SceneObject> target;
        Function<void()> callback;
    };

    void OnUpdate() override;
    /// The first that could be taken now. Null when there is none.
    std::shared_ptr<const Params> FindWay();
    void ShowHint();

    ControlTokenTable<std::shared_ptr<const Params>> table{
        [](const std::shared_ptr<const Params>& params) { return params ? params->priority : 0; }};
    bool wasTyping = false;
    std::shared_ptr<const Params> hinted;
    std::shared_ptr<IControlToken> hint;
};

/// Makes the button on its object a way back.
class BackButton final : public Component {
public:
    static const Type<BackButton> type;

private:
    void OnStart() override;
};

}  // namespace Zelk
