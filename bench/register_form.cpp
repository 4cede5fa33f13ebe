#include "bench/register_form.h"

#include <atomic>
#include <bit>
#include <cmath>
#include <cstring>

RegFunction reg_functions[0x5B6C7C / 4];

namespace {

inline uint32_t Load(uint8_t* base, uint64_t address) {
  uint32_t word;
  std::memcpy(&word, base + static_cast<uint32_t>(address), 4);
  return __builtin_bswap32(word);
}
inline void Store(uint8_t* base, uint64_t address, uint32_t word) {
  word = __builtin_bswap32(word);
  std::memcpy(base + static_cast<uint32_t>(address), &word, 4);
}
inline bool StoreIfSame(uint8_t* base, uint64_t address, uint32_t old, uint32_t word) {
  return __sync_bool_compare_and_swap(
      reinterpret_cast<uint32_t*>(base + static_cast<uint32_t>(address)), __builtin_bswap32(old),
      __builtin_bswap32(word));
}
inline void Compare(RegisterFile& ctx, int field, int32_t a, int32_t b) {
  ctx.cr[field][0] = a < b;
  ctx.cr[field][1] = a > b;
  ctx.cr[field][2] = a == b;
}

}  // namespace

void RegAddRef(RegisterFile& ctx, uint8_t* base) {
  ctx.r[8] = ctx.r[3] + 4;
again:
  ctx.r[11] = Load(base, ctx.r[8]);
  Compare(ctx, 0, ctx.r[11], 0);
  if (ctx.cr[0][2]) goto dying;
  Compare(ctx, 6, ctx.r[11], -1);
  ctx.r[10] = 1;
  if (ctx.cr[6][2]) goto swap;
  ctx.r[10] = ctx.r[11] + 1;
swap:
  ctx.cr[0][2] = StoreIfSame(base, ctx.r[8], ctx.r[11], ctx.r[10]);
  if (!ctx.cr[0][2]) goto again;
  ctx.r[3] = 1;
  return;
dying:
  ctx.r[3] = 0;
}

void RegRelease(RegisterFile& ctx, uint8_t* base) {
  ctx.r[12] = ctx.lr;
  Store(base, ctx.r[1] - 8, ctx.r[12]);
  Store(base, ctx.r[1] - 16, ctx.r[31]);
  Store(base, ctx.r[1] - 112, ctx.r[1]);
  ctx.r[1] = ctx.r[1] - 112;
  ctx.r[31] = ctx.r[3];
  ctx.r[8] = ctx.r[3] + 4;
again:
  ctx.r[11] = Load(base, ctx.r[8]);
  ctx.r[10] = ctx.r[11] - 1;
  ctx.cr[0][2] = StoreIfSame(base, ctx.r[8], ctx.r[11], ctx.r[10]);
  if (!ctx.cr[0][2]) goto again;
  Compare(ctx, 0, ctx.r[10], 0);
  if (ctx.cr[0][2]) ctx.r[3] = 0;
  ctx.r[1] = ctx.r[1] + 112;
  ctx.r[12] = Load(base, ctx.r[1] - 8);
  ctx.lr = ctx.r[12];
  ctx.r[31] = Load(base, ctx.r[1] - 16);
}

// Unrolled as the console's compiler leaves it: a load, a multiply-add or a store each.
void RegMatrixMultiply(RegisterFile& ctx, uint8_t* base) {
#define LFS(d, offset, a) ctx.f[d] = std::bit_cast<float>(Load(base, ctx.r[a] + (offset)))
#define STFS(s, offset, a) \
  Store(base, ctx.r[a] + (offset), std::bit_cast<uint32_t>(float(ctx.f[s])))
#define FMULS(d, a, b) ctx.f[d] = double(float(ctx.f[a] * ctx.f[b]))
#define FMADDS(d, a, b, c) ctx.f[d] = double(float(std::fma(ctx.f[a], ctx.f[b], ctx.f[c])))
#define ELEMENT(row, column)   \
  LFS(0, 16 * row, 5);         \
  LFS(13, 4 * column, 4);      \
  FMULS(12, 0, 13);            \
  LFS(0, 16 * row + 4, 5);     \
  LFS(13, 4 * column + 16, 4); \
  FMADDS(12, 0, 13, 12);       \
  LFS(0, 16 * row + 8, 5);     \
  LFS(13, 4 * column + 32, 4); \
  FMADDS(12, 0, 13, 12);       \
  LFS(0, 16 * row + 12, 5);    \
  LFS(13, 4 * column + 48, 4); \
  FMADDS(12, 0, 13, 12);       \
  STFS(12, 16 * row + 4 * column, 11);
#define ROW(row) ELEMENT(row, 0) ELEMENT(row, 1) ELEMENT(row, 2) ELEMENT(row, 3)
  ctx.r[11] = ctx.r[1] - 80;
  ROW(0) ROW(1) ROW(2) ROW(3) for (ctx.r[10] = 0; ctx.r[10] < 64; ctx.r[10] += 8) {
    ctx.r[9] =
        uint64_t{Load(base, ctx.r[11] + ctx.r[10])} << 32 | Load(base, ctx.r[11] + ctx.r[10] + 4);
    Store(base, ctx.r[3] + ctx.r[10], ctx.r[9] >> 32);
    Store(base, ctx.r[3] + ctx.r[10] + 4, ctx.r[9]);
  }
}

