/*
 * Answers what posting needs to know about a document: customer code, VAT account, points, days
 * until payment and the exceptions that settings allow. The answers are worked out from the header
 * in Ust, the lines and the parameters in Prm, and some take a query. Two methods act instead:
 * HesaplaraOtoIsle starts the posting and PrintMuhFis prints the voucher, whose number must have
 * been set before.
 */
#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/core/settings/declared_params.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/customer_reads.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/numbers/number.h"
#include "module/invoice/document/storage/header_rows.h"
#include "module/invoice/document/totals/due_dates.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/line_query.h"
#include "module/invoice/params/param_record.h"
#include "module/invoice/posting/accounts/document_accounts.h"
#include "module/invoice/posting/journal/document_ledger.h"
#include "module/invoice/posting/ledger/printed_voucher.h"

bool TGnlFat::HesaplaraOtoIsle(bool pTransaction)
{
    TFaturaDocNumber number(FHata);
    return HesaplaraIsle(&number, {.ownTransaction = pTransaction});
}

void TDocumentLedger::PrintMuhFis()
{
    // Does nothing, and says nothing, as long as no voucher was released for printing.
    if (FCanPrintMuhFis)
        PrintIntegrationVoucher({FMuhFisYilKod, FMuhFisAyKod, FMuhFisNo});
}

double TDocumentAccounts::PuanToplami(bool Hediyemi) const
{
    long double sum = 0;
    // Lines with negative points do not lower the sum: 2 points on a quantity of 3 and -1 on 4
    // give 6.
    for (const TGnlKalemPtr& line : FGnlKalemler.KlmList())
        if (const double points = Hediyemi ? line->PuanDeger : line->BirimPuan; points > 0)
            sum += (long double)points * line->STra_GCMIK;
    return double(sum);
}

TGnlFatNo THeaderRows::SonNumaraKontrol(const TGnlFatNo& Numara)
{
    // A number kept from printing goes before the one passed in.
    return document.Save.BasimSonNumara.isEmpty() ? Numara : document.Save.BasimSonNumara;
}

bool TGnlFat::UzunKodaCikis() const
{
    // Long means 15 characters or more, on warehouse slips with 'S' as their exit place only.
    return (Ust.FtIrSip == afAmbarG || Ust.FtIrSip == afAmbarC) && Ust.CikisYeri == 'S' && Ust.Cari.Kod.size() > 14;
}

// Slips to a long code keep it on their lines.
QString TGnlFat::IlkKalemCariKoduGetir() const
{
    if (!UzunKodaCikis())
        return Ust.Cari.Kod;
    QString sql;
    BuildKalemSelect(
        {.AltFat = Ust.FtIrSip,
            .No = Ust.FatIrs_No,
            .CariKod = Ust.Cari.Kod,
            .Yedek = Ust.Yedek,
            .Secim = "STHAR_ACIKLAMA",
            .Sube = QString::number(FSube_Kodu),
            .FizikiTablo = true,
            .SubeFiltresiz = Ust.SipIrsFatFlag == 'P'},
        sql);
    // The first line found gives the code. Without one, the code of the header is the answer.
    return FQuery.RecSQL(TXQuery::SQLWithNoLock(sql)) ? FQuery.Fields(0).AsString() : QString(Ust.Cari.Kod);
}

// Queries take their columns in the thread that uses them.
void TGnlFat::PrepareXQueryObjectsForThread()
{
    // The condition is never true, so no rows are read, but the query still learns its columns.
    // FQuery is not among those prepared.
    for (TXQuery* query : {&FQuery2, &FQuery3, &FQuery4})
        query->RecSQL("Select * From TBLFATUIRS Where 1=2");
}

bool TDocumentAccounts::SiparisCariyeIslenirMi() const { return document.IsSiparis() && Ust.Yedek == 'S'; }
bool TGnlFat::PosBelgesiMi() const { return Flagler.contains(fgPosFisi) || Flagler.contains(fgPosFat); }

// The mask takes the customer's characters at its "_".
QString TDocumentAccounts::KdvCariHesapKodu() const
{
    if (!KdvAyriIslenir(document))
        return {};
    QString code = Prm.KdvCkodMaske;
    // Characters are taken from the same position, not one after the other: mask "120__01" and
    // customer "1234567" give "1204501". Where the customer's code is shorter, the "_" beyond its
    // end stay.
    for (qsizetype i = 0; i < std::min(code.size(), Ust.Cari.Kod.size()); i++)
        if (code[i] == '_')
            code[i] = Ust.Cari.Kod[i];
    return code;
}

int TDueDates::CariVadeGunu() const
{
    // The average is cut, not rounded: 45.8 days count as 45.
    if (CarideBolunsun && Prm.vade_gun == 'H' && Prm.vade_tar == 'H')
        return int(ortalamavade());
    const TGnlKalem* first = FGnlKalemler.IlkKalem();
    // The condition covers all three parts before "?": 0 days apply only if the customer has 'E'
    // and the first line is in foreign currency. A document without lines takes the days of the
    // header.
    return Ust.Cari.yedek1 == 'E' && first && first->STra_DOVTIP ? 0 : Ust.OdemeGunu;
}

QString TDocumentLedger::GetMuhDetayMuhasebeKodu(int MuhDetKod, const QString& MuhHesapAdi)
{
    // The caller names the column to be read, and the branch is that of the session, not the
    // document's own.
    const TBasisClass& session = NeededSession();
    const CachedRows detail(
        session.Connection().run("select * from tblstmuhdetay where sube_kodu=$1 and muh_detaykod=$2",
            {std::to_string(session.Branch()), std::to_string(MuhDetKod)}));
    return detail.Text(MuhHesapAdi);
}

static const TSpecialParam returnAccountStays{"FATURA", "IADE_ISE_OZEL_KOD1_OLDUGUNDA_HESAP_DEGISMESIN", 43720,
    "Special code 1 leaves the ledger account of returns. The value", TSpecialParam::Text};

bool TDocumentLedger::IadeOzelKod1HesapDegismesin() const
{
    // "0" stands for all companies, otherwise names of databases are listed, as in "A;B". An empty
    // value gives an empty list and so false.
    const QStringList companies = returnAccountStays.Value().split(';', Qt::SkipEmptyParts);
    return companies.contains("0") || companies.contains(NeededSession().State().DatabaseName);
}

static const TSpecialParam vatByDetail{"FATURA", "SATISKDVDETAY", 43719,
    "Sales with this special code 2 post their VAT by the accounts", TSpecialParam::Text};

bool TDocumentLedger::SatisKDVDetayli() const
{
    // The value of the setting is itself the special code that Kod2 must equal.
    return !document.IsDepoBelgesi() && vatByDetail.IsOn() && vatByDetail.Value() == QString(Ust.Kod2);
}
