/*
 * Finds a service's address by using its enum value as a table index, with the environment taking
 * precedence over the built-in entry.
 */
#include "online/services.h"

#include "core/environment.h"

namespace {

// Rows must stay in the order of `Service`; a row inserted in only one place shifts every address
// behind it.
constexpr struct {
    const char *variable, *standard;
} kServices[] = {
    {"KLW_STUN_FIRST", "stun.l.google.com:19302"},
    {"KLW_STUN_SECOND", "stun1.l.google.com:19302"},
    {"KLW_STUN_OTHER", "stun.cloudflare.com:3478"},
    {"KLW_MATCH_URL", ""},
    {"KLW_ONLINE_WORKER", "https://online.klexane.invalid"},
    {"KLW_ONLINE_PRIMARY", "https://primary.klexane.invalid"},
    {"KLW_ONLINE_SECONDARY", "https://secondary.klexane.invalid"},
    {"KLX_TAG_SERVER", ""},
    {"KLX_VOICE_SERVER", ""},
    {"KLW_UPDATE_API", "https://api.releases.klexane.invalid"},
    {"KLW_UPDATE_FILES", "https://files.releases.klexane.invalid"},
    {"KLW_UPDATE_PAGE", "https://releases.klexane.invalid/Quillan/klexane-tag-team/releases"},
    {"KLW_DOWNLOADS", "https://releases.klexane.invalid"},
};

} // namespace

const char *Service_Address(Service which)
{
    const auto &service = kServices[static_cast<int>(which)];
    const char *const given = Port_GetEnv(service.variable);
    // A variable set to an empty text counts as unset.
    return given && *given ? given : service.standard;
}
