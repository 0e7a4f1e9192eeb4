#include "tests/benchmarks/game.h"

#include "sys/dma.h"
#include "sys/files/common.h"
#include "sys/heap.h"
#include "sys/math/matrix.h"

#include <utility>

void startGame()
{
    static bool isStarted;
    if (std::exchange(isStarted, true))
        return;
    Heap_Init();
    Dma_InitBuffers();
    gCommonRes = Heap_New<CommonRes>();
}

void lookFrom(View *view, const Vec4 &eye)
{
    *view = {};
    Mtx_StoreIdentity(&view->view);
    view->view.row[3] = {-eye.x, -eye.y, -eye.z, 1.0_r};
    view->viewUsed = view->view;
    View_InitLayout(view, kViewWhole);
    View_UpdateMatrices(view, &eye);
    View_Apply(view, 0);
}
