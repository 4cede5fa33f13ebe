#include <gtest/gtest.h>

#include "game/board/match_messages.h"
#include "game/engine/class_number_registry.h"
#include "game/engine/memory_stream.h"
#include "game/engine/string_pair_message.h"
#include "game/engine/timer_table.h"

namespace tavrin {
namespace {

using namespace std::literals;

// Bytes that lie in guest memory, as received ones do.
struct Packet {
  explicit Packet(std::string_view bytes) : stream() {
    stream.Write(bytes.data(), static_cast<uint32_t>(bytes.size()));
  }
  explicit Packet(NumberedMessage* message) { message->Serialize(&stream); }

  std::string bytes() const { return {reinterpret_cast<char*>(stream.data.get()), stream.size}; }
  template <class T = NumberedMessage>
  RefPtr<T> Create() const {
    return static_cast<T*>(CreateByClassNumber(stream.data, stream.size).get());
  }

  MemoryStream stream;
};

struct Messages : testing::Test {
  Messages() { RegisterStringPairMessages(); }
};

TEST_F(Messages, AreSentAsBytesAndMadeFromThemByNumber) {
  const RefPtr<StringPairMessage> message = new StringPairMessage;
  EXPECT_EQ(Packet(message.get()).bytes(), "\x13\xBB\0\x10\0\0\0\0\0\0\0\0\0\0\0\0"s);
  message->player = 0x0102030405060708;
  message->first = "ab";
  const Packet packet(message.get());
  EXPECT_EQ(packet.bytes(), "\x13\xBB\0\x12\1\2\3\4\5\6\7\x08\0\2ab\0\0"s);

  const auto copy = packet.Create<StringPairMessage>();
  ASSERT_TRUE(copy);
  EXPECT_EQ(copy->player, message->player);
  EXPECT_EQ(copy->first, "ab");
  EXPECT_EQ(copy->second, "");
  EXPECT_EQ(copy->size, 18u);
}

// Other players' programs read this. When it has to change, so has kVersion in console/lan_terms.h.
TEST_F(Messages, OfAMatchKeepTheirForm) {
  const RefPtr<PlayerUpdate> update = new PlayerUpdate;
  update->player = 1u;
  update->amount = 2;
  update->pending_amount = 3;
  update->chain_level = uint16_t{4};
  update->subject = 5u;
  update->place = uint16_t{6};
  update->rank = uint16_t{7};
  update->junk_rows = uint16_t{8};
  std::string text;
  for (const char byte : Packet(update.get()).bytes()) text += std::to_string(byte) + ' ';
  EXPECT_EQ(
      text,
      "0 6 0 44 0 0 0 0 0 0 0 1 0 0 0 1 0 0 0 2 0 0 0 3 0 0 0 0 0 4 0 0 0 0 0 0 0 5 0 6 0 7 0 8 ");
}

TEST_F(Messages, CarryAListOfTexts) {
  const RefPtr<StringPairListMessage> message = new StringPairListMessage;
  for (const char* text : {"ace", "", "queen"}) message->pairs.push_back({text, "card"});
  const Packet packet(message.get());
  EXPECT_EQ(packet.stream.size, 12 + 4 + 3 * (4 + 4) + 8u);
  const auto copy = packet.Create<StringPairListMessage>();
  ASSERT_EQ(copy->pairs.size(), 3u);
  EXPECT_EQ(copy->pairs[2].first, "queen");
  EXPECT_EQ(copy->pairs[2].second, "card");

  const Packet empty(RefPtr<StringPairListMessage>(new StringPairListMessage).get());
  MemoryStream stream(empty.stream.data, empty.stream.size);
  copy->Serialize(&stream);
  ASSERT_EQ(copy->pairs.size(), 3u);
  EXPECT_EQ(copy->pairs[2].first, "queen") << "an empty list leaves the old one";
}

TEST_F(Messages, KnowTheirFrame) {
  InitTimers();
  UpdateTimers();
  RegisterClassNumber(2, Fn<CreateMessage<MatchMessage>>);
  RegisterClassNumber(2, Fn<CreateMessage<StringPairMessage>>);  // the first one stays
  const RefPtr<MatchMessage> message = new MatchMessage(2);
  const Packet packet(message.get());
  UpdateTimers();
  const auto copy = packet.Create<MatchMessage>();
  ASSERT_TRUE(copy);
  EXPECT_EQ(copy->frame, 2);
  EXPECT_EQ(copy->size, 16u);
}

TEST_F(Messages, DamagedOnesDoNoHarm) {
  const std::string head = "\x13\xBB\0\x14\0\0\0\0\0\0\0\0"s;
  for (const std::string& bytes : {""s, "\x13\xBB\0"s, head, "\x13\xBB\0\0"s + std::string(20, 0),
                                   "\0\3\0\x0C"s + std::string(8, 0)})
    EXPECT_FALSE(Packet(bytes).Create()) << testing::PrintToString(bytes);

  // A text that is too long for its place doesn't reach into the next one.
  std::string bytes =
      "\x13\xBB\x01\x40"s + std::string(8, 0) + "\x01\x2C"s + std::string(300, 'x') + "\0\4next"s;
  const auto message = Packet(bytes).Create<StringPairMessage>();
  EXPECT_EQ(message->first.size(), 255u);
  EXPECT_EQ(message->second, "next");

  // A list that claims more than its packet holds stays empty.
  bytes = "\x13\xBA\0\x18"s + std::string(8, 0) + "\0\0\0\3"s + std::string(8, 0);
  EXPECT_TRUE(Packet(bytes).Create<StringPairListMessage>()->pairs.empty());
}

TEST(Archive, TurnsValuesRoundWhenAsked) {
  for (bool big_endian : {true, false}) {
    MemoryStream stream;
    Archive writer(&stream, big_endian);
    Be<uint16_t> half = 0x1234;
    Be<double> number = 1;
    Text<8> text = "ace";
    Serialize(&writer, &half);
    Serialize(&writer, &number);
    Serialize(&writer, &text);
    char block[] = "123456";
    SerializeBytes(&writer, block, 6);
    const auto* const bytes = stream.data.get();
    EXPECT_EQ(bytes[0], big_endian ? 0x12 : 0x34);
    EXPECT_EQ(bytes[big_endian ? 2 : 9], 0x3F);

    MemoryStream source(bytes, stream.size);
    Archive reader(&source, big_endian), counter(nullptr, big_endian);
    Be<uint16_t> half_again;
    Be<double> number_again;
    Text<8> text_again = "longer";
    for (Archive* archive : {&counter, &reader}) {
      Serialize(archive, &half_again);
      Serialize(archive, &number_again);
      Serialize(archive, &text_again);
      SerializeBytes(archive, block, 6);
    }
    EXPECT_EQ(half_again, 0x1234);
    EXPECT_EQ(number_again, 1);
    EXPECT_EQ(text_again, "ace");
    EXPECT_STREQ(block, "123456");
    EXPECT_EQ(counter.size, 2 + 8 + 2 + 6u + (big_endian ? 6 : 4)) << "whole words only";
    EXPECT_EQ(reader.Rest(), 0u);
  }
}

}  // namespace
}  // namespace tavrin
