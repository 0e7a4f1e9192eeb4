/*
 * Starts the game once per process, without a display, and sets up the view for benchmarks that
 * draw.
 */
#include "tests/benchmarks/game.h"

#include "main/game_main.h"
#include "sys/math/matrix.h"

#include <cstdlib>
#include <utility>

void startGame()
{
    static bool isStarted;
    if (std::exchange(isStarted, true))
        return;
    setenv("KLW_GS", "none", 1);
    Game_Init();
}

void lookFrom(View *view, const Vec4 &eye)
{
    *view = {};
    Mtx_StoreIdentity(&view->view);
    // The eye moves to the origin: at Z -150, the world shifts by +150.
    view->view.row[3] = {-eye.x, -eye.y, -eye.z, 1.0_r};
    view->viewUsed = view->view;
    View_InitLayout(view, kViewWhole);
    View_UpdateMatrices(view, &eye);
    View_Apply(view, 0);
}
