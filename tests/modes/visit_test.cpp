// Who opens a mode's screen and leaves it again finds the memory as it was.
#include "menus/screen.h"
#include "modes/duel/duel.h"
#include "modes/reference/reference.h"
#include "modes/save/flow_screen.h"
#include "modes/story/chapter_menu.h"
#include "modes/story/outro.h"
#include "modes/story/result.h"
#include "modes/story/saga_select.h"
#include "modes/training/training.h"
#include "sound/stream.h"
#include "sys/dma.h"
#include "tests/menus/clips_fixture.h"

namespace {

struct Visit {
    const char *name;
    i32 slot, archive, member;
    void (*init)(i32 member);
    void (*term)();
};
constexpr Visit kVisits[] = {
    {"duel", 5, 0, 1, DuelMenu_Init, DuelMenu_Term},
    {"training", 6, 13, 1, Train_Init, Train_Term},
    {"reference", 9, 15, 1, CharRef_Init, CharRef_Term},
    {"sagas", 2, 12, 1, HistSel_Init, HistSel_Term},
    {"chapters", 2, 12, 2, ModeMenu_Init, ModeMenu_Term},
    {"outro", 2, 12, 2, HistOutro_Init, HistOutro_Term},
    {"result", 2, 12, 3, HistResult_Init, HistResult_Term},
    {"story's save", 2, 12, 4, [](i32 member) { FlowScreen_Init(2, member, 1); }, FlowScreen_Term},
};

class Visits : public WithClips {};

TEST_F(Visits, LeaveNoMemoryBehind)
{
    for (const Visit &visit : kVisits) {
        Screen_LoadArchive(visit.slot, visit.archive);
        const i32 used = Heap_GetUsedSize();
        visit.init(visit.member);
        visit.term();
        EXPECT_EQ(Heap_GetUsedSize(), used) << visit.name;
        Screen_FreeArchive(visit.slot);
        Adx_StopAll();
        Dma_ResetBuffers();
    }
}

} // namespace
