#pragma once

#include <exception>
#include <string>
#include <string_view>

#include "engine/base/Function.h"

namespace Engine {

/// The engine's log. Any thread may write; each entry is one line. Without a Listener, errors go to the
/// standard error stream, and information, which means nothing to players, is dropped.
class Log {
public:
    enum class Level { Information, Error, Exception };
    struct Entry {
        Level level;
        std::string text;
    };

    static void Information(std::string_view text);
    static void Error(std::string_view text);
    /// "context: what it says". A cancellation is no error and is not logged.
    static void Exception(const std::exception_ptr& error, std::string_view context);
    /// The same for something that belongs to an owner: "LevelCrossing of 'Depot', in a task: what it says".
    /// Without an owner's name "A task: what it says".
    static void Exception(const std::exception_ptr& error, std::string_view owner, std::string_view what);
    /// Runs what must not keep others from their turn: whatever it throws is logged as an exception.
    template <class Action>
    static void Guard(std::string_view context, Action action) {
        try {
            action();
        } catch (...) {
            Exception(std::current_exception(), context);
        }
    }

    /// Receives every entry while it lives. Of several listeners only the newest one does.
    class Listener {
    public:
        explicit Listener(Function<void(const Entry&)> handler);
        Listener(const Listener&) = delete;
        ~Listener();

    private:
        friend class Log;
        Function<void(const Entry&)> handler;
        Listener* before;
    };

private:
    static void Write(Level level, std::string text);
};

/// The text of an error, whatever was thrown.
std::string Describe(const std::exception_ptr& error);

}  // namespace Engine
