#include "module/invoice/document/conversion/gathered_header.h"
#include "module/invoice/document/document.h"
#include "module/invoice/lines/line_list.h"

THalFatTip MarketTypeFor(TAltFat kind, THalFatTip ofSource)
{
    return IsInvoice(kind) && ofSource == THalFatTip::ftEirsaliye ? THalFatTip::ftSatici : ofSource;
}

void TakeSourceHeader(TGnlFat& made, const TGnlFat& source)
{
    TUstBilgiler& to = made.Ust;
    const TUstBilgiler& from = source.Ust;
    const TGnlKalem& firstLine = *source.FGnlKalemler.IlkKalem();
    to.Cari = from.Cari;
    to.Pla_Kodu = firstLine.Plasiyer_Kodu;
    to.Proje_Kodu = firstLine.ProjeKodu;
    to.KDV_Dahilmi = from.KDV_Dahilmi;
    to.HesapKurali = from.HesapKurali;
    to.Kod1 = from.Kod1;
    to.Kod2 = from.Kod2;
    to.OdemeTarihi = from.OdemeTarihi;
    to.OdeKod = from.OdeKod;
    to.BaglantiNo = from.BaglantiNo;
    to.KosulKodu = from.KosulKodu;
    to.FiyatTarihi = from.FiyatTarihi;
    to.KosulTarihi = from.KosulTarihi;
    for (int i = 1; i <= 3; i++)
        to.Gen_Isk[i].Tip = from.Gen_Isk[i].Tip;
    // What kind of document it becomes, and what customs say of it.
    to.HalFaturasi = MarketTypeFor(made.FAltFat, from.HalFaturasi);
    to.SarjFaturasi = from.SarjFaturasi;
    to.IlacFaturasi = from.IlacFaturasi;
    to.IDIS = from.IDIS;
    to.YatirimTesvik |= from.YatirimTesvik;
    to.ExGumTarih = from.ExGumTarih;
    to.ExGumrukNo = from.ExGumrukNo;
    to.ExFiiliTarih = from.ExFiiliTarih;
    const bool belowLimit = made.Ek.LimitAltiTevkifatHesaplandi || source.Ek.LimitAltiTevkifatHesaplandi;
    made.Ek = source.Ek;
    made.Ek.LimitAltiTevkifatHesaplandi = belowLimit;
}
