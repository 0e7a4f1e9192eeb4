// The tag-team draft: all seats of a room pick their fighters on the team select, one after another, then its host
// picks stage and music.
//
// The teams are the select's sides. A side shows five seats at a time, a page.
#pragma once

#include "platform/types.h"

extern u8 sTagSelectActive; // while the draft runs
extern i32 sTagDraftSeat;   // that this screen picks for, or -1
extern i32 sTagPage[2];     // shown of each team; -1 before the first one
extern i32 sTagTransition;  // frames until the map opens, or 0
extern i32 sTagFacesHidden; // the map covers them

// 1 when a tag battle is set up.
i32 TeamSel_TagRun(i32 member);

// 1 when the character may join the side: he and those related to him aren't in it yet.
i32 TeamSel_IsCharaFree(i32 side, i32 character);

// Shows what the room has confirmed. Leaves a room whose picks this game hasn't got.
void TeamSel_TagSetRoster();

// Back to the grids.
void TeamSel_TagCloseMap();

// For recordings: whom each seat picks.
i32 TagLongVideo_Chara(i32 seat);
