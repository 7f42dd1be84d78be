#pragma once

#include "engine/ui/UiComponent.h"

namespace Engine {

/// Fades and blocks everything on its object and below. Groups work together: alphas multiply, and one that
/// says no is enough, up to a group that ignores its parents. What has faded away still takes touches.
class CanvasGroup final : public UiComponent {
public:
    static const Type<CanvasGroup> type;

    /// The combined settings of all groups on the object and above it.
    struct State {
        float alpha = 1;
        bool isInteractable = true;
        bool blocksRaycasts = true;
    };
    static State StateOf(const SceneObject& object);

    float Alpha() const { return alpha; }
    void SetAlpha(float newAlpha);
    bool IsInteractable() const { return isInteractable; }
    void SetInteractable(bool interactable);
    /// Without it, touches go through to what lies below.
    bool BlocksRaycasts() const { return blocksRaycasts; }
    void SetBlocksRaycasts(bool blocks);
    bool IgnoresParents() const { return ignoresParents; }
    void SetIgnoresParents(bool ignores);

private:
    void OnEnable() override { Tell(); }
    void OnDisable() override { Tell(); }
    void Tell();

    // Saved.
    float alpha = 1;
    bool isInteractable = true;
    bool blocksRaycasts = true;
    bool ignoresParents = false;
};

}  // namespace Engine
