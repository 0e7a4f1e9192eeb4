/*
 * Builds by hand the state that drawing a battle object needs: a model, one node for each part, a
 * light, the visibility list and a camera. The constructor runs the steps in order, since addNodes
 * walks the parts that bind has found. Afterwards tests change the object directly, or use
 * moveNode and look.
 */
#include "tests/models/model_scene.h"

#include "models/textures.h"
#include "objects/work.h"
#include "sys/heap.h"
#include "sys/math/matrix.h"
#include "sys/math/vector.h"
#include "tests/sys/game_data.h"

namespace {

Real real(float value)
{
    return Real(value);
}

Vec4 vec4(const ModelPoint &p)
{
    return {real(p.x), real(p.y), real(p.z), 1.0_r};
}

Canvas stripes()
{
    Canvas canvas(64, 64, {220, 60, 40});
    canvas.fill(0, 24, 64, 40, {250, 220, 60});
    return canvas;
}

} // namespace

View *lookFrom(ModelPoint from, ModelPoint to)
{
    const Vec4 position = vec4(from), target = vec4(to);
    // Y grows downwards in the game's space, so places above the ground have a negative y.
    const Vec4 down = {0.0_r, 1.0_r, 0.0_r, 0.0_r};
    Vec4 direction;
    Vec3_Sub(&direction, &target, &position);
    View *v = Heap_New<View>();
    Mtx_MakeCamera(&v->view, &position, &direction, &down);
    v->viewUsed = v->view;
    View_InitLayout(v, kViewWhole);
    View_UpdateMatrices(v, &position);
    View_Apply(v, 0);
    return v;
}

ModelScene::ModelScene(const ModelWriter &writer) : slot_(Heap_New<BtlObjSlot>())
{
    gBtlObjWork = Heap_New<BtlObjWork>();
    List_PushBack(BtlObj_GetUsedList(), slot_);
    bind(writer);
    addNodes();
    light();

    BtlObj *o = object();
    o->isLive = o->isActive = 1;
    o->flags = BtlObj::kShown | BtlObj::kOpaque | BtlObj::kPlainColour;
    o->view = &o->views[0];
    // The flags are copied, so a later change to the object's does not reach its view or the
    // visibility state; a test must set the one that the tested code reads.
    o->views[0].flags = o->flags;
    // 128 counts as one, which leaves the texture's colours unchanged.
    o->views[0].colour = {128.0_r, 128.0_r, 128.0_r, 128.0_r};
    BtlObjVisState *visible = BtlObjVis_Get();
    visible->flags = o->flags;
    visible->viewCount = 1;
    visible->lists[0].objects[0] = o;
    visible->lists[0].count = 1;
    look({0, 0, -60}, {0, 0, 0});
}

void ModelScene::bind(const ModelWriter &writer)
{
    BtlObj *o = object();
    o->model = static_cast<ModelHeader *>(loadSample(writer.write()));
    o->model->imageBlock = 13440;
    o->model->clutBlock = 15360;
    o->model->paletteBlock = 15616;
    o->model->glowImageBlock = 15680;
    o->model->glowClutBlock = 15936;
    // The header holds the parts' distance from itself in bytes.
    o->parts = reinterpret_cast<ModelPart *>(reinterpret_cast<u8 *>(o->model.get()) + o->model->parts);
    o->body.height = o->model->height;
    o->textures = loadTextures(writeModelTextures({stripes()}, {90, 90, 60}));
    // The same blocks as in the header above, so that the meshes look for their textures where the
    // header places them.
    MdlTex_RebaseChain(0, o->parts, {13440, 15360, 15680, 15616}, 0x7FFFFFFF, 0x7FFFFFFF);
}

void ModelScene::addNodes()
{
    // Ends after the part marked isLast, so the model needs at least one part.
    for (ModelPart *part = object()->parts;; part = part->following()) {
        auto *node = Heap_New<BtlObjNode>();
        node->index = part->node;
        node->isShown = 1;
        Mtx_StoreIdentity(&node->world);
        Mtx_SetTrans(&node->world, &part->pivots[0]);
        node->parent = node->world;
        object()->nodes[part->node] = node;
        if (part->isLast)
            return;
    }
}

void ModelScene::moveNode(i32 node, ModelPoint to)
{
    const Vec4 place = vec4(to);
    BtlObjNode *moved = object()->nodes[node];
    Mtx_SetTrans(&moved->world, &place);
    // parent is a copy of world and has to be renewed with each move.
    moved->parent = moved->world;
}

void ModelScene::light()
{
    BtlObjLight *light = BtlObjLight_Get();
    light->direction = {0.0_r, 0.7071_r, 0.7071_r, 1.0_r}; // from above, before the object
    light->half = {0.0_r, 0.9_r, 0.4_r, 1.0_r};
    light->colour = {10.0_r, 10.0_r, 40.0_r, 64.0_r};
    light->textures = loadTextures(writeLightTextures());
}
