// Objects that fighters throw. They break into pieces where they hit, and can be turned back.
#include "battle/fighter.h"
#include "battle/queries/blasts.h"
#include "battle/scene.h"
#include "effects/effect_class.h"
#include "effects/fighter/ki_blasts.h"
#include "effects/fighter/kinds.h"
#include "effects/fighter/thrown_model.h"
#include "effects/hits.h"
#include "effects/random.h"
#include "effects/sprites.h"
#include "sys/math/vector.h"

#include <utility>

// Throws a model that can be turned back, and puts five drawn pieces in its place when something
// stops it. The update flies either the whole object or its pieces, and leaves hits while it is
// whole; postUpdate reads the contacts and breaks it or turns it back. Breaking is final: the
// pieces run for a short count, and then the task dies. All objects of a manager draw their pieces
// with its one texture set.
struct KiPiece {
    Vec4 position, velocity;
    Real size;
};

struct KiObject : ThrownModel {
    // kBroken switches update and draw from the model to the pieces; kDeflected bars another turn.
    static constexpr u32 kBroken = kFirstOwn, kDeflected = kFirstOwn << 1;

    KiPiece pieces[5];
    i32 pieceFrames; // left
};
static_assert(sizeof(KiObject) <= 480);

static KiObject *objectOf(const BtlTask *task)
{
    return static_cast<KiObject *>(task->work.get());
}

static void initManager(BtlTask *task, void *request)
{
    constexpr i32 kPack = 3, kTextures = 2;

    const u8 *pack = BtlScene_GetCharPackEntry(static_cast<const EftCharKindReq *>(request)->fighter, kPack);
    ThrownMgr *manager = EftThrownMgr_Init(task, pack, sizeof(KiObject));
    EftTexSet_Load(&manager->textures, BtlScene_GetPackEntry(pack, kTextures));
}

static void updateManager(BtlTask *task)
{
    // Begins each frame at 0; the objects ask for their texture again in their own updates.
    EftThrownMgr_Get(task)->textures.kept = 0;
}

const BtlTaskClass gEftKiObjMgrClass = {updateManager, initManager, nullptr, nullptr, nullptr, nullptr};

static void init(BtlTask *task, void *argument)
{
    const auto *request = static_cast<const EftKiReq *>(argument);
    KiObject *object = EftThrown_Init<KiObject>(task, request);
    // A size of 2 gives a radius of 10.
    object->radius = request->size * 5.0_r;
    object->pieceFrames = 15;
}

static void movePieces(KiObject *object)
{
    for (KiPiece &piece : object->pieces) {
        // The step uses the velocity from before this frame's gravity, which pulls towards larger
        // y.
        Vec3_Add(&piece.position, &piece.position, &piece.velocity);
        piece.velocity.y += object->gravity;
    }
}

static void update(BtlTask *task)
{
    // Its pieces are drawn while the fight stands still, too.
    EftTexSet<4> *textures = &EftThrownMgr_Get(BtlTask_GetParent(task))->textures;
    EftTexSet_KeepOne(textures, 0, &textures->entries[0], &textures->entries[0]);
    KiObject *object = objectOf(task);
    if (BtlScene_IsEffectStopped(object->request.owner, kEftKiBlast))
        return;
    object->age++;
    // Tested before the count below. From 15, the pieces move in 14 updates, the 15th brings the
    // count to 0 and the 16th ends the task.
    if (object->object < 0 || object->pieceFrames < 1)
        BtlTask_SetDead(task);
    if (!(object->flags & KiObject::kBroken))
        EftThrown_Fly(object);
    else if (--object->pieceFrames > 0)
        movePieces(object);
    // Goes on after breaking, as the pieces are drawn with the object's spin.
    EftThrown_Spin(object);
    if (object->flags & KiObject::kHits)
        EftThrown_AddHit(task, EftHitRec::kRaisesDust);
}

