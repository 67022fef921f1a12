#pragma once

#include "qbe/files/ProjectFolder.h"

#include <stdexcept>

// Makes a save fail before one of its steps, as if the app was killed there. Does not simulate a kill within a step.
struct ShortLivedFolder final : Programming::ProjectFolder {
    inline static int stepsLeft = -1; // the number of steps that still succeed; if it is negative, all steps do

    explicit ShortLivedFolder(const std::filesystem::path& path,
                              Programming::SaveStrategy strategy = Programming::SaveStrategy::NormalSave)
        : ProjectFolder(path, strategy) {}

    void SaveBinaryData(std::string_view name, std::string_view data) override {
        Step();
        ProjectFolder::SaveBinaryData(name, data);
    }
    void EnsureFolderExists(std::string_view name) override {
        Step();
        ProjectFolder::EnsureFolderExists(name);
    }
    void DeleteFile(std::string_view path) override {
        Step();
        ProjectFolder::DeleteFile(path);
    }
    void DeleteSubdirectory(std::string_view path) override {
        Step();
        ProjectFolder::DeleteSubdirectory(path);
    }

private:
    static void Step() {
        if (stepsLeft == 0)
            throw std::runtime_error("killed");
        stepsLeft -= stepsLeft > 0;
    }
};
