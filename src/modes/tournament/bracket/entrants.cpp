// Who fights in a new tournament, and where each one begins.
#include "menus/roster.h"
#include "modes/tournament/bracket/bracket.h"
#include "sys/random.h"

#include <algorithm>
#include <utility>

namespace {

// Fills a new tournament with sixteen entrants and the champion, who stands apart behind them. The
// champion comes first, since no other drawn fighter may match him while unused ones are left. The
// humans are then copied from the progress record, and the remaining places go to computer
// fighters drawn from the grid's cells. Shuffling follows filling and gives the sixteen their
// positions.
constexpr i32 kChampionPosition = 30;

// Some tournaments have one of two.
constexpr i32 kChampions[kTournaments][2] = {{56, 66}, {55}, {108, 107}, {6, 61}, {26}};

i32 drawChampion(i32 tournament)
{
    const i32(&champions)[2] = kChampions[tournament];
    // A second number of 0 means no choice: tournament 1 has 55 alone, while tournament 0 draws 56
    // or 66.
    return champions[champions[1] ? Rand_Range(2) : 0];
}

// What a fighter may cost, by difficulty.
struct CostRange {
    i32 least, most;
};
constexpr CostRange kCosts[] = {{0, 3}, {0, 7}, {7, 1000}};
constexpr i32 kPatience = 15; // so many are turned down for one place

// Looks only at the places filled so far, and at the champion, who has to be set before.
bool isIn(const BracketWork *bracket, i32 places, i32 fighter)
{
    const BracketEntrant *end = bracket->entrants + places;
    return bracket->entrants[kBracketPlaces].fighter == fighter ||
           std::find_if(bracket->entrants, end, [=](const BracketEntrant &e) { return e.fighter == fighter; }) != end;
}

// Once nobody new is left, repeats have to be allowed, or drawFighter would never end. Random
// cells count as taken.
bool areAllIn(const BracketWork *bracket, i32 places)
{
    const auto isCellIn = [=](const GridCell &cell) {
        if (cell.id >= GridCell::kRandom || !cell.formCount)
            return cell.id >= GridCell::kRandom || isIn(bracket, places, cell.id);
        return std::all_of(cell.forms, cell.forms + cell.formCount,
                           [=](i32 form) { return isIn(bracket, places, form); });
    };
    return std::all_of(bracket->cells, bracket->cells + bracket->cellCount, isCellIn);
}

i32 drawFighter(const BracketWork *bracket, i32 place)
{
    const CostRange &costs = kCosts[gProgress->tournament.difficulty];
    const bool mayRepeat = areAllIn(bracket, place);
    i32 turnedDown = 0;
    for (;;) {
        const i32 cell = Tour_DrawCell(bracket->cells, bracket->cellCount);
        const i32 fighter = Tour_DrawForm(&bracket->cells[cell]);
        const i32 cost = ChrTbl_GetCost(fighter);
        // Only refusals for cost use up patience. On difficulty 0 a cost of 5 is above the limit
        // of 3, but after fifteen such refusals any cost will do, so a grid without fitting
        // fighters can't hold the loop.
        if (turnedDown < kPatience && (cost < costs.least || cost > costs.most))
            turnedDown++;
        else if (mayRepeat || !isIn(bracket, place, fighter))
            return fighter;
    }
}

} // namespace

void Bracket_FillEntrants(BracketWork *bracket)
{
    const TournamentProgress &chosen = gProgress->tournament;
    BracketEntrant &champion = bracket->entrants[kBracketPlaces];
    champion = {};
    champion.fighter = drawChampion(chosen.tournament);
    champion.flags = BracketEntrant::kChampion;
    champion.position = kChampionPosition;

    std::copy_n(chosen.entrants, chosen.humans, bracket->entrants);
    for (i32 place = chosen.humans; place < kBracketPlaces; place++) {
        const i32 fighter = drawFighter(bracket, place);
        bracket->entrants[place] = {};
        bracket->entrants[place].fighter = fighter;
    }
}

// A human who meets a computer fighter in the first round stands before him.
void Bracket_ShuffleEntrants(BracketWork *bracket)
{
    BracketEntrant *entrants = bracket->entrants;
    for (i32 place = 0; place < kBracketPlaces; place++)
        std::swap(entrants[place], entrants[Rand_Range(kBracketPlaces)]);
    for (i32 place = 0; place < kBracketPlaces; place += 2) {
        if (!(entrants[place].flags & BracketEntrant::kHuman) && entrants[place + 1].flags & BracketEntrant::kHuman)
            std::swap(entrants[place], entrants[place + 1]);
    }
    // Positions are given last, since the swaps above would carry them along.
    for (i32 place = 0; place < kBracketPlaces; place++)
        entrants[place].position = place;
}
