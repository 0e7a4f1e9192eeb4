/*
 * Brings up the console's I/O processor, starts the services in a fixed order, then alternates for
 * good between the front end and a battle. The first part retries each request until it succeeds,
 * so control reaches the loop only with the modules loaded.
 */
#include "main/game_main.h"

#include "battle/battle.h"
#include "cameras/view.h"
#include "console/console.h"
#include "main/progress.h"
#include "modes/save/card.h"
#include "modes/save/save_data.h"
#include "sound/movie.h"
#include "sound/sound.h"
#include "sys/debug.h"
#include "sys/disc_table.h"
#include "sys/dma.h"
#include "sys/files/common.h"
#include "sys/files/file.h"
#include "sys/font/font.h"
#include "sys/font/tags.h"
#include "sys/gfx/frame.h"
#include "sys/heap.h"
#include "sys/iop_heap.h"
#include "sys/math/vu0.h"
#include "sys/pads/pad.h"
#include "sys/pads/pad_watch.h"
#include "sys/screen/fade.h"
#include "sys/tasks/job.h"
#include "watch/start/start_options.h"

// File names of the programs that the console loaded for the front end.
DISC_TABLE char gOverlayTbl[1][32];

namespace {

// Loaded from first to last, and the order matters: the memory card modules, for one, need SIO2MAN
// to be there already.
constexpr const char *kIopModules[] = {
    "cdrom0:\\IRX\\SIO2MAN.IRX;1",  "cdrom0:\\IRX\\MCMAN.IRX;1",   "cdrom0:\\IRX\\MCSERV.IRX;1",
    "cdrom0:\\IRX\\DBCMAN.IRX;1",   "cdrom0:\\IRX\\SIO2D.IRX;1",   "cdrom0:\\IRX\\DS2U_D.IRX;1",
    "cdrom0:\\IRX\\LIBSD.IRX;1",    "cdrom0:\\IRX\\SDRDRV.IRX;1",  "cdrom0:\\IRX\\MODHSYN.IRX;1",
    "cdrom0:\\IRX\\MODSESQ2.IRX;1", "cdrom0:\\IRX\\CDVDSTM.IRX;1", "cdrom0:\\IRX\\SOUNDS.IRX;1",
    "cdrom0:\\IRX\\CRI_ADXI.IRX;1",
};

void connectIop()
{
    sceSifInitRpc(0);
    sceCdInit(0);
    sceCdMmode(2);
}

} // namespace

void Game_Main()
{
    Game_Init();
    for (;;) {
        Overlay_Load(0);
        __wrap_Progress_Main(0);
        Battle_Main(0);
    }
}

// Each service may use those above it.
void Game_Init()
{
    Sys_RebootIop();
    Sys_LoadIopModules();
    // A lower number is a higher priority on this system.
    ChangeThreadPriority(GetThreadId(), 2);
    // Progress_Init below takes its record and buffers from this heap.
    Heap_Init();
    Gfx_Init();
    Snd_Init();
    File_Init();
    Movie_Init();
    Common_Init();
    Common_LoadBoot();
    Common_Reload();
    Progress_Init();
    Save_Init();
    Job_Init();
    Vu0_Init();
    Dma_InitBuffers();
    Dbg_Init();
    Pad_Init();
    McCard_Init();
    Font_Init(1);
    FontIcon_Init();
    Fade_Init();
    PadWatch_Init();
}

void Sys_RebootIop()
{
    connectIop();
    while (!sceSifRebootIop("cdrom0:\\IRX\\IOPRP300.IMG;1"))
        ;
    while (!sceSifSyncIop())
        ;
    // The reboot drops the connections made before it, so they are made again; the first set was
    // needed to ask for the reboot.
    connectIop();
    sceFsReset();
}

void Sys_LoadIopModules()
{
    for (const char *path : kIopModules) {
        // A negative result means that the module did not load, and the same path is tried again
        // before the next one.
        while (sceSifLoadModule(path, 0, nullptr) < 0)
            ;
    }
    Sys_InitIopHeap();
}

// The front end is part of this program, so the file that the host opens here is empty and there is no place for it.
i32 Overlay_Load(i32 index)
{
    constexpr i32 kReadOnly = 1;
    constexpr i32 kFromStart = 0, kFromEnd = 2;
    void *const overlayArea = nullptr;

    i32 handle;
    do
        handle = sceOpen(gOverlayTbl[index], kReadOnly);
    while (handle < 0);
    const i32 size = sceLseek(handle, 0, kFromEnd);
    sceLseek(handle, 0, kFromStart);
    FlushCache(0);
    // With an empty file size is 0, so a read of 0 bytes ends the loop at once and nothing is
    // written through the null pointer.
    while (sceRead(handle, overlayArea, size) != size)
        ;
    // New code would need this: 0 above writes the data cache back, 2 drops stale instructions.
    FlushCache(2);
    sceClose(handle);
    return 0;
}

void View_ApplyScissor(const View *view)
{
    // The limits go axis by axis, both for X and then both for Y, not corner by corner.
    Dma_AddScissor(view->scissorMinX, view->scissorMaxX, view->scissorMinY, view->scissorMaxY);
}
