/*
 * Carries a tween and all its parts from one time to another, forwards or back. Advance and
 * Complete start at the root; MoveTo asks NextEvent how far it may go, moves the time and lets
 * Arrive show the value and call the handlers. For a sequence, Show leads through MoveItems and
 * VisitItem to MoveTo of the parts, so the same steps repeat down the tree. Settle and SettleItems
 * jump instead, without handlers. A handler may kill the node it is called for, so isAlive is
 * asked again before the walk goes on.
 */
#include "engine/base/detail/TweenNode.h"

namespace Engine::Detail {
namespace {

void SetValue(TweenNode& node, float t) {
    std::visit(
        [&](auto& motion) {
            if constexpr (!std::is_same_v<decltype(motion), std::monostate&>) {
                // The start is read when the first value is shown, not when the tween is made, so
                // a part begins from what earlier parts have left. Later rounds keep that start.
                if (!node.knowsStart) motion.Begin(node.isRelative);
                node.knowsStart = true;
                motion.MoveTo(t);
            }
        },
        node.motion);
}

/// Whatever cannot be moved any more is killed: otherwise it would fail in every frame.
void KillFailed(TweenNode& node) {
    LogTweenError(node, "tween, which is now killed");
    KillTween(node);
}

}  // namespace

void TweenWalk::Advance(Ticks step) {
    MoveTo(root, std::min(root.Total(), root.time + step), false);
    if (root.isAlive && root.isOver) Finish();
}

void TweenWalk::Complete() {
    // At a border between rounds this enters the next one, so that the round completed below is
    // the coming one.
    if (root.time > root.delay) TurnRound(root, false);
    MoveTo(root, root.delay + (root.round + 1) * root.RoundLength(), false);
    if (!root.isAlive) return;
    if (!root.isOver) {
        // The rounds that are left out may end on the other side.
        bool endsElsewhere = root.loop == TweenLoop::YoYo && (root.rounds - 1 - root.round) % 2;
        if (endsElsewhere && root.rounds != Tween::endless) Settle(root, true);
        root.isOver = true;
        CallTweenHandlers(root, TweenMoment::Complete);
        if (!root.isAlive) return;
    }
    Finish();
}

void TweenWalk::Finish() {
    if (root.staysAlive)
        WakeAwaiting(root);
    else
        KillTween(root);
}

/// How long it takes until something happens on the way.
Ticks TweenWalk::NextEvent(const TweenNode& node, bool back) {
    if (back && node.time <= node.delay) return node.time > 0 ? node.time : never;
    if (!back && node.time < node.delay) return node.delay - node.time;
    if (!back && node.time == node.Total()) return never;
    // With a delay of 100, rounds of 1000 and a time of 1400 in round 1, this is 300: the round's
    // border is 700 ahead and 300 behind.
    Ticks inRound = node.time - node.delay - node.round * node.RoundLength();
    Ticks next = back ? inRound : node.RoundLength() - inRound;
    if (next == 0) return 1;  // Another round comes, and only then can its events be seen.
    // Only without an ease does the sequence's time run level with that of its items, so that
    // their events can be foretold here. In a backward round the items move against the node's own
    // direction.
    if (node.isSequence && node.IsEven())
        next = std::min(next, NextItemEvent(node, back != node.RunsBackward()));
    return next;
}

Ticks TweenWalk::NextItemEvent(const TweenNode& node, bool back) {
    Ticks next = never;
    for (const TweenItem& item : node.items) {
        if (item.stage == (back ? Stage::After : Stage::Before)) {
            // Items are sorted by start, so going forwards the first one not yet reached is the
            // nearest. Their ends have no such order, so going back looks at all.
            next = std::min(next, back ? node.place - item.end : item.start - node.place);
            if (!back) break;
        } else if (item.stage == Stage::Inside && item.part->isAlive) {
            next = std::min(next, NextEvent(*item.part, back));
        }
    }
    return next;
}

void TweenWalk::MoveTo(TweenNode& node, Ticks to, bool back) {
    do {
        // Runs at least once, even with no way to go, so that a part entered at its very start
        // still arrives there. A node that stays at a border stays in its old round.
        if (node.time != to) TurnRound(node, back);
        Ticks step = std::min(NextEvent(node, back), std::abs(to - node.time));
        node.time += back ? -step : step;
        Arrive(node, back);
    } while (node.isAlive && node.time != to);
}

/// At the border between two rounds: goes over into the one that comes.
void TweenWalk::TurnRound(TweenNode& node, bool back) {
    Ticks inRounds = node.time - node.delay;
    if (inRounds < 0 || (back && inRounds == 0)) return;
    // A border belongs to the round being entered: with rounds of 1000, 2000 means round 2 going
    // forwards and round 1 going back.
    int round = int((back ? inRounds - 1 : inRounds) / node.RoundLength());
    if (std::exchange(node.round, round) == round) return;
    if (node.loop == TweenLoop::Restart) {
        SettleItems(node, back);
        return;
    }
    // A callback at the turning point has been called on the way there.
    for (TweenItem& item : node.items)
        if (item.callback && item.start == node.place)
            item.stage = node.place == 0 ? Stage::After : Stage::Before;
}

/// Shows what the new time means, and tells.
void TweenWalk::Arrive(TweenNode& node, bool back) {
    if (node.time < node.delay) return;
    if (!std::exchange(node.hasBegun, true)) {
        CallTweenHandlers(node, TweenMoment::Start);
        if (!node.isAlive) return;
    }
    Ticks length = node.RoundLength();
    Ticks inRound = node.time - node.delay - node.round * length;
    // A backward round is mirrored: 300 into a round of 1000 shows the place 700.
    Show(node, node.RunsBackward() ? length - inRound : inRound, back != node.RunsBackward());
    if (!node.isAlive) return;
    CallTweenHandlers(node, TweenMoment::Update);
    if (!node.isAlive) return;
    if (back) {
        node.isOver = false;
        // Back at the end of the delay the tween counts as not begun, so Start is told again on
        // the next way forwards.
        node.hasBegun = node.time > node.delay;
        return;
    }
    if (inRound < length) return;
    CallTweenHandlers(node, TweenMoment::Step);
    if (!node.isAlive || node.time < node.Total()) return;
    node.isOver = true;
    CallTweenHandlers(node, TweenMoment::Complete);
    // Only for parts; a root is dealt with in Finish.
    if (node.isAlive && node.sequence) WakeAwaiting(node);
}

void TweenWalk::Show(TweenNode& node, Ticks inRound, bool back) {
    try {
        // Divided as double, since a float holds whole ticks exactly only up to 16,777,216, less
        // than 17 seconds.
        float t = float(double(inRound) / double(node.RoundLength()));
        if (!node.isSequence) {
            SetValue(node, node.Bend(t));
        } else if (node.IsEven()) {
            // A round can be longer than the items, because RoundLength has a lower limit.
            MoveItems(node, std::min(inRound, node.duration), back);
        } else {
            // An ease may overshoot or turn back within a round. The place is kept within the
            // items, and the direction is taken from the place and not from the time.
            Ticks place = Ticks(std::clamp(node.Bend(t), 0.f, 1.f) * double(node.duration));
            MoveItems(node, place, place < node.place);
        }
    } catch (...) {
        KillFailed(node);
    }
}

void TweenWalk::MoveItems(TweenNode& node, Ticks to, bool back) {
    do {
        Ticks step = std::min(NextItemEvent(node, back), std::abs(to - node.place));
        node.place += back ? -step : step;
        std::size_t count = node.items.size();
        // Going back visits the items in reverse, so they are undone last to first.
        for (std::size_t i = 0; i < count && node.isAlive; i++)
            VisitItem(node, node.items[back ? count - 1 - i : i], back);
    } while (node.isAlive && node.place != to);
}

void TweenWalk::VisitItem(TweenNode& node, TweenItem& item, bool back) {
    Stage entrance = back ? Stage::After : Stage::Before;
    Stage exit = back ? Stage::Before : Stage::After;
    if (item.stage == exit) return;
    bool isNew = item.stage == entrance;
    if (isNew && (back ? node.place > item.end : node.place < item.start)) return;
    bool isLeft = back ? node.place <= item.start : node.place >= item.end;
    // Set before anything is called, so that a callback is not met again at the same place. An
    // item from 200 to 500 is Inside at 200 and After at 500; one without length goes straight to
    // its exit.
    item.stage = isLeft ? exit : Stage::Inside;
    if (item.callback) {
        CallTweenHandler(node, item.callback);
    } else if (item.part->isAlive) {
        Ticks inPart = std::clamp<Ticks>(node.place - item.start, 0, item.end - item.start);
        // A new part is moved even if its time is already right, so that it tells its Start. One
        // already entered whose time stays the same is left alone, or it would tell Update again.
        if (isNew || inPart != item.part->time) MoveTo(*item.part, inPart, back);
    }
}

/// Puts a node at its beginning or its end without calling its handlers.
void TweenWalk::Settle(TweenNode& node, bool atEnd) {
    node.time = atEnd ? node.Total() : 0;
    node.round = atEnd ? node.rounds - 1 : 0;
    node.hasBegun = node.isOver = atEnd;
    // Depends on the round set above: a yo-yo of 2 rounds finishes in round 1, which runs
    // backward, so its end shows the start value.
    bool showsEnd = atEnd != node.RunsBackward();
    if (node.isSequence) {
        SettleItems(node, showsEnd);
    } else if (node.knowsStart) {
        try {
            SetValue(node, node.Bend(showsEnd ? 1 : 0));
        } catch (...) {
            KillFailed(node);
        }
    }
}

void TweenWalk::SettleItems(TweenNode& node, bool atEnd) {
    node.place = atEnd ? node.duration : 0;
    std::size_t count = node.items.size();
    for (std::size_t i = 0; i < count; i++) {
        // Several parts may move the same value, and the last to write wins: the latest part at
        // the end, the earliest at the beginning.
        TweenItem& item = node.items[atEnd ? i : count - 1 - i];
        item.stage = atEnd ? Stage::After : Stage::Before;
        if (item.part && item.part->isAlive) Settle(*item.part, atEnd);
    }
}

}  // namespace Engine::Detail
