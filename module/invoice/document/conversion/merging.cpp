#include "module/invoice/document/conversion/merging.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/links/billed_differences.h"
#include "module/invoice/lines/line_list.h"

static const QStringList kTermColumns{"TIPI", "EXPORTTYPE", "KDV_DAHILMI", "BAG_TUTAR", "KOD1", "KOD2", "ODEKOD",
    "GENISK1TIP", "GENISK2TIP", "GENISK3TIP"};

QString SharedTermColumns(const QString& table, const QString& prefix)
{
    QStringList columns;
    for (const QString& column : kTermColumns)
        columns += (column.startsWith("KOD") ? OwnText(table, column).text : table + '.' + column) + ' ' + prefix
            + column;
    return columns.join(',');
}

TSharedTerms ReadSharedTerms(TXQuery& row, const QString& prefix)
{
    const auto text = [&](const char* column) { return row.FieldByName(prefix + column).AsString().trimmed(); };
    const auto whole = [&](const char* column) { return row.FieldByName(prefix + column).AsInteger(); };
    return {.type = whole("TIPI"),
        .exportType = whole("EXPORTTYPE"),
        .vatIncluded = text("KDV_DAHILMI") == "E",
        .contract = whole("BAG_TUTAR"),
        .code1 = text("KOD1"),
        .code2 = text("KOD2"),
        .plan = text("ODEKOD"),
        .discountKinds = {whole("GENISK1TIP"), whole("GENISK2TIP"), whole("GENISK3TIP")}};
}

TSharedTerms SharedTermsOf(const TUstBilgiler& header)
{
    const auto code = [](QChar letter) { return letter > ' ' ? QString(letter) : QString(); };
    const auto kind = [&](int i) { return header.Gen_Isk[i].Tip; };
    TSharedTerms terms{.type = FatTipKod[header.Tipi],
        .exportType = header.Exporttype,
        .vatIncluded = header.KDV_Dahilmi,
        .contract = header.BaglantiNo,
        .code1 = code(header.Kod1),
        .code2 = code(header.Kod2),
        .plan = QString(header.OdeKod).trimmed(),
        .discountKinds = {kind(1), kind(2), kind(3)}};
    if (header.FtIrSip == afSIrs || header.FtIrSip == afAIrs) {
        terms.posted = code(header.Yedek);
        terms.account = header.AlisIrsKarsiKod;
        terms.invoice = {int(header.IlacFaturasi), int(header.HalFaturasi), int(header.SarjFaturasi),
            header.YatirimTesvik ? 1
                : header.IDIS    ? 2
                                 : 0};
    }
    return terms;
}

int WhyApart(const TSharedTerms& one, const TSharedTerms& other, bool paid)
{
    if (std::tie(one.type, one.exportType) != std::tie(other.type, other.exportType))
        return 2001;
    if (one.contract != other.contract)
        return 2004;
    if (one.vatIncluded != other.vatIncluded)
        return 21910;
    if (std::tie(one.code1, one.code2) != std::tie(other.code1, other.code2))
        return 21911;
    if (paid && one.plan != other.plan)
        return 21912;
    if (paid && one.discountKinds != other.discountKinds)
        return 21913;
    if (std::tie(one.posted, one.account) != std::tie(other.posted, other.account))
        return 36026;
    return one.invoice != other.invoice ? 5907 : 0;
}

// A source may itself be of several: then its header shows the average, and its lines have rates of their own.
void KeepDiscountRates(TGnlKalem& line, const Numbered<TGenIsk, 3>& ofHeader)
{
    for (int i = 1; i <= 3; i++) {
        const double own = line.KalemDetay.GenIskOran[i], rate = own ? own : ofHeader[i].Oran;
        line.KalemGenIskOran[i] = rate > 0 ? rate : OwnRate::None;
    }
}

void FollowHeaderDiscount(TGnlKalemler& lines, int number)
{
    for (const TGnlKalemPtr& line : lines.KlmList())
        line->KalemGenIskOran[number] = line->KalemDetay.GenIskOran[number] = OwnRate::OfDocument;
}
