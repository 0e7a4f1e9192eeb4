/*
 * Sets up an animation from a file, passes each advance, jump and draw to its root timeline and
 * tears it all down again. The player owns the root, the clip list and the shape pool, but reads
 * the file and the texture array where they are, so both must outlive it. After Flash_Create
 * nothing moves until Flash_Play has set the step count and the playing flag.
 */
#include "sys/flash/player.h"

#include "sys/files/file.h"
#include "sys/flash/draw.h"
#include "sys/flash/timeline.h"
#include "sys/gfx/frame.h"
#include "sys/heap.h"

void Flash_Create(FlashPlayer *player, const void *file, FlashTextures textures)
{
    if (!Flash_IsSound(file))
        File_Refuse(file);
    *player = {};
    player->records = static_cast<const u8 *>(file) + kFlashMagicSize;
    player->textures = textures.data();

    player->root = Heap_New<FlashTimeline>();
    // Index 0 steps over the root record's header to its one sub-record, whose count is the number
    // of depths.
    FlashTl_Init(player->root, Flash_SkipRecords(Flash_FindTag(player->records, kFlashRoot), 0), player);
    player->root->flags = FlashTimeline::kPlaying;

    player->clips = Heap_New<FlashClipList>();
    FlashClipList_Init(player->clips, player);

    player->shapes = Heap_New<FlashShapePool>();
    // One shape for each depth of the root and of every clip instance: 10 depths in the root and
    // two clips of 5 make 20. The root and the clips must therefore be set up before the pool.
    FlashShapePool_Init(player->shapes, player->root->depthCount + static_cast<u32>(player->clips->depthCount));
    player->shapes->textureCount = static_cast<i32>(textures.size());
}

void Flash_Destroy(FlashPlayer *player)
{
    FlashShapePool_Term(player->shapes);
    Heap_Free(player->shapes);
    FlashClipList_Term(player->clips);
    Heap_Free(player->clips);
    FlashTl_Term(player->root);
    Heap_Free(player->root);
}

void Flash_Play(FlashPlayer *player, i32 stepCount)
{
    player->stepCount = stepCount;
    player->flags |= FlashPlayer::kPlaying;
}

void Flash_Stop(FlashPlayer *player)
{
    player->flags &= ~FlashPlayer::kPlaying;
}

void Flash_SetOffset(FlashPlayer *player, i32 x, i32 y)
{
    player->offsetX = x;
    player->offsetY = y;
}

void Flash_SetFlag(FlashPlayer *player, u32 bits, i32 on)
{
    player->flags = on ? player->flags | bits : player->flags & ~bits;
}

// All player flags but kPlaying are dropped, kHidden and kPad among them. With keepClips the
// root's clips are only detached and carry on when they are placed again.
void Flash_Reset(FlashPlayer *player, i32 keepClips)
{
    player->flags = FlashPlayer::kPlaying;
    FlashTl_Rewind(player->root);
    player->root->flags = FlashTimeline::kPlaying;
    if (keepClips)
        return;
    FlashClipList_Reset(player->clips);
    FlashShapePool_Clear(player->shapes);
}

void Flash_Advance(FlashPlayer *player)
{
    // Cleared before the test for playing, so that a stopped player doesn't repeat old signals.
    // kPad is not cleared, as it is a state and not an event.
    player->triggers = 0;
    player->sounds = 0;
    player->flags &= ~FlashPlayer::kEnded;
    if (!(player->flags & FlashPlayer::kPlaying))
        return;
    // The root takes all its steps first, and then its clips advance by the same count in one
    // call.
    FlashTl_Advance(player->root, player->stepCount, false, false);
    FlashTl_AdvanceChildren(player->root, player->stepCount);
}

void Flash_Draw(FlashPlayer *player)
{
    Gfx_AddDefaultEnv();
    if (!(player->flags & FlashPlayer::kHidden))
        FlashTl_Draw(player->root, nullptr);
}

void Flash_GotoLabel(FlashPlayer *player, const char *label, i32 fromStart)
{
    FlashTl_GotoLabel(player->root, label, fromStart);
}

void Flash_StepFrames(FlashPlayer *player, i32 count)
{
    FlashTl_StepFrames(player->root, count);
}
