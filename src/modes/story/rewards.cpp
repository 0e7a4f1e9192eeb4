// What the player gets for a chapter.
#include "battle/result.h"
#include "modes/story/result.h"
#include "modes/story/story.h"
#include "sys/progress.h"

namespace {

constexpr i32 kDoublingItem = 136;

bool ownsItem(i32 item)
{
    return gSaveData->itemFlags[item] & 1;
}

void add(RewardKind kind, i32 value)
{
    gHistResult->rewards[gHistResult->rewardCount++] = {kind, value};
}

// Sets a bit and says whether it was clear.
template <class Word>
bool takeBit(Word *words, i32 bit)
{
    constexpr i32 kBits = 8 * sizeof(Word);
    Word &word = words[bit / kBits];
    const Word mask = Word{1} << bit % kBits;
    const bool isNew = !(word & mask);
    word |= mask;
    return isNew;
}

// The saga and the chapter of a script, if it is one of the story's.
SagaRecord *findSaga(i32 script, i32 *saga, i32 *chapter)
{
    if (script < 0)
        return nullptr;
    HistResult_SplitEpisode(script, saga, chapter);
    return *saga < kSagas ? &gSaveData->sagas[*saga] : nullptr;
}

void addItem(i32 item)
{
    if (item < 0 || item >= SaveData::kItems || ownsItem(item))
        return;
    Save_AddItem(static_cast<u32>(item));
    add(kRewardItem, item);
}

void addCharacter(i32 character)
{
    constexpr i32 kCharacters = 64 * 3;
    if (0 <= character && character < kCharacters && takeBit(gSaveData->charUnlock, character))
        add(kRewardCharacter, character);
}

void addStage(i32 stage)
{
    constexpr i32 kStages = 64;
    if (0 <= stage && stage < kStages && takeBit(&gSaveData->stageUnlock, stage))
        add(kRewardStage, stage);
}

void addSaga(i32 script)
{
    i32 saga, chapter;
    SagaRecord *record = findSaga(script, &saga, &chapter);
    if (!record || record->flags & kSagaOpen)
        return;
    record->flags |= kSagaOpen | kSagaIsNew;
    gSaveData->ballFlags |= kStorySagaOpened;
    add(kRewardSaga, saga);
}

void addChapter(i32 script)
{
    i32 saga, chapter;
    SagaRecord *record = findSaga(script, &saga, &chapter);
    if (!record || !takeBit(&record->episodes[kUnlocked], chapter))
        return;
    record->episodes[kNew] |= 1u << chapter;
    record->flags |= kSagaHasNews;
    add(kRewardChapter, script);
}

} // namespace

void HistResult_BuildRewards()
{
    const StoryRewards &promised = gProgress->rewards;
    const auto each = [](const i32 *values, void (*take)(i32)) {
        for (i32 i = 0; i < 3; i++)
            take(values[i]);
    };
    gHistResult->rewardCount = 0;
    gHistResult->points = promised.points[gProgress->story.difficulty] << ownsItem(kDoublingItem);
    each(promised.items, addItem);
    each(promised.characters, addCharacter);
    each(promised.stages, addStage);
    each(promised.chapters, addSaga);
    each(promised.chapters, addChapter);

    // Balls lie about in battles.
    const i32 ball = BattleResult_GetPtr()->foundItem;
    if (ball <= 0)
        return;
    gSaveData->ballFlags |= 1u << (ball - 1);
    add(kRewardBall, ball - 1);
}
