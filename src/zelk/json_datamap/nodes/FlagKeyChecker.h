#pragma once

#include "zelk/json_datamap/maps/DataMapKey.h"
#include "zelk/json_datamap/maps/IDataMapValue.h"
#include "zelk/save_data/values/SerializableHashSet.h"

namespace Zelk {

/// A condition as it stands in a scene file, for code that works it out by itself: what is wanted of a key's
/// value, compared with a fixed value or, from RefEQ on, with that of another key. For conditions that work
/// by themselves there are the nodes of Conditions.h.
struct FlagKeyChecker {
    static const Type<FlagKeyChecker> type;
    enum class Pred : std::int32_t {
        True,
        False,
        EQ,
        NE,
        LT,
        LE,
        GT,
        GE,
        RefEQ,
        RefNE,
        RefLT,
        RefLE,
        RefGT,
        RefGE,
    };

    DataMapKey value;
    Pred pred = Pred::True;
    std::shared_ptr<IDataMapReadableValue> criteriaValue;
    DataMapKey otherFlag;

    bool operator==(const FlagKeyChecker&) const = default;
};

}  // namespace Zelk

template <>
struct std::hash<Zelk::FlagKeyChecker> {
    std::size_t operator()(const Zelk::FlagKeyChecker& checker) const {
        return std::hash<Zelk::DataMapKey>()(checker.value) * 31 + std::size_t(checker.pred);
    }
};

namespace Zelk {
using FlagKeyCheckers = SerializableHashSet<FlagKeyChecker>;
}  // namespace Zelk

template <>
inline const Engine::EnumerationNames<Zelk::FlagKeyChecker::Pred>
    Engine::enumerationNames<Zelk::FlagKeyChecker::Pred>{{{"True", Zelk::FlagKeyChecker::Pred::True},
                                                          {"False", Zelk::FlagKeyChecker::Pred::False},
                                                          {"EQ", Zelk::FlagKeyChecker::Pred::EQ},
                                                          {"NE", Zelk::FlagKeyChecker::Pred::NE},
                                                          {"LT", Zelk::FlagKeyChecker::Pred::LT},
                                                          {"LE", Zelk::FlagKeyChecker::Pred::LE},
                                                          {"GT", Zelk::FlagKeyChecker::Pred::GT},
                                                          {"GE", Zelk::FlagKeyChecker::Pred::GE},
                                                          {"RefEQ", Zelk::FlagKeyChecker::Pred::RefEQ},
                                                          {"RefNE", Zelk::FlagKeyChecker::Pred::RefNE},
                                                          {"RefLT", Zelk::FlagKeyChecker::Pred::RefLT},
                                                          {"RefLE", Zelk::FlagKeyChecker::Pred::RefLE},
                                                          {"RefGT", Zelk::FlagKeyChecker::Pred::RefGT},
                                                          {"RefGE", Zelk::FlagKeyChecker::Pred::RefGE}}};
