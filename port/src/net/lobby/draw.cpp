// Who meets whom in a new tournament.
#include "net/lobby/bracket.h"

#include <algorithm>
#include <bit>
#include <numeric>
#include <span>
#include <utility>

namespace {

void shuffle(std::span<i32> order, u32 seed)
{
    constexpr u32 kForZero = 0x9E3779B9; // which would stay zero
    u32 state = seed ? seed : kForZero;
    for (size_t left = order.size(); left > 1; left--) {
        state ^= state << 13;
        state ^= state >> 17;
        state ^= state << 5;
        std::swap(order[left - 1], order[state % left]);
    }
}

// Halves, quarters and so on come one after the other, so that byes lie far apart.
i32 spread(i32 number, i32 count)
{
    i32 place = 0;
    for (i32 half = count / 2; half; half /= 2, number /= 2)
        place += number % 2 * half;
    return place;
}

} // namespace

void Bracket_Draw(Bracket *bracket, u32 seed)
{
    const i32 entrants = bracket->entrantCount, size = static_cast<i32>(std::bit_ceil(static_cast<u32>(entrants)));
    const i32 byes = size - entrants, firstRound = size / 2;
    i32 order[kLobbyEntrants];
    std::iota(order, order + entrants, 0);
    shuffle({order, static_cast<size_t>(entrants)}, seed);

    bracket->seed = seed;
    bracket->size = size;
    std::ranges::fill(bracket->slots, Bracket::kNone);
    bool isBye[kLobbyEntrants] = {};
    for (i32 i = 0; i < byes; i++)
        isBye[2 * spread(i, firstRound) + 1] = true;
    for (i32 slot = 0, next = 0; slot < size; slot++)
        if (!isBye[slot])
            bracket->slots[slot] = order[next++];
}
