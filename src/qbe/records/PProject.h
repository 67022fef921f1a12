#pragma once

#include "PCompositeBlockDefinition.h"

namespace Programming {

class IProjectFolder;

// Returns the current time in UTC, in the format that files use: 2024-05-01T13:45:07
std::string SortableTime();

// The name, dates and picture of a project, stored as "metadata.json" in the project's folder.
struct PMetaData {
    std::string creationDate, modificationDate, name;
    std::optional<std::string> thumbnail; // a file in the project's folder
    int paletteLevel = 0;

    PMetaData WithNewCreationAndModificationTimestamps() const;

    void Members(Common::JsonMembers& json);
};

enum class CanvasType { Undefined, Programming, Play, Palette };

// The program of a project, stored as "program.json" in the project's folder.
struct PProgram {
    PCanvas mainCanvas;
    bool showProgrammingCanvasAtStartup = false;
    // The type names of blocks that run before the program or in parallel to it.
    std::optional<std::vector<std::string>> calibration, initialization, backdrops;
    std::optional<std::vector<CanvasType>> ObsoleteActiveStartupCanvases; // only in old files
    bool autoPlayOnStartup = false;

    void Members(Common::JsonMembers& json);
};

// A project in memory. Copies share its records.
struct PProject {
    std::shared_ptr<PMetaData> metaData; // null if it could not be read
    std::shared_ptr<IProjectFolder> ProjectLocation;
    std::shared_ptr<PProgram> program;
    std::vector<std::shared_ptr<PCompositeBlockDefinition>> compositeBlockDefinitions;

    bool HasAnyCompositeBlockDefinitions() const { return !compositeBlockDefinitions.empty(); }
};

} // namespace Programming
