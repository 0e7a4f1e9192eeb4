// What the two sides of watching know of each other: the one that watches and the one that is watched. An owner of a
// lobby can be both, and passes on what he gets.
#pragma once

#include "net/spectators/match_log.h"

extern NoteTable sNotesSure; // the host's check values, which can't change any more

void Watching_Begin();
bool Watching_Packet(const Datagram &datagram, u32 type); // from the host; false when it means nothing
void Watching_Start(u32 blanks);                          // of which the host has so many
bool Watching_HasEnded();
void Watching_ShowBanner(const char *text); // while the player waits
void Watching_LeaveIfAsked(u32 blank);
