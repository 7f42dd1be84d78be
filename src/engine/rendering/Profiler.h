#pragma once

#include <string>

namespace Engine {

/// Where the time of the frames goes. While it is on, each part of the frame loop is measured by itself, and
/// what cameras draw on the graphics side; name more with ProfileScope, and with BeginSample of command
/// buffers. Main thread only.
class Profiler {
public:
    static bool IsOn() { return isOn; }
    /// Begins anew with the next frame, or forgets everything.
    static void SetOn(bool on);
    /// The mean and the longest time of each part in the last frames, as a table in text.
    static std::string Report();

private:
    static inline bool isOn = false;
};

/// Measures until its end:
///
///     ProfileScope scope("Find rails");
///
/// While the profiler is off it costs one look at a variable.
class ProfileScope {
public:
    explicit ProfileScope(const char* name) : number(Profiler::IsOn() ? Begin(name) : 0) {}
    ProfileScope(const ProfileScope&) = delete;
    ~ProfileScope() {
        if (number) End(number);
    }

private:
    static unsigned Begin(const char* name);
    static void End(unsigned number);
    unsigned number;
};

}  // namespace Engine
