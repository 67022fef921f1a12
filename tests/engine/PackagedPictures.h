#pragma once

#include "PlainPictureCodec.h"
#include "engine/services/Storage.h"

// The app's own pictures. All have the same size and no pixels.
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
