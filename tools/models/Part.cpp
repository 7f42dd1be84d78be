#include "Part.h"

namespace ModelTool {
namespace {

constexpr float farthest = 10000;

Vector3 ReadGround(const Data& data) {
    std::vector<float> numbers = ReadNumbers(data, 2, 3);
    return numbers.size() == 2 ? Vector3{numbers[0], 0, numbers[1]}
                               : Vector3{numbers[0], numbers[1], numbers[2]};
}

}  // namespace

float ReadNumber(const Data& data) {
    double number = data.AsNumber();
    if (!(std::abs(number) <= farthest)) data.Fail("this number is out of range");
    return float(number);
}

std::vector<float> ReadNumbers(const Data& data, std::size_t least, std::size_t most) {
    if (!data.IsList() || data.Count() < least || data.Count() > most)
        data.Fail("a list of " + std::to_string(least) +
                  (most == least ? "" : " to " + std::to_string(most)) + " numbers is wanted here");
    std::vector<float> numbers;
    for (const Data& item : data.Items()) numbers.push_back(ReadNumber(item));
    return numbers;
}

const Data* Part::TryFind(std::string_view word) const {
    known.emplace(word);
    const Data* found = words.TryFind(word);
    return found && !found->IsNone() ? found : nullptr;
}

float Part::Number(std::string_view word, float otherwise) const {
    const Data* found = TryFind(word);
    return found ? ReadNumber(*found) : otherwise;
}

int Part::Count(std::string_view word, int otherwise) const {
    const Data* found = TryFind(word);
    if (!found) return otherwise;
    std::int64_t number = found->AsInteger();
    if (number < 0 || number > 1000) found->Fail("a number from 0 to 1000 is wanted here");
    return int(number);
}

bool Part::Flag(std::string_view word, bool otherwise) const {
    const Data* found = TryFind(word);
    return found ? found->AsBool() : otherwise;
}

std::string Part::Text(std::string_view word, const std::string& otherwise) const {
    const Data* found = TryFind(word);
    return found ? found->AsText() : otherwise;
}

Vector3 Part::Vector(std::string_view word, Vector3 otherwise) const {
    const Data* found = TryFind(word);
    if (!found) return otherwise;
    std::vector<float> numbers = ReadNumbers(*found, 3, 3);
    return {numbers[0], numbers[1], numbers[2]};
}

std::vector<float> Part::Numbers(std::string_view word, std::size_t least) const {
    const Data* found = TryFind(word);
    return found ? ReadNumbers(*found, least, 1000) : std::vector<float>();
}

std::vector<Vector2> Part::Points(std::string_view word, std::size_t least) const {
    std::vector<Vector2> points;
    const Data* found = TryFind(word);
    if (!found) Fail("\"" + std::string(word) + "\" is missing here");
    for (const Data& item : found->Items()) {
        std::vector<float> numbers = ReadNumbers(item, 2, 2);
        points.push_back({numbers[0], numbers[1]});
    }
    if (points.size() < least) found->Fail("at least " + std::to_string(least) + " points are wanted here");
    return points;
}

Paint Part::ReadPaint(const Data& data) const {
    const std::string& name = data.AsText();
    auto alias = aliases.find(name);
    const Paint* paint = kit.GetPaints().TryFind(alias == aliases.end() ? name : alias->second);
    if (!paint) data.Fail("no paint \"" + (alias == aliases.end() ? name : alias->second) + "\"");
    return *paint;
}

Paint Part::GetPaint(std::string_view word, const std::string& otherwise) const {
    const Data* found = TryFind(word);
    return found ? ReadPaint(*found) : kit[otherwise];
}

std::vector<Paint> Part::GetPaints(std::string_view word, const std::string& otherwise) const {
    const Data* found = TryFind(word);
    if (!found || !found->IsList()) return {GetPaint(word, otherwise)};
    std::vector<Paint> paints;
    for (const Data& item : found->Items()) paints.push_back(ReadPaint(item));
    if (paints.empty()) found->Fail("a paint is wanted here");
    return paints;
}

Path Part::GetPath(std::string_view word, bool isClosed) const {
    const Data* found = TryFind(word);
    if (!found) Fail("\"" + std::string(word) + "\" is missing here");
    const std::vector<Data>& items = found->Items();
    std::vector<Vector3> points;
    for (std::size_t i = 0; i < items.size(); i++) {
        const Data* curve = items[i].TryFind("curve");
        if (!curve) {
            points.push_back(ReadGround(items[i]));
            continue;
        }
        bool isLast = i + 1 == items.size();
        if (i == 0 || (isLast && !isClosed) || curve->Count() != 2)
            curve->Fail("a curve has two points and stands between others");
        Vector3 end = ReadGround(items[isLast ? 0 : i + 1]);
        AddCurve(points, points.back(), ReadGround(curve->Items()[0]), ReadGround(curve->Items()[1]), end);
        // The point after the curve adds itself.
        points.pop_back();
    }
    for (std::size_t i = 0; i < points.size(); i++)
        if ((i > 0 || isClosed) &&
            Distance(points[i], points[(i + points.size() - 1) % points.size()]) < 0.01f)
            found->Fail("two points in a row are the same");
    if (points.size() < (isClosed ? 3 : 2)) found->Fail("the way needs more points");
    return Path(std::move(points), isClosed);
}

void Part::CheckWords() const {
    for (const Data& word : words.Items())
        if (!known.contains(word.Name())) word.Fail("this part knows no \"" + word.Name() + "\"");
}

}  // namespace ModelTool
