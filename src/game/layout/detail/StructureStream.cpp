#include "game/layout/detail/StructureStream.h"

#include <cmath>
#include <cstring>
#include <unordered_map>
#include <variant>

#include "engine/base/Errors.h"
#include "engine/base/Log.h"

using namespace Engine;

namespace {

using Structures = LayoutModeSaveDataManager::Structures;

// Some 100,000 structures.
constexpr std::size_t mostBytes = 1 << 23;
constexpr int mostMembers = 16;
constexpr int mostDepth = 4;

enum class RecordKind : std::uint8_t {
    Header = 0,
    ObjectOfKnownClass = 1,
    ObjectOfSystemClass = 4,
    Object = 5,
    Array = 7,
    Reference = 9,
    Null = 10,
    End = 11,
    Library = 12,
    FewNulls = 13,
    ManyNulls = 14,
};
enum class MemberKind : std::uint8_t { Primitive = 0, SystemClass = 3, Class = 4 };
enum class PrimitiveKind : std::uint8_t { Int32 = 8, Int64 = 9, Single = 11 };

// Writing.

constexpr std::int32_t library = 2;

struct MemberPlan {
    std::string_view name;
    /// Empty for primitives.
    std::string_view className;
    PrimitiveKind primitive = {};
};

class StructureWriter {
public:
    std::vector<std::uint8_t> Write(const Structures& structures) {
        constexpr std::int32_t root = 1, list = 3, array = 4, firstItem = 5;
        std::int32_t count = std::int32_t(structures.items.size());

        Put(RecordKind::Header);
        for (std::int32_t value : {root, -1, 1, 0}) Put(value);
        Put(RecordKind::Library);
        Put(library);
        Put(std::string_view("Railway"));

        Begin(root, "Structures", {{"items", "List"}});
        Refer(list);
        Begin(list, "List",
              {{"_items", "Item[]"},
               {"_size", "", PrimitiveKind::Int32},
               {"_version", "", PrimitiveKind::Int32}});
        Refer(array);
        Put(count);
        Put(0);

        Put(RecordKind::Array);
        Put(array);
        Put(std::uint8_t(0));  // With one dimension.
        Put(1);
        Put(count);
        Put(MemberKind::Class);
        Put(std::string_view("Item"));
        Put(library);
        for (std::int32_t i = 0; i < count; i++) Refer(firstItem + i);

        for (std::int32_t i = 0; i < count; i++) {
            const Structures::Item& item = structures.items[std::size_t(i)];
            if (i == 0)
                Begin(firstItem, "Item",
                      {{"id", "", PrimitiveKind::Int32},
                       {"uniqueId", "", PrimitiveKind::Int64},
                       {"onUniqueId", "", PrimitiveKind::Int64},
                       {"position", "Vector3"},
                       {"rotation", "", PrimitiveKind::Single},
                       {"normal", "Vector3"}});
            else
                BeginAnother(firstItem + i, firstItem);
            Put(item.id);
            Put(item.uniqueId);
            Put(item.onUniqueId);
            PutVector(item.position);
            Put(item.rotation);
            PutVector(item.normal);
        }
        Put(RecordKind::End);
        return std::move(bytes);
    }

private:
    template <class V>
        requires(std::is_arithmetic_v<V> || std::is_enum_v<V>)
    void Put(V value) {
        auto raw = std::bit_cast<std::array<std::uint8_t, sizeof(V)>>(value);
        bytes.insert(bytes.end(), raw.begin(), raw.end());
    }
    /// Short enough for a length of one byte.
    void Put(std::string_view text) {
        Put(std::uint8_t(text.size()));
        bytes.insert(bytes.end(), text.begin(), text.end());
    }
    void Refer(std::int32_t id) {
        Put(RecordKind::Reference);
        Put(id);
    }
    void Begin(std::int32_t id, std::string_view className, std::initializer_list<MemberPlan> members) {
        Put(RecordKind::Object);
        Put(id);
        Put(className);
        Put(std::int32_t(members.size()));
        for (const MemberPlan& member : members) Put(member.name);
        for (const MemberPlan& member : members)
            Put(member.className.empty() ? MemberKind::Primitive : MemberKind::Class);
        for (const MemberPlan& member : members) {
            if (member.className.empty()) {
                Put(member.primitive);
                continue;
            }
            Put(member.className);
            Put(library);
        }
        Put(library);
    }
    void BeginAnother(std::int32_t id, std::int32_t first) {
        Put(RecordKind::ObjectOfKnownClass);
        Put(id);
        Put(first);
    }
    /// Values inside an object have ids below 0.
    void PutVector(Vector3 vector) {
        std::int32_t id = --lastValue;
        if (id == -1)
            Begin(id, "Vector3",
                  {{"x", "", PrimitiveKind::Single},
                   {"y", "", PrimitiveKind::Single},
                   {"z", "", PrimitiveKind::Single}});
        else
            BeginAnother(id, -1);
        for (float value : {vector.x, vector.y, vector.z}) Put(value);
    }

