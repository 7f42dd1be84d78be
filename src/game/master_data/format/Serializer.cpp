/*
 * Holds the shared options and finds formatters by run-time type. GetFormatter casts what Get
 * returns without a check, so a resolver must file each formatter under exactly the type it
 * serves.
 */
#include "game/master_data/format/Serializer.h"

#include "engine/base/Demangle.h"
#include "engine/base/Errors.h"

namespace MasterData {

SerializerOptions& SerializerOptions::Default() {
    static SerializerOptions options;
    return options;
}

const FormatterBase& SerializerOptions::Get(const std::type_info& type) const {
    if (const FormatterBase* formatter = resolver->Find(type)) return *formatter;
    throw Engine::InvalidOperationError("No formatter serves the type " + Engine::Demangle(type.name()) +
                                        ".");
}

}  // namespace MasterData
