/*
 * Changes the giver, the entry date or the project on all rows of a received slip at once. Each
 * public function supplies its log texts and a step, and ChangeSlip runs that step in a joined
 * transaction once the slip is locked and each row is known to be in the portfolio. The steps
 * write the rows with SetInSlip, where needed the matching log entries with SetInReceipts, and
 * then leave the slip to be completed. Only a change of giver takes the earlier postings back, and
 * has the slip completed again before the commit.
 */
#include "module/banking/engine/cheques/slip_changes.h"
#include "module/banking/engine/cheques/saving.h"
#include "module/banking/engine/cheques/taking_back.h"
#include "module/banking/rules/cheques/papers.h"
#include "module/banking/rules/cheques/slip_master.h"
#include "module/core/diagnostics/operation_log.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/invoice/document/text_helpers.h"
#include "module/invoice/posting/accounts/customer_lists.h"
#include "platform/base/errors.h"
#include "platform/database/joined_transaction.h"

namespace {
struct TDegisiklikMetni {  // how the operation log tells of a change
    const char *begins, *ends, *fails;
    // Follows each of the three texts with nothing between: "Proje Kodu:" and "P1" give "Proje
    // Kodu:P1".
    QString what;
};
}

// What it says of a failure must outlive the transaction, so only its owner writes that.
static void ChangeSlip(int mdl, const QString& number, const TDegisiklikMetni& texts,
    const std::function<void(TKilitliBordro& slip)>& change)
{
    const ProgramScope program(mdl, 3);
    const auto log = [&](const char* text) { WriteInternalLog(CekSenetTabloAdi(mdl), text + texts.what); };
    // Asked before the JoinedTransaction begins; after that a transaction would be open in either
    // case.
    const bool own = !Database().inTransaction();
    try {
        db::JoinedTransaction transaction(Database());
        TKilitliBordro slip(mdl, number);
        // One row that has left stops the change for the whole slip, before anything is written.
        for (const TCekSenetSatiri& row : slip.Satirlar)
            if (row.SC_YERI != 'P' || row.SC_SONDUR == 'O')
                RaiseWarning(row.SC_NO + ": " + Msg(35242, "It has left the portfolio"));
        log(texts.begins);
        change(slip);
        log(texts.ends);
        transaction.commit();
    } catch (...) {
        // The transaction object is gone by now, so the text is written outside it. Inside a
        // caller's transaction it could be rolled back with the rest, and the exception alone
        // tells of the failure.
        if (own)
            log(texts.fails);
        throw;
    }
}

// The values go into the statement as SQL, so callers build them with Sql(), which turns them into
// literals.
static void SetInSlip(const TKilitliBordro& slip, const QString& values)
{
    TXQuery().Execute(Sql("Update TBL%1 Set %2 Where %3", SqlPiece{CekSenetTabloAdi(slip.mdl)}, SqlPiece{values},
        SqlPiece{slip.Kosul()}));
}

// Keeps the log's entries with ISLEM 1 in step with the rows: KOD follows the giver and TARIH the
// entry date.
static void SetInReceipts(const TKilitliBordro& slip, const QString& values)
{
    TXQuery().Execute(Sql("Update TBLCEKSENLOG Set %1 Where ISLEM = 1 And TURU = %2 And SUBE_KODU = %3"
                          " And SC_ALB_NO = %4",
        SqlPiece{values}, CekSenLogTuru(slip.mdl), NeededSession().Branch(), slip.BordroNo));
}

static void LeaveToBeCompleted(const TKilitliBordro& slip)
{
    if (BordroMasYazilsinMi(slip.mdl, slip.Ilk().YEDEK5))
        BordroMasTamamlandiYaz(slip.mdl, slip.BordroNo, false);
}

// ---- Another giver

