#include "master_data/format/Serializer.h"

#include "engine/base/Errors.h"

namespace MasterData {

SerializerOptions& SerializerOptions::Default() {
    static SerializerOptions options;
    return options;
}

const FormatterBase& SerializerOptions::Get(const std::type_info& type) const {
    if (const FormatterBase* formatter = resolver->Find(type)) return *formatter;
    throw Engine::InvalidOperationError(std::string("No formatter serves the type ") + type.name() + ".");
}

}  // namespace MasterData
