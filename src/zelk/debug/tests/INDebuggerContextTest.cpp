/*
 * Tests how debugger handlers read parameters and send answers, without a network. Request plays
 * the context: it keeps the announced length and type in header and gathers the streamed bytes in
 * body. Run drives a handler frame by frame and gives back either its error message or that
 * header, so one comparison covers both success and failure.
 */
#include "zelk/debug/INDebuggerContext.h"

#include <gmock/gmock.h>

#include "engine/assets/Assets.h"
#include "engine/base/Errors.h"
#include "engine/base/Files.h"
#include "zelk/core/tests/FrameFixture.h"

namespace Zelk {
namespace {

using namespace INDebuggerContextExt;
using testing::ElementsAre;

/// Stands in for a server.
struct Request final : INDebuggerContext, std::enable_shared_from_this<Request> {
    void HideUI() override {}
    Task<Ref<AssetBundle>> GetAssetBundleAsync() override { co_return nullptr; }
    const NDebuggerParameters& GetParameters() const override { return parameters; }
    Task<> ReturnAsync(Function<Task<>(Stream)> callback, std::size_t dataLength,
                       NDebuggerContentType contentType) override {
        header = std::to_string(dataLength) + " " + std::string(GetFileType(contentType));
        // The stream refers to this Request, which the fixture keeps alive as long as a handler
        // runs in a test.
        co_await callback([this](std::string bytes) { return Write(std::move(bytes)); });
    }
    Task<> Write(std::string bytes) {
        // Every piece arrives a frame late, so a handler that does not wait for its writes would
        // be found out.
        co_await WaitFrames(1);
        body += bytes;
    }

    NDebuggerParameters parameters;
    std::string header;
    std::string body;
};

struct INDebuggerContextTest : FrameFixture {
    // The folders are shared by the whole program, so the destructor takes them back for the tests
    // that follow.
    INDebuggerContextTest() { Assets::SetFolders({Assets::FolderOfProgram()}); }
    ~INDebuggerContextTest() override { Assets::SetFolders({}); }

    // Takes the task and the result by value, so that both live on in the coroutine while it is
    // suspended.
    static Task<> Watch(Task<> task, std::shared_ptr<std::string> result) {
        try {
            co_await task;
        } catch (const Error& error) {
            *result = error.what();
        }
    }
    /// What the handler throws, or the answer's first line.
    std::string Run(Task<> task) {
        auto result = std::make_shared<std::string>();
        Task<> watch = Watch(std::move(task), result);
        // The bound lets a handler that never ends fail the test instead of hanging it.
        for (int i = 0; i < 100 && !watch.IsDone(); i++) Step();
        // The header stays from one run to the next, as the request is the same for the whole
        // test. An error with an empty text would look like success.
        return result->empty() ? request->header : *result;
    }

    std::shared_ptr<Request> request = std::make_shared<Request>();
};

TEST_F(INDebuggerContextTest, ParametersOfAllKinds) {
    // A name given twice reads as one text with a comma, "1,2". Read as a single number, this
    // falls back to the default, and so does 5000000000, which is too large for an int.
    request->parameters.values = {{"n", "1"},     {"n", "2"},     {"mixed", "1"}, {"mixed", "x"},
                                  {"mixed", "3"}, {"on", "TRUE"}, {"f", "2.5"},   {"large", "5000000000"}};
    EXPECT_EQ(GetParameter(*request, "n", 7), 7) << "1,2 is no number";
    EXPECT_EQ(GetParameter(*request, "n", ""), "1,2");
    EXPECT_EQ(GetParameter(*request, "none", "default"), "default");
    EXPECT_TRUE(GetParameter(*request, "on", false));
    EXPECT_EQ(GetParameter(*request, "f", 1.0), 2.5);
    EXPECT_EQ(GetParameter(*request, "large", 7), 7);
    EXPECT_EQ(GetParameter(*request, "large", std::int64_t(7)), 5000000000);
    EXPECT_THAT(GetParameter(*request, "n", std::vector<int>()), ElementsAre(1, 2));
    // In a list each bad entry is replaced on its own: "x" stands second and takes the second
    // default, 8. A default list too short for that gives 0, as the next line shows.
    EXPECT_THAT(GetParameter(*request, "mixed", std::vector{7, 8}), ElementsAre(1, 8, 3));
    EXPECT_THAT(GetParameter(*request, "mixed", std::vector{7}), ElementsAre(1, 0, 3));
    EXPECT_THAT(GetParameter(*request, "none", std::vector{7, 8}), ElementsAre(7, 8));
}

TEST_F(INDebuggerContextTest, AnswersOfAllKinds) {
    EXPECT_EQ(Run(ReturnAsync(request, "", NDebuggerContentType::TextPlain)), "0 text/plain");
    EXPECT_EQ(Run(ReturnSerializedJsonAsync(request, std::map<std::string, int>{{"a", 1}})),
              "7 application/json");
    EXPECT_EQ(request->body, R"({"a":1})");
    // A number that belongs to no known type is answered as plain bytes.
    EXPECT_EQ(GetFileType(NDebuggerContentType(12)), "application/octet-stream");
    EXPECT_EQ(GetFileType("a/b/photo.JPG"), NDebuggerContentType::ApplicationOctetStream);
    EXPECT_EQ(GetFileType("index.html"), NDebuggerContentType::TextHtml);

    // Write only appends, so the JSON from before has to go first.
    request->body.clear();
    std::string text = Files::Read(Assets::FolderOfProgram() + "/scenes/Home.yaml");
    EXPECT_EQ(Run(ReturnStreamingAssetsAsync(request, "scenes/Home.yaml")),
              std::to_string(text.size()) + " application/octet-stream");
    EXPECT_EQ(request->body, text);

    std::string folder = testing::TempDir() + "/INDebuggerContextTest";
    Files::CreateFolder(folder + "/help");
    // Texts lie on disk with ".txt", either behind the full name or in place of its ending:
    // "index.html" is found as "index.html.txt", "style.css" as "style.txt". The type still
    // follows the name that was asked for.
    Files::Write(folder + "/help/index.html.txt", "<p>");
    Files::Write(folder + "/help/style.txt", "p {}");
    {
        // The block ends its use of the folder before that is deleted.
        ContentFolder content(folder);
        EXPECT_EQ(Run(ReturnResourcesAssetsAsync(request, "index.html")), "3 text/html");
        EXPECT_EQ(Run(ReturnResourcesAssetsAsync(request, "style.css")), "4 text/css");
    }
    Files::Delete(folder);
}

TEST_F(INDebuggerContextTest, PathsStayBelowTheContent) {
    // Upward at once, from the root, down and then up twice, and upward with nothing behind it.
    for (const char* path : {"../CMakeCache.txt", "/etc/passwd", "scenes/../../content2/a", ".."}) {
        std::string refused = "'" + std::string(path) + "' leads out of the content.";
        EXPECT_EQ(Run(ReturnStreamingAssetsAsync(request, path)), refused);
        EXPECT_EQ(Run(ReturnResourcesAssetsAsync(request, path)), refused);
    }
    // Refused requests must not even have begun an answer.
    EXPECT_EQ(request->header, "");
    EXPECT_EQ(Run(ReturnResourcesAssetsAsync(request, "none.txt")), "There is no text 'none.txt'.");
}

}  // namespace
}  // namespace Zelk
