/*
 * Looks up keys in small caches and records which values are loaded and evicted, in order, as
 * strings of letters. The loader and the eviction callback append to those strings, so a test can
 * compare the history of a cache at once.
 */
#include "foundation/util/BoundedCache.h"
#include "tests/foundation/LogRecorder.h"

#include <gtest/gtest.h>

namespace Common {
namespace {

struct Cache {
    std::string loaded, evicted;
    BoundedCache<char, char> cache;

    // The callbacks hold `this`, so an object of this type must stay where it was created.
    explicit Cache(std::size_t size)
        : cache(
              size,
              [this](char key) {
                  if (key == '!')
                      throw std::runtime_error("cannot load");
                  loaded += key;
                  return key;
              },
              [this](char value) { evicted += value; }) {}
    void LookUp(std::string_view keys) {
        for (char key : keys)
            EXPECT_EQ(cache.Lookup(key), key);
    }
};

TEST(BoundedCache, WhatWasUsedLeastLeavesFirst) {
    struct Case {
        std::size_t size;
        const char *lookups, *evicted;
    };
    // In "ABAC" the second use of 'A' makes 'B' the oldest, so 'C' pushes out 'B'. A following 'D'
    // then pushes out 'A'.
    for (auto [size, lookups, evicted] :
         {Case{2, "ABAC", "B"}, Case{2, "ABACD", "BA"}, Case{1, "ABBBA", "AB"}, Case{3, "ABCABC", ""}}) {
        Cache test(size);
        test.LookUp(lookups);
        EXPECT_EQ(test.evicted, evicted) << lookups;
    }
}

TEST(BoundedCache, CanBeEmptiedAndUsedAgain) {
    Cache test(3);
    test.LookUp("AB");
    test.cache.Dispose();
    // Nothing is left to evict, so the second call adds nothing to "AB".
    test.cache.Dispose();
    EXPECT_EQ(test.evicted, "AB");
    test.LookUp("AB");
    EXPECT_EQ(test.loaded, "ABAB");
}

TEST(BoundedCache, AFailedLoadChangesNothingAndAFailedEvictionIsReported) {
    Cache test(1);
    test.LookUp("A");
    EXPECT_THROW(test.cache.Lookup('!'), std::runtime_error);
    // The cache was full when the load failed. 'A' is not loaded again, so it was not evicted to
    // make room.
    test.LookUp("A");
    EXPECT_EQ(test.loaded, "A");

    LogRecorder log;
    BoundedCache<int, int> failing(
        1, [](int key) { return key; }, [](int) { throw std::runtime_error("no"); });
    failing.Lookup(1);
    EXPECT_EQ(failing.Lookup(2), 2);
    EXPECT_EQ(log.Count("ERROR Eviction callback failed: no"), 1);
}

} // namespace
} // namespace Common
