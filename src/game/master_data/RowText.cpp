/*
 * Stores the letters of text columns behind a small header, in one of two ways. Ordinary texts get
 * a block of their own, shared by copies and freed with the last of them; interned ones come from
 * one locked pool that keeps a single copy of each and never frees it. A flag in the header tells
 * the two apart, so only ordinary texts are counted.
 */
#include "game/master_data/RowText.h"

#include <atomic>
#include <limits>
#include <mutex>

#include "engine/base/Errors.h"

namespace MasterData {

/// Keeps one copy of each text. Texts stand one after the other in large pieces of memory, and a table with
/// free places finds them by their hash.
class TextPool {
public:
    RowText::Shared* Find(std::string_view text) {
        auto hash = std::uint32_t(std::hash<std::string_view>()(text));
        std::lock_guard lock(mutex);
        // Keeps about a third of the places free, so that the search in PlaceOf comes to an end. A
        // table of 1024 places grows once 683 texts are known; an empty one grows before its first
        // search.
        if (places.size() * 2 <= count * 3) Grow();
        std::size_t place = PlaceOf(text, hash);
        if (!places[place]) {
            places[place] = Keep(text, hash);
            count++;
        }
        return places[place];
    }

private:
    using Shared = RowText::Shared;

    std::size_t PlaceOf(std::string_view text, std::uint32_t hash) const {
        std::size_t place = hash & (places.size() - 1);
        while (Shared* known = places[place]) {
            if (known->hash == hash && std::string_view(known->Text(), known->length) == text) break;
            place = (place + 1) & (places.size() - 1);
        }
        return place;
    }

    void Grow() {
        std::vector<Shared*> former(std::max<std::size_t>(places.size() * 2, 1024));
        former.swap(places);
        for (Shared* known : former) {
            if (!known) continue;
            std::size_t place = known->hash & (places.size() - 1);
            while (places[place]) place = (place + 1) & (places.size() - 1);
            places[place] = known;
        }
    }

    Shared* Keep(std::string_view text, std::uint32_t hash) {
        // Rounded up to a multiple of the header's alignment, so that the next header may follow
        // directly: behind a header of 16 bytes with alignment 4, a text of 5 bytes makes 24 in
        // all.
        std::size_t size = (sizeof(Shared) + text.size() + alignof(Shared) - 1) & ~(alignof(Shared) - 1);
        if (size > std::size_t(end - next)) {
            std::size_t pieceSize = std::max<std::size_t>(size, 1 << 16);
            pieces.push_back(std::make_unique_for_overwrite<char[]>(pieceSize));
            next = pieces.back().get();
            end = next + pieceSize;
        }
        auto* kept = new (next) Shared{1, true, std::uint32_t(text.size()), hash};
        text.copy(kept->Text(), text.size());
        next += size;
        return kept;
    }

    std::mutex mutex;
    std::vector<Shared*> places;  // As many as a power of two.
    std::size_t count = 0;
    std::vector<std::unique_ptr<char[]>> pieces;
    char* next = nullptr;
    char* end = nullptr;
};

static void CheckLength(std::string_view text) {
    if (text.size() > std::numeric_limits<std::uint32_t>::max())
        throw Engine::ArgumentOutOfRangeError("RowText: the text is longer than 4 GB");
}

RowText::RowText(std::string_view text) {
    CheckLength(text);
    shared =
        new (::operator new(sizeof(Shared) + text.size())) Shared{1, false, std::uint32_t(text.size()), 0};
    text.copy(shared->Text(), text.size());
}

RowText RowText::Interned(std::string_view text) {
    CheckLength(text);
    // Never destroyed, since rows may live until the very end.
    static TextPool& pool = *new TextPool;
    RowText result;
    result.shared = pool.Find(text);
    return result;
}

void RowText::Acquire() const {
    if (shared && !shared->isInterned)
        std::atomic_ref(shared->references).fetch_add(1, std::memory_order_relaxed);
}

// The caller has made sure that `shared` is there and not interned. Whoever takes the count from 1
// to 0 frees the block; acq_rel makes the other threads' use of it end before that.
void RowText::Release() {
    if (std::atomic_ref(shared->references).fetch_sub(1, std::memory_order_acq_rel) == 1)
        ::operator delete(shared);
}

void ReadPlain(RowText& text, const Engine::Data& data) {
    text = data.IsNone() ? RowText() : RowText(data.AsText());
}

Engine::Data WritePlain(const RowText& text) {
    return text.IsAbsent() ? Engine::Data() : Engine::Data::Text(std::string(text.View()), true);
}

int CompareOrdinal(std::string_view a, std::string_view b) {
    auto [inA, inB] =
        std::mismatch(a.begin(), a.begin() + std::ptrdiff_t(std::min(a.size(), b.size())), b.begin());
    // One text is the beginning of the other. The shorter comes first: "ab" against "abc" gives 0
    // - 1 = -1.
    if (inA == a.end() || inB == b.end()) return int(inB == b.end()) - int(inA == a.end());
    // What UTF-16 writes as two units comes before the last letters that it writes as one.
    auto rank = [](char byte) {
        // The bytes ee and ef begin U+E000 to U+FFFF. U+FF01 ranks 0xef + 0x100 = 495 and so comes
        // after U+1F600, whose first byte f0 counts 240.
        int value = std::uint8_t(byte);
        return value == 0xee || value == 0xef ? value + 0x100 : value;
    };
    return rank(*inA) - rank(*inB);
}

}  // namespace MasterData
