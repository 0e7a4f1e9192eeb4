// How a session from the menus begins: both games run through their start alone and unseen, and meet at the character
// select. They must reach it at the same blank.
#pragma once

#include "net/packets.h"

void Arrival_Warp(u32 blank);
void Arrival_Meet(u32 blank);
void Match_TakeArrival(const Datagram &datagram);
