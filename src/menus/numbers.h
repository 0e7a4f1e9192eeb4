// Numbers as digits: in clips that show cells of a sheet with the digits 0 to 9 and a blank, four in a row.
#pragma once

#include "platform/types.h"

struct FlashPlayer;

enum NumZeros : i32 {
    kZerosHidden = 0,
    kZerosShown = 1,
    kAllBlank = 2,
};

// The format makes a clip's name of a number, counted from `first` for the units. As many digits as the number has when
// 0 are asked for.
void Num_Draw(FlashPlayer *player, const char *format, i32 first, i32 digits, i32 value, i32 cellWidth, i32 cellHeight,
              i32 zeros);

// Inside the clip `name`; with parentIndexed the name has the number and the format is one fixed clip in it.
void Num_DrawChild(FlashPlayer *player, const char *name, const char *format, i32 first, i32 digits, i32 value,
                   i32 cellWidth, i32 cellHeight, i32 zeros, i32 parentIndexed);

// One byte for each digit, the highest first, then 255. Leading places get the blank code 10 unless zeroPad.
void Num_ToDigits(u8 *buffer, i32 value, i32 width, i32 zeroPad);
i32 Num_CountDigits(i32 value);
