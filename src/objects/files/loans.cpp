/*
 * Gives fighters skills, techniques, combos and throws of others, and changes single values of
 * their parameters. A fighter's row in kMoveLoans feeds two separate paths:
 * MoveLoans_GetParameters edits a copy of his parameter pack, and MoveLoans_Bind swaps addresses
 * in an object's tables. Lenders are read through CharaFile_Get, which loads their files, and
 * these are left unchanged. The copies stay in sBalanceTables until MoveLoans_FreeParameters, so
 * objects with the same character share one.
 */
#include "objects/files/loans.h"

#include "actions/parameter_pack.h"
#include "actions/parameters.h"
#include "core/memory_map.h"
#include "objects/files.h"
#include "objects/files/character_files.h"
#include "sys/heap.h"

#include <algorithm>
#include <cstddef>
#include <cstring>
#include <iterator>

static Ref<BtlParamPack> sBalanceTables[kCharacters];

namespace {

// Lenders are counted from 1, so that 0 can mean nobody: the row for 70 takes the skill of 32 and
// technique 0 of 94. A loan isn't passed on, because the lender's own files are read: 138 borrows
// from 134 and gets 134's own skill, not the one that 134 has from 32. Keep one row for each
// fighter, since the search stops at the first.
constexpr MoveLoans kMoveLoans[] = {
    {6, 0, 0, 0, 0, 0, 0, {0, 0, 0, 2}},
    {21, 0, 0, 0, 0, 0, 8, {}},
    {34, 33, 0, 0, 0, 0, 0, {}},
    {35, 0, 0, 0, 0, 0, 10, {}},
    {39, 0, 0, 0, 0, 0, 6, {}},
    {40, 0, 0, 0, 0, 0, 6, {}},
    {46, 0, 0, 45, 0, 0, 0, {}},
    {47, 0, 0, 46, 0, 0, 0, {}},
    {68, 33, 0, 0, 0, 0, 1, {}},
    {69, 0, 0, 0, 191, 0, 1, {}},
    {70, 33, 95, 0, 0, 0, 0, {}},
    {71, 0, 0, 0, 0, 0, 1, {}},
    {72, 0, 0, 0, 0, 0, 1, {}},
    {73, 33, 0, 0, 0, 0, 1, {}},
    {75, 135, 0, 0, 0, 0, 0, {}},
    {77, 33, 0, 30, 0, 0, 0, {}},
    {80, 0, 0, 195, 0, 0, 0, {}},
    {87, 0, 0, 195, 0, 0, 0, {}},
    {99, 0, 0, 0, 0, 0, 1, {}},
    {125, 0, 0, 0, 0, 0, 1, {}},
    {127, 0, 0, 0, 0, 0, 1, {0, 0, 0, 1}},
    {134, 33, 0, 0, 0, 0, 0, {0, 4, 0, 0}},
    {136, 0, 0, 0, 0, 0, 1, {}},
    {138, 135, 0, 0, 118, 0, 0, {}},
    {142, 0, 0, 0, 0, 0, 0, {0, 0, 0, 6}},
    {149, 0, 0, 0, 0, 0, 1, {}},
    {150, 98, 0, 0, 0, 0, 0, {}},
    {154, 191, 0, 0, 0, 0, 0, {}},
    {158, 0, 0, 0, 0, 0, 0, {4, 0, 0, 0}},
    {159, 0, 0, 0, 0, 0, 1, {}},
    {160, 0, 0, 0, 0, 0, 1, {}},
    {166, 0, 0, 0, 0, 0, 1, {}},
    {183, 0, 0, 0, 191, 0, 0, {}},
    {189, 0, 0, 0, 0, 0, 1, {}},
    {199, 191, 0, 0, 0, 0, 0, {}},
    {208, 33, 0, 0, 0, 0, 0, {}},
    {210, 33, 0, 0, 0, 0, 0, {0, 0, 0, 6}},
    {215, 0, 0, 195, 0, 0, 0, {}},
    {225, 0, 0, 0, 0, 0, 1, {}},
    {226, 0, 37, 0, 0, 1, 1, {}},
    {228, 0, 0, 0, 0, 0, 0, {1, 3, 4, 6}},
};

// Single motions that fighters have from others.
struct MotionLoan {
    i32 character, lender, first, last;
};
// Here the lender is counted from 0, unlike in kMoveLoans, and the last motion is included: 35
// gets the four motions 409 to 412 of 36.
constexpr MotionLoan kMotionLoans[] = {
    {4, 2, 55, 55}, {35, 36, 409, 412}, {68, 36, 86, 91}, {134, 15, 147, 147}, {158, 54, 147, 147},
};

// Skills and techniques stand side by side in their blocks: each field has a value for every slot.
struct FieldRange {
    std::size_t begin, end;
    std::size_t width;
};
// Each range ends where the next named field begins. A field that is put into a block between two
// such bounds joins the range, so its values must have that width.
constexpr FieldRange kSkillFields[] = {
    {offsetof(BtlSkillBlock, moreFlags), offsetof(BtlSkillBlock, skillId), 4},
    {offsetof(BtlSkillBlock, skillId), offsetof(BtlSkillBlock, shotTime), 2},
    {offsetof(BtlSkillBlock, shotTime), offsetof(BtlSkillBlock, hitsKind), 4},
    {offsetof(BtlSkillBlock, hitsKind), offsetof(BtlSkillBlock, unused114), 1},
    {offsetof(BtlSkillBlock, hitPush), offsetof(BtlSkillBlock, blastCost), 4},
    {offsetof(BtlSkillBlock, blastCost), offsetof(BtlSkillBlock, duration), 1},
    {offsetof(BtlSkillBlock, duration), offsetof(BtlSkillBlock, unused200), 4},
};
constexpr FieldRange kTechniqueFields[] = {
    {offsetof(BtlSuperBlock, moreFlags), offsetof(BtlSuperBlock, id), 4},
    {offsetof(BtlSuperBlock, id), offsetof(BtlSuperBlock, shotTime), 2},
    {offsetof(BtlSuperBlock, shotTime), offsetof(BtlSuperBlock, extraByte), 4},
    {offsetof(BtlSuperBlock, extraByte), offsetof(BtlSuperBlock, unused210), 1},
    {offsetof(BtlSuperBlock, streakAngles), offsetof(BtlSuperBlock, streakParam), 4},
    {offsetof(BtlSuperBlock, streakParam), offsetof(BtlSuperBlock, unused311), 1},
    {offsetof(BtlSuperBlock, shotKind), offsetof(BtlSuperBlock, unused363), 1},
    {offsetof(BtlSuperBlock, push), offsetof(BtlSuperBlock, loadWaitStep), 4},
    {offsetof(BtlSuperBlock, loadWaitStep), offsetof(BtlSuperBlock, finishCutStart), 1},
    {offsetof(BtlSuperBlock, finishCutStart), offsetof(BtlSuperBlock, throwChara), 4},
};

template <class Block, std::size_t N>
void copySlot(Block *to, const Block &from, const FieldRange (&fields)[N], i32 slot)
{
    for (const FieldRange &range : fields) {
        const std::size_t stride = range.width * Block::kSlots;
        // For slot 1 and a width of 4 the first value lies 4 bytes after the start of the range,
        // and each step of 4 * kSlots reaches the same slot in the next field.
        for (std::size_t at = range.begin + static_cast<u32>(slot) * range.width; at < range.end; at += stride)
            std::memcpy(reinterpret_cast<u8 *>(to) + at, reinterpret_cast<const u8 *>(&from) + at, range.width);
    }
}

// Null for nobody.
const BtlParamPack *parametersOf(i32 lender)
{
    return lender ? CharaFile_GetParameters(lender - 1) : nullptr;
}

// A lender without parameters leaves that part of the pack as it was. A combo changes nothing
// here: only its motions are borrowed, in MoveLoans_Bind.
void applyLoans(BtlParamPack *pack, const MoveLoans &loans)
{
    constexpr i32 kThrow = 85;
    // The values are shifted so that 0 can mean no change: 10 stores 8, and 2 would store 0. A 1
    // only clears the lowest bit.
    if (loans.finish == 1)
        pack->parameters.finishOption[0] &= ~1;
    else if (loans.finish)
        pack->parameters.finishOption[0] = static_cast<u8>(loans.finish - 2);
    // Shifted by one for the same reason: a 4 stores option 3, and a 1 stores option 0.
    for (i32 i = 0; i < 4; i++) {
        if (loans.rushOptions[i])
            pack->parameters.rushOption[i] = static_cast<u8>(loans.rushOptions[i] - 1);
    }
    if (const BtlParamPack *lender = parametersOf(loans.skill))
        copySlot(&pack->skills, lender->skills, kSkillFields, 0);
    if (const BtlParamPack *lender = parametersOf(loans.technique))
        copySlot(&pack->techniques, lender->techniques, kTechniqueFields, loans.techniqueNumber);
    if (const BtlParamPack *lender = parametersOf(loans.throwing))
        pack->attacks[kThrow] = lender->attacks[kThrow];
}

// What else single fighters have of their own.
struct OwnChange {
    i32 character;
    void (*make)(BtlParamPack *pack);
};
constexpr OwnChange kOwnChanges[] = {
    {1, [](BtlParamPack *pack) { pack->techniques.flags[2] |= BtlSuperBlock::kUnguardable; }},
    {4,
     [](BtlParamPack *pack) {
         // His motion 55 comes from the same fighter, through kMotionLoans.
         if (const BtlParamPack *giver = CharaFile_GetParameters(2))
             pack->attacks[0] = giver->attacks[0];
     }},
    {25, [](BtlParamPack *pack) { pack->techniques.shotTurnRate[1] = 100.0_r; }},
    {70,
     [](BtlParamPack *pack) {
         // This multiplies what is there, so a second run on the same copy would give 1.3225 times
         // the first value.
         pack->techniques.rushSpeed[1] *= 1.15_r;
         pack->techniques.shotTime[1] *= 1.15_r;
     }},
    {73, [](BtlParamPack *pack) { pack->skills.flags[0] |= BtlSkillBlock::kMaxPower; }},
    {167, [](BtlParamPack *pack) { pack->skills.flags[1] |= BtlSkillBlock::kMaxPower; }},
    {183,
     [](BtlParamPack *pack) {
         if (const BtlParamPack *giver = CharaFile_GetParameters(190))
             pack->parameters.flags =
                 (pack->parameters.flags & ~BtlParamBlock::kSlams) | (giver->parameters.flags & BtlParamBlock::kSlams);
     }},
};

const OwnChange *ownChangeOf(i32 character)
{
    const auto found = std::ranges::find(kOwnChanges, character, &OwnChange::character);
    return found == std::end(kOwnChanges) ? nullptr : found;
}

// Takes only what lies before computer; reading that field or a later one through the copy would
// leave its memory.
BtlParamPack *copyOf(const BtlParamPack *pack)
{
    constexpr i32 kCopied = offsetof(BtlParamPack, computer);
    void *copy = Port_GameBigAlloc(kCopied);
    return static_cast<BtlParamPack *>(std::memcpy(copy, static_cast<const void *>(pack), kCopied));
}

// What happens for a motion that the lender lacks: kTaken clears the borrower's own, kLeftOut
// keeps it.
enum class Empty { kTaken, kLeftOut };

void borrowMotions(BtlObjFiles *files, i32 lender, i32 first, i32 last, Empty empty)
{
    const u8 *pack = CharaFile_Get(lender, kCharaMotions);
    for (i32 i = first; i <= last; i++) {
        u8 *motion = BObjFile_GetEntry(pack, i + 1);
        if (motion || empty == Empty::kTaken)
            files->motions[i] = reinterpret_cast<BtlMotion *>(motion);
    }
}

// Technique 0 covers motions 261 to 294, technique 1 covers 295 to 328. The shots of technique 0
// are entry 3 of the extra file and go to shotPacks[2], as bindExtra numbers them.
void borrowTechnique(BtlObjFiles *files, i32 lender, i32 number)
{
    constexpr i32 kFirstMotion = 261, kMotions = 34, kFirstShots = 2, kCameras = 3;
    const i32 first = kFirstMotion + kMotions * number;
    borrowMotions(files, lender, first, first + kMotions - 1, Empty::kTaken);
    files->shotPacks[kFirstShots + number] =
        BObjFile_GetEntry(CharaFile_Get(lender, kCharaExtra), kFirstShots + number + 1);
    const u8 *cameras = BObjFile_GetEntry(CharaFile_Get(lender, kCharaPack), kCameras);
    files->techniqueCameras[number] = BObjFile_GetEntry(cameras, number + 1);
}

} // namespace

