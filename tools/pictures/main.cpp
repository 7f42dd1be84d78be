// Packs the small pictures of some folders into few textures: pictures TARGET FOLDER...
#include <cstdio>
#include <filesystem>

#include "Atlas.h"
#include "engine/base/Errors.h"
#include "engine/base/Files.h"

namespace {

using namespace PictureTool;

/// Larger ones are textures of their own, and so are those that hold several sprites already.
constexpr int largest = 512;

// Only the last ending goes and folders stay: "ui/button.png" becomes "ui/button", which names the
// sprite and leads to its description.
std::string WithoutEnding(const std::string& path) {
    return std::filesystem::path(path).replace_extension().string();
}

// The target is deleted before any picture is read, so it must not be, or contain, one of the
// folders. At least one folder is needed, as descriptions are looked up in the first.
void Build(const std::string& target, std::span<char* const> folders) {
    Files::Delete(target);
    Files::CreateFolder(target);
    auto write = [&](const std::string& file, std::string_view content) {
        std::string path = target + "/" + file;
        Files::CreateFolder(std::filesystem::path(path).parent_path());
        Files::Write(path, content);
    };
    std::vector<Picture> small;
    for (std::string folder : folders)
        for (const std::string& file : Files::ListAll(folder)) {
            if (!file.ends_with(".png") && !file.ends_with(".jpg")) continue;
            Picture picture{WithoutEnding(file), Image::Load(folder + "/" + file)};
            // Drawings are described beside their source, in the first folder.
            std::string description = folders[0] + ("/" + picture.name) + ".sprite.yaml";
            std::optional<std::string> text = Files::TryRead(description);
            if (text) picture.words = ReadYaml(*text, description);
            // A picture of 512 by 512 still goes to Pack. With its rim it takes 516 of the 1024
            // pixels of a side, so it fits as Pack demands.
            bool isSmall = picture.image.Width() <= largest && picture.image.Height() <= largest;
            if (isSmall && !picture.words.TryFind("parts")) {
                small.push_back(std::move(picture));
                continue;
            }
            // Copied unchanged under its own path, with its description if there is one.
            write(file, Files::Read(folder + "/" + file));
            if (text) write(picture.name + ".sprite.yaml", *text);
        }
    // Counts in the order of Pack's result, because the sprites already refer to their texture by
    // that number.
    for (int number = 0; const Atlas& atlas : Pack(std::move(small))) {
        atlas.image.SavePng(target + "/Atlas" + std::to_string(number++) + ".png");
        // JSON is also valid YAML, so the ending still holds.
        for (const Atlas::Entry& sprite : atlas.sprites)
            write(sprite.name + ".sprite.yaml", WriteJson(sprite.words));
    }
}

}  // namespace

int main(int count, char** arguments) {
    // The program's own name counts too, so 3 means a target and one folder.
    if (count < 3) {
        std::fputs("usage: pictures TARGET FOLDER...\n", stderr);
        return 2;
    }
    try {
        Build(arguments[1], {arguments + 2, std::size_t(count - 2)});
        return 0;
    } catch (const Error& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
