#pragma once

#include <cstdint>
#include <iosfwd>
#include <memory>
#include <string>

#include "engine/base/Subscription.h"
#include "engine/input/Fwd.h"

namespace Engine {

/// Writes all input to a file that people can read and InputPlayer can play, until it goes. It holds all
/// of it even when the program dies.
class InputRecorder {
public:
    /// Throws an IoError when the file cannot be written.
    explicit InputRecorder(const std::string& path);
    InputRecorder(const InputRecorder&) = delete;
    ~InputRecorder();

private:
    void Write(const InputEvent& event);
    void CatchUp();

    std::unique_ptr<std::ofstream> file;
    std::int64_t frame;
    Subscription events;
};

}  // namespace Engine
