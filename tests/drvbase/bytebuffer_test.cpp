// Bytes as hexadecimal text, as narrow text and as rows of items.
#include <gtest/gtest.h>

#include "base/bytebuffer.h"

namespace drv {

TEST(ByteBuffer, IsHexadecimalTextBothWays) {
    // The size is given, as the text begins with a zero byte.
    ByteBuffer const bytes("\x00\x7f\xff\xa0", 4);
    EXPECT_EQ(ByteBuffer::ConvertByteBufferToHexBinaryString(bytes), "007FFFA0");
    ByteBuffer read;
    EXPECT_TRUE(ByteBuffer::ConvertHexBinaryStringToByteBuffer("007fFFa0", read, true));
    EXPECT_EQ(read, bytes);
    // In turn an odd number of digits, a letter that is no digit, a blank at the end, a prefix,
    // and digits of full width, which aren't ASCII. Each is refused, and the target keeps its
    // earlier bytes.
    for (char const* bad : {"0", "0g", "00 ", "0x00", "００"}) {
        EXPECT_FALSE(ByteBuffer::ConvertHexBinaryStringToByteBuffer(bad, read, true)) << bad;
        EXPECT_EQ(read, bytes) << bad;
    }
    // Empty text isn't an error: it succeeds and empties the target.
    EXPECT_TRUE(ByteBuffer::ConvertHexBinaryStringToByteBuffer("", read, true));
    EXPECT_TRUE(read.empty());
}

TEST(ByteBuffer, ReadsBackARowOfItems) {
    ByteBuffer stream;
    ByteBuffer::createFromIntValue(-2).persistToByteStream(stream);
    ByteBuffer(CKString("Größe")).persistToByteStream(stream);
    ByteBuffer().persistToByteStream(stream);

    // Each successful read moves the position behind its item, so the items come back in the order
    // they were written, whatever their type.
    std::size_t position = 0;
    ByteBuffer item;
    ASSERT_TRUE(item.initializeFromByteStream(stream, position));
    EXPECT_EQ(item.getAsIntValue(), -2);
    ASSERT_TRUE(item.initializeFromByteStream(stream, position));
    EXPECT_EQ(item.getAsStringValue(), "Größe");
    ASSERT_TRUE(item.initializeFromByteStream(stream, position));
    EXPECT_TRUE(item.empty());
    // An empty item counts as the integer 0, so a caller who must tell the two apart has to ask
    // whether it is empty.
    EXPECT_EQ(item.getAsIntValue(), 0);
    // At the end there is nothing to read, which is a failure, unlike an empty item; the position
    // stays there.
    EXPECT_FALSE(item.initializeFromByteStream(stream, position));
    EXPECT_EQ(position, stream.size());
}

TEST(ByteBuffer, RefusesAnItemThatIsCutOff) {
    ByteBuffer stream;
    ByteBuffer(CKString("text")).persistToByteStream(stream);
    for (std::size_t size = 0; size < stream.size(); ++size) {
        // A failed read must leave both the item and the position alone, so both are made anew for
        // each size.
        ByteBuffer item("kept", 4);
        std::size_t position = 0;
        EXPECT_FALSE(item.initializeFromByteStream(ByteBuffer(stream.getLpbyte(), size), position)) << size;
        EXPECT_EQ(item.View(), "kept");
        EXPECT_EQ(position, 0u);
    }
    // As a length this is far more than the stream holds, and adding it to the position could wrap
    // round to a small number that looks valid.
    ByteBuffer const hugeLength("\xff\xff\xff\xff\xff\xff\xff\xff", 8);
    std::size_t position = 0;
    EXPECT_FALSE(ByteBuffer().initializeFromByteStream(hugeLength, position));
}

TEST(ByteBuffer, AppendsWithReplacements) {
    ByteBuffer buffer("> ", 2);
    buffer.ReplaceAllOccurrencesOfAnsiStringAndAppend("a\r\nb\r\n\r\n", "\r\n", "\r\n> ");
    // The replacement contains the text searched for, so what has been inserted isn't searched
    // again. The three line ends each gain a "> ", and the one already in the buffer stays.
    EXPECT_EQ(buffer.View(), "> a\r\n> b\r\n> \r\n> ");
}

TEST(ByteBuffer, IsOrderedByUnsignedBytes) {
    EXPECT_LT(ByteBuffer("a", 1), ByteBuffer("a\0", 2));
    // As a signed char 0x80 would be negative and come first. In the line above, the shorter of
    // two buffers with an equal beginning comes first.
    EXPECT_LT(ByteBuffer("\x7f\xff", 2), ByteBuffer("\x80", 1));
}

TEST(ByteBuffer, ReadsNarrowTextUpToItsEnd) {
    // The 10 bytes are five for the name, as ü takes two in UTF-8, one zero and four for the rest,
    // which is dropped. Without a zero, as below, the size is the end.
    EXPECT_EQ(ByteBuffer("Büro\0rest", 10).getAsStringValueFromAnsiBuffer(), "Büro");
    EXPECT_EQ(ByteBuffer("<a/>", 4).getAsStringValueFromAnsiBuffer(), "<a/>");
}

}  // namespace drv
