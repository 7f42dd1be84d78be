#pragma once

#include <vector>

#include "engine/scene/Component.h"

/// A sample: ten thousand rows in a scroll view, shown by as many objects as fit into it. Stands on the
/// content, whose first child is the pattern for all rows.
class LongList final : public Engine::Component {
public:
    static const Engine::Type<LongList> type;

private:
    void OnCreate() override;
    void OnLateUpdate() override;
    void Show(const Engine::Ref<Engine::SceneObject>& row, int index) const;

    // Saved.
    int count = 10000;
    float spacing = 8;

    // This run only.
    std::vector<Engine::Ref<Engine::SceneObject>> rows;
    float step = 0;
    int first = -1;  // At the top.
};
