/*
 * Tests the tools that leave notes for whoever debugs: measured times in the log, and notes
 * attached to objects. The fixture collects the log's texts, and the times come from a clock that
 * the test moves by hand, so they can be compared exactly. Names and places are taken from the
 * real call stack, which is why the helpers must keep frames of their own.
 */
#include <gmock/gmock.h>

#include "engine/assets/TextAsset.h"
#include "engine/base/Log.h"
#include "zelk/core/tests/FrameFixture.h"
#include "zelk/debug/DebugTrackingObjectManager.h"
#include "zelk/debug/ProfilerUtil.h"

namespace Zelk {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::MatchesRegex;

struct DebugToolsTest : FrameFixture {
    std::vector<std::string> texts;
    // Stands behind texts, so it is destroyed first and never writes into a list that is gone.
    Log::Listener listener{[this](const Log::Entry& entry) { texts.push_back(entry.text); }};
};

TEST_F(DebugToolsTest, SectionsAreMeasuredByThemselves) {
    {
        // Declared before log, so it lives longer. After the move it alone ends the last section,
        // when the block closes and 2 more seconds have passed. The empty scope and the one moved
        // from must write nothing, as exactly four texts are expected.
        ProfilerUtil::LogScope none;
        auto log = ProfilerUtil::SampleLog("read");
        clock.Advance(0.0125);
        log.Separate("");
        clock.Advance(0.25);
        // A number serves as both the label and the line, hence "(42)" at both ends of the text.
        log.Separate(42);
        none = std::move(log);
        clock.Advance(2);
    }
    LogUtil::P();
    EXPECT_THAT(
        texts,
        ElementsAre(MatchesRegex("Time\\(read\\): 12ms TestBody src/zelk/debug/tests/DebugToolsTest.cpp.*"),
                    HasSubstr("Time: 250ms TestBody"),
                    MatchesRegex("Time\\(42\\): 2000ms .*DebugToolsTest.cpp\\(42\\)"),
                    MatchesRegex("TestBody src/zelk/debug/tests/DebugToolsTest.cpp\\(.*\\)")));
}

// Its name is what GuessName is to find: the note on the object reads "in Maker". Without noinline
// the functions could vanish into the test and leave no frames to go by.
struct Maker {
    template <class T>
    [[gnu::noinline]] static Ref<T> Make() {
        Ref<T> made = New<T>("");
        DebugTrackingObjectManager::SetGenerateCallerStackFrame(made);
        Note(made);
        return made;
    }
    [[gnu::noinline]] static void Note(const Ref<TextAsset>& made) {
        DebugTrackingObjectManager::GuessName(made);
        made->Content();
    }
};

TEST_F(DebugToolsTest, NotesAreFoundAsLongAsTheObject) {
    using Notes = DebugTrackingObjectManager;
    Ref<TextAsset> text = Maker::Make<TextAsset>(), plain = New<TextAsset>("");
    Ref<SceneObject> object = SceneObject::Create("Car");
    EXPECT_EQ(Notes::GetInfo(plain), nullptr);
    Notes::SetMessage(text, "first");
    Notes::SetName(object, "a car");
    Notes::SetContext(object, text);

    const Notes::Info* info = Notes::GetInfo(text);
    ASSERT_TRUE(info);
    EXPECT_EQ(info->Message, "first");
    EXPECT_EQ(info->Name, "in Maker");
    ASSERT_GE(info->GeneratedCallerStackFrame.size(), 2u);
    EXPECT_THAT(info->GeneratedCallerStackFrame[0].memberName, HasSubstr("TestBody"));
    EXPECT_EQ(info->GeneratedCallerStackFrame[0].sourceFilePath, "src/zelk/debug/tests/DebugToolsTest.cpp");

    // Only objects with notes are counted: text and object, but not plain.
    EXPECT_EQ(Notes::Extract<TextAsset>().size(), 1u);
    EXPECT_EQ(Notes::Extract<Object>().size(), 2u);
    // The notes go with the object, although text still refers to it here. What info points to is
    // not read after this.
    DestroyNow(text);
    EXPECT_EQ(Notes::Extract<Object>().size(), 1u);
    EXPECT_EQ(Notes::GetInfo(text), nullptr);
    Notes::Clean();
    EXPECT_EQ(Notes::GetInfo(object)->Name, "a car");
}

}  // namespace
}  // namespace Zelk
