#pragma once

#include "engine/ui/events/Handlers.h"
#include "engine/ui/events/MethodCalls.h"

namespace Engine {

/// Lets scene files and code react to what happens to an object without a component for it:
///
///     +EventTrigger: {entries: [{event: PointerDown, call: Bell.Chime.Ring}]}
class EventTrigger final : public Component,
                           public HoverHandler,
                           public PressHandler,
                           public ClickHandler,
                           public SelectHandler,
                           public SubmitHandler,
                           public CancelHandler {
public:
    static const Type<EventTrigger> type;

    enum class Kind : unsigned char {
        PointerEnter,
        PointerExit,
        PointerDown,
        PointerUp,
        PointerClick,
        Select,
        Deselect,
        Submit,
        Cancel
    };

    bool HasEntryFor(Kind kind) const;
    void Add(Kind kind, Function<void()> handler);

    void OnPointerEnter(PointerEvent&) override { Run(Kind::PointerEnter); }
    void OnPointerExit(PointerEvent&) override { Run(Kind::PointerExit); }
    void OnPointerDown(PointerEvent&) override { Run(Kind::PointerDown); }
    void OnPointerUp(PointerEvent&) override { Run(Kind::PointerUp); }
    void OnPointerClick(PointerEvent&) override { Run(Kind::PointerClick); }
    void OnSelect() override { Run(Kind::Select); }
    void OnDeselect() override { Run(Kind::Deselect); }
    void OnSubmit() override { Run(Kind::Submit); }
    bool WantsCancel() const override { return HasEntryFor(Kind::Cancel); }
    void OnCancel() override { Run(Kind::Cancel); }

private:
    struct Entry {
        static const Type<Entry> type;
        Kind event = Kind::PointerClick;
        MethodCalls call;
        Function<void()> handler;  // Of this run only.
    };
    void Run(Kind kind);

    std::vector<Entry> entries;  // Saved.
};

template <>
inline const EnumerationNames<EventTrigger::Kind> enumerationNames<EventTrigger::Kind>{
    {{"PointerEnter", EventTrigger::Kind::PointerEnter},
     {"PointerExit", EventTrigger::Kind::PointerExit},
     {"PointerDown", EventTrigger::Kind::PointerDown},
     {"PointerUp", EventTrigger::Kind::PointerUp},
     {"PointerClick", EventTrigger::Kind::PointerClick},
     {"Select", EventTrigger::Kind::Select},
     {"Deselect", EventTrigger::Kind::Deselect},
     {"Submit", EventTrigger::Kind::Submit},
     {"Cancel", EventTrigger::Kind::Cancel}}};

}  // namespace Engine
