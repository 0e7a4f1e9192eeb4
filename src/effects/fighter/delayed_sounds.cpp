/*
 * Plays battle sounds a given number of frames after they are asked for. EftDelaySe_Start makes
 * one task for each entry, and each counts down by itself, plays its sound once and dies. All of
 * them live in the list that the manager task creates in its init and lets go in its term, so
 * sounds can be started only between the two.
 */
#include "effects/fighter/delayed_sounds.h"

#include "battle/scene.h"
#include "effects/kind.h"
#include "effects/managers.h"
#include "sound/sound.h"

struct DelayedSound {
    i32 actor; // while he stands still, it waits
    i32 sound;
    i32 frames;
};

static Ref<BtlTaskList> gEftDelaySe; // null outside battles

static void init(BtlTask *task, void *request)
{
    *static_cast<DelayedSound *>(task->work.get()) = *static_cast<const DelayedSound *>(request);
}

static void update(BtlTask *task)
{
    DelayedSound *sound = static_cast<DelayedSound *>(task->work.get());
    // The stop test comes first, so a frozen fighter's count is not lowered. A delay of 3 plays at
    // the third update that counts; 0 and 1 both play at the first.
    if (BtlScene_IsCharStopped(sound->actor) || --sound->frames > 0)
        return;
    Snd_PlaySeEx(kSndBattle, sound->sound, 127, 64, 0);
    BtlTask_SetDead(task);
}

static const BtlTaskClass gEftDelaySeClass = {update, init, nullptr, nullptr, BtlTask_SetDead, nullptr};

void EftDelaySe_Start(i32 actor, const EftDelaySeEntry *sounds, i32 count)
{
    for (i32 i = 0; i < count; i++) {
        DelayedSound sound{actor, sounds[i].sound, sounds[i].delay};
        BtlTaskList_AddTail(gEftDelaySe, &gEftDelaySeClass, &sound);
    }
}

static void initManager(BtlTask *task, void *)
{
    constexpr u32 kSounds = 5;

    gEftDelaySe = BtlTask_CreateChildList(task, kSounds, sizeof(DelayedSound));
}

static void termManager(BtlTask *)
{
    gEftDelaySe = nullptr;
}

const BtlTaskClass gEftDelaySeMgrClass = {nullptr, initManager, termManager, nullptr, nullptr, nullptr};
