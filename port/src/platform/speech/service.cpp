// Speech-dispatcher, in the form of the bridge: its one backend is the connection to the service.
#include "platform/speech/api.h"
#include "platform/speech/library.h"

#include <cstdio>
#include <cstring>
#include <utility>

namespace {

struct Connection;

// As the library's header has them.
enum Mode { kSingleThread = 0 };
enum Priority { kMessage = 2 }; // these wait for one another
constexpr i32 kStartsService = 1;

struct {
    Connection *(*open)(const char *client, const char *connection, const char *user, i32 mode, const void *address,
                        i32 autospawn, char **error);
    void (*close)(Connection *connection);
    i32 (*say)(Connection *connection, i32 priority, const char *text);
    i32 (*cancel)(Connection *connection);
    i32 (*setLanguage)(Connection *connection, const char *language);
} sLibrary;

// Kept here since each new connection must be told the language again.
char sLanguage[8];
Connection *sConnection;

// Tokens for the caller and nothing more: the functions of the table ignore them and work on the
// statics above, so the two addresses only have to be other than null.
SpeechContext *const kContext = reinterpret_cast<SpeechContext *>(&sLibrary);
SpeechBackend *const kBackend = reinterpret_cast<SpeechBackend *>(&sConnection);

bool connect()
{
    char *error = nullptr;
    sConnection = sLibrary.open("klexane", "game", nullptr, kSingleThread, nullptr, kStartsService, &error);
    // A connection is tried again for each text while there is none, so without this a service
    // that is away would fill the log.
    static bool isReported;
    if (!sConnection) {
        if (!std::exchange(isReported, true))
            std::fprintf(stderr, "a11y: the speech service did not answer: %s\n", error ? error : "no reason given");
        return false;
    }
    sLibrary.setLanguage(sConnection, sLanguage);
    return true;
}

void disconnect(SpeechBackend *)
{
    if (sConnection)
        sLibrary.close(sConnection);
    sConnection = nullptr;
}

// Opens a connection when there is none. After a failure it leaves none, so that the next call
// begins with a new one.
bool trySay(const char *text, bool interrupts)
{
    if (!sConnection && !connect())
        return false;
    if (interrupts)
        sLibrary.cancel(sConnection);
    if (sLibrary.say(sConnection, kMessage, text) >= 0)
        return true;
    disconnect(kBackend);
    return false;
}

i32 say(SpeechBackend *, const char *text, bool interrupts)
{
    // The service never answers the call after an empty text.
    if (text[std::strspn(text, " \t\r\n")] == 0)
        return 0;
    // A connection can't be used after a failure, but the next one can.
    const bool wasConnected = sConnection;
    // If the service has been started anew, the first try fails on the old connection and closes
    // it, and the second opens another and says the text there. If there was no connection before,
    // the first try was already a fresh one, and its failure stands.
    return trySay(text, interrupts) || (wasConnected && trySay(text, interrupts)) ? 0 : -1;
}

i32 refuse(SpeechBackend *, const char *, bool)
{
    return -1;
}

// The registry has one entry, with the id 1; any other id gives null.
constexpr SpeechApi kApi = {
    .configInit = [] { return SpeechConfig{}; },
    .init = [](SpeechConfig *) { return kContext; },
    .registryCount = [](SpeechContext *) { return std::size_t{1}; },
    .registryIdAt = [](SpeechContext *, std::size_t) { return u64{1}; },
    .registryName = [](SpeechContext *, u64) { return "speech-dispatcher"; },
    .registryCreate = [](SpeechContext *, u64 id) { return id == 1 ? kBackend : nullptr; },
    .backendFree = disconnect,
    .backendGetFeatures = [](SpeechBackend *) { return kSpeechSpeaks; },
    .backendInitialize = [](SpeechBackend *) { return connect() ? 0 : -1; },
    .backendOutput = say,
    .backendSpeak = refuse,
};

} // namespace

// Writes to `api` only once all the functions are found. The library then stays loaded, since
// sLibrary points into it.
bool SpeechService_Load(SpeechApi *api, const char *language)
{
    SDL_SharedObject *library = SDL_LoadObject("libspeechd.so.2");
    if (!library)
        return false;
    const bool isWhole =
        Library_Find(library, "spd_open2", &sLibrary.open) && Library_Find(library, "spd_close", &sLibrary.close) &&
        Library_Find(library, "spd_say", &sLibrary.say) && Library_Find(library, "spd_cancel", &sLibrary.cancel) &&
        Library_Find(library, "spd_set_language", &sLibrary.setLanguage);
    if (!isWhole) {
        SDL_UnloadObject(library);
        return false;
    }
    // Must come before `connect` is first called. Seven characters fit, and the rest is cut off.
    std::snprintf(sLanguage, sizeof(sLanguage), "%s", language);
    *api = kApi;
    return true;
}
