/*
 * Takes back what a received slip credited for one protested cheque or note, and records its late
 * payment. Both public calls run in a joined transaction: they find the slip by the paper's
 * number, lock it as a TKilitliBordro, and leave it to DebitIn whether a debit is still missing.
 * PostDebit then builds the debit from the slip's own postings, cut down to the one paper and
 * reversed, so that it mirrors the credit. For a payment the slip is locked before the money is
 * matched, and the protest ends only when the matching reports the paper as paid up.
 */
#include "module/banking/engine/cheques/protested_posting.h"
#include "module/banking/engine/cheques/customer_credits.h"
#include "module/banking/engine/cheques/ledger_lines.h"
#include "module/banking/rules/cheques/papers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/invoice/posting/accounts/customer_lists.h"
#include "module/invoice/posting/ledger/ledger_provider.h"
#include "platform/database/joined_transaction.h"

// Of the customer's movement for a protested one.
static QChar ProtestKind(int mdl) { return SenetMi(mdl) ? 'I' : 'J'; }

// Three things must hold: the paper is in place 'P', the slip has movements on customer accounts,
// and the giver has none of the protest kind under this number. The last one prevents a second
// debit, so the kind asked for here and the one that PostDebit writes must stay the same.
static bool DebitIsMissing(const TKilitliBordro& slip, const TCekSenetSatiri& paper)
{
    return paper.SC_YERI == 'P'
        && TXQuery().RecSQL(
            Sql("Select 1 Where Exists (Select 1 From TBLCAHAR Where %1) And Not Exists (Select 1 From TBLCAHAR"
                " Where SUBE_KODU = %2 And CARI_KOD = %3 And BELGE_NO = %4 And HAREKET_TURU = %5)",
                BordroHareketKosulu(slip.mdl, slip.BordroNo), NeededSession().Branch(), paper.SC_VERENK, paper.SC_NO,
                ProtestKind(slip.mdl)));
}

static void PostDebit(TKilitliBordro& slip, const TCekSenetSatiri& paper, const QDateTime& day)
{
    TBordroParametreleri params = BordroVarsayilanlari(slip.mdl, slip.BordroNo);
    params.carid = params.muhd = 'E';
    params.kayitTar = 'H';
    params.AdatTarihi = params.EntegreTarihi = day;
    TBordroIsi work(slip, params);
    // An item names its row by index, so the number is looked up through the slip. With rows 101,
    // 102 and 103, a debit for 102 keeps the items whose Satir is 1. This has to come before the
    // movements and ledger lines are made, as both are made from work.
    std::erase_if(
        work.Kalemler, [&](const TBordroKalemi& item) { return slip.Satirlar[item.Satir].SC_NO != paper.SC_NO; });
    const QString key = CekSenetAnahtari(slip.mdl, paper.SC_NO, paper.SC_VERENK);
    const QString words = (SenetMi(slip.mdl) ? Msg(5, 495, "Protested note") : Msg(5, 496, "Bounced cheque")) + ' '
        + (paper.CEKSERI.isEmpty() ? paper.SC_NO : paper.CEKSERI);

    std::vector<TCariHareketRecord> debit = BordroCariHareketleri(work);
    for (TCariHareketRecord& movement : debit) {
        // A credit with BORC 0 and ALACAK 500 becomes a debit with BORC 500 and ALACAK 0.
        std::swap(movement.BORC, movement.ALACAK);
        movement.HAREKET_TURU = ProtestKind(slip.mdl);
        movement.VADE_TARIHI = day;
        movement.ODEME_GUNU = 0;
        movement.ACIKLAMA = words;
        movement.ENT_REF_KEY = key;
    }
    // Without an earlier posting of the slip to the ledger there is nothing to take back there,
    // and only the customer's account is debited.
    std::vector<Enteg_rec> lines =
        BordroMuhasebelesirMi(slip.mdl) && slip.IslendiMi() ? BordroMuhasebeSatirlari(work) : std::vector<Enteg_rec>();
    HoldOpenCustomers({paper.SC_VERENK});
    CariHareketleriEkle(std::move(debit));
    if (lines.empty())
        return;
    const auto ledger = createARProvider();
    for (Enteg_rec& line : lines) {
        // The ledger is reversed by sign, not by swapping sides as above: a line of 500 goes in as
        // -500.
        line.Tutar = -line.Tutar;
        line.Aciklama = words;
        line.EntegrefKey = key;
        line.KayitTipi = ktYeni;
        ledger->AddToAccList(line);
    }
    ledger->ProcessNewRecord(QString::number(NeededSession().Branch()));
}

// Empty: it was carried over, and no slip has credited anybody.
static QString SlipOf(int mdl, const QString& number)
{
    TXQuery q;
    return q.RecSQL(Sql("Select SC_ALB_NO From %1 Where SC_NO = %2", SqlPiece{CekSenetTabloAdi(mdl)}, number))
        ? q.Fields(0).AsString()
        : QString();
}

static void DebitIn(TKilitliBordro& slip, const QString& number, const QDateTime& day)
{
    // SlipOf read the slip's number before the lock, so the paper may have been taken off the slip
    // since; then nothing is posted.
    const auto paper = std::ranges::find(slip.Satirlar, number, &TCekSenetSatiri::SC_NO);
    if (paper != slip.Satirlar.end() && DebitIsMissing(slip, *paper))
        PostDebit(slip, *paper, day);
}

void KarsiliksizBorclandir(int mdl, const QString& ScNo, const QDateTime& Gun)
{
    const ProgramScope program(mdl, 3);
    db::JoinedTransaction transaction(Database());
    if (const QString number = SlipOf(mdl, ScNo); !number.isEmpty()) {
        TKilitliBordro slip(mdl, number);
        DebitIn(slip, ScNo, Gun);
    }
    transaction.commit();
}

static void EndProtest(int mdl, const QString& number, const QDateTime& day)
{
    constexpr int paid = 9;  // ISLEM of the log
    const SqlPiece table{CekSenetTabloAdi(mdl)};
    Database().runMany(std::vector{Sql("Update TBL%1 Set SC_SONDUR = 'O' Where SUBE_KODU = %2 And SC_NO = %3", table,
                                       NeededSession().Branch(), number)
                                       .toStdString(),
        Sql("Insert Into TBLCEKSENLOG (SUBE_KODU, TURU, SC_NO, SC_ALB_NO, ISLEM, TARIH, KOD)"
            " Select SUBE_KODU, %1, SC_NO, SC_ALB_NO, %2, %3, SC_VERENK From %4 Where SC_NO = %5",
            CekSenLogTuru(mdl), paid, day, table, number)
            .toStdString()});
}

void KarsiliksizOdemeKaydet(const TKarsiliksizTahsilat& Tahsilat, int mdl, const QString& ScNo, double Tutar)
{
    const ProgramScope program(mdl, 3);
    db::JoinedTransaction transaction(Database());
    const QString number = SlipOf(mdl, ScNo);
    std::optional<TKilitliBordro> slip;  // before the money
    if (!number.isEmpty())
        slip.emplace(mdl, number);
    // A paper without a slip is matched too and can end its protest; only the debit falls away.
    const bool paidUp = KarsiliksizOdemeEsle(Tahsilat, mdl, ScNo, Tutar);
    if (slip)
        DebitIn(*slip, ScNo, Tahsilat.Tarih);
    if (paidUp)
        EndProtest(mdl, ScNo, Tahsilat.Tarih);
    transaction.commit();
}
