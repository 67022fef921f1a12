#pragma once

#include <memory>
#include <string>

namespace Engine {
class FrameLoop;
class World;
} // namespace Engine

namespace Platform {

// The device that the app runs on. From its construction on the engine's services are there.
class Device {
public:
    Device(int& argc, char** argv);
    ~Device();

    // Opens the window and runs one frame after the other until the app ends. Answers its exit code.
    int Run(Engine::FrameLoop& loop, Engine::World& world);

    // Writes the first picture that the window shows into a PNG file.
    void SaveFirstPicture(std::string path);

private:
    struct Parts;
    std::unique_ptr<Parts> parts;
};

} // namespace Platform
