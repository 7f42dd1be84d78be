/*
 * Shrinks a picture in three passes, each of which needs the whole result of the one before.
 * Gather sums up the block of input pixels behind each output pixel, Compare finds for each two by
 * two group of such places how much contrast the averaging has cost, and the last pass stretches
 * each pixel's mean by the factors of the groups around it. Each row of work writes only its own
 * part of the shared arrays.
 */
#include "zelk/geometry/PerceptualDownscaling.h"

#include "engine/base/Errors.h"
#include "engine/base/Jobs.h"
#include "engine/base/Log.h"
#include "engine/base/Time.h"

namespace Zelk {
namespace {

/// What the pixels behind one pixel of the result are like, per channel.
struct Place {
    Vector3 mean;
    Vector3 meanSquare;
};

/// What four neighbouring places are like together.
struct Patch {
    Vector3 mean;
    /// By how much their differences must grow to be those of the original.
    Vector3 contrast;
};

// Only the first three channels count; a fourth is stepped over. The block must lie inside the
// picture and hold at least one pixel, or the means divide by 0.
Place Gather(const Image& input, int left, int bottom, int width, int height) {
    int channels = BytesPerPixel(input.Format());
    std::uint64_t sums[3] = {}, squares[3] = {};
    for (int y = bottom; y < bottom + height; y++) {
        const std::uint8_t* pixel =
            input.Bytes().data() + (std::size_t(y) * input.Width() + left) * std::size_t(channels);
        for (int x = 0; x < width; x++, pixel += channels)
            for (int channel = 0; channel < 3; channel++) {
                std::uint32_t value = pixel[channel];
                sums[channel] += value;
                squares[channel] += value * value;
            }
    }
    Place place;
    double count = double(width) * height;
    for (int channel = 0; channel < 3; channel++) {
        place.mean[channel] = float(double(sums[channel]) / (255 * count));
        place.meanSquare[channel] = float(double(squares[channel]) / (255 * 255 * count));
    }
    return place;
}

Patch Compare(const Place& a, const Place& b, const Place& c, const Place& d) {
    Patch patch;
    patch.mean = (a.mean + b.mean + c.mean + d.mean) / 4;
    // Variance is the mean of the squares less the square of the mean. Means 0.4, 0.6, 0.4 and 0.6
    // with mean squares of 0.5 give 0.25 before and 0.01 now, so a contrast of 5.
    Vector3 before =
        (a.meanSquare + b.meanSquare + c.meanSquare + d.meanSquare) / 4 - patch.mean * patch.mean;
    Vector3 now =
        (a.mean * a.mean + b.mean * b.mean + c.mean * c.mean + d.mean * d.mean) / 4 - patch.mean * patch.mean;
    // Rounding can bring a variance just below 0, where it has no root. The bound under the
    // division serves four equal means, whose variance is 0.
    for (int channel = 0; channel < 3; channel++)
        patch.contrast[channel] =
            std::sqrt(std::max(before[channel], 0.f) / std::max(now[channel], 0.00001f));
    return patch;
}

}  // namespace

Ref<Texture2D> PerceptualDownscaling::Downscale(const Ref<Texture2D>& texture, int width, int height) {
    double start = Clock::Current().Seconds();
    // Gather reads three channels, so a picture with one is widened first.
    const bool isGrey = texture->Format() == PixelFormat::R8;
    const Image converted = isGrey ? texture->Pixels().Converted(PixelFormat::Rgb8) : Image();
    const Image& input = isGrey ? converted : texture->Pixels();
    // A side longer than the input's would make places of 0 pixels.
    if (width < 1 || height < 1 || width > input.Width() || height > input.Height())
        throw ArgumentOutOfRangeError("PerceptualDownscaling.Downscale: " + std::to_string(width) + " x " +
                                      std::to_string(height));

    // Places have whole pixels and are spread evenly.
    int placeWidth = input.Width() / width, placeHeight = input.Height() / height;
    // The last start stays below Width - placeWidth + 1, so the places fit. From 10 pixels to 4,
    // places are 2 wide and the step is 2.25: they begin at 1, 3, 5 and 7.
    float stepX = float(input.Width() - placeWidth + 1) / float(width);
    float stepY = float(input.Height() - placeHeight + 1) / float(height);
    auto at = [](int x, int y, int rowLength) {
        return std::size_t(y) * std::size_t(rowLength) + std::size_t(x);
    };

    std::vector<Place> places(std::size_t(width) * height);
    ParallelFor(height, 1, [&](int y) {
        int bottom = int((float(y) + 0.5f) * stepY);
        for (int x = 0; x < width; x++)
            places[at(x, y, width)] =
                Gather(input, int((float(x) + 0.5f) * stepX), bottom, placeWidth, placeHeight);
    });

    std::vector<Patch> patches(std::size_t(width - 1) * std::size_t(height - 1));
    ParallelFor(height - 1, 1, [&](int y) {
        for (int x = 0; x < width - 1; x++) {
            const Place* below = &places[at(x, y, width)];
            patches[at(x, y, width - 1)] = Compare(below[0], below[1], below[width], below[width + 1]);
        }
    });

    Image result(width, height, PixelFormat::Rgb8);
    ParallelFor(height, 1, [&](int y) {
        for (int x = 0; x < width; x++) {
            // Each pixel lies in up to four patches, which agree on the mean of their wishes.
            Vector3 mean = places[at(x, y, width)].mean, sum;
            float count = 0;
            // Pixel x belongs to patches x - 1 and x, as far as they exist: in a 3 x 3 result a
            // corner has one patch, the middle of an edge two, the centre four.
            for (int v = std::max(y - 1, 0); v <= std::min(y, height - 2); v++)
                for (int u = std::max(x - 1, 0); u <= std::min(x, width - 2); u++, count++) {
                    const Patch& patch = patches[at(u, v, width - 1)];
                    sum += patch.mean + patch.contrast * (mean - patch.mean);
                }
            sum = count > 0 ? sum / count : mean;  // A single row or column has no patches.
            result.SetPixel(x, y, Color32(Color{sum.x, sum.y, sum.z, 1}));
        }
    });

    Ref<Texture2D> smaller = New<Texture2D>(std::move(result), Texture2D::Mips::None);
    Log::Information("Time " + std::to_string(int((Clock::Current().Seconds() - start) * 1000)));
    return smaller;
}

}  // namespace Zelk
