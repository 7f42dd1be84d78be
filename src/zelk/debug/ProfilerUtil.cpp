/*
 * Times consecutive sections with one rented stopwatch, which is read and started afresh at each
 * border. Separate must log before it changes the name, because the time belongs to the section
 * that ends.
 */
#include "zelk/debug/ProfilerUtil.h"

#include "engine/base/Log.h"
#include "engine/base/Text.h"

namespace Zelk::ProfilerUtil {

LogScope::LogScope(std::string_view text, SourceCodeInfo info)
    : watch(StopwatchPool::Rent()), info(std::move(info)), text(text) {
    watch->Value().Start();
}

void LogScope::Separate(std::string_view nextText) {
    LogSection();
    text = nextText;
}

void LogScope::Separate(int sourceLineNumber) {
    Separate(std::to_string(sourceLineNumber));
    info.sourceLineNumber = sourceLineNumber;
}

void LogScope::Dispose() {
    // The last section is logged while the stopwatch is still held. Without it LogSection does
    // nothing, so the destructor can call this again.
    LogSection();
    watch.reset();
}

void LogScope::LogSection() {
    // A scope that was moved away has an empty handle.
    if (!watch || !*watch) return;
    Stopwatch& stopwatch = **watch;
    auto milliseconds = std::int64_t(stopwatch.Elapsed() * 1000);
    Log::Information(text.empty() ? Format("Time: {0}ms {1}", milliseconds, info.ToLogString())
                                  : Format("Time({0}): {1}ms {2}", text, milliseconds, info.ToLogString()));
    // Started again after the log is written, so that writing it does not count towards the next
    // section.
    stopwatch = {};
    stopwatch.Start();
}

}  // namespace Zelk::ProfilerUtil