// The result is never null: a fighter without a row gets one of zeros, which borrows nothing, so
// callers read the fields at once.
const MoveLoans *MoveLoans_Get(i32 character)
{
    static constexpr MoveLoans kNone{};
    const auto isHis = [character](const MoveLoans &loans) { return loans.character == character; };
    const auto found = std::find_if(std::begin(kMoveLoans), std::end(kMoveLoans), isHis);
    return found == std::end(kMoveLoans) ? &kNone : found;
}

BtlParamPack *MoveLoans_GetParameters(i32 character)
{
    BtlParamPack *own = CharaFile_GetParameters(character);
    const MoveLoans *loans = MoveLoans_Get(character);
    const OwnChange *ownChange = ownChangeOf(character);
    // A loan that is only a combo doesn't count, so fighter 80 keeps using his own pack.
    const bool changes =
        loans->skill || loans->technique || loans->throwing || loans->finish || loans->changesRush() || ownChange;
    if (!own || !changes)
        return own;
    Ref<BtlParamPack> &changed = sBalanceTables[character];
    if (changed)
        return changed;
    changed = copyOf(own);
    applyLoans(changed, *loans);
    if (ownChange)
        ownChange->make(changed);
    return changed;
}

void MoveLoans_FreeParameters()
{
    for (Ref<BtlParamPack> &pack : sBalanceTables) {
        Heap_Free(pack);
        // Null makes the next MoveLoans_GetParameters build a new copy.
        pack = nullptr;
    }
}

