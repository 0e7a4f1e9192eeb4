/*
 * Builds one constant pack at compile time and returns its address to every caller, with a message
 * on stderr that a table of 256 bits keeps from repeating.
 */
#include "actions/parameter_pack.h"

#include <algorithm>
#include <bitset>
#include <cstdio>

namespace {

// Where zeros would hang him or make him somebody else.
constexpr BtlParamPack makeEmptyPack()
{
    BtlParamPack pack{};
    BtlParamBlock &parameters = pack.parameters;
    parameters.hitReactScale = parameters.damageTakenScale = 1.0_r;
    parameters.smashChargeRate = parameters.topSmashChargeRate = 1.0_r;
    // Zero is a valid character number, so an empty slot has to hold kNobody.
    std::ranges::fill(parameters.transformTarget, BtlParamBlock::kNobody);
    std::ranges::fill(parameters.fusionTarget, BtlParamBlock::kNobody);
    for (auto &partners : parameters.fusionPartner)
        std::ranges::fill(partners, BtlParamBlock::kNobody);
    std::ranges::fill(pack.techniques.kiCost, 1000000); // more than anybody has
    for (auto &partners : pack.techniques.throwChara)
        std::ranges::fill(partners, i16{-1});
    return pack;
}

constexpr BtlParamPack kEmptyPack = makeEmptyPack();

} // namespace

const BtlParamPack *BtlParam_GetEmptyPack(i32 character)
{
    static std::bitset<256> sTold;
    // The cast makes a negative number large, so -1 takes place 255. Numbers 256 apart share a
    // place, and only the first of them is reported.
    const u32 place = static_cast<u32>(character) % sTold.size();
    if (!sTold[place])
        std::fprintf(stderr, "klw: character %d has no parameters\n", character);
    sTold[place] = true;
    return &kEmptyPack;
}
