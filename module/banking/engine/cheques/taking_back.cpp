#include "module/banking/engine/cheques/taking_back.h"
#include "module/banking/rules/accounts/taking_back.h"
#include "module/banking/rules/cheques/papers.h"
#include "module/banking/rules/vouchers/voucher_deletion.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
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
        if (const QDateTime day = q.Fields(0).AsDateTime(); day != open)
            NeedOpenDay(Bordro.mdl, Islem, open = day);
        customers += q.Fields(1).AsString();
    }
    customers.removeDuplicates();
    return customers;
}

void NeedUncollected(const TKilitliBordro& Bordro)
{
    QStringList numbers;
    for (const TCekSenetSatiri& row : Bordro.Satirlar)
        numbers += row.SC_NO;
    TXQuery q;
    if (q.RecSQL(Sql("Select SOZKODU From TAHSILAT Where TAHTIP = %1 And SOZKODU In %2 Limit 1",
            SenetMi(Bordro.mdl) ? 3 : 2, numbers)))
        RaiseWarning(q.Fields(0).AsString() + ": " + Msg(35420, "It pays an invoice, so its slip stays"));
}

void BordroKayitlariniGeriAl(TKilitliBordro& Bordro, uint8_t MetinTuru, const QString& Metin)
{
    const QString key = BordroAnahtarBasi(Bordro.mdl, Bordro.BordroNo);
    RemoveCustomerMovements(BordroHareketKosulu(Bordro.mdl, Bordro.BordroNo));
    if (!MustTakeBack(key, false))
        return;
    const QString branch = QString::number(NeededSession().Branch());
    const auto ledger = createARProvider({.ExactSearchForEnRefKey = false});
    ledger->ProcessOldRecord(key);
    if (!ledger->GetOldRecFound() && NeededSession().Company().MhHesEnt == 'E') {
        Enteg_rec note = LedgerNote(Bordro.Ilk().SC_GIRTRH, Bordro.KendiMetni(MetinTuru, 0, Metin));
        note.EntegrefKey = BordroAnahtari(Bordro.mdl, Bordro.BordroNo, Bordro.VerenKod());
        ledger->AddToAccList(note);
        ledger->ProcessLogRecord(branch, note.Aciklama);
    } else
        ledger->ProcessNewRecord(branch);
}
