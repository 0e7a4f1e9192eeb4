/*
 * Compares the base game files with sizes and checksums built into the program, and derives from
 * those expected values a number that equal copies share. isCompatible runs the check once and
 * keeps the verdict; nearly all the public functions ask it first and differ only in how they
 * report the answer. The number itself never depends on the files found, only on the table.
 */
#include "core/files/build_identity.h"

#include "core/environment.h"
#include "core/files/host_files.h"
#include "core/files/profile.h"
#include "core/fnv_hash.h"
#include "core/version.h"
#include "platform/clock.h"

#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <initializer_list>
#include <zlib.h>

namespace {

// The Spanish and the English edition's values. Size 0: not known, which no file passes.
struct BaseFile {
    // Both arrays are indexed by the language that Port_GameProfileEnglish returns.
    const char *key;
    u32 size[2];
    u32 crc[2];
};

// Measured when the program is built, by setup/measure/release.cpp.
constexpr BaseFile kKlxBaseFiles[] = {
#include "base_files.inc"
};

// Copies that expect other base files must never take each other for equals, so the value follows from them.
constexpr u64 identity()
{
    // Both editions' values go in, so a Spanish and an English copy of the same build get the same
    // number. The order of the table counts as well.
    u64 value = kBattleVersion;
    for (const BaseFile &file : kKlxBaseFiles)
        for (const u32 part : {file.size[0], file.size[1], file.crc[0], file.crc[1]})
            value = FnvHash_Add(value, part);
    return value;
}

constexpr u64 kIdentity = identity();

u8 sChecked;
u8 sCompatible;
// Stays empty until a check fails. Port_BuildIdentitySummary returns it without starting the
// check, so it says nothing before the first question.
char sReason[192];

// Reads the file in blocks and carries the checksum from one to the next. The static block makes
// this unfit for two threads at once. The caller's byte count grows across files, for the log.
bool matches(std::FILE *file, u32 expectedSize, u32 expectedCrc, u64 *bytes)
{
    static u8 block[65536];
    u64 size = 0;
    u32 crc = 0;
    while (const std::size_t count = std::fread(block, 1, sizeof(block), file)) {
        size += count;
        *bytes += count;
        crc = static_cast<u32>(crc32(crc, block, static_cast<u32>(count)));
        // A file that is too long is given up here instead of being read to its end.
        if (size > expectedSize)
            return false;
    }
    // The test for a nonzero size makes an expected size of 0 fail even for an empty file.
    return !std::ferror(file) && size && size == expectedSize && crc == expectedCrc;
}

// Returns what is wrong with the file, as a format for its key, or null.
const char *checkFile(const BaseFile &expected, i32 language, u64 *bytes)
{
    char path[512];
    std::FILE *file = Port_FileOpenHost(expected.key, path, sizeof(path));
    if (!file)
        return "Required KLX base file is missing: %s";
    const bool isAnyWelcome = Port_GetTestEnv("KLX_ANY_DISC"); // tests draw theirs
    // The file is read even when a test accepts any content, and it must exist in either case.
    const bool same = matches(file, expected.size[language], expected.crc[language], bytes) || isAnyWelcome;
    std::fclose(file);
    return same ? nullptr : "Unsupported or damaged KLX base file: %s";
}

void check()
{
    const i32 language = Port_GameProfileEnglish();
    const u64 start = Clock_Now();
    u64 bytes = 0;
    u32 files = 0;
    sCompatible = 1;
    for (const BaseFile &file : kKlxBaseFiles) {
        files++;
        const char *problem = checkFile(file, language, &bytes);
        if (!problem)
            continue;
        sCompatible = 0;
        std::snprintf(sReason, sizeof(sReason), problem, file.key);
        // The first problem ends the check, so sReason names one file. If the third file fails,
        // the log says base-files=3.
        break;
    }
    std::fprintf(stderr,
                 "klx online compatibility: family=KLX-W93-Rev2-balance-r3 protocol=%08x language=%s base-files=%u "
                 "bytes=%u elapsed-ms=%.2f revision-marker=ignored status=%s\n",
                 kTagMagic, language == kEnglish ? "en" : "es", files, static_cast<u32>(bytes),
                 static_cast<double>(Clock_Now() - start) / 1e6, sCompatible ? "compatible" : sReason);
}

bool isCompatible()
{
    // A failed check isn't repeated either: files put right later count only after a restart.
    if (!sChecked) {
        sChecked = 1;
        check();
    }
    return sCompatible;
}

u64 fingerprint()
{
    const char *test = std::getenv("KLW_TEST_FPRINT");
    // Unset, empty and "off" keep the real value. Anything else is read as hexadecimal, so "1f"
    // gives 31.
    const bool replaced = test && *test && std::strcmp(test, "off");
    return replaced ? std::strtoull(test, nullptr, 16) : kIdentity;
}

} // namespace

i32 Port_BuildIdentity(u64 *identity)
{
    if (!isCompatible())
        return -1;
    if (identity)
        *identity = kIdentity;
    return 1;
}

const char *Port_BuildIdentitySummary()
{
    return sReason;
}

i32 Port_DataFingerprint(u64 *out)
{
    // On -1 the caller's value is left untouched.
    const i32 known = Port_BuildIdentity(nullptr);
    if (known == 1 && out)
        *out = fingerprint();
    return known;
}

i32 Port_DataFingerprintNeed()
{
    return Port_BuildIdentity(nullptr);
}

i32 Port_DataFingerprintOriginal()
{
    // A test value that equals kIdentity still counts as original.
    return isCompatible() && fingerprint() == kIdentity;
}

const char *Port_DataFingerprintText()
{
    return isCompatible() ? "KLX W93 Rev2: compatible base programs and simulation ABI" : sReason;
}

i32 Port_DataFingerprintPart()
{
    return -1;
}

i32 Port_DataState()
{
    return isCompatible() ? 1 : 2;
}

const char *Port_DataSummary()
{
    return isCompatible() ? "" : sReason;
}

void Port_VerifyStart()
{
    static bool sReported;
    if (sReported)
        return;
    sReported = true;
    std::fprintf(stderr, "klx build identity: %s revision-marker=ignored extracted-assets-scanned=0\n",
                 isCompatible() ? "compatible base data" : "missing or unsupported base data");
}

i32 PortFp_Run()
{
    return Port_BuildIdentity(nullptr);
}

void PortFp_Pending() {}

i32 Port_DevRulesRequested()
{
    return 0;
}

void Port_DevRulesRequest() {}

void Port_DevRulesEncode(u8 *) {}