void MoveLoans_Bind(BtlObjFiles *files, i32 character)
{
    constexpr i32 kSkillMotion = 259;
    // The motion ranges of the steps below don't overlap, so their order is free.
    const MoveLoans *loans = MoveLoans_Get(character);
    if (loans->skill) {
        borrowMotions(files, loans->skill - 1, kSkillMotion, kSkillMotion, Empty::kTaken);
        files->shotPacks[0] = BObjFile_GetEntry(CharaFile_Get(loans->skill - 1, kCharaExtra), 1);
    }
    // Fighter 87 takes the 31 motions 113 to 143, others the six up to 118. Their own stay where
    // the lender has none.
    if (loans->combo)
        borrowMotions(files, loans->combo - 1, 113, character == 87 ? 143 : 118, Empty::kLeftOut);
    if (loans->throwing)
        borrowMotions(files, loans->throwing - 1, character == 183 ? 148 : 150, 152, Empty::kTaken);
    for (const MotionLoan &loan : kMotionLoans) {
        if (loan.character == character)
            borrowMotions(files, loan.lender, loan.first, loan.last, Empty::kLeftOut);
    }
    if (loans->technique)
        borrowTechnique(files, loans->technique - 1, loans->techniqueNumber);
}

u8 *KlxBalance_TechCamera(i32 character, i32 technique)
{
    constexpr i32 kEffects = 6, kCameras = 8;
    const MoveLoans *loans = MoveLoans_Get(character);
    // Only the borrowed technique has a camera here: for 226 that is number 1, read from entry 2
    // of fighter 36's cameras, while number 0 gives null.
    if (!loans->technique || loans->techniqueNumber != technique)
        return nullptr;
    const u8 *effects = BObjFile_GetEntry(CharaFile_Get(loans->technique - 1, kCharaExtra), kEffects);
    return BObjFile_GetEntry(BObjFile_GetEntry(effects, kCameras), technique + 1);
}
