#include "module/edoc/engine/ubl/tax_groups.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "module/edoc/engine/ubl/line_selection.h"
#include "module/edoc/rules/codes/special_tax.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/totals/document_totals.h"
#include "module/invoice/document/totals/special_tax.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/params/param_record.h"
#include "platform/base/errors.h"

// Levies

std::vector<TKalemOSBInfo> CollectOsbLevies(const TGnlFat& document, const TEDocSettings& settings)
{
    std::vector<TKalemOSBInfo> levies;
    for (const TGnlKalemPtr& line : document.FGnlKalemler.YedKlmList()) {
        if (!IsOsbLevyLine(*line, settings))
            continue;
        const QString code = line->KalemDetay.LevyCode();
        TKalemOSBInfo& levy = GroupAmong(levies, {code}, [&](const TKalemOSBInfo& each) { return each.fKod == code; });
        levy.fOran = DesignNumber(line->KalemDetay.LevyRate());
        levy.fTutar += document.FGnlKalemler.KalemTutar(*line);
    }
    return levies;
}

QString OsbLevyName(const QString& code)
{
    static const QHash<QString, QString> names{{"8002", "ENERJİ FONU"}, {"8004", "TRT PAYI"}, {"8005", "ELK.TÜK.VER."}};
    return names.value(code);
}

// By rate

static void AddAtRate(std::vector<TKalemOIVInfo>& groups, double rate, long double amount)
{
    const auto fits = [&](const TKalemOIVInfo& each) { return each.fOIVPercent == rate; };
    GroupAmong(groups, {rate}, fits).fOIVTutar += double(amount);
}

std::vector<TKalemOIVInfo> CollectStopaj(const TGnlFat& document)
{
    std::vector<TKalemOIVInfo> groups;
    for (const TGnlKalemPtr& line : document.FGnlKalemler.YedKlmList())
        if (const TGnlKalemDetay& detail = line->KalemDetay; detail.StopajOran > 0 && detail.StopajTutar > 0)
            AddAtRate(groups, detail.StopajOran, document.TutarYuvarla(detail.StopajTutar));  // as the totals take it
    return groups;
}

std::vector<TKalemOIVInfo> CollectTobaccoInvoiceVat(const TGnlFat& document)
{
    std::vector<TKalemOIVInfo> groups;
    if (!SigaraKalemVar(document))
        return groups;
    for (const TGnlKalemPtr& line : document.FGnlKalemler.YedKlmList())
        if (!line->SigaraStok && line->STra_KDV != 0)
            AddAtRate(
                groups, line->STra_KDV, line->STra_BF * (line->STra_KDV / 100.0L) * MainQuantityOf(document, *line));
    return groups;
}

// Special consumption tax

bool HasOtv(const TGnlFat& document) { return document.Ust.OTV > 0 || document.Ust.DovizOtvTut > 0; }

static bool LineCarriesOtv(const TGnlKalem& line)
{
    return line.Otvtut != 0 || (line.SpecialTaxOfPiece != 0 && !line.OTVKod.isEmpty());
}

bool IsLineOtvWritten(const TGnlFat& document, const TGnlKalem& line, const TEDocSettings& settings)
{
    return settings.LineOtv && !settings.NetPrices && HasOtv(document) && LineCarriesOtv(line);
}

QString OtvTypeName(const QString& code, const TEDocSettings& settings)
{
    static const QHash<QString, QString> names{{"0071", "ÖTV 1.LİSTE"}, {"9077", "ÖTV 2.LİSTE"},
        {"0073", "ÖTV 3.LİSTE"}, {"0075", "ÖTV 3A LİSTE"}, {"0076", "ÖTV 3B LİSTE"}, {"0077", "ÖTV 3C LİSTE"},
        {"0074", "ÖTV 4.LİSTE"}};
    if (settings.CommunicationTax)
        return "Özel İletişim Vergisi";
    return settings.PlainOtvName ? "OTV" : names.value(code, "OTV");
}

// By stock code. The cards number the lists 3A to 4 in their order, which is not that of the authority's codes.
static QHash<QString, QString> SpecialTaxCodesOfStocks(const TGnlFat& document)
{
    static const QHash<QString, QString> moved{{"0074", "0075"}, {"0075", "0076"}, {"0076", "0077"}, {"0077", "0074"}};
    const CachedRows cards(Database().run(
        Sql("Select STOK_KODU, S_YEDEK1 From STSABITEK Where STOK_KODU In %1", StockCodesOf(document)).toStdString()));
    QHash<QString, QString> codes;
    for (int i = 0; i < cards.RowCount(); i++)
        codes[cards.Text("STOK_KODU", i)] = moved.value(cards.Text("S_YEDEK1", i), cards.Text("S_YEDEK1", i));
    return codes;
}

// Goods that go back to their supplier are in the list that he has named, whatever their card lacks.
static QString SpecialTaxCodeOf(const TGnlKalem& line, const QString& ofStock)
{
    return ofStock.isEmpty() && SpecialTaxCodes.contains(line.OTVKod) ? QString(line.OTVKod) : ofStock;
}

static double LineSpecialTaxRate(const TGnlFat& document, const TGnlKalem& line)
{
    const TGnlKalemler& lines = document.FGnlKalemler;
    if (lines.GetKalemOtvOran(line))
        return RoundAmount(6, (long double)lines.GetkalemOtvTutar(line) * document.Totals.GetOtvOranPayda());
    const double price = line.STra_NF != 0 ? line.STra_NF : line.STra_BF;
    return price == 0 ? 0 : RoundAmount(2, line.SpecialTaxOfPiece * 100.0L / price);
}

