// The vector unit's registers and single instructions. The matrix stack, the current matrix and the drawing matrices
// live in them, as the game's code expects; everything else computes on plain values with VuReal.
#pragma once

#include "core/math/types.h"

struct Vu0State {
    static constexpr u32 kZAxis = 1, kYAxis = 2, kXAxis = 3;
    static constexpr u32 kCurrent = 16, kClip = 20, kScreen = 24, kView = 28; // matrices of four rows
    static constexpr u32 kStackTop = 15;

    Mtx &matrix(u32 first) { return reinterpret_cast<Mtx &>(vf[first]); }

    Vec4 vf[32]; // vf[0] is always (0, 0, 0, 1)
    Vec4 acc;
    Real q;
    i16 vi[16];
    u32 status;
    Vec4 memory[256];
    Vec4 scratch[8];
};
static_assert(sizeof(Vu0State) == 4792 && offsetof(Vu0State, memory) == 568);

extern Vu0State gRefVu0;

// At boot, before any game maths; also seeds the random numbers.
void Vu0_Init();
void Vu0_ResetState();
// For code that has used registers 1 to 3 itself.
void Vu0_InitAxisRegs();

// Leaves the sine and the cosine of an angle within [-pi, pi] in lanes x and y of register 12.
void Vu0_SinCos(Real angle);

// Instructions. Bits 8, 4, 2 and 1 of a mask select lanes x, y, z and w; a broadcast lane is 0 to 3. Only
// itof writes register 0, but every sum and product sets the status word.
void op_vadd(u32 mask, u32 fd, u32 fs, u32 ft);
void op_vsub(u32 mask, u32 fd, u32 fs, u32 ft);
void op_vaddbc(u32 mask, u32 fd, u32 fs, u32 ft, u32 lane);
void op_vmulbc(u32 mask, u32 fd, u32 fs, u32 ft, u32 lane);
void op_vmulq(u32 mask, u32 fd, u32 fs);
void op_vmulabc(u32 mask, u32 fs, u32 ft, u32 lane);
void op_vmaddabc(u32 mask, u32 fs, u32 ft, u32 lane);
void op_vmaddbc(u32 mask, u32 fd, u32 fs, u32 ft, u32 lane);
void op_vftoi(u32 mask, u32 fd, u32 fs); // 4 fraction bits
void itof(u32 mask, u32 fd, u32 fs, u32 fractionBits);
void op_vmfir(u32 mask, u32 fd, u32 is);
