// What the user may do in a program, and on which dates. Nothing is shown here: the answer carries the reason.
#pragma once
#include "module/core/session/session_state.h"

struct [[nodiscard]] Verdict {
    bool allowed = true;
    QString reason;  // for the user, when refused
    explicit operator bool() const { return allowed; }
};

enum TProgramOperation : uint8_t { poRecord, poChange, poDelete, poView, poOther };
enum TProgramRight : uint8_t { prView = 1, prRecord = 2, prChange = 4, prDelete = 8 };

// The right first, then the date: the limits of the user in this program, else of the group, else the session's working
// period. Without a date only the right counts. Administrators may do everything but what is given by name
// (program_choice.h); before anything but looking it is asked whether the user still is one.
Verdict CheckDateLockForDate(TProgramNo program, TProgramOperation operation, const QDateTime& date = {});
// The same by what is known of the user already: for each line that he types, until he saves them.
Verdict CheckKnownRight(TProgramNo program, TProgramOperation operation, const QDateTime& date);
// For what follows another deed by itself, whose right was asked: the date alone.
Verdict CheckOpenDay(TProgramNo program, const QDateTime& date);
int CheckDateLock(TProgramNo program);  // the rights as a sum of TProgramRight

struct TDateLimits {
    QDateTime first, last;
};  // an invalid end is open
TDateLimits GetDateLockRange(TProgramNo program);
std::optional<TDateLimits> GetTransferredDateLimits(TProgramNo program);  // lent by another user

bool HasExcelExportRight(TProgramNo program);
bool CanPrintByUserRight(TProgramNo program);
bool GetUserProgramYedek3Flag(TProgramNo program);  // vouchers of this program are posted at once
// ... by a right, not only because the company does so: posted records may change outside the user's days
bool HasOnlinePostingRight(TProgramNo program);
bool GetUserProgramYedek4Flag(TProgramNo program);  // ... and reversed instead of deleted
