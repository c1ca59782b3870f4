/*
 * Checks an IBAN when the field is left and then passes its parts to the form through events.
 */
#include "module/banking/dialogs/accounts/iban_edit.h"
#include "module/banking/rules/accounts/iban.h"
#include "platform/base/errors.h"

TDBIBANEdit::TDBIBANEdit(TComponent* owner, const char* name) : TDBKEdit(owner, name) { MaxLength = LongestIBAN; }

QString TDBIBANEdit::IBANBnkCode() const { return IBANBankPart(Text()); }
QString TDBIBANEdit::IBANAccountNo() const { return IBANAccountPart(Text()); }

void TDBIBANEdit::InsertText(const QString& typed, TInsert how)
{
    TDBKEdit::InsertText(how == TInsert::Typed ? typed : RemoveIBANSpaces(typed), how);
}

void TDBIBANEdit::DoBeforeExit()
{
    if (Text().size() <= LongestIBAN && IBANIsAcceptable(Text()))
        return;
    // The focus is set first because Abort ends the exit here.
    SetFocus();
    Abort();
}

void TDBIBANEdit::DoAfterExit()
{
    // An empty field raises no events, so the form is not told to clear parts it received earlier.
    if (Text().trimmed().isEmpty())
        return;
    OnBankPart(this, IBANBnkCode());
    OnBranchPart(this, QString());
    OnAccountPart(this, IBANAccountNo());
}
