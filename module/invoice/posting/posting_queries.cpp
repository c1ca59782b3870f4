#include "module/core/format/numbers.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/customer_reads.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/numbers/number.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/line_query.h"
#include "module/invoice/params/param_record.h"
#include "module/invoice/posting/ledger/printed_voucher.h"

bool TGnlFat::HesaplaraOtoIsle(bool pTransaction)
{
    TFaturaDocNumber number(FHata);
    return HesaplaraIsle(&number, {.ownTransaction = pTransaction});
}

void TGnlFat::PrintMuhFis()
{
    if (FCanPrintMuhFis)
        PrintIntegrationVoucher({FMuhFisYilKod, FMuhFisAyKod, FMuhFisNo});
}

double TGnlFat::PuanToplami(bool Hediyemi) const
{
    long double sum = 0;
    for (const TGnlKalemPtr& line : FGnlKalemler.KlmList())
        if (const double points = Hediyemi ? line->PuanDeger : line->BirimPuan; points > 0)
            sum += (long double)points * line->STra_GCMIK;
    return double(sum);
}

TGnlFatNo TGnlFat::SonNumaraKontrol(const TGnlFatNo& Numara)
{
    return BasimSonNumara.isEmpty() ? Numara : BasimSonNumara;
}

bool TGnlFat::UzunKodaCikis() const
{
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
    return FQuery.RecSQL(TXQuery::SQLWithNoLock(sql)) ? FQuery.Fields(0).AsString() : QString(Ust.Cari.Kod);
}

// Queries take their columns in the thread that uses them.
void TGnlFat::PrepareXQueryObjectsForThread()
{
    for (TXQuery* query : {&FQuery2, &FQuery3, &FQuery4})
        query->RecSQL("Select * From TBLFATUIRS Where 1=2");
}

bool TGnlFat::SiparisCariyeIslenirMi() const { return IsSiparis() && Ust.Yedek == 'S'; }
bool TGnlFat::PosBelgesiMi() const { return Flagler.contains(fgPosFisi) || Flagler.contains(fgPosFat); }

// The mask takes the customer's characters at its "_".
QString TGnlFat::KdvCariHesapKodu() const
{
    if (!KdvAyriIslenir(*this))
        return {};
    QString code = Prm.KdvCkodMaske;
    for (qsizetype i = 0; i < std::min(code.size(), Ust.Cari.Kod.size()); i++)
        if (code[i] == '_')
            code[i] = Ust.Cari.Kod[i];
    return code;
}

int TGnlFat::CariVadeGunu() const
{
    if (CarideBolunsun && Prm.vade_gun == 'H' && Prm.vade_tar == 'H')
        return int(ortalamavade());
    const TGnlKalem* first = FGnlKalemler.IlkKalem();
    return Ust.Cari.yedek1 == 'E' && first && first->STra_DOVTIP ? 0 : Ust.OdemeGunu;
}
