/*
 * Gathers what is told during a frame and speaks it at the frame's end: a newly opened page first,
 * interrupting, then the news.
 */
#include "setup/window/words.h"

#include "speech/overlay_items.h"
#include "speech/speech.h"

#include <optional>

namespace {

std::string sPageWords, sNews;
std::optional<SetupPage> sAnnounced;

void add(std::string *all, const std::string &text, const char *separator)
{
    if (!all->empty() && !text.empty())
        *all += separator;
    *all += text;
}

} // namespace

void page_words(const std::string &text)
{
    add(&sPageWords, text, " ");
}

void Words_Tell(const std::string &text)
{
    add(&sNews, text, ". ");
}

void Words_BeginFrame()
{
    sPageWords.clear();
    UiA11y_Frame(1, 0);
}

void Words_EndFrame(SetupPage drawn)
{
    UiA11y_End();
    // A page that was left while it was drawn isn't announced; its successor is, once it has been
    // drawn itself.
    if (drawn != sAnnounced && drawn == gSetup.page) {
        sAnnounced = drawn;
        PortA11y_Say(sPageWords.c_str(), kSayInterrupts);
        UiA11y_QueueNext();
        if (drawn == kDonePage || drawn == kStoppedPage) // the page says how the run ended
            sNews.clear();
    }
    PortA11y_Say(sNews.c_str(), 0);
    sNews.clear();
}
