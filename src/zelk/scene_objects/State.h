#pragma once

#include <memory>
#include <vector>

#include "engine/base/Task.h"
#include "engine/base/Type.h"
#include "zelk/core/tokens/ControlToken.h"
#include "zelk/scene_objects/IStateMachine.h"

namespace Zelk {

/// One mode of a screen or a scene: editing the layout, watching a train, taking a picture. A StateMachine
/// enters and leaves it, and tells it so by streams. What a state does is arranged once, in OnInitialize:
///
///     void Photo::OnInitialize() {
///         BindActive(Parent()->finder);
///         RegisterPopTransition(Parent()->back->OnClick());
///         Wrap(Parent()->flash->OnClick()).Subscribe(this, [this] { SwitchFlash(); });
///         OnEnterAsync([this] { return TakePictures(); });
///     }
///     Task<> Photo::TakePictures() {  // Cancelled when the state is left.
///         co_await Parent()->RaiseCamera();
///         while (true) {
///             co_await First(Wrap(Parent()->shutter->OnClick()));
///             co_await Parent()->Shoot();
///         }
///     }
///
/// An entry fires OnEnable, then OnEnter; a leave OnDisable, then OnLeave; a pause OnDisable, then OnPause; a
/// return OnEnable, then OnResume.
///
/// Transitions and the streams of Wrap belong to the phase in which they are made: inside an OnEnter handler,
/// until the next leave; inside an OnEnable handler, until the next disable; anywhere else, as long as the
/// state. The last holds for OnInitialize, and also for a task that has waited: there a RegisterPopTransition
/// would be added at each entry, and the third entry would pop three states. Such a task waits instead, or
/// names the end itself:
///
///     co_await First(Wrap(Parent()->back->OnClick()));
///     PopState();
///
///     Wrap(Parent()->back->OnClick(), OnLeave()).Subscribe(this, [this] { PopState(); });
///
/// Belongs to its machine, which destroys it. Main thread only.
class State : public IStateMachine, public Named, public std::enable_shared_from_this<State> {
public:
    static const Type<State> type;

    State();
    State(const State&) = delete;

    /// On top of the stack, or entered beside it.
    virtual bool Enabled() const { return active.Get(); }
    /// The same to be watched and bound to.
    ReadOnlyValue<bool> Active() const { return active; }
    /// Seconds since the last entry.
    double ScaledTime() const;
    double UnscaledTime() const;

    Observable<> OnEnable() const { return GetSubject(SubjectKind::OnEnable); }
    Observable<> OnDisable() const { return GetSubject(SubjectKind::OnDisable); }
    /// It is about to replace the top state.
    Observable<> OnPreEnter() const { return GetSubject(SubjectKind::OnPreEnter); }
    Observable<> OnEnter() const { return GetSubject(SubjectKind::OnEnter); }
    Observable<> OnLeave() const { return GetSubject(SubjectKind::OnLeave); }
    Observable<> OnPause() const { return GetSubject(SubjectKind::OnPause); }
    Observable<> OnResume() const { return GetSubject(SubjectKind::OnResume); }
    Observable<> OnEnterResume() const { return Merge(OnEnter(), OnResume()); }
    Observable<> OnLeavePause() const { return Merge(OnLeave(), OnPause()); }
    /// Fires in each update of the machine while the state is on top.
    Observable<> OnUpdate() const { return GetSubject(SubjectKind::OnUpdate); }
    Observable<> OnFinalize() const { return GetSubject(SubjectKind::OnFinalize); }
    /// Ends after all of these.
    Lifetime& GetLifetime() { return lifetime; }
    /// "Photo of LayoutMode of 'Layout'".
    std::string NameInLog() const override;

    // Changes of the machine that a stream asks for while the state is active, as long as this phase lasts:
    // see above for tasks.
    template <class After, class T>
    void RegisterPushTransition(const Observable<T>& signal) {
        AddTransition(signal.Events(), [this] { PushState<After>(); }, PhaseEnd());
    }
    template <class After, class T>
    void RegisterReplaceTransition(const Observable<T>& signal) {
        AddTransition(signal.Events(), [this] { ReplaceState<After>(); }, PhaseEnd());
    }
    template <class T>
    void RegisterPopTransition(const Observable<T>& signal) {
        AddTransition(signal.Events(), [this] { PopState(); }, PhaseEnd());
    }
    /// Calls the function when the stream fires while the state is active, for all its life.
    void AddTransition(Observable<> signal, Function<void()> action) {
        AddTransition(std::move(signal), std::move(action), SubjectKind::OnFinalize);
    }

