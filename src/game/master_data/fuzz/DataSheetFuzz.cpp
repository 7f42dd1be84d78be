#include "game/master_data/tests/Samples.h"

/// Any sheet is either refused or can be written and read again. To begin with what the game ships:
/// DataSheetFuzz CORPUS build/checked/content/master
extern "C" int LLVMFuzzerTestOneInput(const char* bytes, std::size_t size) {
    using namespace MasterData;
    static const ResolverPointer resolver = RowResolver();
    try {
        MemoryDatabase first({bytes, size}, false, resolver);
        MemoryDatabase second(first.ToDatabaseBuilder(resolver).Build(), false, resolver);
        ForEachRowType([&]<class Row>() {
            if (first.Get<Row>()->Count() != second.Get<Row>()->Count()) __builtin_trap();
            for (const Row& row : second.Get<Row>()->All())
                if (second.Get<Row>()->IndexOf(row.*Row::primaryKey) < 0) __builtin_trap();
        });
        first.Validate();
    } catch (const Engine::FormatError&) {
    } catch (const Engine::ArgumentOutOfRangeError&) {
    }
    return 0;
}
