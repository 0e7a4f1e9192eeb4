// Small shapes and texts of the tag-team display, on the page of the 2D kit.
#pragma once

#include "sys/gfx/port_kit.h"

#include <string_view>

constexpr u32 kTagHudText = Ps_Rgba(245, 248, 255, 128);
constexpr u32 kTagHudHealth = Ps_Rgba(84, 237, 139, 128);

// A place in the picture: x runs over the whole page there, between the margins here.
PsPoint TagHud_Place(Real x, Real y);
Real TagHud_Right();
inline bool TagHud_IsBetween(Real value, Real least, Real most)
{
    return value >= least && value <= most;
}

// Aligned as the 2D kit is set.
void TagHud_Text(Real x, Real y, const char *text, Real size, Real maxWidth, u32 colour);
void TagHud_Time(Real x, Real y, Real size, Real maxWidth);

// What a player's controller calls a button of the console's.
const char *TagHud_NameOnPad(i32 pad, std::string_view name);
void TagHud_Key(Real x, Real y, const char *name, i32 isCircular, u32 colour);
void TagHud_Fill(Real x, Real y, Real width, Real height, Real fraction, u32 colour);
void TagHud_Stroke(PsPoint from, PsPoint to, Real width, u32 colour);
void TagHud_Ring(PsPoint centre, Real radius, i32 segments, Real width, u32 colour);
void TagHud_Arrow(Real x, Real y, Real dx, Real dy, Real size, u32 colour);
