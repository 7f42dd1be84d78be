#include "zelk/json_datamap/json/Json.h"

#include "zelk/json_datamap/json/DefaultJsonObjectBuilder.h"
#include "zelk/json_datamap/json/JsonParser.h"

namespace Zelk {

JsonValue Json::Parse(std::string_view text) {
    DefaultJsonObjectBuilder builder;
    JsonParser().InitText(text).Parse(builder);
    return builder.GetResult();
}

void Json::Read(std::string_view text, DataClassJsonObjectBuilder& builder, const ValueType& type,
                void* value) {
    JsonParser().InitText(text).Parse(builder);
    builder.GetResult(type, value);
}

}  // namespace Zelk
