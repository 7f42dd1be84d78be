#pragma once

#include <string>
#include <vector>

#include "engine/base/Data.h"
#include "engine/graphics/Image.h"

namespace PictureTool {

using namespace Engine;

/// A picture for sprites, with what the `.sprite.yaml` beside it says.
struct Picture {
    std::string name;
    Image image;
    Data words = Data::Map();
};

/// One texture with many pictures, and for each of them the words with which the game finds it there.
struct Atlas {
    Image image;
    struct Entry {
        std::string name;
        Data words;
    };
    std::vector<Entry> sprites;
};

/// Shares the pictures out among as few textures as they need, called "Atlas0", "Atlas1" and so on. Margins
/// that show nothing are cut off, except where the sprite has a border. The same pictures give the same
/// textures. `side` is the longest side of a texture; every picture must fit.
std::vector<Atlas> Pack(std::vector<Picture> pictures, int side = 1024);

}  // namespace PictureTool
