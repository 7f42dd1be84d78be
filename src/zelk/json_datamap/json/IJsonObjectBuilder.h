#pragma once

#include <string>
#include <string_view>

#include "zelk/json_datamap/Fwd.h"

namespace Zelk {

/// Hears what a parser reads, in the order of the text, and makes something of it.
class IJsonObjectBuilder {
public:
    virtual ~IJsonObjectBuilder() = default;

    virtual void BeginArray() = 0;
    virtual void EndArray() = 0;
    /// In place of a begin and an end.
    virtual void EmptyArray() = 0;
    virtual void BeginObject() = 0;
    virtual void EndObject() = 0;
    virtual void EmptyObject() = 0;
    /// The name of the member whose value comes next.
    virtual void Label(std::string name) = 0;

    virtual void String(std::string value) = 0;
    /// `text` is the number as it is written, with digits that a double may lack. What is too large is
    /// infinite.
    virtual void Number(double value, std::string_view text) = 0;
    virtual void Bool(bool value) = 0;
    virtual void Null() = 0;
};

}  // namespace Zelk
