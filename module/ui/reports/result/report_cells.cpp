// Cells of a report, with the rows that stand between its groups.
#include "module/core/format/calendar.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/data/dataset/xquery.h"
#include "module/ui/reports/result/report_form.h"

static constexpr TColor LevelColors[] = {clBlack, clNavy, clPurple};

int TRaporForm::Levels() const
{
    const int fields = std::min(int(Data.order.size()), TPreQuery::MostOrderFields);
    return fields == 1 && !GetOrderSum(0) ? 0 : fields;
}

// --- one cell

// What precedes every cell. True: it stands within groups.
bool TRaporForm::BeginCell(int& row, const TRaporHucre& cell)
{
    if (cell.onLastSheet && RaporBook->Sheet() != RaporBook->NumSheets())
        RaporBook->SetSheet(RaporBook->NumSheets());
    const bool grouped = cell.query && !HeaderWriting && Levels();
    if (grouped) {
        FollowGroups(row, *cell.query);
        // A record counts once for each row that it takes; in a cumulative report they all share one.
        const TRecordPlace place{nullptr, Data.Kumule ? cell.query->RowIndex() : 0, row};
        if (std::exchange(counted, place) != place && cell.countsRecord)
            for (TGroup& group : groups)
                group.records++;
    }
    if (cell.link && !(grouped && Data.Kumule))
        SetLink(row, cell.col, cell.link);
    return grouped;
}

static QString InPeoplesCalendar(const QString& text)
{
    const bool looksLikeDate = text.size() == 10 && text[2] == '.' && text[5] == '.' && IsFarsiCalendarActive();
    const std::optional<QDateTime> date = looksLikeDate ? ParseDate(text) : std::nullopt;
    return date && date->date().year() > 1800 ? LocalizationConvert::DateToLocalStr(*date) : text;
}

void TRaporForm::RaporBas(const QString& text, int& row, const TRaporHucre& cell)
{
    if (!BeginCell(row, cell) || !Data.Kumule)
        RaporBook->SetTextRC(row, cell.col, InPeoplesCalendar(text));
}

void TRaporForm::RaporBas(double number, int& row, const TRaporHucre& cell)
{
    const bool grouped = BeginCell(row, cell);
    const TNDSType kind = cell.nds ? cell.nds : GetNDSKolon(cell.col);
    const double scale = kind ? GetNDSOlcek(kind) : 1;
    const double shown = scale ? number / scale : 0;
    if (!grouped || !Data.Kumule)
        WriteNumber(row, cell.col, shown, cell.nds);
    else if (!GetNDSKolon(cell.col))
        SetNDSKolon(cell.col, cell.nds);
    if (cell.sumPos <= 0)
        return;
    const double summed = cell.summed.value_or(number), scaled = scale ? summed / scale : 0;
    if (cell.sumPos < int(Agg_Genel.size()))
        Agg_Genel[size_t(cell.sumPos)][0] += roundsSums ? RoundToDecimals(summed, Decimals()[cell.nds]) : summed;
    if (cell.query)
        grandTotals[size_t(cell.col)] += scaled;
    for (int level = 0; grouped && level < Levels(); level++)
        groups[size_t(level)].totals[size_t(cell.col)] += scaled;
}

void TRaporForm::RaporBas(int reserved, const QString& fieldVal, int fieldType, int& row, int col, int sumPos,
    TXQuery* query, TNDSType nds, TLinkMaker link)
{
    const TRaporHucre cell{col, nds, sumPos, query, std::move(link), reserved != 254, reserved != 255};
    if (fieldType == 0)
        RaporBas(fieldVal, row, cell);
    else if (fieldType == 1)
        RaporBas(TextToFloat(fieldVal), row, cell);
}

void TRaporForm::RaporTarihBas(const QString& date, int row, int col, const QString& prefix)
{
    RaporBas(prefix + InPeoplesCalendar(date), row, {.col = col});
}

void TRaporForm::WriteNumber(int row, int col, double number, TNDSType kind)
{
    const bool classic = RaporBook->IsClassic();
    if (kind && !classic)
        SetNDSKolon(col, kind);  // that book asks for its column's format
    RaporBook->SetNumberRC(row, col, number);
    if (classic)
        ColNDS(col, kind, row);
}

void TRaporForm::NewSheetControl(int& row, bool advance)
{
    if (!advance || HeaderWriting || ++row <= MaxRow())
        return;
    row = 1;
    RaporBook->AddSheet();
    if (OnModifyColumns)
        OnModifyColumns();
}

void TRaporForm::StyleRow(int row, TReportLine line, int section)
{
    if (line != rlLine || !Data.Kumule || !Levels())  // else the row is its group's
        SetRangeCellFormat(*RaporBook, row, row, 1, RaporBook->LastCol(), section, line, FRaporYapisi);
}

