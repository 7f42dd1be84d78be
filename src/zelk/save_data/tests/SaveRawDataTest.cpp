#include "zelk/save_data/boxes/SaveRawData.h"

#include <gmock/gmock.h>

#include "engine/base/Errors.h"

namespace Zelk {
namespace {

/// Cannot go back, like what comes from a wire.
class OneWayStream final : public ByteStream {
public:
    explicit OneWayStream(std::string bytes) : inner(ByteRange(std::move(bytes))) {}
    bool CanRead() const override { return true; }
    bool CanSeek() const override { return false; }
    bool CanWrite() const override { return false; }
    std::int64_t Length() const override { throw NotSupportedError("Nobody knows."); }
    std::int64_t Position() const override { return inner.Position(); }
    void SetPosition(std::int64_t) override {}
    std::size_t Read(std::span<char> buffer) override { return inner.Read(buffer.first(1)); }
    void Write(std::string_view) override {}
    void SetLength(std::int64_t) override {}

private:
    MemoryStream inner;
};

TEST(SaveRawDataTest, GivesTheSameBytesInEveryShape) {
    const std::string text = "abc 駅🚂";
    auto stream = std::make_shared<MemoryStream>();
    stream->Write(text);
    auto kept = std::make_shared<BinarySaveRawData>(ByteRange(text));
    const std::shared_ptr<ISaveRawData> kinds[] = {
        std::make_shared<TextSaveRawData>(text),
        std::make_shared<TextSaveRawData>(ByteRange(text)),
        std::make_shared<BinarySaveRawData>(ByteRange("<" + text + ">").Slice(1, text.size())),
        std::make_shared<StreamSaveRawData>(stream),
        std::make_shared<StreamSaveRawData>(std::make_shared<OneWayStream>(text)),
        std::make_shared<NotDisposeSaveRawData>(kept),
    };
    for (const std::shared_ptr<ISaveRawData>& kind : kinds) {
        SCOPED_TRACE(&kind - kinds);
        SaveRawData data(kind, {});
        EXPECT_FALSE(data.IsEmpty());
        bool isOneWay = data.DataLength().UnknownLength();
        MemoryStream copy;
        data.CopyTo(copy);
        EXPECT_EQ(copy.View(), text);
        if (isOneWay) continue;
        EXPECT_EQ(data.GetStringData(), text);
        EXPECT_EQ(data.GetBinaryData().View(), text);
        EXPECT_EQ(data.GetStream()->ReadToEnd(), text);
        EXPECT_EQ(data.DataLength().BufferLength(), std::int64_t(text.size()));

        SaveRawData second = data;
        second.Dispose();
        second.Dispose();
        EXPECT_EQ(data.IsEmpty(), kind != kinds[5]);
    }
}

TEST(SaveRawDataTest, TellsWhatIsCheap) {
    TextSaveRawData text(std::string("ab🚂"));
    EXPECT_EQ(text.DataLength().BufferLength(), 16) << "four times its UTF-16 units";
    EXPECT_EQ(int(text.LowCostMethod()), 3);
    text.GetBinaryData();
    EXPECT_EQ(text.DataLength().BufferLength(), 6);

    TextSaveRawData bytes(ByteRange("abc"));
    EXPECT_EQ(int(bytes.LowCostMethod()), 0);
    bytes.GetStringData();
    EXPECT_EQ(int(bytes.LowCostMethod()), 3);
    EXPECT_TRUE(
        SaveRawData(std::make_shared<StreamSaveRawData>(std::make_shared<MemoryStream>()), {}).IsEmpty());
    EXPECT_THROW(SaveRawData().GetStringData(), InvalidOperationError);
}

TEST(SaveRawDataTest, BecomesText) {
    SaveRawData data(ByteRange("\1\2"), {1, 0});
    EXPECT_EQ(data.BinaryToString(), "0100AQI=");
    SaveRawData back = SaveRawData::StringToBinary("0a1FAQI=");
    EXPECT_EQ(back.Version(), (SaveDataVersion{10, 31}));
    EXPECT_EQ(back.GetStringData(), "\1\2");
    EXPECT_EQ(SaveRawData().BinaryToString(), "");
    EXPECT_TRUE(SaveRawData::StringToBinary("010").IsEmpty());
    EXPECT_THROW(SaveRawData::StringToBinary("01x0AQI="), FormatError);
    EXPECT_THROW(SaveRawData::StringToBinary("0100A?I="), FormatError);
}

TEST(ByteStreamTest, SegmentsKeepToTheirRange) {
    auto base = std::make_shared<MemoryStream>();
    base->Write(std::string(200, '.'));
    StreamSegment segment(base, 0, 100, 10);
    segment.SetPosition(0);
    segment.Write("0123456");
    EXPECT_THROW(segment.Write("789!"), IoError);
    segment.Write("789");
    EXPECT_FALSE(segment.CanWrite());
    EXPECT_EQ(base->View().substr(99, 12), ".0123456789.");

    EXPECT_EQ(segment.Seek(3, ByteStream::Origin::End), 7);
    EXPECT_EQ(segment.ReadToEnd(), "789");
    EXPECT_EQ(segment.Seek(-9, ByteStream::Origin::Current), 1);
    NotDisposeStream same(base);
    same.Close();
    EXPECT_EQ(same.Position(), 101);
    EXPECT_THROW(segment.SetLength(3), NotImplementedError);
}

}  // namespace
}  // namespace Zelk
