// What the player gets for a chapter.
#include "battle/result.h"
#include "main/progress.h"
#include "modes/save/belongings.h"
#include "modes/story/result.h"
#include "modes/story/story.h"

#include <algorithm>

namespace {

// Owning this item doubles the points: a 1 from Save_HasItem is the shift count, so 500 points
// become 500 << 1 = 1000.
constexpr i32 kDoublingItem = 136;

// The saga and the chapter of a script, if it is one of the story's.
SagaRecord *findSaga(i32 script, i32 *saga, i32 *chapter)
{
    // A negative number leaves saga and chapter unset, so callers test the record before they read
    // either.
    if (script < 0)
        return nullptr;
    HistResult_SplitEpisode(script, saga, chapter);
    return *saga < kSagas ? &gSaveData->sagas[*saga] : nullptr;
}

void addSaga(i32 script)
{
    i32 saga, chapter;
    SagaRecord *record = findSaga(script, &saga, &chapter);
    if (!record || record->flags & kSagaOpen)
        return;
    record->flags |= kSagaOpen | kSagaIsNew;
    gSaveData->ballFlags |= kStorySagaOpened;
    GetWinList_Add(&gHistResult->rewards, kGotSaga, saga);
}

void addChapter(i32 script)
{
    i32 saga, chapter;
    SagaRecord *record = findSaga(script, &saga, &chapter);
    if (!record || record->episodes[kUnlocked] >> chapter & 1)
        return;
    // A chapter is one bit in its saga's masks: chapter 3 is 1 << 3 = 8. One that was already
    // unlocked has returned above and isn't marked new again.
    const u32 bit = 1u << chapter;
    record->episodes[kUnlocked] |= bit;
    record->episodes[kNew] |= bit;
    record->flags |= kSagaHasNews;
    GetWinList_Add(&gHistResult->rewards, kGotChapter, script);
}

} // namespace

void HistResult_BuildRewards()
{
    const StoryRewards &promised = gProgress->rewards;
    GetWinList *rewards = &gHistResult->rewards;
    const auto give = [rewards](GetWinKind kind, const i32(&numbers)[3]) {
        for (const i32 number : numbers)
            GetWinList_Give(rewards, kind, number);
    };
    rewards->count = 0;
    gHistResult->points = promised.points[gProgress->story.difficulty] << Save_HasItem(kDoublingItem);
    give(kGotItem, promised.items);
    give(kGotCharacter, promised.characters);
    give(kGotStage, promised.stages);
    // Two passes list the sagas ahead of the chapters. Several chapters of one saga add it once,
    // since the first sets kSagaOpen.
    std::ranges::for_each(promised.chapters, addSaga);
    std::ranges::for_each(promised.chapters, addChapter);

    // Balls lie about in battles.
    const i32 ball = BattleResult_GetPtr()->foundItem;
    if (ball <= 0)
        return;
    // foundItem counts from 1, the bits from 0: ball 3 sets bit 2 and is listed as 2.
    gSaveData->ballFlags |= 1u << (ball - 1);
    GetWinList_Add(rewards, kGotBall, ball - 1);
}
