#pragma once

#include <vector>

#include "engine/base/Value.h"
#include "zelk/json_datamap/json/IJsonObjectBuilder.h"

namespace Zelk {

/// Gives described objects what a text says about their members. What it does not mention stays as it is, and
/// what the class does not know is passed over, as are references and members that cannot be set. Members of
/// an object behind a pointer stand alone, or below the name of their class.
///
/// A text may stand for a number, a flag or an enumeration and the other way round, as long as it says one:
/// "12" or 12.0 for an int, but not 12.5. Null empties texts and pointers and leaves all else as it is. A
/// mistake is logged and ends the reading of the object that it is in. A member that stands twice in one
/// object throws a FormatError, as does a text about something else.
class DataClassJsonObjectBuilder : public IJsonObjectBuilder {
public:
    virtual void GetResult(const ValueType& type, void* value) const { Read(type, value, true); }

    void BeginArray() override { open.push_back({Data::List(), {}}); }
    void EndArray() override { Close(); }
    void EmptyArray() override { Add(Data::List()); }
    void BeginObject() override { open.push_back({Data::Map(), {}}); }
    void EndObject() override { Close(); }
    void EmptyObject() override { Add(Data::Map()); }
    void Label(std::string name) override { open.back().label = std::move(name); }
    void String(std::string value) override { Add(Data::Text(std::move(value), true)); }
    void Number(double value, std::string_view text) override;
    void Bool(bool value) override { Add(Data::Text(value ? "true" : "false")); }
    void Null() override { Add(Data()); }

protected:
    void Read(const ValueType& type, void* value, bool logsMistakes) const;

private:
    struct Container {
        Data values;
        std::string label;  // Of the member that comes next.
    };

    void Add(Data value);
    void Close();

    Data root;
    std::vector<Container> open;  // The innermost last.
};

/// The same for a value that is a pattern: new elements of a list start as copies of its first one, and new
/// objects behind pointers as copies of the old ones. Each mistake throws a FormatError.
class AnonymousTypeJsonObjectBuilder final : public DataClassJsonObjectBuilder {
public:
    void GetResult(const ValueType& type, void* value) const override { Read(type, value, false); }
};

}  // namespace Zelk
