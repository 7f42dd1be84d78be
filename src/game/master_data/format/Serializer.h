#pragma once

#include "game/master_data/format/Formatter.h"
#include "game/master_data/format/Lz4Blocks.h"
#include "game/master_data/format/MessagePackReader.h"
#include "game/master_data/format/MessagePackWriter.h"

namespace MasterData {

/// How values are written and read.
struct SerializerOptions {
    ResolverPointer resolver = StandardResolver::Instance();
    /// Long values are written packed, and packed ones are read.
    bool usesLz4Blocks = false;

    /// The options of all calls that are given no others. Main thread only.
    static SerializerOptions& Default();

    /// Throws an InvalidOperationError when the resolver has no formatter for T.
    template <class T>
    const IFormatter<T>& GetFormatter() const {
        return static_cast<const IFormatter<T>&>(Get(typeid(T)));
    }

private:
    const FormatterBase& Get(const std::type_info& type) const;
};

template <class T>
void Serialize(MessagePackWriter& writer, const T& value, const SerializerOptions& options) {
    const IFormatter<T>& formatter = options.GetFormatter<T>();
    if (!options.usesLz4Blocks) return formatter.Serialize(writer, &value, options);
    MessagePackWriter plain;
    formatter.Serialize(plain, &value, options);
    Lz4Blocks::Write(writer, plain.Bytes());
}

/// False for nil.
template <class T>
bool Deserialize(MessagePackReader& reader, T& value, const SerializerOptions& options) {
    const IFormatter<T>& formatter = options.GetFormatter<T>();
    if (options.usesLz4Blocks) {
        if (std::optional<std::string> plain = Lz4Blocks::TryRead(reader)) {
            MessagePackReader inner(*plain);
            return formatter.Deserialize(inner, value, options);
        }
    }
    return formatter.Deserialize(reader, value, options);
}

}  // namespace MasterData
