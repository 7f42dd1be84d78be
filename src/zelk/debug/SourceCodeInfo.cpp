/*
 * Turns running code into names and places that a log can show. Places come in two ways: Get takes
 * what the compiler fills in at the call, while CallStack lets libbacktrace walk the stack and
 * StackReader makes a name, file and line of each frame. Both send their paths through
 * FromSources, so files are written alike. DeclaringTypeName needs the full names of a call stack,
 * as those from Get have no type in front.
 */
#include "zelk/debug/SourceCodeInfo.h"

#include <filesystem>

#include "engine/base/Demangle.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"

// Of the compiler's libbacktrace, whose header clang does not find.
// NOLINTBEGIN(readability-identifier-naming)
extern "C" {
struct backtrace_state;
using BacktraceError = void (*)(void* data, const char* message, int error);
backtrace_state* backtrace_create_state(const char* program, int threaded, BacktraceError onError,
                                        void* data);
// A frame callback that returns anything but 0 ends the walk.
int backtrace_full(backtrace_state* state, int skip,
                   int (*onFrame)(void* data, std::uintptr_t address, const char* file, int line,
                                  const char* function),
                   BacktraceError onError, void* data);
int backtrace_syminfo(backtrace_state* state, std::uintptr_t address,
                      void (*onSymbol)(void* data, std::uintptr_t address, const char* name,
                                       std::uintptr_t start, std::uintptr_t size),
                      BacktraceError onError, void* data);
}
// NOLINTEND(readability-identifier-naming)

namespace Zelk {
namespace {

/// The compiler is called in the build folder, and has named the file from there.
std::string FromSources(std::string_view path) {
    // Normalizing first gathers the steps upward at the front, where the loop cuts them off:
    // "../src/./a.cpp" becomes "../src/a.cpp", then "src/a.cpp".
    std::string normal = std::filesystem::path(path).lexically_normal();
    while (normal.starts_with("../")) normal.erase(0, 3);
    return normal;
}

/// Without parameters and what else the linker wants to know.
std::string ReadableName(const char* symbol) {
    std::string name = ReplaceAll(Demangle(symbol), "(anonymous namespace)::", "");
    int depth = 0;
    // Goes back from the last ')' to the '(' that belongs to it, so "Car::Add(int (*)(int)) const"
    // gives "Car::Add". Without a ')' i is npos at once, and below 0 it wraps around; both end the
    // loop.
    for (std::size_t i = name.rfind(')'); i < name.size(); i--) {
        depth += name[i] == ')' ? 1 : name[i] == '(' ? -1 : 0;
        if (depth == 0) return name.substr(0, i);
    }
    return name;
}

// Failures are not reported: they only show as missing frames or an empty name.
void IgnoreError(void*, const char*, int) {}

struct StackReader {
    static backtrace_state* State() {
        // Created once and shared by all calls; the 1 tells libbacktrace that several threads may
        // use it.
        static backtrace_state* state = backtrace_create_state(nullptr, 1, IgnoreError, nullptr);
        return state;
    }
    static int Read(void* data, std::uintptr_t address, const char* file, int line, const char*) {
        auto& reader = *static_cast<StackReader*>(data);
        // The name that comes with the line has nothing in front of it.
        std::string name;
        backtrace_syminfo(
            State(), address,
            [](void* found, std::uintptr_t, const char* symbol, std::uintptr_t, std::uintptr_t) {
                if (symbol) *static_cast<std::string*>(found) = ReadableName(symbol);
            },
            IgnoreError, &name);
        // The first frame without a symbol ends the walk, and what was found before it is kept.
        if (name.empty()) return 1;
        reader.frames.push_back({name, file ? FromSources(file) : "", line});
        return int(reader.frames.size()) >= reader.limit;
    }

    std::vector<SourceCodeInfo> frames;
    int limit;
};

}  // namespace

SourceCodeInfo SourceCodeInfo::Get(std::string_view memberName, std::string_view sourceFilePath,
                                   int sourceLineNumber) {
    return {std::string(memberName), FromSources(sourceFilePath), sourceLineNumber};
}

[[gnu::noinline]] std::vector<SourceCodeInfo> SourceCodeInfo::CallStack(int skip, int limit) {
    // Read tests the limit only after adding a frame, so a limit of 0 must not start the walk.
    StackReader reader{{}, limit};
    // Neither this function nor its caller.
    if (limit > 0) backtrace_full(StackReader::State(), skip + 2, StackReader::Read, IgnoreError, &reader);
    return std::move(reader.frames);
}

std::string SourceCodeInfo::ToLogString() const {
    return Format("{0} {1}({2})", memberName, sourceFilePath, sourceLineNumber);
}

std::string SourceCodeInfo::DeclaringTypeName() const {
    // An operator may have brackets in its name, which would upset the counting. It is cut off,
    // but its "::" stays: "Zelk::Car::operator<" becomes "Zelk::Car::" and gives "Car".
    std::size_t sign = memberName.rfind("::operator");
    // What stands in brackets has names of its own, and so has the result, which templates have in front.
    std::string path;
    int depth = 0;
    for (char letter : memberName.substr(0, sign == std::string::npos ? sign : sign + 2)) {
        // Opening before the test and closing after it keeps the brackets themselves out too:
        // "Zelk::Ref<Zelk::Car> Zelk::Maker::Make<Zelk::Car>" leaves "Zelk::Ref
        // Zelk::Maker::Make", and in the end "Maker".
        if (letter == '<' || letter == '(') depth++;
        if (depth == 0) path += letter;
        if (letter == '>' || letter == ')') depth--;
    }
    path.erase(0, path.rfind(' ') + 1);
    std::size_t end = path.rfind("::");
    if (end == std::string::npos) return "";
    std::size_t before = path.rfind("::", end - 1);
    std::size_t begin = before == std::string::npos ? 0 : before + 2;
    return path.substr(begin, end - begin);
}

void LogUtil::P(const SourceCodeInfo& place) { Log::Information(place.ToLogString()); }

}  // namespace Zelk

// Uses the same three members as the comparison, so equal places have equal hashes.
std::size_t std::hash<Zelk::SourceCodeInfo>::operator()(const Zelk::SourceCodeInfo& place) const noexcept {
    std::hash<std::string> text;
    return (text(place.memberName) * 31 + text(place.sourceFilePath)) * 31 +
           std::size_t(place.sourceLineNumber);
}
