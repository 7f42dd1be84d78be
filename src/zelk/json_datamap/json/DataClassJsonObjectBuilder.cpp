/*
 * Gathers what a JSON parser reports into a tree of Data, then reads that tree into a described
 * value. Unfinished maps and lists wait on the stack `open`; Close hands each one to its parent,
 * and the outermost becomes `root`, so Read belongs after the last Close. MemberContext does the
 * reading and either throws at the first mistake or, with logsMistakes, logs a bad member and
 * leaves the rest of that object as it is.
 */
#include "zelk/json_datamap/json/DataClassJsonObjectBuilder.h"

#include <cmath>
#include <set>

#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/base/Type.h"

namespace Zelk {
namespace {

struct RepeatedMemberError : FormatError {
    using FormatError::FormatError;
};
/// About an object of the engine, which no text can make.
struct ReferenceError : FormatError {
    using FormatError::FormatError;
};

class MemberContext final : public ReadContext {
public:
    explicit MemberContext(bool logsMistakes) : logsMistakes(logsMistakes) {
        followsPattern = !logsMistakes;
        ignoresQuotes = true;
    }

private:
    /// JSON usually has the members alone; then the class is that of the object that is there.
    std::pair<const TypeInfo*, const Data*> FindClass(const Data& data, const TypeInfo& base,
                                                      const TypeInfo* present) override {
        // A map with one entry may name its class, as in {"Circle": {...}}, but only if that is a
        // known type that fits the base. Otherwise the entry is an ordinary member, as in {"x":
        // 1}.
        const TypeInfo* named =
            data.IsMap() && data.Count() == 1 ? TypeInfo::TryFind(data.Items()[0].Name()) : nullptr;
        if (!data.IsMap() || (named && named->Is(base))) return ReadContext::FindClass(data, base, present);
        const TypeInfo* type = present ? present : &base;
        if (!type->CanCreate()) data.Fail("'" + type->Name() + "' is only a base of others");
        return {type, &data};
    }
    Ref<Object> FindReference(const Data& data, const TypeInfo& wanted) override {
        if (data.IsNone()) return {};
        throw ReferenceError("A " + wanted.Name() + " cannot be made of JSON.");
    }
    void ReadObject(const TypeInfo& type, void* instance, const Data& data) override {
        if (!data.IsNone() && !data.IsMap()) data.Fail("The members of a " + type.Name() + " are wanted.");
        RefuseRepeated(data);
        for (const Member* member : type.AllMembers()) {
            const Data* entry = member->CanBeSet() ? TryFind(*member, data) : nullptr;
            // After a logged mistake the members before it keep their new values and those after
            // it their old ones. RunAfterLoad still runs then.
            if (entry && !TryRead(type, *member, instance, *entry)) break;
        }
        type.RunAfterLoad(instance);
    }

    static RepeatedMemberError Repeated(const Data& entry) {
        return RepeatedMemberError("The member '" + entry.Name() + "' stands twice in one object.");
    }

    /// Also what the class does not know.
    static void RefuseRepeated(const Data& data) {
        std::set<std::string_view> names;
        for (const Data& entry : data.Items())
            if (!names.insert(entry.Name()).second) throw Repeated(entry);
    }

    /// By its present or a former name, but not by both.
    static const Data* TryFind(const Member& member, const Data& data) {
        // A present and a former name differ, so RefuseRepeated lets the pair pass; it is only
        // noticed here.
        const Data* found = nullptr;
        for (const Data& entry : data.Items()) {
            if (!member.IsCalled(entry.Name())) continue;
            if (found) throw Repeated(entry);
            found = &entry;
        }
        return found;
    }

    bool TryRead(const TypeInfo& type, const Member& member, void* instance, const Data& entry) {
        // Answers whether to go on with the next member. The two special errors derive from
        // FormatError and so must be caught before it: a repeated member reaches the caller even
        // when mistakes are logged, and a reference that cannot be made leaves its member as it is
        // in both modes.
        try {
            member.Read(instance, entry, *this);
            return true;
        } catch (const RepeatedMemberError&) {
            throw;
        } catch (const ReferenceError&) {
            return true;
        } catch (const FormatError&) {
            if (!logsMistakes) throw;
            if (entry.IsNone()) return true;
            Log::Exception(std::current_exception(), type.Name() + "." + member.Name());
            return false;
        }
    }

    bool logsMistakes;
};

/// A whole number as an int would be written, so that members of that type can take it.
std::string PlainText(double value, std::string_view text) {
    constexpr double exactLimit = 0x1p53;
    bool isPlain = text.find_first_of(".eE") == std::string_view::npos;
    // "1e3" becomes "1000" and "2.0" becomes "2", while "2.5" stays. Digits alone are kept as
    // written, so a long integer loses nothing by way of the double. Up to 2^53 a double holds
    // whole numbers exactly, and the cast below cannot overflow.
    if (isPlain || value != std::trunc(value) || std::abs(value) > exactLimit) return std::string(text);
    return NumberText(std::int64_t(value));
}

}  // namespace

void DataClassJsonObjectBuilder::Number(double value, std::string_view text) {
    // An infinite number fits nowhere, and leaves its member as it is.
    if (std::isinf(value) && !open.empty() && open.back().values.IsMap()) return;
    // In a list an infinite number gets here too and is kept as text, so that the entries after it
    // keep their places.
    Add(Data::Text(PlainText(value, text)));
}

void DataClassJsonObjectBuilder::Add(Data value) {
    // The label is moved out, so each value in a map needs its own label set before it.
    if (open.empty())
        root = std::move(value);
    else if (open.back().values.IsMap())
        open.back().values.Add(std::move(open.back().label), std::move(value));
    else
        open.back().values.Add(std::move(value));
}

void DataClassJsonObjectBuilder::Close() {
    // Taken out before pop_back destroys it; after that, Add sees the parent on top. Something
    // must be open.
    Data done = std::move(open.back().values);
    open.pop_back();
    Add(std::move(done));
}

void DataClassJsonObjectBuilder::Read(const ValueType& type, void* value, bool logsMistakes) const {
    MemberContext context(logsMistakes);
    type.read(value, root, context);
}

}  // namespace Zelk
