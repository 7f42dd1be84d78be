/*
 * Checks that marks on members are enforced while a file is read. Route allows 1 to 5 stops and
 * only scenes that exist; a breach must give a FormatError that names the file and the line.
 */
#include "zelk/debug/MemberMarks.h"

#include <gtest/gtest.h>

#include "engine/assets/Assets.h"
#include "engine/base/Errors.h"

namespace Zelk {
namespace {

struct Route {
    static const Type<Route> type;
    int stops = 1;
    std::string nextScene;
};
const Type<Route> Route::type{
    "Route", {{"stops", &Route::stops, Limits{1, 5}}, {"nextScene", &Route::nextScene, ScenePath{}}}};

TEST(MemberMarks, FilesWithWhatCannotBeAreRefused) {
    // Scene names are looked up in these folders, so "Home" can be told from "Hom".
    Assets::SetFolders({Assets::FolderOfProgram()});
    const struct {
        const char* text;
        const char* message;
    } cases[] = {
        {"stops: 5\nnextScene: Home", ""},
        {"nextScene: ''", ""},
        {"stops: 6", "Route.yaml:1: '6' does not lie between 1 and 5"},
        {"stops: 0", "Route.yaml:1: '0' does not lie between 1 and 5"},
        {"stops: 1\nnextScene: Hom", "Route.yaml:2: there is no scene 'Hom'"},
    };
    // No error leaves the message empty, which is what the first two cases expect; an empty scene
    // name counts as none.
    for (const auto& each : cases) {
        Route route;
        ReadContext context;
        std::string message;
        try {
            ReadMembers(Route::type, &route, ReadYaml(each.text, "Route.yaml"), context);
        } catch (const FormatError& error) {
            message = error.what();
        }
        EXPECT_EQ(message, each.message);
    }
    Assets::SetFolders({});
}

}  // namespace
}  // namespace Zelk
