/*
 * Translates whole numbers, flags and texts between C++ values and MessagePack, and finds the
 * formatter for a type. Resolvers answer by exact type: a list looks through its own entries, a
 * composite asks its members in turn, and the interning one answers for texts itself and passes
 * other types on. Nil is no error to the formatters here: reading it returns false and leaves the
 * value as it was.
 */
#include "game/master_data/format/Formatter.h"

#include "game/master_data/RowText.h"
#include "game/master_data/format/MessagePackReader.h"
#include "game/master_data/format/MessagePackWriter.h"

namespace MasterData {

namespace {

class IntegerFormatter final : public IFormatter<std::int32_t> {
    void Serialize(MessagePackWriter& writer, const std::int32_t* value,
                   const SerializerOptions&) const override {
        value ? writer.WriteInteger(*value) : writer.WriteNil();
    }
    bool Deserialize(MessagePackReader& reader, std::int32_t& value,
                     const SerializerOptions&) const override {
        if (reader.TryReadNil()) return false;
        value = reader.ReadInteger();
        return true;
    }
};

class FlagFormatter final : public IFormatter<bool> {
    void Serialize(MessagePackWriter& writer, const bool* value, const SerializerOptions&) const override {
        value ? writer.WriteFlag(*value) : writer.WriteNil();
    }
    bool Deserialize(MessagePackReader& reader, bool& value, const SerializerOptions&) const override {
        if (reader.TryReadNil()) return false;
        value = reader.ReadFlag();
        return true;
    }
};

/// An absent text and nil are the same.
class TextFormatter final : public IFormatter<RowText> {
public:
    explicit TextFormatter(bool interns) : interns(interns) {}

private:
    void Serialize(MessagePackWriter& writer, const RowText* value, const SerializerOptions&) const override {
        // A null pointer and an absent text become nil, while "" is written as a text of length 0,
        // so absent and empty stay apart when read back.
        value && !value->IsAbsent() ? writer.WriteText(*value) : writer.WriteNil();
    }
    bool Deserialize(MessagePackReader& reader, RowText& value, const SerializerOptions&) const override {
        if (reader.TryReadNil()) return false;
        // The view points into the reader's data, so the RowText must hold the letters itself.
        std::string_view text = reader.ReadText();
        value = interns ? RowText::Interned(text) : RowText(text);
        return true;
    }

    bool interns;
};

}  // namespace

const FormatterBase* CompositeResolver::Find(const std::type_info& type) const {
    for (const ResolverPointer& member : members)
        if (const FormatterBase* formatter = member->Find(type)) return formatter;
    return nullptr;
}

const FormatterBase* ListResolver::Find(const std::type_info& type) const {
    // Add pairs the typeid of T with an IFormatter<T>; the unchecked cast in GetFormatter relies
    // on that pair.
    for (const Entry& entry : entries)
        if (entry.type == type) return entry.formatter.get();
    return nullptr;
}

const ResolverPointer& StandardResolver::Instance() {
    // Made with `new`, since make_shared could not reach the private constructor.
    static const ResolverPointer instance(new StandardResolver);
    return instance;
}

StandardResolver::StandardResolver() {
    Add<RowText>(std::make_unique<TextFormatter>(false));
    Add<std::int32_t>(std::make_unique<IntegerFormatter>());
    Add<bool>(std::make_unique<FlagFormatter>());
}

const FormatterBase* InterningResolver::Find(const std::type_info& type) const {
    // One for all interning resolvers, so the pointer outlives the resolver that gave it.
    static const TextFormatter texts(true);
    return type == typeid(RowText) ? &texts : inner->Find(type);
}

}  // namespace MasterData
