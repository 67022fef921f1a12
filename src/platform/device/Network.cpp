/*
 * Fetches web content over https without blocking the caller. `Get` returns at once, and Qt's
 * event loop later passes the content or an error text to the callback through `Tell`, inside the
 * engine's guard.
 */
#include "Network.h"

#include "engine/core/Guard.h"

#include <QNetworkReply>
#include <QTimer>

namespace Platform {

namespace {

constexpr int patienceMs = 30000;

void Tell(const Engine::Web::OnAnswer& onAnswer, Engine::Web::Answer answer) {
    Engine::Guard("an answer from the network", [&] { onAnswer(std::move(answer)); });
}

} // namespace

void Network::Get(const std::string& url, OnAnswer onAnswer) {
    if (!manager)
        manager = std::make_unique<QNetworkAccessManager>();
    QNetworkRequest request(QUrl(QString::fromStdString(url), QUrl::StrictMode));
    if (request.url().scheme() != "https") {
        // Even this refusal arrives through the event loop, so the callback does not run before
        // `Get` has returned.
        QTimer::singleShot(0, manager.get(), [onAnswer] { Tell(onAnswer, {.error = "Only https is allowed"}); });
        return;
    }
    request.setAttribute(QNetworkRequest::RedirectPolicyAttribute, QNetworkRequest::NoLessSafeRedirectPolicy);
    // Limits the time without any progress, not the whole download.
    request.setTransferTimeout(patienceMs);
    auto reply = manager->get(request);
    QObject::connect(reply, &QNetworkReply::finished, manager.get(), [reply, onAnswer] {
        // The reply is still sending its signal here, so it must not be deleted directly.
        reply->deleteLater();
        if (reply->error() != QNetworkReply::NoError)
            return Tell(onAnswer, {.error = reply->errorString().toStdString()});
        auto content = reply->readAll();
        Tell(onAnswer, {.content = {content.begin(), content.end()}});
    });
}

} // namespace Platform
