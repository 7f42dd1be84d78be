#include <algorithm>

#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/physics/detail/ColliderWorld.h"
#include "engine/scene/ComponentCalls.h"
#include "engine/scene/FrameLoop.h"
#include "engine/scene/SceneObject.h"

// What triggers notice, once in each fixed step.

namespace Engine {
namespace {

using Detail::ColliderProxy;
using Detail::ColliderWorld;

/// A trigger and something else that touch. Ids and not colliders tell whether it is the same meeting as
/// before: they change when a collider or its rigidbody has been away in between.
struct Meeting {
    unsigned firstId;
    unsigned secondId;
    Ref<Collider> first;
    Ref<Collider> second;

    auto operator<=>(const Meeting& other) const {
        return std::pair(firstId, secondId) <=> std::pair(other.firstId, other.secondId);
    }
    bool operator==(const Meeting& other) const { return *this <=> other == 0; }
};

// In order. Kept from step to step, so that nothing is allocated.
std::vector<Meeting> meetings;
std::vector<Meeting> meetingsBefore;
std::vector<Meeting> begun;
std::vector<Meeting> ended;

bool CanMeet(const ColliderProxy& a, const ColliderProxy& b) {
    if (&a == &b || !(a.isTrigger || b.isTrigger)) return false;
    if (a.bodyId != 0 && a.bodyId == b.bodyId) return false;
    return Physics::DoLayersTouch(a.object.Layer(), b.object.Layer()) && !a.collider.Ignores(b.collider);
}

void FindMeetings() {
    meetings.clear();
    for (ColliderProxy* mover : ColliderWorld::Movers()) {
        if (!mover->leaf) continue;
        for (ColliderProxy* other : ColliderWorld::FindIn(mover->shape.GetBounds())) {
            // Two movers find each other twice.
            if (!CanMeet(*mover, *other) || (other->isMover && other->id < mover->id)) continue;
            if (!Touch(mover->shape, other->shape)) continue;
            auto [first, second] = std::ranges::minmax(mover, other, {}, &ColliderProxy::id);
            meetings.push_back({first->id, second->id, &first->collider, &second->collider});
        }
    }
    std::ranges::sort(meetings);
}

/// Both sides are still what they were when they met.
bool IsValid(const Meeting& meeting) {
    ColliderWorld::Update();
    const ColliderProxy* first = ColliderProxy::TryGet(meeting.first);
    const ColliderProxy* second = ColliderProxy::TryGet(meeting.second);
    return first && second && first->id == meeting.firstId && second->id == meeting.secondId;
}

void Tell(const Ref<Collider>& listener, const Ref<Collider>& other, ComponentCalls::Touch touch) {
    Ref<SceneObject> object = listener->GetSceneObject();
    Ref<SceneObject> bodyObject = ColliderProxy::TryGet(listener)->bodyObject;
    ComponentCalls::TellTouch(*object, touch, other);
    if (bodyObject && bodyObject != object) ComponentCalls::TellTouch(*bodyObject, touch, other);
}

void TellBoth(const std::vector<Meeting>& all, ComponentCalls::Touch touch) {
    for (const Meeting& each : all) {
        if (IsValid(each)) Tell(each.first, each.second, touch);
        if (IsValid(each)) Tell(each.second, each.first, touch);
    }
}

void Step() {
    std::swap(meetings, meetingsBefore);
    FindMeetings();
    begun.clear();
    ended.clear();
    std::ranges::set_difference(meetings, meetingsBefore, std::back_inserter(begun));
    std::ranges::set_difference(meetingsBefore, meetings, std::back_inserter(ended));
    TellBoth(ended, ComponentCalls::TriggerExit);
    TellBoth(begun, ComponentCalls::TriggerEnter);
}

const FrameStep triggers(FrameMoment::FixedStep, 0, Step);

}  // namespace

void Physics::UpdateTriggers() { Step(); }

}  // namespace Engine
