#pragma once

#include <csignal>
#include <sys/resource.h>

// Simulates a full disk: as long as it exists, no file can become longer than `longest` bytes.
struct FullDisk {
    rlimit before{};

    explicit FullDisk(rlim_t longest = 500) {
        std::signal(SIGXFSZ, SIG_IGN);
        getrlimit(RLIMIT_FSIZE, &before);
        rlimit few{longest, before.rlim_max};
        setrlimit(RLIMIT_FSIZE, &few);
    }
    ~FullDisk() {
        setrlimit(RLIMIT_FSIZE, &before);
        std::signal(SIGXFSZ, SIG_DFL);
    }
};
