/*
 * Guards and undoes the postings of a slip of cheques or notes. The checks raise a warning and
 * write nothing; BordroKayitlariniGeriAl then removes the customers' movements and takes the
 * ledger lines back by the slip's key. The days of the old credits have to be checked before that,
 * because BordroAlacaklilari reads them from the very movements that go.
 */
#include "module/banking/engine/cheques/taking_back.h"
#include "module/banking/rules/accounts/taking_back.h"
#include "module/banking/rules/cheques/papers.h"
#include "module/banking/rules/vouchers/voucher_deletion.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/number_settings.h"
#include "module/invoice/posting/ledger/ledger_provider.h"
#include "module/invoice/posting/ledger/posted.h"
#include "platform/base/errors.h"

void NeedOpenDay(int mdl, TProgramOperation Islem, const QDateTime& Gun)
{
    if (const Verdict verdict = CheckDateLockForDate({mdl, 3}, Islem, Gun); !verdict)
        RaiseWarning(verdict.reason);
}

QStringList BordroAlacaklilari(const TKilitliBordro& Bordro, TProgramOperation Islem)
{
    QStringList customers;
    QDateTime open;
    TXQuery q;
    for (q.RecSQL(Sql("Select Distinct TARIH, CARI_KOD From TBLCAHAR Where %1 Order By TARIH",
             BordroHareketKosulu(Bordro.mdl, Bordro.BordroNo)));
         !q.Eof(); q.Next()) {
        // The rows come sorted by day, so comparing with the previous one checks each day once:
        // two customers on one day and a third on the next make two checks.
        if (const QDateTime day = q.Fields(0).AsDateTime(); day != open)
            NeedOpenDay(Bordro.mdl, Islem, open = day);
        customers += q.Fields(1).AsString();
    }
    // Distinct works on day and customer together, so a customer with credits on two days comes
    // twice.
    customers.removeDuplicates();
    return customers;
}

[[noreturn]] static void RaiseCollected(const QString& number)
{
    RaiseWarning(number + ": " + Msg(35420, "It pays an invoice, so its slip stays"));
}

void NeedUncollected(const TKilitliBordro& Bordro)
{
    if (!Bordro.TahsilEdilenler.empty())
        RaiseCollected(Bordro.TahsilEdilenler[0].ScNo);
}

void NeedCollectedCredits(const TKilitliBordro& Bordro, const std::vector<TCariHareketRecord>& Alacaklar)
{
    for (const auto& [number, customer] : Bordro.TahsilEdilenler) {
        long double credited = 0;
        // A credit under the slip's number counts in full for each collected paper: one of 1750
        // covers a cheque of 1000.
        for (const TCariHareketRecord& credit : Alacaklar)
            if (credit.CARI_KOD == customer && (credit.BELGE_NO == number || credit.BELGE_NO == Bordro.BordroNo))
                credited += credit.ALACAK;
        const int decimals = GetNDSVal()[ndstTutar];
        const TCekSenetSatiri& paper = *std::ranges::find(Bordro.Satirlar, number, &TCekSenetSatiri::SC_NO);
        // Both sides are rounded to the decimals of amounts, so a sum that is off in a far digit
        // refuses nothing.
        if (RoundToDecimals(credited, decimals) < RoundToDecimals(paper.Tutari(), decimals))
            RaiseCollected(number);
    }
}

void BordroKayitlariniGeriAl(TKilitliBordro& Bordro, uint8_t MetinTuru, const QString& Metin)
{
    const QString key = BordroAnahtarBasi(Bordro.mdl, Bordro.BordroNo);
    RemoveCustomerMovements(BordroHareketKosulu(Bordro.mdl, Bordro.BordroNo));
    if (!MustTakeBack(key, false))
        return;
    const QString branch = QString::number(NeededSession().Branch());
    // The search is not exact because this key lacks the giver's code, which the key of the note
    // below includes.
    const auto ledger = createARProvider({.ExactSearchForEnRefKey = false});
    ledger->ProcessOldRecord(key);
    // Without old lines, and only if the company posts to the ledger, the note is written.
    // Otherwise ProcessNewRecord runs with no line added, so nothing replaces the old ones.
    if (!ledger->GetOldRecFound() && NeededSession().Company().MhHesEnt == 'E') {
        Enteg_rec note = LedgerNote(Bordro.Ilk().SC_GIRTRH, Bordro.KendiMetni(MetinTuru, 0, Metin));
        note.EntegrefKey = BordroAnahtari(Bordro.mdl, Bordro.BordroNo, Bordro.VerenKod());
        ledger->AddToAccList(note);
        ledger->ProcessLogRecord(branch, note.Aciklama);
    } else
        ledger->ProcessNewRecord(branch);
}