void RegSetKey(RegisterFile& ctx, uint8_t* base) { Store(base, ctx.r[3] + 260, ctx.r[4]); }

void RegCallSlot6(RegisterFile& ctx, uint8_t* base) {
  ctx.r[11] = Load(base, ctx.r[3]);
  ctx.r[11] = Load(base, ctx.r[11] + 24);
  ctx.ctr = ctx.r[11];
  ctx.lr = 0x82100000;
  reg_functions[(static_cast<uint32_t>(ctx.ctr) - 0x820E0000) / 4](ctx, base);
}

// r3: a line of twelve cells; returns the longest run of settled pieces of one rank.
void RegLongestRun(RegisterFile& ctx, uint8_t* base) {
  ctx.r[10] = 0;  // longest
  ctx.r[9] = 0;   // run
  ctx.r[8] = -1;  // rank of the run
  ctx.r[7] = 12;
  ctx.r[11] = ctx.r[3];
next:
  ctx.r[6] = Load(base, ctx.r[11]);
  Compare(ctx, 6, ctx.r[6], 0);
  if (ctx.cr[6][2]) goto gap;
  ctx.r[5] = base[static_cast<uint32_t>(ctx.r[6] + 252)];
  Compare(ctx, 6, ctx.r[5], 0);
  if (ctx.cr[6][2]) goto gap;
  ctx.r[5] = Load(base, ctx.r[6] + 248);
  Compare(ctx, 6, ctx.r[5], ctx.r[8]);
  if (ctx.cr[6][2]) goto same;
  ctx.r[8] = ctx.r[5];
  ctx.r[9] = 0;
same:
  ctx.r[9] = ctx.r[9] + 1;
  Compare(ctx, 6, ctx.r[9], ctx.r[10]);
  if (!ctx.cr[6][1]) goto step;
  ctx.r[10] = ctx.r[9];
  goto step;
gap:
  ctx.r[9] = 0;
  ctx.r[8] = -1;
step:
  ctx.r[11] = ctx.r[11] + 4;
  ctx.r[7] = ctx.r[7] - 1;
  Compare(ctx, 0, ctx.r[7], 0);
  if (!ctx.cr[0][2]) goto next;
  ctx.r[3] = ctx.r[10];
}

int NativeLongestRun(const NativeLine* line) {
  int longest = 0, run = 0, rank = -1;
  for (const NativePiece* piece : line->cells) {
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

void NativeMultiply(NativeMatrix* out, const NativeMatrix* a, const NativeMatrix* b) {
  NativeMatrix result;
  for (int row = 0; row < 4; ++row) {
    for (int column = 0; column < 4; ++column) {
      float sum = b->m[row][0] * a->m[0][column];
      for (int k = 1; k < 4; ++k) sum = __builtin_fmaf(b->m[row][k], a->m[k][column], sum);
      result.m[row][column] = sum;
    }
  }
  *out = result;
}

void NativeNode::SetKey(int value) { key = value; }
NativeNode* NewNativeNode() { return new NativeNode; }

bool NativeAddRef(int* count) {
  std::atomic_ref<int> ref(*count);
  int old = ref.load(std::memory_order_relaxed);
  while (old != 0 && !ref.compare_exchange_weak(old, old == -1 ? 1 : old + 1)) {
  }
  return old != 0;
}
void NativeRelease(int* count) {
  if (std::atomic_ref<int>(*count).fetch_sub(1) == 1) *count = 0;
}
