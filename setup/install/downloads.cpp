/*
 * Fetches the release's packs with curl into a cache folder and lets a file through only when its
 * size and SHA-256 are those of the pack. A request first looks for a good file in the cache, and
 * otherwise removes what is there, downloads, checks again and returns the path. Language packs
 * come in one piece, while the textures come in two that are joined before the whole is checked.
 * Downloads are written under a ".part" name and renamed at the end, so one that was broken off
 * doesn't take the final name. The percentages told on the way run on one scale, with the download
 * up to 55 and the check from there to 65.
 */
#include "setup/install/downloads.h"

#include "online/digest.h"
#include "online/services.h"
#include "platform/file.h"
#include "platform/process.h"
#include "setup/install/files.h"
#include "setup/install/paths.h"
#include "setup/install/progress.h"

#include <algorithm>
#include <cctype>
#include <filesystem>

namespace {

constexpr char kLanguageTag[] = "klx-language-packs-w93rev2-v1";
constexpr char kTextureTag[] = "klx-hd-textures-v1.0-light";

// It is downloaded, then checked, then unpacked.
constexpr PackShare kWholePack = {0, kPackCheck.start}, kPieces[] = {{0, 27}, {27, 28}};

void sayPackage(u64 percent)
{
    Progress_Say("@package " + std::to_string(percent));
}

std::string url_escape_asset(const std::string &name)
{
    std::string escaped;
    for (const char letter : name) {
        // isalnum takes only the values of an unsigned char, and a plain char may be negative.
        const u8 byte = static_cast<u8>(letter);
        if (std::isalnum(byte) || std::string_view("-._~").find(letter) != std::string_view::npos) {
            escaped += letter;
            continue;
        }
        for (const u8 digit : {byte >> 4, byte & 15})
            escaped += "0123456789ABCDEF"[digit];
    }
    return escaped;
}

std::vector<std::string> downloader(const std::string &tag, const PackFile &pack, const std::string &path)
{
    return {"setpriv", // without the setup, it would go on
            "--pdeathsig",
            "KILL",
            "curl",
            "--location",
            "--fail",
            "--silent",
            "--show-error",
            "--proto-redir",
            "=https",
            "--connect-timeout",
            "25",
            "--speed-limit",
            "1024",
            "--speed-time",
            "60",
            "--max-redirs",
            "8",
            "--output",
            path,
            "--url",
            Service_Address(Service::kDownloads) + ("/Quillan/klexane-tag-team/releases/download/" + tag) + "/" +
                url_escape_asset(pack.name)};
}

// Measures a download by the size of the file that curl writes. The expected size must not be 0,
// since it is divided by; download_public_asset sees to that.
class FileGrowth {
public:
    FileGrowth(std::string path, u64 size, PackShare share) : path_(std::move(path)), size_(size), share_(share) {}

