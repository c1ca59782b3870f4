// From a user's name and password to a session.
#pragma once
#include <QString>
#include <memory>
class TBasisClass;

struct TLoginRequest {
    QString user, password;
    int branch = 0;
    QString company;                                    // empty: the one of the machine settings
};
std::unique_ptr<TBasisClass> LogIn(const TLoginRequest& request);      // EKorvanWarning says why not
