#pragma once

#include "engine/ui/Fwd.h"
#include "game/common/Fwd.h"
#include "game/screens/gallery/Gallary.h"
#include "zelk/ui/lists/PrototypeElement.h"

/// What the gallery shows around a car: its facts, a key for each car of the series, and the way inside.
class Gallary::GallaryTrainView final : public Engine::Component {
public:
    static const Engine::Type<GallaryTrainView> type;

    class DetailsPanel final : public Engine::Component {
    public:
        static const Engine::Type<DetailsPanel> type;
        void Show(const MTrainSeries& series);
        void Show(const MTrain& car);

    private:
        Engine::Ref<Engine::Text> name;
        Engine::Ref<Engine::Text> cname;  // The car's.
        Engine::Ref<Engine::Text> company;
        Engine::Ref<Engine::Text> line;
        Engine::Ref<Engine::Text> begin;
        Engine::Ref<Engine::Text> elect;
        Engine::Ref<Engine::Text> maxSpeed;
        Engine::Ref<Engine::Text> comment;
        Engine::Ref<Engine::Text> nameOnly;  // The car's, for a panel without facts.
    };

    class CarriagesPanel final : public Engine::Component {
    public:
        static const Engine::Type<CarriagesPanel> type;

        /// The key of a car.
        class ItemElement final : public Zelk::PrototypeElement {
        public:
            static const Engine::Type<ItemElement> type;
            Engine::Ref<Engine::Text> Text;
            Engine::Ref<Engine::SceneObject> Now;  // There while the car is shown.
        };

        void Clear();
        Engine::Ref<Engine::SceneObject> AddItem(std::string_view name, std::string_view thumbnail);
        void Mark(int index);
        /// Null when there is no such car.
        Engine::Ref<Engine::SceneObject> TryGetItem(int index) const;

    private:
        Engine::Ref<ItemElement> Item;
    };

    /// Finds all of these. Later calls do nothing.
    void Init();

    Engine::Ref<DetailsPanel> details;
    Engine::Ref<CarriagesPanel> carriagesPanel;
    Engine::Ref<ButtonElement> switchButton;

private:
    bool init = false;
};
