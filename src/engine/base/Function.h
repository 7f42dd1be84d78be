#pragma once

#include <atomic>
#include <type_traits>
#include <utility>

namespace Engine {

template <class T>
class Task;

namespace Detail {
[[noreturn]] void ThrowEmptyFunction();
}

/// A callable with one allocation and eight bytes; what headers take instead of std::function, which
/// costs half a second to include. Copies share the callable, and two are equal when they do.
/// May be copied and destroyed on any thread.
template <class Signature>
class Function;

template <class Result, class... Arguments>
class Function<Result(Arguments...)> {
public:
    Function() = default;
    Function(std::nullptr_t) {}

    template <class Callable>
        requires(!std::is_same_v<std::remove_cvref_t<Callable>, Function> &&
                 std::is_invocable_r_v<Result, std::remove_cvref_t<Callable>&, Arguments...>)
    Function(Callable&& callable)
        : block(new Holder<std::decay_t<Callable>>(std::forward<Callable>(callable))) {
        static_assert(!std::is_void_v<Result> ||
                          !std::is_same_v<Task<void>, std::invoke_result_t<Callable&, Arguments...>>,
                      "The task would belong to nothing: start it with StartTaskEndingWith.");
    }

    Function(const Function& other) : block(other.block) {
        if (block) block->references.fetch_add(1, std::memory_order_relaxed);
    }
    Function(Function&& other) noexcept : block(std::exchange(other.block, nullptr)) {}
    Function& operator=(Function other) noexcept {
        std::swap(block, other.block);
        return *this;
    }
    ~Function() {
        if (block && block->references.fetch_sub(1, std::memory_order_acq_rel) == 1) block->destroy(block);
    }

    explicit operator bool() const { return block != nullptr; }
    Result operator()(Arguments... arguments) const {
        if (!block) Detail::ThrowEmptyFunction();
        return block->call(block, std::forward<Arguments>(arguments)...);
    }
    bool operator==(const Function&) const = default;

private:
    struct Block {
        std::atomic<int> references = 1;
        Result (*call)(Block*, Arguments...);
        void (*destroy)(Block*);
    };

    template <class Callable>
    struct Holder : Block {
        template <class From>
        explicit Holder(From&& from) : callable(std::forward<From>(from)) {
            this->call = [](Block* self, Arguments... arguments) -> Result {
                return Result(static_cast<Holder*>(self)->callable(std::forward<Arguments>(arguments)...));
            };
            this->destroy = [](Block* self) { delete static_cast<Holder*>(self); };
        }
        Callable callable;
    };

    Block* block = nullptr;
};

}  // namespace Engine
