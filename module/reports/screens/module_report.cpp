/*
 * Runs a report in columns from one query: a derived class gives the SQL in Statement, describes
 * its columns in DeclareColumns and prints from WriteRecord. A column is a title with a callable,
 * which WriteLine calls for the current row. DoWork opens the query and writes the lines;
 * FormatReport then adds totals, formats the sheets and lets WriteClosing append to them. These
 * steps share the list of columns and the row cursor SatirNo. Callables made from fields refer to
 * the query, which lives no longer than DoWork.
 */
#include "module/reports/screens/module_report.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/text/text.h"
#include "module/ui/links/link_actions.h"
#include <QScopeGuard>

// --- columns

void TFaturaRaporThread::TextColumn(const QString& title, TTextValue value, TLinkValue link)
{
    columns.push_back({.title = title, .text = std::move(value), .link = std::move(link)});
}

void TFaturaRaporThread::NumberColumn(const QString& title, TNDSType kind, TNumberValue value, TLinkValue link)
{
    columns.push_back({.title = title, .number = std::move(value), .link = std::move(link), .kind = kind});
}

// Slot 0 stands for a column without a total, so the counter is raised before use and slots start
// at 1. The slot is an index into Agg_Genel and has to stay below its size. Where summed is given,
// the amount handed over for the total can differ from the printed one.
void TFaturaRaporThread::SumColumn(const QString& title, TNDSType kind, TNumberValue value, TNumberValue summed)
{
    if (++sumSlots >= int(RapFrm.Agg_Genel.size()))
        throw std::logic_error("a report has at most 20 columns with totals");
    columns.push_back(
        {.title = title, .number = std::move(value), .kind = kind, .sumSlot = sumSlots, .summed = std::move(summed)});
}

// The field is looked up once, when the column is declared, and then read through the reference
// for each row. This and the similar helpers below therefore belong in DeclareColumns, where the
// query is open.
TFaturaRaporThread::TTextValue TFaturaRaporThread::TextOf(const char* field) const
{
    return [&value = Field(field)] { return value.AsString(); };
}

TFaturaRaporThread::TTextValue TFaturaRaporThread::DateOf(const char* field) const
{
    return [&value = Field(field)] { return DateText(value.AsDateTime()); };
}

TFaturaRaporThread::TNumberValue TFaturaRaporThread::NumberOf(const char* field) const
{
    return [&value = Field(field)] { return value.AsFloat(); };
}

TFaturaRaporThread::TTextValue TFaturaRaporThread::DocumentNumber(bool official) const
{
    return TextOf(official ? "GIB_FATIRS_NO" : "FATIRS_NO");
}

TFaturaRaporThread::TTextValue TFaturaRaporThread::CustomerName() const
{
    return [&code = Field("CARI_KODU"), &name = Field("CARI_ISIM"), walkIn = Msg(1273, "Walk-in customer")] {
        return code.AsString() == u"000000000000000" ? walkIn : name.AsString();
    };
}

TFaturaRaporThread::TLinkValue TFaturaRaporThread::DocumentLink() const
{
    return
        [&kind = Field("FTIRSIP"), &mark = Field("YEDEK"), &number = Field("FATIRS_NO"), &code = Field("CARI_KODU")] {
            const TKorLinkAction program = DocumentLinkAction(kind.AsString(), mark.AsString());
            // The outer callable runs while the row is current, but the inner one is handed on and
            // may run after the query has moved. Number and code are therefore copied as text
            // instead of being read from the fields later.
            return [program, number = number.AsString(), code = code.AsString()] {
                return TKorFormlinkFactory::GetKorLink(program, {number, code});
            };
        };
}

TBasisRaporForm::TLinkMaker TFaturaRaporThread::LinkTo(TKorLinkAction record, const QString& key)
{
    // An empty key gives an empty maker, so the cell gets no link.
    if (key.isEmpty())
        return {};
    return [record, key] { return TKorFormlinkFactory::GetKorLink(record, {key}); };
}

TFaturaRaporThread::TLinkValue TFaturaRaporThread::CardLink(TKorLinkAction card, const char* keyField) const
{
    return [card, &key = Field(keyField)] { return LinkTo(card, key.AsString()); };
}

void TFaturaRaporThread::BranchColumns()
{
    TextColumn(Msg(1111, "Branch code"), TextOf("SUBE_KODU"));
    if (NeededSession().Company().IsletmeKodu == 0)
        TextColumn(Msg(2448, "Business unit code"), TextOf("ISLETME_KODU"));
}

// --- the run

