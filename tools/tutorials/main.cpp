// Takes the pictures of the tutorials: tutorials FOLDER [PAGE...]
#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>

#include "Pages.h"
#include "engine/assets/Assets.h"
#include "engine/base/Errors.h"
#include "engine/base/Files.h"
#include "engine/device/TemporaryDataFolder.h"
#include "engine/graphics/GraphicsDevice.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/Transform.h"
#include "zelk/app/program/LanguageSetting.h"
#include "zelk/scene_objects/FindObjects.h"
#include "zelk/ui/covers/MarkBase.h"

using namespace Engine;

namespace {

// Each picture has this size at any zoom; only the screen it is cut from grows.
constexpr PixelSize size{720, 480};

void ShowFinger(Vector2 point, const Page& page) {
    Ref<SceneObject> finger = Instantiate(Assets::TryLoad<SceneObject>("Screens/PointingFinger"));
    Ref<Transform> place = Zelk::Find(finger, "Place")->GetTransform();
    place->SetPosition({point.x, point.y, 0});
    // At zoom 2 the finger gets half its scale, against the doubled screen that Take sets up.
    place->SetLocalScale(Vector3{1, 1, 1} / page.zoom);
    place->SetLocalRotation(Quaternion::AngleAxis(page.turn, Vector3::Forward()));
    Zelk::Find(place, "Swipe")->SetActive(page.isSwipe);
}

// Zooms by playing on a larger screen and cutting a piece out, not by stretching pixels: zoom 2
// plays on 1440 x 960 and keeps 720 x 480 of it.
Image Take(const Page& page, Zelk::SystemLanguage language) {
    PixelSize screen{int(size.width * page.zoom), int(size.height * page.zoom)};
    Player player("Option", screen);
    player.DrawSeldom();
    auto withoutMark = Zelk::SavingMark::Instance()->RegisterDisable(true);  // It comes when it likes.
    Zelk::LanguageSetting::Instance()->SetLanguage(language);
    Vector2 point = page.play(player);
    if (!page.isForGamepad) ShowFinger(point, page);
    player.Wait(12);  // Until it is drawn.
    // The part around that point.
    Vector2 corner = point - Vector2{size.width * 0.5f, size.height * 0.5f};
    // Near an edge the cut stays on the screen, and the point is then off its middle: at zoom 2, x
    // = 100 gives -260, which becomes 0. At zoom 1 both limits are 0, so the point does not
    // matter. Zoom must not be below 1, as std::clamp needs limits in order.
    int left = std::clamp(int(corner.x), 0, screen.width - size.width);
    int lower = std::clamp(int(corner.y), 0, screen.height - size.height);
    Image picture(size.width, size.height);
    picture.Put(player.Look(page.name), -left, -lower);
    return picture;
}

}  // namespace

int main(int count, char** arguments) {
    // Takes its own flags out of the arguments, so they are counted only afterwards.
    testing::InitGoogleTest(&count, arguments);
    // The exception is a std::runtime_error, which the catch below reports.
    GTEST_FLAG_SET(throw_on_failure, true);  // What the player cannot do ends the run.
    if (count < 2) {
        std::fputs("usage: tutorials FOLDER [PAGE...]\n", stderr);
        return 2;
    }
    std::string folder = arguments[1];
    // Empty without page names, which means all pages.
    std::vector<std::string> wanted(arguments + 2, arguments + count);
    TemporaryDataFolder data;
    bool isFine = true;
    try {
        for (const Page& page : AllPages()) {
            if (!wanted.empty() && std::ranges::find(wanted, page.name) == wanted.end()) continue;
            for (auto [name, language] :
                 {std::pair("ja", Zelk::SystemLanguage::Japanese), {"en", Zelk::SystemLanguage::English}}) {
                std::vector<std::byte> file = Take(page, language).EncodeJpg(85);
                Files::CreateFolder(folder + "/" + name);
                Files::Write(folder + "/" + name + "/" + page.name + ".jpg",
                             {reinterpret_cast<const char*>(file.data()), file.size()});
            }
            // Comes after both languages are written, so a failed run stopped at the page behind
            // the last name printed.
            std::printf("%s\n", page.name.c_str());
        }
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        isFine = false;
    }
    // Runs after a failure too; each player is gone by then, since it lives only within Take.
    GraphicsDevice::Shutdown();
    return isFine ? 0 : 1;
}
