/*
 * Gathers what a print design reads of one dispatch or loading order, and prints such orders
 * singly or as one job. ShippingDesignData opens the order, writes the header into named values,
 * the notes and goods into named lists, and ends with totals. The print and PDF functions are thin
 * wrappers around it, registered by name while static objects are initialised. PrintShippingOrders
 * finds the print function by that name, so the registration must have run first. Branch and
 * rights to the data come from the session that NeededSession gives, not from the session
 * argument.
 */
#include "module/dispatch/engine/reports/print_fields.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/core/text/text.h"
#include "module/data/dataset/xquery.h"
#include "module/dispatch/engine/printing.h"
#include "module/dispatch/engine/shipping_order.h"
#include "module/dispatch/rules/measures.h"
#include "module/ui/designs/design_kinds.h"
#include "module/ui/designs/design_library.h"

QString PrintKeyOf(const TSevkYukYapi& key)
{
    // The document number goes in last because it is free text: a percent sign with a digit in it
    // would otherwise be taken for a place marker by a later arg call.
    return QString("<YERKODU>%1</YERKODU><TIP>%2</TIP><NO>%3</NO>")
        .arg(NeededSession().Branch())
        .arg(int(key.SevkMi ? stSevk : stYukleme))
        .arg(key.BelgeNo);
}

static QHash<QString, QString> FirstUnitsOf(const QStringList& stocks)
{
    // One query serves all stocks of the order. A stock without a row gets no entry here, and the
    // later lookup by value then yields an empty unit instead of failing.
    QHash<QString, QString> units;
    TXQuery q;
    for (q.RecSQL(Sql("Select STOK_KODU, OLCU_BR1 From TBLSTSABIT Where STOK_KODU In %1", stocks)); !q.Eof(); q.Next())
        units[q.Fields(0).AsString()] = q.Fields(1).AsString();
    return units;
}

static TDesignNumber Plain(double number) { return {number, -1}; }

static void AddShippingLines(TDesignData& data, const std::vector<TSevkTra>& lines)
{
    // The codes are collected before the loop over the lines so that measures and units are each
    // fetched once for the whole order, not once per line.
    QStringList stocks;
    for (const TSevkTra& line : lines)
        stocks += line.STOKKODU;
    const TStockMeasures measures(stocks);
    const QHash<QString, QString> units = FirstUnitsOf(stocks);
    TLoad all;
    // Asking for the list by name creates it, so an order without lines still hands the design an
    // empty list.
    std::vector<TDesignRow>& rows = data.Lists["Kalemler"];
    for (const TSevkTra& line : lines) {
        const TLoad load = measures.OfLine(line.STOKKODU, line.OlcuBr, line.Cevrim, line.MIKTAR);
        all += load;
        // SIPNO names the source of a line. For a loading line that is the dispatch order, shown
        // as SevkNo; for a dispatch line it is the customer's order, which SiparisNo already
        // shows, so SevkNo stays empty.
        rows.push_back({{"Sira", QString::number(line.SIRA)}, {"Kod", line.STOKKODU}, {"Ad", line.StokAdi},
            {"Yapilandirma", line.YapAcik}, {"Not", line.ACIK1}, {"EkAlan", line.ACIK2}, {"SiparisNo", line.SiparisNo},
            {"SevkNo", line.TIP == stSevk ? QString() : line.SIPNO}, {"TeslimKod", line.TESCARI},
            {"TeslimUnvan", line.TesCariAdi}, {"TeslimTarihi", line.TesTar}, {"Depo", Plain(line.DEPO)},
            {"Miktar", Plain(line.MIKTAR)}, {"MalFazlasi", Plain(line.MALFISK)}, {"Birim", units.value(line.STOKKODU)},
            {"Agirlik", TDesignNumber{load.weight}}, {"Hacim", Plain(load.volume)}});
    }
    // Count and totals cover the lines passed in, after any choice by customer: of five lines with
    // two left, the count is 2 and the weight is that of these two.
    data.Values.push_back({"KalemSayisi", Plain(double(lines.size()))});
    data.Values.push_back({"ToplamAgirlik", TDesignNumber{all.weight}});
    data.Values.push_back({"ToplamHacim", TDesignNumber{all.volume, 3}});
}

