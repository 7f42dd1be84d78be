#pragma once

#include <gmock/gmock.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cstdlib>
#include <string>
#include <thread>
#include <vector>

namespace Engine {

/// A server on this machine that answers one request after the other as it was told, and then no more.
class AnsweringServer {
public:
    explicit AnsweringServer(std::vector<std::string> answers) : listener(socket(AF_INET, SOCK_STREAM, 0)) {
        setenv("no_proxy", "127.0.0.1", true);
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        auto* general = reinterpret_cast<sockaddr*>(&address);
        socklen_t length = sizeof address;
        bind(listener, general, length);
        listen(listener, 1);
        getsockname(listener, general, &length);
        link = "http://127.0.0.1:" + std::to_string(ntohs(address.sin_port)) + "/file";
        thread = std::thread([this, answers = std::move(answers)] {
            for (const std::string& answer : answers) {
                int client = accept(listener, nullptr, nullptr);
                char request[4096];
                if (read(client, request, sizeof request) > 0)
                    EXPECT_EQ(write(client, answer.data(), answer.size()), ssize_t(answer.size()));
                close(client);
            }
        });
    }
    AnsweringServer(const AnsweringServer&) = delete;
    ~AnsweringServer() {
        shutdown(listener, SHUT_RDWR);  // After a failed test nobody asks any more.
        thread.join();
        close(listener);
    }

    std::string link;

private:
    int listener;
    std::thread thread;
};

}  // namespace Engine
