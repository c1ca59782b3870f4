// The field for an IBAN: it keeps the focus while a Turkish one is wrong, and hands its parts to the form when it is
// left.
#pragma once
#include "module/ui/controls/edits.h"

using TOnIBANPart = TEvent<TComponent*, const QString&>;

class TDBIBANEdit : public TDBKEdit {
public:
    explicit TDBIBANEdit(TComponent* owner, const char* name = "");
    QString IBANBnkCode() const;
    QString IBANAccountNo() const;
    void InsertText(const QString& typed, TInsert how = TInsert::Typed) override;  // what is pasted loses its blanks
    TOnIBANPart OnBankPart, OnBranchPart, OnAccountPart;  // a Turkish IBAN has no branch: that part is empty
    static constexpr int LongestIBAN = 30;
protected:
    void DoBeforeExit() override;
    void DoAfterExit() override;
};
