// What effect packs hold: shots of all kinds with their things, fighters' own effects, and what all blows look like.
#include "actions/parameter_pack.h"
#include "effects/shots/slot.h"
#include "objects/files.h"
#include "tests/disc/archive.h"
#include "tests/disc/effect_mesh.h"
#include "tests/disc/fighters/fighter.h"
#include "tests/disc/fighters/motions.h"
#include "tests/disc/model.h"
#include "tests/disc/sprite_animation.h"
#include "tests/disc/texture.h"
#include "tests/disc/themes/emitters.h"

#include <algorithm>
#include <numbers>

namespace {

// Draws effect data together with the parameter records that describe it, since the two must
// agree. For a sample fighter drawEffects goes through the skill slots, then the technique slots,
// then his own effects; each step writes fields in his pack and returns an entry for his effect
// file. drawShots repeats this until the file fits its room, and then shareShots copies the
// records to whoever borrows that file. The effects shared by everybody are redrawn once, before
// the fighters.
constexpr Colour kIron = {120, 120, 130};

Texture paintDisc(Colour colour)
{
    // A radius of 30 around the middle of 64 pixels leaves a margin of 2 on each side.
    return writeTexture(Canvas(64, 64).disc(32, 32, 30, colour));
}

std::vector<Bytes> makeModel()
{
    constexpr std::size_t kMesh = 2, kTextures = 11;

    // Twelve entries, of which two are filled. The places are counted from 0 here, and the empty
    // ones are needed to keep the textures at 11.
    std::vector<Bytes> model(kTextures + 1);
    model[kMesh] = ModelWriter().ball(0, {0, 0, 0}, 1).write();
    model[kTextures] = writeModelTextures({Canvas(64, 64, kIron)}, {20, 20, 24});
    return model;
}

Bytes writeModel()
{
    return writeArchive(makeModel());
}

// It grows, waits, leaves the mouth and flies.
Bytes writeCreature()
{
    std::vector<Bytes> model = makeModel();
    // Pads the model's 12 entries with empty ones, so that the first motion lands at place 28.
    model.resize(28);
    for (i32 i = 0; i < BtlObjFiles::kOwnMotions; i++)
        model.push_back(writeMotion(BtlObjFiles::kMotions + i, 1));
    return writeArchive(model);
}

// He has another one with each costume.
Bytes writeModels()
{
    return writeArchive({writeModel(), writeModel(), writeModel(), writeModel()});
}

Bytes writeRings()
{
    constexpr i32 kCorners = 12;

    std::vector<EftMeshModel::Triangle> triangles;
    std::vector<EftMeshModel::Vertex> vertices;
    // Goes around a circle of radius 1 in steps of 30 degrees. Corner i adds two vertices, the
    // lower as number 2 * i and the upper as 2 * i + 1.
    for (i32 i = 0; i < kCorners; i++) {
        const float angle = 2 * std::numbers::pi_v<float> * static_cast<float>(i) / kCorners;
        const Real x(std::cos(angle)), z(std::sin(angle));
        for (const Real height : {-0.2_r, 0.2_r})
            vertices.push_back(
                {{x, height, z, 1.0_r}, {128.0_r, 128.0_r, 128.0_r, 128.0_r}, {x, height, 1.0_r, 0.0_r}});
        // The lower vertex of the next corner. The remainder closes the band: corner 11 gives 2 *
        // (12 % 12) = 0, so its triangles are 22, 23, 0 and 23, 0, 1.
        const i32 next = 2 * ((i + 1) % kCorners);
        triangles.push_back({{2 * i, 2 * i + 1, next}, 0});
        triangles.push_back({{2 * i + 1, next, next + 1}, 0});
    }
    return writeArchive({writeEffectMesh(triangles, vertices), TextureSet().add(paintDisc(kIron)).write()});
}

Bytes writePieceTextures()
{
    return TextureSet().add(paintDisc(kIron)).add(paintDisc({255, 240, 160})).write();
}

// Shots do special things in some techniques, and need a thing in their pack for them.
struct Special {
    i8 shotKind;
    i16 technique; // 0 for any other
    Bytes (*writeThing)() = nullptr;
    u32 flag = 0; // EftShotParam, that tells of the thing
};

constexpr u32 kModel = EftShotParam::kHasModel, kRings = EftShotParam::kHasRings;
// A row is drawn whole, so that kind, technique, thing and flag fit together. One kind can appear
// with a thing and without, as kind 1 does for technique 0. Some things come without a flag, such
// as the models of kind 6 and the piece textures of kind 5.
constexpr Special kSpecials[] = {
    {-1, 0},
    {-1, 640}, // the two exchange their bodies
    {-1, 740},
    {-1, 744},
    {-1, 751},
    {0, 0},
    {0, 331},
    {0, 616},
    {0, 656},
    {0, 717},
    {0, 725},
    {1, 0},
    {1, 0, writeModel, kModel},
    {1, 338},
    {1, 454},
    {1, 622, writeCreature, kModel},
    {1, 623, writeCreature, kModel},
    {2, 0},
    {2, 0, writeModel, kModel},
    {2, 636},
    {2, 692},
    {3, 0},
    {4, 0},
    {4, 342},
    {4, 397},
    {4, 476},
    {4, 407},
    {5, 0},
    {5, 343},
    {5, 344, writePieceTextures},
    {5, 392},
    {5, 403},
    {5, 404},
    {5, 419},
    {5, 514, writePieceTextures},
    {6, 0, writeModel},
    {6, 357, writeModel},
    {6, 358, writeModel},
    {6, 410, writeModels},
    {6, 503, writeModel},
    {6, 504, writeModel},
    {6, 505, writeModel},
    {6, 705, writeModel},
    {7, 0},
    {8, 0},
    {8, 354, writeModel, kModel},
    {8, 359, writeRings, kRings},
    {8, 360, writeRings, kRings},
    {8, 499, writeModel, kModel},
    {8, 642},
    {8, 680},
    {9, 0},
    {9, 413, writeModel, kModel},
};

// Fields that skills and techniques have both.
template <class Block>
void drawShot(ThemeDraw &d, Block *b, i32 i)
{
    constexpr i8 kNodes[] = {3, 17, 25, 26, 31, 38, 47, 54};
    constexpr i32 kImpacts = 16, kCues = 5;

    d.set(&b->shots[i], d.chance(50) ? 1 : d.between(2, 10)); // single ones can push against each other
    d.set(&b->hitsPerShot[i], d.between(0, 8));
    d.set(&b->hitShape[i], d.between(0, 1));
    d.set(&b->stageImpact[i], d.between(-1, kImpacts));
    d.set(&b->fighterImpact[i], d.between(-1, kImpacts));
    // The event comes first in the index and the slot second, so one slot fills a column.
    for (auto &node : b->eventNodes)
        d.set(&node[i], d.any(kNodes));
    d.set(&b->blurStart[i], d.between(0, kCues));
    d.set(&b->blurStop[i], d.between(0, kCues));
}

Bytes drawShotPack(ThemeDraw &d, const Special &special)
{
    constexpr u32 kStagePlacement = 2800;

    // The thing is at place 0, an empty entry at 1 and zeros at 2, with the emitters from 3 on. A
    // shot without a thing still gets an empty entry, or everything behind it would move up.
    std::vector<Bytes> entries = {
        special.writeThing ? special.writeThing() : Bytes(), {}, Bytes().zeros(kStagePlacement)};
    const std::vector<Bytes> set = drawEmitterSet(d);
    entries.insert(entries.end(), set.begin(), set.end());
    return writeArchive(entries);
}

// Flags that promise nothing about the pack's contents, so they can be drawn freely.
constexpr u32 kAboutLook = EftShotParam::kNodesOfEvents | EftShotParam::kFixedNodes | EftShotParam::kBlurs |
                           EftShotParam::kRaisesDust | EftShotParam::kAimsAnew | EftShotParam::kFromMouth |
                           EftShotParam::kThrowsPieces | EftShotParam::kNoFlash;

template <class Block>
void setKind(ThemeDraw &d, Block *b, i32 i, const Special &special)
{
    // The kind and the flag for the thing are assigned outright and don't go through set(),
    // because drawShotPack writes the thing of this very row.
    b->shotKind[i] = special.shotKind;
    // Both flags are cleared first, as the slot may still have one from the sample or an earlier
    // try. A slot that had a model and now gets rings is left with kRings alone.
    b->moreFlags[i] = (b->moreFlags[i] & ~(kModel | kRings)) | special.flag;
    d.set(&b->moreFlags[i], (b->moreFlags[i] & ~kAboutLook) | d.flags(kAboutLook));
}

Bytes drawTechnique(ThemeDraw &d, BtlSuperBlock *t, i32 i)
{
    Special special = kSpecials[1];
    d.set(&special, d.any(kSpecials));
    setKind(d, t, i, special);
    // Belongs to the row like the kind does, so it isn't drawn separately.
    t->id[i] = special.technique;
    drawShot(d, t, i);
    for (auto &streak : t->streaks)
        d.set(&streak[i], d.between(-1, 3));
    d.set(&t->streakParam[i], d.between(0, 8));
    for (auto &angle : t->streakAngles)
        d.set(&angle[i], d.between(0.f, 360.f));
    for (Real *scale : {&t->stageImpactScale[i], &t->fighterImpactScale[i]})
        d.set(scale, d.between(0.3f, 3.f));
    d.set(&t->shotFrames[i], d.between(0.f, 90.f));
    d.set(&t->shotStep[i], d.between(0.f, 20.f));
    return drawShotPack(d, special);
}

// Skills tell the frames of their events, unless their motions do.
Bytes drawSkill(ThemeDraw &d, BtlSkillBlock *s, i32 i)
{
    bool isShot = false;
    d.set(&isShot, d.chance(50));
    // The slot's record stays as it was. The empty entry returned still counts in drawEffects, so
    // later slots keep their places.
    if (!isShot)
        return {};
    Special special = kSpecials[1];
    d.set(&special, d.any(kSpecials));
    if (special.technique)
        special = kSpecials[1];
    setKind(d, s, i, special);
    // Follows setKind, which leaves this flag alone because it isn't part of kAboutLook.
    s->moreFlags[i] |= EftShotParam::kHits;
    // The field is an integer that holds the bits of a float: 1.0 is stored as 0x3F800000.
    s->sizeBits[i] = std::bit_cast<i32>(1.f);
    drawShot(d, s, i);
    d.set(&s->shotSpeed[i], d.between(50.f, 1000.f));
    d.set(&s->shotTurnRate[i], d.between(0.f, 180.f));
    d.set(&s->damage[i], d.between(0, 5000));
    i8 frame = 0;
    for (auto &event : s->eventFrames) {
        // Written before the draw, so the frames rise even where set() changes nothing.
        event[i] = frame;
        d.set(&event[i], d.chance(20) ? -1 : frame);
        // Moves on even after a -1, so the frames that are told stay in order: steps of 5 and 12
        // give 0, 5 and 17. With the longest steps an i8 has room for seven events, the last at
        // frame 120.
        frame = static_cast<i8>(frame + d.between(1, 20));
    }
    return drawShotPack(d, special);
}

// kWeapons is the count and serves as the bound when one is drawn.
enum Weapon : i32 { kKiBlasts, kObjects, kBombs, kWeapons };

Bytes drawOwnEffects(ThemeDraw &d, Weapon weapon)
{
    // Raised by one, the numbers of these bits are the entries that get emitters or the burst
    // animation below: bits 0, 1, 2, 4, 5, 7 and 9 go with entries 1, 2, 3, 5, 6, 8 and 10.
    constexpr u32 kCharge = 1 << 0, kUsual = 1 << 1 | 1 << 2, kOthers = 1 << 4 | 1 << 5 | 1 << 7 | 1 << 9;
    constexpr u32 kSets[] = {1, 2, 3, 6, 8, 10}; // the rest are two animations, and cameras

    u32 has = kUsual;
    // The usual bits are in both the initial value and the drawn one. The entries are written
    // whatever the other bits turn out to be.
    d.set(&has, kUsual | d.flags(kCharge | kOthers));
    std::vector<Bytes> effects(11);
    effects[0] = writeArchive({Bytes().u32s({has})});
    for (const u32 set : kSets)
        effects[set] = writeArchive(drawEmitterSet(d));
    effects[5] = writeArchive({writeBurstAnimation({255, 255, 255}, 8), writeBurstTextures()});
    effects[7] = writeArchive({{}, {}, {}});
    // Objects and bombs replace emitters that the loop above has just put at 2 or 3, so these
    // steps have to come after it.
    if (weapon == kObjects)
        effects[2] = writeArchive({writeModel(), writePieceTextures()});
    if (weapon == kBombs)
        effects[3] = writeArchive({writeModel()});
    return writeArchive(effects);
}

Weapon drawWeapon(ThemeDraw &d, BtlParamPack *pack)
{
    Weapon weapon = kKiBlasts;
    d.set(&weapon, d.chance(70) ? 0 : d.below(kWeapons));
    // All blasts of a fighter have to suit the one weapon his effects are written for. Objects and
    // bombs are put on each record. With ki blasts, a record that throws something becomes a ball,
    // since no model is written for it, and this also undoes what an earlier try left; other types
    // are kept.
    for (BtlKiBlastRecord &blast : pack->kiBlasts) {
        const bool isThrown = blast.type == BtlKiBlastRecord::kObject || blast.type == BtlKiBlastRecord::kBomb;
        if (weapon != kKiBlasts)
            blast.type = weapon == kObjects ? BtlKiBlastRecord::kObject : BtlKiBlastRecord::kBomb;
        else if (isThrown)
            blast.type = BtlKiBlastRecord::kBall;
    }
    return weapon;
}

// Those of hits and blasts, of a struggle, of changes of form, of somebody who is stunned.
void drawSharedEffects(OtherDisc &disc, ThemeDraw &d)
{
    // An entry number counted from 1, and how many entries the set takes up: {12, 20} covers 12 to
    // 31, right before the set at 32.
    struct Place {
        u32 entry;
        i32 entries;
    };
    constexpr Place kSets[] = {{12, 20},  {32, 5},   {37, 39},  {76, 26},  {102, 13}, {115, 21}, {136, 9},  {145, 19},
                               {164, 21}, {185, 57}, {242, 40}, {282, 29}, {311, 33}, {344, 58}, {402, 24}, {426, 22},
                               {448, 1},  {449, 10}, {459, 27}, {486, 22}, {508, 27}, {535, 32}, {575, 14}, {616, 15}};
    constexpr i32 kSharedEffects = 3;

    const u8 *file = disc.file(kSharedEffects).data();
    const auto *places = reinterpret_cast<const u32 *>(file);
    std::vector<Bytes> entries;
    // The file begins with its count, followed by offsets. An entry ends where the next one
    // starts, so the last needs one more offset behind it. The bytes are collected before the file
    // is assigned anew, because these pointers lead into it.
    for (u32 i = 1; i <= places[0]; i++)
        entries.push_back(Bytes().add(file + places[i], places[i + 1] - places[i]));
    // A set may not yield more entries than its place has, or it would run into its neighbour. The
    // last place ends at 630, so the file needs at least that many entries.
    for (const Place &place : kSets)
        std::ranges::copy(drawEmitterSet(d, EmitterEnd::kAlone, place.entries), entries.begin() + place.entry - 1);
    disc.file(kSharedEffects) = writeArchive(entries);
}

constexpr i32 kCharacterPacks = 4150, kParameters = 2, kEffects = 5400;

// Whoever has a fighter's effects fires what he does.
void shareShots(OtherDisc &disc, i32 fighter, const BtlParamPack &pack)
{
    constexpr i32 kCharacters = 250;

    for (i32 character = 0; character < kCharacters; character++) {
        // Asks about the effect file, as the records have to describe the entries in it. A
        // character with effects of his own is passed over.
        if (!disc.isLent(kEffects + character, kEffects + fighter))
            continue;
        auto *other = disc.record<BtlParamPack>(kCharacterPacks + character, kParameters);
        // Blasts, skills and techniques tell of the effect file; the rest of the pack stays the
        // character's own.
        std::ranges::copy(pack.kiBlasts, other->kiBlasts);
        other->skills = pack.skills;
        other->techniques = pack.techniques;
    }
}

Bytes drawEffects(ThemeDraw &d, BtlParamPack *pack)
{
    // The place of an entry tells its slot: technique i comes at BtlSkillBlock::kSlots + i, and
    // the fighter's own effects are last.
    std::vector<Bytes> effects;
    for (i32 i = 0; i < BtlSkillBlock::kSlots; i++)
        effects.push_back(drawSkill(d, &pack->skills, i));
    for (i32 i = 0; i < BtlSuperBlock::kSlots; i++)
        effects.push_back(drawTechnique(d, &pack->techniques, i));
    // The weapon is settled first, being an argument, and has then already changed the blast
    // records.
    effects.push_back(drawOwnEffects(d, drawWeapon(d, pack)));
    return writeArchive(effects);
}

void drawShots(OtherDisc &disc, ThemeDraw &d)
{
    constexpr u32 kRoom = 870400, kTakes = 2048; // in a battle, and for what is filmed of rushes

    drawSharedEffects(disc, d);
    for (const Fighter &fighter : sampleFighters()) {
        auto *pack = disc.record<BtlParamPack>(kCharacterPacks + fighter.character, kParameters);
        Bytes &effects = disc.file(kEffects + fighter.character);
        // Tries again until the file has at most 870400 - 2048 = 868352 bytes. Each try writes
        // over the same pack, so in the end its records describe the file that was kept.
        do
            effects = drawEffects(d, pack);
        while (effects.size() > kRoom - kTakes);
        // Has to wait for the loop, or borrowers would get the records of a file that was thrown
        // away.
        shareShots(disc, fighter.character, *pack);
    }
}

// Its constructor is the one way to drawShots, which nothing else calls.
const DiscTheme shots("shots", drawShots);

} // namespace
