// The manager of all discs, and what others do with single ones.
#include "battle/scene.h"
#include "effects/aim.h"
#include "effects/fighter/discs/disc.h"
#include "effects/managers.h"

// Owns what discs share in a battle, their two looks and the list they run in, and gives others
// access to single discs by handle. The pointer is set when the manager starts and cleared when it
// ends; EftDisc_Create returns null in between battles. Functions that take a handle look the disc
// up first and do nothing if there is none, so a caller may keep a handle longer than its disc
// lives.
Ref<DiscMgr> gEftDisc;

static void initLook(DiscLook *look, i32 entry)
{
    // Textures lie at the entry and the mesh right after: 568 and 569, 570 and 571. They must be
    // loaded before the mesh is given their entries.
    EftTexSet_Load(&look->textures, BtlScene_GetCommonEntry(entry));
    EftMesh_Init(&look->mesh, BtlScene_GetCommonEntry(entry + 1));
    EftMesh_SetTex(&look->mesh, look->textures.entries);
}

static void initManager(BtlTask *task, void *)
{
    constexpr i32 kThrownEntry = 568, kFlyingEntry = 570;
    constexpr u32 kDiscs = 20;

    gEftDisc = EftKind_New<DiscMgr>();
    initLook(&gEftDisc->thrown, kThrownEntry);
    initLook(&gEftDisc->flying, kFlyingEntry);
    gEftDisc->discs = BtlTask_CreateChildList(task, kDiscs, sizeof(Disc));
}

static void updateManager(BtlTask *)
{
    gEftDisc->thrown.textures.kept = gEftDisc->flying.textures.kept = 0;
}

static void termManager(BtlTask *)
{
    // EftDisc_Create and the search for held discs both test this pointer.
    gEftDisc = nullptr;
}

const BtlTaskClass gEftDiscMgrClass = {updateManager, initManager, termManager, nullptr, nullptr, nullptr};

BtlTask *EftDisc_Create(const DiscReq *request)
{
    // The task gets a copy, so the caller's request stays const.
    DiscReq copy = *request;
    return gEftDisc ? BtlTaskList_AddTail(gEftDisc->discs, &gEftDiscClass, &copy) : nullptr;
}

static Disc *find(const BtlTask *handle)
{
    return EftKind_Get<Disc>(handle, gEftDiscClass);
}

i32 EftDisc_IsAlive(const BtlTask *handle)
{
    return find(handle) != nullptr;
}

void EftDisc_Release(BtlTask *handle, const Vec4 *direction)
{
    Disc *disc = find(handle);
    if (!disc)
        return;
    DiscReq *request = &disc->request;
    if (EftDisc_IsPiece(disc)) {
        // A piece let go before it has begun to show would fly unseen, so it becomes whole at
        // once.
        if (disc->scale <= 0.0_r || disc->alpha <= 0.0_r) {
            disc->scale = 1.0_r;
            disc->alpha = kDiscAlpha;
        }
        // A piece is aimed by its slot; the direction passed in is read only for other discs.
        EftAim_GetDirKeep(request->slot, &request->direction, &request->position, request->owner);
    } else {
        request->direction = *direction;
    }
    EftDisc_Launch(disc);
}

static void setFlag(const BtlTask *handle, u32 flag)
{
    // Flags are only added here, so several requests in one frame don't undo each other.
    if (Disc *disc = find(handle))
        disc->flags |= flag;
}

void EftDisc_Kill(BtlTask *handle)
{
    setFlag(handle, Disc::kDies);
}

void EftDisc_Cut(BtlTask *handle)
{
    setFlag(handle, Disc::kCut);
}

void EftDisc_SetSpin(BtlTask *handle, Real speed)
{
    if (Disc *disc = find(handle))
        disc->spinSpeed = speed;
}

void EftDisc_SetScale(BtlTask *handle, Real size)
{
    // The request's size is one factor of the matrix, apart from scale, so a growing disc goes on
    // growing.
    if (Disc *disc = find(handle))
        disc->request.size = size;
}

void EftDisc_SetModelTex(BtlTask *handle, EftTexSet<32> *textures, i32 image, i32 palette)
{
    Disc *disc = find(handle);
    if (!disc)
        return;
    EftMesh_SetTex(&disc->mesh, textures->entries);
    // The disc refers to the same set as its mesh; both must change together.
    disc->textures = textures;
    disc->request.image = static_cast<u8>(image);
    disc->request.palette = static_cast<u8>(palette);
}

void EftDisc_SetLastHit(BtlTask *handle, i32 isLast)
{
    if (Disc *disc = find(handle))
        disc->request.isLast = isLast;
}
