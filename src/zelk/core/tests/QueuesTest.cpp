/*
 * Checks a ring buffer, a byte stream on a ring and parallel loops. The buffer tests push letters
 * past the end of a small ring and compare what is left, oldest first; a flag of the constructor
 * decides whether a full ring refuses new items or drops the oldest. The job tests look at their
 * results straight after the call, which relies on the calls returning when the work is done.
 */
#include <gmock/gmock.h>

#include <atomic>
#include <numeric>

#include "zelk/core/collections/CircularBuffer.h"
#include "zelk/core/collections/CircularStream.h"
#include "zelk/core/tasks/ParallelJob.h"

namespace Zelk {

// All of it, though vectors of flags are not like others.
template class CircularBuffer<bool>;

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

std::vector<char> Letters(std::string_view text) { return {text.begin(), text.end()}; }

TEST(CircularBuffer, TakesNoMoreThanItHasRoomFor) {
    CircularBuffer<char> buffer(3);
    // A list is cut to the room there is and the number taken is returned, while a single item
    // that does not fit throws.
    EXPECT_EQ(buffer.Put(Letters("abcde")), 3);
    EXPECT_THROW(buffer.Put('d'), ArgumentOutOfRangeError);
    EXPECT_EQ(buffer.Get(), 'a');
    buffer.Put('d');
    EXPECT_EQ(buffer.ToArray(), Letters("bcd"));
    EXPECT_TRUE(buffer.Contains('d'));
    EXPECT_FALSE(buffer.Contains('a'));

    std::vector<char> taken(10, '-');
    EXPECT_EQ(buffer.Get(taken), 3);
    EXPECT_EQ(std::string_view(taken.data(), 4), "bcd-");
    EXPECT_THROW(buffer.Get(), InvalidOperationError);
    EXPECT_EQ(CircularBuffer<char>(0).Put(Letters("a")), 0);
    EXPECT_THROW(CircularBuffer<char>(-1), ArgumentError);
}

TEST(CircularBuffer, MayForgetTheOldest) {
    CircularBuffer<char> buffer(3, true);
    EXPECT_EQ(buffer.Put(Letters("abcde")), 5);
    EXPECT_EQ(buffer.ToArray(), Letters("cde"));
    buffer.Put('f');
    EXPECT_EQ(buffer.ToArray(), Letters("def"));
    EXPECT_EQ(buffer.Get(2), Letters("de"));
    // One item is left, yet two are returned: the missing one is filled up with the zero value.
    EXPECT_THAT(buffer.Get(2), ElementsAre('f', '\0'));
}

TEST(CircularBuffer, RemovesWhatIsNamed) {
    CircularBuffer<char> buffer(5);
    buffer.Put('-');
    buffer.Put('-');
    // Putting and skipping two moves the start of the ring inward, so the five letters run over
    // its end and Remove has to close a gap across it.
    buffer.Skip(2);
    EXPECT_EQ(buffer.Put(Letters("abcad")), 5);
    EXPECT_TRUE(buffer.Remove('c'));
    EXPECT_EQ(buffer.ToArray(), Letters("abad"));
    EXPECT_FALSE(buffer.Remove('c'));
    EXPECT_TRUE(buffer.Remove('a'));
    EXPECT_EQ(buffer.ToArray(), Letters("bad"));
    EXPECT_THROW(buffer.Skip(4), ArgumentOutOfRangeError);
    buffer.Clear();
    EXPECT_THAT(buffer.ToArray(), IsEmpty());
    buffer.Put('x');
    EXPECT_EQ(buffer.GetBuffer()[0], 'x');
}

TEST(CircularBuffer, HoldsFlagsToo) {
    CircularBuffer<bool> buffer(3, true);
    for (bool flag : {true, true, false, true}) buffer.Put(flag);
    EXPECT_THAT(buffer.ToArray(), ElementsAre(true, false, true));
    EXPECT_TRUE(buffer.Remove(false));
    EXPECT_THAT(buffer.Get(3), ElementsAre(true, true, false));
}

TEST(CircularBuffer, KeepsItsItemsInAnotherSize) {
    CircularBuffer<char> buffer(3, true);
    EXPECT_EQ(buffer.Put(Letters("abcd")), 4);
    buffer.SetCapacity(5);
    EXPECT_EQ(buffer.Put(Letters("ef")), 2);
    EXPECT_EQ(buffer.ToArray(), Letters("bcdef"));
    EXPECT_THROW(buffer.SetCapacity(4), ArgumentOutOfRangeError);
    char two[2];
    buffer.CopyTo(two);
    EXPECT_THAT(two, ElementsAre('b', 'c'));
    EXPECT_EQ(buffer.Size(), 5);
    char six[6];
    EXPECT_THROW(buffer.CopyTo(six), ArgumentOutOfRangeError);
}

TEST(CircularBuffer, MayChangeDuringALoop) {
    CircularBuffer<char> buffer(4);
    EXPECT_EQ(buffer.Put(Letters("--abc")), 4);
    buffer.Skip(2);
    buffer.Put('c');
    std::string visited;
    for (char letter : buffer) {
        visited += letter;
        if (letter == 'b') buffer.Put('d');
    }
    EXPECT_EQ(visited, "abcd");
    for (char letter : buffer) {
        visited += letter;
        // Taking items inside the loop skips none: after a comes b, though a is gone. After two
        // rounds two are taken and two are left, and the loop ends with c and d unvisited.
        EXPECT_EQ(buffer.Get(), letter);
    }
    EXPECT_EQ(visited, "abcdab");
    EXPECT_EQ(buffer.ToArray(), Letters("cd"));
}

TEST(CircularStream, TakesWhatHasRoomAndNoLess) {
    CircularStream stream(4);
    // A write that does not fit leaves nothing behind, not even the four bytes that would have had
    // room.
    EXPECT_THROW(stream.Write("abcde"), ArgumentOutOfRangeError);
    EXPECT_EQ(stream.Length(), 0);
    stream.Write("abc");
    EXPECT_EQ(stream.ReadByte(), 'a');
    stream.Write("d\xFA");
    EXPECT_THROW(stream.WriteByte(5), ArgumentOutOfRangeError);
    // Whatever reads streams can read it.
    ByteStream& any = stream;
    EXPECT_EQ(any.ReadToEnd(), "bcd\xFA");
    EXPECT_THROW(stream.ReadByte(), InvalidOperationError);
}

TEST(ParallelJob, ReturnsWhenAllIsDone) {
    std::atomic<int> sum = 0;
    ParallelJob::Invoke([&] { sum += 1; }, [&] { sum += 10; }, [&] { sum += 100; });
    EXPECT_EQ(sum, 111);

    std::vector<int> numbers(100);
    // The second number is a count and not an end: indices 10 to 59 are raised by one. Plain ints
    // do here, since no two calls share an index.
    ParallelJob::For(10, 50, 7, [&](int index) { numbers[std::size_t(index)]++; });
    ParallelJob::For(0, 0, 1, [&](int) { sum = 0; });
    EXPECT_EQ(std::accumulate(numbers.begin(), numbers.end(), 0), 50);
    EXPECT_EQ(std::accumulate(numbers.begin() + 10, numbers.begin() + 60, 0), 50);

    // Starts at 58 and takes 4: 58 and 59 go from 1 to 6, 60 and 61 from 0 to 5, and their
    // neighbours stay.
    ParallelJob::ForEach(std::span(numbers), 58, 4, 1, [](int& number) { number += 5; });
    EXPECT_THAT(std::vector(numbers.begin() + 57, numbers.begin() + 63), ElementsAre(1, 6, 6, 5, 5, 0));
    // The first function picks: of 57 to 61 those above 5, which are 58 and 59, become 0.
    ParallelJob::ForEach(
        std::span(numbers), 57, 5, 2, [](int number) { return number > 5; }, [](int& number) { number = 0; });
    EXPECT_THAT(std::vector(numbers.begin() + 57, numbers.begin() + 62), ElementsAre(1, 0, 0, 5, 5));
    EXPECT_THROW(ParallelJob::ForEach(std::span(numbers), 98, 3, 1, [](int&) {}), IndexOutOfRangeError);
}

}  // namespace
}  // namespace Zelk
