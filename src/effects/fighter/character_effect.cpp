// Some characters have an effect of their own.
#include "battle/fighter.h"
#include "battle/scene.h"
#include "effects/effect_class.h"
#include "effects/fighter/body.h"
#include "effects/fighter/kinds.h"
#include "effects/fighter/set_effect.h"
#include "effects/fighter/slots.h"
#include "sys/math/vector.h"

using CharacterEffect = EftPairEffect;
static_assert(sizeof(CharacterEffect) <= 2144);

struct CharacterEffectReq {
    i32 fighter;
    Real scale;
};

// Its node, and two that it points along.
struct CharacterNodes {
    i32 character;
    // The effect sits at source and points from the node in from towards the one in to. Mind the
    // order: to comes first here, but second in the call that aims.
    i32 source, to, from;
    // Multiplies the scale of the request: for character 153, a request of 1.2 gives 2.4.
    Real scale;
    // Each of the two stands this far from the source node, so 1.5 puts them 3.0 apart.
    Real apart; // of two; 0 for one
};

static const CharacterNodes &nodesOf(i32 fighter)
{
    // The row with -1 ends the search and also serves every character not listed, so it must stay
    // last. Character 55 gets a pair around node 56, pointing from 56 to 55.
    static constexpr CharacterNodes kNodes[] = {
        {55, 56, 55, 56, 1.0_r, 1.5_r},
        {152, 116, 116, 117, 1.0_r, 0.0_r},
        {153, 61, 61, 62, 2.0_r, 0.0_r},
        {-1, 0, 0, 0, 1.0_r, 0.0_r},
    };

    // The row is not stored in the effect; it is looked up by the fighter's current character at
    // each call.
    const i32 character = BtlCharApi_GetChara(fighter);
    const CharacterNodes *nodes = kNodes;
    while (nodes->character >= 0 && nodes->character != character)
        nodes++;
    return *nodes;
}

static CharacterEffect *effectOf(const BtlTask *task)
{
    return static_cast<CharacterEffect *>(task->work.get());
}

static bool isPair(const CharacterEffect *effect)
{
    return nodesOf(effect->actor).apart > 0.0_r;
}

// Finds the middle and the direction first. A single effect is then complete, while a pair is
// moved apart along the side axis of the source node.
static void place(CharacterEffect *effect)
{
    const CharacterNodes &nodes = nodesOf(effect->actor);
    BtlCharApi_GetNodePos(effect->actor, nodes.source, &effect->position);
    EftSetEffect_Aim(effect, nodes.from, nodes.to);
    if (!isPair(effect))
        return;
    Mtx source;
    Vec4 side;
    BtlCharApi_GetNodeMtx(effect->actor, nodes.source, &source);
    // Normalized so that a scaled node does not change the distance.
    Vec3_Normalize(&side, &source.row[0]);
    Vec3_Scale(&side, &side, nodes.apart);
    // The other position must be taken from the middle before the line below moves position off
    // it. With the middle at 0 and a side of 1.5 they end at -1.5 and 1.5; in the reverse order
    // the other would stay at 0.
    Vec3_Sub(&effect->otherPosition, &effect->position, &side);
    effect->otherDirection = effect->direction;
    Vec3_Add(&effect->position, &effect->position, &side);
}

static void init(BtlTask *task, void *argument)
{
    const auto *request = static_cast<const CharacterEffectReq *>(argument);
    const CharacterNodes &nodes = nodesOf(request->fighter);
    auto *effect = EftPairEffect_Init<CharacterEffect>(task, EftChar_GetBind(task), request->fighter, kEftCharacter,
                                                       request->scale * nodes.scale);
    place(effect);
    EftSetEffect_Ask(effect, EftEmitNodes::kStart, nodes.source);
}

static void update(BtlTask *task)
{
    CharacterEffect *effect = effectOf(task);
    if (BtlScene_IsEffectStopped(effect->actor, effect->effectClass))
        return;
    place(effect);
    EftSetEffect_Run(effect);
    if (isPair(effect))
        EftPairEffect_RunOther(effect);
    // Once told to stop, it has this last run and is then reset at once, without waiting for its
    // emitters to fade.
    if (effect->flags & CharacterEffect::kEnds)
        EftPairEffect_Reset(task);
}

static void postUpdate(BtlTask *task)
{
    EftPairEffect_EndFrame(effectOf(task));
}

static void term(BtlTask *task)
{
    CharacterEffect *effect = effectOf(task);
    effect->flags = 0;
    EftCharSlot_Clear(kSlotCharacter, effect->actor, task);
}

static const BtlTaskClass gEftCharaFxClass = {update, init, term, postUpdate, EftPairEffect_Reset, nullptr};

void EftCharaFx_Start(i32 fighter, Real scale)
{
    // A running effect is kept, so a second start does not change its scale.
    if (EftCharSlot_Get(kSlotCharacter, fighter))
        return;
    CharacterEffectReq request{fighter, scale};
    EftCharSlot_Set(kSlotCharacter, fighter,
                    BtlTaskList_AddTail(EftChar_GetList(fighter, kKindCharacter), &gEftCharaFxClass, &request));
}

void EftCharaFx_Stop(i32 fighter)
{
    EftCharSlot_Tell(kSlotCharacter, fighter, CharacterEffect::kEnds);
}
