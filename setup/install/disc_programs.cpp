/*
 * Takes the boot program and the menu program out of an image and into memory, and makes the SHA-1
 * digits that such contents can be compared by. A missing file, an unfitting size or a boot
 * program that is not accepted raises Stop.
 */
#include "setup/install/disc_programs.h"

#include "setup/install/progress.h"

#include <openssl/evp.h>

namespace {

constexpr u64 kSmallestProgram = 52;
constexpr u64 kLargestProgram = 16 << 20;

} // namespace

std::string sha1(std::string_view bytes)
{
    u8 digest[20];
    EVP_Digest(bytes.data(), bytes.size(), digest, nullptr, EVP_sha1(), nullptr);
    std::string digits;
    for (const u8 byte : digest) {
        // The upper half comes first, so byte 0x0a gives "0a" and the result has 40 digits.
        digits += "0123456789abcdef"[byte >> 4];
        digits += "0123456789abcdef"[byte & 15];
    }
    return digits;
}

GamePrograms DiscPrograms_Read(Iso &iso)
{
    const IsoEntry *boot = iso.find("SLUS_582.13"), *menu = iso.find("BIN/QXRP.BIN");
    if (!boot || !menu)
        throw Stop{"Esta ISO no corresponde al perfil de Team KLX W93 Rev2 (falta SLUS_582.13).\n"
                   "Other regions and the Wii version have different programs and are not supported."};
    Progress_Say("@note checking");
    // The sizes are judged from the directory's entries, before up to 16 MiB each is read into
    // memory.
    if (boot->size < kSmallestProgram || boot->size > kLargestProgram || menu->size > kLargestProgram)
        throw Stop{"Unsupported KLX executable size."};
    GamePrograms programs;
    if (!programs.setBootProgram(iso.read(*boot)))
        throw Stop{"Invalid KLX executable section table."};
    programs.menu = iso.read(*menu);
    return programs;
}
