// A waybill that is corrected although invoices hold a part of it, and rows of one that had the wrong name.
#include "module/invoice/document/storage/header_rows.h"
#include "module/invoice/document/totals/due_dates.h"
#include "module/invoice/lines/waybills/statements.h"
#include "module/invoice/lines/waybills/waybill_parking.h"
#include "module/core/containers/record_tree.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/declared_params.h"
#include "module/core/sql/array_values.h"
#include "module/core/sql/bound_sql.h"
#include "module/core/sql/key_list.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/checks/document_checks.h"
#include "module/invoice/document/conversion/instalments.h"
#include "module/invoice/document/conversion/merging.h"
#include "module/invoice/document/conversion/waybill_rest.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/links/billed_differences.h"
#include "module/invoice/document/links/billed/goods_days.h"
#include "module/invoice/document/returns/returned_goods.h"
#include "module/invoice/document/text_helpers.h"
#include "module/invoice/lines/line_cells.h"
#include "module/invoice/lines/line_costs.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/line_rules.h"
#include "module/invoice/lines/line_serials.h"
#include "module/invoice/posting/accounts/customer_lists.h"
#include "module/stock/serials/serial_writer.h"
#include "platform/base/errors.h"
#include "platform/database/schema.h"

static QString ColumnsBut(const char* table, const QStringList& own)
{
    QStringList columns;
    for (const db::Column& column : db::CatalogueOf(table)->columns)
        if (const QString name = QString::fromStdString(column.name); !own.contains(name))
            columns += name;
    return columns.join(',');
}

// As soon as one line has general discounts of its own, the header shows an average, and each of them needs its rates.
// One that was entered for the whole document holds for all of them again.
static QString KeepDiscounts(const TUstBilgiler& header, const SqlPiece& lines)
{
    QStringList rates;
    for (int k = 1; k <= 3; k++) {
        const TGenIsk& discount = header.Gen_Isk[k];
        const double entered = EnteredRate(discount);
        const QString rate = FloatToSQLStr(entered == 0 ? -1 : entered),
                      own = discount.Oran == discount.OrtalamaOran ? "nullif(geniskoran%1,0)" : "null";
        rates += QString("geniskoran%1=coalesce(" + own + ',' + rate + ')').arg(k);
    }
    return Sql("update tblkalemdetay set %1 where tablotipi=1 and refinckeyno in (%2) and exists (select from"
               " tblkalemdetay where tablotipi=1 and refinckeyno in (%2) and (geniskoran1<>0 or geniskoran2<>0 or"
               " geniskoran3<>0))",
        SqlPiece{rates.join(',')}, lines);
}

std::map<int, TWaybillPart> PartsOnInvoices(const TGnlFat& waybill)
{
    std::map<int, TWaybillPart> parts;
    if (!IsWaybill(waybill.FAltFat) || !waybill.Onaylandimi())
        return parts;
    const TUstBilgiler& saved = waybill.EskiUst;
    TXQuery q;
    q.RecSQL(Sql(
        "select l.inckeyno, sum(p.f_yedek3), sum(p.f_yedek4) from tblsthar l join tblsthar p on p.sube_kodu = "
        "l.sube_kodu and p.fisno = l.fisno and p.sthar_aciklama = l.sthar_aciklama and p.stok_kodu = "
        "l.stok_kodu and (p.irs_inckeyno in (l.inckeyno, nullif(l.irs_inckeyno, 0)) or l.irs_inckeyno = "
        "p.inckeyno) where l.sube_kodu = %1 and l.fisno = %2 and l.sthar_aciklama = %3 and l.sthar_ftirsip = %4"
        " and p.sthar_ftirsip in %5 group by l.inckeyno",
        int(waybill.FSube_Kodu), saved.FatIrs_No, saved.Cari.Kod, QChar(AltFatKod[waybill.FAltFat]),
        SetAsideKinds(waybill.FAltFat == afSIrs)));
    for (; !q.Eof(); q.Next()) {
        const int row = q.Fields(0).AsInteger();
        parts[row] = {.key = row, .quantity = q.Fields(1).AsFloat(), .free = q.Fields(2).AsFloat()};
    }
    return parts;
}

