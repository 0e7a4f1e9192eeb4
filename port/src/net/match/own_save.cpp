/*
 * Reads the player's own save for the settings that a session takes over, and manages the folder
 * of the card that the session uses instead. The save itself is only read.
 */
#include "net/match/own_save.h"

#include "core/environment.h"
#include "core/files/memory_card.h"
#include "modes/save/save_data.h"
#include "platform/file.h"
#include "platform/process.h"

#include <cstdlib>
#include <filesystem>
#include <memory>

namespace {

constexpr char kSaveFolder[] = "/card1/BASLUS-58203QXRA5/";
constexpr char kSaveFile[] = "BASLUS-58203QXRA5";
constexpr char kSessionFolders[] = "net_session/";

// Null without a save.
std::unique_ptr<SaveData> readSave()
{
    const auto file = File_ReadWhole((std::string(Port_CardFolder()) + kSaveFolder + kSaveFile).c_str());
    // A file too short for the whole struct counts as no save, so the copy below can't read past
    // its end.
    if (!file || file->size() < sizeof(SaveData))
        return nullptr;
    auto save = std::make_unique<SaveData>();
    std::memcpy(static_cast<void *>(save.get()), file->data(), sizeof(SaveData));
    return save;
}

} // namespace

OptionsWord own_options()
{
    constexpr i32 kMostChoices = 16;
    // Base 0 takes decimal, octal or hexadecimal, and only the low 16 bits count: 0x10102 becomes
    // 0x0102.
    if (const char *given = Port_GetEnv("KLW_NET_OPTS"))
        return OptionsWord::of(static_cast<u32>(std::strtoul(given, nullptr, 0)) & 0xFFFF);
    const std::unique_ptr<SaveData> save = readSave();
    // A choice outside 0 to 15 becomes 0. Screen type 2 with shake 1 gives 0x0102.
    const auto choice = [](i32 value) { return value >= 0 && value < kMostChoices ? static_cast<u32>(value) : 0; };
    return OptionsWord::of(save ? choice(save->screenType) | choice(save->screenShake) << 8 : 0);
}

bool own_voice_alt()
{
    const std::unique_ptr<SaveData> save = readSave();
    return save && !(save->optFlags & SaveData::kSecondVoices);
}

std::string SessionCard_Folder()
{
    const char *given = Port_GetEnv("KLW_NET_SAVES");
    // The process id keeps two running copies of the game out of each other's folder.
    return given && *given ? given : kSessionFolders + std::to_string(Process_Id());
}

void session_card_reset()
{
    std::error_code error;
    for (const char *name : {kSaveFile, "icon.sys", "qxrsm.ico"})
        std::filesystem::remove(SessionCard_Folder() + kSaveFolder + name, error);
}

void SessionCard_Remove(const std::string &folder)
{
    std::error_code error;
    // A folder named by KLW_NET_SAVES may hold the player's own files, so nothing outside
    // net_session/ is deleted.
    if (!folder.starts_with(kSessionFolders))
        return;
    std::filesystem::remove_all(folder, error);
    std::filesystem::remove(kSessionFolders, error); // unless another copy of the game has one
}
