/*
 * Gives a test a data folder and a package folder on disk and makes them the current storage while
 * the test object lives. Derived tests put files into the package with `Ship` and read results
 * back with `Data`, which returns "(missing)" for an absent file.
 */
#pragma once

#include "engine/services/Storage.h"
#include "tests/engine/TemporaryFolder.h"

#include <gtest/gtest.h>

// Empty data and package folders for one test.
class FoldersTest : public testing::Test {
protected:
    const TemporaryFolder root;
    std::filesystem::path data = root / "data", package = root / "package";

    FoldersTest() {
        std::filesystem::create_directories(data);
        std::filesystem::create_directories(package);
        Engine::Storage::SetCurrent({std::make_shared<Engine::FolderPackage>(package), data, root / "cache"});
    }
    ~FoldersTest() override { Engine::Storage::SetCurrent({}); }

    void Ship(const std::string& path, std::string_view content) {
        std::filesystem::create_directories((package / path).parent_path());
        Engine::ReplaceFile(package / path, content);
    }
    std::string Data(const std::string& name) { return Engine::ReadFileIfThere(data / name).value_or("(missing)"); }
};
