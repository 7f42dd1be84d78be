#pragma once

#include <typeindex>

#include "engine/base/Function.h"
#include "zelk/core/Fwd.h"
#include "zelk/core/collections/ByteStream.h"

namespace Zelk {

/// Reads and writes values of the types that have a handler: bytes, ints, floats and 2D vectors, and whatever
/// else is registered. Writes only what has changed.
class BinaryReaderAndWriter {
public:
    /// Writes `mark` and the current value if it differs from the previous one, or reads it. True when it
    /// did.
    using Handler = Function<bool(BinaryReaderAndWriter& brw, void* current, const void* previous)>;

    static bool IsAcceptedType(std::type_index type);
    /// Once for each type; throws an ArgumentError the second time.
    static void Register(std::type_index type, Handler func);
    /// Throws an ArgumentError when the type has no handler.
    bool Accept(std::type_index type, void* current, const void* previous);

    // `bw` when it writes, `br` when it reads; the other is null.
    std::shared_ptr<ByteStream> bw;
    std::shared_ptr<ByteStream> br;
    std::uint8_t mark = 0;

    // Numbers and vectors as they lie in memory, which is little-endian everywhere.
    template <class V>
    V Read() {
        V value;
        br->ReadExactly({reinterpret_cast<char*>(&value), sizeof(V)});
        return value;
    }
    template <class V>
    void Write(const V& value) {
        bw->Write({reinterpret_cast<const char*>(&value), sizeof(V)});
    }
};

}  // namespace Zelk
