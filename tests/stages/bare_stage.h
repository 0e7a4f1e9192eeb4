// A stage of which nothing is there but what its file says about it, for tests of what depends on that.
#pragma once

#include "stages/file/info.h"
#include "stages/stage.h"

class BareStage {
public:
    BareStage(); // binds it; needs the game's heap

    // Null takes the list away.
    template <class T>
    void set(StgInfoList list, T *items)
    {
        gBtlStage->info->lists[list] = {items != nullptr, reinterpret_cast<u8 *>(items)};
    }
    void setWater(Real level);
    void setLight(const Vec4 &position);
};
