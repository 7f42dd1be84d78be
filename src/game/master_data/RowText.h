#pragma once

#include <concepts>
#include <cstdint>
#include <string_view>

#include "engine/base/Data.h"

namespace MasterData {

/// A text column of a master row: absent, or a text that never changes. An absent text is not an empty one,
/// though both read as "". 8 bytes; copies share the text. May be used on any thread.
class RowText {
public:
    RowText() = default;
    RowText(std::string_view text);
    RowText(const char* text) : RowText(std::string_view(text)) {}
    RowText(const std::string& text) : RowText(std::string_view(text)) {}
    /// Equal texts are one in memory, which stays as long as the program runs.
    static RowText Interned(std::string_view text);

    RowText(const RowText& other) : shared(other.shared) { Acquire(); }
    RowText(RowText&& other) noexcept : shared(std::exchange(other.shared, nullptr)) {}
    RowText& operator=(RowText other) noexcept {
        std::swap(shared, other.shared);
        return *this;
    }
    ~RowText() {
        if (shared && !shared->isInterned) Release();
    }

    bool IsAbsent() const { return !shared; }
    /// True for an absent text, too.
    bool IsEmpty() const { return View().empty(); }
    std::string_view View() const { return shared ? std::string_view(shared->Text(), shared->length) : ""; }
    operator std::string_view() const { return View(); }

    bool operator==(const RowText& other) const {
        return shared == other.shared || (shared && other.shared && View() == other.View());
    }
    /// An absent text equals no text, not even "".
    bool operator==(const std::convertible_to<std::string_view> auto& text) const {
        return shared && View() == std::string_view(text);
    }

private:
    friend class TextPool;

    /// The letters follow behind it.
    struct Shared {
        std::uint32_t references;
        bool isInterned;
        std::uint32_t length;
        std::uint32_t hash;  // Of interned ones.

        char* Text() { return reinterpret_cast<char*>(this + 1); }
    };
    void Acquire() const;
    void Release();

    Shared* shared = nullptr;
};

// For tables that people write: a text, or nothing.
void ReadPlain(RowText& text, const Engine::Data& data);
Engine::Data WritePlain(const RowText& text);

/// Orders texts like the UTF-16 units that they stand for: capitals before small letters, no rules of any
/// language. Below 0, 0 or above.
int CompareOrdinal(std::string_view a, std::string_view b);

}  // namespace MasterData
