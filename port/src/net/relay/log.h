// What the relay does, for KLW_RELAY_LOG.
#pragma once

[[gnu::format(printf, 1, 2)]] void Relay_Log(const char *format, ...);