void TRaporForm::Box(int row1, int col1, int row2, int col2)
{
    RaporBook->SetSelection(row1, col1, row2, col2);
    RaporBook->SetBorder(2);
}

void TRaporForm::RenkAyari(int row1, int col1, int row2, int col2, TColor color)
{
    if (row1 < 1 || col1 < 1 || row2 < row1 || col2 < col1)
        return;
    RaporBook->ChangeFormat({row1, col1, row2, col2}, [&](TCellFormat& format) {
        format.FontColor = color;
        format.FontBold = format.FontUnderline = true;
        if (!RaporBook->IsClassic())
            format.FontSize = 9;
    });
}

// --- groups

QString TRaporForm::BreakValue(TXQuery& query, int field) const
{
    return (BreakInfoFieldByName ? query.FieldByName(Data.columns.at(size_t(field)).Field()) : query.Fields(field))
        .AsString();
}

static QString AsciiUpper(QString text)
{
    for (QChar& sign : text)
        if (sign >= 'a' && sign <= 'z')
            sign = sign.toUpper();
    return text;
}

// Ends the groups that this record leaves, and begins its own.
void TRaporForm::FollowGroups(int& row, TXQuery& query)
{
    if (compared == TRecordPlace{&query, query.RowIndex(), row})
        return;
    const int levels = Levels();
    std::array<QString, 3> values;
    int changed = RaporIlk ? 0 : levels;
    for (int level = levels - 1; level >= 0; level--) {
        values[size_t(level)] = AsciiUpper(BreakValue(query, Data.order[size_t(level)].column));
        if (values[size_t(level)] != groups[size_t(level)].value)
            changed = std::min(changed, level);
    }
    for (int level = levels - 1; level >= changed && !RaporIlk; level--)
        if (GetOrderSum(level)) {
            WriteTotals(groups[size_t(level)].totals, row, LevelColors[level]);
            NewSheetControl(row, true);
        }
    for (int level = levels - 1; level >= changed && !RaporIlk && Data.KirKaySay; level--) {
        WriteCount(level, row);
        NewSheetControl(row, true);
    }
    RaporIlk = false;
    for (int level = changed; level < levels; level++) {
        groups[size_t(level)] = {.value = values[size_t(level)]};
        if (GetOrderSum(level))
            WriteGroupHeader(level, row, query);
    }
    compared = {&query, query.RowIndex(), row};
}

void TRaporForm::WriteGroupHeader(int level, int& row, TXQuery& query)
{
    const bool titled = level == 0 && Data.BaslikSaha >= 0;
    RaporBook->SetTextRC(row, 1, BreakValue(query, titled ? Data.BaslikSaha : Data.order[size_t(level)].column));
    RenkAyari(row, 1, row, 1, LevelColors[level]);
    // In a cumulative report the innermost header stays, and takes its group's totals.
    NewSheetControl(row, level < Levels() - 1 || !Data.Kumule);
}

void TRaporForm::WriteTotals(const TTotals& totals, int row, TColor color)
{
    for (int col = 1; col < int(totals.size()); col++)
        if (const double total = totals[size_t(col)] ? RoundToDecimals(totals[size_t(col)], 8) : 0)
            WriteNumber(row, col, total, GetNDSKolon(col));
    RenkAyari(row, 1, row, RaporBook->LastCol(), color);
}

void TRaporForm::WriteCount(int level, int row)
{
    RaporBook->SetTextRC(row, 1, Msg(-1260, "Records:") + ' ' + QString::number(groups[size_t(level)].records));
    RenkAyari(row, 1, row, 1, LevelColors[level]);
}

// The subtotals and counts of the last groups, and the grand total.
void TRaporForm::CloseGroups()
{
    if (RaporIlk || !Data.HasBreakTotals() || std::exchange(groupsClosed, true))
        return;
    RaporBook->SetSheet(RaporBook->NumSheets());
    const int levels = Levels();
    int row = RaporBook->LastRow();
    if (!RaporBook->IsClassic() && !Data.Kumule)
        row++;  // this kind leaves a row free
    for (int level = levels - 1; level >= 0; level--)
        if (GetOrderSum(level)) {
            NewSheetControl(row, level < levels - 1 || !Data.Kumule);
            WriteTotals(groups[size_t(level)].totals, row, LevelColors[level]);
        }
    for (int level = levels - 1; level >= 0 && Data.KirKaySay; level--) {
        NewSheetControl(row, true);
        WriteCount(level, row);
    }
    NewSheetControl(row, true);
    WriteTotals(grandTotals, row, clMaroon);
}
