#pragma once

#include <array>
#include <map>
#include <vector>

#include "engine/base/Errors.h"
#include "zelk/save_data/values/BinaryReaderAndWriter.h"

namespace Zelk {

/// A value somewhere in an object that is recorded.
struct SerialLeaf {
    std::string key;  // "place.x", "wheels[2]"
    std::type_index type;
    Function<void*(void* object)> find;
};

/// Which elements of an array are recorded; the end is not.
struct SerialAttribute {
    int arrayStart = 0;
    int arrayEnd = 0;
};

/// One field that is recorded. Classes list theirs in a static table `serial`, which also serves for fields
/// of that class:
///
///     static inline const std::vector<SerialField<Train>> serial{
///         {"speed", &Train::speed}, {"doors", &Train::doors, {0, 4}}};
template <class T>
class SerialField {
public:
    /// Of the class itself or of one of its bases.
    template <class C, class V>
    SerialField(const std::string& name, V C::* field, SerialAttribute attr = {})
        : addLeaves([=](std::vector<SerialLeaf>& leaves) {
              auto find = [field](void* object) -> void* { return &(static_cast<T*>(object)->*field); };
              Flatten<V>(leaves, name, find, attr);
          }) {}
    /// Of the types that have a handler by now.
    std::vector<SerialLeaf> Leaves() const {
        std::vector<SerialLeaf> leaves;
        addLeaves(leaves);
        return leaves;
    }

private:
    /// Fields of any other type are not recorded.
    template <class V>
    static void Flatten(std::vector<SerialLeaf>& leaves, const std::string& key, Function<void*(void*)> find,
                        SerialAttribute attr) {
        if (BinaryReaderAndWriter::IsAcceptedType(typeid(V))) {
            leaves.push_back({key, typeid(V), std::move(find)});
        } else if constexpr (std::is_bounded_array_v<V>) {
            for (int i = attr.arrayStart; i < attr.arrayEnd; i++) {
                if (i < 0 || std::size_t(i) >= std::extent_v<V>) ThrowTooShort(key);
                Flatten<std::remove_extent_t<V>>(
                    leaves, key + "[" + std::to_string(i) + "]",
                    [find, i](void* object) -> void* { return &(*static_cast<V*>(find(object)))[i]; }, attr);
            }
        } else if constexpr (requires(V& list) { list.at(0); }) {
            for (int i = attr.arrayStart; i < attr.arrayEnd; i++)
                Flatten<typename V::value_type>(
                    leaves, key + "[" + std::to_string(i) + "]",
                    [find, i](void* object) -> void* {
                        return &static_cast<V*>(find(object))->at(std::size_t(i));
                    },
                    attr);
        } else if constexpr (requires { V::serial; }) {
            for (const SerialField<V>& field : V::serial)
                for (const SerialLeaf& leaf : field.Leaves())
                    leaves.push_back(
                        {key + "." + leaf.key, leaf.type,
                         [find, inner = leaf.find](void* object) { return inner(find(object)); }});
        }
    }

    [[noreturn]] static void ThrowTooShort(const std::string& key) {
        throw ArgumentError("SerialField: the array '" + key +
                            "' has fewer elements than are to be recorded.");
    }

    Function<void(std::vector<SerialLeaf>&)> addLeaves;
};

/// The part of SerialData that does not depend on the class.
class SerialStream {
public:
    void PrintMapping() const;

protected:
    void Add(const SerialLeaf& leaf);
    void WriteHeader(std::shared_ptr<ByteStream> bw);
    void WriteChanges(void* current, void* previous);
    void ReadHeader(std::shared_ptr<ByteStream> br);
    void ReadChanges(void* current);

private:
    std::string MakeHeader() const;

    std::vector<SerialLeaf> leaves;  // By index.
    std::map<std::string, int> indicesByKey;
    std::map<int, int> indicesFromStream;
    BinaryReaderAndWriter brw;
};

/// Records an object over and over, and plays it back. Of each snapshot only the changes are kept. Streams
/// name their fields, so a class may list them in another order later; there are at most 255 values.
///
///     SerialData<Train> recorder;
///     recorder.StartWrite(file);
///     for (each frame) recorder.Value = train, recorder.Write();
template <class T>
class SerialData : public SerialStream {
public:
    SerialData() {
        for (const SerialField<T>& field : T::serial)
            for (const SerialLeaf& leaf : field.Leaves()) Add(leaf);
    }

    /// What is written next, with all its fields; or what was read last.
    T Value{};

    void StartWrite(std::shared_ptr<ByteStream> bw) {
        Data = Value = T{};
        WriteHeader(std::move(bw));
    }
    /// Writes `Value`, which then holds the snapshot before: set all its fields again before the next call.
    void Write() {
        WriteChanges(&Value, &Data);
        std::swap(Data, Value);
    }
    /// Throws a KeyNotFoundError when the stream has a field that this class lacks.
    void StartRead(std::shared_ptr<ByteStream> br) {
        Data = Value = T{};
        ReadHeader(std::move(br));
    }
    /// Throws an EndOfStreamError when there is nothing more.
    void Read() { ReadChanges(&Value); }

private:
    T Data{};  // The previous snapshot.
};

}  // namespace Zelk
