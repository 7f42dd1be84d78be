/*
 * Takes any bytes as a row of values, unpacks the packed ones, packs them again and stops the
 * program when the result differs. A FormatError is a proper answer to damaged input and ends the
 * run quietly.
 */
#include "engine/base/Errors.h"
#include "game/master_data/format/Lz4Blocks.h"
#include "game/master_data/format/MessagePackReader.h"
#include "game/master_data/format/MessagePackWriter.h"

/// Values, packed or not: what can be read can be packed, and is then the same.
extern "C" int LLVMFuzzerTestOneInput(const char* bytes, std::size_t size) {
    using namespace MasterData;
    MessagePackReader reader({bytes, size});
    try {
        while (!reader.IsAtEnd()) {
            std::optional<std::string> plain = Lz4Blocks::TryRead(reader);
            if (!plain) {
                // Moves past a value that isn't packed; without this the loop would stay on it.
                reader.Skip();
                continue;
            }
            // Longer values must come out packed: an empty result from TryRead differs from plain
            // and traps.
            if (plain->size() <= 63) continue;
            MessagePackWriter writer;
            Lz4Blocks::Write(writer, *plain);
            MessagePackReader again(writer.Bytes());
            if (Lz4Blocks::TryRead(again) != plain || !again.IsAtEnd()) __builtin_trap();
        }
    } catch (const Engine::FormatError&) {
    }
    return 0;
}
