// The ordering table: what a 3D scene draws after its models, sorted by depth.
//
// Effects write each primitive as a small packet of its own and hang it into a row; once per view the rows are drawn
// from far to near. There is a table only while a battle, the character viewer or the wish scene runs.
//
//     if (OtPacket *packet = Ot_Reserve(payloadQuadwords)) {
//         ...                                   // fill packet->payload
//         Ot_Append(Ot_DepthRow(z), layer, packet);
//     }
#pragma once

#include "core/ref.h"
#include "platform/types.h"

struct OtPacket {
    u16 quadwords; // of the payload
    u16 id;
    Ref<OtPacket> next;
    u64 vifCodes;
    u64 payload[];
};
static_assert(sizeof(OtPacket) == 16);

struct OtEntry {
    Ref<OtPacket> head; // sets the layer's blending; always there
    Ref<OtPacket> tail;
};

constexpr i32 kOtLayers = 2;

struct OtRow {
    OtEntry layers[kOtLayers];
};
static_assert(sizeof(OtRow) == 16);

struct OtWork {
    Ref<OtRow> firstRow;
    Ref<OtRow> depthRows;
    Ref<OtRow> lastRow;
    u32 unused12;
    u64 alpha[4]; // of the first drawing context for each layer, then of the second
    Ref<u8> heads[kOtLayers];
    Ref<u8> packets;
    i32 buffer;
    u32 packetsSize;
    u32 unused68;
};
static_assert(sizeof(OtWork) == 72);

extern Ref<OtWork> gOt;
extern Ref<u8> gOtCur;
extern Ref<OtRow> gOtFirst;
extern Ref<OtRow> gOtZ;
extern Ref<OtRow> gOtLast;
extern Ref<OtPacket> gOtHead;
extern Ref<OtPacket> gOtTail;

void Ot_Init();
void Ot_Term();
void Ot_InitLayers();
i32 Ot_Draw();
i32 Ot_Send();
void Ot_AddEnv(u32 testBits);
void Ot_AddRestoreEnv();

// A packet with its tag filled in. Null when the area is full: the primitive is not drawn then.
OtPacket *Ot_Reserve(u32 payloadQuadwords);
void Ot_Append(OtRow *row, i32 layer, OtPacket *packet);

// The row for a projected depth; larger is nearer.
OtRow *Ot_DepthRow(i32 z);
