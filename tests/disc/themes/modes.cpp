// What the modes beside fights offer: prepared battles, the Sim's days, prizes, items and wishes.
#include "battle/abilities.h"
#include "menus/roster.h"
#include "menus/select/grids.h"
#include "modes/sim/battle.h"
#include "modes/sim/stats.h"
#include "modes/tournament/bracket/bracket.h"
#include "modes/ultimate/courses/select.h"
#include "modes/ultimate/ladder/ladder.h"
#include "modes/ultimate/missions/select.h"
#include "modes/ultimate/scores.h"
#include "modes/ultimate/survival/select.h"
#include "modes/wish/wishes.h"
#include "tests/disc/archive.h"
#include "tests/disc/byte_pairs.h"
#include "tests/disc/fighters/fighter.h"
#include "tests/disc/other_disc.h"

#include <algorithm>

namespace {

constexpr i32 kItems = 350, kFighters = 161, kStages = 35;

// A packed archive whose entries are changed in place.
class Pack {
public:
    // Holds its own unpacked copy, so changes reach the disc only when the caller stores what
    // write() returns. Entries keep their size, which keeps the offsets at the start right.
    // value() throws if the file can't be unpacked.
    explicit Pack(const Bytes &packed) : content_(unpack({packed.data(), packed.size()}).value()) {}

    template <class T>
    T *get(i32 entry)
    {
        // The pointer leads into content_ and is good only as long as the pack is.
        return reinterpret_cast<T *>(content_.data() + words()[entry]);
    }
    template <class T>
    i32 count(i32 entry)
    {
        // An entry ends where the next one starts. Offsets 0x40 and 0x70 with rows of 12 bytes
        // give 48 / 12 = 4 rows; a remainder smaller than a row isn't counted.
        return static_cast<i32>((words()[entry + 1] - words()[entry]) / sizeof(T));
    }

    Bytes write() const { return packAsItIs(content_); }

private:
    const u32 *words() { return reinterpret_cast<const u32 *>(content_.data()); }

