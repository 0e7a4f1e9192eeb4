/*
 * Settles where standard output and error go, then registers a handler that reports a crash. The
 * handler sets both outputs in sCrashOut first, because the write helpers and everything built on
 * them send each piece there at once. The report is put together from fixed buffers and raw
 * writes, without printf or strings, since the heap and the stdio locks may be in a bad state by
 * then. Addresses are looked up in the process's mappings to name their module.
 */
#include "core/start/crash.h"

#include "core/files/build_identity.h"
#include "core/start/start.h"
#include "core/version.h"
#include "platform/faults.h"
#include "platform/mappings.h"
#include "platform/process.h"
#include "platform/raw_output.h"
#include "platform/standard_streams.h"

#include <cstdio>
#include <cstring>
#include <string>

namespace {

// 256 words of 8 bytes, so the scan covers at most 2 KB above the stack pointer.
constexpr u64 kStackWords = 256;
constexpr i32 kMaxCallers = 32;

i32 sCrashOut[2];

void write(const char *text)
{
    for (const i32 output : sCrashOut)
        RawOutput_Write(output, text, std::strlen(text));
}

// Fills in digits from the right over a text of zeros: 0x1A puts A in the last place and 1 before
// it. Sixteen places are enough for any u64.
void crash_hex(u64 value)
{
    char text[] = "0x0000000000000000";
    for (char *digit = text + sizeof(text) - 2; value; value >>= 4)
        *digit-- = "0123456789ABCDEF"[value & 15];
    write(text);
}

void write(const char *text, u64 value)
{
    write(text);
    crash_hex(value);
}

// Writes the address and, where a named module holds it, the offset from the module's base, which
// stays the same wherever the module is loaded.
void crash_where(u64 address)
{
    crash_hex(address);
    Mapping mapping;
    if (!Mapping_Find(address, &mapping) || !*mapping.module)
        return;
    write(" (");
    write(mapping.module);
    write(" + ", address - mapping.moduleBase);
    write(")");
}

void writeAccess(const Fault &fault)
{
    if (fault.kind != FaultKind::kAccessViolation)
        return;
    const char *text = fault.access == FaultAccess::kWrite     ? "\r\nwriting address "
                       : fault.access == FaultAccess::kExecute ? "\r\nexecuting address "
                                                               : "\r\nreading address ";
    write(text, fault.accessed);
}

void writeRegisters(const Fault &fault)
{
    const struct {
        const char *name;
        u64 value;
    } registers[] = {
        {"\r\nrsp ", fault.rsp}, {" rbp ", fault.rbp}, {"\r\nrax ", fault.rax}, {" rbx ", fault.rbx},
        {" rcx ", fault.rcx},    {" rdx ", fault.rdx}, {"\r\nrsi ", fault.rsi}, {" rdi ", fault.rdi},
        {" r8 ", fault.r8},      {" r9 ", fault.r9},
    };
    for (const auto &entry : registers)
        write(entry.name, entry.value);
}

// The stack pointer may itself be broken, so nothing is read before its mapping is found and known
// to be readable. A fault in here would cut the report short.
void writeStack(u64 stackPointer)
{
    Mapping stack;
    if (!Mapping_Find(stackPointer, &stack) || !stack.readable)
        return;
    for (u64 i = 0; i < kStackWords; i++) {
        const u64 slot = stackPointer + i * sizeof(u64);
        // With 24 bytes left in the mapping, three words are read and the fourth ends the scan.
        if (slot + sizeof(u64) > stack.end)
            return;
        u64 value;
        std::memcpy(&value, reinterpret_cast<void *>(slot), sizeof(value));
        Mapping code;
        // A word that points into executable memory may be a return address, but also a leftover
        // of an earlier call.
        if (!Mapping_Find(value, &code) || !code.executable)
            continue;
        write("  stack ", slot);
        write(" -> ");
        crash_where(value);
        write("\r\n");
    }
}

void writeCallers()
{
    void *callers[kMaxCallers];
    const i32 count = Fault_Backtrace(callers, kMaxCallers);
    for (i32 i = 0; i < count; i++) {
        crash_where(reinterpret_cast<u64>(callers[i]));
        write("\r\n");
    }
}

void on_crash(const Fault &fault)
{
    sCrashOut[0] = kErrorOutput;
    // Opened before the first write, so that both outputs get the whole report.
    sCrashOut[1] = RawOutput_Create("klw_crash.txt");
    write("klw: crashed: exception ", static_cast<u32>(fault.kind));
    write(" at ");
    crash_where(fault.instruction);
    write("\r\nbuild: ");
    write(kBuildName);
    write("\r\nthread: ", fault.thread);
    writeAccess(fault);
    write("\r\nlast step reached: ");
    write(gPortStage);
    writeRegisters(fault);
    write("\r\nthread stack as the system knows it: ", fault.stackStart);
    write(" to ", fault.stackEnd);
    // Only what the check has found already: it reads files, which is too much for a broken program.
    if (const char *summary = Port_BuildIdentitySummary(); *summary) {
        write("\r\n");
        write(summary);
    }
    write("\r\nfault-stack executable return candidates (not an unwound backtrace):\r\n");
    writeStack(fault.rsp);
    write("\r\nexception-handler backtrace (not the original fault stack):\r\n");
    writeCallers();
    write("klw: the same report is in klw_crash.txt\r\n");
    RawOutput_Close(sCrashOut[1]);
}

// A program that was started from a desktop writes to a file beside itself and keeps the previous one.
void openLog()
{
    char program[1024];
    if (!Process_ProgramPath(program, sizeof(program)))
        return;
    const std::string folder(program, std::strrchr(program, '/') + 1);
    const std::string log = folder + "klw_log.txt";
    // Has to happen before the new log is opened under the same name. It replaces an older
    // previous log, and its failure is ignored, as on a first start there is nothing to rename.
    std::rename(log.c_str(), (folder + "klw_log_prev.txt").c_str());
    if (Stream_Open(stderr, log.c_str()) && !Stream_HasPlace(stdout))
        Stream_Follow(stdout, stderr);
}

} // namespace

void crash_init()
{
    // Programs share their terminal, so only one that was started without any output has to look for it.
    if (!Stream_IsOpen(stdout) && Stream_Open(stdout, "/dev/tty"))
        Stream_Follow(stderr, stdout);
    else if (!Stream_HasPlace(stderr))
        openLog();
    Stream_Occupy(stdout);
    Stream_Occupy(stderr);
    Stream_OutliveReaders();
    Process_EndWithTerminal();
    // Without buffers, messages printed just before a crash are already out when it happens.
    std::setvbuf(stdout, nullptr, _IONBF, 0);
    std::setvbuf(stderr, nullptr, _IONBF, 0);
    Fault_Catch(on_crash);
}
