#pragma once

#include <string>

namespace Engine {

/// Files that lie on a server.
class Web {
public:
    /// All bytes behind a link that begins with http or https. Waits for them, so call it on a worker. Throws
    /// an IoError when there is no answer, when the answer is an error, and for more than 64 MB.
    static std::string Get(const std::string& link);
};

}  // namespace Engine
