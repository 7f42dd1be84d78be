#include <gtest/gtest.h>

#include <algorithm>

#include "engine/assets/Assets.h"
#include "engine/base/Data.h"
#include "engine/base/Files.h"
#include "engine/base/Text.h"
#include "zelk/core/objects/SingletonUtil.h"
#include "zelk/ui/texts/TextManager.h"

namespace Zelk {
namespace {

/// Players would read the id itself where the tables in content/texts lack it.
class TextIdsTest : public testing::Test {
protected:
    TextIdsTest() { Assets::SetFolders({content}); }
    ~TextIdsTest() override {
        SingletonUtil::FinishAll();
        Assets::SetFolders({});
    }

    void Expect(const std::string& id, const std::string& user) {
        count++;
        EXPECT_TRUE(TextManager::Instance()->ContainsKey(id)) << user << " uses " << id;
    }
    /// The word for what a key of the gamepad does may have an id of its own.
    void ExpectHint(const std::string& text, const std::string& user) {
        if (!text.starts_with('#') && !TextManager::Instance()->ContainsKey("keymap/" + text))
            Expect(text, user);
    }
    void CheckEntries(const Data& data) {
        if (const Data* text = data.Name() == "+GamepadIconButton" ? data.TryFind("Text") : nullptr)
            ExpectHint(text->AsText(), text->Place());
        if (data.Name() == "textID")
            Expect(data.IsText() ? data.AsText() : data.Get("key").AsText(), data.Place());
        for (const Data& item : data.Items()) CheckEntries(item);
    }
    /// Literals behind one of the words that ids follow.
    void CheckCode(const std::string& code, const std::string& file) {
        for (std::string_view word : {"\"text/", "Localized(\"", "TextID{\""})
            for (std::size_t at = code.find(word); at != std::string::npos; at = code.find(word, at + 1)) {
                std::size_t begin = code.find('"', at) + 1;
                std::string id = code.substr(begin, code.find('"', begin) - begin);
                // The beginning of an id that is put together.
                if (!id.ends_with('/')) Expect(id, file);
            }
        if (code.find("InputActionWithHelp") != std::string::npos) CheckHints(code, file);
    }
    /// All that is Japanese there.
    void CheckHints(const std::string& code, const std::string& file) {
        for (std::string_view line : Split(code, "\n")) {
            std::vector<std::string_view> pieces = Split(line, "\"");
            for (std::size_t i = 1; i < pieces.size(); i += 2)
                if (std::ranges::any_of(pieces[i], [](unsigned char c) { return c >= 0xe3; }))
                    ExpectHint(std::string(pieces[i]), file);
        }
    }

    const std::string content = Assets::FolderOfProgram();
    int count = 0;
};

TEST_F(TextIdsTest, TheTablesHaveWhatScenesAndTemplatesUse) {
    for (const char* folder : {"/scenes", "/templates"})
        for (const std::string& file : Files::ListAll(content + folder))
            CheckEntries(ReadYaml(Files::Read(content + folder + "/" + file), file));
    EXPECT_GT(count, 50);
}

TEST_F(TextIdsTest, TheTablesHaveWhatTheCodeUses) {
    // The compiler names this file as seen from the folder of the build, where the content is, too.
    std::string here = __FILE__;
    std::string sources = content + "/../" + here.substr(0, here.find("tests/")) + "src";
    for (const std::string& file : Files::ListAll(sources))
        if (file.find("/tests/") == std::string::npos) CheckCode(Files::Read(sources + "/" + file), file);
    EXPECT_GE(count, 3);
}

}  // namespace
}  // namespace Zelk
