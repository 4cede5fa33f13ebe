#pragma once

#include <cstdint>

// The same work in the form of translated machine code: every instruction loads its operands from
// the register file and stores its result there.
struct RegisterFile {
  uint64_t r[32];
  double f[32];
  uint64_t lr, ctr;
  uint8_t cr[8][4];
};

void RegAddRef(RegisterFile& ctx, uint8_t* base);
void RegRelease(RegisterFile& ctx, uint8_t* base);
void RegMatrixMultiply(RegisterFile& ctx, uint8_t* base);
void RegSetKey(RegisterFile& ctx, uint8_t* base);
void RegCallSlot6(RegisterFile& ctx, uint8_t* base);
void RegLongestRun(RegisterFile& ctx, uint8_t* base);

using RegFunction = void (*)(RegisterFile&, uint8_t*);
extern RegFunction reg_functions[0x5B6C7C / 4];

// The same work as plain C++ on native types.
struct NativeMatrix {
  float m[4][4];
};
void NativeMultiply(NativeMatrix* out, const NativeMatrix* a, const NativeMatrix* b);
struct NativeNode {
  virtual ~NativeNode() = default;
  virtual void SetKey(int key);
  int key = 0;
};
NativeNode* NewNativeNode();
struct NativePiece {
  int unused[62];
  int rank;
  bool settled;
};
struct NativeLine {
  NativePiece* cells[12];
};
int NativeLongestRun(const NativeLine* line);
bool NativeAddRef(int* count);
void NativeRelease(int* count);
