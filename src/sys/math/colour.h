// Colours as files hold them: r, g, b and a in a byte each.
#pragma once

#include "core/math/types.h"

inline Vec4 Colour_FromBytes(const u8 *rgba)
{
    return {Real(i32{rgba[0]}), Real(i32{rgba[1]}), Real(i32{rgba[2]}), Real(i32{rgba[3]})};
}
