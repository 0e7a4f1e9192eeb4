/*
 * Prints to stderr while KLW_RELAY_LOG is set, whatever its value; each call looks it up.
 */
#include "net/relay/log.h"

#include "core/environment.h"

#include <cstdarg>
#include <cstdio>

void Relay_Log(const char *format, ...)
{
    if (!Port_GetEnv("KLW_RELAY_LOG"))
        return;
    va_list arguments;
    va_start(arguments, format);
    std::vfprintf(stderr, format, arguments);
    va_end(arguments);
}
