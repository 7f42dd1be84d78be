/*
 * Gives points at nearly the same position the index of the first of them. A map from cells to
 * points holds one point for each place found so far; a new point is compared with those in the
 * cells within reach, and either takes over an index or keeps its own and joins the map.
 */
#include "zelk/geometry/detail/PlaceNumbers.h"

#include <array>
#include <map>

namespace Zelk::Detail {

std::vector<int> NumberPlaces(const std::vector<Vector3>& points) {
    float largest = 0;
    for (Vector3 point : points)
        for (int axis = 0; axis < 3; axis++)
            if (std::isfinite(point[axis])) largest = std::max(largest, std::abs(point[axis]));
    // Points lie in cells that are larger than what counts as the same place, so at most eight must be
    // searched.
    double rounding = double(largest) * 1e-5 + 1e-30, cell = rounding * 8;
    using Cell = std::array<int, 3>;
    // Several places can share a cell, hence a multimap. A cell is 8e-5 of the largest coordinate,
    // so cell numbers stay within about 12500 either way and fit an int.
    std::multimap<Cell, int> found;

    std::vector<int> numbers(points.size());
    for (int i = 0; i < int(points.size()); i++) {
        Vector3 point = points[std::size_t(i)];
        numbers[std::size_t(i)] = i;
        // Such a point has no cell. It keeps its own index and matches nothing, not even an equal
        // one.
        if (!std::isfinite(point.x + point.y + point.z)) continue;
        auto cellOf = [&](double offset) {
            return Cell{int(std::floor((point.x + offset) / cell)),
                        int(std::floor((point.y + offset) / cell)),
                        int(std::floor((point.z + offset) / cell))};
        };
        Cell low = cellOf(-rounding), high = cellOf(rounding);
        auto search = [&] {
            for (int x = low[0]; x <= high[0]; x++)
                for (int y = low[1]; y <= high[1]; y++)
                    for (int z = low[2]; z <= high[2]; z++)
                        for (auto [each, end] = found.equal_range({x, y, z}); each != end; each++)
                            if (Distance(points[std::size_t(each->second)], point) <= rounding)
                                return each->second;
            return i;
        };
        numbers[std::size_t(i)] = search();
        // Only the first point of a place is entered, so closeness does not chain: of three points
        // in a line at 0, 0.9 and 1.8 roundings, the second joins the first, but the third gets
        // its own number.
        if (numbers[std::size_t(i)] == i) found.emplace(cellOf(0), i);
    }
    return numbers;
}

}  // namespace Zelk::Detail