void BordroVereniDegistir(
    int mdl, const QString& BordroNo, const QString& YeniVeren, const std::function<void()>& Tamamla)
{
    constexpr uint8_t txtGiverChanged = 88;
    TXQuery old;
    // Read before the lock and meant for the log text only; the change itself goes by
    // slip.VerenKod(). For a slip without rows, Max still returns one row, with a null.
    old.RecSQL(Sql("Select Max(SC_VERENK) From %1 Where SC_ALB_NO = %2", SqlPiece{CekSenetTabloAdi(mdl)}, BordroNo));
    const TDegisiklikMetni texts{"Veren Kodu Değişikliği Başladı.Al.B.N:", "Veren Kodu Değişikliği Bitti.Al.B.N:",
        "Veren Kodu Değişikliği Başarısız.Al.B.N:",
        BordroNo + " Eski Kod: " + old.Fields(0).AsString() + " Yeni Kod: " + YeniVeren};
    ChangeSlip(mdl, BordroNo, texts, [&](TKilitliBordro& slip) {
        TXQuery customer;
        if (!customer.RecSQL(Sql("Select CARI_ISIM From CASABIT Where CARI_KOD = %1", YeniVeren)))
            RaiseWarning(YeniVeren + ' ' + Msg(100, 460, "has no customer card"));
        NeedUncollected(slip);
        for (const TCekSenetSatiri& row : slip.Satirlar)
            NeedUnprotested(row.SC_NO, row.SC_SONDUR);
        // In one order with those who were credited before: another slip may be going the other way.
        const QStringList credited = BordroAlacaklilari(slip, poChange);
        // Those credited need not be the giver, as parts of a slip can go to other customers. With
        // A and B credited, giver A and new giver C, the list A, B, A, C becomes A, B, C, and all
        // are held in one call.
        QStringList customers = credited + QStringList{slip.VerenKod(), YeniVeren};
        customers.removeDuplicates();
        HoldOpenCustomers(customers);
        // Has to run while the rows still name the old giver, whose postings these are. A slip
        // with neither ledger postings nor credits has nothing to take back.
        if (slip.IslendiMi() || !credited.isEmpty())
            BordroKayitlariniGeriAl(
                slip, txtGiverChanged, BelgeNoDuzenle(BordroNo) + " nolu bordro kod değişikliği için silindi.");
        SetInReceipts(slip, Sql("KOD = %1", YeniVeren));
        // Who drew a cheque himself owes it; for an endorsed one somebody else does.
        SetInSlip(slip,
            Sql("SC_VERENK = %1, SC_ABORCLU = Case When Coalesce(AS_C, 'A') = 'A' Then %2 Else SC_ABORCLU End,"
                " GIRIS_BORDRO = Null",
                YeniVeren, customer.Fields(0).AsString()));
        LeaveToBeCompleted(slip);
        // Runs after the slip is marked as unfinished and before the commit: if it throws, the new
        // giver and the taking back are undone as well.
        Tamamla();
    });
}

// ---- Another entry date

void BordroTarihiDegistir(int mdl, const QString& BordroNo, const QDateTime& Tarih)
{
    const TDegisiklikMetni texts{
        "Giriş tarihi değişikliği işlemi başladı.Giriş Tarihi:", "Giriş tarihi değişikliği işlemi bitti.Giriş Tarihi:",
        "Giriş tarihi değişikliği işlemi tamamlanamadı.Giriş Tarihi:", DateText(Tarih)};
    ChangeSlip(mdl, BordroNo, texts, [&](TKilitliBordro& slip) {
        // Both days must be open, since the slip leaves one and enters the other.
        NeedOpenDay(mdl, poChange, slip.Ilk().SC_GIRTRH);
        NeedOpenDay(mdl, poChange, Tarih);
        // YEDEK10 was reckoned from the old entry date and is cleared with it, as CekSenetDegistir
        // does for a single row.
        SetInSlip(slip, Sql("SC_GIRTRH = %1, YEDEK10 = Null", Tarih));
        SetInReceipts(slip, Sql("TARIH = %1", Tarih));
        LeaveToBeCompleted(slip);
    });
}

// ---- Another project

void BordroProjesiDegistir(int mdl, const QString& BordroNo, const QString& ProjeKodu)
{
    const TDegisiklikMetni texts{"Toplu proje kodu değişikliği işlemi başladı.Proje Kodu:",
        "Toplu proje kodu değişikliği işlemi bitti.Proje Kodu:",
        "Toplu proje kodu değişikliği işlemi tamamlanamadı.Proje Kodu:", ProjeKodu};
    ChangeSlip(mdl, BordroNo, texts, [&](TKilitliBordro& slip) {
        // No receipts are changed here: the log's KOD and TARIH hold the giver and the day, not
        // the project.
        SetInSlip(slip, Sql("PROJE_KODU = %1", ProjeKodu));
        LeaveToBeCompleted(slip);
    });
}
