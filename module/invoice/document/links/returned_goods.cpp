#include "module/invoice/document/links/returned_goods.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/lines/line_list.h"
#include "platform/base/errors.h"

namespace {
struct TGoods {
    long double coming = 0, ofWaybills = 0;  // the latter stand on waybills until this save sets them aside
};
using TByStock = std::map<std::pair<QString, QString>, TGoods>;  // invoice, stock
}

static TByStock GoodsComingBack(const TGnlFat& document, const TGnlKalem* typed, const TGnlKalem* replaced)
{
    TByStock goods;
    const bool converts = ConvertsWaybills(document);
    const auto add = [&](const TGnlKalem& line) {
        if (line.KalemDetay.IadeFaturaNo.isEmpty() || line.Koli_Inc != 0)
            return;
        TGoods& sum = goods[{line.KalemDetay.IadeFaturaNo, line.STra_KOD}];
        const long double quantity = (long double)line.STra_GCMIK + line.STra_MALFISK;
        sum.coming += quantity;
        if (converts && line.Irs_Inckeyno > 0)
            sum.ofWaybills += quantity;
    };
    for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList())
        if (line.get() != replaced)
            add(*line);
    if (typed)
        add(*typed);
    return goods;
}

void CheckReturnedGoods(TGnlFat& document, const TGnlKalem* typed, const TGnlKalem* replaced)
{
    const TUstBilgiler& u = document.Ust;
    if (!OneOf(document.FAltFat, {afSFat, afAFat, afSIrs, afAIrs}) || (u.Tipi != ftIade && u.Tipi != ftZIade))
        return;
    const TByStock goods = GoodsComingBack(document, typed, replaced);
    if (goods.empty())
        return;
    QStringList numbers, stocks;
    for (const auto& [key, sum] : goods) {
        numbers << key.first << key.first.rightJustified(15, '0');
        stocks << key.second;
    }
    const int branch = document.FSube_Kodu;
    const SqlPiece invoices{Sql("sube_kodu=%1 and ftirsip=%2 and cari_kodu=%3 and (fatirs_no in %4 or gib_fatirs_no in "
                                "%4)",
        branch, AltFatKod[KindOfReturnedInvoice(document.FAltFat)], u.Cari.Kod, numbers)};
    const CachedRows held(Database().run(
        Sql("select fatirs_no, gib_fatirs_no, tarih from tblfatuirs where %1 order by fatirs_no for update", invoices)
            .toStdString()));
    if (!held.Found())
        return;
    const CachedRows known(Database().run(
        Sql("with named as (select fatirs_no, gib_fatirs_no, tarih from tblfatuirs where %1), billed as (select "
            "n.fatirs_no, l.stok_kodu, sum(l.sthar_gcmik) quantity from named n join tblsthar l on l.sube_kodu=%2 and "
            "l.sthar_ftirsip=%3 and l.fisno=n.fatirs_no and l.sthar_aciklama=%4 and l.stok_kodu in %5 group by 1, 2) "
            "select n.fatirs_no, n.gib_fatirs_no, b.stok_kodu, b.quantity, (select sum(l.sthar_gcmik) from tblsthar l "
            "join tblkalemdetay d on d.refinckeyno=l.inckeyno and d.tablotipi=1 where l.stok_kodu=b.stok_kodu and "
            "l.sthar_tarih>=n.tarih and l.sube_kodu=%2 and l.sthar_ftirsip in %6 and l.sthar_aciklama=%4 and "
            "(l.fisno,l.sthar_ftirsip)<>(%7,%8) and lpad(d.iadefaturano,16,'0') in (lpad(n.fatirs_no,16,'0'),"
            "n.gib_fatirs_no)) returned from named n left join billed b using (fatirs_no)",
            invoices, branch, AltFatKod[KindOfReturnedInvoice(document.FAltFat)], u.Cari.Kod, stocks,
            GoesOut(document.FAltFat) ? QStringList{"1", "3"} : QStringList{"2", "4"}, u.FatIrs_No,
            AltFatKod[document.FAltFat])
            .toStdString()));

    const int decimals = document.NDSVal[ndstMiktar];
    for (const auto& [key, sum] : goods) {
        bool found = false;
        long double billed = 0, returned = -sum.ofWaybills;
        for (int row = 0; row < known.RowCount(); row++) {
            if (key.first.rightJustified(15, '0') != known.Text("fatirs_no", row)
                && key.first != known.Text("gib_fatirs_no", row))
                continue;
            found = true;
            if (known.Text("stok_kodu", row) == key.second) {
                billed += known.Float("quantity", row);
                returned += known.Float("returned", row);
            }
        }
        if (found && RoundToDecimals(returned + sum.coming - billed, decimals) > 0)
            RaiseWarning(Msg(21960, "Of the stock %2 the invoice %1 holds")
                             .arg(key.first, key.second, FormatAmount(double(billed)),
                                 FormatAmount(double(std::max(returned, 0.0L))), FormatAmount(double(sum.coming))));
    }
}

std::map<QString, double> ReturnedGoodsOf(const TUstBilgiler& invoice, int branch, const QStringList& stocks)
{
    const CachedRows rows(Database().run(
        Sql("select l.stok_kodu, sum(l.sthar_gcmik) quantity from tblsthar l join tblkalemdetay d on "
            "d.refinckeyno=l.inckeyno and d.tablotipi=1 where l.stok_kodu in %1 and l.sthar_tarih>=%2 and "
            "l.sube_kodu=%3 and l.sthar_ftirsip in %4 and l.sthar_aciklama=%5 and lpad(d.iadefaturano,16,'0') in "
            "(lpad(%6,16,'0'),%7) group by 1",
            stocks, invoice.Tarih, branch, GoesOut(invoice.FtIrSip) ? QStringList{"2", "4"} : QStringList{"1", "3"},
            invoice.Cari.Kod, invoice.FatIrs_No, invoice.Gib_Fatirs_No)
            .toStdString()));
    std::map<QString, double> returned;
    for (int row = 0; row < rows.RowCount(); row++)
        returned[rows.Text("stok_kodu", row)] = rows.Float("quantity", row);
    return returned;
}

void CheckHoldsReturnedGoods(TGnlFat& invoice)
{
    const int decimals = invoice.NDSVal[ndstMiktar];
    std::map<QString, long double> stored, now;
    TXQuery& q = invoice.FQuery;
    for (q.First(); !q.Eof(); q.Next())
        stored[q.FieldByName("STOK_KODU").AsString()] += q.FieldByName("STHAR_GCMIK").AsFloat();
    for (const TGnlKalemPtr& line : invoice.FGnlKalemler.KlmList())
        now[line->STra_KOD] += (long double)line->STra_GCMIK + line->STra_MALFISK;
    QStringList fewer;
    for (const auto& [stock, quantity] : stored)
        if (RoundToDecimals(quantity - now[stock], decimals) > 0)
            fewer += stock;
    if (fewer.isEmpty())
        return;
    const TUstBilgiler& known = invoice.EskiUst.FatIrs_No.isEmpty() ? invoice.Ust : invoice.EskiUst;
    for (const auto& [stock, returned] : ReturnedGoodsOf(known, invoice.FSube_Kodu, fewer))
        if (RoundToDecimals(returned - now[stock], decimals) > 0)
            RaiseWarning(Msg(21970, "Returns have taken %2 of the stock %1")
                             .arg(stock, FormatAmount(returned), FormatAmount(double(now[stock]))));
}
