/*
 * Asks for the language of the game until the choice is accepted, then saves the locale for the
 * port's texts. Each attempt opens the dialog, runs input, speech and drawing frame by frame on
 * one Picker, and closes the dialog again. If Portuguese is available, this code prints the names
 * and moves among them itself. Otherwise the dialog's own two choices are used, and its cursor is
 * the one that decides.
 */
#include "menus/start/language_picker.h"

#include "core/environment.h"
#include "core/files/profile.h"
#include "core/input/focus.h"
#include "core/start/exit.h"
#include "gs/placement/placement.h"
#include "menus/port_screen.h"
#include "menus/screen.h"
#include "speech/speech.h"
#include "sys/dma.h"
#include "sys/flash/clip.h"
#include "sys/font/font.h"
#include "sys/pads/pad.h"
#include "sys/screen/color_fade.h"
#include "sys/screen/dialog.h"
#include "text/catalogues/translations.h"
#include "text/menu_text.h"

namespace {

constexpr i32 kLanguages = 3;
constexpr i32 kNothing = -1; // said so far

struct LanguageTexts {
    const char *greeting, *spoken;
    const char16_t *title, *name;
    const char *locale; // of the port's texts; the Spanish edition's own come from its data
};
// The order is that of the profile numbers, since picker.language, kSpanish and kEnglish are used
// as indices.
constexpr LanguageTexts kTexts[kLanguages] = {
    {"Selecciona el idioma del juego. Español.", "Español. Textos y voces.", u"Selecciona el idioma", u"Español", "en"},
    {"Select the game language. English.", "English. Text and voices.", u"Select language", u"English", "en"},
    {"Selecione o idioma do jogo. Português.", "Português. Textos em português, vozes em inglês.",
     u"Selecione o idioma", u"Português", "pt-BR"},
};

// The state of one attempt. language follows the cursor, spoken is the language last announced,
// and frame serves the test's timing only. Once isConfirmed is set, input is ignored and the loop
// just waits for the dialog to close.
struct Picker {
    i32 language;
    i32 spoken;
    i32 frame;
    bool hasThree;
    bool isConfirmed;
};

struct TextLine {
    i32 x, y;
    Real scaleX, scaleY;
    i32 maxWidth;
};

void printLine(const char16_t *text, const TextLine &line, i32 alpha, bool isLit)
{
    Font_PushStyle();
    Font_SetAlign(kFontCentre);
    Font_SetScale(1.0_r);
    Font_SetScaleXY(1.0_r, 1.0_r);
    // The width is measured at scale 1. A text 400 wide at 1.15 would take 460; with a limit of
    // 376 its horizontal scale becomes 376 / 400 = 0.94. The height is not reduced with it.
    const Real width(Font_GetWidth(text)), limit(line.maxWidth);
    Font_SetScaleXY(width * line.scaleX > limit ? limit / width : line.scaleX, line.scaleY);
    Font_SetShadowMode(2);
    Font_SetShadowOffset(1, 2);
    // The shadow has half the text's alpha, in the top byte: 128 gives 0x40202020.
    Font_SetShadowColor(static_cast<u32>(alpha / 2) << 24 | 0x202020);
    Font_SetColorRGBA(255, isLit ? 230 : 255, isLit ? 96 : 255, alpha);
    Font_PrintAt(line.x, line.y, text);
    Font_PopStyle();
}

void printThree(const Picker &picker, i32 alpha)
{
    constexpr i32 kAllInstalled[] = {128, 256, 384}, kTwoInstalled[] = {176, 336};
    const bool isComplete = Port_GameProfileAvailable(kSpanish) && Port_GameProfileAvailable(kEnglish);
    // x advances only for available languages, so the names close up without a gap. If English is
    // missing, Spanish stands at 176 and Portuguese at 336.
    const i32 *x = isComplete ? kAllInstalled : kTwoInstalled;
    printLine(kTexts[picker.language].title, {256, 198, 1.15_r, 1.75_r, 376}, alpha, false);
    for (i32 i = 0; i < kLanguages; i++) {
        if (Port_GameProfileAvailable(i))
            printLine(kTexts[i].name, {*x++, 282, 0.85_r, 1.5_r, 112}, alpha, i == picker.language);
    }
}

// On the dialog's own plates.
void printTwo(const Picker &picker, i32 alpha)
{
    const bool isEnglish = picker.language == kEnglish;
    printLine(kTexts[picker.language].title, {256, 210, 1.2_r, 1.85_r, 416}, alpha, false);
    printLine(isEnglish ? u"Spanish" : u"Español", {156, 307, 0.95_r, 1.6_r, 100}, alpha, false);
    printLine(isEnglish ? u"English" : u"Inglés", {357, 307, 0.95_r, 1.6_r, 100}, alpha, false);
}

// Takes the alpha from a clip of the dialog, so that the printed texts fade in and out with it.
// Full alpha gives 128; as long as the clip isn't found, nothing is visible.
i32 getTextAlpha()
{
    FlashClipRef clip;
    Flash_FindLabel(&gDialog->player, nullptr, "mc_dummy_text_1", &clip);
    return clip.index < 0 ? 0 : static_cast<i32>(Flash_ClipGetAlpha(&gDialog->player, &clip) * 128.0_r);
}

void draw(const Picker &picker)
{
    Dialog_Draw(1);
    const i32 alpha = getTextAlpha();
    Port_GameProfileMenuSet(1, picker.language, alpha);
    Port_MenuPage(kPageDialog);
    if (picker.hasThree)
        printThree(picker, alpha);
    else
        printTwo(picker, alpha);
    Font_FlushAll();
    Port_MenuPage(0);
}

void moveTo(Picker *picker, i32 language)
{
    picker->language = language;
    // inputTwo copies the dialog's cursor into the picker in each frame, so a move that left the
    // dialog out would be lost.
    if (!picker->hasThree)
        Dialog_SetCursor(language);
}

void confirm(Picker *picker)
{
    if (Port_GameProfileAvailable(picker->language)) {
        Dialog_Start(kDialogClose);
        picker->isConfirmed = true;
        return;
    }
    // An unavailable language is refused: the dialog's confirmation is taken back, and isConfirmed
    // stays false, so the player can choose again.
    gDialog->flags &= ~Dialog::kConfirmed;
    Dialog_SetCursor(picker->language);
    Screen_PlaySound(kScreenCancel);
}

void inputThree(Picker *picker)
{
    constexpr u32 kLeft = u32{kPadLeft} | kPadLeftStickLeft, kRight = u32{kPadRight} | kPadLeftStickRight;
    const u32 pressed = gPad[0].gamePressed;
    if (pressed & (kGameCircle | kGameTriangle))
        Port_Exit(0);
    if (gPad[0].pressed & (kLeft | kRight)) {
        // Left is a step of 2 modulo 3, which keeps the number from going negative: 0, 2, 1. If
        // both directions are pressed, right wins.
        const i32 step = gPad[0].pressed & kRight ? 1 : kLanguages - 1;
        // Passes over languages that aren't installed: with 1 missing, a step right from 0 ends on
        // 2. It ends because this mode requires Portuguese; at worst it comes back to the start.
        do
            picker->language = (picker->language + step) % kLanguages;
        while (!Port_GameProfileAvailable(picker->language));
        Screen_PlaySound(kScreenMove);
    }
    if (pressed & kGameCross) {
        Screen_PlaySound(kScreenConfirm);
        confirm(picker);
    }
}

void inputTwo(Picker *picker)
{
    const i32 answer = Dialog_Input(1);
    // An answer of -1 leaves the program, 0 means that nothing is decided yet, and others confirm
    // the language under the cursor.
    if (answer == -1)
        Port_Exit(0);
    picker->language = gDialog->cursor;
    if (answer)
        confirm(picker);
}

// What a test asks for in place of the player.
void runTest(Picker *picker)
{
    constexpr i32 kHover = 45, kCapture = 60, kChoose = 90;
    const auto language = [picker](const char *text) {
        const i32 wanted = *text - '0';
        // The text is a digit; '2' counts only where three languages are offered, and whatever is
        // out of range becomes kSpanish.
        return wanted >= 0 && wanted < (picker->hasThree ? 3 : 2) ? wanted : kSpanish;
    };
    picker->frame++;
    if (!Port_GetEnv("KLX_PROFILE_PICKER_TEST"))
        return;
    // The hover at frame 45 comes before the capture at 60, so the picture shows the language
    // asked for; the choice follows at 90.
    if (const char *hover = Port_GetEnv("KLX_PROFILE_TEST_HOVER"); hover && picker->frame == kHover)
        moveTo(picker, language(hover));
    if (picker->frame == kCapture)
        gPortTagUiCaptureRequest = 1;
    if (const char *choice = Port_GetEnv("KLX_PROFILE_TEST_CHOOSE"); choice && picker->frame == kChoose) {
        moveTo(picker, language(choice));
        confirm(picker);
    }
}

// Speech begins with the first pictures.
void say(Picker *picker)
{
    // While speech is off, spoken stays as it is, so the greeting still comes first if speech is
    // switched on later.
    if (picker->spoken == picker->language || !PortA11y_On())
        return;
    const LanguageTexts &texts = kTexts[picker->language];
    PortA11y_Say(picker->spoken == kNothing ? texts.greeting : texts.spoken, kSayInterrupts);
    picker->spoken = picker->language;
}

// Nobody has told the player his keys yet, and START is the one that he tries: Return.
void takeStartAsCross()
{
    // Adds Cross and leaves START set. It must run before the input functions, which look for
    // Cross.
    if (gPad[0].gamePressed & kGameStart)
        gPad[0].gamePressed |= kGameCross;
}

void update(Picker *picker)
{
    takeStartAsCross();
    // Input waits for the end of the fade in and is ignored under the port's overlay.
    if (!gPortOverlayOpen && !picker->isConfirmed && ColorFade_IsInDone()) {
        if (picker->hasThree)
            inputThree(picker);
        else
            inputTwo(picker);
    }
    if (!picker->isConfirmed)
        runTest(picker);
    // Comes last, so that a move is announced in the same frame.
    say(picker);
}

void open(const Picker &picker)
{
    Dialog_SetLayout(0);
    Dialog_SetChoices(!picker.hasThree);
    Dialog_SetPort(0);
    Dialog_SetChoiceLabels(kTexts[kSpanish].name, kTexts[kEnglish].name);
    Dialog_SetMsgTable(nullptr);
    Dialog_SetMsg(-1);
    Dialog_SetTitle(-1);
    Port_GameProfileMenuSet(1, picker.language, 0);
    // In the mode with three names the dialog's cursor isn't used for the choice and just rests on
    // 0.
    Dialog_SetCursor(picker.hasThree ? 0 : picker.language);
    Dialog_Start(kDialogOpen);
    Screen_FadeIn();
}

// Undoes the labels, choices and menu texts that open has set, so that later dialogs don't inherit
// them.
void close()
{
    Port_GameProfileMenuSet(0, 0, 0);
    Dialog_SetChoiceLabels(nullptr, nullptr);
    Dialog_SetChoices(0);
    Dialog_SetMsgTable(nullptr);
    Dialog_SetMsg(-1);
    Dialog_SetTitle(-1);
    Dma_ResetBuffers();
}

i32 askOnce()
{
    const i32 language = Port_GameProfileLanguage();
    Picker picker = {language, kNothing, 0, Port_GameProfileAvailable(kPortuguese) != 0, false};
    open(picker);
    // The confirmation only starts the closing, so frames go on until the dialog has closed.
    while (!picker.isConfirmed || !Dialog_IsClosed()) {
        Screen_BeginFrame();
        update(&picker);
        draw(picker);
        Screen_EndFrame();
    }
    close();
    return picker.language;
}

} // namespace

i32 PortLanguage_Run()
{
    if (!Port_GameProfilePrompt())
        return 0;
    i32 language;
    // A rejected choice opens the whole dialog again with a fresh Picker; nothing is saved until
    // one has been accepted.
    do
        language = askOnce();
    while (!Port_GameProfileChoose(language));
    MenuTranslation_SaveChoice(kTexts[language].locale);
    MenuText_BootLanguageChosen();
    return 1;
}
