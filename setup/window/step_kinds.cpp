/*
 * Lists the steps of an installation with their weights and texts, and finds one by the name that
 * the installer sends.
 */
#include "setup/window/step_kinds.h"

#include <algorithm>

// StepId is the index, so a new row needs its place in that enum. The first four weights, 2 + 90 +
// 3 + 5, make 100; a row without one gets 5.
const StepKind kStepKinds[] = {
    {"Disc image", 2, "Verifying KLX ISO"},
    {"Game data", 90, "Extracting game files"},
    {"Native data tables", 3, "Preparing game data"},
    {"Self-test", 5, "Checking the game installation"},
    {"Language package", 90},
    {.name = "Texture pack", .download = "Downloading HD textures"},
    {"Portuguese (Brazil) language pack"},
    {"Requirements"},
    {"Imagen ISO", 2, "Verifying KLX ISO"},
    {"Datos del juego", 90, "Extracting game files"},
    {"Executable data", 3, "Preparing game data"},
    {"European languages"},
    {"English language", 90},
    {"Build", 30, "Building the game"},
    {"Prueba del juego", 5, "Checking the game installation"},
};

const StepKind &StepKind_Of(std::string_view name)
{
    // An unlisted step still counts, with the default weight and texts.
    static constexpr StepKind kUnknown = {""};
    const StepKind *found = std::ranges::find(kStepKinds, name, &StepKind::name);
    return found == std::end(kStepKinds) ? kUnknown : *found;
}
