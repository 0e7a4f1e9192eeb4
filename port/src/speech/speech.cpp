/*
 * Queues texts for speech and hands them on from a thread of its own. The first PortA11y_Begin
 * reads the settings, picks the language, loads a bridge or the desktop's service, then the
 * translations, and starts the thread last. PortA11y_Say puts its text into a small ring under the
 * lock and wakes the speaker, which takes one line at a time and passes it to the backend outside
 * the lock. sOn is the gate for callers: it stays 0 until there is a thread and somebody to speak
 * or write to.
 */
#include "speech/speech.h"

#include "core/environment.h"
#include "core/settings.h"
#include "platform/clock.h"
#include "platform/file.h"
#include "platform/speech/api.h"
#include "speech/keys.h"
#include "speech/translations.h"
#include "text/cut.h"

#include <SDL3/SDL.h>

#include <atomic>
#include <cstdio>
#include <cstring>
#include <string>

namespace {

struct SpokenLine {
    char text[1024];
    bool interrupts;
};

constexpr i32 kQueue = 8;
constexpr std::size_t kMostOfLine = sizeof(SpokenLine::text) - 1;

// Guarded by the lock.
SpokenLine sQueue[kQueue];
// The oldest line and how many wait. The next free place is (head + count) % 8: with head 6 and
// count 3 it is 1.
i32 sHead, sCount;
char sLast[4096]; // what the repeat key speaks
SDL_Mutex *sLock;
SDL_Condition *sWake;

// Atomic, since they are read without the lock and the speaker thread sets sOn too.
std::atomic<i32> sFrame, sOn;
std::FILE *sLog;
char sLang[4] = "en";

SpeechApi sApi;
bool sHasApi, sIsBridge;

// The player has neither chosen speech nor put the bridge beside the program. The desktop's service then speaks only
// while a screen reader is on.
bool sFollowsReader;

// The caller holds the lock.
void push(std::string_view text, bool interrupts)
{
    // Drops what still waits. The head can stay where it is, as the new line is written there.
    if (interrupts)
        sCount = 0;
    // When eight lines wait, the new one is dropped and the waiting ones are kept.
    if (sCount == kQueue)
        return;
    SpokenLine *line = &sQueue[(sHead + sCount++) % kQueue];
    Text_Copy(line->text, sizeof(line->text), text);
    line->interrupts = interrupts;
    if (sLog) { // here, since the speaker never gets what is interrupted before its turn
        std::fprintf(sLog, "%d %s%s\n", sFrame.load(), interrupts ? "" : "+ ", line->text);
        std::fflush(sLog);
    }
    SDL_SignalCondition(sWake);
}

// Cuts a long text into pieces of at most 1023 bytes. Only the first may interrupt, or each piece
// would throw out the one before it.
void pushAll(std::string_view text, bool interrupts)
{
    while (!text.empty()) {
        push(Text_TakePiece(&text, kMostOfLine), interrupts);
        interrupts = false;
    }
}

void remember(std::string_view text, bool interrupts)
{
    // An interrupting text starts the memory over and a queued one is added, so that the repeat
    // key speaks the whole run.
    std::string last = interrupts ? "" : sLast;
    if (!last.empty()) {
        constexpr std::size_t kSeparator = 3;
        // What doesn't fit is left out whole. With 4000 bytes kept, 92 more still fit into the
        // 4095, 93 don't.
        if (last.size() + text.size() + kSeparator > sizeof(sLast) - 1)
            return;
        // "Saved" and "Menu" become "Saved. Menu", but "Ready!" and "Menu" become "Ready! Menu".
        last += std::strchr(".!?:", last.back()) ? " " : ". ";
    }
    Text_Copy(sLast, sizeof(sLast), last.append(text));
}

// A backend counts only if it starts and has at least one of the two ways to put out text. One
// that doesn't is freed here; one that does is kept by the speaker.
SpeechBackend *try_backend(SpeechContext *context, u64 id)
{
    SpeechBackend *backend = sApi.registryCreate(context, id);
    if (!backend)
        return nullptr;
    if (sApi.backendInitialize(backend) == 0 && sApi.backendGetFeatures(backend) & (kSpeechSpeaks | kSpeechOutputs)) {
        std::fprintf(stderr, "a11y: speaking through %s\n", sApi.registryName(context, id));
        return backend;
    }
    sApi.backendFree(backend);
    return nullptr;
}

// The running screen reader comes before voices of the system.
SpeechBackend *openBackend()
{
    constexpr u64 kPreferred[] = {0x89cc19c5c4ac1a56, 0xac3d60e9bd84b53e};
    SpeechConfig config = sApi.configInit();
    if (sIsBridge)
        std::fprintf(stderr, "a11y: prism config version %u (written against Prism 0.18.3)\n", config.version);
    SpeechContext *context = sApi.init(&config);
    if (!context)
        return nullptr;
    for (const u64 id : kPreferred) {
        if (SpeechBackend *backend = try_backend(context, id))
            return backend;
    }
    const std::size_t count = sApi.registryCount(context);
    for (std::size_t i = 0; i < count; i++) {
        const u64 id = sApi.registryIdAt(context, i);
        // These have been tried above.
        if (id == kPreferred[0] || id == kPreferred[1])
            continue;
        if (SpeechBackend *backend = try_backend(context, id))
            return backend;
    }
    std::fputs("a11y: no screen reader or voice started\n", stderr);
    return nullptr;
}

// Returns false when none has come in the time.
bool takeLine(SpokenLine *line, i32 milliseconds)
{
    SDL_LockMutex(sLock);
    // A condition can wake without a line, hence the loop. It ends with a line or when the time is
    // up.
    while (sCount == 0 && SDL_WaitConditionTimeout(sWake, sLock, milliseconds)) {
    }
    // Goes by the count and not by the wait's result, as a line may have come just when the time
    // ran out.
    const bool has = sCount > 0;
    if (has) {
        *line = sQueue[sHead];
        sHead = (sHead + 1) % kQueue;
        sCount--;
    }
    SDL_UnlockMutex(sLock);
    return has;
}

// Asks again after a while: the player can switch his screen reader on at any time.
bool mayTalk(u64 *nextQuestion)
{
    constexpr u64 kBetween = 2'000'000'000;
    static bool isOn;
    if (!sFollowsReader)
        return true;
    if (Clock_Now() < *nextQuestion)
        return isOn;
    isOn = ScreenReader_IsOn();
    *nextQuestion = Clock_Now() + kBetween;
    // With a log the gate stays open even without a screen reader, so that texts are still
    // written.
    sOn = isOn || sLog;
    return isOn;
}

i32 speaker(void *)
{
    constexpr i32 kForEver = -1, kBetweenQuestions = 2000;
    SpeechBackend *backend = nullptr;
    bool isOpened = false;
    u64 nextQuestion = 0;
    for (;;) {
        const bool talks = sHasApi && mayTalk(&nextQuestion);
        // Opened at most once, on this thread and only when speech is wanted. A failure isn't
        // tried again.
        if (talks && !isOpened) {
            backend = openBackend();
            isOpened = true;
        }
        SpokenLine line;
        // While the gate is closed no line comes, so without the time limit the screen reader
        // would never be asked about again.
        if (!takeLine(&line, sFollowsReader ? kBetweenQuestions : kForEver))
            continue;
        // An error from the first call, which is any result but 0, leads to plain speech. A line
        // taken while there is nobody to speak is dropped; the log has it already.
        if (talks && backend && sApi.backendOutput(backend, line.text, line.interrupts))
            sApi.backendSpeak(backend, line.text, line.interrupts);
    }
}

void openLog(const std::string &folder)
{
    if (const char *path = Port_GetEnv("KLW_A11Y_LOG"))
        sLog = File_Open(path, "w");
    else if (Port_Setting("a11y_log", 0))
        sLog = File_Open((folder + "a11y_log.txt").c_str(), "w");
}

void chooseLanguage()
{
    char text[8] = "";
    // The environment goes before the setting, and that before the system's first preferred
    // language.
    if (const char *wanted = Port_GetEnv("KLW_A11Y_LANG"))
        std::snprintf(text, sizeof(text), "%s", wanted);
    else
        Port_SettingText("a11y_lang", "", text, sizeof(text));
    if (!*text) {
        SDL_Locale **locales = SDL_GetPreferredLocales(nullptr);
        if (locales && *locales)
            std::snprintf(text, sizeof(text), "%s", (*locales)->language);
        SDL_free(locales);
    }
    const auto isLetter = [](char byte) { return (byte | 0x20) >= 'a' && (byte | 0x20) <= 'z'; };
    // Without a letter at the start "en" stays.
    if (!isLetter(*text))
        return;
    std::size_t length = 0;
    // Takes up to three letters in lower case and stops at anything else: "de-DE" gives "de".
    for (; length + 1 < sizeof(sLang) && isLetter(text[length]); length++)
        sLang[length] = static_cast<char>(text[length] | 0x20);
    sLang[length] = 0;
}

bool startSpeaker()
{
    sLock = SDL_CreateMutex();
    sWake = SDL_CreateCondition();
    // The thread runs until the program ends, so the lock and the condition are never destroyed.
    SDL_Thread *thread = sLock && sWake ? SDL_CreateThread(speaker, "a11y", nullptr) : nullptr;
    if (!thread)
        std::fprintf(stderr, "a11y: the speaker did not start: %s\n", SDL_GetError());
    else
        SDL_DetachThread(thread);
    return thread;
}

void start()
{
    constexpr i32 kNever = 0, kAlways = 1, kNotSaid = -1;
    const i32 wish = Port_Setting("a11y", kNotSaid);
    if (wish == kNever)
        return;
    const char *base = SDL_GetBasePath();
    const std::string folder = base ? base : "";
    openLog(folder);
    chooseLanguage();
    // The bridge goes first. The system's service is asked only without it, and waits for a screen
    // reader unless the player has set speech to always.
    sHasApi = sIsBridge = base && SpeechBridge_Load(base, &sApi);
    if (!sIsBridge) {
        sHasApi = SpeechService_Load(&sApi, sLang);
        sFollowsReader = sHasApi && wish != kAlways;
    }
    if (!sHasApi && !sLog)
        return;
    Translations_Load(folder, sLang);
    SpeechKeys_Load();
    // Otherwise sOn stays 0 until mayTalk finds a screen reader.
    if (startSpeaker() && (sLog || !sFollowsReader))
        sOn = 1;
}

} // namespace

i32 PortA11y_Begin()
{
    // A static is initialized once, even if several threads come here together.
    [[maybe_unused]] static const bool isStarted = (start(), true);
    sFrame++;
    return sOn;
}

i32 PortA11y_On()
{
    return sOn;
}

void PortA11y_Say(const char *text, u32 flags)
{
    // The gate is tested before the lock is touched, because the lock exists only once the speaker
    // has been started.
    if (!text || !*text || !sOn)
        return;
    const bool interrupts = flags & kSayInterrupts;
    SDL_LockMutex(sLock);
    remember(text, interrupts);
    pushAll(text, interrupts);
    SDL_UnlockMutex(sLock);
}

void PortA11y_Repeat()
{
    if (!sOn)
        return;
    SDL_LockMutex(sLock);
    // Goes past remember, so repeating doesn't change what is repeated.
    pushAll(sLast, true);
    SDL_UnlockMutex(sLock);
}

void PortA11y_Note(const char *message)
{
    if (!sOn || !sLog)
        return;
    std::fprintf(sLog, "%d # %s\n", sFrame.load(), message);
    std::fflush(sLog);
}
