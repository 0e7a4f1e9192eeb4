// Asks the accessibility service on the session bus.
#include "platform/speech/api.h"
#include "platform/speech/library.h"

namespace {

// Known only by pointer; the library makes and frees them.
struct Bus;
struct Message;

// As the library's headers have them.
constexpr i32 kSessionBus = 0;
// The library names types by characters; 0 ends a list of arguments.
constexpr i32 kText = 's', kVariant = 'v', kTruth = 'b', kEnd = 0;
// Room that the library fills with its own iterator, aligned for pointers. Nothing here looks
// inside.
struct Iterator {
    alignas(void *) u8 room[128];
};

// Filled by openBus, and usable only if that found every function.
struct {
    Bus *(*open)(i32 bus, void *error);
    void (*setExitOnDisconnect)(Bus *bus, u32 exits);
    Message *(*newCall)(const char *service, const char *object, const char *interface, const char *method);
    u32 (*append)(Message *message, i32 type, ...);
    Message *(*send)(Bus *bus, Message *message, i32 milliseconds, void *error);
    u32 (*read)(Message *message, Iterator *iterator);
    i32 (*getType)(Iterator *iterator);
    void (*enter)(Iterator *iterator, Iterator *inner);
    void (*getValue)(Iterator *iterator, void *value);
    void (*free)(Message *message);
} sLibrary;

// Opens a connection of its own rather than the shared one, so the setting below affects nobody
// else. Null if the library, one of its functions or the bus is missing.
Bus *openBus()
{
    SDL_SharedObject *library = SDL_LoadObject("libdbus-1.so.3");
    const bool isWhole =
        library && Library_Find(library, "dbus_bus_get_private", &sLibrary.open) &&
        Library_Find(library, "dbus_connection_set_exit_on_disconnect", &sLibrary.setExitOnDisconnect) &&
        Library_Find(library, "dbus_message_new_method_call", &sLibrary.newCall) &&
        Library_Find(library, "dbus_message_append_args", &sLibrary.append) &&
        Library_Find(library, "dbus_connection_send_with_reply_and_block", &sLibrary.send) &&
        Library_Find(library, "dbus_message_iter_init", &sLibrary.read) &&
        Library_Find(library, "dbus_message_iter_get_arg_type", &sLibrary.getType) &&
        Library_Find(library, "dbus_message_iter_recurse", &sLibrary.enter) &&
        Library_Find(library, "dbus_message_iter_get_basic", &sLibrary.getValue) &&
        Library_Find(library, "dbus_message_unref", &sLibrary.free);
    Bus *bus = isWhole ? sLibrary.open(kSessionBus, nullptr) : nullptr;
    // By default the library ends the whole process when the session bus goes away.
    if (bus)
        sLibrary.setExitOnDisconnect(bus, 0);
    return bus;
}

// The reply to a property request is a variant that holds the value, so the reader has to step
// inside. Anything but a truth value counts as off.
bool readAnswer(Message *answer)
{
    Iterator outer, inner;
    if (!sLibrary.read(answer, &outer) || sLibrary.getType(&outer) != kVariant)
        return false;
    sLibrary.enter(&outer, &inner);
    // The library writes its truth values as 32 bits, so a bool would be too small.
    u32 isOn = 0;
    if (sLibrary.getType(&inner) == kTruth)
        sLibrary.getValue(&inner, &isOn);
    return isOn;
}

} // namespace

// Reads one property through the bus and waits for the reply. Every failure on the way counts as
// no screen reader.
bool ScreenReader_IsOn()
{
    // In milliseconds.
    constexpr i32 kPatience = 1000;
    // Opened at the first call and kept. A failure is kept, too, so later calls return at once.
    static Bus *const bus = openBus();
    if (!bus)
        return false;
    Message *call = sLibrary.newCall("org.a11y.Bus", "/org/a11y/bus", "org.freedesktop.DBus.Properties", "Get");
    if (!call)
        return false;
    // The library wants the address of each string pointer, so both need variables.
    const char *interface = "org.a11y.Status", *property = "ScreenReaderEnabled";
    sLibrary.append(call, kText, &interface, kText, &property, kEnd);
    // Null after an error reply or when the time is up. The call message remains ours to free
    // either way.
    Message *answer = sLibrary.send(bus, call, kPatience, nullptr);
    sLibrary.free(call);
    if (!answer)
        return false;
    const bool isOn = readAnswer(answer);
    sLibrary.free(answer);
    return isOn;
}
