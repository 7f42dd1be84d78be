/*
 * Serves small archives from a local server and checks what the provider makes of them. Pack
 * builds the archive, Fine puts the HTTP head before it, and Fetch runs the download to its end
 * and returns the error as text. The server gives its answers in the listed order, so each list
 * has to match the number of attempts in the test. Besides the assets, the tests look at the
 * temporary folder, where a released or failed bundle must leave nothing.
 */
#include "zelk/app/loading/CustomAssetBundleProvider.h"

#include <map>

#include "engine/assets/Assets.h"
#include "engine/assets/TextAsset.h"
#include "engine/base/Errors.h"
#include "engine/base/Files.h"
#include "engine/base/Jobs.h"
#include "engine/base/Log.h"
#include "engine/device/RecordingDevice.h"
#include "engine/web/tests/AnsweringServer.h"
#include "zelk/core/tests/FrameFixture.h"

namespace Zelk {
namespace {

class CustomAssetBundleProviderTest : public FrameFixture {
protected:
    CustomAssetBundleProviderTest() { Device::Replace(&device); }
    ~CustomAssetBundleProviderTest() override {
        Assets::SetFolders({});
        Device::Replace(nullptr);
    }

    /// As the program tar writes it.
    static std::string Pack(const std::map<std::string, std::string>& files) {
        std::string archive;
        for (const auto& [name, content] : files) {
            // Each file has a head of 512 bytes. The replacements below put in as many bytes as
            // they take out, so its length stays the same.
            std::string head(512, '\0');
            head.replace(0, name.size(), name);
            // The size is written as eleven octal digits and a closing zero byte, which fill the
            // field of 12: "snow" gives 00000000004.
            std::snprintf(&head[124], 12, "%011zo", content.size());
            head[156] = '0';
            head.replace(257, 5, "ustar");
            // Content is filled up to whole blocks of 512: four bytes get 508 zeros. The outer
            // remainder gives 0 instead of 512 for a full block.
            archive += head + content + std::string((512 - content.size() % 512) % 512, '\0');
        }
        return archive + std::string(1024, '\0');
    }
    static std::string Fine(const std::string& archive) { return "HTTP/1.0 200 OK\r\n\r\n" + archive; }

    /// Empty when it comes; otherwise what the error says.
    std::string Fetch(const AssetBundleLocation& location) {
        std::string error;
        // The coroutine uses the captures of this lambda after it is suspended, so the lambda
        // needs a name and must live until the loop ends.
        auto fetch = [&]() -> Task<> {
            try {
                resource = co_await CustomAssetBundleProvider::Provide(location);
            } catch (const Error& failure) {
                error = failure.what();
            }
        };
        // Waiting jobs are finished before each step, so that the download moves on. On a failure
        // the resource keeps its earlier value.
        for (Task<> fetching = fetch(); !fetching.IsDone(); Step()) FinishJobs();
        return error;
    }
    static std::string TextOf(const std::string& name) {
        Ref<TextAsset> text = Assets::TryLoad<TextAsset>(name);
        return text ? text->Content() : "none";
    }

    const std::string busy = "HTTP/1.0 503 Busy\r\n\r\n";
    RecordingDevice device;
    CustomAssetBundleProvider::Resource resource;
};

TEST_F(CustomAssetBundleProviderTest, ABundlesContentIsThereUntilItIsReleased) {
    std::string own = device.TemporaryFolder() + "/content";
    Files::CreateFolder(own + "/notes");
    Files::Write(own + "/notes/Here.txt", "of the program");
    Assets::SetFolders({own});

    AnsweringServer server(
        {busy, busy, Fine(Pack({{"notes/Here.txt", "new"}, {"notes/Winter.txt", "snow"}}))});
    // Two retries mean three attempts: two busy answers, then the archive.
    EXPECT_EQ(Fetch({.link = server.link, .retryCount = 2}), "");
    // Both the program and the bundle have this name, and the program's own file wins.
    EXPECT_EQ(TextOf("Here"), "of the program");
    Ref<TextAsset> winter = Assets::TryLoad<TextAsset>("Winter");
    ASSERT_TRUE(winter);
    EXPECT_EQ(winter->Content(), "snow");

    CustomAssetBundleProvider::Release(server.link, resource);
    // The reference turns empty by itself, because releasing the bundle destroys its assets.
    EXPECT_FALSE(winter);
    EXPECT_EQ(TextOf("Winter"), "none");
    EXPECT_EQ(TextOf("Here"), "of the program");
    EXPECT_EQ(Files::List(device.TemporaryFolder()), std::vector<std::string>{"content"});
}

TEST_F(CustomAssetBundleProviderTest, WhatCannotBeFetchedIsTold) {
    std::string good = Pack({{"notes/Winter.txt", "snow"}});
    // Seven answers for six fetches: the first fetch uses both busy ones, the second gets a good
    // archive but asks for another checksum. The cut at 514 bytes leaves the head and two of the
    // four letters.
    AnsweringServer server({busy, busy, Fine(good), Fine("a page"),
                            Fine(Pack({{"../../Winter.txt", "snow"}})), Fine(good.substr(0, 514)),
                            Fine(Pack({{"notes", "a file"}, {"notes/Winter.txt", "snow"}}))});
    std::string failed = "Download failed : " + server.link;
    EXPECT_EQ(Fetch({.link = server.link, .retryCount = 1}), failed);
    EXPECT_EQ(Fetch({.link = server.link, .checksum = 1}), failed);
    for (const char* what :
         {"no archive", "a path that leads elsewhere", "half an archive", "files in a file"}) {
        SCOPED_TRACE(what);
        EXPECT_NE(Fetch({.link = server.link}), "");
    }
    EXPECT_TRUE(Files::List(device.TemporaryFolder()).empty());
    EXPECT_FALSE(resource);
    std::string logged;
    Log::Listener log([&](const Log::Entry& entry) { logged = entry.text; });
    CustomAssetBundleProvider::Release("there", nullptr);
    EXPECT_TRUE(logged.starts_with("Releasing null asset bundle from location there.  This"));
}

TEST_F(CustomAssetBundleProviderTest, AVersionIsDownloadedOnce) {
    AssetBundleLocation location{.link = "", .hash = "0123456789abcdef0123456789ABCDEF"};
    {
        AnsweringServer server({Fine(Pack({{"notes/Winter.txt", "snow"}}))});
        location.link = server.link;
        EXPECT_EQ(Fetch(location), "");
        // Unloaded, so that the next fetch has to load the bundle again.
        resource->Unload();
    }
    // The server is gone by now, so the content can only come from what was kept under the hash.
    EXPECT_EQ(Fetch(location), "");
    EXPECT_EQ(TextOf("Winter"), "snow");
}

TEST_F(CustomAssetBundleProviderTest, WhatIsNoBundleIsNotKept) {
    AnsweringServer server({Fine("the page of a hotel"), Fine(Pack({{"notes/Winter.txt", "snow"}}))});
    AssetBundleLocation location{.link = server.link, .hash = "0123456789abcdef0123456789ABCDEF"};
    EXPECT_NE(Fetch(location), "");
    // Under the same hash the server must be asked again; had the page been kept, this would fail
    // as before.
    EXPECT_EQ(Fetch(location), "");
    EXPECT_EQ(TextOf("Winter"), "snow");
}

}  // namespace
}  // namespace Zelk
