/*
 * Shrinks a picture so that edges and small details stay crisp, by fitting one kernel in place and
 * colour for each pixel of the result. The constructor lays the kernels out as a grid. Each round
 * then runs EStep, which shares the input pixels out among kernels, MStep, which moves the kernels
 * to their shares, and CStep, which holds them in bounds; the order matters, as each step reads
 * what the one before left. CreateOutputImage mixes the colours by the weights of the last EStep.
 */
#include "zelk/geometry/ContentAdaptiveDonwscaling.h"

#include "engine/base/Errors.h"
#include "engine/base/Jobs.h"
#include "engine/base/Log.h"
#include "engine/base/Time.h"
#include "engine/math/Integers.h"

namespace Zelk {
namespace {

struct Mat2x2 {
    float m11, m12, m21, m22;
};

/// What one pixel of the result looks for in the input: pixels near a place, spread in a direction, of a
/// colour.
struct Kernel {
    Vector2 middle;
    // Kept symmetric, so m12 and m21 are equal.
    Mat2x2 spread;
    Vector3 color;
    float tolerance;  // How much other colours may differ from it.
};

/// The pixels that a kernel sees, without the ends.
struct Range {
    int startx, endx, starty, endy;
    bool Contains(int x, int y) const { return x >= startx && x < endx && y >= starty && y < endy; }
};

class Downscaling {
public:
    Downscaling(const Image& input, int width, int height);
    void EStep();
    void MStep();
    void CStep();
    Image CreateOutputImage() const;
    void PrintElapsedTime(const char* step);

private:
    int Count() const { return outputWidth * outputHeight; }
    /// Where the cell of a kernel begins in the input.
    Vector2Int CellOf(int k) const {
        // Kernels are numbered row by row, so the column is k % outputWidth and the row k /
        // outputWidth.
        return {int(rx * float(k % outputWidth)), int(ry * float(k / outputWidth))};
    }
    /// Among its pixels, which lie at whole numbers.
    Vector2 MiddleOfCell(int k) const {
        // With rx = 4 the first cell holds pixels 0 to 3, and its middle is 4 * 0.5 - 0.5 = 1.5.
        return {rx * (float(k % outputWidth) + 0.5f) - 0.5f, ry * (float(k / outputWidth) + 0.5f) - 0.5f};
    }
    Range RangeOf(int k) const;
    /// The first pixel of its window, which may lie outside the input.
    Vector2Int WindowOf(int k) const {
        // With rx = 4 the first kernel has its middle at 2 and its window begins at 2 - 7 = -5.
        // The window is 8 + 7 = 15 wide and so ends with pixel 9. The constructor must compute the
        // sizes to match.
        return {int(rx * (float(k % outputWidth) + 0.5f)) + int(1 - 2 * rx),
                int(ry * (float(k / outputWidth) + 0.5f)) + int(1 - 2 * ry)};
    }
    // Where a kernel's value for a pixel lies in weights and posteriors. Every kernel has room for
    // a full window, even where that hangs over the edge of the input. The pixel must lie in the
    // window, or the slot is that of another pixel or kernel.
    std::size_t Slot(int k, int x, int y) const {
        Vector2Int window = WindowOf(k);
        return (std::size_t(k) * std::size_t(windowHeight) + std::size_t(y - window.y)) *
                   std::size_t(windowWidth) +
               std::size_t(x - window.x);
    }
    /// 0 for what the kernel does not see.
    float PosteriorAt(int k, const Range& range, int x, int y) const {
        return range.Contains(x, y) ? posteriors[Slot(k, x, y)] : 0;
    }
    template <class Visit>
    void ForEachPixel(int k, Visit visit) const {
        // Visits only slots of kernel k, which is why kernels can be worked on in parallel.
        Range range = RangeOf(k);
        for (int y = range.starty; y < range.endy; y++)
            for (int x = range.startx; x < range.endx; x++) visit(x, y, Slot(k, x, y));
    }
    Vector3 ColorAt(int x, int y) const {
        return colors[std::size_t(y) * std::size_t(inputWidth) + std::size_t(x)];
    }
    float Gaussian(const Kernel& kernel, int x, int y) const;
    void SmoothPlaces();
    bool ShouldSoften(int k, int neighbour) const;

