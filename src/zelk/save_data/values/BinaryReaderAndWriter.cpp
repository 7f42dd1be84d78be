#include "zelk/save_data/values/BinaryReaderAndWriter.h"

#include "engine/base/Demangle.h"
#include "engine/base/Errors.h"
#include "engine/math/Vector.h"

namespace Zelk {
namespace {

/// Vectors that are nearer to each other count as equal.
constexpr float leastDistance = 1e-5f;

template <class V>
bool IsSame(const V& a, const V& b) {
    return a == b;
}
bool IsSame(const Vector2& a, const Vector2& b) {
    float x = a.x - b.x, y = a.y - b.y;
    return x * x + y * y < leastDistance * leastDistance;
}

template <class V>
std::pair<const std::type_index, BinaryReaderAndWriter::Handler> HandlerOf() {
    return {typeid(V), [](BinaryReaderAndWriter& brw, void* current, const void* previous) {
                V& value = *static_cast<V*>(current);
                if (!brw.bw) {
                    value = brw.Read<V>();
                    return true;
                }
                if (IsSame(value, *static_cast<const V*>(previous))) return false;
                brw.Write(brw.mark);
                brw.Write(value);
                return true;
            }};
}

auto& Accepters() {
    static std::unordered_map<std::type_index, BinaryReaderAndWriter::Handler> handlers{
        HandlerOf<std::uint8_t>(), HandlerOf<std::int32_t>(), HandlerOf<float>(), HandlerOf<Vector2>()};
    return handlers;
}

}  // namespace

bool BinaryReaderAndWriter::IsAcceptedType(std::type_index type) { return Accepters().contains(type); }

void BinaryReaderAndWriter::Register(std::type_index type, Handler func) {
    if (!Accepters().emplace(type, std::move(func)).second)
        throw ArgumentError("BinaryReaderAndWriter: there is a handler already for " + Demangle(type.name()));
}

bool BinaryReaderAndWriter::Accept(std::type_index type, void* current, const void* previous) {
    auto found = Accepters().find(type);
    if (found == Accepters().end()) throw ArgumentError("Nothing ValueUpdater : " + Demangle(type.name()));
    return found->second(*this, current, previous);
}

}  // namespace Zelk
