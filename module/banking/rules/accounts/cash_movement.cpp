/*
 * Deletes one row of TBLKASA together with its counterpart, its approval and its ledger lines, in
 * one transaction. KasaHareketSil locks and reads the row, and the helpers work from that cached
 * copy, which still serves after the row itself is gone. DeleteWithOtherSide chooses the
 * counterpart by TIP and answers the key that the ledger step needs, so it must come first. An
 * exception ends up as the text of the result, led by the step that was reached.
 */
#include "module/banking/rules/accounts/cash_movement.h"
#include "module/banking/rules/accounts/bank_movement.h"
#include "module/banking/rules/accounts/taking_back.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/modules/module_table.h"
#include "module/core/session/session.h"
#include "module/core/sql/bound_values.h"
#include "module/core/text/text.h"
#include "module/data/dataset/xquery.h"
#include "module/ui/approval/workflow_tra.h"
#include "platform/base/errors.h"
#include "platform/database/joined_transaction.h"

// Old rows against a bank have no key of their own: the bank's row was given this one.
static QString KasaEntegrefKeyOlustur(const CachedRows& row)
{
    // A negative KULL_ID stands for no user on the row; the session's user takes its place.
    const int user = row.Integer("KULL_ID") < 0 ? NeededSession().User() : row.Integer("KULL_ID");
    const QString moment = row.Text("TIP") + row.Text("IO") + DateToYMDText(row.Date("TARIH")) + row.Text("ZAMAN");
    // The bank's row is found by equality with this text, so the order of the parts, the padding
    // and the cut to 50 must stay as they are.
    return ((ModulNoText(-1) + moment).trimmed() + PadLeftChar(QString::number(user), 2)).left(50);
}

static void DeleteOtherRegistersRow(int sira)
{
    // The partner agrees in branch, date, kind, user, receipt number and time, and differs in IO.
    // Coalesce lets two nulls count as equal. The search starts from the row with this SIRA, so
    // that row must still exist.
    TXQuery().Execute(Sql("Delete From TBLKASA Where SIRA In (Select o.SIRA From TBLKASA k Join TBLKASA o"
                          " On o.SUBE_KODU = k.SUBE_KODU And o.TARIH = k.TARIH And o.TIP = k.TIP And o.IO <> k.IO"
                          " And o.KULL_ID = k.KULL_ID And Coalesce(o.FISNO, ' ') = Coalesce(k.FISNO, ' ')"
                          " And Coalesce(o.ZAMAN, ' ') = Coalesce(k.ZAMAN, ' ') Where k.SIRA = %1)",
        sira));
}

static Enteg_rec NoteOfDeletedCash(const CachedRows& row)
{
    QString text;
    // For a movement against a bank the text stays empty; the others carry code and amount, and a
    // customer's also the name if the card is found.
    if (row.Text("TIP") != "B")
        text = "KS:C " + row.Text("KOD") + "TUT:" + FormatAmount(row.Float("TUTAR"), {.thousands = false});
    if (TXQuery card; row.Text("TIP") == "C"
        && card.RecSQL(Sql("Select CARI_ISIM From CASABIT Where CARI_KOD = %1", row.Text("KOD"))))
        text += card.Fields(0).AsString();
    Enteg_rec note = LedgerNote(row.Date("TARIH"), text);
    note.modulchoice = "KORCONNECT";
    return note;
}

// Answers the key under which the row was posted.
static QString DeleteWithOtherSide(const CachedRows& row)
{
    const QString kind = row.Text("TIP");
    QString key = row.Text("ENTEGREFKEY");
    if (kind == "C")
        DeleteCustomerMovements(key, true);
    else if (kind == "B") {
        TBankaHareketRecord bank;
        // The key that is made up for an old row is assigned to both, so the ledger is searched
        // under it as well. KORHESKODU stays empty, and so BankaHareketSil does not check the
        // account.
        bank.ENTEGREFKEY = key = key.isEmpty() ? KasaEntegrefKeyOlustur(row) : key;
        BankaHareketSil(bank);
    } else if (kind == "T")
        DeleteOtherRegistersRow(row.Integer("SIRA"));
    else if (kind != "M" && kind != "F")
        RaiseWarning(Msg(34003, "Its kind is unknown:") + ' ' + kind);
    // Comes last because DeleteOtherRegistersRow finds its partner through this row. An unknown
    // kind has raised before this point.
    TXQuery().Execute(Sql("Delete From TBLKASA Where SIRA = %1", row.Integer("SIRA")));
    return key;
}

TDeletedSafeResult KasaHareketSil(int Sira)
{
    QString failed = Msg(34004, "The cash movement was not deleted.");
    try {
        db::JoinedTransaction transaction(Database());
        // The lock makes a second deletion of the same row wait; after the first commits it finds
        // nothing.
        const CachedRows row(Database().run("select * from tblkasa where sira=$1 for update", {WholeCell(Sira)}));
        if (!row.Found())
            return {false, Msg(6, 1265, "There is no cash movement") + ' ' + QString::number(Sira)};
        const QString key = DeleteWithOtherSide(row);
        if (const int approval = row.Integer("ONAYNUM"); approval > 0)
            TWorkFlowTra::DeleteCondition(approval);
        // From here a failure, even one of the commit, is reported as one of the ledger step.
        failed = Msg(34005, "The ledger lines of the cash movement were not taken back.");
        WithdrawLedgerPosting(key, NoteOfDeletedCash(row));
        transaction.commit();
        return {true};
    } catch (const std::exception& error) {
        // The transaction object is destroyed before this handler runs, and it was not committed.
        return {false, failed + ' ' + QString::fromUtf8(error.what())};
    }
}
