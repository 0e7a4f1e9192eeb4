/*
 * Builds a battle of two on the game's global tables, so that tests can call battle code directly.
 * The constructor clears the work, allocates the tables, fills each slot together with its
 * character and rebuilds the object table last. One index serves as slot, object, actor and side
 * number, which is how a BtlChar leads back to its object.
 */
#include "tests/battle/two_fighters.h"

#include "battle/work.h"
#include "objects/work.h"
#include "sys/heap.h"

#include <algorithm>

// A skeleton of one node, for both.
static void addModel(BtlObj *object)
{
    // Shared by both objects; only the node below is allocated for each.
    static ModelHeader header;
    static ModelPart root;
    root.isLast = 1;
    object->model = &header;
    object->parts = &root;
    object->nodes[0] = Heap_New<BtlObjNode>();
    object->placement.scale = 1.0_r;
}

TwoFighters::TwoFighters()
{
    Heap_Init();
    Battle_ClearWork();
    gBtlObjWork = Heap_New<BtlObjWork>();
    gBtlChars = Heap_New<BtlCharTable>();
    gBtlChars->fighters = Heap_New<BtlChar>(2);
    gBtlChars->count = 2;

    for (i32 i = 0; i < 2; i++) {
        parameters[i] = makeFighterParameters(0);
        BtlObjSlot *slot = &gBtlObjWork->slots[i];
        slot->id = slot->object.id = i;
        slot->object.work = &gBtlObjWork->characters[i];
        addModel(&slot->object);
        BtlObjFiles &files = slot->object.files;
        // These point into the fixture's own array, so they hold only while the fixture lives.
        files.parameters = &parameters[i].parameters;
        files.attacks = parameters[i].attacks;
        files.kiBlasts = parameters[i].kiBlasts;
        files.moves = &parameters[i].moves;
        files.techniques = &parameters[i].techniques;
        files.skills = &parameters[i].skills;
        List_PushBack(&gBtlObjWork->usedSlots, slot);

        BtlChar &made = gBtlChars->fighters[i];
        made.actor = made.side = made.objectId = i;
        made.memberCount = made.members[0].present = 1;
        BtlMember_LoadParams(&made, 0, 1, 100.0_r, 0);
        // Set after the parameters are loaded, so that 40000 stands whatever they say.
        made.members[0].gauge.health = made.members[0].gauge.maxHealth = 40000;
        BtlChar_SetHeldFlag(&made, kFlagFight);
    }
    BtlObj_RebuildTable();
    fighter = &gBtlChars->fighters[0];
    other = &gBtlChars->fighters[1];
}

void TwoFighters::setCharacter(const BtlChar *owner, i32 character)
{
    BtlObj_Get(owner->objectId)->character = character;
}

void TwoFighters::giveAbility(BtlChar *owner, i32 ability)
{
    // Ability 37, for example, is bit 5 of word 1: 37 / 32 = 1 and 37 % 32 = 5.
    owner->members[0].abilities[ability / 32] |= u32{1} << ability % 32;
}

void TwoFighters::takeAbilities(BtlChar *owner)
{
    std::ranges::fill(owner->members[0].abilities, 0);
}

void TwoFighters::setAbilities(BtlChar *owner, const std::vector<i32> &abilities)
{
    takeAbilities(owner);
    for (const i32 ability : abilities)
        giveAbility(owner, ability);
}
