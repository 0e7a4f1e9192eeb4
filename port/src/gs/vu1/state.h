// Vu1State: the second vector unit with the memory that VIF1 unpacks models into, and VIF1's own registers.
#pragma once

#include "platform/types.h"

// x, y, z, w
using Vu1Vector = float __attribute__((vector_size(16)));
using Vu1Words = u32 __attribute__((vector_size(16)));

constexpr u32 kVu1Quadwords = 1024;
constexpr u32 kVu1Instructions = 2048;

struct Vu1State {
    struct Clip {
        u32 readyCount;
        u32 value;
    };

    Vu1Vector vf[32]; // vf[0] is always 0, 0, 0, 1
    Vu1Vector acc;
    u16 vi[16]; // vi[0] is always 0
    float q;
    float i;
    float p;

    // Results that the running program doesn't see yet; readyCount and qReady are values of `counter`.
    u32 qPending;
    u32 qReady;  // 0 is none
    u32 counter; // instructions since the start
    u32 clip;
    u32 clipLatest;
    Clip clipQueue[8];
    u32 clipHead;
    u32 clipCount;

    i32 resume; // where MSCNT goes on
    Vu1Words mem[kVu1Quadwords];
    u32 micro[kVu1Instructions * 2];

    // Unpacked batches go to two buffers in turn, the program reads one while the other is filled.
    u32 topsCur;
    u32 tops;
    u32 base;
    u32 offset;
    u32 dbf;
    u32 itopsCur;
    u32 itop;

    // How UNPACK writes.
    u32 mode;
    u32 mask;
    u32 cl;
    u32 wl;
    u32 row[4];
    u32 col[4];
};

extern Vu1State vu;

// Instructions of the loaded program, by which the known programs are told apart.
extern u32 sProgSize;

void GsVu1_SetCycle(u32 cl, u32 wl);
void GsVu1_SetBase(u32 value);
void GsVu1_SetOffset(u32 value);
void GsVu1_SetItop(u32 value);
void GsVu1_SetMode(u32 value);
void GsVu1_SetMask(u32 mask);
void GsVu1_SetRow(const u32 *words);
void GsVu1_SetCol(const u32 *words);
void GsVu1_Program(u32 address, const u32 *words, u32 count);

// How many words of data an UNPACK takes, and the UNPACK itself with exactly these.
u32 GsVu1_UnpackWords(u32 cmd, u32 num);
void GsVu1_Unpack(u32 cmd, u32 num, u32 imm, const u32 *data);

// 0 keeps the state, 1 brings the kept one back.
void GsVu1_StateKeep(i32 restore);
void GsVu1_FrameEnd();
