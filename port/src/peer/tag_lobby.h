// The tag-team room, as the screens use it that lead to a battle.
//
// Actions return at once. In a room on this machine they have taken effect then, in others when Port_TagPoll has heard
// of it; Port_TagError tells why not.
#pragma once

#include "peer/tag_room.h"

const char *Port_TagEndpoint();                               // the coordinator's address, or ""
i32 Port_TagConnect(const char *address);                     // "": a room on this machine. 0 with an error
void Port_TagModeOptions(i32 isFreeForAll, i32 isQuickMatch); // for the next room, as the next one
void Port_TagCPUOptions(i32 fillsSeats, i32 difficulty);
void Port_TagOpen(i32 teamSize, i32 time, const char *name, u64 fingerprint);
void Port_TagOpenWithRules(i32 teamSize, i32 time, const char *name, u64 fingerprint, u32 battleRules);
void Port_TagOpenListedWithRules(i32 teamSize, i32 time, const char *name, u64 fingerprint, u32 battleRules,
                                 i32 isListed);
void Port_TagInitialTeams(i32 left, i32 right); // of the room that is opened next
i32 Port_TagJoinCode(const char *code);         // 0 with an error
void Port_TagCopyCode();
const char *Port_TagTakeRefusal();             // what an open room has refused; once, "" for nothing
const char *Port_TagTakeEnd();                 // why a room ended that the player was in; once, "" for none
i32 Port_TagDataFingerprint(u64 *fingerprint); // 1 when it is known, 0 while it is computed, -1 for unknown data
i32 Port_TagQueueWaiting(i32 queue);           // players; below 0 until that is known

// Rooms on this machine, open for the choice of fighters. Modes: 1 one player, 2 two against each other, 3 the computer
// alone, 4 two in the left team.
i32 Port_TagStartOffline(i32 mode, i32 left, i32 right, i32 time, i32 difficulty, i32 allowsItems, i32 beans);
i32 Port_TagStartTraining();
i32 Port_TagLocalBattle(); // nobody else's machine takes part

// The host's actions: 1 when nothing was refused.
i32 Port_TagTeams(i32 left, i32 right);
i32 Port_TagMovePlayer(i32 from, i32 to);
i32 Port_TagSlot(i32 seat, i32 isCpu, i32 difficulty);
i32 Port_TagSetBattleRules(u32 rules);
i32 Port_TagCancelSelect();
i32 Port_TagReselect(); // begins the choice anew
void Port_TagArena(i32 stage, i32 music);

// Choosing fighters, for the seat whose turn it is.
i32 Port_TagDraftSeat();                                                // or -1
void Port_TagChoiceItems(i32 character, i32 costume, const u16 *items); // eight, or null
i32 Port_TagWithdrawSeat(i32 seat);

i32 Port_TagCount();
i32 Port_TagSlots();
i32 Port_TagTeamIndex(i32 seat);
i32 Port_TagTeamSlots(i32 team);
i32 Port_TagTurn(); // the seat of his team that chooses now, or -1
i32 Port_TagCanStart();
i32 Port_TagSharedReady();  // the rules that all members share have come
i32 Port_TagDraftPending(); // the room hasn't answered yet to the end of the choice
i32 Port_TagLoadRefused();  // the room has changed before it heard of the host's stage
i32 Port_TagPing();         // milliseconds, -1 until it is known
const char *Port_TagCode();

void Port_TagChatSend(const char *text);
i32 Port_TagChatCount();
const char *Port_TagChatLine(i32 line);
i32 Port_TagChatTotal(); // with those that newer ones have pushed out

// Rules that the menus show: the room's online, else the player's settings.
i32 Port_TagSharedOption(const char *key, i32 fallback);
i32 Port_TagSharedSave(const char *key, i32 value);

// Each fighter's rules in a room that shares them, by team and place. Writing is the host's; 0 when it is refused.
struct TagHealthRule;
i32 Port_TagSharedCombat(i32 team, i32 place, i32 word, i32 write); // the TagCombat word that holds then
i32 Port_TagSharedCombatTeam(i32 team, i32 word);
i32 Port_TagSharedHealth(i32 team, i32 place, TagHealthRule *rule, i32 write);
i32 Port_TagSharedHealthAll(const TagHealthRule rules[2][5]);

// For automated tests.
i32 Port_TagUiCapture(i32 screen); // 0 outside of tests
void Port_TagMenuTestAdvance(u32 milliseconds);
