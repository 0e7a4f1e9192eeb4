// What the files of the tag-team draft share: where the draft stands on this screen.
#pragma once

#include "platform/types.h"

struct TeamSide;

struct TagDraft {
    static constexpr i32 kSeats = 10, kNobody = -1;

    i32 seat;            // that this screen picks for
    i32 isActive;        // and the player is at it
    i32 isConfirming;    // the room hasn't answered yet
    i32 undoSeat;        // is withdrawn as soon as it is confirmed
    i32 history[kSeats]; // the seats that were picked for here
    i32 historyCount;

    i32 timedSeat;
    u32 turnStart;
    i32 secondsLeft; // 0: there is no limit

    i32 isLeaving;
    i32 keepsRoom;  // open, after the screen's end
    i32 isComplete; // a battle follows
    i32 isArenaSent;
    i32 stage, music;           // chosen
    i32 seenStage, seenMusic;   // of the host, at another member's
    i32 shownStage, shownMusic; // to the others, at the host's
};
extern TagDraft gTagDraft;

TeamSide *TagDraft_GetSide(i32 seat);
i32 TagDraft_GetPlace(i32 seat);     // on its side's page
i32 TagDraft_FindOpenSeat(i32 team); // the first one who hasn't chosen; -1 when all have
bool TagDraft_IsMapOpen();
bool TagDraft_RunsHere();               // a room on this machine, or this member is its host
bool TagDraft_IsSecondPlayer(i32 seat); // who plays here beside the first one; to the room he is a computer
void TagDraft_Leave(i32 keepsRoom);

// Once a frame, in this order: whose turn it is, his time, what takes a choice back.
void TagDraft_FollowRoom();
void TagDraft_StartTurn();
void TagDraft_CheckTime();
void TagDraft_Confirm(); // the fighter that was just taken

void TagDraft_HandleButtons();
void TagDraft_Remember(i32 seat);

void TagDraft_UseMap();

void TagDraft_Draw();

[[gnu::format(printf, 1, 2)]] void TagDraft_Report(const char *format, ...); // only in tests
void TagDraft_PlayTest(bool takesInput);