    std::vector<std::uint8_t> bytes;
    std::int32_t lastValue = 0;
};

// Reading.

/// Null, a number, or another object by its id.
struct Link {
    std::int32_t id;
};
using Value = std::variant<std::monostate, std::int32_t, std::int64_t, float, Link>;

struct ClassForm {
    struct Member {
        std::string name;
        MemberKind kind;
        PrimitiveKind primitive;
    };
    std::vector<Member> members;
};
struct StoredObject {
    std::shared_ptr<const ClassForm> form;
    std::vector<Value> values;

    template <class V>
    V Get(std::string_view name) const {
        for (std::size_t i = 0; i < values.size(); i++)
            if (form->members[i].name == name)
                if (const V* value = std::get_if<V>(&values[i])) return *value;
        throw FormatError("there is no '" + std::string(name) + "'");
    }
};

/// Takes the stream apart. Nothing is believed that the stream's own length does not bear out, so what it
/// makes is never much larger than the stream.
class StructureReader {
public:
    explicit StructureReader(std::span<const std::uint8_t> stream) : rest(stream) {
        if (rest.size() > mostBytes) throw FormatError("The list of structures is too long.");
    }

    Structures Read() {
        if (Take<RecordKind>() != RecordKind::Header) Refuse();
        std::int32_t root = Take<std::int32_t>();
        Skip(12);
        for (;;) {
            auto kind = Take<RecordKind>();
            if (kind == RecordKind::End) break;
            ReadRecord(kind, 0);
        }
        return Assemble(Find(objects, Find(objects, root).Get<Link>("items").id));
    }

private:
    [[noreturn]] static void Refuse() { throw FormatError("The list of structures is damaged."); }

    template <class V>
    static const V& Find(const std::unordered_map<std::int32_t, V>& map, std::int32_t id) {
        auto found = map.find(id);
        if (found == map.end()) Refuse();
        return found->second;
    }

    std::span<const std::uint8_t> Skip(std::size_t count) {
        if (count > rest.size()) Refuse();
        auto taken = rest.first(count);
        rest = rest.subspan(count);
        return taken;
    }
    template <class V>
    V Take() {
        V value;
        std::memcpy(&value, Skip(sizeof(V)).data(), sizeof(V));
        return value;
    }
    std::string TakeText() {
        std::size_t length = 0;
        for (int shift = 0;; shift += 7) {
            auto byte = Take<std::uint8_t>();
            if (shift > 21) Refuse();
            length |= std::size_t(byte & 127) << shift;
            if (byte < 128) break;
        }
        auto text = Skip(length);
        return {text.begin(), text.end()};
    }

    void ReadRecord(RecordKind kind, int depth) {
        switch (kind) {
            case RecordKind::Library:
                Skip(4);
                TakeText();
                return;
            case RecordKind::Array:
                return ReadArray();
            default:
                ReadObject(kind, depth);
        }
    }

    std::int32_t ReadObject(RecordKind kind, int depth) {
        if (depth > mostDepth) Refuse();
        auto id = Take<std::int32_t>();
        StoredObject object;
        if (kind == RecordKind::ObjectOfKnownClass)
            object.form = Find(forms, Take<std::int32_t>());
        else if (kind == RecordKind::Object || kind == RecordKind::ObjectOfSystemClass)
            object.form = ReadForm(kind == RecordKind::Object);
        else
            Refuse();
        forms[id] = object.form;
        for (const ClassForm::Member& member : object.form->members)
            object.values.push_back(ReadValue(member, depth));
        if (!objects.emplace(id, std::move(object)).second) Refuse();
        return id;
    }

    std::shared_ptr<const ClassForm> ReadForm(bool hasLibrary) {
        auto form = std::make_shared<ClassForm>();
        TakeText();
        auto count = Take<std::int32_t>();
        if (count < 0 || count > mostMembers) Refuse();
        form->members.resize(std::size_t(count));
        for (ClassForm::Member& member : form->members) member.name = TakeText();
        for (ClassForm::Member& member : form->members) member.kind = Take<MemberKind>();
        for (ClassForm::Member& member : form->members) {
            if (member.kind == MemberKind::Primitive)
                member.primitive = Take<PrimitiveKind>();
            else
                SkipClassName(member.kind);
        }
        if (hasLibrary) Skip(4);
        return form;
    }
    void SkipClassName(MemberKind kind) {
        if (kind != MemberKind::Class && kind != MemberKind::SystemClass) Refuse();
        TakeText();
        if (kind == MemberKind::Class) Skip(4);
    }

