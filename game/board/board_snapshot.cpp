#include "game/board/board_snapshot.h"

#include <algorithm>

#include "console/text_stream.h"
#include "game/board/hand_goal.h"
#include "game/data/key_value_fields.h"

namespace tavrin {
namespace {

using Row = Be<uint8_t>[BoardSnapshot::kColumns];
using Cells = Row[BoardSnapshot::kRows];

// Rows and their cells stand in braces, without keys: { { 0 5 20 255 3 } ... }. Rows and cells
// beyond the board are skipped.
bool ReadByteRow(KeyValueFile* file, Row* row) {
  file->Skip(kOpenBrace);
  for (uint32_t column = 0; !file->at_end && !file->IsAt(kCloseBrace); ++column) {
    Be<uint8_t> cell;
    if (ReadBareValue(file, &cell) && column < std::size(*row)) (*row)[column] = cell;
  }
  file->Skip(kCloseBrace);
  return true;
}
bool ReadCellGrid(KeyValueFile* file, const char* key, Cells* cells) {
  if (!FindValue(file, key)) return false;
  file->Skip(kOpenBrace);
  for (uint32_t row = 0; !file->at_end && !file->IsAt(kCloseBrace); ++row) {
    Row beyond;
    ReadByteRow(file, row < std::size(*cells) ? &(*cells)[row] : &beyond);
  }
  file->Skip(kCloseBrace);
  return true;
}

constexpr KeyField<BoardSnapshot> kFields[] = {
    {0x820119A8, Field<&BoardSnapshot::label>},
    {0x82011998, Field<&BoardSnapshot::cursor_column>},
    {0x82011988, Field<&BoardSnapshot::cursor_row>},
    {0x82011978, Field<&BoardSnapshot::stock_count>},
    {0x82011964, Field<&BoardSnapshot::second_count>},
    {0x82011958, Field<&BoardSnapshot::slow_meter>},
    {0x8201194C, Field<&BoardSnapshot::spare>},
    {0x8200548C, Field<&BoardSnapshot::score>},
    {0x8201193C, Field<&BoardSnapshot::card_seed>},
    {0x8201192C, Field<&BoardSnapshot::card_position>},
    {0x82011920, Field<&BoardSnapshot::level>},
    {0x8201190C, Field<&BoardSnapshot::play_time>},
    {0x82011900, Field<&BoardSnapshot::cells, ReadCellGrid>},
};

// Writes a text file with indented blocks.
class RecordWriter {
 public:
  explicit RecordWriter(const char* path) : stream_(console::OpenTextStream(path, kWriteText)) {}
  ~RecordWriter() { console::CloseTextStream(stream_); }

  explicit operator bool() const { return stream_ != 0; }

  template <class... A>
  void Write(const char* format, const A&... arguments) {
    for (int i = 0; i < indent_; ++i) console::PrintTo(stream_, kIndent);
    console::PrintTo(stream_, format, arguments...);
  }
  void Write(const Row& row) {
    Open();
    for (const uint32_t cell : row) Write(kBareNumber, cell);
    Close();
  }
  void Write(const char* key, const Cells& cells) {
    Write(kBlockKey, key);
    Open();
    for (const Row& row : cells) Write(row);
    Close();
  }

  static constexpr title::Text kText{0x820118CC}, kNumber{0x820118E0}, kFloat{0x820118E8};

 private:
  static constexpr title::Text kWriteText{0x82011880}, kIndent{0x820118C0};
  static constexpr title::Text kBareNumber{0x820118D8}, kBlockKey{0x820118F8};
  static constexpr title::Text kOpen{0x820118F4}, kClose{0x820118F0};

  void Open() {
    Write(kOpen);
    ++indent_;
  }
  void Close() {
    --indent_;
    Write(kClose);
  }

