// Draws what StgModel_Cull has marked, layer by layer.
#include "battle/work.h"
#include "cameras/view.h"
#include "stages/effects/scroll.h"
#include "stages/file/record.h"
#include "stages/model.h"
#include "stages/model/animated.h"
#include "stages/model/environment.h"
#include "stages/stage.h"
#include "sys/dma.h"
#include "sys/gfx/registers.h"
#include "sys/gfx/texture_set.h"
#include "sys/gfx/vu1_packets.h"
#include "sys/math/matrix_stack.h"

namespace {

using Layer = StgLayer::Kind;
using enum StgLayer::Kind;

// Every texture goes to the same place and replaces the one before it, so a group's chunks have to
// be drawn before the next upload. TEX0 joins the record's own bits with that place.
void uploadTexture(i32 texture)
{
    constexpr i32 kImageBlock = 0x2A00, kClutBlock = 0x32C0;
    Dma_AddTexFlush();
    TexFile_UploadOne(gBtlStage->textures, texture, kImageBlock, kClutBlock);
    Dma_AddTex0(gBtlStage->textures->records[texture].tex0 | Tex_Places(kImageBlock, kClutBlock));
}

// A stage can have fewer layers than there are kinds. drawGroups reads its layer without a check,
// so this has to be asked first.
bool hasGroups(Layer layer)
{
    return layer < gBtlStage->layerCount && gBtlStage->layers[layer].count > 0;
}

// `getTexture` is asked for groups that are seen only.
template <class GetTexture, class DrawChunk>
void drawGroups(Layer layer, GetTexture getTexture, DrawChunk drawChunk)
{
    const StgLayer &drawn = gBtlStage->layers[layer];
    for (i32 i = 0; i < drawn.count; i++) {
        const StgGroup *group = drawn.groups + i;
        bool isUploaded = false;
        for (i32 c = 0; c < group->count; c++) {
            const StgChunk &chunk = group->chunks[c];
            if (!gBtlStage->marks[chunk.mark])
                continue;
            // Waits for the first marked chunk, so a group out of view costs no upload.
            if (!isUploaded)
                uploadTexture(getTexture(group));
            isUploaded = true;
            drawChunk(chunk);
        }
    }
}

i32 getOwnTexture(const StgGroup *group)
{
    return group->texture;
}

void drawLayer(Layer layer)
{
    drawGroups(layer, getOwnTexture, [](const StgChunk &chunk) { Vu1Pkt_CallProg4(chunk.packet); });
}

i32 getAnimatedTexture(const StgGroup *group)
{
    // An animated group takes its texture from the kTexture bits of `current`, the others have a
    // fixed one.
    return group->animation ? group->current & StgGroup::kTexture : group->texture;
}

void drawScrollingTextures()
{
    if (gBattleWork.flags & BattleWork::kHidesScrolling)
        return;
    // Like the background, these leave no depth behind, so the solid layers cover them at any
    // distance.
    StgModel_WriteDepth(false);
    EftStageScroll_Draw();
    StgModel_WriteDepth(true);
}

void drawSolidLayers(const View *view)
{
    Vu1Pkt_LoadProg4(&view->clipToScreen);
    if (hasGroups(kBackground)) {
        StgModel_WriteDepth(false);
        drawLayer(kBackground);
        StgModel_WriteDepth(true);
    }
    drawScrollingTextures();
    if (hasGroups(kSolid))
        drawLayer(kSolid);
    StgModel_SetTestOpaque();
    if (hasGroups(kCutOut)) {
        drawGroups(kCutOut, getAnimatedTexture, [](const StgChunk &chunk) {
            if (!chunk.isExtra)
                Vu1Pkt_CallProg4(chunk.packet);
        });
    }
}

void drawTranslucentLayer(const View *view, Layer layer)
{
    Vu1Pkt_LoadProg4(&view->clipToScreen);
    StgModel_WriteDepth(false);
    // Depth is off by now because this fill covers the whole screen and would otherwise write its
    // own.
    Dma_AddFillRect(kScreenLeft, kScreenTop, kScreenWidth, kScreenHeight, 0); // clears the frame's alpha
    StgModel_SetBlendEnv();
    // Has to follow StgModel_SetBlendEnv, which turns depth writing off for each of these layers.
    StgModel_WriteDepth(layer == kTranslucentWithDepth);
    drawLayer(layer);
    StgModel_WriteDepth(true);
}

// Returns true if it has set the drawing registers anew, even when no chunk was marked.
bool StgModel_DrawDebris()
{
    if (!hasGroups(kDebris))
        return false;
    Vu1Pkt_LoadProg7();
    StgModel_SetDrawEnv();
    StgModel_SetTestDebris();
    drawGroups(kDebris, getOwnTexture, [](const StgChunk &chunk) {
        // Each piece has a matrix and an alpha of its own, so both go along with its packet.
        Vu0Cur_LoadMtx(chunk.matrix);
        Vu1Pkt_CallProg7(chunk.packet, Real(i32{chunk.alpha}));
    });
    StgModel_SetTestDefault();
    return true;
}

} // namespace

void StgModel_Draw(const View *view)
{
    constexpr i32 kNoDepthLayer = 5, kDebrisBelow = 8; // stages

    if (!gBtlStage || gBattleWork.flags & BattleWork::kSwapsStage || gBtlStage->flags & BtlStageRecord::kInactive)
        return;
    StgModel_SetDrawEnv();
    drawSolidLayers(view);
    StgModel_DrawAnims();

    const i32 stage = BtlStage_GetId();
    if (stage == kDebrisBelow)
        StgModel_DrawDebris();
    bool hasBlended = false;
    for (const Layer layer : {kTranslucentWithDepth, kTranslucent, kTranslucentLast}) {
        if (!hasGroups(layer) || (layer == kTranslucentWithDepth && stage == kNoDepthLayer))
            continue;
        drawTranslucentLayer(view, layer);
        hasBlended = true;
    }
    // Debris comes after the translucent layers, except in the stage where it was drawn before
    // them. It has then undone the blend settings itself, and the reset below isn't needed.
    if (stage != kDebrisBelow && StgModel_DrawDebris())
        hasBlended = false;
    StgModel_WriteDepth(true);
    // The blend settings reject pixels whose alpha bit is set, and set that bit themselves. Left
    // on, they could hold back what is drawn next.
    if (hasBlended)
        StgModel_SetDrawEnv();
}
