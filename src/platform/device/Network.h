#pragma once

#include "engine/services/Web.h"

#include <QNetworkAccessManager>

#include <memory>

namespace Platform {

class Network : public Engine::Web {
public:
    void Get(const std::string& url, OnAnswer onAnswer) override;

private:
    std::unique_ptr<QNetworkAccessManager> manager; // created by the first request
};

} // namespace Platform
