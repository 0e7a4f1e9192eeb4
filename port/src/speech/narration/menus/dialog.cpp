/*
 * Speaks the open dialogue: first its text as a heading, then the lit Yes or No. narrateDialog is
 * meant to be called over and over, and keeps the last text read, the last text said and the last
 * choice said between calls. A text has to read the same in two calls running before it is spoken,
 * and closing the dialogue forgets all three.
 */
#include "sys/screen/dialog.h"
#include "speech/narration/narration.h"
#include "speech/narration/screens.h"

#include <utility>

static std::string readDialog()
{
    constexpr i32 kWithTitle = 1;
    if (gDialog->layout != kWithTitle)
        return text_line(gDialog->messages, gDialog->message);
    std::string text = text_line(gDialog->titles, gDialog->title);
    // With a title, the body comes from the titles table too, not from the messages.
    const std::string body = text_line(gDialog->titles, gDialog->message);
    if (!body.empty() && body != text)
        text += (text.empty() ? "" : ". ") + body;
    return text;
}

// The language picker labels its choices and says them itself.
static void sayChoice(i32 *said)
{
    constexpr const char *kYesNo[] = {"Yes", "No"};
    const bool isOffered = gDialog->choices && gDialog->flags & Dialog::kPlateLit && !gDialog->choiceLabels[0];
    // The cursor is stored only while a choice is offered, so one that lights up later is still
    // said.
    if (isOffered && std::exchange(*said, gDialog->cursor) != gDialog->cursor)
        say_item(word(kYesNo, gDialog->cursor), gDialog->cursor, 2);
}

bool isDialogShown()
{
    return gDialog && gDialog->flags & Dialog::kOpen;
}

// A text counts once it stays: some dialogues set theirs in several steps.
void narrateDialog()
{
    constexpr i32 kNone = -1;
    static std::string seen, said;
    static i32 choice = kNone;
    if (!isDialogShown()) {
        seen.clear();
        said.clear();
        choice = kNone;
        return;
    }
    std::string text = readDialog();
    if (text != seen) {
        seen = std::move(text);
        return;
    }
    if (!text.empty() && text != said) {
        Narration_SayHeading(text);
        said = std::move(text);
        // A new text in the same dialogue makes the choice be said again after it.
        choice = kNone;
    }
    sayChoice(&choice);
}
