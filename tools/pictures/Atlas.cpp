#include "Atlas.h"

#include <algorithm>
#include <array>

namespace PictureTool {
namespace {

/// Left, bottom, right and top.
using Margins = std::array<int, 4>;

/// Around each picture, so that it keeps its own colours when it is stretched, or drawn at half its size.
constexpr int rim = 2;

/// Gives pixels that show nothing the colour of what is near them. Where a picture is drawn larger or
/// smaller, its outline is mixed with them, and would be dark.
void SpreadColors(Image& image) {
    constexpr int reach = 12;  // Enough for a picture at an eighth of its size.
    for (int round = 0; round < reach; round++) {
        Image before = image;
        for (int y = 0; y < image.Height(); y++)
            for (int x = 0; x < image.Width(); x++) {
                if (before.Pixel(x, y) != Color32(0, 0, 0, 0)) continue;
                int count = 0, red = 0, green = 0, blue = 0;
                for (int nearY = std::max(y - 1, 0); nearY <= std::min(y + 1, image.Height() - 1); nearY++)
                    for (int nearX = std::max(x - 1, 0); nearX <= std::min(x + 1, image.Width() - 1);
                         nearX++) {
                        Color32 near = before.Pixel(nearX, nearY);
                        if (near == Color32(0, 0, 0, 0)) continue;
                        count++, red += near.r, green += near.g, blue += near.b;
                    }
                auto mean = [&](int sum) { return std::uint8_t(sum / count); };
                if (count > 0) image.SetPixel(x, y, {mean(red), mean(green), mean(blue), 0});
            }
    }
}

/// Columns and rows at the sides that show nothing; one stays, for a smooth outline.
Margins FindMargins(const Image& image) {
    int left = image.Width(), bottom = image.Height(), right = -1, top = -1;
    for (int y = 0; y < image.Height(); y++)
        for (int x = 0; x < image.Width(); x++) {
            if (image.Pixel(x, y).a == 0) continue;
            left = std::min(left, x), right = std::max(right, x);
            bottom = std::min(bottom, y), top = std::max(top, y);
        }
    if (right < 0) return {};
    return {std::max(left - 1, 0), std::max(bottom - 1, 0), std::max(image.Width() - right - 2, 0),
            std::max(image.Height() - top - 2, 0)};
}

Data Numbers(std::initializer_list<int> numbers) {
    Data list = Data::List();
    for (int number : numbers) list.Add(Data::Text(std::to_string(number)));
    return list;
}

/// Fills a texture in rows, the highest pictures first. They begin and end where some vertices can say it,
/// which count in steps of 1/512 of a texture.
class Packer {
public:
    explicit Packer(int side) : side(side), step(std::max(side / 512, 1)), x(Begin()), y(Begin()) {}

    void Add(const Picture& picture, int number) {
        Image image = picture.image.Converted(PixelFormat::Rgba8);
        Margins margins{};
        if (!picture.words.TryFind("border")) margins = FindMargins(image);
        auto& [left, bottom, right, top] = margins;
        Widen(image.Width(), left, right);
        Widen(image.Height(), bottom, top);
        Image cut(image.Width() - left - right, image.Height() - bottom - top);
        cut.Put(image, -left, -bottom);

        if (x + cut.Width() + 2 * rim > side) StartRow();
        rowHeight = std::max(rowHeight, Aligned(cut.Height() + 2 * rim));
        // Its outermost pixels once more all around.
        for (int aside : {-2, 2, -1, 1, 0})
            for (int up : {-2, 2, -1, 1, 0}) atlas.image.Put(cut, x + rim + aside, y + rim + up);
        Data words = picture.words;
        words.Add("picture", Data::Text("Atlas" + std::to_string(number)));
        words.Add("area", Numbers({x + rim, y + rim, cut.Width(), cut.Height()}));
        if (margins != Margins()) words.Add("padding", Numbers({left, bottom, right, top}));
        atlas.sprites.push_back({picture.name, std::move(words)});
        x += Aligned(cut.Width() + 2 * rim);
    }

    bool HasRoomFor(const Picture& picture) const {
        bool fitsRow = x + picture.image.Width() + 2 * rim <= side;
        return (fitsRow ? y : y + rowHeight) + picture.image.Height() + 2 * rim <= side;
    }

    Atlas Finish() {
        StartRow();
        Image whole(side, y > side / 2 ? side : side / 2);
        whole.Put(atlas.image, 0, 0);
        SpreadColors(whole);
        atlas.image = std::move(whole);
        return std::move(atlas);
    }

private:
    /// The first picture begins a whole step from the side.
    int Begin() const { return Aligned(rim) - rim; }
    int Aligned(int length) const { return (length + step - 1) / step * step; }
    /// Leaves a little more of the margins, so that the rest has a length in whole steps.
    void Widen(int length, int& before, int& after) const {
        while ((length - before - after) % step != 0 && before + after > 0) (before > 0 ? before : after)--;
    }
    void StartRow() {
        x = Begin();
        y += std::exchange(rowHeight, 0);
    }

    int side, step;
    int x, y, rowHeight = 0;
    Atlas atlas{Image(side, side), {}};
};

}  // namespace

std::vector<Atlas> Pack(std::vector<Picture> pictures, int side) {
    std::ranges::sort(pictures, {}, [](const Picture& picture) {
        return std::pair(-picture.image.Height(), std::string_view(picture.name));
    });
    std::vector<Atlas> atlases;
    for (auto next = pictures.begin(); next != pictures.end();) {
        Packer packer(side);
        do packer.Add(*next++, int(atlases.size()));
        while (next != pictures.end() && packer.HasRoomFor(*next));
        atlases.push_back(packer.Finish());
    }
    return atlases;
}

}  // namespace PictureTool
