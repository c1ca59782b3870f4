#include "module/conditions/group_conditions.h"
#include "module/conditions/condition_reads.h"
#include "module/conditions/conditions.h"
#include "module/conditions/stored_filter.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/params/param_record.h"
#include "platform/base/errors.h"

namespace {
constexpr const char* GroupStockView = "STSABITKOSILISKI";

// The relations of the document's lines: those that wait stand before the stored ones.
struct TGroupRelations {
    explicit TGroupRelations(const TGnlFat& document)
    {
        TXQuery q;
        for (q.RecSQL(Sql(
                 "Select Distinct TIP, SATIRINCKEYNO, KOSULINCKEYNO From FATKALEMILISKI Where %1 And TIP In ('K','M')",
                 SqlPiece{BelgeIliskileri(document.Ust)}));
             !q.Eof(); q.Next())
            if (q.Fields(0).AsString() == "K")
                rows[q.Fields(1).AsInteger()] += q.Fields(2).AsInteger();
            else
                gifts[q.Fields(1).AsInteger()] = q.Fields(2).AsInteger();
    }
    QList<int> RowsOf(const TGnlKalem& line) const
    {
        return line.Iliskiler.KosulSatirlari.value_or(rows.value(line.IncKeyNo));
    }
    int GiftOf(const TGnlKalem& line) const
    {
        return line.Iliskiler.GrupMalFazlasi ? line.Iliskiler.GrupMalFazlasi : gifts.value(line.IncKeyNo);
    }
    QHash<int, QList<int>> rows;
    QHash<int, int> gifts;
};

QSet<QString> StocksPassing(const QString& filter, const TGnlFat& document)
{
    QStringList stocks;
    for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList())
        stocks += line->STra_KOD;
    return KeysPassingStoredFilter(filter, GroupStockView, "STOK_KODU", stocks);
}

// A line that is all free goods neither counts nor gets a discount.
void FindGroupLines(TGrupKosulInfo& group, int reportCode, TGnlFat& document, const TGroupRelations& relations)
{
    const TKosulDetay& row = group.KosDet;
    const bool ownDiscounted = !row.IskontoStokIliski.isEmpty();
    const QSet<QString> filtered = reportCode == ByStockFilter
        ? StocksPassing(row.StokIliski, document)
        : QSet<QString>(),
                        discounted = ownDiscounted ? StocksPassing(row.IskontoStokIliski, document) : QSet<QString>();
    const auto belongs = [&](const TGnlKalem& line) {
        if (relations.RowsOf(line).contains(group.Key()))
            return true;
        if (!row.StokKodu.isEmpty())
            return row.StokKodu == line.STra_KOD;
        return reportCode < ByStockFilter
            ? GroupCode(reportCode, line) == row.RaporKodu
            : filtered.contains(line.STra_KOD);
    };
    for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList()) {
        if (relations.GiftOf(*line) == group.Key())
            group.FreeGoods.push_back(line.get());
        if (line->STra_GCMIK == 0)
            continue;
        if (belongs(*line))
            group.Lines.push_back(line.get());
        if (ownDiscounted ? discounted.contains(line->STra_KOD) : belongs(*line))
            group.Discounted.push_back(line.get());
    }
}

// Free goods that a line has already count against the group.
void WorkOutGroup(TGrupKosulInfo& group, const TGnlFat& document)
{
    const TKosulDetay& row = group.KosDet;
    long double pieces = 0, value = 0;
    for (const TGnlKalem* line : group.Lines) {
        const long double counted = (long double)line->STra_GCMIK - line->STra_MALFISK;
        pieces += counted * document.FGnlKalemler.KlmCvr(uint8_t(row.OlcuBr), *line);
        value += counted * line->STra_BF;
    }
    const int decimals = document.NDSVal[ndstMiktar];
    const double quantity = RoundToDecimals(pieces, decimals),
                 amount = RoundToDecimals(value, document.NDSVal[ndstTutar]);
    group.HakMiktar = KosulMalFazlasi(row.MalFazlasi, row.MalFiskTutMik == 'T' ? amount : quantity, decimals);
    const TRangeIskonto& range = row.DetayRangeIskonto;
    const int reached = ReachedRange(range, range.MiktarmiTutarmi == 'M' ? quantity : amount);
    group.IskOran = reached ? range.Iskler[reached] : 0;
}

double* DiscountSlotOf(TGnlKalem& line, const TGrupKosulInfo& group)  // null: the group gives none
{
    double* const places[] = {&line.STra_SatIsk, &line.STra_SatIsk2, &line.STra_SatIsk3, &line.STra_SatIsk4,
        &line.STra_SatIsk5, &line.STra_SatIsk6};
    const TRangeIskonto& range = group.KosDet.DetayRangeIskonto;
    return range.Varmi && range.HangiIsk >= 1 && range.HangiIsk <= 6 ? places[range.HangiIsk - 1] : nullptr;
}

double JoinedDiscount(QChar policy, double old, double rate)
{
    if (old <= 0)
        return rate;
    return policy == 'B' ? std::max(old, rate)
        : policy == 'K'  ? std::min(old, rate)
        : policy == 'T'  ? old + rate
                         : rate;
}
}

double TGrupKosulInfo::Taken() const
{
    long double taken = 0;
    for (const TGnlKalem* line : FreeGoods)
        taken += (long double)line->STra_GCMIK + line->STra_MALFISK;
    return RoundToDecimals(taken, 8);
}