// Chooses a random way for the piece, sideways from -1 to 1 and upwards from 0 to -1, then gives
// it a fixed speed and a random size.
static KiPiece makePiece(const Vec4 &position)
{
    KiPiece piece{position, {}, {}};
    piece.velocity.x = 2.0_r * EftRand_Fraction() - 1.0_r;
    piece.velocity.y = -EftRand_Fraction();
    piece.velocity.z = 2.0_r * EftRand_Fraction() - 1.0_r;
    Vec3_Normalize(&piece.velocity, &piece.velocity);
    // Each piece gets the same speed of 4, whatever the random numbers were.
    Vec3_Scale(&piece.velocity, &piece.velocity, 4.0_r);
    // Stretched only after that, so a piece that goes straight up starts with 5.2.
    piece.velocity.y *= 1.3_r;
    // From half to the full size.
    piece.size = 0.5_r * EftRand_Fraction() + 0.5_r;
    return piece;
}

static void breakUp(KiObject *object, const Vec4 &contact)
{
    object->position = contact;
    // They all start at the contact and part by their velocities alone.
    for (KiPiece &piece : object->pieces)
        piece = makePiece(contact);
    // The model disappears and leaves no more hits, so the pieces can't hurt anyone.
    object->flags &= ~(KiObject::kHits | KiObject::kShown);
    object->flags |= KiObject::kBroken;
}

static void turnBack(BtlTask *task, KiObject *object)
{
    // Swapped first, as the direction is then asked for the new owner.
    std::swap(object->request.owner, object->request.turner);
    BtlCharApi_GetDeflectDir(object->request.owner, &object->velocity);
    // Only a deflection is final; after another turn the object can be sent back once more.
    if (task->tag & kContactDeflected)
        object->flags |= KiObject::kDeflected;
    object->position = task->position;
    // The contact is used up, or the two would swap again in the next frame.
    task->tag &= ~u32{kContactTurned};
}

static void postUpdate(BtlTask *task)
{
    KiObject *object = objectOf(task);
    if (object->object < 0)
        return;
    EftThrown_Show(object);
    if (task->tag & kContactStops) {
        // A stop that is still in the tag must not scatter the pieces anew.
        if (!(object->flags & KiObject::kBroken))
            breakUp(object, task->position);
    } else if (task->tag & kContactTurned && !(object->flags & KiObject::kDeflected)) {
        turnBack(task, object);
    }
}

static void draw(BtlTask *task, i32)
{
    constexpr Vec4 kColour = {128.0_r, 128.0_r, 128.0_r, 128.0_r};

    const KiObject *object = objectOf(task);
    const Real size = object->request.size;
    EftThrown_Place(object, size, 0.0_r);
    // Whether it is hidden goes by request.fighter, which stays the same when owner and turner are
    // swapped.
    if (!(object->flags & KiObject::kBroken) || object->pieceFrames < 1 ||
        BtlScene_IsEffectHidden(object->request.fighter, kEftKiBlast))
        return;
    const u64 texture = EftThrownMgr_Get(BtlTask_GetParent(task))->textures.entries[0].tex0;
    // The size is passed as a whole number: a piece of 0.5 from an object of size 1 gives 0.5 *
    // 0.4 * 4096, cut to 819.
    for (const KiPiece &piece : object->pieces)
        EftSpr_DrawRot(&piece.position, &kColour, 0, texture, kEftWholeTexture, object->spin,
                       static_cast<u32>(piece.size * (size * 0.4_r * 4096.0_r)));
}

static const BtlTaskClass gEftKiObjClass = {update, init, EftThrown_Term, postUpdate, BtlTask_SetDead, draw};

void EftKiObj_Create(const EftKiReq *request)
{
    EftKiReq copy = *request;
    // The list is that of the fighter who throws; a later turn swaps the owner but doesn't move
    // the task.
    BtlTaskList_AddTail(EftChar_GetListUnder(request->owner, kKindKiBlast, gEftKiObjMgrClass), &gEftKiObjClass, &copy);
}