// One for each line; without a code for those that carry none.
static std::vector<std::optional<TKalemOtvInfo>> OtvOfLines(const TGnlFat& document, const TEDocSettings& settings)
{
    const QHash<QString, QString> codes =
        settings.CommunicationTax ? QHash<QString, QString>() : SpecialTaxCodesOfStocks(document);
    std::vector<std::optional<TKalemOtvInfo>> taxes;
    for (const TGnlKalemPtr& line : document.FGnlKalemler.YedKlmList()) {
        std::optional<TKalemOtvInfo>& tax = taxes.emplace_back();
        if (!LineCarriesOtv(*line))
            continue;
        const long double quantity = MainQuantityOf(document, *line);
        tax = {.fOtvTip = settings.CommunicationTax ? "4080" : SpecialTaxCodeOf(*line, codes.value(line->STra_KOD)),
            .fOTVTutar = document.TutarYuvarla(double(line->SpecialTaxOfPiece * quantity)),
            .fOTVMatrah = double(WithoutTaxInCost(document, *line, line->STra_NF) * quantity),
            .fKalemIstisna = line->KalemDetay.KALEMISTISNA,
            .fKalemOTVPercent = LineSpecialTaxRate(document, *line),
            .Gekap = document.FGnlKalemler.GetKalemGEKAPToplamTutar(*line)};
        if (tax->fOtvTip.isEmpty())  // the authority refuses an invoice without it
            RaiseWarning(Msg(44614, "A stock that bears special tax names no list"));
    }
    return taxes;
}

static void BalanceOtv(std::vector<TKalemOtvInfo>& taxes, const TGnlFat& document)
{
    if (!taxes.empty())
        taxes[0].fOTVTutar += double(document.Ust.OTV - SumOfGroups(taxes, &TKalemOtvInfo::fOTVTutar));
}

static std::vector<TKalemOtvInfo> GroupOtv(
    const std::vector<std::optional<TKalemOtvInfo>>& ofLines, const TGnlFat& document, const auto& keyOf)
{
    std::vector<TKalemOtvInfo> groups;
    for (const std::optional<TKalemOtvInfo>& tax : ofLines) {
        if (!tax)
            continue;
        TKalemOtvInfo& group = GroupAmong(groups,
            {.fOtvTip = tax->fOtvTip, .fKalemIstisna = tax->fKalemIstisna, .fKalemOTVPercent = tax->fKalemOTVPercent},
            [&](const TKalemOtvInfo& each) { return keyOf(each) == keyOf(*tax); });
        group.fOTVTutar += tax->fOTVTutar;
        group.fOTVMatrah += tax->fOTVMatrah;
        group.Gekap += tax->Gekap;
    }
    BalanceOtv(groups, document);
    return groups;
}

TOtvGroups CollectOtvGroups(const TGnlFat& document, const TEDocSettings& settings)
{
    if (!HasOtv(document))
        return {};
    const auto ofLines = OtvOfLines(document, settings);
    TOtvGroups all{GroupOtv(ofLines, document,
        [](const TKalemOtvInfo& tax) { return std::tie(tax.fOtvTip, tax.fKalemIstisna, tax.fKalemOTVPercent); })};
    for (const std::optional<TKalemOtvInfo>& tax : ofLines)
        all.PerLine.push_back(tax.value_or(TKalemOtvInfo()));
    BalanceOtv(all.PerLine, document);
    return all;
}

std::vector<TKalemOtvInfo> CollectOtvByTaxCode(const TGnlFat& document, const TEDocSettings& settings)
{
    return GroupOtv(OtvOfLines(document, settings), document, [](const TKalemOtvInfo& tax) { return tax.fOtvTip; });
}

// Accommodation tax. Its base stands in the line's price for the special tax, its own rate in that for customs.

TKonaklamaInfo AccommodationOfLine(const TGnlFat& document, const TGnlKalem& line)
{
    const double rate =
        line.KalemDetay.AccommodationRate > 0 ? line.KalemDetay.AccommodationRate : AccommodationTax(document).rate;
    const long double base = (long double)line.Stra_OTVFiyat * MainQuantityOf(document, line);
    return {rate, double(base), double(base * rate / 100)};
}

std::vector<TKonaklamaInfo> BuildAccommodationList(const TGnlFat& document)
{
    std::vector<TKonaklamaInfo> groups;
    for (const TGnlKalemPtr& line : document.FGnlKalemler.YedKlmList()) {
        if (line->Stra_OTVFiyat <= 0)
            continue;
        const TKonaklamaInfo own = AccommodationOfLine(document, *line);
        TKonaklamaInfo& group = GroupAmong(
            groups, {own.FKonOran}, [&](const TKonaklamaInfo& each) { return each.FKonOran == own.FKonOran; });
        group.FKonMatrah += own.FKonMatrah;
        group.FKonVerTutar += line->KonaklamaVergisiTutar;  // as the totals took it
    }
    return groups;
}

double AccommodationTaxAmount(const TGnlFat& document)
{
    const int cost = AccommodationTax(document).cost;
    return cost >= 1 && cost <= 3 ? std::max(document.Ust.Fat_AltM[cost], 0.0) : 0;
}