TGroupConditions ReadGroupConditions(TGnlFat& document)
{
    const TGroupRelations relations(document);
    QStringList keys;
    for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList())
        for (const int key : relations.RowsOf(*line) + QList{relations.GiftOf(*line)})
            keys += QString::number(key);
    keys.removeDuplicates();
    TGroupConditions groups;
    TXQuery q;
    if (keys.isEmpty())
        return groups;
    const TUstBilgiler& header = document.Ust;
    TKosul engine(document);
    for (q.RecSQL(
             Sql("Select KOSUL_KOD, INCKEYNO From KOSDETAY Where ISLEMTIPI = 'G' And INCKEYNO In (%1) Order By 1, 2",
                 SqlPiece{keys.join(',')}));
         !q.Eof(); q.Next()) {
        const QString code = q.Fields(0).AsString();
        engine.Hazirla(code, document);
        TGrupKosulInfo group;
        engine.DetayVer({.OdemeGun = header.OdemeGunu,
                            .Tarih = header.KosulTarihi,
                            .VarsayilanFiyatTarihi = header.FiyatTarihi,
                            .Kod = code,
                            .IncKeyNo = q.Fields(1).AsFloat()},
            group.KosDet);
        if (group.Key() != q.Fields(1).AsInteger())  // no longer valid on the document's day
            continue;
        FindGroupLines(group, engine.FKosulMas.KosulRaporKodu, document, relations);
        WorkOutGroup(group, document);
        groups.push_back(std::move(group));
    }
    return groups;
}

std::vector<TFreeStock> FreeStocksOf(const TGrupKosulInfo& group, const TGnlFat& document)
{
    const TKosulDetay& row = group.KosDet;
    if (group.HakMiktar <= 0 || (row.MalFiskGrupMu && row.MalFIskIliski.isEmpty()))
        return {};
    if (row.MalFiskGrupMu && !IsStoredFilter(row.MalFIskIliski, GroupStockView))
        RaiseWarning(Msg(23320, "The free stocks of the condition %1 are").arg(row.Kod));
    const QString stock = row.MalFazlasi.StokKod.isEmpty() ? row.StokKodu : row.MalFazlasi.StokKod,
                  stocks = row.MalFiskGrupMu ? row.MalFIskIliski : Sql("STOK_KODU = %1", stock),
                  balance = document.Prm.TarihselBakiye == 'E'
        ? Sql("Select Sum(Case STHAR_GCKOD When 'G' Then STHAR_GCMIK Else -STHAR_GCMIK End) From STHAR B Where "
              "STHAR_TARIH <= %1",
            document.Ust.Tarih)
        : QString("Select Sum(TOP_GIRIS_MIK - TOP_CIKIS_MIK) From STOKPH B Where DEPO_KODU = 0");
    TXQuery q;
    q.RecSQL(
        Sql("Select STOK_KODU, STOK_ADI, (%1 And B.STOK_KODU = S.STOK_KODU And B.SUBE_KODU = %2 And B.YAPKOD Is Null) "
            "From %3 S Where (%4) Order By 1",
            SqlPiece{balance}, int(NeededSession().Branch()), SqlPiece{GroupStockView}, SqlPiece{stocks}));
    std::vector<TFreeStock> found;
    for (; !q.Eof(); q.Next())
        found.push_back({q.Fields(0).AsString(), q.Fields(1).AsString(), q.Fields(2).AsFloat()});
    return found;
}

void WriteGroupDiscounts(TGnlFat& document, const TGroupConditions& groups)
{
    const auto clear = [](TGnlKalem& line, const TGrupKosulInfo& group) {
        if (double* slot = DiscountSlotOf(line, group))
            *slot = 0;
    };
    if (groups.empty())
        return;
    for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList())  // the first group's slot is kept for groups
        clear(*line, groups[0]);
    for (const TGrupKosulInfo& group : groups)
        for (TGnlKalem* line : group.Discounted)
            clear(*line, group);
    for (const TGrupKosulInfo& group : groups)
        for (TGnlKalem* line : group.Discounted) {
            double* const slot = DiscountSlotOf(*line, group);
            if (!slot || group.IskOran <= 0)
                continue;
            *slot = JoinedDiscount(document.Prm.GRPKOSISKPOLITIKA, *slot, group.IskOran);
            if (*slot > 100)
                RaiseWarning(Msg(23321, "The group discounts of %1 exceed 100").arg(line->STra_KOD));
            if (slot == &line->STra_SatIsk)
                line->Isk_Flag = itOran;
        }
}

void NoteGroupResults(TGnlFat& document, const TGroupConditions& groups)
{
    QList<int> complete;
    for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList())
        line->Iliskiler.Gruplar.clear();
    for (const TGrupKosulInfo& group : groups) {
        for (TGnlKalem* line : group.Lines)
            line->Iliskiler.Gruplar += group.Key();
        if (group.Taken() == group.HakMiktar)
            complete += group.Key();
    }
    for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList())
        line->Iliskiler.GrupSonucu.reset();
    if (TGnlKalem* first = document.FGnlKalemler.IlkKalem())
        first->Iliskiler.GrupSonucu = {complete, complete.size() == qsizetype(groups.size())};
}