    /// The values that come while the state is active, until the phase ends or the stream `end` fires. A test
    /// of your own decides in place of the state's being active.
    template <class T>
    Observable<T> Wrap(const Observable<T>& stream) const {
        return Wrap(stream, GetSubject(PhaseEnd()));
    }
    template <class T>
    Observable<T> Wrap(const Observable<T>& stream, const Observable<>& end) const {
        return Wrap(stream, [this](const auto&...) { return Enabled(); }, end);
    }
    template <class T, class Test>
        requires(!std::convertible_to<Test, Observable<>>)
    Observable<T> Wrap(const Observable<T>& stream, Test test) const {
        return Wrap(stream, std::move(test), GetSubject(PhaseEnd()));
    }
    template <class T, class Test>
    Observable<T> Wrap(const Observable<T>& stream, Test test, const Observable<>& end) const;
    /// All values since the state was first enabled. Each later enabling repeats the latest one.
    template <class T>
    Observable<T> BehaviorWrap(const Observable<T>& stream) const {
        return BehaviorWrap(stream, GetSubject(PhaseEnd()));
    }
    template <class T>
    Observable<T> BehaviorWrap(const Observable<T>& stream, const Observable<>& end) const;

    /// Starts a task that is cancelled when `until` fires, or with the state. Its errors are logged.
    void StartAsync(const Observable<>& until, Function<Task<>()> step);
    /// At each enabling, until the next disabling.
    void OnEnableAsync(Function<Task<>()> step);
    /// At each entry, until the next leave.
    void OnEnterAsync(Function<Task<>()> step);

    /// Shows the object while the state is active, or hides it. Of several requests for the same object the
    /// first decides; disposing the token withdraws its request.
    std::shared_ptr<ControlToken<bool>> BindActive(const Ref<SceneObject>& object, bool visible = true);

    /// The word by which saved data names the state.
    const std::string& SerializeKeyword() const { return serializeKeyword; }
    void SetSerializeKeyword(std::string_view keyword) { serializeKeyword = keyword; }

protected:
    // For concrete states. The first two run once, before the first entry.
    virtual void OnInitialize() {}
    virtual Task<> OnInitializeAsync() { co_return; }
    /// What the state has to keep; empty data when there is nothing.
    virtual SaveRawData OnSerialize();
    virtual void OnDeserialize(const SaveRawData& /*data*/) {}

    StateMachine& GetStateMachine() const override;
    /// The component that hosts the machine.
    const Ref<Object>& OuterObject() const { return outerObject; }

    // Saved.
    std::string serializeKeyword;
    std::vector<Ref<SceneObject>> actives;  // Shown while the state is active.

private:
    friend class IStateMachine;
    friend class StateMachine;
    /// What the machine does with a state, and what its streams tell.
    enum class SubjectKind : unsigned char {
        OnInitialize,
        OnFinalize,
        OnEnable,
        OnDisable,
        OnPreEnter,
        OnEnter,
        OnLeave,
        OnPause,
        OnResume,
        OnUpdate,
        Max
    };
    struct Transition;

    /// Also for classes that are not described.
    static std::string ShortName(const std::type_info& type);
    Task<> InitializeAsync(Ref<Object> parent, std::shared_ptr<StateMachine> machine, bool async);
    void PreEnter() { Fire(SubjectKind::OnPreEnter); }
    void Enter();
    void Leave();
    void Pause() { Change(&State::TurnOff, SubjectKind::OnPause); }
    void Resume() { Change(&State::TurnOn, SubjectKind::OnResume); }
    void Update();
    void Finish();

    /// Takes both steps, even when handlers of the first one throw.
    void Change(void (State::*activity)(), SubjectKind event);
    void TurnOn();
    void TurnOff();
    /// For states that are switched by something else than their machine.
    virtual void Switch(bool /*on*/) {}
    void Fire(SubjectKind kind);
    Observable<> GetSubject(SubjectKind kind) const { return subjects[int(kind)]; }
    SubjectKind PhaseEnd() const;
    void AddTransition(Observable<> signal, Function<void()> action, SubjectKind end);
    void Listen(const std::shared_ptr<Transition>& transition);
    Observable<> MachineEnd() const;
    virtual Function<bool()> WrapFunc() const;

    // This run only.
    Ref<Object> outerObject;
    std::weak_ptr<StateMachine> stateMachine;
    bool isInitialized = false;
    bool isEntered = false;                         // And not left; a paused state still is.
    SubjectKind phase = SubjectKind::OnInitialize;  // The event fired last.
    double scaledStartTime = 0;
    double unscaledStartTime = 0;
    ObservableValue<bool> active;
    Subject<> subjects[int(SubjectKind::Max)];
    std::vector<std::shared_ptr<Transition>> transitions;
    Lifetime lifetime;
};

template <class T, class Test>
Observable<T> State::Wrap(const Observable<T>& stream, Test test, const Observable<>& end) const {
    Observable<T> wrapped = stream.Until(MachineEnd()).Until(end).Where(std::move(test));
    if (Function<bool()> mayPass = WrapFunc())
        return wrapped.Where([mayPass](const auto&...) { return mayPass(); });
    return wrapped;
}

template <class T>
Observable<T> State::BehaviorWrap(const Observable<T>& stream, const Observable<>& end) const {
    if constexpr (std::is_void_v<T>) {
        return BehaviorWrap(stream.Map([] { return true; }), end).Events();
    } else {
        auto latest = [](const T& value, bool) { return value; };
        return CombineLatest(stream, OnEnable().Map([] { return true; }), latest)
            .Until(MachineEnd())
            .Until(end);
    }
}

}  // namespace Zelk
