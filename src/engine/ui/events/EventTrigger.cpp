#include "engine/ui/events/EventTrigger.h"

#include <algorithm>

namespace Engine {

const Type<EventTrigger::Entry> EventTrigger::Entry::type{"EventTriggerEntry",
                                                          {{"event", &Entry::event}, {"call", &Entry::call}}};
const Type<EventTrigger> EventTrigger::type{
    "EventTrigger", Component::type, {{"entries", &EventTrigger::entries}}};

bool EventTrigger::HasEntryFor(Kind kind) const {
    return std::ranges::any_of(entries, [kind](const Entry& entry) { return entry.event == kind; });
}

void EventTrigger::Add(Kind kind, Function<void()> handler) {
    entries.push_back({kind, {}, std::move(handler)});
}

void EventTrigger::Run(Kind kind) {
    // Handlers may add others.
    for (const Entry& entry : std::vector(entries)) {
        if (entry.event != kind) continue;
        entry.call.Run();
        if (entry.handler) entry.handler();
    }
}

}  // namespace Engine
