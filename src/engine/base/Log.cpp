#include "engine/base/Log.h"

#include <cstdio>
#include <mutex>

#include "engine/base/Errors.h"

namespace Engine {
namespace {

// Listeners may log themselves.
std::recursive_mutex lock;
Log::Listener* newest = nullptr;

}  // namespace

void Log::Write(Level level, std::string text) {
    std::lock_guard guard(lock);
    if (newest)
        newest->handler(Entry{level, std::move(text)});
    else if (level != Level::Information)
        std::fprintf(stderr, "%s: %s\n", level == Level::Error ? "error" : "exception", text.c_str());
}

void Log::Information(std::string_view text) { Write(Level::Information, std::string(text)); }
void Log::Error(std::string_view text) { Write(Level::Error, std::string(text)); }

void Log::Exception(const std::exception_ptr& error, std::string_view context) {
    try {
        std::rethrow_exception(error);
    } catch (const OperationCancelled&) {
    } catch (...) {
        Write(Level::Exception, std::string(context) + ": " + Describe(error));
    }
}

void Log::Exception(const std::exception_ptr& error, std::string_view owner, std::string_view what) {
    Exception(error, (owner.empty() ? "A " : std::string(owner) + ", in a ") + std::string(what));
}

Log::Listener::Listener(Function<void(const Entry&)> handler) : handler(std::move(handler)) {
    std::lock_guard guard(lock);
    before = std::exchange(newest, this);
}

Log::Listener::~Listener() {
    std::lock_guard guard(lock);
    Listener** place = &newest;
    while (*place != this) place = &(*place)->before;
    *place = before;
}

std::string Describe(const std::exception_ptr& error) {
    try {
        std::rethrow_exception(error);
    } catch (const std::exception& known) {
        return known.what();
    } catch (...) {
        return "something that is no exception";
    }
}

}  // namespace Engine