TDesignData ShippingDesignData(const TSevkYukYapi& key)
{
    TShippingOrder order(key.SevkMi ? stSevk : stYukleme, PARAM());
    // A number that is new and one that belongs to another branch end in the same warning.
    if (order.Open(key.BelgeNo) != TShippingOrder::TOpened::Found)
        RaiseWarning(Msg(32503, "%1 %2 was not found.").arg(ShippingOrderName(order.Tip), key.BelgeNo));
    // Lives until the function returns, so the name, the company fields and the lines below are
    // all read while it exists; the warning above is raised before it.
    const TWordsOnPaper turkish;
    const QString name = ShippingOrderName(order.Tip);
    const TSevkMas& header = order.Ust;
    const int branch = NeededSession().Branch();
    // The list of notes is created empty here, so the design finds it even when every note is
    // blank. Any state other than E counts as not completed.
    TDesignData data{.Title = name + ' ' + header.BELGENO,
        .LogKey = PrintKeyOf(key),
        .Values = {{"Baslik", name}, {"No", header.BELGENO}, {"Tarih", header.TARIH}, {"Kod1", header.KOD1},
            {"Kod2", header.KOD2}, {"Kamyon", header.KAMYONNO}, {"Sofor", header.SOFORISIM},
            {"Tamamlanmadi", DesignFlag(header.UPDATEKODU != 'E')}},
        .Lists = {{"Notlar", {}}}};
    AddCompanyFields(data.Values, branch);
    for (const QString& note : header.ACIK.items)
        if (!note.isEmpty())
            data.Lists["Notlar"].push_back({{"Not", note}});
    // Works on a copy, so the order itself keeps its lines. With a customer given, the lines for
    // other delivery customers go, while header and notes stay the same.
    std::vector<TSevkTra> lines = order.Lines();
    if (!key.CariKodu.isEmpty())
        std::erase_if(lines, [&](const TSevkTra& line) { return !SameCode(line.TESCARI, key.CariKodu); });
    AddShippingLines(data, lines);
    return data;
}

static std::optional<TDesignData> NewestShippingOrder(int module)
{
    // The kind is found by comparing with the module number of a dispatch; any other module is
    // taken for loading.
    const bool dispatch = module == DesignModuleOf({.SevkMi = true});
    TXQuery q;
    // The number decides between documents of the same date: of 12 and 13 on one day, 13 is taken.
    // Without any document the caller gets no data instead of a warning.
    const bool found = q.RecSQL(Sql(
        "Select BELGENO From TBLSEVKMAS Where SUBE_KODU = %1 And TIP = %2 Order By TARIH Desc, BELGENO Desc Limit 1",
        NeededSession().Branch(), int(dispatch ? stSevk : stYukleme)));
    return found ? std::optional(ShippingDesignData({.SevkMi = dispatch, .BelgeNo = q.Fields(0).AsString()}))
                 : std::nullopt;
}
static const TDesignKinds shippingDesignKinds{{22, 2176, NewestShippingOrder}, {23, 2177, NewestShippingOrder}};

static bool SevkYukBasimi(TBasisClass&, int module, const TSevkYukYapi& key)
{
    return PrintWithDesign(module, ShippingDesignData(key));
}

static QString ShippingOrderAsPdf(
    TBasisClass& session, int module, const TSevkYukYapi& key, int design, const QString& folder)
{
    // Looked up at each call, so a missing export shows up here as a warning and not at start-up.
    const auto asPdf = GetModuleDLLProc<TEPostaBasimWithPDF>(kDesignLibrary, "EPostaBasimWithPDF");
    if (!asPdf)
        RaiseWarning(Msg(2848, "The library could not be loaded:") + ' ' + kDesignLibrary);
    return asPdf(session, module, ShippingDesignData(key), design, folder);
}

// The constant exists for the side effect of its initialiser. The casts make the compiler compare
// each function with the type that callers use in their lookup, which the lookup by name could not
// do.
[[maybe_unused]] static const bool shippingDesignsRegistered = [] {
    RegisterExport(kShippingDesignLibrary, "SevkYukBasimi", static_cast<TSevkYukBasimi*>(SevkYukBasimi));
    RegisterExport(kShippingDesignLibrary, "EPostaBasimWithPDF", static_cast<TSevkYukEPostaBasim*>(ShippingOrderAsPdf));
    return true;
}();

TShippingPrintResult PrintShippingOrders(bool dispatch, const QStringList& numbers, const QString& pdfFile)
{
    const auto print = GetModuleDLLProc<TSevkYukBasimi>(kShippingDesignLibrary, "SevkYukBasimi");
    if (!print)
        RaiseWarning(Msg(32005, "The library that prints"));
    TShippingPrintResult result;
    // One job spans the whole loop, and Finish is called once after the last document, so all
    // orders go out together.
    TBulkPrint job;
    for (const QString& number : numbers) {
        const TSevkYukYapi key{.SevkMi = dispatch, .MusteriMi = true, .BelgeNo = number, .CariKodu = {}};
        // A failure is noted and the loop goes on: of three numbers with the second one missing,
        // documents is 2 and failures has one line. A refused choice of design ends everything
        // instead, with printed still false.
        try {
            if (!print(NeededSession(), DesignModuleOf(key), key))
                return result;  // no design was chosen
            result.documents++;
        } catch (const std::exception& failure) {
            result.failures += number + ": " + failure.what();
        }
    }
    result.printed = job.Finish(pdfFile);
    return result;
}
