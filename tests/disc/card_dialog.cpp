/*
 * Hands the words for loading, saving and formatting, as one flat list, to the writer of dialog
 * archives and returns the bytes it makes.
 */
#include "tests/disc/card_dialog.h"

#include "tests/disc/dialog.h"

Bytes writeCardDialog()
{
    // The texts carry no numbers, so the place in the list is all that tells them apart: counted
    // from 0, "Save your progress?" is 13 and the last one is 32. A text put in or taken out would
    // shift those after it, so the empty ones have to stay too.
    return writeDialogArchive({
        u"Memory card",
        u"",
        u"",
        u"Your progress is loaded.\nStart all over again?",
        u"Load your progress?",
        u"Looking at the memory card.\nDo not remove it.",
        u"There is no memory card.\nGo on without one?",
        u"The memory card is almost full.\nGo on without saving?",
        u"Go on without saving?",
        u"Create a save?",
        u"Creating the save.\nDo not remove the memory card.",
        u"",
        u"",
        u"Save your progress?",
        u"There is a save already.\nOverwrite it?",
        u"This is another memory card.\nSave on it?",
        u"Saving.\nDo not remove the memory card.",
        u"Your progress is saved.",
        u"Saving has failed.",
        u"Stop without saving?",
        u"Loading.\nDo not remove the memory card.",
        u"Your progress is loaded.",
        u"Loading has failed.",
        u"Stop without loading?",
        u"The memory card is not formatted.\nFormat it?",
        u"Formatting.\nDo not remove the memory card.",
        u"The memory card is formatted.",
        u"Formatting has failed.",
        u"There is no usable memory card.",
        u"There is no save\non the memory card.",
        u"The save is damaged.",
        u"The memory card is full.",
        u"Save your settings?",
    });
}
