#include "net/rollback.h"

#include "core/start/exit.h"
#include "core/start/start.h"
#include "net/state/snapshot.h"
#include "net/state/written_pages.h"

#include <algorithm>
#include <cstdio>
#include <iterator>

namespace {

struct RollSave {
    StateSnapshot snapshot;         // without the large regions
    std::vector<SavedPage> changed; // pages of those that were written after this save, as they were then
};

RollSave *sRoll[64]; // the oldest first
i32 sRolls;
i32 sTarget;

RollSave *takeEntry()
{
    if (sRolls == std::ssize(sRoll))
        std::rotate(std::begin(sRoll), std::begin(sRoll) + 1, std::end(sRoll));
    else
        sRolls++;
    RollSave *&save = sRoll[sRolls - 1];
    if (!save)
        save = new RollSave{};
    save->changed.clear();
    return save;
}

// From the newest save to the target, each undoes what was written after it.
void putLargeBack()
{
    Pages_PutBack();
    for (; sRolls - 1 > sTarget; sRolls--)
        Pages_PutBack(sRoll[sRolls - 2]->changed);
    sRoll[sTarget]->changed.clear();
}

} // namespace

i32 Port_RollCan()
{
    if (!State_IsListed())
        return 0;
    Pages_Watch();
    return 1;
}

i32 Port_RollSave()
{
    if (!Port_RollCan()) {
        std::fputs("klw: state: this system can't take the game back\n", stderr);
        Port_Exit(kExitNoData);
    }
    Pages_Note(sRolls ? &sRoll[sRolls - 1]->changed : nullptr);
    return state_save(&takeEntry()->snapshot, StateScope::kWithoutLarge);
}

void Port_RollBack(i32 n)
{
    if (n > sRolls) {
        std::fprintf(stderr, "klw: state: asked to go back %d saves, the ring holds %d\n", n, sRolls);
        Port_Exit(kExitNoData);
    }
    sTarget = sRolls - n;
    state_load(&sRoll[sTarget]->snapshot, putLargeBack);
}

void Port_RollForget()
{
    sRolls = 0;
}