  const console::Handle stream_;
  int indent_ = 0;
};

constexpr int kHand = 5, kThree = 3;

int GetRank(uint8_t card) { return card / CardValue::kSuits; }
int GetSuit(uint8_t card) { return card % CardValue::kSuits; }

// Cells side by side or one above the other.
struct Line {
  const Be<uint8_t>* first;
  int count, step;
  uint8_t operator[](int i) const { return first[i * step]; }
};

// How many cells from the first on fit it, counting itself. A gap and a special card fit nothing.
template <class Fits>
int CountRun(const Line& line, Fits fits) {
  if (line[0] >= CardValue::kSpecialCode) return 1;
  int count = 1;
  while (count < line.count && line[count] < CardValue::kSpecialCode && fits(line[count], count))
    ++count;
  return count;
}
int SameRankRunLength(const Line& line) {
  return CountRun(line, [&](uint8_t card, int) { return GetRank(card) == GetRank(line[0]); });
}
int SameSuitRunLength(const Line& line) {
  return CountRun(line, [&](uint8_t card, int) { return GetSuit(card) == GetSuit(line[0]); });
}
int StraightRunLength(const Line& line) {
  const int first = GetRank(line[0]);
  return std::max(CountRun(line, [&](uint8_t card, int i) { return GetRank(card) == first + i; }),
                  CountRun(line, [&](uint8_t card, int i) { return GetRank(card) == first - i; }));
}
bool IsHandOfFive(const Line& line) {
  return SameSuitRunLength(line) == kHand || StraightRunLength(line) == kHand;
}

}  // namespace

BoardSnapshot::BoardSnapshot() { std::fill_n(cells[0], kRows * kColumns, kNoCard); }

bool BoardSnapshot::ReadFields(KeyValueFile* file) {
  return tavrin::ReadFields(file, this, kFields);
}

void BoardSnapshot::Clear() {
  BoardSnapshot empty;
  empty.cursor_column = cursor_column;
  empty.cursor_row = cursor_row;
  empty.spare = spare;
  empty.level = level;
  empty.play_time = play_time;
  *this = empty;
}

bool BoardSnapshot::Save(const char* path) const {
  RecordWriter writer(path);
  if (!writer) {
    guest::LogError("can't write %s", path);
    return false;
  }
  const auto write_number = [&](const char* key, uint32_t value) {
    writer.Write(RecordWriter::kNumber, key, value);
  };
  writer.Write(RecordWriter::kText, kFields[0].key, label);
  const uint32_t numbers[] = {cursor_column, cursor_row, stock_count, second_count,  slow_meter,
                              spare,         score,      card_seed,   card_position, level};
  for (size_t i = 0; i < std::size(numbers); ++i) write_number(kFields[1 + i].key, numbers[i]);
  writer.Write(RecordWriter::kFloat, kFields[11].key, +play_time);
  writer.Write(kFields[12].key, cells);
  return true;
}

bool BoardSnapshot::Load(const char* path) {
  KeyValueFile file(path);
  if (!file.text) return false;
  ReadAllFields(&file, this);
  return true;
}

bool BoardSnapshot::Equals(const BoardSnapshot& b) const {
  return cursor_column == b.cursor_column && cursor_row == b.cursor_row &&
         stock_count == b.stock_count && slow_meter == b.slow_meter && HasSameCells(b);
}
bool BoardSnapshot::HasSameCells(const BoardSnapshot& b) const {
  return std::equal(cells[0], std::end(cells)[0], b.cells[0]);
}

bool BoardSnapshot::HasGap() const {
  for (int column = 0; column < kColumns; ++column) {
    bool empty = false;
    for (int row = 1; row < kRows; ++row) {
      if (cells[row][column] == kNoCard)
        empty = true;
      else if (empty)
        return true;
    }
  }
  return false;
}

bool BoardSnapshot::HasHand() const {
  for (int row = 1; row < kRows; ++row) {
    const Be<uint8_t>* const cells = this->cells[row];
    for (int column = 0; column + kThree <= kColumns; ++column)
      if (SameRankRunLength({cells + column, kThree, 1}) == kThree) return true;
    if (IsHandOfFive({cells, kColumns, 1})) return true;
    const int left = std::min(kRows - row, kHand);
    for (int column = 0; column < kColumns; ++column) {
      const Line up{cells + column, left, kColumns};
      if (SameRankRunLength(up) >= kThree || IsHandOfFive(up)) return true;
    }
  }
  return false;
}

GUEST_ALIAS(0x82150530, InitSlotRecord, BoardSnapshot::Clear);
GUEST_ALIAS(0x821512B0, SaveBoardRecordFile, BoardSnapshot::Save);
GUEST_ALIAS(0x821513E8, LoadBoardRecordFile, BoardSnapshot::Load);
GUEST_ALIAS(0x821510F0, ReadBoardRecord, BoardSnapshot::ReadFields);
GUEST_ALIAS(0x821509B8, ReadByteValue, ReadValue<Be<uint8_t>>);
GUEST_FUNCTION(0x82150FC8, ReadCellGrid);
GUEST_ALIAS(0x82150598, BoardRecordEqual, BoardSnapshot::Equals);
GUEST_ALIAS(0x82150620, BoardRecordCellsEqual, BoardSnapshot::HasSameCells);
GUEST_ALIAS(0x82150658, BoardRecordHasGap, BoardSnapshot::HasGap);
GUEST_ALIAS(0x821506C0, BoardRecordHasHand, BoardSnapshot::HasHand);

}  // namespace tavrin
