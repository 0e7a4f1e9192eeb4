// A test that shows a model in the viewer and takes pictures of it.
#include "core/environment.h"
#include "menus/viewer/viewer.h"
#include "modes/reference/parts.h"
#include "peer/tag_lobby.h"

#include <cstdio>
#include <cstdlib>

void CharRef_PlayTest()
{
    constexpr i32 kShowFrame = 90, kFirstPicture = 60, kSecondPicture = 90;
    // Both live across calls and are never reset, so the test runs once per program.
    static i32 sFrame, sShownFrames;
    const char *character = Port_GetTestEnv("KLX_CHARREF_MODEL_TEST");
    if (!character)
        return;
    const char *value = Port_GetTestEnv("KLX_CHARREF_COSTUME_TEST");
    const i32 costume = value ? std::atoi(value) : 0;
    // Equality, so the model is asked for on the 90th call only.
    if (++sFrame == kShowFrame) {
        ChrView_Show(std::atoi(character), costume, 0);
        gCharRef->state = kRefViewWait;
    }
    if (!ChrView_IsVisible())
        return;
    // Sets the state itself rather than leave it to runViewWait, which runs only when the movie
    // and the input allow it.
    gCharRef->state = kRefView;
    sShownFrames++;
    if (sShownFrames != kFirstPicture && sShownFrames != kSecondPicture)
        return;
    // Picture 1 is taken on the 60th visible frame and picture 2 on the 90th.
    Port_TagUiCapture(sShownFrames == kFirstPicture ? 1 : 2);
    std::printf("model viewer probe: chara=%s costume=%d visible=%d\n", character, costume, sShownFrames);
    std::fflush(stdout);
}