std::vector<TPartlyBilled> PartlyBilled(const TGnlFat& waybill)
{
    std::vector<TPartlyBilled> stocks;
    if (!IsWaybill(waybill.FAltFat) || !waybill.Onaylandimi())
        return stocks;
    const TUstBilgiler& saved = waybill.EskiUst;
    const SqlPiece isOpen{Sql("sthar_ftirsip=%1", QChar(AltFatKod[waybill.FAltFat]))};
    const CachedRows rows(Database().run(
        Sql("select stok_kodu, coalesce(sum(%1) filter (where %2),0) open, sum(f_yedek3) filter (where not %2) billed "
            "from tblsthar where sube_kodu=%3 and fisno=%4 and sthar_aciklama=%5 and (%2 or sthar_ftirsip in %6) and "
            "coalesce(l_yedek9,0)<=0 group by stok_kodu having sum(f_yedek3) filter (where not %2)>0 order by 1",
            SqlPiece{kStockOfRow}, isOpen, int(waybill.FSube_Kodu), saved.FatIrs_No, saved.Cari.Kod,
            SetAsideKinds(waybill.FAltFat == afSIrs))
            .toStdString()));
    for (int row = 0; row < rows.RowCount(); row++)
        stocks.push_back({rows.Text("stok_kodu", row), rows.Float("open", row), rows.Float("billed", row)});
    return stocks;
}

QStringList InvoicesHolding(const QStringList& waybills, const TGnlFat& document)
{
    TXQuery q;
    return Column(q,
        Sql("select distinct irsaliye_no from tblsthar where sube_kodu=%1 and sthar_ftirsip in %2 and "
            "sthar_aciklama=%3 and fisno in %4 and irsaliye_no<>'' order by 1",
            int(document.FSube_Kodu), SetAsideKinds(document.IsSatisTarafi()), document.Ust.Cari.Kod, waybills));
}

