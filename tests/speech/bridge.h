// What speaks, in place of a screen reader and its desktop.
#pragma once

#include "tests/run/folder.h"
#include "tests/run/program.h"

#include <stdexcept>

// Returns its path.
inline std::string buildLibrary(const TestFolder &folder, const std::string &name, const char *code)
{
    const std::string path = folder / name, source = folder.write(name + ".c", code);
    const ProgramRun run = runProgram(
        {.program = "/usr/bin/cc", .arguments = {"-shared", "-fPIC", "-Wl,-soname," + name, "-o", path, source}});
    if (run.exitCode)
        throw std::runtime_error(run.errors);
    return path;
}

// A screen-reader bridge that writes down what it is asked to say, a line each: 1 for an interrupting text, else 0.
inline void buildBridge(const TestFolder &folder)
{
    buildLibrary(folder, "libprism.so", R"(
#include <stdbool.h>
#include <stdio.h>
#include <stdlib.h>
typedef struct { unsigned char version, rest[511]; } Config;
static int context, reader;
Config prism_config_init(void) { return (Config){.version = 7}; }
void *prism_init(Config *config) { return config->version == 7 ? &context : 0; }
size_t prism_registry_count(void *c) { return 2; }
unsigned long prism_registry_id_at(void *c, size_t i) { return 40 + i; }
const char *prism_registry_name(void *c, unsigned long id) { return id == 41 ? "the second one" : "mute"; }
void *prism_registry_create(void *c, unsigned long id) { return id == 41 ? &reader : 0; }
void prism_backend_free(void *b) {}
unsigned long prism_backend_get_features(void *b) { return 0x20; }
int prism_backend_initialize(void *b) { return 0; }
int prism_backend_output(void *b, const char *text, bool interrupt) { return 1; }
int prism_backend_speak(void *b, const char *text, bool interrupt)
{
    FILE *file = fopen(getenv("BRIDGE"), "a");
    fprintf(file, "%d %s\n", interrupt, text);
    return fclose(file);
}
)");
}
