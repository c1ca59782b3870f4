#include "platform/system/curl_transfer.h"
#include <QUrl>

static void StartCurl() { [[maybe_unused]] static const CURLcode started = curl_global_init(CURL_GLOBAL_DEFAULT); }

static CURL* NewHandle()
{
    StartCurl();
    return curl_easy_init();
}

CURLSH* NewCurlShare()
{
    StartCurl();
    return curl_share_init();
}

TCurlTransfer::TCurlTransfer(const QString& url, const char* protocols, std::chrono::milliseconds limit)
    : handle(NewHandle())
{
    SetText(CURLOPT_URL, url);
    Set(CURLOPT_PROTOCOLS_STR, protocols);
    Set(CURLOPT_ERRORBUFFER, detail);
    Set(CURLOPT_NOSIGNAL, 1L);
    Set(CURLOPT_TIMEOUT_MS, std::max(1L, long(limit.count())));
    Set(CURLOPT_CONNECTTIMEOUT_MS, std::clamp(long(limit.count()), 1L, 15'000L));
    Set(CURLOPT_SSL_VERIFYPEER, 1L);
    Set(CURLOPT_SSL_VERIFYHOST, 2L);
    if (const QString host = QUrl(url).host(); host == "127.0.0.1" || host == "localhost")
        Set(CURLOPT_PROXY, "");  // a proxy of the environment cannot reach this machine's own services
}

QString TCurlTransfer::Reason() const { return QString::fromUtf8(*detail ? detail : curl_easy_strerror(result)); }
