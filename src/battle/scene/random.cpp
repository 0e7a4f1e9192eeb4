/*
 * Draws the effects' random numbers from the scene's seed and fits them to bounds given in either
 * order. Equal bounds return at once without a draw, so the seed does not move on.
 */
#include "battle/random.h"

#include "battle/scene.h"
#include "battle/scene/work.h"

#include <algorithm>

i32 BtlScene_Rand()
{
    return BtlRandom_Next(&gBtlScene->seed);
}

Real BtlScene_RandF()
{
    return Real(BtlScene_Rand()) / Real(kBtlRandoms);
}

Real BtlScene_RandRangeF(Real a, Real b)
{
    if (a == b)
        return b;
    const Real low = std::min(a, b), high = std::max(a, b);
    return low + (high - low) * BtlScene_RandF();
}

i32 BtlScene_RandRange(i32 a, i32 b)
{
    if (a == b)
        return b;
    const i32 low = std::min(a, b), high = std::max(a, b);
    // For 3 and 5 the remainder by 3 is 0 to 2, so the result is 3, 4 or 5.
    return low + static_cast<i32>(static_cast<u32>(BtlScene_Rand()) % static_cast<u32>(high - low + 1));
}
