// What a path says around one user's step: where the approval goes next, and who is mailed.
#pragma once
#include "module/ui/approval/kinds.h"
#include <QString>
class CachedRows;

struct TOperationalBehavior {
    static constexpr int kWholePath = -1;  // in the place of a user

    QString MasPathCode{};
    int MasUsercode = 0;
    QChar Status{};  // the letter of the decision that it applies to
    TWFDelegationType DelegationType = wfDelegateToNext;
    int DelegatedUser = -1;  // a step, with wfDelegateToDefine
    bool Email = false;
    TWFMailType EmailType = wfmailFirst;
    int EmailReceiver = -1;  // a step, with wfmailDefine
    bool EmailDesign = false;
    QString EmailDesignID{};

    // Without a row: on to the next step, and no mail.
    static TOperationalBehavior Read(const QString& path, int user, QChar status);
    static QString Statement(const QString& path, int user, QChar status);  // finds that row
    static TOperationalBehavior FromRow(const CachedRows& rows, int row = 0);
    void WriteObjectToDB() const;  // in the place of the former row
    void DoDeleteObjectFromDB() const;
};

TWFDelegationType GetWFDelegationType(int position);  // one that does not exist: the next step
TWFMailType GetWFMailType(int position);
