#pragma once

#include "PlainPictureCodec.h"
#include "engine/services/Storage.h"

// Lets a test load the app's packaged pictures. Each of them is read as a white square of 64 by 64 pixels.
struct PackagedPictures : PlainPictureCodec {
    PackagedPictures() { Use(std::make_shared<Engine::FolderPackage>(ASSETS)); }
    ~PackagedPictures() override { Use(nullptr); }
    std::optional<Engine::Vector2> SizeOf(std::string_view) override { return Engine::Vector2{64, 64}; }

private:
    static void Use(std::shared_ptr<const Engine::IPackage> package) {
        auto storage = Engine::Storage::Current();
        storage.package = std::move(package);
        Engine::Storage::SetCurrent(std::move(storage));
    }
};
