#include "module/invoice/document/conversion/instalments.h"
#include "module/core/sql/bound_sql.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/customer_reads.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/document/terms.h"
#include "module/invoice/document/totals/due_dates.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/waybills/waybill_parking.h"
#include "module/invoice/params/param_record.h"

// Several that are divided alike stay so together. Else what they come to is due in one.
static bool ReadInstalments(
    TGnlFat& made, const QStringList& kinds, int branch, const QStringList& numbers, const TCariKodu& customer)
{
    // An instalment is the same share of each source, as far as whole kurus allow: rounding moves each of two amounts
    // by up to 0.01, and so their shares apart by up to 0.02 of the smaller total.
    TXQuery& q = made.FQuery2;
    if (!q.RecSQL(Sql(
            "with due as (select *, sum(tutar) over (partition by fatirsno) as total from tblfatuvade"
            " where fkod in %1 and ckod = %2 and fatirsno in %3 and sube_kodu = %4),"
            // each source has an instalment in this place, with the same terms and the same share of its total
            " places as (select count(*) = %5"
            " and count(distinct (odemegunu, proje_kodu, rapor_kodu)) = 1"
            " and max(tutar / nullif(total, 0)) - min(tutar / nullif(total, 0))"
            " < 0.02 / nullif(min(abs(total)), 0) as alike from due group by sirano)"
            " select odemegunu, sum(tutar), proje_kodu, rapor_kodu from due"
            " where (select bool_and(alike) from places)"
            " group by sirano, odemegunu, proje_kodu, rapor_kodu order by sirano",
            kinds, customer, numbers, branch, int(numbers.size()))))
        return false;
    TakeDueRows(made, q);
    return true;
}

void TakeInstalments(TGnlFat& made, const TUstBilgiler* source, const QStringList& numbers)
{
    const TUstBilgiler& u = made.Ust;
    made.DueDates.CarideBolunsun = IsOwedInInstalments(made);
    if (!made.DueDates.CarideBolunsun)
        return;
    if (!u.OdeKod.isEmpty()) {
        made.DueDates.VadeTopAktar(OdemePlaniOku(made.FQuery2, u, made.Prm, made.NDSVal));
        return VadeleriUsteYaz(made);
    }
    if (made.Prm.vade_gun == 'E' || !source
        || !ReadInstalments(made, {QChar(AltFatKod[source->FtIrSip])}, source->Sube, numbers, source->Cari.Kod))
        return;
    made.ToplamOlustur({.first = false});  // they follow the total
    VadeleriUsteYaz(made);
}

void ProposeInstalments(TGnlFat& typed)
{
    typed.DueDates.VadeTop.Clear();
    if (typed.DueDates.VadeDegistirilmis || IsReturn(typed.Ust.Tipi))
        return;
    const bool sale = typed.IsSatisTarafi(), waybills = OriginOf(typed) == Origin::Waybills;
    QStringList numbers;
    for (const TGnlKalemPtr& line : typed.FGnlKalemler.KlmList())
        numbers += waybills ? line->Irsaliyeno : line->STra_SIPNUM;
    numbers.removeDuplicates();
    QStringList kinds{QChar(AltFatKod[waybills ? (sale ? afSIrs : afAIrs) : (sale ? afSSip : afASip)])};
    if (waybills)  // a line that takes the rest of one sets it aside
        kinds += SetAsideKinds(sale);
    if (!numbers.contains(QString()))
        ReadInstalments(typed, kinds, typed.FSube_Kodu, numbers, typed.Ust.Cari.Kod);
    if (typed.DueDates.VadeTop.Count() == 1)  // that is the term of the document, which may be another one by now
        typed.DueDates.VadeTop.Clear();
}

void TakeOwnInstalments(TGnlFat& made)
{
    const TUstBilgiler& u = made.Ust;
    TakeInstalments(made, nullptr, {});
    if (!made.DueDates.CarideBolunsun || made.DueDates.VadeTop.Count() || made.DueDates.BolorToplam() != 0
        || made.Prm.vade_gun == 'E' || made.Prm.vade_tar == 'E')
        return;
    made.DueDates.VadeTop.Add(made.DueDates.VadeProjeKey(1, u.Proje_Kodu),
        {.VadeGunu = u.OdemeGunu, .ProjeKodu = u.Proje_Kodu, .Tutar = double(OdenecekTutar(made))});
    VadeleriUsteYaz(made);
}