    Bytes content_;
};

i32 drawFighter(ThemeDraw &d)
{
    return d.any(sampleFighters()).character;
}

// The caller says what stands for no item, as tables differ in it: foes have UbFoeRow::kNoItem,
// tournament battles 0xFFFF.
i32 drawItem(ThemeDraw &d, i32 none)
{
    return d.chance(60) ? none : d.between(0, kItems - 1);
}

i32 drawStage(ThemeDraw &d)
{
    constexpr i32 kStagesOfSample[] = {1, 2, 4, 5, 6, 16, 25, 27, 29};
    return d.any(kStagesOfSample);
}

// With isModeToo the announcer is left alone, for a caller that picks it by other rules, as
// drawMission does.
void drawRule(ThemeDraw &d, UbRuleRow *rule, bool isModeToo = false)
{
    constexpr i32 kLastTime = 5, kLastMusic = 23;
    if (!isModeToo)
        d.set(&rule->announcer, d.chance(30) ? kAny : d.between(0, 7));
    d.set(&rule->stageChange, d.between(0, 1));
    d.set(&rule->timeLimit, d.between(0, kLastTime));
    d.set(&rule->stage, d.chance(10) ? kAny : drawStage(d));
    d.set(&rule->music, d.chance(50) ? kAny : d.between(0, kLastMusic));
    d.set(&rule->foesChange, d.between(0, 1));
}

void drawFoe(ThemeDraw &d, UbFoeRow *foe)
{
    constexpr i32 kStrongest = 30;
    // Values from kAny on are kept, so a row that stands for no certain fighter goes on doing so.
    // Its level and items are drawn all the same.
    if (foe->character < kAny)
        d.set(&foe->character, drawFighter(d));
    d.set(&foe->cpuLevel, d.between(0, kStrongest));
    d.set(&foe->special, drawItem(d, UbFoeRow::kNoItem));
    for (i32 &item : foe->items)
        d.set(&item, drawItem(d, UbFoeRow::kNoItem));
}

void drawFoes(ThemeDraw &d, Pack *pack, i32 entry)
{
    for (i32 i = 0; i < pack->count<UbFoeRow>(entry); i++)
        drawFoe(d, pack->get<UbFoeRow>(entry) + i);
}

void drawLadder(OtherDisc &disc, ThemeDraw &d)
{
    constexpr i32 kFile = 476, kRules = 8, kFoes = 10, kStageList = 12, kMusicList = 13, kLastTrack = 23;
    Pack pack(disc.file(kFile));
    for (const i32 challengers : {0, 1}) {
        // Both sides have their own tables side by side: rules in 8 and 9, foes in 10 and 11. A
        // rule's foe is a row of its own side's table, hence the limit by that table's count.
        const i32 rules = kRules + challengers, foes = kFoes + challengers;
        for (i32 i = 0; i < pack.count<UbRankRule>(rules); i++) {
            UbRankRule *rule = pack.get<UbRankRule>(rules) + i;
            drawRule(d, &rule->rule);
            d.set(&rule->foe, d.between(0, pack.count<UbFoeRow>(foes) - 1));
        }
        drawFoes(d, &pack, foes);
    }
    // Unlike a rule's stage and music, the entries of these two lists are never kAny.
    for (i32 i = 0; i < pack.count<i32>(kStageList); i++)
        d.set(pack.get<i32>(kStageList) + i, drawStage(d));
    for (i32 i = 0; i < pack.count<i32>(kMusicList); i++)
        d.set(pack.get<i32>(kMusicList) + i, d.between(0, kLastTrack));
    disc.file(kFile) = pack.write();
}

// At least one of them is somebody; the rest may be left out.
template <size_t count>
void drawRows(ThemeDraw &d, i32 (&rows)[count], i32 nobody, i32 least)
{
    // The foes come first and the empty places last, without gaps. With 2 foes of 5 and nobody at
    // 40, the rows may be 7, 31, 40, 40, 40. The same foe may come twice.
    const i32 foes = d.between(least, count);
    for (i32 i = 0; i < static_cast<i32>(count); i++)
        d.set(&rows[i], i < foes ? d.between(0, nobody - 1) : nobody);
}

void drawCourses(OtherDisc &disc, ThemeDraw &d)
{
    constexpr i32 kFile = 477, kRows = 8, kFoes = 9;
    Pack pack(disc.file(kFile));
    // The last row of the foes' table stands for nobody, so real foes are the rows before it.
    const i32 nobody = pack.count<UbFoeRow>(kFoes) - 1;
    for (i32 i = 0; i < UbzSelWork::kCourses; i++) {
        UbzCourseRow *course = pack.get<UbzCourseRow>(kRows) + i;
        drawRule(d, &course->rule);
        drawRows(d, course->foes, nobody, 1);
    }
    drawFoes(d, &pack, kFoes);
    disc.file(kFile) = pack.write();
}

void drawMission(ThemeDraw &d, MissionRow *mission, i32 nobody)
{
    constexpr i32 kLastKind = 13, kScripts = 3;
    constexpr i32 kModes[] = {kModeRanking, kModeMission, kAny};
    drawRule(d, &mission->rule, true);
    // Has to come before the announcer, which is chosen by the kind that the row holds by then.
    d.set(&mission->kind, d.between(0, kLastKind));
    d.set(&mission->script, d.between(0, kScripts - 1));
    d.set(&mission->rule.announcer, mission->kind == MissionRow::kScripted ? kModeStory : d.any(kModes));
    d.set(&mission->costLimit, d.between(0, 3));
    drawRows(d, mission->foes, nobody, 1);
}

void drawMissions(ThemeDraw &d, Bytes *member)
{
    constexpr i32 kRows = 10, kFoes = 11, kCourses = 12, kSurvivalFoes = 13;
    Pack pack(*member);
    const i32 nobody = pack.count<UbFoeRow>(kFoes) - 1;
    for (i32 i = 0; i < kMissions; i++)
        drawMission(d, pack.get<MissionRow>(kRows) + i, nobody);
    for (i32 i = 0; i < kSurvivalCourses; i++) {
        SurvCourseRow *course = pack.get<SurvCourseRow>(kCourses) + i;
        drawRule(d, &course->rule);
        for (i32 &foe : course->foes)
            d.set(&foe, d.between(0, nobody));
    }
    drawFoes(d, &pack, kFoes);
    drawFoes(d, &pack, kSurvivalFoes);
    *member = pack.write();
}

void drawPoints(ThemeDraw &d, Bytes *member)
{
    constexpr i32 kPoints = 13;
    Pack pack(*member);
    // Drawn once for the whole table, so that all points of a disc are of one size, small or
    // large.
    const i32 most = d.any(std::initializer_list<i32>{10, 500, 3000});
    for (i32 i = 0; i < pack.count<UbPointsRow>(kPoints); i++) {
        UbPointsRow *row = pack.get<UbPointsRow>(kPoints) + i;
        for (i32 *points : {&row->health, &row->hits, &row->damage, &row->beaten, &row->bonus})
            d.set(points, d.chance(10) ? 0 : d.between(0, most));
    }
    *member = pack.write();
}

void drawUltimate(OtherDisc &disc, ThemeDraw &d)
{
    constexpr i32 kFile = 452, kMissionMember = 1, kResultMember = 2;
    // The file is an archive whose members are packs themselves. All members are written back,
    // also those that nothing changed.
    std::vector<Bytes> members = readArchive(disc.file(kFile));
    drawMissions(d, &members[kMissionMember]);
    drawPoints(d, &members[kResultMember]);
    disc.file(kFile) = writeArchive(members);
}

void drawTraining(ThemeDraw &d, SimTraining *training)
{
    for (auto &chances : training->chances) {
        // Each chance takes from what the ones before it left, so a row never adds up to more than
        // 100. After 60 the next is at most 40; if that is 25, at most 15 are left.
        i32 rest = 100;
        for (i32 &chance : chances) {
            d.set(&chance, d.between(0, rest));
            rest -= chance;
        }
    }
    for (i32 i = 0; i < SimTraining::kOutcomes; i++) {
        d.set(&training->health[i], d.between(-40, 5));
        // gain[0] holds the least and gain[1] the most, which is drawn from the least upwards so
        // that the range can't be upside down: a least of 4 gives a most of 4 to 10.
        for (auto *gain : {training->attack, training->defence}) {
            const i32 least = d.between(-3, 5);
            d.set(&gain[0][i], least);
            d.set(&gain[1][i], d.between(least, 10));
        }
    }
}

void drawLevels(ThemeDraw &d, SimLevelRow *levels)
{
    constexpr i32 kMostPoints = 75; // that there are items for
    // Both only grow with the level: the cap is drawn from the last one upwards and the score is a
    // running sum from 0. Neighbours may be equal, as in scores of 0, 40, 40, 130.
    i32 cap = 0, score = 0;
    const i32 step = d.any(std::initializer_list<i32>{5, 100, 5000});
    for (i32 level = 0; level <= kSimLastLevel; level++) {
        cap = d.between(std::max(cap, 1), kMostPoints);
        d.set(&levels[level].cap, cap);
        d.set(&levels[level].score, score);
        score += d.between(0, step);
    }
}

void drawSim(OtherDisc &disc, ThemeDraw &d)
{
    constexpr i32 kFile = 475, kBattles = 25, kRivals = 26, kPools = 27, kWeights = 28, kTrainings = 29, kLevels = 30;
    constexpr i32 kPoolSize = 16, kOutings = 32, kColumns = 5;
    Pack pack(disc.file(kFile));
    const i32 rivals = pack.count<UbFoeRow>(kRivals);
    for (i32 i = 0; i < 7; i++) {
        SimBattleRow *battle = pack.get<SimBattleRow>(kBattles) + i;
        drawRule(d, &battle->rule);
        d.set(&battle->rival, d.between(0, rivals - 1));
    }
    drawFoes(d, &pack, kRivals);
    for (i32 pool = 0; pool < 3; pool++) {
        // The comparison counts as 1 for the first pool, which thus has at least one fighter; the
        // other two may be empty. Fighters fill a pool from its start and kNobody fills the rest.
        const i32 fighters = d.between(pool == 0, kPoolSize);
        for (i32 i = 0; i < kPoolSize; i++)
            d.set(pack.get<i32>(kPools) + kPoolSize * pool + i, i < fighters ? drawFighter(d) : UbFoeRow::kNobody);
    }

    // Few outings often, or many.
    const i32 most = d.any(std::initializer_list<i32>{8, 20, 128});
    for (i32 column = 0; column < kColumns; column++) {
        // The weights of a column share 256 and may leave some of it over. With a most of 8 the 32
        // outings can't use up more than that; with 128 two of them can take it all.
        i32 rest = 256;
        // Later outings get what is left, so the walk starts anywhere and wraps around, as in 30,
        // 31, 0, 1. Otherwise the first outings would tend to be the likely ones.
        const i32 first = d.between(0, kOutings - 1);
        for (i32 i = 0; i < kOutings; i++) {
            const i32 weight = d.chance(30) ? 0 : d.between(0, std::min(rest, most));
            rest -= weight;
            // The table lies row by row, an outing's five columns together: column 2 of outing 3
            // is at 5 * 3 + 2 = 17.
            d.set(pack.get<i32>(kWeights) + kColumns * ((first + i) % kOutings) + column, weight);
        }
    }
    for (i32 kind = 0; kind < 3; kind++)
        drawTraining(d, pack.get<SimTraining>(kTrainings) + kind);
    drawLevels(d, pack.get<SimLevelRow>(kLevels));
    disc.file(kFile) = pack.write();
}

void drawPrizes(ThemeDraw &d, TourPrizeTable *table)
{
    constexpr i32 kNone = -1, kMostMoney = 2000000;
    for (auto &tournament : table->tournaments) {
        for (i32 difficulty = 0; difficulty < 3; difficulty++) {
            // The value is drawn by the caller before the chance of no prize is, so it is used up
            // even when kNone is set.
            const auto set = [&](TourPrize prize, i32 value) {
                d.set(&tournament.prizes[prize][difficulty], d.chance(30) ? kNone : value);
            };
            set(kPrizeWinnerMoney, d.between(0, kMostMoney));
            set(kPrizeRunnerUpMoney, d.between(0, kMostMoney));
            set(kPrizeItem, d.between(0, kItems - 1));
            set(kPrizeFighter, d.between(0, kFighters - 1));
            set(kPrizeSecondFighter, d.between(0, kFighters - 1));
            set(kPrizeStage, d.between(0, kStages - 1));
        }
    }
}

void drawTournaments(OtherDisc &disc, ThemeDraw &d)
{
    constexpr i32 kFirstFile = 455, kBattles = 31, kPrizes = 41, kStrongest = 30;
    constexpr u16 kNoItem = 0xFFFF;
    for (i32 i = 0; i < kTournaments; i++) {
        // Each tournament has a file of its own, with its battles and prizes at the same entries.
        Pack pack(disc.file(kFirstFile + i));
        for (auto &rounds : pack.get<BracketBattles>(kBattles)->battles) {
            for (BracketBattle &battle : rounds) {
                d.set(&battle.level, d.between(0, kStrongest));
                for (u16 &item : battle.items)
                    d.set(&item, drawItem(d, kNoItem));
            }
        }
        drawPrizes(d, pack.get<TourPrizeTable>(kPrizes));
        disc.file(kFirstFile + i) = pack.write();
    }
}

// No battle ends against somebody invulnerable.
void drawAbilities(ThemeDraw &d, ItemTblEntry *item)
{
    u32 abilities[4] = {};
    // Zero and the negative counts give no ability, which makes plain items common. An ability
    // drawn twice counts once.
    for (i32 count = d.between(-2, 3); count > 0; count--) {
        const i32 ability = d.between(0, kAbilityKeepsForm);
        if (ability != kAbilityInvulnerable)
            abilities[ability / 32] |= 1u << ability % 32;
    }
    for (i32 i = 0; i < 4; i++)
        d.set(&item->abilities[i], abilities[i]);
}

void drawItems(OtherDisc &disc, ThemeDraw &d)
{
    constexpr i32 kFile = 4, kEntry = 2;
    constexpr u32 kClasses = 0x17F;
    // Both are drawn once for all items, so a disc has many or few items listed and the same
    // classes throughout.
    const u32 flags = d.any(std::initializer_list<u32>{kClasses, 0x178, 0x78});
    const u32 listed = d.any(std::initializer_list<u32>{5, 50, 100});
    // Points into the disc's own file, so nothing has to be written back.
    auto *items = disc.record<ItemTblEntry>(kFile, kEntry);
    for (i32 i = 0; i < kItems; i++) {
        ItemTblEntry *item = items + i;
        // Items of kind kAi stay what they are; the others may turn into one another.
        if (item->kind != ItemTblEntry::kAi)
            d.set(&item->kind, d.between(0, 1));
        d.set(&item->group, d.between(0, d.any(std::initializer_list<i32>{3, 255})));
        d.set(&item->picture, d.between(0, 3));
        d.set(&item->cost, d.between(0, 7));
        d.set(&item->price, d.chance(10) ? 0 : d.between(1, 100000));
        d.set(&item->stock, d.between(0, 5));
        // Bit 0x40 is in all three masks, so it is set or cleared apart from the rest to follow
        // the chance in listed. Drawn flags of 0x50 become 0x50 or 0x10.
        d.set(&item->classes, d.chance(listed) ? d.flags(flags) | 0x40 : d.flags(flags) & ~0x40u);
        for (i16 &stat : item->stats)
            d.set(&stat, d.between(-50, 50));
        drawAbilities(d, item);
    }
}

// What a fighter costs, and what his levels cost.
void drawRoster(OtherDisc &disc, ThemeDraw &d)
{
    constexpr i32 kFile = 4, kEntry = 1;
    auto *roster = disc.record<ChrTblEntry>(kFile, kEntry);
    for (i32 i = 0; i < kFighters; i++) {
        d.set(&roster[i].cost, d.between(1, 10));
        d.set(&roster[i].level, d.between(1, 20));
        // Only the first of the six levels have a price and the rest are 0. The sum grows by at
        // least 1 each time, so with 2 levels it may be 500, 1700, 0, 0, 0, 0.
        const i32 levels = d.between(0, 6);
        i32 experience = 0;
        for (i32 level = 0; level < 6; level++) {
            experience += d.between(1, 30000);
            d.set(&roster[i].experience[level], level < levels ? experience : 0);
        }
    }
}

void drawWishes(OtherDisc &disc, ThemeDraw &d)
{
    // kLast is indexed by the wish's type, so its order has to be that of the types from kWishItem
    // to kWishMoney.
    constexpr i32 kFile = 473, kMember = 1, kWishes = 2, kLast[] = {kItems, kStages, kFighters, 9999999};
    std::vector<Bytes> members = readArchive(disc.file(kFile));
    Pack pack(members[kMember]);
    for (i32 i = 0; i < pack.count<QorinWishRow>(kWishes); i++) {
        QorinWishRow *wish = pack.get<QorinWishRow>(kWishes) + i;
        const i32 type = d.between(kWishItem, kWishMoney);
        d.set(&wish->type, type);
        // Drawn after the type, whose own limit it needs. Ids start at 1 here, while the prizes of
        // tournaments count from 0.
        d.set(&wish->id, d.between(1, kLast[type]));
    }
    members[kMember] = pack.write();
    disc.file(kFile) = writeArchive(members);
}

// The sample only tells a few of the chapters that it lists.
void addChapters(OtherDisc &disc)
{
    constexpr i32 kTold = 3, kChapters = 48, kFirstFiles[] = {511, 623, 734, 846}; // scripts, their texts and lips
    // Chapters from the fourth on take turns with the files of the first three: chapter 10 has 10
    // % 3 = 1, so file 521 is paired with 512, and the other three rows of files likewise.
    for (i32 chapter = kTold; chapter < kChapters; chapter++) {
        for (const i32 first : kFirstFiles)
            disc.lend(first + chapter, first + chapter % kTold);
    }
}

// Items and roster change different entries of the same file in place; the functions before them
// store whole files again.
const DiscTheme modes("modes", [](OtherDisc &disc, ThemeDraw &draw) {
    drawCourses(disc, draw);
    drawLadder(disc, draw);
    drawUltimate(disc, draw);
    drawSim(disc, draw);
    drawTournaments(disc, draw);
    drawItems(disc, draw);
    drawRoster(disc, draw);
    drawWishes(disc, draw);
    addChapters(disc);
});

} // namespace
