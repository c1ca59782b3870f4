#include "module/reports/rules/print/line_fields.h"
#include "module/core/format/numbers.h"
#include "module/costing/rules/stockcost/stock_costs.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/totals/document_totals.h"
#include "module/invoice/lines/line_rules.h"
#include "module/reports/rules/print/field_group.h"

namespace {
// What pieces of the document's stocks cost on the day on which they moved. Each stock is read once, and only if a
// design asks.
class PrintedCosts {
public:
    PrintedCosts(const QDate& documentDay, int priceDecimals) : day(documentDay), decimals(priceDecimals) {}
    TDesignNumber Cost(const QString& stock, int key, const QString& way)
    {
        static const QStringList ways{
            "songiris", "songirisbrut", "agirlikli", "hareketli", "alis", "lifo", "fifo", "aylik"};  // as TCostMethod
        const qsizetype known = ways.indexOf(way);
        const TCostMethod method = known < 0 ? TCostMethod::Weighted : TCostMethod(known);
        const TCostScope scope = ScopeOfCosts(method, TCostScope::Branch);
        auto found = stocks.find({stock, scope});
        if (found == stocks.end())
            found = stocks.emplace(std::pair(stock, scope), TCostSource{.stock = stock, .scope = scope}).first;
        return {found->second.Cost(method, found->second.DayOfGoods(key, day)).price, decimals};
    }
private:
    const QDate day;
    const int decimals;
    std::map<std::pair<QString, TCostScope>, TStockCosts> stocks;
};

class LineFields : TFieldGroup {
public:
    LineFields(const TGnlFat& document, const QHash<QString, QStringList>& names)
        : TFieldGroup(document), sentNames(names)
    {}

    // In the main unit. Parcels are counted as such; of other goods free ones, and those that customs still hold, are
    // on the paper, too.
    static double Quantity(const TGnlKalem& line)
    {
        return line.KoliStok ? line.STra_GCMIK2 + line.KKMalF
                             : line.STra_GCMIK + line.STra_MALFISK + line.Stra_Exportmik;
    }

    // A line without a quantity, as a difference in price, counts once.
    double Amount(const TGnlKalem& line) const
    {
        return Quantity(line) == 0 && lines.HesMik(line) == 1 ? line.STra_BF : lines.KalemTutar(line);
    }

    // Quantity and price are those of the unit in which the line was entered: 24 pieces at 5 are 2 dozens at 60.
    TDesignRow Line(const TGnlKalem& line, int index) const
    {
        const bool ownUnit = line.Olcubr >= 2 && line.Olcubr <= 5 && lines.KlmCvr(line.Olcubr, line) > 0;
        const double ratio = ownUnit ? lines.KlmCvr(line.Olcubr, line) : 1;
        const bool renamed = line.Ekalanneden == '1' && !line.Ekalan.isEmpty(),
                   foreign = document.Totals.DovizliKalem(line);
        QStringList notes;
        for (const QString& note : line.KalemSatirAc.Aciklamalar.items)
            if (!note.isEmpty())
                notes += note;
        return {{"Sira", QString::number(index + 1)}, {"Kod", line.STra_KOD},
            {"Ad", renamed ? QString(line.Ekalan) : NameOfGoods(line)},
            {"Yapilandirma", line.YapAcik.isEmpty() ? QString(line.Yapkod) : QString(line.YapAcik)},
            {"Not", notes.join(' ')}, {"Miktar", Number(Quantity(line) * ratio, ndstMiktar)},
            {"MalFazlasi", Number(line.STra_MALFISK * ratio, ndstMiktar)},
            {"Birim", line.OBR[ownUnit ? line.Olcubr : 1]}, {"Fiyat", Number(line.STra_BF / ratio, ndstFiyat)},
            {"DovizFiyat", Number(foreign ? ForeignPriceOf(document, line) / ratio : 0, ndstDovFiyat)},
            {"Doviz", PrintedCurrencyName(foreign ? line.STra_DOVTIP : 0)}, {"Iskonto", Discounts(line, ratio)},
            {"KdvOrani", TDesignNumber{line.STra_KDV, -1}}, {"Tutar", Money(Amount(line))},
            {"Depo", QString::number(line.DEPO_KODU)},
            {"GirisDeposu", line.Gir_Depo_Kodu && IsTransfer(Kind()) ? QString::number(line.Gir_Depo_Kodu) : QString()},
            {"TeslimTarihi", line.STra_testar}, {"Siparis", line.STra_SIPNUM}, {"EkAlan", line.Ekalan},
            {"Proje", line.ProjeKodu},
            {"Maliyet",
                TDesignRead([costs = costs, stock = QString(line.STra_KOD), key = line.IncKeyNo](const QString& way) {
                    return costs->Cost(stock, key, way);
                })}};
    }
private:
    // A line may stand in the e-document together with another of the same goods.
    QString NameOfGoods(const TGnlKalem& line) const
    {
        const QStringList sent = sentNames.value(line.STra_KOD);
        if (sent.isEmpty())
            return line.MALADI;
        qsizetype before = 0;
        for (int i = 0; i < lines.KalemAdedi() && lines.GetKalem(i) != &line; i++)
            before += lines.GetKalem(i)->STra_KOD == line.STra_KOD;
        return sent[std::min(before, sent.size() - 1)];
    }

    // "%10 + %5"; the first one may be an amount for each unit.
    QString Discounts(const TGnlKalem& line, double ratio) const
    {
        QStringList all;
        const bool amount = line.Isk_Flag == itTutar;
        if (amount && line.STra_SatIsk != 0)
            all += FormatNDSValue(line.STra_SatIsk / ratio, document.NDSVal[ndstTutar]);
        for (const double rate : {amount ? 0 : line.STra_SatIsk, line.STra_SatIsk2, line.STra_SatIsk3,
                 line.STra_SatIsk4, line.STra_SatIsk5, line.STra_SatIsk6})
            if (rate != 0)
                all += '%' + FormatAmount(RoundToDecimals(rate, 4));
        return all.join(" + ");
    }

    const QHash<QString, QStringList>& sentNames;
    const std::shared_ptr<PrintedCosts> costs = std::make_shared<PrintedCosts>(
        u.Tarih.date(), document.NDSVal[ndstFiyat]);
};

// "10" in place of "10,000", but all of a column alike, so that its digits stand below each other.
void DropNeedlessDecimals(std::vector<TDesignRow>& rows, const char* field, int needed)
{
    const auto numberOf = [&](TDesignRow& row) -> TDesignNumber& {
        return std::get<TDesignNumber>(std::ranges::find(row, field, &TDesignField::Name)->Value);
    };
    for (TDesignRow& row : rows) {
        const auto [value, most] = numberOf(row);
        while (needed < most && RoundToDecimals(value, needed) != RoundToDecimals(value, most))
            needed++;
    }
    for (TDesignRow& row : rows)
        numberOf(row).Decimals = needed;
}

}

std::vector<TDesignRow> LinesOnPaper(
    const TGnlFat& document, const TGnlKalem* onlyLine, const QHash<QString, QStringList>& sentNames)
{
    const LineFields fields(document, sentNames);
    const TGnlKalemler& lines = document.FGnlKalemler;
    std::vector<TDesignRow> rows;
    if (onlyLine)
        rows.push_back(fields.Line(*onlyLine, 0));
    for (int i = 0; !onlyLine && i < lines.KalemAdedi(); i++)
        rows.push_back(fields.Line(*lines.GetKalem(i), i));
    DropNeedlessDecimals(rows, "Miktar", 0);
    DropNeedlessDecimals(rows, "Fiyat", 2);
    return rows;
}
