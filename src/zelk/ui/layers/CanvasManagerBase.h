#pragma once

#include <unordered_map>

#include "engine/base/Enumeration.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "zelk/core/objects/SingletonUtil.h"
#include "zelk/scene_objects/GameObjectExt.h"

namespace Zelk {

/// For layers whose children have no order of their own.
enum class OnePriority { None };

/// Where a layer lies.
struct CanvasPlace {
    CanvasMode mode = CanvasMode::Overlay;
    /// 0 is the topmost; those below 0 lie under all others.
    int order = 0;
    /// Stays when the UI is hidden for a transition.
    bool staysVisible = false;
};

/// Marks a child of a layer with its place among the others.
class CanvasManagerBasePriorityItem final : public Component {
public:
    static const Type<CanvasManagerBasePriorityItem> type;
    int priority = 0;
};

/// What all layers have in common, whatever they are called.
class CanvasLayer : public Component {
public:
    static const Type<CanvasLayer> type;

    /// How a new child is placed. The two `...Child` modes put it into a group that all children of that
    /// priority share.
    enum class MatchParent {
        None,
        MatchParent,
        MatchParentChild,
        MatchSafeAreaParent,
        MatchSafeAreaParentChild
    };

    /// From -32768 to 32767, the topmost last.
    static int SortingOrderOf(int order);

    const Ref<Canvas>& GetCanvas() const { return canvas; }
    /// Pixels to a unit of the layer.
    float ScaleFactor() const;
    /// Puts the children into the order of their priorities. Of equal ones, the older lies above.
    void Sort();

protected:
    using Generator = Function<Ref<SceneObject>()>;

    static Ref<SceneObject> CreateHome(std::string_view name);

    void InitializeCanvas(const CanvasPlace& place);
    Ref<SceneObject> AddChild(std::string_view name, MatchParent matchParent, int priority,
                              std::string_view priorityName, const Generator& generate);
    void OnLateUpdate() override;

private:
    Ref<SceneObject> AddDirectly(std::string_view name, MatchParent matchParent, int priority,
                                 const Generator& generate);

    std::unordered_map<int, Ref<SceneObject>> groups;
    Ref<Canvas> canvas;
    CanvasPlace place;
};

/// Base of the canvases that live across scenes, one for each kind of thing that lies over the game. Managers
/// with something to show ask their layer for a child:
///
///     const Ref<ScreenCover>& ScreenCover::Instance() {
///         using Layer = CoverCanvasManager;
///         return Layer::AddSingletonManager<ScreenCover>(nullptr, Layer::MatchParent::MatchParent);
///     }
///
/// A layer is made at the first request and stays. CanvasManagers.h lists them.
template <class Self, class PriorityType = OnePriority>
class CanvasManagerBase : public CanvasLayer {
public:
    static const Type<CanvasManagerBase> type;
    static const Ref<Self>& Instance() {
        return SingletonUtil::Require<Self>(
            []() -> Ref<Self> { return CreateHome(TypeOf<Self>().Name())->template AddComponent<Self>(); });
    }

    /// A new child with that component. The generator makes its object, as from a template.
    template <class U>
    static Ref<U> AddUI(std::string_view name, MatchParent matchParent = MatchParent::None,
                        PriorityType priority = {}, const Generator& generate = nullptr) {
        const Ref<Self>& layer = Instance();
        if (!layer) return nullptr;
        return RequireComponent<U>(
            layer->AddChild(name, matchParent, int(priority), NameOf(priority), generate));
    }
    /// The manager of that class, which lives on this layer. `initialize` is called with a new one.
    template <class U>
    static const Ref<U>& AddSingletonManager(Function<void(U&)> initialize = nullptr,
                                             MatchParent matchParent = MatchParent::None,
                                             PriorityType priority = {},
                                             const Generator& generate = nullptr) {
        return SingletonUtil::Require<U>([&]() -> Ref<U> {
            Ref<U> made = AddUI<U>(TypeOf<U>().Name(), matchParent, priority, generate);
            if (made && initialize) initialize(*made);
            return made;
        });
    }

protected:
    void OnCreate() override { InitializeCanvas(Self::place); }

private:
    static std::string_view NameOf(PriorityType priority) {
        for (const auto& [name, value] : enumerationNames<PriorityType>.names)
            if (value == priority) return name;
        return "None";
    }
};

template <class Self, class PriorityType>
const Type<CanvasManagerBase<Self, PriorityType>> CanvasManagerBase<Self, PriorityType>::type{
    "Zelk::CanvasManagerBase", CanvasLayer::type};

}  // namespace Zelk
