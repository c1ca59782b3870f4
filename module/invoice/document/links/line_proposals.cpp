/*
 * Carries the values of a document line into a plain record and back, so that a proposal can be
 * worked out apart from the line. Of copies the line as it is, a caller changes what it wants, and
 * PutInto writes the whole record back, so values that nobody touched return as they were read.
 * PutInto ends by handing the line's old state to NoteChanges, as said by the user.
 */
#include "module/invoice/document/links/line_proposals.h"
#include "module/invoice/lines/who_said.h"

// Entry n - 1 belongs to discount n: FIsk[3] goes to and from STra_SatIsk3.
static constexpr double TGnlKalem::*LineDiscountRates[] = {&TGnlKalem::STra_SatIsk, &TGnlKalem::STra_SatIsk2,
    &TGnlKalem::STra_SatIsk3, &TGnlKalem::STra_SatIsk4, &TGnlKalem::STra_SatIsk5, &TGnlKalem::STra_SatIsk6};

TKalemData TKalemData::Of(const TGnlKalem& line)
{
    TKalemData data;
    data.FSira = line.Sira;
    data.FMiktar = line.STra_GCMIK;
    data.FMiktar2 = line.STra_GCMIK2;
    data.FFiyat = line.STra_BF;
    data.FDovFiyat = line.STra_DOVFIAT;
    data.FKDVOrani = line.STra_KDV;
    data.FDovTip = line.STra_DOVTIP;
    data.FFiyatEsasi = line.FiyatEsasi;
    data.FDepoKodu = line.DEPO_KODU;
    data.FGirisDepoKodu = line.Gir_Depo_Kodu;
    data.FVadeGunu = line.STra_ODEGUN;
    data.FMuhRefKodu = line.ReferansKodu;
    data.FProjeKodu = line.ProjeKodu;
    data.FKosulKodu = line.Stra_KosulK;
    data.FTeslimCari = line.STra_CARI_KOD;
    data.FMuhasebeKodu = line.MuhasebeKodu;
    for (int n = 1; n <= 6; n++)
        data.FIsk[n] = line.*LineDiscountRates[n - 1];
    data.FVadeTarihi = line.Vadetar;
    data.FFiiliTarih = line.Stra_FiiliTar;
    data.FYuklemeTarih = line.Irsaliyetar;
    data.FSipTesTarih = line.STra_testar;
    return data;
}

void TKalemData::PutInto(TGnlKalem& line) const
{
    // Copied before the first assignment, since NoteChanges needs the old values beside the new
    // ones.
    const TGnlKalem before = line;
    line.STra_GCMIK = FMiktar;
    line.STra_GCMIK2 = FMiktar2;
    line.FiyatEsasi = FFiyatEsasi;
    line.STra_BF = line.Yed_Bf = FFiyat;
    line.STra_DOVFIAT = FDovFiyat;
    line.STra_KDV = FKDVOrani;
    line.STra_DOVTIP = uint8_t(FDovTip);
    line.DEPO_KODU = int16_t(FDepoKodu);
    line.Gir_Depo_Kodu = int16_t(FGirisDepoKodu);
    line.STra_ODEGUN = int16_t(FVadeGunu);
    line.ReferansKodu = FMuhRefKodu;
    line.ProjeKodu = FProjeKodu;
    line.Stra_KosulK = FKosulKodu;
    line.STra_CARI_KOD = FTeslimCari;
    line.MuhasebeKodu = FMuhasebeKodu;
    for (int n = 1; n <= 6; n++)
        line.*LineDiscountRates[n - 1] = FIsk[n];
    // An invalid date keeps the line's own, while a 0 or an empty code above overwrites what the
    // line had.
    const auto take = [](QDateTime& own, const QDateTime& given) { own = given.isValid() ? given : own; };
    take(line.Vadetar, FVadeTarihi);
    take(line.Stra_FiiliTar, FFiiliTarih);
    take(line.Irsaliyetar, FYuklemeTarih);
    take(line.STra_testar, FSipTesTarih);
    NoteChanges(line, before, SaidBy::User);
}
