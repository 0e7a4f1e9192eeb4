/*
 * Turns the window's key, text and mouse events into characters and clicks that the game fetches
 * when it is ready. PortInput_QvoEvent puts characters into a ring, and PortQvo_TextRead takes
 * them out one by one. For the clipboard the game leaves a request, which PortInput_QvoClipboard
 * carries out on the window's thread. PortQvo_TextMode opens and closes the text box; sQvoLock
 * guards what the two threads share, apart from the atomic values.
 */
#include "menus/hub_typing.h"

#include "core/environment.h"
#include "core/input/actions.h"
#include "core/input/focus.h"
#include "core/input/release.h"
#include "core/settings.h"
#include "gs/backends/picture.h"
#include "platform/file.h"

#include <SDL3/SDL.h>

#include <atomic>
#include <cstdio>
#include <cstring>
#include <mutex>
#include <string>
#include <string_view>
#include <utility>

namespace {

// Head and tail count on without being reset and are reduced when used. That stays right when they
// overflow because 64 divides the range of a u32.
constexpr u32 kRingSize = 64;
constexpr u32 kCopyLength = 63;
constexpr u32 kPasteLength = 48;

enum class PasteKind { kNone, kCode, kWord };

struct CommunityButton {
    bool shown;
    float x0, y0, x1, y1;
    bool clicked;
};

std::atomic<u64> sTypesSince; // of SDL_GetTicksNS

// The game may have opened the text box with a key's press before the window tells of it. Neither that press nor what
// the key repeats belongs into the text. The event thread's own.
SDL_Scancode sOldKey;

std::mutex sQvoLock; // for everything below

char sQvoKeys[kRingSize];
u32 sQvoHead;
u32 sQvoTail;
char sQvoCopy[kCopyLength + 1];
PasteKind sQvoPasteDue;
CommunityButton sCommunity;

// The caller holds sQvoLock. When 64 characters wait, a further one is dropped and the older ones
// stay.
void put(char c)
{
    if (sQvoHead - sQvoTail < kRingSize)
        sQvoKeys[sQvoHead++ % kRingSize] = c;
}

// ASCII from space to tilde. The bytes of other UTF-8 characters lie outside and are left out.
bool isPrintable(char c)
{
    return c >= ' ' && c <= '~';
}

bool isCodeCharacter(char c)
{
    return (c >= '0' && c <= '9') || (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z');
}

template <class Wanted>
void pasteSome(std::string_view text, Wanted wanted)
{
    u32 pasted = 0;
    for (const char c : text) {
        // The wish is tested first, so characters that are passed over don't count towards the 48.
        if (wanted(c) && pasted++ < kPasteLength)
            put(c);
    }
}

// Room codes come in the middle of messages: the last word of six letters and digits is the code.
void pasteCode(std::string_view text)
{
    // Without a word of the right length the whole text is used, reduced to its letters and
    // digits. "join AB12CD now" gives AB12CD.
    std::string_view code = text;
    for (size_t start = 0, end; start < text.size(); start = end + 1) {
        for (end = start; end < text.size() && isCodeCharacter(text[end]);)
            end++;
        if (end - start == kRoomCodeLength)
            code = text.substr(start, kRoomCodeLength);
    }
    pasteSome(code, isCodeCharacter);
}

// What follows the last space, up to the end of its line.
void pasteWord(std::string_view text)
{
    size_t start = 0;
    // A space counts when something other than a space follows, so "my name " gives "name".
    // Writing i + 1 on the left also keeps an empty text from running below zero.
    for (size_t i = 0; i + 1 < text.size(); i++) {
        if (text[i] == ' ' && text[i + 1] != ' ')
            start = i + 1;
    }
    text.remove_prefix(start);
    pasteSome(text.substr(0, text.find_first_of("\n\r ")), [](char c) { return isPrintable(c) && c != ' '; });
}

std::string clipboard()
{
    if (const char *given = Port_GetTestEnv("KLX_TAG_CLIPBOARD_TEXT"))
        return given;
    char *text = SDL_GetClipboardText();
    // SDL's text has to be freed by SDL, hence the copy. No text becomes an empty string.
    std::string copy = text ? text : "";
    SDL_free(text);
    return copy;
}

void copyOut(const char *text)
{
    const char *path = Port_GetTestEnv("KLX_TAG_CLIPBOARD_OUT");
    if (!path) {
        SDL_SetClipboardText(text);
        return;
    }
    if (std::FILE *file = File_Open(path, "a")) {
        std::fprintf(file, "%s\n", text);
        std::fclose(file);
    }
}

bool clicksCommunity(const SDL_MouseButtonEvent &event)
{
    float x, y;
    if (event.button != SDL_BUTTON_LEFT || !GsBackend_FindClick(event, &x, &y))
        return false;

    std::lock_guard lock(sQvoLock);
    CommunityButton &button = sCommunity;
    const bool hit = button.shown && x >= button.x0 && x <= button.x1 && y >= button.y0 && y <= button.y1;
    // Keeps an earlier click that the game hasn't fetched yet, even when this one misses.
    button.clicked |= hit;
    return hit;
}

void typeText(const char *text)
{
    std::lock_guard lock(sQvoLock);
    for (; *text; text++) {
        if (isPrintable(*text))
            put(*text);
    }
}

// The control character that a key stands for, or 0.
char controlCharacter(const SDL_KeyboardEvent &event)
{
    // Text keys type, whatever they are bound to: else a triangle key of "I" would close the box in mid-word.
    const i32 triangle = PortInput_Keys(0)[kTriangleAction];
    const bool modified = event.mod & (SDL_KMOD_CTRL | SDL_KMOD_ALT | SDL_KMOD_GUI);
    const bool isTriangle = triangle > 0 && static_cast<i32>(event.scancode) == triangle && !Key_IsText(triangle);
    if (isTriangle && !modified)
        return kTypedEscape;
    switch (event.scancode) {
    case SDL_SCANCODE_RETURN:
    case SDL_SCANCODE_KP_ENTER:
        return kTypedReturn;
    case SDL_SCANCODE_ESCAPE:
        return kTypedEscape;
    case SDL_SCANCODE_BACKSPACE:
        return kTypedBackspace;
    default:
        return 0;
    }
}

// 1 means that the key belongs to the text box. A text key puts nothing here, since its character
// comes with a separate text event; it is claimed so that it does nothing else. Held keys repeat
// for backspace alone, so one long Return ends one text.
i32 pressKey(const SDL_KeyboardEvent &event)
{
    if (event.scancode == SDL_SCANCODE_V && event.mod & (SDL_KMOD_CTRL | SDL_KMOD_GUI) && !event.repeat) {
        // The clipboard is read before the lock is taken, so a slow answer doesn't hold up the
        // game's thread.
        const std::string text = clipboard();
        std::lock_guard lock(sQvoLock);
        pasteSome(text, isPrintable);
        return 1;
    }
    const char control = controlCharacter(event);
    if (control && (!event.repeat || control == kTypedBackspace)) {
        std::lock_guard lock(sQvoLock);
        put(control);
    }
    return control || Key_IsText(event.scancode);
}

// Runs while the box is closed, too, to know which key is down when it opens. With the box opened
// at time 120, a press from time 100 remains the old key until its release, while a new press at
// 130 clears it.
void followOldKey(const SDL_KeyboardEvent &event)
{
    if (event.type == SDL_EVENT_KEY_UP && event.scancode == sOldKey)
        sOldKey = SDL_SCANCODE_UNKNOWN;
    else if (event.type == SDL_EVENT_KEY_DOWN && !event.repeat)
        sOldKey = gPortQvoTyping && event.timestamp >= sTypesSince ? SDL_SCANCODE_UNKNOWN : event.scancode;
}

// Empty without one that can be opened.
std::string communityPage()
{
    char address[64];
    Port_SettingText("community_page", "", address, sizeof(address));
    return std::string_view(address).starts_with("https://") ? address : "";
}

void openCommunity(void *)
{
    if (!SDL_OpenURL(communityPage().c_str()))
        std::fprintf(stderr, "klx community: %s\n", SDL_GetError());
}

} // namespace

i32 PortQvo_TextMode(i32 on)
{
    std::lock_guard lock(sQvoLock);
    // Drops unread characters on opening and on closing, so one text never begins with the rest of
    // another.
    sQvoTail = sQvoHead;
    // Set before gPortQvoTyping is raised: a thread that sees the box open must also find the new
    // time.
    if (on)
        sTypesSince = SDL_GetTicksNS();
    if (gPortQvoTyping.exchange(on != 0)) // the key that ended one text would still be held in what follows
        PortInput_SwallowKeys();
    return on != 0;
}

i32 PortQvo_TextRead()
{
    std::lock_guard lock(sQvoLock);
    // 0 can mean "nothing there" because neither the filters nor pressKey let a zero into the
    // ring.
    return sQvoTail == sQvoHead ? 0 : sQvoKeys[sQvoTail++ % kRingSize];
}

void PortQvo_Copy(const char *text)
{
    // An empty sQvoCopy means that no copy waits, so an empty text would be no request.
    if (!*text)
        return;
    std::lock_guard lock(sQvoLock);
    std::snprintf(sQvoCopy, sizeof(sQvoCopy), "%s", text);
}

void PortQvo_Paste()
{
    std::lock_guard lock(sQvoLock);
    sQvoPasteDue = PasteKind::kCode;
}

void PortQvo_PasteText()
{
    std::lock_guard lock(sQvoLock);
    sQvoPasteDue = PasteKind::kWord;
}

// Takes the requests under the lock and carries them out without it. The copy goes first, so a
// paste queued with it already finds the new text.
void PortInput_QvoClipboard()
{
    char copy[sizeof(sQvoCopy)];
    PasteKind paste;
    {
        std::lock_guard lock(sQvoLock);
        std::memcpy(copy, sQvoCopy, sizeof(copy));
        sQvoCopy[0] = 0;
        paste = std::exchange(sQvoPasteDue, PasteKind::kNone);
    }
    if (copy[0])
        copyOut(copy);
    if (paste == PasteKind::kNone)
        return;

    const std::string text = clipboard();
    std::lock_guard lock(sQvoLock);
    if (paste == PasteKind::kCode)
        pasteCode(text);
    else
        pasteWord(text);
}

i32 PortInput_QvoEvent(const SDL_Event *event)
{
    // The community button works without an open text box, so clicks are handled before that test.
    if (event->type == SDL_EVENT_MOUSE_BUTTON_DOWN)
        return clicksCommunity(event->button);
    if (event->type == SDL_EVENT_KEY_DOWN || event->type == SDL_EVENT_KEY_UP)
        followOldKey(event->key);
    if (!gPortQvoTyping)
        return 0;
    switch (event->type) {
    case SDL_EVENT_TEXT_INPUT:
        // A text event doesn't name its key. While the old key is held, all text is therefore
        // dropped, but still claimed.
        if (!sOldKey)
            typeText(event->text.text);
        return 1;
    case SDL_EVENT_KEY_DOWN:
        return event->key.scancode == sOldKey || pressKey(event->key);
    case SDL_EVENT_KEY_UP:
        return Key_IsText(event->key.scancode);
    default:
        return 0;
    }
}

bool PortQvo_HasCommunity()
{
    return !communityPage().empty();
}

void PortQvo_CommunityBounds(i32 shown, float x0, float y0, float x1, float y1)
{
    std::lock_guard lock(sQvoLock);
    // An unfetched click survives new bounds while the button is shown, and is forgotten once it
    // is hidden.
    sCommunity = {shown != 0, x0, y0, x1, y1, shown && sCommunity.clicked};
}

i32 PortQvo_CommunityTake()
{
    std::lock_guard lock(sQvoLock);
    return std::exchange(sCommunity.clicked, false);
}

void PortQvo_OpenCommunity()
{
    if (Port_GetEnv("KLX_RENDER_TEST"))
        std::fputs("klx community: activation verified\n", stderr);
    else
        SDL_RunOnMainThread(openCommunity, nullptr, false);
}
