#include "engine/web/Web.h"

#include <gmock/gmock.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <thread>

#include "engine/base/Errors.h"

namespace Engine {
namespace {

/// A server on this machine that gives one answer.
class OneAnswer {
public:
    explicit OneAnswer(std::string answer) : listener(socket(AF_INET, SOCK_STREAM, 0)) {
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        auto* general = reinterpret_cast<sockaddr*>(&address);
        socklen_t length = sizeof address;
        bind(listener, general, length);
        listen(listener, 1);
        getsockname(listener, general, &length);
        link = "http://127.0.0.1:" + std::to_string(ntohs(address.sin_port)) + "/picture.png";
        thread = std::thread([this, answer] {
            int client = accept(listener, nullptr, nullptr);
            char request[4096];
            if (read(client, request, sizeof request) > 0)
                EXPECT_EQ(write(client, answer.data(), answer.size()), ssize_t(answer.size()));
            close(client);
        });
    }
    ~OneAnswer() {
        thread.join();
        close(listener);
    }

    std::string link;

private:
    int listener;
    std::thread thread;
};

TEST(WebTest, GivesTheBytesOrFails) {
    setenv("no_proxy", "127.0.0.1", true);
    using namespace std::string_literals;
    OneAnswer fine("HTTP/1.0 200 OK\r\n\r\n\x89PNG\0more"s);
    EXPECT_EQ(Web::Get(fine.link), "\x89PNG\0more"s);
    OneAnswer missing("HTTP/1.0 404 Not Found\r\n\r\nNo such picture");
    EXPECT_THROW(Web::Get(missing.link), IoError);
    EXPECT_THROW(Web::Get("file:///etc/hostname"), IoError);
}

}  // namespace
}  // namespace Engine
