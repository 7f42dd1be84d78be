#pragma once

#include "engine/rendering/Profiler.h"
#include "zelk/core/pools/StopwatchPool.h"
#include "zelk/debug/SourceCodeInfo.h"

namespace Zelk::ProfilerUtil {

/// Writes into the log how long each section of a piece of code takes:
///
///     auto log = ProfilerUtil::SampleLog("read");
///     ReadRails();
///     log.Separate("join");
///     JoinRails();
class LogScope {
public:
    /// Measures and logs nothing.
    LogScope() = default;
    LogScope(std::string_view text, SourceCodeInfo info);
    LogScope(LogScope&& other) noexcept = default;
    LogScope& operator=(LogScope&& other) noexcept {
        std::swap(watch, other.watch);
        std::swap(info, other.info);
        std::swap(text, other.text);
        return *this;
    }
    ~LogScope() { Dispose(); }

    /// The section ends here, and the next one begins.
    void Separate(std::string_view nextText);
    /// The same with the number of this line in place of a name.
    void Separate(int sourceLineNumber = __builtin_LINE());
    void Dispose();

private:
    void LogSection();

    std::optional<StopwatchPool::Handle> watch;
    SourceCodeInfo info;
    std::string text;
};

inline LogScope SampleLog(std::string_view label = {}, SourceCodeInfo info = SourceCodeInfo::Get()) {
    return {label, std::move(info)};
}
/// Has the profiler, while it is on, count the time of each section.
class Scope {
public:
    explicit Scope(const char* label) : label(label), section(std::in_place, label) {}

    /// The section ends here, and the next one begins.
    void Separate(const char* nextLabel) { section.emplace(label = nextLabel); }
    /// The same without a name of its own.
    void Separate(int /*sourceLineNumber*/ = __builtin_LINE()) { section.emplace(label); }
    void Dispose() { section.reset(); }

private:
    const char* label;
    std::optional<ProfileScope> section;
};
inline Scope Sample(const char* label = __builtin_FUNCTION()) { return Scope(label); }

}  // namespace Zelk::ProfilerUtil
