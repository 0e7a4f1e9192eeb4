// Where the services are that the game asks. Each address can be replaced by an environment variable.
#pragma once

enum class Service { kStunFirst, kStunSecond, kStunOther };

const char *Service_Address(Service which); // host:port
