#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "zelk/core/Fwd.h"

namespace Zelk {

/// A place in the source code, to be told by those who want to know who has called them:
///
///     void Couple(Car& car, SourceCodeInfo caller = SourceCodeInfo::Get());
struct SourceCodeInfo {
    /// From a call stack with all that it belongs to, like "Zelk::RailPoint::Add".
    std::string memberName;
    /// From the folder of the sources on, like "src/zelk/debug/LogUtil.h".
    std::string sourceFilePath;
    int sourceLineNumber = 0;

    /// Of the call itself.
    static SourceCodeInfo Get(std::string_view memberName = __builtin_FUNCTION(),
                              std::string_view sourceFilePath = __builtin_FILE(),
                              int sourceLineNumber = __builtin_LINE());
    /// Who has called the caller, who has called that one, and so on. Takes a moment the first time.
    static std::vector<SourceCodeInfo> CallStack(int skip = 0, int limit = 16);

    /// "Add src/game/railway/RailPoint.cpp(31)".
    std::string ToLogString() const;
    /// "RailPoint" for a method of it, from a call stack. Empty when it belongs to nothing.
    std::string DeclaringTypeName() const;

    bool operator==(const SourceCodeInfo&) const = default;
};

namespace LogUtil {

/// Leaves a trace in the log: the program was here.
void P(const SourceCodeInfo& place = SourceCodeInfo::Get());

}  // namespace LogUtil

}  // namespace Zelk

template <>
struct std::hash<Zelk::SourceCodeInfo> {
    std::size_t operator()(const Zelk::SourceCodeInfo& place) const noexcept;
};
