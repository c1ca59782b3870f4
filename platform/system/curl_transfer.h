// One transfer of libcurl with what every protocol needs: time limits, checked certificates, a reason in words. For the
// HTTP client and the mail library; others use those.
#pragma once
#include <QString>
#include <chrono>
#include <curl/curl.h>
#include <memory>

class TCurlList {
public:
    void Add(const QByteArray& line) { list.reset(curl_slist_append(list.release(), line.constData())); }
    curl_slist* Get() const { return list.get(); }
private:
    std::unique_ptr<curl_slist, decltype(&curl_slist_free_all)> list{nullptr, curl_slist_free_all};
};

CURLSH* NewCurlShare();

class TCurlTransfer {
public:
    TCurlTransfer(const QString& url, const char* protocols, std::chrono::milliseconds limit);
    ~TCurlTransfer() { curl_easy_cleanup(handle); }
    TCurlTransfer(const TCurlTransfer&) = delete;
    CURL* Handle() const { return handle; }
    void Set(CURLoption option, auto value) { curl_easy_setopt(handle, option, value); }  // numbers are long
    void SetText(CURLoption option, const QString& text) { Set(option, text.toUtf8().constData()); }
    CURLcode Run() { return result = curl_easy_perform(handle); }
    QString Reason() const;  // of the failure; names the host, never a password
private:
    CURL* const handle;
    CURLcode result = CURLE_OK;
    char detail[CURL_ERROR_SIZE] = {};
};
