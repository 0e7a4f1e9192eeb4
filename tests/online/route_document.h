// A route policy as the services' operators publish it.
#pragma once

#include "tests/online/release_signer.h"

#include <nlohmann/json.hpp>

// The terms of a policy that holds from now on for an hour.
nlohmann::json RoutePolicy_Terms(int epoch, const std::string &active);

std::string RoutePolicy_Document(const std::string &payload, const ReleaseSigner &signer);
std::string RoutePolicy_Document(const nlohmann::json &terms, const ReleaseSigner &signer = ReleaseSigner());
