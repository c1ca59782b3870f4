/*
 * Puts a slip on paper, through the design library or the report window, and sends its e-mail and
 * SMS. OnayBordrosuGoster finds a slip by its approval number, checks the date lock, and lets
 * BordroDizayniVarMi decide between the two ways to paper. The other functions are given module
 * and slip number by their caller, and none of them keeps state between calls.
 */
#include "module/banking/dialogs/cheques/slip_output.h"
#include "module/banking/dialogs/cheques/slip_report.h"
#include "module/banking/engine/cheques/slip_mail.h"
#include "module/banking/rules/cheques/papers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/rights/program_rights.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/ui/designs/design_library.h"
#include "module/ui/mail/send.h"
#include "module/ui/services/after_commit.h"
#include "platform/base/errors.h"
#include "platform/ui/questions.h"

bool BordroDizayniVarMi()
{
    // A design stored under branch -1 counts as well as one of the session's own branch.
    return TXQuery().RecSQL(Sql("Select 1 From TBLDIZAYNSABIT Where DIZAYNTIPI = %1 And SUBE_KODU In (%2, -1)"
                                " And GRSDZN = 'E' And BASIM = 'E'",
        kSlipDesigns, NeededSession().Branch()));
}

void BordroBasimDLL(int mdl, const QString& BordroNo)
{
    constexpr int received = 1;
    const QString table = CekSenetTabloAdi(mdl);
    // A module without a table, or an empty slip number, ends the call without a message.
    if (table.isEmpty() || BordroNo.isEmpty())
        return;
    if (!HasSuiteLibrary(kChequeDesignLibrary))
        return void(ShowMessageDialog(Msg(100, 311, "The library of designs could not"), mkNotice));
    const auto print = GetModuleDLLProc<TBordroBasim>(kChequeDesignLibrary, "BordroBasim");
    if (!print)
        return;
    try {
        // The table name tells the library which kind of paper the slip holds, so it has to come
        // from the same module as BordroNo.
        print(NeededSession(), kSlipDesigns, table, BordroNo, received);
    } catch (...) {
        HandleGenelDLLException(kChequeDesignLibrary);
    }
}

void BordroDokumuAc(int mdl, const QString& BordroNo, bool Aciklamali)
{
    constexpr int entryOfSlips = 3;
    TKorForm::DilCreate<Tbordro_form>({.module = mdl, .program = entryOfSlips}, nullptr, BordroNo, Aciklamali)->Show();
}

// The one does not wait for the other to work.
void BordroBildirimleri(int mdl, const QString& BordroNo)
{
    // The lambdas hold mdl and BordroNo by reference, so they have to run before this function
    // returns.
    if (IsMailOn())
        AfterSaved([&] { TCekSenetBasimObj(mdl, BordroNo).Print(); });
    if (NeededSession().State().SmsAcik)
        AfterSaved([&] { BordroSMSGonder(mdl, BordroNo); });
}

bool OnayBordrosuGoster(int OnayNo)
{
    // Cheques are searched before notes, and the first table with a match ends the search. Only
    // when both have none does the caller get false.
    for (const int mdl : {mdMusteriCek, mdMusteriSenet}) {
        TXQuery slip;
        if (!slip.RecSQL(
                Sql("Select SC_ALB_NO From %1 Where ONAYNUM = %2 Limit 1", SqlPiece{CekSenetTabloAdi(mdl)}, OnayNo)))
            continue;
        // The right to view is checked once a slip is found but before any of it is shown.
        if (const Verdict right = CheckDateLockForDate({mdl, 3}, poView); !right)
            RaiseWarning(right.reason);
        const QString number = slip.Fields(0).AsString();
        if (BordroDizayniVarMi())
            BordroBasimDLL(mdl, number);
        else
            BordroDokumuAc(mdl, number, false);
        return true;
    }
    return false;
}
