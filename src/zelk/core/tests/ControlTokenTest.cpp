#include <random>
#include "zelk/core/tokens/ControlTokenTable.h"

#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "zelk/core/changes/DualReadOnlyReactiveProperty.h"
#include "zelk/core/tests/FrameFixture.h"

namespace Zelk {
namespace {

using testing::ElementsAre;

/// Writes down what a stream says.
template <class T>
auto WriteTo(std::vector<std::string>& heard, const std::string& name) {
    return [&heard, name](const T& value) { heard.push_back(name + testing::PrintToString(value)); };
}

TEST(ControlToken, IsOnWhileItsSwitchAndAllConditionsAreOn) {
    ObservableValue<bool> open;
    ControlTokenTable<> doors;
    auto lift = doors.Register(true);
    auto token = std::make_shared<ControlToken<>>()->BindTo(open)->BindTo(lift)->SetEnabled();
    EXPECT_FALSE(token->Enabled());
    open.Set(true);
    EXPECT_TRUE(token->Enabled());
    lift->SetEnabled(false);
    EXPECT_FALSE(token->Enabled());
    lift->SetEnabled(true);
    EXPECT_TRUE(token->Enabled());

    std::string heard;
    token->AddDispose([&] { heard += "first "; })->AddDispose([&] { heard += "second "; });
    lift->Dispose();
    EXPECT_FALSE(token->Enabled());
    EXPECT_EQ(heard, "first second ");
    token->SetEnabled()->AddDispose([&] { heard += "late"; });
    EXPECT_FALSE(token->Enabled());
    EXPECT_EQ(heard, "first second late");
}

TEST(ControlToken, TheNullTokenTakesEverything) {
    bool isReleased = false;
    auto token = NullControlToken()->SetEnabled()->SetLifetime(1)->AddDispose([&] { isReleased = true; });
    EXPECT_FALSE(token->Enabled());
    EXPECT_TRUE(isReleased);
}

TEST(ControlToken, IsChainedWithoutItsParameter) {
    ControlTokenTable<int> table;
    ObservableValue<bool> isOpen(true);
    std::shared_ptr<IControlToken> request = table.Register(5), field;
    request->SetEnabled()->BindTo(isOpen)->AssignTo(field)->AddDispose([&] { isOpen.Set(false); });
    EXPECT_TRUE(table.Enabled());
    field->Dispose();
    EXPECT_FALSE(isOpen.Get());
}

TEST(ControlToken, TakesThePlaceOfTheOneInAField) {
    ControlTokenTable<int> table;
    std::shared_ptr<IControlToken> field;
    table.Register(1, true)->AssignTo(field);
    auto next = table.Register(2);
    bool wasWithdrawnFirst = false;
    Subscription subscription = table.OnRemove().Subscribe([&](const auto&) { wasWithdrawnFirst = !field; });
    next->AssignTo(field);
    EXPECT_TRUE(wasWithdrawnFirst);
    next->SetEnabled()->AssignTo(field);
    EXPECT_EQ(field, next);
    EXPECT_TRUE(field->Enabled());
    EXPECT_EQ(field->Cast<int>()->Params(), 2);
    EXPECT_THROW(field->Cast<float>(), InvalidCastError);
}

TEST(ControlTokenTable, CountsItsTokensAndEndsWithThem) {
    ControlTokenTable<> any;
    ControlTokenTable<> all(ControlTokenTable<>::Mode::All);
    EXPECT_FALSE(any.Enabled());
    EXPECT_FALSE(all.Enabled());
    std::vector<std::shared_ptr<IReadOnlyControlToken<>>> removed;
    Subscription subscription =
        any.OnRemove().Subscribe([&](const auto& token) { removed.push_back(token); });

    auto both = std::make_shared<ControlToken<>>()->SetEnabled();
    auto first = any.Register();
    any.Register(both);
    all.Register(both);
    auto second = all.Register();
    EXPECT_TRUE(any.Enabled());
    EXPECT_EQ(any.EnabledCount(), 1);
    EXPECT_FALSE(all.Enabled());
    second->SetEnabled();
    EXPECT_TRUE(all.Enabled());

    both->Dispose();
    EXPECT_THAT(removed, ElementsAre(both));
    EXPECT_FALSE(any.Enabled());
    EXPECT_TRUE(all.Enabled());
    second->Dispose();
    EXPECT_TRUE(all.Enabled());

    first->SetEnabled();
    any.Dispose();
    EXPECT_FALSE(first->Enabled());
    EXPECT_FALSE(any.Enabled());
    EXPECT_EQ(any.EnabledCount(), 0);
    EXPECT_FALSE(any.Register(true)->Enabled());
}

TEST(ControlTokenTable, PublishesTheParameterOfHighestPriority) {
    ControlTokenTable<double> table([](double value) { return value; });
    std::vector<double> heard;
    Subscription subscription = table.OnParams().Subscribe([&](double value) { heard.push_back(value); });
    auto low = table.Register(1, true);
    auto high = table.Register(3, true);
    auto alsoHigh = table.Register(3, true);
    EXPECT_THAT(std::exchange(heard, {}), ElementsAre(0, 1, 3));

    // A parameter is passed on at once, but no other token is chosen.
    high->SetParams(2);
    low->SetParams(9);
    EXPECT_THAT(std::exchange(heard, {}), ElementsAre(2));
    EXPECT_THAT(table.OrderByPriorityDescendingEnabledTokens(), ElementsAre(low, alsoHigh, high));
    alsoHigh->SetEnabled(false);
    EXPECT_THAT(std::exchange(heard, {}), ElementsAre(9));
    alsoHigh->SetParams([](double& value) { value += 7; });
    EXPECT_EQ(alsoHigh->Params(), 10);
    alsoHigh->SetParams([](double value) { return value - 7; });
    EXPECT_EQ(alsoHigh->Params(), 3);

    // The last one stays, and what has no priority is counted only.
    low->Dispose();
    high->Dispose();
    auto odd = table.Register(std::nan(""), true);
    EXPECT_EQ(table.EnabledCount(), 1);
    EXPECT_TRUE(table.Enabled());
    EXPECT_THAT(heard, ElementsAre(2));
    EXPECT_THAT(table.OrderByPriorityDescendingEnabledTokens(), ElementsAre(odd));
}

TEST(ControlTokenTable, StandsInAnotherTableLikeAToken) {
    ControlTokenTable<int> outer([](int value) { return value; });
    auto inner = std::make_shared<ControlTokenTable<int>>();
    outer.Register(inner);
    auto low = outer.Register(1, true), high = inner->Register(5, true);
    EXPECT_EQ(outer.EnabledCount(), 2);
    EXPECT_EQ(outer.Params(), 5);
    high->SetParams(7);
    EXPECT_EQ(outer.Params(), 7);
    high->SetEnabled(false);
    EXPECT_EQ(outer.Params(), 1);
    EXPECT_THAT(outer.GetTokensDebug(), ElementsAre(inner, low));

    auto late = std::make_shared<ControlTokenTable<int>>();
    outer.Register(late);
    std::exchange(inner, nullptr)->Dispose();
    EXPECT_EQ(outer.Count(), 2);
    auto request = late->Register(3, true);
    outer.Dispose();
    EXPECT_FALSE(late->Enabled());
    EXPECT_FALSE(request->Enabled());
}

TEST(ControlTokenTable, WhatHasEndedComesAndGoes) {
    ControlTokenTable<> all(ControlTokenTable<>::Mode::All);
    std::string heard;
    Subscription subscriptions[] = {all.OnAdd().Subscribe([&](const auto&) { heard += "comes "; }),
                                    all.OnRemove().Subscribe([&](const auto&) { heard += "goes "; }),
                                    all.OnAnyTokenChanged().Subscribe([&] { heard += "looks"; })};
    all.Register(NullControlToken());
    EXPECT_EQ(heard, "comes goes looks");
    EXPECT_EQ(all.Count(), 0);
    EXPECT_TRUE(all.Enabled());
}

TEST(DualReadOnlyReactiveProperty, IsOnWhileBothAreAndEndsWithEither) {
    ObservableValue<bool> doors(true), signal;
    DualReadOnlyReactiveProperty both(doors, signal);
    auto token = std::make_shared<ControlToken<>>()->SetEnabled()->BindTo(both);
    EXPECT_FALSE(both.Value());
    signal.Set(true);
    EXPECT_TRUE(both.Value());
    EXPECT_TRUE(token->Enabled());
    doors.Set(false);
    EXPECT_FALSE(token->Enabled());
    doors.Set(true);
    signal.Dispose();
    EXPECT_FALSE(both.Value());
    EXPECT_TRUE(token->OnEnabled().HasEnded());
}

TEST(ControlTokenTable, AmongEqualsTheEarliestWins) {
    ControlTokenTable<std::string> table;
    auto first = table.Register("first", true);
    auto second = table.Register("second", true);
    EXPECT_EQ(table.Params(), "first");
    first->SetEnabled(false);
    EXPECT_EQ(table.Params(), "second");
    first->SetEnabled();
    EXPECT_EQ(table.Params(), "first");
    first->Dispose();
    second->Dispose();
    EXPECT_EQ(table.Params(), "second");
}

TEST(ControlTokenTable, TellsParameterThenStateThenChange) {
    ControlTokenTable<int> table;
    std::vector<std::string> heard;
    Subscription added = table.OnAdd().Subscribe(
        [&](const auto& token) { heard.push_back(token->Enabled() ? "comes on" : "comes off"); });
    Subscription params = table.OnParams().SubscribeToChanges(WriteTo<int>(heard, "parameter "));
    Subscription enabled = table.OnEnabled().SubscribeToChanges(WriteTo<bool>(heard, "enabled "));
    Subscription changed = table.OnAnyTokenChanged().Subscribe([&] { heard.push_back("change"); });
    table.Register(7, true)->SetEnabled(false);
    EXPECT_THAT(heard,
                ElementsAre("comes on", "parameter 7", "enabled true", "change", "enabled false", "change"));

    // Without parameters a request comes first and is enabled then.
    ControlTokenTable<> plain;
    bool wasOn = true;
    Subscription plainAdded = plain.OnAdd().Subscribe([&](const auto& token) { wasOn = token->Enabled(); });
    EXPECT_TRUE(plain.Register(true)->Enabled());
    EXPECT_FALSE(wasOn);
}

TEST(ControlTokenTable, ASubscriberMayDestroyIt) {
    for (int moment = 0; moment < 7; moment++) {
        auto table = std::make_unique<ControlTokenTable<int>>();
        auto token = table->Register(1);
        auto destroy = [&](const auto&...) { table.reset(); };
        Subscription subscription = moment == 0   ? table->OnParams().SubscribeToChanges(destroy)
                                    : moment == 1 ? table->OnEnabled().SubscribeToChanges(destroy)
                                    : moment == 2 ? table->OnAnyTokenChanged().Subscribe(destroy)
                                    : moment == 3 ? table->OnAdd().Subscribe(destroy)
                                                  : table->OnRemove().Subscribe(destroy);
        if (moment == 3) EXPECT_FALSE(table->Register(2, true)->Enabled());
        if (moment == 4) token->Dispose();
        if (moment > 4) token->AddDispose(destroy)->AddDispose([&] { token->SetParams(3); });
        if (moment == 5) token->SetEnabled()->Dispose();
        if (moment == 6) {
            table->Register(2);
            table->Dispose();
        }
        token->SetEnabled();
        EXPECT_EQ(table, nullptr) << moment;
        EXPECT_FALSE(token->Enabled());
    }
}

TEST(ControlTokenTable, NoRequestStandsWhoseMakerHasFailed) {
    ControlTokenTable<int> table;
    Subscription subscription = table.OnEnabled().Subscribe([](bool enabled) {
        if (enabled) throw ArgumentError("no");
    });
    EXPECT_THROW(table.Register(5, true), ArgumentError);
    EXPECT_EQ(table.Count(), 0);
    EXPECT_FALSE(table.Enabled());

    // Who switches an existing one hears of the error, and everything else is as he wished.
    auto token = table.Register(6);
    EXPECT_THROW(token->SetEnabled(), ArgumentError);
    EXPECT_EQ(table.EnabledCount(), 1);
    EXPECT_EQ(table.Params(), 6);
}

/// Subscribers change tokens at random when they are told of a change. Afterwards tokens and table must say
/// what was wished last, and every subscriber must have heard that last.
TEST(ControlTokenTable, TellsTheTruthWhateverItsSubscribersDo) {
    for (unsigned seed = 0; seed < 3000; seed++) {
        std::mt19937 random(seed);
        ControlTokenTable<int> table([](int value) { return value % 7; });
        struct Request {
            std::shared_ptr<ControlToken<int>> token;
            bool isWanted;
        };
        std::vector<Request> requests;
        int actions = 0;
        Function<void()> act;
        auto maybeAct = [&] {
            if (random() % 2) act();
        };
        act = [&] {
            if (++actions > 60) return;
            unsigned action = random() % 8;
            bool isWanted = random() % 2;
            if (requests.empty() || action < 2) {
                auto token = std::make_shared<ControlToken<int>>(random() % 100)->SetEnabled(isWanted);
                requests.push_back({token, isWanted});
                if (action == 0) token->OnEnabled().Subscribe(token, [&](bool) { maybeAct(); });
                table.Register(token);
                return;
            }
            Request& request = requests[random() % requests.size()];
            auto token = request.token;
            request.isWanted = action > 3 && isWanted;
            if (action > 3)
                token->SetEnabled(isWanted);
            else
                token->Dispose();
        };
        struct Ear {
            bool enabled;
            int params;
            Subscription subscriptions[2];
        } ears[2];
        for (Ear& ear : ears) {
            ear.subscriptions[0] = table.OnEnabled().Subscribe([&](bool enabled) {
                ear.enabled = enabled;
                maybeAct();
            });
            ear.subscriptions[1] = table.OnParams().Subscribe([&](int params) {
                ear.params = params;
                maybeAct();
            });
        }
        Subscription others[] = {table.OnAdd().Subscribe([&](const auto&) { maybeAct(); }),
                                 table.OnRemove().Subscribe([&](const auto&) { maybeAct(); }),
                                 table.OnAnyTokenChanged().Subscribe(maybeAct)};

        for (int i = 0; i < 15; i++) {
            act();
            int count = 0;
            const IReadOnlyControlToken<int>* top = nullptr;
            for (const Request& request : requests) {
                bool isThere = !request.token->OnEnabled().HasEnded();
                ASSERT_EQ(request.token->Enabled(), isThere && request.isWanted) << seed;
                ASSERT_EQ(std::ranges::count(table.GetTokens(), request.token), isThere) << seed;
            }
            for (const auto& token : table.GetTokens()) {
                if (!token->Enabled()) continue;
                count++;
                if (!top || token->Params() % 7 > top->Params() % 7) top = token.get();
            }
            ASSERT_EQ(table.EnabledCount(), count) << seed;
            ASSERT_EQ(table.Enabled(), count > 0) << seed;
            if (top) ASSERT_EQ(table.Params(), top->Params()) << seed;
            for (const Ear& ear : ears) {
                ASSERT_EQ(ear.enabled, table.Enabled()) << seed;
                ASSERT_EQ(ear.params, table.Params()) << seed;
            }
        }
    }
}

class TokenBindingTest : public FrameFixture {
protected:
    class Dialog : public Component {
    public:
        static const Type<Dialog> type;
    };
    Ref<SceneObject> object = SceneObject::Create("Dialog");
    Ref<Dialog> dialog = object->AddComponent<Dialog>();
    ControlTokenTable<> table;
};
const Type<TokenBindingTest::Dialog> TokenBindingTest::Dialog::type{"Dialog", Component::type};

TEST_F(TokenBindingTest, FollowsWhatItWasAskedToFollow) {
    auto whileActive = table.Register(true)->BindTo(object);
    auto whileExisting = table.Register(true)->EndWith(dialog);
    auto whileEnabled = table.Register(true)->BindTo(dialog);
    auto state = [&] {
        return std::vector{whileActive->Enabled(), whileEnabled->Enabled(), whileExisting->Enabled()};
    };
    EXPECT_THAT(state(), ElementsAre(true, true, true));
    dialog->SetEnabled(false);
    EXPECT_THAT(state(), ElementsAre(true, false, true));
    object->SetActive(false);
    EXPECT_THAT(state(), ElementsAre(false, false, true));
    object->SetActive(true);
    dialog->SetEnabled(true);
    EXPECT_THAT(state(), ElementsAre(true, true, true));
    DestroyNow(dialog);
    EXPECT_THAT(state(), ElementsAre(true, false, false));
    EXPECT_EQ(table.Count(), 1);
    DestroyNow(object);
    EXPECT_EQ(table.Count(), 0);
    EXPECT_FALSE(table.Register(true)->BindTo(object)->Enabled());
    EXPECT_EQ(table.Count(), 0);
    EXPECT_TRUE(table.Register(true)->BindTo(Ref<SceneObject>())->Enabled());
}

TEST_F(TokenBindingTest, EndsWithAnObjectThatWasNeverActive) {
    object->SetActive(false);
    Ref<SceneObject> child = SceneObject::Create("Child", object->GetTransform());
    table.Register(true)->BindTo(child);
    EXPECT_FALSE(table.Enabled());
    DestroyNow(object);
    EXPECT_EQ(table.Count(), 0);
}

TEST_F(TokenBindingTest, EndsAfterGameTimeAndNoSoonerThanAfterRealTime) {
    Time::SetScale(0);
    table.Register(true)->SetLifetime(0.5f);
    Step(64);
    EXPECT_TRUE(table.Enabled());
    Time::SetScale(1);
    Step(31);
    EXPECT_TRUE(table.Enabled());
    Step();
    EXPECT_FALSE(table.Enabled());

    Time::SetScale(2);
    table.Register(true)->SetLifetime(0.5f);
    Step(31);
    EXPECT_TRUE(table.Enabled());
    Step();
    EXPECT_FALSE(table.Enabled());
}

TEST_F(TokenBindingTest, SwitchesAndEndsLater) {
    Subject<int> closed;
    auto token = table.Register(true)->SetSwitchoverByFrame(1, false)->SetSwitchoverTime(0.25f, true);
    token->SetLifetimeByFrame(20)->BindUntil(closed.Stream());
    EXPECT_TRUE(token->Enabled());
    Step();
    EXPECT_FALSE(token->Enabled());
    Step(16);
    EXPECT_TRUE(token->Enabled());
    Step(3);
    EXPECT_EQ(table.Count(), 0);

    token = table.Register(true)->BindUntil(closed.Stream());
    closed.Push(1);
    EXPECT_FALSE(token->Enabled());
}

}  // namespace
}  // namespace Zelk