    // Returns false when there is more than there should be.
    bool report()
    {
        std::error_code missing;
        const u64 bytes = std::filesystem::file_size(path_, missing);
        // Until curl has created the file there is nothing to measure, which is no error.
        if (missing)
            return true;
        // With the share {27, 28} a file that is half there gives 27 + 14 = 41. More bytes than
        // expected still count as the whole, so the share isn't exceeded.
        const u64 percent = share_.start + std::min(size_, bytes) * share_.length / size_;
        if (percent != last_)
            sayPackage(percent);
        last_ = percent;
        return bytes <= size_;
    }

private:
    const std::string path_;
    const u64 size_;
    const PackShare share_;
    // No percentage has this value, so the first report is told even when it is 0.
    u64 last_ = UINT64_MAX;
};

// Returns whether it came to its end, and what it had to say. When the player cancels, or it goes on for ever, it is
// ended.
bool runDownloader(const ProcessSetup &setup, FileGrowth growth, std::string *output)
{
    constexpr std::size_t kMostOutput = 8192;
    constexpr i32 kInterval = 100, kNotFound = 127;
    ChildProcess curl;
    if (curl.start(setup))
        throw Stop{"PUBLIC_DOWNLOAD_TOOL_MISSING"};
    std::optional<i32> exitCode;
    // Each round waits up to a tenth of a second for output, then measures the file. The round
    // that finds the exit code still does both, so the last message is kept.
    for (std::string news; !exitCode; news.clear()) {
        // Raises Stop out of the loop when the player has cancelled.
        check_cancel();
        exitCode = curl.exitCode(); // before the last reading, so that nothing gets lost
        curl.wait(kInterval, &news);
        // What goes beyond 8192 bytes is dropped, but it is still read, so curl can't get stuck on
        // a full pipe.
        output->append(news, 0, kMostOutput - output->size());
        if (!growth.report())
            return false;
    }
    if (*exitCode == kNotFound)
        throw Stop{"PUBLIC_DOWNLOAD_TOOL_MISSING"};
    return *exitCode == 0;
}

void download_public_asset(const std::string &root, const std::string &tag, const PackFile &pack,
                           const std::string &path, PackShare share)
{
    if (!pack.size)
        throw Stop{std::string("PUBLIC_DOWNLOAD_FAILED: this release has no ") + pack.name};
    const PartFile part(path + ".part");
    std::string output;
    std::error_code missing;
    // A good exit code isn't enough, the size must match too. When the file is missing, file_size
    // returns the largest number, which doesn't match either.
    if (!runDownloader({.arguments = downloader(tag, pack, part.path()), .folder = root},
                       {part.path(), pack.size, share}, &output) ||
        std::filesystem::file_size(part.path(), missing) != pack.size)
        throw Stop{"PUBLIC_DOWNLOAD_FAILED" + (output.empty() ? "" : ": " + output)};
    // Both names are in the same folder, so this is a rename and no copy. Afterwards PartFile
    // finds nothing left to remove.
    if (std::rename(part.path().c_str(), path.c_str()))
        throw Stop{"PUBLIC_DOWNLOAD_FAILED: could not finalize the downloaded file."};
}

// As small hexadecimal digits. Tells how far it is.
std::string sha256_file(const std::string &path, PackShare share)
{
    const File file(File_Open(path.c_str(), "rb"), std::fclose);
    if (!file)
        throw Stop{"LANGUAGE_DOWNLOAD_INCOMPLETE"};
    const i64 size = File_Length(file.get());
    std::rewind(file.get());
    Progress_Say("@activity verify-package");
    UpdSha256 digest;
    std::string block(1 << 20, 0);
    i64 done = 0;
    u64 last = 0;
    while (const std::size_t count = std::fread(block.data(), 1, block.size(), file.get())) {
        check_cancel();
        digest.add({block.data(), count});
        done += static_cast<i64>(count);
        // Dividing by the larger of the two keeps the percentage within the share even if the file
        // grows while it is read.
        const u64 percent = share.start + static_cast<u64>(done) * share.length / std::max<u64>(size, done);
        if (percent != last)
            sayPackage(percent);
        last = percent;
    }
    // A read error ends the loop like the end of the file does, and shows here as a missing rest.
    if (done != size)
        throw Stop{"LANGUAGE_VERIFY_FAILED"};
    return digest.hex();
}

// A file that fails is removed, so the next attempt doesn't find it in the cache.
void needPublished(const std::string &path, const PackFile &pack, PackShare check = kPackCheck)
{
    if (Download_IsPublished(path, pack, check))
        return;
    std::remove(path.c_str());
    throw Stop{"LANGUAGE_VERIFY_FAILED"};
}

void downloadTextures(const std::string &root, const std::string &path)
{
    const PartFile part(path + ".part");
    // Made before the first piece is fetched, so that a folder that can't be written to shows
    // before the long download.
    if (!File_Replace(part.path().c_str(), ""))
        throw Stop{"Could not create the texture download. Check free disk space."};
    for (i32 i = 0; i < 2; i++) {
        check_cancel();
        Progress_Say("@activity download");
        const PackFile &pack = kTexturePieces[i];
        // Lives for one round: the piece is removed as soon as it has been appended, and also when
        // something raises Stop.
        const PartFile piece(Download_Path(root, pack));
        download_public_asset(root, kTextureTag, pack, piece.path(), kPieces[i]);
        // A share of length 0 keeps the percentage still during this check, at 27 after the first
        // piece and at 55 after the second. The check of the joined file then goes on from 55.
        needPublished(piece.path(), pack, {kPieces[i].start + kPieces[i].length, 0});
        // The pieces are joined in the table's order, which the digest of the whole pack depends
        // on.
        if (Files_Append(piece.path(), part.path(), [](u64) { check_cancel(); }) != CopyResult::kDone)
            throw Stop{"LANGUAGE_DOWNLOAD_INCOMPLETE"};
    }
    if (std::rename(part.path().c_str(), path.c_str()))
        throw Stop{"LANGUAGE_DOWNLOAD_INCOMPLETE"};
}

// What was downloaded and checked before is kept.
std::string fetch(const std::string &root, const PackFile &pack, const std::function<void(const std::string &)> &load)
{
    const std::string path = Download_Path(root, pack);
    ensure_directories(path.substr(0, path.rfind('/')));
    if (Download_IsPublished(path, pack))
        return path;
    std::remove(path.c_str());
    Progress_Say("@activity download");
    // Checking an unfit file from the cache may have told up to 65 already, so the count starts
    // again.
    sayPackage(0);
    load(path);
    needPublished(path, pack);
    return path;
}

std::string fetchLanguage(const std::string &root, const PackFile &pack)
{
    return fetch(root, pack,
                 [&](const std::string &path) { download_public_asset(root, kLanguageTag, pack, path, kWholePack); });
}

} // namespace

std::string Download_Path(const std::string &root, const PackFile &pack)
{
    return root + "qvo/setup/cache/" + pack.name;
}

std::string download_language(const std::string &root, bool isEnglish)
{
    sayPackage(0);
    const std::string path = fetchLanguage(root, kLanguagePackages[isEnglish]);
    // A pack from the cache and a new one both end at 65.
    sayPackage(kPackCheck.start + kPackCheck.length);
    return path;
}

std::string download_optional(const std::string &root, bool isPortuguese)
{
    return isPortuguese
               ? fetchLanguage(root, kPortuguesePackage)
               : fetch(root, kTexturePack.file, [&](const std::string &path) { downloadTextures(root, path); });
}

bool Download_IsPublished(const std::string &path, const PackFile &pack, PackShare check)
{
    std::error_code error;
    // The cheap tests come first, so a file of another size is never read. One that has the right
    // size but can't be read raises Stop instead of returning false.
    return std::filesystem::is_regular_file(path, error) && std::filesystem::file_size(path, error) == pack.size &&
           sha256_file(path, check) == pack.sha256;
}
