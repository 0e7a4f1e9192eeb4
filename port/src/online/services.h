// Where the services are that the game asks. Each address can be replaced by an environment variable.
#pragma once

enum class Service {
    kStunFirst, // host:port
    kStunSecond,
    kStunOther,
    kMatchmaking,  // empty: there is none
    kOnlineWorker, // https://host, with a port if it isn't the usual one
    kOnlinePrimary,
    kOnlineSecondary,
    kTagRooms,   // of teams; empty: those of the online service
    kVoiceRelay, // of duels; empty: there is none
    kReleaseApi,
    kReleaseFiles,
    kReleasePage, // where players get releases by hand
    kDownloads,   // the packs that the setup program installs
};

const char *Service_Address(Service which);
