#pragma once

#include <algorithm>
#include <vector>

#include "engine/ui/Fwd.h"
#include "zelk/scene_objects/BindExt.h"
#include "zelk/ui/lists/PrototypeElement.h"

class RemoveNotificator;

/// Hears when one of its entries is destroyed.
struct IRemoveNotificatable {
    virtual ~IRemoveNotificatable() = default;
    virtual void OnRemove(const RemoveNotificator& entry) = 0;
};

/// On an entry: tells its list of its end.
class RemoveNotificator final : public Engine::Component {
public:
    static const Engine::Type<RemoveNotificator> type;
    void Watch(const Engine::Ref<Engine::Component>& newList) { list = newList; }

private:
    void OnDestroy() override;
    Engine::Ref<Engine::Component> list;
};

/// What all ScrollElements have in common, whatever their entries are.
class ScrollElementBase : public Engine::Component, public IRemoveNotificatable {
public:
    static const Engine::Type<ScrollElementBase> type;

    /// Removes all entries, and shows the placeholder for an empty list when asked.
    void Clear(bool showsNothing = false);
    /// A row goes back to its beginning. A column stays where it is.
    void ResetScroll();
    /// Null for a list that does not scroll.
    const Engine::Ref<Engine::ScrollView>& ScrollRect() const { return scrollRect; }
    /// Where the entries go.
    const Engine::Ref<Engine::SceneObject>& GetContent() const { return Content; }

    void OnRemove(const RemoveNotificator& entry) override;

protected:
    /// Called once, when the fields are bound.
    void InitializeBinded();
    virtual Engine::Ref<Engine::Component> Pattern() const = 0;
    /// Before and after a new entry is made.
    void HideNothing();
    void Take(const Engine::Ref<Engine::SceneObject>& entry);
    /// Neither the pattern nor the placeholder.
    std::vector<Engine::Ref<Engine::SceneObject>> Entries() const;

private:
    Engine::Ref<Engine::SceneObject> Content;
    Engine::Ref<Engine::SceneObject> NothingItem;  // May be missing.
    Engine::Ref<Engine::ScrollView> scrollRect;
    bool nothingView = false;  // The placeholder appears when the last entry goes.
};

/// A list whose entries are copies of a pattern, mostly in a scroll view. Below it stand the pattern "Item",
/// "Content", where the entries go (without one, they stand right below the list), and perhaps "NothingItem",
/// which is there while the list is empty. T is any component of an entry; its own fields are bound, too.
///
///     Ref<ScrollElement<CarItem>> cars;  // Described with Bind{"%Cars"}.
///     ...
///     BindProperties(this, {.nestCall = true});
///     for (int id : ids) cars->AddItem()->Show(id);
template <std::derived_from<Engine::Component> T = Zelk::PrototypeElement>
class ScrollElement : public ScrollElementBase {
public:
    static const Engine::Type<ScrollElement> type;

    Engine::Ref<T> AddItem() {
        HideNothing();
        Engine::Ref<T> item = Zelk::InstantiatePrototype(Item, GetContent());
        Zelk::BindProperties(item.Get(), {.overwrite = false});
        Take(item->GetSceneObject());
        return item;
    }
    void RemoveItem(const Engine::Ref<T>& item) { DestroyNow(item->GetSceneObject()); }
    /// In the order in which they stand there.
    std::vector<Engine::Ref<T>> GetValues() const {
        std::vector<Engine::Ref<T>> values;
        for (const Engine::Ref<Engine::SceneObject>& entry : Entries())
            if (Engine::Ref<T> value = entry->template TryGetComponent<T>()) values.push_back(value);
        return values;
    }

private:
    Engine::Ref<Engine::Component> Pattern() const override { return Item; }
    Engine::Ref<T> Item;
};

template <std::derived_from<Engine::Component> T>
const Engine::Type<ScrollElement<T>> ScrollElement<T>::type{
    "ScrollElement", ScrollElementBase::type, {{"Item", &ScrollElement::Item, Engine::Bind{"%Item"}}}};

/// The same for a list that does not scroll.
template <std::derived_from<Engine::Component> T = Zelk::PrototypeElement>
using RepeatElement = ScrollElement<T>;
