/*
 * Sets the environment, starts the game, then runs single frames around a caller's drawing and
 * reads each back as a picture. The variables are set before Game_Init, so startGameWithPictures
 * has to come before drawGameFrame.
 */
#include "tests/sys/game_picture.h"

#include "console/console.h"
#include "gs/memory/memory.h"
#include "main/game_main.h"
#include "sys/dma.h"
#include "sys/gfx/frame.h"
#include "tests/gs/screen.h"

#include <cstdlib>
#include <cstring>

void startGameWithPictures(bool onCard)
{
    setenv("KLW_GS", onCard ? "gpu" : "soft", 1);
    setenv("KLW_GPU_API", "vulkan", 1);
    setenv("KLW_PIPELINES", "/dev/null", 1);
    setenv("KLW_SCALE", "1", 1);
    setenv("KLW_INTERP", "0", 1);
    setenv("KLW_XFADE_READ", "1", 1); // the card would keep the picture that is read
    setenv("KLW_FRAME_SKIP", "0", 1); // on a busy machine, too
    if (onCard)
        TestScreen_Open();
    Game_Init();
    drawGameFrame([] {}); // the first list of all is never drawn
}

Screenshot drawGameFrame(const std::function<void()> &draw)
{
    Gfx_BeginFrame();
    // Asked for while the frame is open, but read only after the lists are flushed and
    // sceGsSyncPath has waited for the drawing.
    const u32 page = Gfx_FramePage();
    draw();
    Gfx_EndFrame(1);
    Dma_Flush();
    sceGsSyncPath(0, 0);

    std::vector<u8> rgb(Screenshot::kWidth * Screenshot::kHeight * 3);
    Gs_StoreImage(page * kGsBlocksPerPage, Screenshot::kWidth, Screenshot::kHeight, rgb.data());
    Screenshot picture;
    // Red, green and blue fill the low bytes of each pixel, so pure red reads as 0x0000FF.
    for (std::size_t i = 0; i < rgb.size() / 3; i++)
        std::memcpy(picture.data() + i, &rgb[i * 3], 3);
    return picture;
}
