/*
 * Turns the outcome of a battle into a score sheet, a rank and saved records. Fill reads the
 * battle result into keys, CalcPoints looks up a price for each key, and CalcRank grades the sum.
 * The sheet then serves as the state of the count: each line's rest moves step by step into the
 * total, and from there through the converted amount into the money. The functions at the end
 * write bests and rankings to the save data.
 */
#include "modes/ultimate/scores.h"

#include "battle/result.h"
#include "main/progress.h"
#include "menus/clips.h"
#include "menus/screen.h"
#include "modes/save/save_data.h"
#include "modes/ultimate/screens.h"

#include <algorithm>
#include <iterator>

namespace {

constexpr i32 kLastRow = 100; // of the points table
constexpr i32 kMostDamage = 99990, kDamageStep = 1000;
constexpr i32 kMostHours = 99;
constexpr i32 kMostSimPoints = 65535;

enum FixedLine : i32 {
    kHealth,
    kHits,
    kDamage,
    kBeaten,
};

// The highest sum of ranks 1 to 4. A higher one has rank 0.
constexpr i32 kRankLimits[] = {1599, 2199, 2799, 9999};
constexpr i32 kSurvivalRankLimits[] = {2099, 2499, 3199, 9999};

constexpr i32 kRewardItems[] = {126, 87, 107, 106, 127, 128};

i32 healthKey(Real percent)
{
    // Health above 0 but below 1 percent counts as 1, so that a survivor isn't scored like a
    // beaten team: 0.4 gives 1, while 57.9 is cut to 57.
    return 0.0_r < percent && percent < 1.0_r ? 1 : i32(percent);
}

const UbPointsRow &rowOf(const UbPointsRow *table, i32 key)
{
    // Keys beyond the table use its first or last row, so the table must have 101 rows.
    return table[std::clamp(key, 0, kLastRow)];
}

void price(UbScoreLine *line, i32 points)
{
    // `rest` is used up by the counting, while `points` keeps the price for display.
    line->rest = line->points = points;
}

void playCounting()
{
    constexpr i32 kCount = 5;
    Screen_PlayEffect(kCount);
}

void storeBest(u8 best[4], const UbScoreSheet &sheet)
{
    const BtlClock &clock = sheet.clock;
    // The order is that of the saved bytes: the mission select takes the first one for its plates.
    const i32 values[] = {sheet.rank, clock.hours, clock.minutes, clock.seconds};
    std::copy_n(values, std::size(values), best);
}

template <class Record>
i32 saveBest(Record *record, i32 score, const UbScoreSheet &sheet)
{
    // An equal score doesn't replace the old one, and only a real improvement returns 1.
    if (record->bestScore >= score)
        return 0;
    record->bestScore = score;
    storeBest(record->best, sheet);
    return 1;
}

} // namespace

i32 UbScore_Fill(i32 kind, UbScoreSheet *sheet, i32 *pages)
{
    const BattleResult &result = *BattleResult_GetPtr();
    *sheet = {};
    *pages = 0;
    // The sheet and the pages are already cleared, so an aborted battle scores nothing.
    if (result.aborted)
        return kUbAborted;

    const bool survival = kind == kScoreSurvival;
    sheet->fixed[kHealth].key = healthKey(result.teamHealth[0]);
    sheet->fixed[kHits].key = std::min(result.bestComboHits[0], kLastRow);
    sheet->fixed[kDamage].key = std::min(result.bestComboDamage[0], kMostDamage);
    sheet->fixed[kBeaten].key = survival ? result.knockOuts : 0;
    sheet->fixedCount = survival ? 4 : 3;
    for (i32 bonus = 0; bonus < UbScoreSheet::kBonuses; bonus++) {
        // Bit n of the summary stands for bonus n: a value of 5 gives bonuses 0 and 2, stored
        // without gaps.
        if (result.eventSummary >> bonus & 1)
            sheet->bonuses[sheet->bonusCount++].key = bonus;
    }
    *pages = (sheet->bonusCount + UbScoreSheet::kPageLines - 1) / UbScoreSheet::kPageLines;
    sheet->clock = result.clock;
    sheet->clock.hours = std::min<i16>(result.clock.hours, kMostHours);
    return result.flags & BattleResult::kSide0Won ? kUbWon : kUbNotWon;
}

void UbScore_CalcPoints(const UbPointsRow *table, UbScoreSheet *sheet)
{
    UbScoreLine *fixed = sheet->fixed;
    price(&fixed[kHealth], rowOf(table, fixed[kHealth].key).health);
    price(&fixed[kHits], rowOf(table, fixed[kHits].key).hits);
    // One row per 1000 damage: 45300 reads row 45. A key at the cap keeps the 0 points of the
    // cleared sheet.
    if (fixed[kDamage].key < kMostDamage)
        price(&fixed[kDamage], rowOf(table, fixed[kDamage].key / kDamageStep).damage);
    price(&fixed[kBeaten], rowOf(table, fixed[kBeaten].key).beaten);
    for (i32 i = 0; i < sheet->bonusCount; i++)
        price(&sheet->bonuses[i], rowOf(table, sheet->bonuses[i].key).bonus);
}

