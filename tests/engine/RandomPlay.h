#pragma once

#include <gtest/gtest.h>

#include <cstdlib>
#include <random>
#include <source_location>

// Random numbers for a test that plays at random. The environment variables SEED and STEPS replace the usual values.
// While a RandomPlay exists, each failure names its seed.
class RandomPlay : public std::mt19937 {
public:
    const unsigned Seed;
    const int Steps;

    explicit RandomPlay(unsigned usualSeed, int usualSteps = 0,
                        std::source_location caller = std::source_location::current())
        : Seed(static_cast<unsigned>(Environment("SEED", static_cast<int>(usualSeed)))),
          Steps(Environment("STEPS", usualSteps)),
          trace(caller.file_name(), static_cast<int>(caller.line()), "SEED=" + std::to_string(Seed)) {
        seed(Seed);
    }
    ~RandomPlay() {
        // Adds a failure that names the seed. GoogleTest's own report of the exception does not name it, because
        // `trace` is already destroyed then.
        if (std::uncaught_exceptions() > 0)
            ADD_FAILURE() << "An exception has ended the test.";
    }

private:
    testing::ScopedTrace trace;

    static int Environment(const char* name, int usual) {
        auto value = std::getenv(name);
        return value ? std::atoi(value) : usual;
    }
};
