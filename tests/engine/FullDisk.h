#pragma once

#include <csignal>
#include <sys/resource.h>

// No file can become longer than a few hundred bytes, or than is asked for.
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
