/*
 * Speaks the wish screen through its steps: the list, the question whether to grant, and the wish
 * that was granted. One remembered line serves all three, so a step is heard when its line differs
 * from the last one.
 */
#include "modes/wish/wish.h"

#include "modes/wish/confirm.h"
#include "speech/narration/narration.h"
#include "speech/narration/screens.h"

static std::string readWish()
{
    const QorinKind &kind = Qorin_GetKind();
    // The list is a ring: with 10 wishes, first 8 and cursor 3 give place 1, read as 2 of 10.
    const i32 place = (gQorin->first + gQorin->cursor) % kind.wishes;
    std::string text = text_line(gQorin->boxes[0].table, kind.firstWish + place);
    if (gQorin->step != QorinWork::kList)
        return text;
    if (Qorin_IsOwned(Qorin_GetWish(place)))
        text = phrase("%s, owned", text.c_str());
    add_position(&text, place, kind.wishes);
    return text;
}

static std::string readQuestion()
{
    constexpr const char *kAnswers[] = {"Grant this wish", "Cancel", "Details"};
    // The wish's id is one higher than the item's number, which counts from 0.
    if (gQorinCfm->showsHelp)
        return item_help(gQorinCfm->wish.id - 1);
    return listed(kAnswers, gQorinCfm->cursor);
}

void narrateWishes()
{
    static std::string said;
    if (!gQorin)
        return said.clear();
    if (!hasTurn(gQorin->player) || !(gQorin->flags & QorinWork::kCursorLit))
        return;
    if (gQorin->step == QorinWork::kList)
        Narration_SayChanged(&said, readWish());
    else if (gQorin->step == QorinWork::kConfirm)
        Narration_SayChanged(&said, readQuestion());
    else if (gQorin->step == QorinWork::kGet)
        Narration_SayChanged(&said, phrase("Granted: %s", readWish().c_str()));
}