    Value ReadValue(const ClassForm::Member& member, int depth) {
        if (member.kind == MemberKind::Primitive) {
            switch (member.primitive) {
                case PrimitiveKind::Int32:
                    return Take<std::int32_t>();
                case PrimitiveKind::Int64:
                    return Take<std::int64_t>();
                case PrimitiveKind::Single:
                    return Take<float>();
            }
            Refuse();
        }
        auto kind = Take<RecordKind>();
        while (kind == RecordKind::Library) {
            ReadRecord(kind, depth);
            kind = Take<RecordKind>();
        }
        if (kind == RecordKind::Null) return {};
        if (kind == RecordKind::Reference) return Link{Take<std::int32_t>()};
        return Link{ReadObject(kind, depth + 1)};
    }

    /// Of objects, in one dimension.
    void ReadArray() {
        auto id = Take<std::int32_t>();
        if (Take<std::uint8_t>() != 0 || Take<std::int32_t>() != 1) Refuse();
        auto length = Take<std::int32_t>();
        SkipClassName(Take<MemberKind>());
        std::vector<std::int32_t> elements;
        while (length > 0) {
            auto kind = Take<RecordKind>();
            std::int32_t count = 1;
            if (kind == RecordKind::Library) {
                ReadRecord(kind, 0);
                continue;
            }
            if (kind == RecordKind::FewNulls)
                count = Take<std::uint8_t>();
            else if (kind == RecordKind::ManyNulls)
                count = Take<std::int32_t>();
            else if (kind == RecordKind::Reference)
                elements.push_back(Take<std::int32_t>());
            else if (kind != RecordKind::Null)
                elements.push_back(ReadObject(kind, 1));
            if (count < 1 || count > length) Refuse();
            length -= count;
        }
        if (length < 0 || !arrays.emplace(id, std::move(elements)).second) Refuse();
    }

    /// The list has an array among its members, which may be longer than the list: then nulls are at its end.
    Structures Assemble(const StoredObject& list) const {
        Structures structures;
        for (const Value& value : list.values) {
            const Link* link = std::get_if<Link>(&value);
            if (!link) continue;
            for (std::int32_t id : Find(arrays, link->id)) {
                try {
                    structures.items.push_back(MakeItem(Find(objects, id)));
                } catch (const FormatError& error) {
                    Log::Error(std::string("A structure of a layout is left out: ") + error.what());
                }
            }
            return structures;
        }
        Refuse();
    }

    Structures::Item MakeItem(const StoredObject& object) const {
        Structures::Item item{.id = object.Get<std::int32_t>("id"),
                              .uniqueId = object.Get<std::int64_t>("uniqueId"),
                              .onUniqueId = object.Get<std::int64_t>("onUniqueId"),
                              .position = MakeVector(object.Get<Link>("position")),
                              .rotation = object.Get<float>("rotation"),
                              .normal = MakeVector(object.Get<Link>("normal"))};
        if (!std::isfinite(item.rotation)) throw FormatError("its rotation is no number");
        // New structures get higher ones.
        if (item.uniqueId < 0 || item.uniqueId > INT64_MAX / 2) throw FormatError("its id is impossible");
        return item;
    }
    Vector3 MakeVector(Link link) const {
        const StoredObject& object = Find(objects, link.id);
        Vector3 vector{object.Get<float>("x"), object.Get<float>("y"), object.Get<float>("z")};
        if (!std::isfinite(vector.x) || !std::isfinite(vector.y) || !std::isfinite(vector.z))
            throw FormatError("it is nowhere");
        return vector;
    }

    std::span<const std::uint8_t> rest;
    std::unordered_map<std::int32_t, std::shared_ptr<const ClassForm>> forms;  // By their first objects.
    std::unordered_map<std::int32_t, StoredObject> objects;
    std::unordered_map<std::int32_t, std::vector<std::int32_t>> arrays;
};

}  // namespace

std::vector<std::uint8_t> StructureStream::Write(const Structures& structures) {
    return StructureWriter().Write(structures);
}

StructureStream::Structures StructureStream::Read(std::span<const std::uint8_t> stream) {
    return StructureReader(stream).Read();
}
