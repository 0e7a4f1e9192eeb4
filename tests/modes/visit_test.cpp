// Who opens a mode's screen and leaves it again finds everything as it was.
#include "gs/placement/placement.h"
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

// One screen with the archive it needs and the three calls of a visit. All entries share these
// signatures, so one loop can run them.
struct Visit {
    const char *name;
    i32 slot, archive, member;
    void (*init)(i32 member);
    void (*draw)();
    void (*term)();
};
// FlowScreen_Init takes three arguments, so a lambda fills in the other two. That screen is
// visited without being drawn.
constexpr Visit kVisits[] = {
    {"duel", 5, 0, 1, DuelMenu_Init, DuelMenu_Draw, DuelMenu_Term},
    {"training", 6, 13, 1, Train_Init, Train_Draw, Train_Term},
    {"reference", 9, 15, 1, CharRef_Init, CharRef_Draw, CharRef_Term},
    {"sagas", 2, 12, 1, HistSel_Init, HistSel_Draw, HistSel_Term},
    {"chapters", 2, 12, 2, ModeMenu_Init, ModeMenu_Draw, ModeMenu_Term},
    {"outro", 2, 12, 2, HistOutro_Init, HistOutro_Draw, HistOutro_Term},
    {"result", 2, 12, 3, HistResult_Init, HistResult_Draw, HistResult_Term},
    {"story's save", 2, 12, 4, [](i32 member) { FlowScreen_Init(2, member, 1); }, [] {}, FlowScreen_Term},
};

class Visits : public WithClips {};

TEST_F(Visits, LeaveNothingBehind)
{
    for (const Visit &visit : kVisits) {
        Screen_LoadArchive(visit.slot, visit.archive);
        // Measured after the archive is loaded and compared before it is freed, so only what the
        // screen itself takes and gives back counts.
        const i32 used = Heap_GetUsedSize();
        visit.init(visit.member);
        visit.draw();
        // Drawing has to close the page it lays out; -1 means that none is open.
        EXPECT_EQ(Port_MenuPartNow(), -1) << visit.name << " is still the page that is laid out";
        visit.term();
        EXPECT_EQ(Heap_GetUsedSize(), used) << visit.name;
        Screen_FreeArchive(visit.slot);
        // Stops streams that a screen may have started and empties the DMA buffers, so the next
        // visit doesn't begin with them.
        Adx_StopAll();
        Dma_ResetBuffers();
    }
}

} // namespace