    // The constructor computes later members from earlier ones, the windows from rx and that from
    // the widths, so the order of these declarations matters.
    int inputWidth, inputHeight, outputWidth, outputHeight;
    float rx, ry;                   // Input pixels for each pixel of the result.
    int windowWidth, windowHeight;  // Of the pixels that a kernel sees.
    std::vector<Vector3> colors;
    std::vector<Kernel> kernels;
    std::vector<float> weights;     // Of pixels in kernels. The sum of a kernel is 1.
    std::vector<float> posteriors;  // The same, but the sum of a pixel is 1.
    double lastTime = Clock::Current().Seconds();
    int steps = 0;
};

Downscaling::Downscaling(const Image& input, int width, int height)
    : inputWidth(input.Width()),
      inputHeight(input.Height()),
      outputWidth(width),
      outputHeight(height),
      rx(float(inputWidth) / float(width)),
      ry(float(inputHeight) / float(height)),
      windowWidth(int(2 * rx) - int(1 - 2 * rx)),
      windowHeight(int(2 * ry) - int(1 - 2 * ry)) {
    for (int y = 0; y < inputHeight; y++)
        for (int x = 0; x < inputWidth; x++) {
            Color color = input.Pixel(x, y);
            colors.push_back({color.r, color.g, color.b});
        }
    // The starting grey and the tiny tolerance put nearly every pixel at the lower limit of
    // Gaussian. The first round thus weighs a kernel's pixels about equally, whatever their
    // colour.
    for (int k = 0; k < Count(); k++)
        kernels.push_back({MiddleOfCell(k), {rx / 3, 0, 0, ry / 3}, {0.5f, 0.5f, 0.5f}, 0.0001f});
    weights.resize(std::size_t(Count()) * std::size_t(windowWidth * windowHeight));
    posteriors.resize(weights.size());
    PrintElapsedTime(" - initialize()");
}

// Counts from the previous call, not from the start of a step. The line for CStep therefore holds
// only what is left after CStep3.
void Downscaling::PrintElapsedTime(const char* step) {
    double now = Clock::Current().Seconds();
    Log::Information("[" + std::to_string(steps++) + "]" + step +
                     std::to_string(int((now - lastTime) * 1000)) + " ms.");
    lastTime = now;
}

Range Downscaling::RangeOf(int k) const {
    Vector2Int window = WindowOf(k);
    // Cuts the window to the input, so pixels read through this range exist.
    return {std::max(window.x, 0), std::min(window.x + windowWidth, inputWidth), std::max(window.y, 0),
            std::min(window.y + windowHeight, inputHeight)};
}

float Downscaling::Gaussian(const Kernel& kernel, int x, int y) const {
    Vector2 d = Vector2{float(x), float(y)} - kernel.middle;
    const Mat2x2& spread = kernel.spread;
    // The squared distance measured in units of the spread, by the inverse of the 2 x 2 matrix.
    // The divisor is its determinant, which stays above 0 after CStep, as that keeps both axes at
    // 0.05 or more.
    float place = (d.x * d.x * spread.m22 - d.x * d.y * (spread.m12 + spread.m21) + d.y * d.y * spread.m11) /
                  (spread.m11 * spread.m22 - spread.m12 * spread.m21);
    float color = SquaredLength(ColorAt(x, y) - kernel.color) / (kernel.tolerance * kernel.tolerance);
    // Far down, but not so far that floats become coarse: some kernels have nothing better.
    float result = std::exp(std::clamp(-0.5f * (place + color), -80.f, 80.f));
    // Something that is not a number passes through clamp and exp, and would spoil every sum it
    // enters.
    return std::isfinite(result) ? result : 0;
}

/// Which pixels belong to which kernels.
void Downscaling::EStep() {
    // First each kernel weighs its own pixels, so that they add up to 1. This must be finished for
    // all kernels before the second loop compares the kernels at a pixel.
    ParallelFor(Count(), outputWidth, [&](int k) {
        float sum = 0;
        ForEachPixel(k, [&](int x, int y, std::size_t slot) {
            sum += weights[slot] = Gaussian(kernels[std::size_t(k)], x, y);
        });
        if (sum > 0) ForEachPixel(k, [&](int, int, std::size_t slot) { weights[slot] /= sum; });
    });
    PrintElapsedTime(" - EStep1() ");

    // Now each pixel is divided among the kernels that see it. Rows can run in parallel, as two
    // pixels never share a slot.
    ParallelFor(inputHeight, 1, [&](int y) {
        for (int x = 0; x < inputWidth; x++) {
            // A window reaches at most two cells to each side, so only the 5 x 5 kernels around
            // the pixel's own cell can see it. Not all of them do, hence the test of the range.
            int left = int(float(x) / rx), bottom = int(float(y) / ry);
            auto forEachKernel = [&](auto visit) {
                for (int ky = std::max(bottom - 2, 0); ky < std::min(bottom + 3, outputHeight); ky++)
                    for (int kx = std::max(left - 2, 0); kx < std::min(left + 3, outputWidth); kx++) {
                        int k = kx + ky * outputWidth;
                        if (RangeOf(k).Contains(x, y)) visit(Slot(k, x, y));
                    }
            };
            float sum = 0;
            forEachKernel([&](std::size_t slot) { sum += weights[slot]; });
            forEachKernel(
                [&](std::size_t slot) { posteriors[slot] = sum > 0 ? weights[slot] / sum : weights[slot]; });
        }
    });
}

/// What the kernels' pixels are like.
void Downscaling::MStep() {
    ParallelFor(Count(), outputWidth, [&](int k) {
        Kernel& kernel = kernels[std::size_t(k)];
        // The distances are taken from the old middle, so the kernel is changed only after all
        // pixels were visited.
        float sum = 0;
        Vector2 place;
        Vector3 color;
        Mat2x2 spread{};
        ForEachPixel(k, [&](int x, int y, std::size_t slot) {
            float weight = posteriors[slot];
            Vector2 at{float(x), float(y)}, d = at - kernel.middle;
            sum += weight;
            place += at * weight;
            color += ColorAt(x, y) * weight;
            spread.m11 += d.x * d.x * weight;
            spread.m12 += d.x * d.y * weight;
            spread.m22 += d.y * d.y * weight;
        });
        // Others have taken all of its pixels.
        if (!(sum > 0)) return;
        // Not reached when the sum is 0: such a kernel keeps its place, spread and colour, and
        // nothing is divided by 0.
        kernel.spread = {spread.m11 / sum, spread.m12 / sum, spread.m12 / sum, spread.m22 / sum};
        kernel.middle = place / sum;
        kernel.color = color / sum;
    });
}

/// Keeps the kernels in order, small, and apart from each other.
void Downscaling::CStep() {
    SmoothPlaces();
    PrintElapsedTime(" - CStep2() ");

    for (Kernel& kernel : kernels) {
        // Along the axes of the spread.
        const Mat2x2& spread = kernel.spread;
        // The direction of the longer axis of a symmetric matrix. atan2 also copes with equal m11
        // and m22, where a quotient would divide by 0.
        float angle = std::atan2(2 * spread.m12, spread.m11 - spread.m22) / 2, c = std::cos(angle),
              s = std::sin(angle);
        // The lengths along both axes are middle + reach and middle - reach. A spread of {4, 0, 0,
        // 1} gives 2.5 and 1.5, so 4 and 1; both are then cut to 0.1, and the kernel becomes
        // round.
        float middle = (spread.m11 + spread.m22) / 2,
              reach = std::hypot((spread.m11 - spread.m22) / 2, spread.m12);
        float longer = std::clamp(middle + reach, 0.05f, 0.1f),
              shorter = std::clamp(middle - reach, 0.05f, 0.1f);
        float aside = (longer - shorter) * c * s;
        // Puts the matrix together again from the limited lengths and the old direction.
        kernel.spread = {longer * c * c + shorter * s * s, aside, aside, longer * s * s + shorter * c * c};
    }
    PrintElapsedTime(" - CStep3() ");

    // One bit for each of the eight neighbours, row by row.
    std::vector<std::uint16_t> softened(kernels.size());
    auto forEachNeighbour = [&](int k, auto visit) {
        int x = k % outputWidth, y = k / outputWidth;
        for (int place = 0; place < 9; place++) {
            // Places count through a 3 x 3 block: 0 is one column left and one row down in number,
            // 4 the kernel itself, 5 the next column. The last bit is 1 << 8, too large for a
            // byte.
            int nx = x + place % 3 - 1, ny = y + place / 3 - 1;
            if (place != 4 && nx >= 0 && nx < outputWidth && ny >= 0 && ny < outputHeight)
                visit(nx + ny * outputWidth, 1 << place);
        }
    };
    // Only notes the findings, each kernel in its own entry, so this can run in parallel.
    ParallelFor(Count(), outputWidth, [&](int k) {
        forEachNeighbour(k, [&](int neighbour, int bit) {
            if (ShouldSoften(k, neighbour)) softened[std::size_t(k)] |= std::uint16_t(bit);
        });
    });
    // Runs in one thread, as each finding changes two kernels. If two neighbours both complain,
    // each is raised twice, to 1.21 times its tolerance. Nothing lowers a tolerance again, so it
    // grows from round to round.
    for (int k = 0; k < Count(); k++)
        forEachNeighbour(k, [&](int neighbour, int bit) {
            if (!(softened[std::size_t(k)] & bit)) return;
            kernels[std::size_t(k)].tolerance *= 1.1f;
            kernels[std::size_t(neighbour)].tolerance *= 1.1f;
        });
}

/// Each kernel goes halfway to the middle of its neighbours, and stays near that of its cell.
void Downscaling::SmoothPlaces() {
    // All averages are taken before any kernel moves, or later ones would mix old and new places.
    std::vector<Vector2> middles(kernels.size());
    for (int k = 0; k < Count(); k++) {
        int x = k % outputWidth, y = k / outputWidth;
        float count = 0;
        auto add = [&](bool isThere, int neighbour) {
            if (!isThere) return;
            middles[std::size_t(k)] += kernels[std::size_t(neighbour)].middle;
            count++;
        };
        // Only the four neighbours at the sides count, and at the edges those that exist.
        add(y > 0, k - outputWidth);
        add(y < outputHeight - 1, k + outputWidth);
        add(x > 0, k - 1);
        add(x < outputWidth - 1, k + 1);
        if (count > 0) middles[std::size_t(k)] /= count;
    }
    PrintElapsedTime(" - CStep1() ");
    for (int k = 0; k < Count(); k++) {
        Vector2& middle = kernels[std::size_t(k)].middle;
        Vector2 cell = MiddleOfCell(k);
        middle = (middles[std::size_t(k)] + middle) / 2;
        // At most a quarter of a cell away: with rx = 4 the first kernel stays between 0.5 and
        // 2.5.
        middle = {std::clamp(middle.x, cell.x - rx / 4, cell.x + rx / 4),
                  std::clamp(middle.y, cell.y - ry / 4, cell.y + ry / 4)};
    }
}

/// Whether a kernel reaches too far toward its neighbour, or meets it along a jagged line. Then both are to
/// be less strict about colours.
bool Downscaling::ShouldSoften(int k, int neighbour) const {
    // Vectors too short to have a direction become 0 instead of being divided by almost nothing.
    auto normalizeSafe = [](Vector2 v) { return SquaredLength(v) <= 1e-8f ? Vector2() : v / Length(v); };
    auto divide = [](float a, float b) { return b > 0 ? a / b : a; };
    Vector2Int from = CellOf(k), to = CellOf(neighbour);
    Vector2 d{float(to.x - from.x), float(to.y - from.y)}, edge;
    Range range = RangeOf(k), otherRange = RangeOf(neighbour);
    float reach = 0, overlap = 0;
    ForEachPixel(k, [&](int x, int y, std::size_t slot) {
        float own = posteriors[slot], other = PosteriorAt(neighbour, otherRange, x, y);
        float right = PosteriorAt(k, range, x + 1, y), above = PosteriorAt(k, range, x, y + 1);
        // Only pixels on the neighbour's side of the middle count; the others would give a
        // negative product and are set to 0.
        reach += own * std::max(Dot(d, Vector2{float(x), float(y)} - kernels[std::size_t(k)].middle), 0.f);
        overlap += own * other;
        // The kernel's part of what the two hold together at this pixel. Below, edge adds up how
        // it changes toward the next pixel in x and y; beyond the window PosteriorAt gives 0, so
        // the last column and row need no special case.
        float share = divide(own, own + other);
        edge += Vector2{divide(right, other + right) - share, divide(above, other + above) - share};
    });
    // The cosine of 25 degrees.
    constexpr float cosine25 = 0.9063077f;
    return reach > 0.2f * rx || (overlap < 0.08f && Dot(normalizeSafe(d), normalizeSafe(edge)) < cosine25);
}

Image Downscaling::CreateOutputImage() const {
    Image result(outputWidth, outputHeight, PixelFormat::Rgb8);
    ParallelFor(Count(), outputWidth, [&](int k) {
        Vector3 color;
        float sum = 0;
        ForEachPixel(k, [&](int x, int y, std::size_t slot) {
            color += ColorAt(x, y) * weights[slot];
            sum += weights[slot];
        });
        // Without any weight the kernel's own colour is used. That is so for all kernels when
        // there was no round at all, and the result is then an even grey.
        color = sum > 0 ? color / sum : kernels[std::size_t(k)].color;
        result.SetPixel(k % outputWidth, k / outputWidth, Color32(Color{color.x, color.y, color.z, 1}));
    });
    return result;
}

}  // namespace

Ref<Texture2D> ContentAdaptiveDonwscaling::Downscale2(const Ref<Texture2D>& input, int width, int height,
                                                      int iteration) {
    const Image& pixels = input->Pixels();
    // Enlarging is refused too, so rx and ry are at least 1 and each cell holds at least one
    // pixel's width and height.
    if (width < 1 || height < 1 || width > pixels.Width() || height > pixels.Height())
        throw ArgumentOutOfRangeError("ContentAdaptiveDonwscaling.Downscale: " + std::to_string(width) +
                                      " x " + std::to_string(height));
    Downscaling work(pixels, width, height);
    // The MStep and CStep of the last round no longer change the weights, so the picture shows the
    // kernels as they were at the last EStep.
    for (int i = 0; i < iteration; i++) {
        work.EStep();
        work.PrintElapsedTime(" - EStep() ");
        work.MStep();
        work.PrintElapsedTime(" - MStep() ");
        work.CStep();
        work.PrintElapsedTime(" - CStep() ");
    }
    Image result = work.CreateOutputImage();
    work.PrintElapsedTime(" - CreateOutputImage()");
    return New<Texture2D>(std::move(result), Texture2D::Mips::None);
}

}  // namespace Zelk
