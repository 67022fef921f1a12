#pragma once

#include <memory>
#include <string>

namespace Engine {
class FrameLoop;
class World;
} // namespace Engine

namespace Platform {

// The device that the app runs on. It provides the engine's services as long as it exists.
class Device {
public:
    Device(int& argc, char** argv);
    ~Device();

    // Opens the window and runs frames until the app quits. Returns the exit code.
    int Run(Engine::FrameLoop& loop, Engine::World& world);

    // Saves the first frame that the window shows as a PNG file.
    void SaveFirstPicture(std::string path);

private:
    struct Parts;
    std::unique_ptr<Parts> parts;
};

} // namespace Platform
