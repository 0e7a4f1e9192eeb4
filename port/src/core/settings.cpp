/*
 * Keeps one option store in memory behind one lock. The first access loads it from the file,
 * saving changes the memory alone, and Port_SettingsWrite has the store write the file.
 */
#include "core/settings.h"

#include "core/settings_store.h"

#include <cstdio>
#include <cstdlib>
#include <mutex>

namespace {

// The start reads options before any constructor has run.
constinit std::mutex sLock;
constinit PortSettingStore sStore;
constinit bool sLoaded;

// Null when the options live in memory only.
const char *settingsPath()
{
    // Unset means the default file, empty means no file at all.
    const char *path = std::getenv("KLW_SETTINGS");
    if (!path)
        return "klw_settings.txt";
    return *path ? path : nullptr;
}

PortSettingStore &loadedStore()
{
    if (!sLoaded) {
        // Set before loading, so the file is tried only once. The caller holds sLock.
        sLoaded = true;
        if (const char *path = settingsPath())
            sStore.load(path);
    }
    return sStore;
}

} // namespace

i32 Port_Setting(const char *name, i32 fallback)
{
    const std::lock_guard lock(sLock);
    return loadedStore().number(name, fallback);
}

void Port_SettingSave(const char *name, i32 value)
{
    const std::lock_guard lock(sLock);
    loadedStore().setNumber(name, value);
}

void Port_SettingText(const char *name, const char *fallback, char *buffer, i32 size)
{
    const std::lock_guard lock(sLock);
    // Copied while locked, since another thread could change the text.
    std::snprintf(buffer, size, "%s", loadedStore().text(name, fallback));
}

void Port_SettingTextSave(const char *name, const char *text)
{
    const std::lock_guard lock(sLock);
    loadedStore().setText(name, text);
}

bool Port_SettingsAreKept()
{
    return settingsPath();
}

void Port_SettingsWrite()
{
    static constinit std::mutex sWriting;
    // sLock is not taken here but passed on to the store; this lock keeps two writes apart.
    const std::lock_guard oneAtATime(sWriting);
    if (const char *path = settingsPath())
        sStore.write(path, sLock);
}
