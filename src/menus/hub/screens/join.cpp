// Joining a room whose code or address the player types.
#include "menus/hub/hub.h"

#include "menus/hub_typing.h"
#include "menus/screen.h"

#include <cctype>
#include <cstring>

namespace {

constexpr i32 kLongestAddress = 47;

// The Join key sits in the row after the keypad's letter rows, hence rows itself as the index.
void putCursorOnJoin(const HubKeypad &keypad)
{
    constexpr i32 kJoin = 6;
    sQv->keyCol = kJoin;
    sQv->keyRow = keypad.rows;
}

// What is typed may be any byte.
bool isAscii(i32 character)
{
    // The character functions are undefined for most values outside a byte, and strchr would find
    // the string's own end for 0, so both callers test this first.
    return character > 0 && character < 128;
}

void addToCode(i32 character)
{
    if (!isAscii(character) || !std::isalnum(character))
        return;
    const bool isAdded = Qv_AddLetter(sQv->search.code, &sQv->codeLen, kRoomCodeLength, std::toupper(character));
    // Only the letter that completes the code moves the cursor. Further letters aren't added and
    // leave it where it is.
    if (isAdded && sQv->codeLen == kRoomCodeLength)
        putCursorOnJoin(kCodeKeypad);
}

void addToAddress(i32 character)
{
    if (isAscii(character) && (std::isalnum(character) || std::strchr(":-.", character)))
        Qv_AddLetter(sQv->address, &sQv->addressLen, kLongestAddress, std::tolower(character));
}

void leaveCode()
{
    constexpr i32 kJoinRoomRow = 7;
    Screen_PlaySound(kScreenCancel);
    if (sQv->tagJoin)
        Qv_TagOnlineBack(kJoinRoomRow);
    else
        Qv_SetMode(kHubRoomMenu);
}

// An address typed earlier is kept, and then the cursor starts on Join, ready to be confirmed.
void openAddress()
{
    sQv->keyCol = sQv->keyRow = 0;
    if (sQv->addressLen)
        putCursorOnJoin(kAddressKeypad);
    Qv_SetMode(kHubAddress);
}

void pressInCode(i32 action)
{
    Screen_PlaySound(kScreenConfirm);
    if (action == kKeyAddress)
        return openAddress();
    // The length and the first character are cleared together, so the text is empty for both ways
    // of reading it. The paste then starts from nothing.
    sQv->codeLen = sQv->search.code[0] = 0;
    PortQvo_Paste();
}

void leaveAddress()
{
    Screen_PlaySound(kScreenCancel);
    Qv_SetMode(kHubJoin);
}

void pasteAddress(i32)
{
    Screen_PlaySound(kScreenConfirm);
    sQv->addressLen = sQv->address[0] = 0;
    PortQvo_PasteText();
}

// Input and spoken focus both take the keypad from here, so what is read out matches the keys that
// work.
const HubKeypad &getCodeKeypad()
{
    return sQv->tagJoin ? kTagCodeKeypad : kCodeKeypad;
}

} // namespace

// tagJoin is set before the mode changes, since it picks the keypad, the prompt and where Back
// leads.
void Qv_OpenCode(i32 isTagRoom)
{
    Screen_PlaySound(kScreenConfirm);
    sQv->tagJoin = isTagRoom;
    sQv->codeLen = sQv->search.code[0] = 0;
    sQv->keyCol = sQv->keyRow = 0;
    Qv_SetMode(kHubJoin);
}

void HubJoin_Input(bool isOpen)
{
    Ps_Prompt(kHubCross, sQv->tagJoin ? "Confirm" : "Enter");
    Ps_Prompt(kHubSquare, "Delete");
    Ps_Prompt(kHubTriangle, "Back");
    if (isOpen)
        Qv_Type({&getCodeKeypad(), addToCode, Qv_CodeBack, Qv_JoinTry, leaveCode, pressInCode});
}

void HubJoin_Focus(char *out, i32 size)
{
    Qv_PadFocus(getCodeKeypad(), out, size);
}

void HubAddress_Input(bool isOpen)
{
    Ps_Prompt(kHubCross, "Enter");
    Ps_Prompt(kHubSquare, "Delete");
    Ps_Prompt(kHubTriangle, "Back");
    if (isOpen)
        Qv_Type({&kAddressKeypad, addToAddress, Qv_AddrBack, Qv_AddrJoin, leaveAddress, pasteAddress});
}

void HubAddress_Focus(char *out, i32 size)
{
    Qv_PadFocus(kAddressKeypad, out, size);
}
