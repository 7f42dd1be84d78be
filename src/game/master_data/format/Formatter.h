#pragma once

#include <memory>
#include <typeinfo>
#include <vector>

#include "game/master_data/Fwd.h"

namespace MasterData {

struct SerializerOptions;

class FormatterBase {
public:
    virtual ~FormatterBase() = default;
};

/// Writes and reads values of one type. Holds nothing of a call, so one serves all threads.
template <class T>
class IFormatter : public FormatterBase {
public:
    /// A null value is written as nil.
    virtual void Serialize(MessagePackWriter& writer, const T* value,
                           const SerializerOptions& options) const = 0;
    /// False for nil. Otherwise the value is replaced whole.
    virtual bool Deserialize(MessagePackReader& reader, T& value, const SerializerOptions& options) const = 0;
};

/// Knows the formatters of some types. Its answers last as long as the program. Any thread may ask.
class IFormatterResolver {
public:
    virtual ~IFormatterResolver() = default;

    /// Null when it does not serve exactly this type.
    template <class T>
    const IFormatter<T>* GetFormatter() const {
        return static_cast<const IFormatter<T>*>(Find(typeid(T)));
    }
    virtual const FormatterBase* Find(const std::type_info& type) const = 0;
};
using ResolverPointer = std::shared_ptr<const IFormatterResolver>;

/// Asks several in turn and takes the first answer.
class CompositeResolver final : public IFormatterResolver {
public:
    explicit CompositeResolver(std::vector<ResolverPointer> members) : members(std::move(members)) {}
    const FormatterBase* Find(const std::type_info& type) const override;

private:
    std::vector<ResolverPointer> members;
};

/// A resolver with a fixed list of formatters, made once.
class ListResolver : public IFormatterResolver {
public:
    const FormatterBase* Find(const std::type_info& type) const override;

protected:
    template <class T>
    void Add(std::unique_ptr<IFormatter<T>> formatter) {
        entries.push_back({typeid(T), std::move(formatter)});
    }

private:
    struct Entry {
        const std::type_info& type;
        std::unique_ptr<FormatterBase> formatter;
    };
    std::vector<Entry> entries;
};

/// Texts, whole numbers and flags.
class StandardResolver final : public ListResolver {
public:
    static const ResolverPointer& Instance();

private:
    StandardResolver();
};

/// Reads texts so that equal ones are one in memory; for all else it asks another resolver.
class InterningResolver final : public IFormatterResolver {
public:
    explicit InterningResolver(ResolverPointer inner) : inner(std::move(inner)) {}
    const FormatterBase* Find(const std::type_info& type) const override;

private:
    ResolverPointer inner;
};

}  // namespace MasterData
