// Card tasks: one request to the console's card library in a call, its answer in a later one.
//
// A task returns 0 while it runs and 1 when it is done; its caller calls it once a frame. When something goes wrong it
// keeps returning 0 with a negative `syncResult`, and the caller decides. Starting another task abandons it.
#pragma once

#include "core/ref.h"
#include "platform/types.h"

struct McCardPort {
    static constexpr i32 kConsoleCard = 2;
    static constexpr i32 kReadShort = 1;
    static constexpr i32 kReadWhole = 2;
    static constexpr i32 kNoFile = -1;

    i32 readFlags;
    i32 callResult;
    i32 syncResult; // a handle, a count, a position or a negative error
    i32 cardType;
    i32 freeKb;
    i32 formatted;
    i32 handle; // of the file that is open
    i32 sizeOrNeed;
    Ref<u8> loadBuffer;
};
extern McCardPort gMcCardPort[2];

constexpr i32 kCardNew = -1; // told once of each card, and no error
constexpr i32 kCardMissing = -4;
constexpr i32 kCardShortWrite = -8;

enum McCardTask : i32 {
    kTaskNone = 0,
    kTaskGetInfo = 10,
    kTaskCheckChange = 11,
    kTaskFormat = 12,
    kTaskCreateSave = 14,
    kTaskWriteSave = 15,
    kTaskReadFile = 16,
    kTaskLoadFile = 17,
    kTaskCheckFiles = 18,
    kTaskReadDir = 22,
    kTaskFindSave = 23,
    kTaskGetInfoSync = 24,
    kTaskProbe = 25,
    kTaskCalcNeed = 26,
};
extern i32 gMcCardCmd;
extern i32 gMcCardStep;

// The files of one save: the data, the head that the console's card browser reads, and the icon that it shows.
struct McCardFile {
    Ref<const u8> iconData;
    i32 iconSize;
    char folder[128];
    char iconSysPath[128];
    char iconPath[3][128];
    char dataPath[128];
    char title[68]; // Shift-JIS
    char iconName[3][64];
    u16 titleBreak; // where the title's second line starts
};

i32 McCard_Init();

// These wait for the answer.
i32 McCard_Probe(i32 port);
i32 McCard_GetInfoSync(i32 port);

// Done once; then they give 0 until McCard_ResetStep.
i32 McCard_GetInfo(i32 port);
i32 McCard_CheckChange(i32 port);
i32 McCard_FindSystemSave(i32 port);
i32 McCard_FindSave(i32 port, const McCardFile *request);
i32 McCard_CheckFiles(i32 port, const McCardFile *request);
i32 McCard_HasData(); // when the check has failed: whether the data file is there all the same
i32 McCard_CalcNeed(i32 port, const McCardFile *request, i32 replay);
i32 McCard_LoadFile(i32 port, const McCardFile *request);

// Stays done until McCard_ResetStep.
i32 McCard_ReadFile(i32 port, void *buffer, i32 length, const McCardFile *request);

// Can start again at once.
i32 McCard_Format(i32 port);
i32 McCard_ReadDir(i32 port);
i32 McCard_CreateSave(i32 port, const McCardFile *request);
i32 McCard_WriteSave(i32 port, const void *data, i32 length, const McCardFile *request);

i32 McCard_GetStep();
void McCard_ResetStep();

// A negative slot is the save of the player's progress; the others are replays.
void McCardFile_SetNames(McCardFile *request, const char *code, i32 slot, i32, i32 replay);

i32 McCard_IsFatalError(i32 code);

// A record keeps its sum in its first eight bytes. Verifying returns 1 for a damaged record.
i32 McCard_Checksum(void *record, i32 length, i32 store);