i32 UbScore_CalcRank(i32 kind, UbScoreSheet *sheet)
{
    constexpr i32 kSurvivalToo = 4;
    i32 sum = 0;
    for (i32 i = 0; i < sheet->fixedCount; i++)
        sum += sheet->fixed[i].rest;
    for (i32 i = 0; i < sheet->bonusCount; i++)
        sum += sheet->bonuses[i].rest;

    const auto &limits = kind == kScoreSurvival || kind == kSurvivalToo ? kSurvivalRankLimits : kRankLimits;
    // A limit still belongs to its rank: by the normal limits 2199 gives rank 2 and 2200 rank 3.
    // Above 9999 the search runs off the end and the rank is 0.
    const i32 rank = static_cast<i32>(std::ranges::lower_bound(limits, sum) - limits);
    sheet->rank = rank < static_cast<i32>(std::size(limits)) ? rank + 1 : 0;
    return sum;
}

// Returns 1 once the line is finished. At 15 a step, 40 points take three calls of 15, 15 and 10;
// 30 points also take three, since the last full step returns 0 and only the next call finds
// nothing left.
i32 UbScore_CountLine(UbScoreSheet *sheet, i32 which, i32 index, i32 step)
{
    UbScoreLine *line = which ? &sheet->bonuses[index] : &sheet->fixed[index];
    if (line->rest <= 0)
        return 1;
    const i32 points = std::min(line->rest, step);
    line->rest -= points;
    sheet->total += points;
    if (gProgress->subMenu == kUbEntrySim)
        sheet->total = std::min(sheet->total, kMostSimPoints);
    playCounting();
    return points < step;
}

i32 UbScore_ConvertStep(UbScoreSheet *sheet, i32 step)
{
    return UbScore_Transfer(&sheet->total, &sheet->converted, step, 0.1_r);
}

// The source loses the whole step, while the target gains the product cut to an integer at each
// step: 15 points at a factor of 0.1 add 1.
i32 UbScore_Transfer(i32 *source, i32 *target, i32 step, Real factor)
{
    if (*source <= 0)
        return 1;
    const i32 points = std::min(*source, step);
    *target += i32(factor * Real(points));
    *source -= points;
    playCounting();
    return points < step;
}

void UbScore_SetPage(UbScoreSheet *sheet, i32 page)
{
    // Page 0 has no bonuses and leaves the old lines in place for plates that are still going out.
    if (page <= 0)
        return;
    const i32 first = (page - 1) * UbScoreSheet::kPageLines;
    for (i32 i = 0; i < UbScoreSheet::kPageLines && first + i < sheet->bonusCount; i++)
        sheet->pageLines[i] = first + i;
}

void UbScore_PlateGoto(FlashPlayer *player, i32 plate, i32 on)
{
    Clip_Goto(player, nullptr, Clip_Number("mc_pt_convert_plate%d", plate).text, on ? "fl_on_start" : "fl_off_start");
    Clip_Goto(player, nullptr, Clip_Number("mc_blue_yajirusi%02d", plate).text, on ? "fl_on_loop" : "fl_stop");
}

void UbScore_AddRanking(i32 score, i32 character, i32 completed)
{
    auto &ranking = gSaveData->ranking;
    // Finds the first lower score, so an equal one keeps its place ahead of the newcomer. In a
    // list of 50, 40, 30, a new 40 goes third and the 30 drops out.
    RankingEntry *place = std::ranges::find_if(ranking, [&](const RankingEntry &entry) { return entry.score < score; });
    if (place == std::end(ranking))
        return;
    std::move_backward(place, std::end(ranking) - 1, std::end(ranking));
    *place = {.value = character, .score = score, .flag = completed != 0, .reserved = {}};
}

i32 UbScore_SaveMissionBest(i32 mission, i32 score, const UbScoreSheet *sheet)
{
    return saveBest(&gSaveData->missions[mission], score, *sheet);
}

i32 UbScore_SaveSurvivalBest(i32 course, i32 score, const UbScoreSheet *sheet)
{
    SurvivalRecord *record = &gSaveData->survivalBest[course];
    if (!saveBest(record, score, *sheet))
        return 0;
    // Written only along with a new best score, so that the count of beaten foes belongs to the
    // same run.
    record->beaten = sheet->fixed[kBeaten].key;
    return 1;
}

i32 UbScore_SaveLadderBest(i32 course, i32 score, const UbScoreSheet *sheet)
{
    return saveBest(&gSaveData->courses[course], score, *sheet);
}

i32 UbScore_GetRewardItem(i32 reward)
{
    // The index isn't checked here: callers must pass 0 to 5.
    return kRewardItems[reward];
}
