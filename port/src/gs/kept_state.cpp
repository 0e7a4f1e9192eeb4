// The emulation's part of an online rollback.
#include "gs/chain.h"
#include "gs/draw/state.h"
#include "gs/memory/memory.h"
#include "gs/registers.h"
#include "gs/snapshots.h"
#include "gs/thread/render_thread.h"
#include "gs/vu1/state.h"

#include <cstring>
#include <memory>

namespace {

struct KeptState {
    u32 vram[kGsVramWords];
    u32 pageGenerations[kGsPages];
    GsRegs registers;
};
KeptState *sKept;

// Every restore moves the page generations on, so that none means what it meant before.
constexpr u32 kEpoch = 0x1000000;
u32 sMoved;

} // namespace

void Gs_StateKeep()
{
    Gs_RenderIdle();
    if (!sKept)
        sKept = new KeptState;
    std::memcpy(sKept->vram, sVram, sizeof sVram);
    std::memcpy(sKept->pageGenerations, gGsPageGen, sizeof gGsPageGen);
    sKept->registers = gGs;
    GsVu1_StateKeep(0);
}

void Gs_StateBack()
{
    Gs_RenderIdle();
    if (!sKept)
        return;
    std::memcpy(sVram, sKept->vram, sizeof sVram);
    gGs = sKept->registers;
    sMoved += kEpoch;
    for (u32 page = 0; page < kGsPages; page++) {
        const u32 kept = sKept->pageGenerations[page];
        gGsPageGen[page] = kept ? kept + sMoved : 0;
    }
    DrawState_MemoryReplaced();
    GsVu1_StateKeep(1);
    if (GsGpu_Enabled())
        GsGpu_PagesMoved();
}
