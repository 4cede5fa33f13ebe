// Work on guest memory, against the same in plain C++ and on a register file with a load or store
// for each machine instruction.
#include <benchmark/benchmark.h>

#include "bench/register_form.h"
#include "game/core/matrix.h"
#include "game/core/ref_counted_object.h"
#include "guest/heap.h"

namespace tavrin {
namespace {

uint8_t* const kHost = reinterpret_cast<uint8_t*>(guest::kBase);

struct Node : Extends<Node, RefCountedObject> {
  static constexpr Slot<6, void(int32_t)> kSetRenderKey{};

  Be<int32_t> unused_48[53];
  Be<int32_t> render_key;  // +260
  void SetRenderKey(int32_t key) { Virtual(kSetRenderKey, key); }
};
GUEST_OFFSET(Node, render_key, 260);
void NodeSetRenderKey(Node* node, int32_t key) { node->render_key = key; }
GUEST_TABLE(Node, 0, {kSetRenderKey, Fn<NodeSetRenderKey>});

RegisterFile& Context() {
  constexpr uint32_t kStackSize = 64 << 10;
  static RegisterFile context;
  if (!context.r[1]) context.r[1] = guest::ToGuest(guest::Allocate(kStackSize)) + kStackSize - 64;
  return context;
}

Node* GetNode() {
  static auto* const node = new RefPtr<Node>(new Node);
  return node->get();
}

void Reference(benchmark::State& state) {
  Node* const node = GetNode();
  for (auto _ : state) RefPtr<Node> copy = node;
}
void ReferenceNative(benchmark::State& state) {
  static int count = 1;
  for (auto _ : state) {
    NativeAddRef(&count);
    NativeRelease(&count);
  }
}
void ReferenceRegisters(benchmark::State& state) {
  RegisterFile& context = Context();
  const uint32_t address = guest::ToGuest(GetNode());
  for (auto _ : state) {
    context.r[3] = address;
    RegAddRef(context, kHost);
    context.r[3] = address;
    RegRelease(context, kHost);
  }
}

Matrix* Matrices() {
  auto* const matrices = static_cast<Matrix*>(TrackedNew(3 * sizeof(Matrix)));
  matrices[0] = matrices[1] = kIdentity;
  return matrices;
}
void MatrixProduct(benchmark::State& state) {
  Matrix* const m = Matrices();
  for (auto _ : state) {
    m[2] = m[1] * m[0];
    benchmark::ClobberMemory();
  }
}
void MatrixProductNative(benchmark::State& state) {
  NativeMatrix m[3] = {};
  for (auto _ : state) {
    NativeMultiply(&m[2], &m[0], &m[1]);
    benchmark::ClobberMemory();
  }
}
void MatrixProductRegisters(benchmark::State& state) {
  Matrix* const m = Matrices();
  RegisterFile& context = Context();
  for (auto _ : state) {
    for (int i : {0, 1, 2}) context.r[3 + i] = guest::ToGuest(&m[(i + 2) % 3]);
    RegMatrixMultiply(context, kHost);
    benchmark::ClobberMemory();
  }
}

void VirtualCall(benchmark::State& state) {
  Node* const node = GetNode();
  int key = 0;
  for (auto _ : state) {
    node->SetRenderKey(++key);
    benchmark::ClobberMemory();
  }
}
void VirtualCallNative(benchmark::State& state) {
  NativeNode* const node = NewNativeNode();
  int key = 0;
  for (auto _ : state) {
    node->SetKey(++key);
    benchmark::ClobberMemory();
  }
}
void VirtualCallRegisters(benchmark::State& state) {
  RegisterFile& context = Context();
  Node* const node = GetNode();
  const auto* const slots = static_cast<Be<uint32_t>*>(guest::ToHost(node->table));
  // The table names an address beyond the title's code; a table of its own leads there.
  auto* const table = static_cast<Be<uint32_t>*>(TrackedNew(64));
  for (int i = 0; i < 7; ++i) table[i] = slots[i];
  table[6] = 0x82100000u;
  reg_functions[0x20000 / 4] = RegSetKey;
  const Be<uint32_t> before = node->table;
  node->table = guest::ToGuest(table);
  int key = 0;
  for (auto _ : state) {
    context.r[3] = guest::ToGuest(node);
    context.r[4] = ++key;
    RegCallSlot6(context, kHost);
    benchmark::ClobberMemory();
  }
  node->table = before;
}

struct Piece {
  Be<int32_t> unused[62];
  Be<int32_t> rank;  // +248
  Be<bool> settled;
};
struct Line {
  Ptr<Piece> cells[12];
};

[[gnu::noinline]] int LongestRun(const Line* line) {
  int longest = 0, run = 0, rank = -1;
  for (const Piece* piece : line->cells) {
    if (!piece || !piece->settled) {
      run = 0;
      rank = -1;
      continue;
    }
    if (piece->rank != rank) run = 0;
    rank = piece->rank;
    if (++run > longest) longest = run;
  }
  return longest;
}

constexpr int kRanks[] = {1, 1, 2, 2, 2, 0, 3, 4, 4, 4, 4, 1};

template <class L, class P, class Make>
L* NewLine(Make make) {
  L* const line = make.template operator()<L>();
  for (int i = 0; i < 12; ++i) {
    if (!kRanks[i]) continue;
    P* const piece = make.template operator()<P>();
    piece->rank = kRanks[i];
    piece->settled = true;
    line->cells[i] = piece;
  }
  return line;
}
constexpr auto kMakeNative = []<class T> { return new T{}; };
constexpr auto kMakeGuest = []<class T> { return ::new (TrackedNew(sizeof(T))) T{}; };

void BoardLine(benchmark::State& state) {
  const Line* const line = NewLine<Line, Piece>(kMakeGuest);
  for (auto _ : state) benchmark::DoNotOptimize(LongestRun(line));
}
void BoardLineNative(benchmark::State& state) {
  const NativeLine* const line = NewLine<NativeLine, NativePiece>(kMakeNative);
  for (auto _ : state) benchmark::DoNotOptimize(NativeLongestRun(line));
}
void BoardLineRegisters(benchmark::State& state) {
  const uint32_t line = guest::ToGuest(NewLine<Line, Piece>(kMakeGuest));
  RegisterFile& context = Context();
  for (auto _ : state) {
    context.r[3] = line;
    RegLongestRun(context, kHost);
    benchmark::ClobberMemory();
  }
}

void NewAndDelete(benchmark::State& state) {
  for (auto _ : state) TrackedDelete(TrackedNew(300));
}
void GuestHeap(benchmark::State& state) {
  for (auto _ : state) guest::Free(guest::Allocate(300));
}
void HostHeap(benchmark::State& state) {
  for (auto _ : state) {
    void* const memory = std::malloc(300);
    benchmark::DoNotOptimize(memory);
    std::free(memory);
  }
}

BENCHMARK(Reference);
BENCHMARK(ReferenceNative);
BENCHMARK(ReferenceRegisters);
BENCHMARK(MatrixProduct);
BENCHMARK(MatrixProductNative);
BENCHMARK(MatrixProductRegisters);
BENCHMARK(VirtualCall);
BENCHMARK(VirtualCallNative);
BENCHMARK(VirtualCallRegisters);
BENCHMARK(BoardLine);
BENCHMARK(BoardLineNative);
BENCHMARK(BoardLineRegisters);
BENCHMARK(NewAndDelete);
BENCHMARK(GuestHeap)->ThreadRange(1, 4);
BENCHMARK(HostHeap)->ThreadRange(1, 4);

}  // namespace
}  // namespace tavrin
