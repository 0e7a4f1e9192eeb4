// A view's part of the picture, copied at half its height and drawn back in another form. Most filters do that.
#pragma once

#include "platform/types.h"
#include "post/kit.h"
#include "sys/gif.h"

struct StgViewCopy {
    i32 x, width;    // of the view on the screen
    i32 bufferWidth; // 512, or 256 for half as many columns, too

    constexpr i32 columns() const { return width * bufferWidth / kScreenWidth; }
};
constexpr i32 kViewCopyRows = kScreenHeight / 2;

constexpr StgViewCopy StgViewCopy_Of(i32 split, i32 view, i32 bufferWidth)
{
    constexpr i32 kHalf = kScreenWidth / 2;
    return split ? StgViewCopy{view * kHalf, kHalf, bufferWidth} : StgViewCopy{0, kScreenWidth, bufferWidth};
}

// `shift` moves the texels by sixteenths.
void StgViewCopy_Take(u64 **out, const StgViewCopy &copy, i32 shift);

// What is drawn next shows the copy, from the buffer at a block, in the view. Bits of the mask stay as they are.
void StgViewCopy_BeginShow(u64 **out, const StgViewCopy &copy, u32 block = kWork256.block(), u32 mask = 0);

// A strip of triangles with a colour for each point. Pixels of the screen, sixteenths of the copy's texels.
void StgViewCopy_BeginStrip(u64 **out, i32 points);
void StgViewCopy_PutPoint(u64 **out, i32 x, i32 y, i32 u, i32 v, u32 colour);

// Which views show: both side by side, or one alone.
bool StgView_AreHalves();
i32 StgView_GetCurrent();
