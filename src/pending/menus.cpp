// Until the front end is built: the title leads to the main menu and that back to the title, a blank each.
#include "menus/first_run.h"
#include "menus/main_menu.h"
#include "menus/numbers.h"
#include "menus/title.h"
#include "menus/voice.h"
#include "modes/save/card.h"
#include "modes/save/save_data.h"

#include "sys/heap.h"
#include "sys/vsync.h"

#include <cstring>

#define PENDING __attribute__((weak))

PENDING void FirstRun_Main() {}

PENDING i32 Title_Run(i32)
{
    Vsync_Wait(1);
    return 0;
}

PENDING i32 MainMenu_Run(i32)
{
    Vsync_Wait(1);
    return 0;
}

PENDING void Demo_SetupBattle() {}
PENDING void LipSync_Clear() {}
PENDING void Num_ToDigits(u8 *, i32, i32, i32) {}

PENDING i32 Num_CountDigits(i32)
{
    return 1;
}

PENDING Ref<SaveData> gSaveData;

PENDING void Save_Init()
{
    gSaveData = static_cast<SaveData *>(Heap_Alloc(sizeof(SaveData), 32, 0, kHeapAnyRegion));
    std::memset(static_cast<void *>(gSaveData), 0, sizeof(SaveData));
}

PENDING void Save_UnlockAll(SaveData *) {}
PENDING void McCard_Init() {}
