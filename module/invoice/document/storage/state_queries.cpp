#include "module/core/session/session.h"
#include "module/core/session/worker_thread.h"
#include "module/core/settings/shared_params.h"
#include "module/core/sql/approved.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/checks/approved_transfers.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/line_query.h"
#include "module/invoice/lines/line_rows.h"
#include "module/invoice/lines/waybills/waybill_parking.h"
#include "module/invoice/params/param_record.h"

bool TGnlFat::IrsaliyeMi() const
{
    return OneOf(Ust.FtIrSip, {afSIrs, afAIrs, afSSIrs, afSAIrs, afSPSIrs, afSPAIrs, afSBirIrs});
}
bool TGnlFat::SiparisKapali() const
{
    return IsStored(*this) && (IsSiparis() || IsTalepTeklif()) && Ust.Tipi == ftKapali;
}
bool TGnlFat::IsKasayaIslemeFlagSet() const { return Flagler.contains(fgKasayaIsleme); }
bool TGnlFat::IsInMemoryFlagSet() const { return Flagler.contains(fgInMemory); }
bool TGnlFat::ThreadDisinda() const { return !IsInThread(); }
bool TGnlFat::FiyatFarkiVar() const { return FAltFat == afAFat; }
bool TGnlFat::SubeFiltresiz() const
{
    return IsFatura() && Ust.SipIrsFatFlag == 'X' && CurrentSession() && CurrentSession()->Company().MerkezMi;
}

bool TGnlFat::DepoOnay() const { return NeedsApproval(Ust) && Ust.Update_Kodu == 'X'; }

bool TGnlFat::SetOKCFisTip(const QString& FisTip) const
{
    static const QStringList kTypes{"AVANS", "YEMEK_FIS", "E-FATURA", "E-FATURA_IRSALIYE", "E-ARSIV",
        "E-ARSIV_IRSALIYE", "FATURA", "OTOPARK", "FATURA_TAHSILAT", "FATURA_TAHSILAT_KOMISYONLU"};
    return kTypes.contains(FisTip);
}

bool TGnlFat::BildirimGonderilsin() const { return IsApproved(Ust.OnayTipi) || MailBeforeApproval.IsOn(); }

int TGnlFat::KontrolNoGetir(bool Siparis) const
{
    int highest = 0;
    for (int i = 0; i < FGnlKalemler.KalemAdedi(); i++)
        highest = std::max(
            highest, Siparis ? FGnlKalemler.GetKalem(i)->STra_SIPKONT : FGnlKalemler.GetKalem(i)->Stra_IrsKont);
    if (Siparis || !OneOf(FAltFat, {afSIrs, afAIrs}) || !Onaylandimi())
        return highest;
    const CachedRows aside(Database().run(  // lines that invoices hold
        Sql("select max(stra_irskont) last from tblsthar where sube_kodu=%1 and sthar_ftirsip in %2 and fisno=%3 and "
            "sthar_aciklama=%4",
            int(FSube_Kodu), SetAsideKinds(FAltFat == afSIrs), EskiUst.FatIrs_No, EskiUst.Cari.Kod)
            .toStdString()));
    return std::max(highest, aside.Integer("last", 0));
}

bool TGnlFat::DovizliDovizsiz() const
{
    const TGnlKalem* first = FGnlKalemler.GetKalem(0);
    if (Prm.DOVIZ_TAKIP != 'E' || !first || first->STra_DOVTIP <= 0 || first->STra_DOVFIAT <= 0)
        return false;
    bool local = false;
    for (int i = 1; i < FGnlKalemler.KalemAdedi(); i++) {
        const int currency = FGnlKalemler.GetKalem(i)->STra_DOVTIP;
        if (currency > 0 && currency != first->STra_DOVTIP)
            return false;
        local |= currency == 0;
    }
    return local;
}

uint8_t TGnlFat::IslemTipiKodu(bool Silindi) const
{
    constexpr uint8_t None = IslemYok;
    struct Codes {
        uint8_t created, changed, deleted;
    };
    static constexpr Codes kCodes[] = {{92, 93, 94}, {90, 91, 7}, {98, 99, 100}, {95, 96, 97}, {None, None, 101},
        {None, None, 101}, {87, 88, 89}, {84, 85, 86}, {116, 117, 102}, {118, 119, 103}, {None, None, None},
        {None, None, None}, {None, None, 14}, {None, None, 15}, {None, None, 14}, {None, None, 15}};
    const Codes codes = size_t(FAltFat) < std::size(kCodes) ? kCodes[FAltFat] : Codes{None, None, None};
    return Silindi ? codes.deleted : Flagler.contains(fgKopyalama) || !Onaylandimi() ? codes.created : codes.changed;
}

QString TGnlFat::BranchCondition(bool AndIle) const
{
    return SubeFiltresiz() ? QString() : (AndIle ? "And" : "") + QString(" Sube_Kodu = %1").arg(FSube_Kodu);
}

bool TGnlFat::UkraynaFaturasiMi() const { return false; }
bool TGnlFat::UkraynaIhracatFaturasiMi() const { return Ust.FtIrSip == afAIrs && Ust.Tipi == ftIhracat; }
QString TGnlFat::UkraynaSipNum() const
{
    const TGnlKalem* first = FGnlKalemler.GetKalem(0);
    return !first ? QString() : IsReturn(Ust.Tipi) ? QString(first->Ekalan1) : QString(first->STra_SIPNUM);
}

// After the lines went to the database in one block: the keys that it gave them.
void TGnlFat::FillKalemInckeyNo(bool aKarsiUst, const TUstBilgiler& aUst)
{
    QHash<int, int> keys;
    for (LineRows.GetAllInckeyNo(FQuery2, aUst.FtIrSip, aUst.FatIrs_No, aUst.Cari.Kod, aUst.Yedek, aKarsiUst);
         !FQuery2.Eof(); FQuery2.Next())
        keys.insert(FQuery2.Fields(1).AsInteger(), FQuery2.Fields(0).AsInteger());
    for (int i = 0; i < FGnlKalemler.KalemAdedi(); i++) {
        TGnlKalem& line = *FGnlKalemler.GetKalem(i);
        (aKarsiUst ? line.IncKeyNo2 : line.IncKeyNo) = keys.value(line.Sira, -1);
    }
}
