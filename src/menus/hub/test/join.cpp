// Tests that join a room by its code.
#include "core/environment.h"
#include "menus/hub/test/test.h"
#include "menus/hub_typing.h"
#include "menus/scripted_pad.h"
#include "text/cut.h"

#include <cstdio>
#include <cstring>

namespace {

// Joins a room the way a player would, by walking to the keypad and pressing its keys one at a
// time. HubJoinTest_Play runs each frame: off the join screen it follows this way, and on it
// enterCode reads the cursor and the length typed so far from sQv and picks the next press from
// them. HubJoinTest_Prepare is the shortcut that fills in a code without any keys.
constexpr HubStop kWay[] = {
    {kHubHome, &QvHub::homeRow, kHomeTagRow, kGameCross},
    {kHubTag, &QvHub::tagRow, kTagJoinRow, kGameCross},
};

struct Key {
    i32 column, row;
};
constexpr Key kPaste = {3, 4}, kJoin = {6, 4};

// One press a call: down until the row fits, then right until the column fits, then cross. It
// steps in no other direction, so it counts on the cursor wrapping at the edges.
void pressKey(Key key)
{
    if (sQv->keyRow != key.row)
        ScriptedPad_Press(kGameDown);
    else
        ScriptedPad_Press(sQv->keyCol == key.column ? kGameCross : kGameRight);
}

Key findKey(char letter)
{
    for (i32 row = 0; row < kTagCodeKeypad.rows; row++) {
        if (const char *found = std::strchr(kTagCodeKeypad.keys[row], letter))
            return {static_cast<i32>(found - kTagCodeKeypad.keys[row]), row};
    }
    // A character that no row of the keypad has leads to the join key.
    return kJoin;
}

void enterCode(const char *code)
{
    // Kept for the whole run, so the code is submitted once even if the join screen shows again.
    static bool isSubmitted;
    if (isSubmitted || !HubTest_IsPressFrame())
        return;
    // The length already typed picks the next letter: after 2 letters, code[2] is the third. With
    // the paste test, the paste key is pressed until the code is long enough.
    if (sQv->codeLen < static_cast<i32>(std::strlen(code)))
        return pressKey(Port_GetEnv("KLX_TAG_JOIN_PASTE_TEST") ? kPaste : findKey(code[sQv->codeLen]));
    // Asked before the press: if the cursor is already on the join key, the press below is the one
    // that confirms.
    isSubmitted = sQv->keyRow == kJoin.row && sQv->keyCol == kJoin.column;
    if (isSubmitted)
        std::fprintf(stderr, "tag join fixture: original keypad submitted code %s\n", sQv->search.code);
    pressKey(kJoin);
}

} // namespace

void HubJoinTest_Prepare()
{
    const char *code = Port_GetTestEnv("KLX_UI_TEST_CODE");
    if (!code || sQv->screen != kHubJoin)
        return;
    Text_Copy(sQv->search.code, kRoomCodeLength + 1, code);
    // Measured after the copy, so it fits the text even if the code was cut to kRoomCodeLength.
    sQv->codeLen = static_cast<i32>(std::strlen(sQv->search.code));
    sQv->tagJoin = !Port_GetEnv("KLX_UI_TEST_JOIN_NORMAL");
}

void HubJoinTest_Play()
{
    const char *code = Port_GetEnv("KLX_TAG_DRAFT_JOIN");
    if (!code || !Port_GetTestEnv("KLX_TAG_JOIN_UI_TEST"))
        return;
    if (sQv->screen == kHubJoin)
        enterCode(code);
    else
        HubTest_Walk(kWay);
}