void TFaturaRaporThread::DoWork()
{
    TXQuery query;
    StQuery = &query;
    // query is a local object, so StQuery is cleared even when an exception leaves the method;
    // otherwise it would point to a destroyed query.
    const auto forget = qScopeGuard([this] { StQuery = nullptr; });
    query.RecSQL(Statement());
    // The statement is already open here, and what is read is ready before the first WriteRecord.
    ReadMore();
    // These steps write to the report form and so go through Synchronize. ModifyColumns needs the
    // declared columns, and WriteOpening comes before the heading so that its lines stand above
    // it.
    Synchronize([this] {
        DeclareColumns();
        ModifyColumns();
        WriteOpening();
        if (!columns.empty())
            WriteHeading();
    });
    ForEachRow(query, [this] { WriteRecord(); });
}

void TFaturaRaporThread::ModifyColumns()
{
    // A kind sets the number format of its column, a number without one is entered in
    // WholeColumns, and text columns are left as they are.
    for (int col = 1; const TColumn& column : columns) {
        if (column.kind != ndstNone)
            RapFrm.ColNDS(col, column.kind);
        else if (column.number)
            RapFrm.WholeColumns += col;
        col++;
    }
}

void TFaturaRaporThread::WriteHeading()
{
    std::vector<TFreeCell> titles;
    for (const TColumn& column : columns)
        titles.push_back({column.title});
    WriteFreeLine(titles, rlTitle);
}

void TFaturaRaporThread::WriteLine()
{
    for (int col = 1; const TColumn& column : columns) {
        // Kumule suppresses the links, and the callable of a link is then not even called.
        const TRaporHucre cell{.col = col++,
            .nds = column.kind,
            .sumPos = column.sumSlot,
            .query = StQuery,
            .link = column.link && !RapFrm.Data.Kumule ? column.link() : nullptr,
            .summed = column.summed ? std::optional(column.summed()) : std::nullopt};
        // NaN stands for no value: RaporBas is not called, so the cell stays blank.
        if (!column.number)
            RapFrm.RaporBas(column.text(), SatirNo, cell);
        else if (const double number = column.number(); !std::isnan(number))
            RapFrm.RaporBas(number, SatirNo, cell);
    }
    // Nothing else in this method moves SatirNo, so this comes last, when the row is complete.
    RapFrm.NewSheetControl(SatirNo);
}

// A QVariant without a value leaves its cell blank but still uses up a column. WriteTotals relies
// on this to keep the totals under their own columns.
void TFaturaRaporThread::WriteFreeLine(const std::vector<TFreeCell>& cells, TReportLine style, int section)
{
    for (int col = 1; const TFreeCell& free : cells) {
        const TRaporHucre cell{
            .col = col++, .nds = free.kind, .sumPos = free.sumSlot, .link = free.link, .countsRecord = false};
        if (free.value.typeId() == QMetaType::QString)
            RapFrm.RaporBas(free.value.toString(), SatirNo, cell);
        else if (free.value.isValid())
            RapFrm.RaporBas(free.value.toDouble(), SatirNo, cell);
    }
    // Has to come before SkipLine, while SatirNo still points to the row just written.
    if (style != rlLine)
        RapFrm.StyleRow(SatirNo, style, section);
    SkipLine();
}

void TFaturaRaporThread::WriteTotals()
{
    std::vector<TFreeCell> totals;
    for (const TColumn& column : columns)
        totals.push_back(
            {column.sumSlot ? double(RapFrm.Agg_Genel[size_t(column.sumSlot)][0]) : QVariant(), column.kind});
    // Gets one cell for each column, blank where there is no total, and can change them before the
    // line is written.
    CompleteTotals(totals);
    WriteFreeLine(totals, rlTotal);
}

// With breaks the result form writes the totals.
void TFaturaRaporThread::FormatReport()
{
    if (RapFrm.Kapaniyor)
        return;
    RapFrm.RaporStatus->SetSimpleText(Msg(816, "The report is being formatted"));
    if (sumSlots && HasTotalLine() && !RapFrm.Data.HasBreakTotals())
        WriteTotals();
    RapFrm.RapFormat();

    const auto end = [this] { return std::pair(RapFrm.RaporBook->NumSheets(), SatirNo); };
    // The cursor is taken anew from the last sheet after formatting, and SkipLine moves it on so
    // that closing lines do not overwrite the last row.
    RapFrm.RaporBook->SetSheet(RapFrm.RaporBook->NumSheets());
    SatirNo = RapFrm.RaporBook->LastRow();
    SkipLine();
    const auto before = end();
    WriteClosing();
    // Sheet and row are compared together, since closing lines that run on to a new sheet could
    // stop at the same row number: (1, 40) and (2, 40) still differ. Without closing lines the
    // second formatting is spared.
    if (end() != before)
        RapFrm.RapFormat();
    RapFrm.RaporBook->SetSheet(1);
}
