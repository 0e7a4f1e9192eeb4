/*
 * Loads the bridge's library and fills the table of functions by position, from a list of names in
 * the same order. It is all or nothing: one missing name makes the whole bridge unusable.
 */
#include "platform/speech/api.h"

#include <SDL3/SDL_loadso.h>
#include <cstdio>
#include <cstring>
#include <iterator>
#include <string>

// In the order of SpeechApi.
static constexpr const char *kFunctions[] = {
    "prism_config_init",        "prism_init",
    "prism_registry_count",     "prism_registry_id_at",
    "prism_registry_name",      "prism_registry_create",
    "prism_backend_free",       "prism_backend_get_features",
    "prism_backend_initialize", "prism_backend_output",
    "prism_backend_speak",
};
// Catches a function added to only one of the two lists, but not a different order.
static_assert(sizeof(SpeechApi) == std::size(kFunctions) * sizeof(SDL_FunctionPointer));

bool SpeechBridge_Load(const char *folder, SpeechApi *api)
{
    // The folder must end with a slash.
    const std::string path = std::string(folder) + "libprism.so";
    SDL_SharedObject *library = SDL_LoadObject(path.c_str());
    if (!library)
        return false;
    // Gathered here first, so the caller's table stays untouched on failure.
    SDL_FunctionPointer found[std::size(kFunctions)];
    for (std::size_t i = 0; i < std::size(kFunctions); i++) {
        found[i] = SDL_LoadFunction(library, kFunctions[i]);
        if (found[i])
            continue;
        std::fprintf(stderr, "a11y: %s has no %s\n", path.c_str(), kFunctions[i]);
        SDL_UnloadObject(library);
        return false;
    }
    // The library stays loaded, since the table now points into it.
    std::memcpy(api, found, sizeof(*api));
    return true;
}
