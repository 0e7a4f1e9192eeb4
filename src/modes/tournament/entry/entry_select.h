// The entry select: each player who enters the tournament picks a fighter, one after the other on the first pad.
#pragma once

#include "core/ref.h"
#include "main/progress.h"
#include "menus/select/loaders.h"
#include "menus/select/picker.h"
#include "modes/tournament/guides.h"
#include "modes/tournament/tournament.h"
#include "platform/types.h"
#include "sys/flash/player.h"

struct TexRecord;

constexpr i32 kMostEntrants = 8;
constexpr i32 kPresetPicks = 1; // the tournament in which nobody can choose

enum EntrySelEnd : i32 {
    kEntriesOpen,
    kFarewellBegins,
    kFarewell,
    kFarewellEnds,
};

struct EntrySelWork {
    static constexpr u32 kInputBegun = 0x04;
    static constexpr u32 kGreeted = 0x08;
    static constexpr i32 kFaceSlot = 5;

    Ref<u8> sprites;
    Ref<const TextTable> messages;
    Ref<const u8> lipTable;
    FlashPlayer player;
    FlashPlayer guidePlayer;
    Ref<TexRecord> textures[19];
    Ref<TexRecord> guideTextures[9];
    u32 flags;
    i32 leaveCountdown;
    i32 line;
    i32 end;
    i32 entrant; // who picks now; one past the last when all have
    TeamPick picks[kMostEntrants];
    FighterPicker picker;
    SelectLoaders loaders;
    TourGuides guides;
};
extern Ref<EntrySelWork> gEntrySel;

// 1 when all have picked; the entrants then stand in the progress record.
i32 EntrySel_Run(i32 member);
void EntrySel_Init(i32 member);
void EntrySel_Term();
void EntrySel_Update();
void EntrySel_UpdateEnd();
void EntrySel_Input(i32 *result);
void EntrySel_Draw();
