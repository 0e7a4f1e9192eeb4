// The tag-team room, as battles, pacing and rendering see it. Screens use peer/tag_lobby.h, too.
#pragma once

#include "platform/types.h"

#include <atomic>

struct ItemSet;

// What a seat sends for each frame. The room exchanges these bytes.
struct TagInputRecord {
    static constexpr u8 kStart = 1;                                          // special
    static constexpr u8 kR3 = 1, kL2 = 2, kSelect = 4, kCross = 8, kL3 = 16; // commands

    u8 buttons[4]; // the game's button word
    u8 stickX, stickY;
    u8 target;
    u8 padStatus;
    u8 special;
    u8 unused9;
    u8 cameraDistance; // set when it is sent
    u8 unused11[5];
    u8 emote;
    u8 commands;
};
static_assert(sizeof(TagInputRecord) == 18);

// Of a player who does nothing.
inline constexpr TagInputRecord kTagNeutralInput = {{}, 0x7F, 0x7F, 0, 0, 0, 0, 0, {}, 0, 0};

// Percent of the damage that a fighter deals and takes, and whether he is a boss, in one word.
struct TagCombat {
    static constexpr u32 kUsual = 100 | 100 << 9, kBoss = 1 << 18;

    static u32 dealt(u32 word) { return word & 0x1FF; }
    static u32 taken(u32 word) { return word >> 9 & 0x1FF; }
    static bool isValid(u32 word)
    {
        const auto allows = [](u32 percent) { return percent >= 25 && percent <= 400; };
        return allows(dealt(word)) && allows(taken(word)) && word < kBoss << 1;
    }
};

// What a room is doing.
enum TagRoomPhase : i32 { kRoomNone, kRoomOpen, kRoomSelect, kRoomLoad, kRoomArmed, kRoomRunning, kRoomEnded };

enum TagRoomCommand : i32 {
    kTagBeginSelect = 3,
    kTagChooseFighter,
    kTagLoaded = 6,
    kTagArm,
    kTagArmed,
    kTagStart,
    kTagCancelSelect = 12,
    kTagChoose = 18, // what comes after the battle
    kTagResultOpened = 21,
};

void Port_TagPoll();
i32 Port_TagPhase();
void Port_TagCommand(i32 command, i32 a, i32 b);
i32 Port_TagHost();
i32 Port_TagSeat();
i32 Port_TagAllLoaded();
i32 Port_TagAllArmed();
i32 Port_TagAllEnded();
i32 Port_TagResultChoice(); // what the room does after the battle; -1 until that is agreed
const char *Port_TagPlayerName(i32 seat);
i32 Port_TagDelay();                                            // frames between an input and its effect
i32 Port_TagSendInput(u32 frame, const TagInputRecord *record); // 0: the room is gone
i32 Port_TagTakeFrame(TagInputRecord *records);                 // 0: not everybody's input is there
u32 Port_TagMenuMillis();
void Port_TagWait(i32 phase, i32 menuOpen, i32 menuEntry, i32 showsBanner);
void Port_TagWaitResumed();
void Port_TagWaitClear();
i32 Port_TagWaitCanEnd(); // the player has read for a while that START leads out
void Port_TagHashActor(i32 actor, i32 x, i32 y, i32 z, i32 health, i32 ki, i32 action, i32 target, i32 team,
                       i32 character, i32 costume);
void Port_TagHash(u32 frame, u32 hash);
const char *Port_TagError();
void Port_TagClose();
void Port_TagGiveUp(const char *reason); // which the player reads in the menus
u32 Port_TagSeed();

// Who is in the room. Seats are actors once the fighters are chosen.
i32 Port_TagCapacity();
i32 Port_TagHumans();
i32 Port_TagCPU(i32 seat);
i32 Port_TagTeam(i32 seat);
i32 Port_TagTeamCount(i32 team);
i32 Port_TagFreeForAll();
i32 Port_TagConfirmed(i32 seat);
i32 Port_TagDifficulty(i32 seat); // 0 to 4
constexpr i32 kTagUsualDifficulty = 2;
i32 Port_TagPlayerChara(i32 seat);
i32 Port_TagPlayerCostume(i32 seat);
const ItemSet *Port_TagPlayerItems(i32 seat); // null for none

// Who plays on this machine alone.
enum TagPlay : i32 {
    kPlayNone,
    kPlayOne,
    kPlayTwo,
    kPlayComputers,
    kPlayTogether, // two in one team; the room tells it as kPlayTwo
};
i32 Port_TagOfflineMode();
i32 Port_TagOfflineTraining();

// The room's rules.
i32 Port_TagStage();
i32 Port_TagBgm();
i32 Port_TagTime(); // 0 to 3 for 60, 90, 180 and 240 seconds, 4 for no limit
i32 Port_TagRulesV2();
u32 Port_TagBattleRules();
u32 Port_TagActorCombat(i32 actor);
i32 Port_TagActorHealth(i32 actor, i32 words[5]);
i32 Port_TagOption(const char *key, i32 fallback);
i32 Port_TagOfflineBeans();

void Port_TagBattleRenderSet(i32 isTagBattle);

// Nonzero while the battle runs behind its room and must catch up.
i32 Port_TagCatchup();
i32 Port_TagBattleRenderActive();
i32 Port_TagNetwork();       // nonzero in a room with other machines
i32 Port_TagOfflineCustom(); // fighters may carry their items
void Port_TagCapture();

// A test's request to the renderer for one picture of the battle.
extern std::atomic<i32> gPortTagCaptureRequest;
