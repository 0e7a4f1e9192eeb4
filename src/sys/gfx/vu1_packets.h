// Packets for the second vector unit, whose programs transform and light all 3D meshes.
//
// A program is loaded once, then called for each mesh with the mesh's own data:
//     Vu1Pkt_LoadProg8();
//     Vu1Packet *call = Vu1Pkt_CallProg8(node);
//     call->data[0] = ...                       // complete before the frame is sent
#pragma once

#include "core/math/types.h"
#include "core/ref.h"
#include "sys/files/file.h"

struct ModelPart;
struct View;
struct Vu1Node;

// The numbers that a packet brings to the unit lie behind its tag.
struct Vu1Packet {
    u64 tag;
    u64 vifCodes;
    Vec4 data[];

    Mtx &matrix(i32 quadword) { return reinterpret_cast<Mtx &>(data[quadword]); }
};
static_assert(sizeof(Vu1Packet) == 16);

// Whether a disc file has the whole mesh there, which is a piece of a list with its tags.
bool Vu1Pkt_IsMesh(const void *mesh);

// Calls visit with each of a mesh's words that is this VIF code.
template <class Visit>
void Vu1Pkt_ForCodes(void *mesh, u32 code, Visit visit)
{
    constexpr u32 kEnd = 0x70000000, kData = 12; // of the shortest code that is looked for
    auto *word = static_cast<u32 *>(mesh);
    for (u32 room = File_GetRoom(mesh) / sizeof *word; room > kData && *word != kEnd; room--, word++) {
        if (*word == code)
            visit(word);
    }
}

Vu1Packet *Vu1Pkt_LoadProg0();                 // models, lit
Vu1Packet *Vu1Pkt_LoadProg1();                 // their glow
Vu1Packet *Vu1Pkt_LoadProg2(i32 isSilhouette); // their shadows
Vu1Packet *Vu1Pkt_LoadProg4(const Mtx *model); // the stage
Vu1Packet *Vu1Pkt_LoadProg5(const Mtx *model);
Vu1Packet *Vu1Pkt_LoadProg6(const View *view, const Mtx *light, const Vec4 *scale); // shadows on the ground
Vu1Packet *Vu1Pkt_LoadProg7();                                                      // debris
Vu1Packet *Vu1Pkt_LoadProg8();                                                      // animated parts of the stage

// Where no part or node is given, the mesh itself.
Vu1Packet *Vu1Pkt_CallProg0(const void *mesh);
Vu1Packet *Vu1Pkt_CallProg1(const ModelPart *part);
Vu1Packet *Vu1Pkt_CallProg2(const ModelPart *part);
Vu1Packet *Vu1Pkt_CallProg4(const void *mesh);
Vu1Packet *Vu1Pkt_CallProg5(const void *mesh, const Mtx *m);
Vu1Packet *Vu1Pkt_CallProg6(const void *mesh);
Vu1Packet *Vu1Pkt_CallProg7(const void *mesh, Real value);
Vu1Packet *Vu1Pkt_CallProg8(const Vu1Node *node);
