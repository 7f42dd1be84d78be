/*
 * Moves values between C++ objects and Data, and from one object to another, by the descriptions
 * of their classes. Reading and writing an object go through the context, whose virtual methods
 * can be replaced; it walks the members, and each Member finds its value in the instance and
 * leaves the rest to the functions of its ValueType. Copying takes the same members without any
 * Data between. The hooks of a class run before its members are written or copied and after they
 * are filled. Below stand the conversions of plain values, where each WritePlain gives a form that
 * ReadPlain accepts.
 */
#include "engine/base/Value.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "engine/base/Demangle.h"
#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/base/Type.h"

namespace Engine {

// This context knows no objects, so only the null reference can be read. Contexts that can find
// objects override it.
Ref<Object> ReadContext::FindReference(const Data& data, const TypeInfo& wanted) {
    if (data.IsNone()) return {};
    data.Fail("a reference to a " + wanted.Name() + " cannot stand here");
}

// Accepts a name alone, as in Turntable, or a map with one entry, as in {Turntable: {...}}. That
// entry gives both the name and the members. The pointer returned leads into `data` or to the
// static `noMembers`, so `data` must outlive its use.
std::pair<const TypeInfo*, const Data*> ReadContext::FindClass(const Data& data, const TypeInfo& base,
                                                               const TypeInfo*) {
    static const Data noMembers;
    bool isNameAlone = data.IsText();
    if (!isNameAlone && (!data.IsMap() || data.Count() != 1))
        data.Fail("a class's name and its members are wanted here");
    const std::string& name = isNameAlone ? data.AsText() : data.Items()[0].Name();
    const TypeInfo* type = TypeInfo::TryFind(name);
    if (!type) data.Fail("no class is called '" + name + "'");
    if (!type->Is(base)) data.Fail("'" + name + "' is no " + base.Name());
    // Refused here, with the place in the data at hand, before CreateInstance would throw without
    // it.
    if (!type->CanCreate()) data.Fail("'" + name + "' is only a base of others");
    return {type, isNameAlone ? &noMembers : &data.Items()[0]};
}

Data WriteContext::WriteReference(const Ref<Object>& object) {
    if (object == nullptr) return {};
    throw NotSupportedError("A reference to an object cannot be written here.");
}

// Numbers inside vectors, colours and the like do not pass here: NumberList calls WritePlain
// directly, so an override does not change them.
Data WriteContext::WriteNumber(float number) { return WritePlain(number); }
Data WriteContext::WriteNumber(double number) { return WritePlain(number); }

bool Member::IsCalled(std::string_view present) const {
    return name == present || std::ranges::find(formerNames, present) != formerNames.end();
}

// Compares the type_info objects by value, because one type may have several of them in a program.
// The first mark of a kind wins.
const void* Member::FindMark(const std::type_info& kind) const {
    for (const auto& [markKind, mark] : otherMarks)
        if (*markKind == kind) return mark.get();
    return nullptr;
}

void Member::Get(const void* instance, const Function<void(const void*)>& use) const {
    if (get)
        get(instance, use);
    else
        use(static_cast<const char*>(instance) + offset);
}

// With a pair of functions the copy is made in a temporary that starts as the target's present
// value, and the setter then takes it, with whatever else the setter does. A member with a getter
// alone has no `set`; CopyMembers leaves it out because it is not saved.
void Member::Copy(void* to, const void* from, const ReferenceMap& references) const {
    if (get) {
        get(from, [&](const void* present) {
            set(to, [&](void* filled) { value->copy(filled, present, references); });
        });
    } else {
        value->copy(static_cast<char*>(to) + offset, static_cast<const char*>(from) + offset, references);
    }
}

// The refusals come before anything is changed. Through a setter, a failed reading leaves the
// object as it was, since the setter is called only after the temporary is filled; a plain field
// is read in place.
void Member::Read(void* instance, const Data& data, ReadContext& context) const {
    if (get && !set) data.Fail("'" + name + "' cannot be set");
    if (check) check(data);
    if (set)
        set(instance, [&](void* filled) { value->read(filled, data, context); });
    else
        value->read(static_cast<char*>(instance) + offset, data, context);
}

Data Member::Write(const void* instance, WriteContext& context) const {
    Data written;
    Get(instance, [&](const void* present) { written = value->write(present, context); });
    return written;
}

void ReadMembers(const TypeInfo& type, void* instance, const Data& data, ReadContext& context) {
    context.ReadObject(type, instance, data);
}

// Follows the order of the data, not of the table, and members that the data does not name keep
// their values. The after-load hooks run even for empty data and after logged mistakes, but not
// when a mistake ends the reading.
void ReadContext::ReadObject(const TypeInfo& type, void* instance, const Data& data) {
    if (!data.IsNone() && !data.IsMap()) data.Fail("the members of a " + type.Name() + " are wanted here");
    for (const Data& entry : data.Items()) {
        const Member* member = type.TryFindMember(entry.Name());
        // Methods, bound members and Unsaved ones count as unknown here, although TryFindMember
        // finds them.
        bool isKnown = member && member->IsSaved();
        if (!isKnown && ignoresUnknownMembers) continue;
        try {
            // Fails inside the try, so that an unknown member too can be logged and passed over.
            if (!isKnown) entry.Fail("a " + type.Name() + " has no member '" + entry.Name() + "'");
            member->Read(instance, entry, *this);
        } catch (const FormatError& error) {
            if (!goesOnAfterMistakes) throw;
            // Without a line number the message gets the class and member in front, such as
            // "Turntable.bridge: ".
            std::string where = entry.Line() == 0 ? type.Name() + "." + entry.Name() + ": " : "";
            Log::Error(where + error.what());
        }
    }
    type.RunAfterLoad(instance);
}

Data WriteMembers(const TypeInfo& type, const void* instance, WriteContext& context) {
    return context.WriteObject(type, instance);
}

// The hooks may change the object, hence the cast; an instance that was itself defined const must
// not be given. Only present names are written, so data read under a former name comes out under
// the new one.
Data WriteContext::WriteObject(const TypeInfo& type, const void* instance) {
    type.RunBeforeSave(const_cast<void*>(instance));
    Data map = Data::Map();
    for (const Member* member : type.AllMembers())
        if (member->IsSaved()) map.Add(member->Name(), member->Write(instance, *this));
    return map;
}

Data WriteContext::WriteNamedObject(const TypeInfo& type, const void* instance) {
    // The short name serves only if it leads back to this very class. For Zelk::Thing beside a
    // Thing without namespace it does not, and the full name is written, which FindClass can
    // resolve.
    bool isUnique = TypeInfo::TryFind(type.Name()) == &type;
    Data named = Data::Map();
    named.Add(isUnique ? type.Name() : type.FullName(), WriteObject(type, instance));
    return named;
}

// Both objects must be of this class or derived from it. The source's before-save hooks run
// although it is passed as const, and may change it.
void CopyMembers(const TypeInfo& type, void* to, const void* from, const ReferenceMap& references) {
    type.RunBeforeSave(const_cast<void*>(from));
    for (const Member* member : type.AllMembers())
        if (member->IsSaved()) member->Copy(to, from, references);
    type.RunAfterLoad(to);
}

namespace {

// Compares as 64-bit numbers before narrowing: 300 for a std::uint8_t fails against 255 instead of
// turning into 44. Not fit for std::uint64_t, whose maximum would become -1 in the comparison.
template <class Integer>
void ReadInteger(Integer& value, const Data& data) {
    std::int64_t number = data.AsInteger();
    if (number < std::int64_t(std::numeric_limits<Integer>::min()) ||
        number > std::int64_t(std::numeric_limits<Integer>::max()))
        data.Fail("'" + data.AsText() + "' does not fit here");
    value = Integer(number);
}

/// What is infinite or no number at all is a text in quotes, as JSON has no other way to say it.
template <class Number>
constexpr Number specialNumbers[] = {
    std::numeric_limits<Number>::infinity(), -std::numeric_limits<Number>::infinity(),
    std::numeric_limits<Number>::quiet_NaN(), -std::numeric_limits<Number>::quiet_NaN()};

template <class Number>
void ReadNumber(Number& value, const Data& data) {
    if (!data.IsText()) data.Fail("a number is wanted here");
    if (!data.IsQuoted() && ParseNumber(data.AsText(), value)) return;
    // Compares texts because a NaN is not equal even to itself. The texts come from NumberText, as
    // in WritePlain, so what was written is found again. An ordinary number in quotes, such as
    // "1.5", matches none and fails.
    auto found = std::ranges::find(specialNumbers<Number>, data.AsText(),
                                   [](Number number) { return NumberText(number); });
    if (!data.IsQuoted() || found == std::end(specialNumbers<Number>)) data.Fail("a number is wanted here");
    value = *found;
}

// The count comes from the array's type and must match exactly: two numbers for a Vector3 fail,
// and nothing is filled up with zeros.
template <std::size_t count>
void ReadNumbers(float (&numbers)[count], const Data& data) {
    if (!data.IsList() || data.Count() != count)
        data.Fail("a list of " + std::to_string(count) + " numbers is wanted here");
    for (std::size_t i = 0; i < count; i++) ReadPlain(numbers[i], data.Items()[i]);
}

Data NumberList(std::initializer_list<float> numbers) {
    Data list = Data::List();
    for (float number : numbers) list.Add(WritePlain(number));
    return list;
}

}  // namespace

void ReadPlain(bool& value, const Data& data) { value = data.AsBool(); }
void ReadPlain(std::int8_t& value, const Data& data) { ReadInteger(value, data); }
void ReadPlain(std::uint8_t& value, const Data& data) { ReadInteger(value, data); }
void ReadPlain(std::int16_t& value, const Data& data) { ReadInteger(value, data); }
void ReadPlain(std::uint16_t& value, const Data& data) { ReadInteger(value, data); }
void ReadPlain(std::int32_t& value, const Data& data) { ReadInteger(value, data); }
void ReadPlain(std::uint32_t& value, const Data& data) { ReadInteger(value, data); }
void ReadPlain(std::int64_t& value, const Data& data) { value = data.AsInteger(); }
void ReadPlain(double& value, const Data& data) { ReadNumber(value, data); }
void ReadPlain(float& value, const Data& data) { ReadNumber(value, data); }
void ReadPlain(std::string& value, const Data& data) {
    value = data.IsNone() ? std::string() : data.AsText();
}

void ReadPlain(Vector2& value, const Data& data) {
    float n[2];
    ReadNumbers(n, data);
    value = {n[0], n[1]};
}
void ReadPlain(Vector3& value, const Data& data) {
    float n[3];
    ReadNumbers(n, data);
    value = {n[0], n[1], n[2]};
}
void ReadPlain(Vector4& value, const Data& data) {
    float n[4];
    ReadNumbers(n, data);
    value = {n[0], n[1], n[2], n[3]};
}
// Angles are Euler angles: 90 alone sets only y, while a list must hold all three.
void ReadPlain(Quaternion& value, const Data& data) {
    Vector3 angles;
    // A number alone turns around the vertical.
    if (data.IsText())
        ReadPlain(angles.y, data);
    else
        ReadPlain(angles, data);
    value = Quaternion::Euler(angles);
}
void ReadPlain(Rect& value, const Data& data) {
    float n[4];
    ReadNumbers(n, data);
    value = {n[0], n[1], n[2], n[3]};
}
void ReadPlain(Bounds& value, const Data& data) {
    float n[6];
    ReadNumbers(n, data);
    value = {{n[0], n[1], n[2]}, {n[3], n[4], n[5]}};
}

void ReadPlain(Color& value, const Data& data) {
    if (data.IsList()) {
        // Three numbers make an opaque colour. Any other count goes to the branch for four, which
        // refuses what is not four.
        if (data.Count() == 3) {
            float n[3];
            ReadNumbers(n, data);
            value = {n[0], n[1], n[2], 1};
        } else {
            float n[4];
            ReadNumbers(n, data);
            value = {n[0], n[1], n[2], n[3]};
        }
        return;
    }
    const std::string& text = data.AsText();
    if (!ParseColor(text, value))
        data.Fail("'" + text + "' is no colour; write '#RRGGBB', '#RRGGBBAA' or a list of numbers");
}

Data WritePlain(bool value) { return Data::Text(value ? "true" : "false"); }
Data WritePlain(std::int64_t value) { return Data::Text(NumberText(value)); }
// Infinities and NaN are quoted, the only form in which ReadNumber looks for them; finite numbers
// must stay unquoted to be read back.
Data WritePlain(float value) { return Data::Text(NumberText(value), !std::isfinite(value)); }
Data WritePlain(double value) { return Data::Text(NumberText(value), !std::isfinite(value)); }
Data WritePlain(const std::string& value) { return Data::Text(value, true); }
Data WritePlain(const Vector2& v) { return NumberList({v.x, v.y}); }
Data WritePlain(const Vector3& v) { return NumberList({v.x, v.y, v.z}); }
Data WritePlain(const Vector4& v) { return NumberList({v.x, v.y, v.z, v.w}); }
// Comes out as three angles, even if a single number was read.
Data WritePlain(const Quaternion& q) { return WritePlain(q.ToEuler()); }
Data WritePlain(const Color& c) { return NumberList({c.r, c.g, c.b, c.a}); }
Data WritePlain(const Rect& r) { return NumberList({r.x, r.y, r.width, r.height}); }
Data WritePlain(const Bounds& b) {
    return NumberList({b.center.x, b.center.y, b.center.z, b.extents.x, b.extents.y, b.extents.z});
}

namespace Detail {

// Names are tried first, then a number from `least` to `most`, both included. The number need not
// have a name, since WriteEnumeration writes a bare number for values without one and in saved
// records.
std::int64_t ReadEnumeration(const Data& data, const std::vector<NamedNumber>& names, std::int64_t least,
                             std::int64_t most) {
    const std::string& text = data.AsText();
    for (const NamedNumber& each : names)
        if (each.name == text) return each.number;
    std::int64_t number = 0;
    if (ParseNumber(text, number) && number >= least && number <= most) return number;
    std::string all;
    for (const NamedNumber& each : names) all += (all.empty() ? "" : ", ") + std::string(each.name);
    data.Fail("'" + text + "' is none of " + all);
}

Data WriteEnumeration(std::int64_t number, const std::vector<NamedNumber>& names,
                      const WriteContext& context) {
    // Numbers in saved records stay readable when a name changes. Elsewhere, if two names share a
    // number, the first in the list is written.
    if (!context.isSavedRecord)
        for (const NamedNumber& each : names)
            if (each.number == number) return Data::Text(std::string(each.name));
    return WritePlain(number);
}

void* CreateInstance(const TypeInfo& type) { return type.CreateInstance(); }

const TypeInfo* TryFindType(const std::type_info& runTimeType) { return TypeInfo::TryFind(runTimeType); }

// Unlike TryFindType it throws when there is no description, so callers need not check for null.
const TypeInfo& TypeOfInstance(const std::type_info& runTimeType) {
    if (const TypeInfo* type = TypeInfo::TryFind(runTimeType)) return *type;
    throw InvalidOperationError("A class without description cannot be saved or copied: " +
                                Demangle(runTimeType.name()));
}

// Only a text can be quoted in the message; data of another shape is called 'this'.
void FailReference(const Data& data, const TypeInfo& wanted) {
    data.Fail("what '" + (data.IsText() ? data.AsText() : std::string("this")) + "' refers to is no " +
              wanted.Name());
}

}  // namespace Detail

}  // namespace Engine
