/*
 * Opens the disc image, reads its boot and menu programs and recognises the edition by their SHA-1
 * sums. The image, programs and edition are returned together; an unknown disc raises Stop.
 */
#include "setup/install/disc.h"

#include "setup/install/progress.h"

namespace {

const Edition *findEdition(const GamePrograms &programs)
{
    const std::string boot = sha1(programs.image), menu = sha1(programs.menu);
    for (const Edition *edition : {&kEnglishEdition, &kSpanishEdition}) {
        // Both sums must belong to the same edition, so a mixed pair is refused.
        if (boot == edition->boot && menu == edition->menu)
            return edition;
    }
    throw Stop{"Unsupported KLX disc profile. Use the LATINO or English W93 Rev2 ISO.\n"
               "Both executable and overlay must match one of the verified profiles."};
}

} // namespace

GameDisc Step_Disc(const std::string &image)
{
    Progress_BeginStep("Disc image");
    GameDisc disc = {Iso(image), nullptr, {}};
    disc.programs = DiscPrograms_Read(disc.iso);
    disc.edition = findEdition(disc.programs);
    Progress_Say(std::string("@ok KLX W93 Rev2 ") + disc.edition->label + ": verified programs");
    check_cancel();
    return disc;
}
