#pragma once

#include <atomic>
#include <string>

namespace Engine {

struct WebOptions {
    /// After so many seconds there will be no answer.
    int timeout = 60;
    int redirectLimit = 10;
    /// Is told how much has come, from 0 to 1. May be null.
    std::atomic<float>* progress = nullptr;
};

/// Files that lie on a server.
class Web {
public:
    /// All bytes behind a link that begins with http or https. Waits for them, so call it on a worker. Throws
    /// an IoError when there is no answer, when the answer is an error, and for more than 64 MB.
    static std::string Get(const std::string& link, const WebOptions& options = {});
};

}  // namespace Engine
