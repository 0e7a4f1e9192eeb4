// Which way leads to a coordinator.
#pragma once

#include "peer/tag/transport.h"

#include <memory>
#include <string>

// Null with an error when the address is none.
std::unique_ptr<TagTransport> TagTransport_To(const std::string &address, const char **error);
