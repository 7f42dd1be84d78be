/*
 * Checks Web::Get against a local server with two prepared answers, a good one and a 404, which
 * the two http requests use up in order.
 */
#include "engine/web/Web.h"

#include "engine/base/Errors.h"
#include "engine/web/tests/AnsweringServer.h"

namespace Engine {
namespace {

TEST(WebTest, GivesTheBytesOrFails) {
    using namespace std::string_literals;
    // The s suffix keeps the zero byte, which makes nine bytes, as Content-Length says.
    AnsweringServer server({"HTTP/1.0 200 OK\r\nContent-Length: 9\r\n\r\n\x89PNG\0more"s,
                            "HTTP/1.0 404 Not Found\r\n\r\nNo such picture"});
    std::atomic<float> progress = 0;
    EXPECT_EQ(Web::Get(server.link, {.progress = &progress}), "\x89PNG\0more"s);
    EXPECT_EQ(progress, 1);
    EXPECT_THROW(Web::Get(server.link), IoError);
    EXPECT_THROW(Web::Get("file:///etc/hostname"), IoError);
}

}  // namespace
}  // namespace Engine
