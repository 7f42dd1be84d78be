#pragma once

#include <typeinfo>

#include "engine/base/Function.h"
#include "zelk/save_data/Fwd.h"
#include "zelk/scene_objects/Fwd.h"

namespace Zelk {

/// What every state machine can be asked. The machine itself, the component that hosts it and each of its
/// states all have these functions.
///
/// Changes are requests. They are carried out at the end of the machine's next update, in order, and never
/// inside the handler that makes them, unless SetFrameTimingChangeState(false) asks for that. After the end
/// of the host, and with it of the machine, they are forgotten.
class IStateMachine {
public:
    virtual ~IStateMachine() = default;

    /// The state below is paused.
    template <class T>
    void PushState() {
        if (!HasEnded()) PushState(GetState<T>());
    }
    void PushState(State& state);
    /// The state below is resumed.
    void PopState();
    /// The new state takes the place of the top one.
    template <class T>
    void ReplaceState() {
        if (!HasEnded()) ReplaceState(GetState<T>());
    }
    void ReplaceState(State& state);
    /// Enters a state beside the stack, or leaves it. Such states are not updated.
    template <class T>
    void EnableState(bool enable = true) {
        if (!HasEnded()) EnableState(enable, GetState<T>());
    }
    void EnableState(bool enable, State& state);

    /// The top of the stack. Null when it is empty.
    State* CurrentState() const;
    /// The state that the last change left or paused.
    State* PrevState() const;
    /// While a state is left: the one that comes next.
    State* NextState() const;
    int StackedStateCount() const;
    // True for exactly this class, not for one derived from it.
    template <class T>
    bool CurrentStateIs() const {
        return Is(CurrentState(), typeid(T));
    }
    template <class T>
    bool PrevStateIs() const {
        return Is(PrevState(), typeid(T));
    }
    template <class T>
    bool NextStateIs() const {
        return Is(NextState(), typeid(T));
    }

    /// The registered state of the class. Fails when there is no such state.
    template <class T>
    T& GetState() const {
        return dynamic_cast<T&>(GetState(typeid(T)));
    }
    /// Null when there is no such state.
    template <class T>
    T* TryGetState() const {
        return dynamic_cast<T*>(TryGetState(typeid(T)));
    }

    /// What the states hand to each other.
    IParameterDictionary& Params() const;

protected:
    virtual StateMachine& GetStateMachine() const = 0;

private:
    bool HasEnded() const;
    static bool Is(const State* state, const std::type_info& type);
    State& GetState(const std::type_info& type) const;
    State* TryGetState(const std::type_info& type) const;
};

}  // namespace Zelk
