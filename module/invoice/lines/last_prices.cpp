#include "module/invoice/lines/last_prices.h"
#include "module/core/session/session.h"
#include "module/core/settings/declared_params.h"
#include "module/core/settings/shared_params.h"
#include "module/core/sql/document_lines.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/lines/vat_in_price.h"
#include "module/invoice/params/param_record.h"

static const TSpecialParam returnAtLastPrice{
    "FATURA", "IADESONGIRFIY", 43644, "Purchases and returns take the price of the last purchase."},
    returnAtCardPrice{"FATURA", "IADESTOKFIY", 43645, "Returned purchases take the first price of the stock card."};

double PurchasePrice(const TGnlFat& document, const TGnlKalem& line, double last,
    const std::function<double(int list)>& onCard, int list, double otherwise)
{
    const PARAM& prm = document.Prm;
    const bool goesBack = OneOf(document.FAltFat, {afSFat, afSIrs});
    if (prm.ALIS_FIATI == 'E' || ListOf(line, 0)) {
        const double listed = onCard(list);
        return listed > 0 ? listed : last;
    }
    if (!goesBack)
        return last > 0 ? last : onCard(list);
    if (prm.FiyatlarListeden == 'H' && returnAtCardPrice.IsOn())
        return onCard(1);
    const bool atLastPrice = (prm.OZEL_KOD1 == 'H' && document.Ust.Tipi != ftIade) || returnAtLastPrice.IsOn();
    return atLastPrice ? last : otherwise;
}

static std::pair<QString, QString> GoodsOf(const TGnlKalem& line)
{
    return {line.STra_KOD, NeededSession().Company().EsnekYap ? QString(line.Yapkod) : QString()};
}

TLastPrices::TLastPrices(const TGnlFat& document, const std::vector<const TGnlKalem*>& lines) : document(document)
{
    for (const TGnlKalem* line : lines)
        goods.insert(GoodsOf(*line));
}

bool TLastPrices::AreProposed(const TGnlFat& document)
{
    if (!LastPriceProposed.IsOn())
        return false;
    const QString side = LastPriceProposed.Value();
    const bool out = document.IsSatisTarafi() != IsReturn(document.Ust.Tipi);
    return side == "G" ? !out : side == "C" ? out : true;
}

TListPrice TLastPrices::OfCustomer(const TGnlKalem& line)
{
    const TUstBilgiler& header = document.Ust;
    if (header.FtIrSip >= afDepo && header.FtIrSip <= afSSip)
        return {};
    if (!paid) {
        paid.emplace();
        QStringList stocks;
        for (const auto& [stock, variant] : goods)
            stocks += stock;
        TXQuery q;
        for (q.RecSQL(Sql("Select Distinct On (L.STOK_KODU) L.STOK_KODU, L.STHAR_BF, L.STHAR_DOVFIAT, L.STHAR_DOVTIP,"
                          " L.STHAR_KDV, H.KDV_DAHILMI, %8 VAT From %1TAMAM L Left Join %2 H On %3 Left Join"
                          " TBLKALEMDETAY D On D.REFINCKEYNO = L.INCKEYNO And D.TABLOTIPI = %9 Where L.SUBE_KODU = %4"
                          " And L.STHAR_ACIKLAMA = %5 And L.STOK_KODU In %6 And L.STHAR_FTIRSIP = %7"
                          " And L.FISNO Is Distinct From %10 Order By L.STOK_KODU, L.STHAR_TARIH Desc, L.INCKEYNO Desc",
                 SqlPiece{KalemTablosu(header.FtIrSip)}, SqlPiece{AltFatUstTablo[header.FtIrSip]},
                 LinesOfHeader("L", "H"), NeededSession().Branch(), header.Cari.Kod, stocks, AltFatKod[header.FtIrSip],
                 VatInPriceOf(), BelgeTipiGrubu(AltFatKod[header.FtIrSip]), FinishedAs(document)));
             !q.Eof(); q.Next()) {
            const auto number = [&](const char* column) { return q.FieldByName(column).AsFloat(); };
            const double lira = number("STHAR_BF"), foreign = number("STHAR_DOVFIAT"), held = number("VAT");
            const int currency = foreign != 0 ? q.FieldByName("STHAR_DOVTIP").AsInteger() : 0;
            (*paid)[q.Fields(0).AsString()] = {.price = currency ? foreign : lira,
                .rate = currency ? lira / foreign : 0,
                .currency = currency,
                .taxes = q.FieldByName("KDV_DAHILMI").AsString() == "E" ? PriceHolds::AllTaxes
                    : held != 0                                         ? PriceHolds::Vat
                                                                        : PriceHolds::NoTax,
                .vat = held != 0 ? held : number("STHAR_KDV")};
        }
    }
    const TPaid& last = (*paid)[line.STra_KOD];
    return {PriceInTermsOf(document, line, last.price, last.taxes, last.vat, last.rate), last.currency};
}

std::optional<double> TLastPrices::OfPurchase(const TGnlKalem& line)
{
    const TGoods own = GoodsOf(line);
    if (const auto known = bought.find(own); known != bought.end())
        return known->second;
    goods.insert(own);
    QStringList wanted;
    for (const TGoods& each : goods)
        if (bought.try_emplace(each).second)
            wanted += Sql("(%1, %2)", each.first, each.second);
    TXQuery q;
    for (q.RecSQL(
             Sql("Select W.STOK, W.VARYANT, Coalesce(L.GROSS, P.SON_GIR_BR_FIAT) From (Values %5) W (STOK, VARYANT)"
                 " Join STOKPH P On P.STOK_KODU = W.STOK%6 Left Join Lateral K_LAST_PRICES(P.STOK_KODU,"
                 " P.SUBE_KODU, P.YAPKOD, %1, %2, %3) L On True Where P.DEPO_KODU = 0 And P.SUBE_KODU = %4",
                 AltFatKod[document.FAltFat], FinishedAs(document), QString(document.EskiUst.Cari.Kod),
                 NeededSession().Branch(), SqlPiece{wanted.join(',')},
                 SqlPiece{NeededSession().Company().EsnekYap ? " And P.YAPKOD Is Not Distinct From W.VARYANT" : ""}));
         !q.Eof(); q.Next())
        bought[{q.Fields(0).AsString(), q.Fields(1).AsString()}] = q.Fields(2).AsFloat();
    return bought[own];
}
