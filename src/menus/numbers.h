// Numbers as digits to draw.
#pragma once

#include "sys/types.h"

// Writes the decimal digits into buffer, one byte each; leading positions get the blank code 10.
void Num_ToDigits(u8 *buffer, i32 number, i32 digits, i32 mode);
i32 Num_CountDigits(i32 number);