std::unique_ptr<TGnlFat> WaybillParking::KeepWhole()
{
    const TUstBilgiler &u = fat.Ust, &before = fat.EskiUst;
    const QStringList aside = SetAsideKinds(openKind == afSIrs);
    const SqlPiece own{
        Sql("sube_kodu=%1 and fisno=%2 and sthar_aciklama=%3", SqlPiece{branch}, u.FatIrs_No, SqlPiece{customer})};
    std::vector statements{Bind("call k_correct_parts(%1, %2, %3, %4::text[]::bpchar[], %5, %6)", SqlPiece{branch},
        u.Cari.Kod, SqlPiece{open}, ArrayCell(aside), u.FatIrs_No, u.Tarih != before.Tarih ? u.Tarih : QDateTime())};
    statements.push_back({KeepDiscounts(u,
        SqlPiece{Sql("select inckeyno from tblsthar where %1 and sthar_ftirsip in %2", own,
            aside + QStringList{QChar(AltFatKod[openKind])})})
                              .toStdString()});
    // lines are found by the mark of their document, which a posting changes; I: lines of exports
    statements.push_back({Sql("update tblsthar set c_yedek6=(select yedek from tblfatuirs where sube_kodu=%1 and "
                              "ftirsip=%2 and fatirs_no=%3 and cari_kodu=%4) where %5 and sthar_ftirsip in %6 and "
                              "coalesce(c_yedek6,'')<>'I'",
        SqlPiece{branch}, SqlPiece{open}, u.FatIrs_No, SqlPiece{customer}, own, aside)
                              .toStdString()});
    Run(fat, statements);
    if (u.Tarih != before.Tarih)
        DateInvoicesOf(fat);

    auto whole = std::make_unique<TGnlFat>(fat.FHata, fat.Prm, openKind, false, nullptr, branch.toInt());
    TGnlFat& waybill = *whole;
    if (!waybill.BulVeGetir(openKind, u.FatIrs_No, u.Cari.Kod, true, false, false) || !waybill.KalemleriGetir(false))
        Abort();
    waybill.DueDates.CarideBolunsun = fat.DueDates.CarideBolunsun;
    waybill.DueDates.VadeTop = fat.DueDates.VadeTop;
    waybill.Ust.Entegre_Trh = u.Entegre_Trh;
    waybill.Ust.Bolor = u.Bolor;
    waybill.Ust.Gunler = u.Gunler;
    waybill.Ust.RaporKodu = u.RaporKodu;
    waybill.Ust.VProjeKodu = u.VProjeKodu;
    const TUstBilgiler saved = waybill.Ust;
    waybill.ToplamOlustur({.first = false});
    const bool calculated = u.BrutTutar != before.BrutTutar || u.BrutTutar == waybill.Ust.BrutTutar;
    CalculateWhole(waybill, before);
    if (!calculated)  // who changes nothing stores the totals of the whole as he found them
        waybill.Ust = saved;
    if (waybill.DueDates.CarideBolunsun)  // a payment plan shares out the whole
        TakeInstalments(waybill, nullptr, {});
    waybill.FSurum = fat.FSurum;
    waybill.Flagler = fat.Flagler;
    if (!waybill.HeaderRows.UstBilgileriDuzelt(false, nullptr))
        Abort();
    Run(fat,
        {Sql("update tblfatuirs a set (%1)=(select %1 from tblfatuirs o where o.sube_kodu=%2 and o.ftirsip=%3 and"
             " o.fatirs_no=%4 and o.cari_kodu=%5) where sube_kodu=%2 and ftirsip in %6 and fatirs_no=%4 and"
             " cari_kodu=%5",
             SqlPiece{ColumnsBut("tblfatuirs", {"ftirsip", "s_yedek1"})}, SqlPiece{branch}, SqlPiece{open}, u.FatIrs_No,
             SqlPiece{customer}, aside),
            QString::fromStdString(DeleteMovementsStatement(AccountKey(u.FatIrs_No), u.Cari.Kod))});
    ShareCosts(openKind, branch.toInt(), u.FatIrs_No, u.Cari.Kod);
    PostAgain({u.FatIrs_No});
    return whole;
}

void WaybillParking::Rename(const std::vector<std::pair<int, int>>& lineOfRow, const QStringList& numbers)
{
    Run(fat,
        std::vector{Bind(
            "with renamed as (update tblsthar w set stok_kodu=l.stok_kodu, yapkod=l.yapkod, olcubr=l.olcubr, "
            "cevrim=l.cevrim, sthar_kdv=l.sthar_kdv, sthar_bf=l.sthar_nf, sthar_nf=l.sthar_nf, sthar_satisk=0, "
            "sthar_satisk2=0, stra_satisk3=0, stra_satisk4=0, stra_satisk5=0, stra_satisk6=0, "
            "sthar_dovtip=l.sthar_dovtip, sthar_dovfiat=coalesce(nullif(d.sthar_dovnf,0),l.sthar_dovfiat), "
            "sthar_sipnum=null, stra_sipkont=0, yedek13=case when l.irs_inckeyno>0 then w.yedek13 else -1 end from "
            "unnest(%1::int[],%2::int[]) r (held,line) join tblsthar l on l.inckeyno=r.line left join tblkalemdetay d "
            "on d.refinckeyno=l.inckeyno and d.tablotipi=1 where w.inckeyno=r.held returning w.inckeyno, "
            "w.sthar_dovfiat) update tblkalemdetay d set sthar_dovnf=w.sthar_dovfiat, isk1dovtut=0 from renamed w "
            "where d.refinckeyno=w.inckeyno and d.tablotipi=1",
            ArrayCell(lineOfRow, [](const auto& each) { return QString::number(each.first); }),
            ArrayCell(lineOfRow, [](const auto& each) { return QString::number(each.second); }))});
    CountAgain(numbers);
}
