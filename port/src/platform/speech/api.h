// The C interface of the screen-reader bridge. Everything that can speak here is used through it.
#pragma once

#include "platform/types.h"

struct SpeechConfig {
    u8 version;
    u8 reserved[511];
};

struct SpeechContext;
struct SpeechBackend; // a screen reader or a voice

struct SpeechApi {
    SpeechConfig (*configInit)();
    SpeechContext *(*init)(SpeechConfig *config);

    std::size_t (*registryCount)(SpeechContext *context);
    u64 (*registryIdAt)(SpeechContext *context, std::size_t index);
    const char *(*registryName)(SpeechContext *context, u64 id);
    SpeechBackend *(*registryCreate)(SpeechContext *context, u64 id);

    // Results are 0 when it went well.
    void (*backendFree)(SpeechBackend *backend);
    u64 (*backendGetFeatures)(SpeechBackend *backend);
    i32 (*backendInitialize)(SpeechBackend *backend);
    i32 (*backendOutput)(SpeechBackend *backend, const char *text, bool interrupts);
    i32 (*backendSpeak)(SpeechBackend *backend, const char *text, bool interrupts);
};

// Bits of the features: it can take a text one way or the other.
constexpr u64 kSpeechSpeaks = 0x04;
constexpr u64 kSpeechOutputs = 0x20;

// The bridge, which a player puts beside the program. False when it isn't there or can't be used.
bool SpeechBridge_Load(const char *folder, SpeechApi *api);

// The speech service of the desktop. The language is a code such as "es".
bool SpeechService_Load(SpeechApi *api, const char *language);

// Whether a screen reader is on, as the desktop says. May take a second when nobody answers.
bool ScreenReader_IsOn();
