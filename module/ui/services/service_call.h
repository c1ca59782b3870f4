// What every client of an outside service needs: its settings, the suite's token, and a call that fails in words.
#pragma once
#include "platform/system/http_client.h"

// A service without its address or key is off: these raise and name the setting.
QString NeededServiceSetting(const QString& group, const QString& key);
QString NeededServiceSecret(const QString& group, const QString& key);  // deciphered
// of a service that takes passwords, checked, for a path that begins with "/"
QString NeededServiceAddress(const QString& group, const QString& key);

// For the forms of such settings.
// Raises unless it is empty, or of http or https; where passwords go, of https or on this machine.
void CheckServiceAddress(const QString& url, bool takesPasswords = false);
inline const QString kStoredSecret(8, u'•');  // stands for a stored one, which is never shown

// For the header "Trustedkey": Base64 of "product|seconds since 1970|HMAC-SHA256 of those two, in hex", made with the
// secret SERVICES / TRUSTED_KEY, which the suite's services share.
QString BuildTrustedKey(const QString& product = "KORVAN");
int GetSSOUserId();  // by which the suite's services know the session's user; -1 without one

// SendHttp within SERVICES / TIMEOUT seconds (30), twenty times that for a file. When the reply is slow to come, the
// user sees a window in which he can give up. EHttpError says in his language what went wrong.
THttpReply CallService(THttpRequest request);

struct EServiceStatus : EKorvanWarning {  // the reply came, with a status outside 200 to 299
    explicit EServiceStatus(THttpReply reply);
    THttpReply Reply;
};

struct EUnreadableReply : EKorvanWarning {  // it came, and is none that the service gives
    EUnreadableReply();
    explicit EUnreadableReply(const QString& reason) : EKorvanWarning(reason.toStdString()) {}
};

// After such a failure the service may have done what it was asked: the user must know that before he asks again.
// False: the request never arrived, or was refused.
bool OutcomeIsUnknown(const std::exception& failure);
