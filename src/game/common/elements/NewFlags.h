#pragma once

#include <cstdint>

#include "engine/base/Enumeration.h"
#include "engine/base/Stream.h"
#include "engine/scene/Component.h"
#include "zelk/core/Fwd.h"

/// Where there is something that the player has not seen yet.
class NewFlags final : public Engine::Object {
public:
    static const Engine::Type<NewFlags> type;
    static const Engine::Ref<NewFlags>& Instance();

    /// Files name one of them, or give the sum of several.
    enum class FlagsMask : std::uint32_t {
        None = 0,
        Mission = 1,
        Friend = 2,
        Present = 4,
        News = 8,
        Gallary = 16,
        Full = 65535
    };
    friend FlagsMask operator|(FlagsMask a, FlagsMask b) {
        return FlagsMask(std::uint32_t(a) | std::uint32_t(b));
    }

    const Engine::ObservableValue<FlagsMask>& Flags() const { return flags; }
    /// These are to be looked up again.
    void Recheck(FlagsMask mask) { checkFlags = checkFlags | mask; }
    /// For whoever does so: whether any of them are. They count as looked up from then on.
    bool TakeRecheck(FlagsMask mask) {
        std::uint32_t asked = std::uint32_t(checkFlags) & std::uint32_t(mask);
        checkFlags = FlagsMask(std::uint32_t(checkFlags) - asked);
        return asked != 0;
    }

private:
    Engine::ObservableValue<FlagsMask> flags;
    FlagsMask checkFlags = FlagsMask::Full;
};
template <>
inline const Engine::EnumerationNames<NewFlags::FlagsMask> Engine::enumerationNames<NewFlags::FlagsMask>{
    {{"None", NewFlags::FlagsMask::None},
     {"Mission", NewFlags::FlagsMask::Mission},
     {"Friend", NewFlags::FlagsMask::Friend},
     {"Present", NewFlags::FlagsMask::Present},
     {"News", NewFlags::FlagsMask::News},
     {"Gallary", NewFlags::FlagsMask::Gallary},
     {"Full", NewFlags::FlagsMask::Full}}};

/// A badge on a button or tab: there while all of its flags are raised.
class NewDisplay final : public Engine::Component {
public:
    static const Engine::Type<NewDisplay> type;

private:
    void OnCreate() override;
    NewFlags::FlagsMask flags = NewFlags::FlagsMask::None;  // Saved.
};

/// On a screen after which some flags may be different.
class NewRecheck final : public Engine::Component {
public:
    static const Engine::Type<NewRecheck> type;

private:
    void OnStart() override { NewFlags::Instance()->Recheck(flags); }
    NewFlags::FlagsMask flags = NewFlags::FlagsMask::None;  // Saved.
};
