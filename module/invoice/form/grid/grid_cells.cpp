// What the grid view shows: its columns, the texts and pictures of its cells, the defaults and the totals.
#include "module/core/format/numbers.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/shown_field.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/form/feed/line_feed.h"
#include "module/invoice/form/grid/line_grid.h"
#include "module/invoice/form/lines/edited_row.h"
#include "module/invoice/form/lines/line_editor.h"
#include "platform/ui/layout/layout.h"

// ---- Columns: one for each field that the kind of document has, in the order in which they are entered

void TLineGrid::AddColumn(TColumn column, const QString& title, int width, TAlignment alignment)
{
    ncKalemGrid->AddColumn(title, std::max(width, TextWidth(title) + 16), alignment);
    // Pushed together with the grid's own column, so an index into columns is also the number of a
    // grid column.
    columns.push_back(std::move(column));
}

static TNDSType NumberKindOf(const TWinControl* field)
{
    // A cast of null gives null, so a column without a field comes out as ndstNone.
    const auto* bound = dynamic_cast<const TBoundNumberEdit*>(field);
    const auto* typed = dynamic_cast<const TKorEdit*>(field);
    return bound ? bound->NDSType : typed ? typed->NDSType : ndstNone;
}

void TLineGrid::AddFieldColumn(TWinControl& field)
{
    TColumn column{TShows::Field, &field};
    for (TControl* part : form._KalemGrp->Controls())
        if (auto* picker = dynamic_cast<TRehberBtn*>(part); picker && picker->LUCustomEdit == &field)
            column.picker = picker;
    const TStrGrid& list = *form.KalemListesi;
    // Remembers which column of KalemListesi shows the same field; FieldText takes the text of the
    // cell from there. It stays negative if none does.
    for (int col = list.FixedCols(); list.ColumnAt(col); col++)
        if (list.ColumnAt(col)->FocusControl == &field)
            column.listColumn = col;
    const TLabel* label = LabelOf(&field);
    const bool number = NumberKindOf(&field) != ndstNone || dynamic_cast<TDBNumber*>(&field);
    // For 10 characters and a picker this makes 10 * 7 + 34 = 104; fewer than 4 characters count
    // as 4.
    int width = std::max<int>(field.Chars, 4) * 7 + (column.picker ? 34 : 14);
    if (&field == form.Isim || field.ControlCount())  // a frame is as wide as what it holds
        width = field.ControlCount() ? field.Width() : 180;
    // The caption has to be read before it is emptied below: a check box without a label gets its
    // title from it.
    AddColumn(column, label ? label->Caption() : field.Caption(), width, number ? taRightJustify : taLeftJustify);
    if (dynamic_cast<TCheckBox*>(&field))
        field.SetCaption({});  // the title says it
}

void TLineGrid::BuildLineGridColumns()
{
    ncKalemGrid->SetFixedCols(0);
    ncKalemGrid->SetDefaultRowHeight(24);
    // Wide enough for "Ön Değer", which the defaults row shows in this column.
    AddColumn({TShows::Select}, "Seç", TextWidth("Ön Değer") + 16, taCenter);
    AddColumn({TShows::Delete}, "Sil", 30, taCenter);
    AddColumn({TShows::History}, "Tarihçe", 30, taCenter);
    for (TWinControl* field : form._KalemGrp->TabList()) {
        // The amount in currency becomes a column without a field, worked out in CellText. It is
        // not edited there.
        if (field == form.dovtutar && form.DovTip)
            AddColumn({TShows::ForeignAmount}, "Döv. Tutar", 90, taRightJustify);
        else if (field == form.dbyapkod) {
            // This field gets its column here with a fixed title and does not pass through
            // AddFieldColumn, so it has neither picker nor list column.
            ArrangeVariant(*form.dbyapkod, true);
            // A field with negative Chars gets no column and is shrunk to nothing.
            AddColumn({TShows::Field, field}, "Yap.Kodu", field->Width(), taLeftJustify);
        } else if (field->Chars < 0)
            field->SetBounds(0, 0, 0, 0);
        else
            AddFieldColumn(*field);
        if (field == form.Fiyat)
            AddColumn({TShows::OtherVatPrice}, "Kdv siz Fiyat", 84, taRightJustify);
    }
    AddColumn({TShows::NetAmount}, "Net Tutar", 98, taRightJustify);
    AddColumn({TShows::Save}, "Kaydet", 30, taCenter);
    // Set last, when all columns are known.
    ncKalemGrid->SetColCount(int(columns.size()));
    for (TControl* part : form._KalemGrp->Controls())
        if (dynamic_cast<TLabel*>(part))
            part->SetBounds(0, -100, 0, 0);  // the titles stand for them
    edtOnDeger->SetVisible(false);
}

int TLineGrid::ColumnOf(const TControl* field) const
{
    // Contains also finds a control that lies inside a frame, so the parts of a frame lead to the
    // column of the frame.
    const auto found = std::ranges::find_if(
        columns, [&](const TColumn& column) { return column.field && column.field->Contains(field); });
    // The answer is -1 for a field that this form does not have. AddUpRows may store a total under
    // it, as CellText never reads a negative column.
    return !field || found == columns.end() ? -1 : int(found - columns.begin());
}

// Returns and exports have fields of their own, and the header says whether prices include VAT.
void TLineGrid::ShowColumns()
{
    for (int col = 0; col < int(columns.size()); col++) {
        const TColumn& column = columns[size_t(col)];
        TStrColumn& shown = ncKalemGrid->StrColumns(col);
        // Only field columns follow the visibility of their field, and only a real change is
        // passed on to the grid. Worked out columns such as the net amount stay as they are.
        if (const bool visible = column.field && column.field->Visible();
            column.shows == TShows::Field && shown.ColVisible() != visible)
            shown.SetColVisible(visible);
        if (column.shows == TShows::OtherVatPrice)
            shown.SetTitle(GnlFat->Ust.KDV_Dahilmi ? "Kdv siz Fiyat" : "Kdv li Fiyat");
    }
}

// ---- Cells

static std::optional<bool> TickOf(const TGnlFatFrm& f, const TWinControl* box, const TGnlKalem& line)
{
    // Pairs each check box with what the line says for it. No value means that the column is no
    // check box, which differs from a box that is not ticked.
    const std::pair<const TWinControl*, bool> boxes[] = {{f.Stoktan_Ayirma, line.STra_SIP_TURU == 'S'},
        {f.Kesin_Plan, line.C_Yedek6 == 'P'}, {f.Tutarmi, line.Isk_Flag == itTutar},
        {f.kaplama, line.Ecza_fat_tip == 1}, {f.SatsipOlus, line.Ekalan.startsWith('E')},
        {f.chbTevHesapla, !line.KalemDetay.IsNotWithheld()}, {f.chkMusSevk, line.KalemDetay.MusteriyeSevk == 'E'}};
    for (const auto& [field, ticked] : boxes)
        if (box && field == box)
            return ticked;
    return {};
}

static QString NotesOf(const TGnlKalem& line)
{
    QStringList notes;
    for (const QString& note : line.KalemSatirAc.Aciklamalar.items)
        if (!note.isEmpty())
            notes += note;
    return notes.join(" / ");
}

QString TLineGrid::FieldText(const TColumn& column, int row) const
{
    const TWaitingPtr stock = rows.Stock(row);
    const TGnlKalem* line = rows.LineOrTicked(row);
    // A stock that waits without a tick has no line yet, so only its code and name can be shown.
    if (!line && stock)
        return column.field == form.Kod ? stock->code : column.field == form.Isim ? stock->name : QString();
    if (!line)
        return {};
    // "E" and "H" are read again by ncKalemGridLook, which turns them into a tick.
    if (const auto ticked = TickOf(form, column.field, *line))
        return *ticked ? "E" : "H";
    if (column.field == form.dbyapkod)
        return QString(line->Yapkod + ' ' + line->YapAcik).trimmed();
    // The names come from what ReadAccountNames has gathered, so showing a cell runs no query.
    if (column.field == form.Muhisim)
        return accountNames.value(line->MuhasebeKodu);
    if (dynamic_cast<TScrollBox*>(column.field.get()))
        return NotesOf(*line);
    if (column.listColumn < 0)
        return {};
    const TStrGrid& list = *form.KalemListesi;
    // A ticked stock is not in KalemListesi, so its row text is made on the spot and cut at the
    // line breaks between its cells. A line of the document is read from the list, whose rows
    // follow the index of the line and not the row of this grid.
    return (stock ? form.LineRowText(*line).section("\r\n", column.listColumn, column.listColumn)
                  : list.Cells(column.listColumn, list.FixedRows() + rows.LineIndex(row)))
        .trimmed();
}

static QString NumberText(const TGnlFat& document, long double value, TNDSType kind)
{
    return FormatNDSValue(
        RoundToDecimals(value, document.NDSVal[kind]), document.NDSVal[kind], document.NDSOndalikTipi);
}

QString TLineGrid::CellText(int col, int row)
{
    if (col < 0 || col >= int(columns.size()))
        return {};
    // Tested before the columns are looked at, because the totals row has no line; a column
    // without a total stays empty.
    if (row == rows.TotalsRow())
        return col == SelectColumn ? "Toplam" : totals.value(col);
    const TColumn& column = columns[size_t(col)];
    if (column.shows == TShows::Field)
        return FieldText(column, row);
    const TGnlKalem* line = rows.LineOrTicked(row);
    if (column.shows == TShows::Select)
        return line ? "E" : rows.Stock(row) ? "H" : "";
    if (!line)
        return {};
    const TGnlKalemler& lines = GnlFat->FGnlKalemler;
    if (column.shows == TShows::OtherVatPrice) {
        // With FarkliBirim the price is brought to the unit of the line by its factor; a factor of
        // 0 counts as 1, so nothing is divided by zero.
        const double unit = form.FarkliBirim ? lines.KlmCvr(line->Olcubr, *line) : 1;
        const long double price = (long double)line->STra_BF / (unit ? unit : 1), vat = 1 + line->STra_KDV / 100.0L;
        // At 20 percent VAT, a price of 120 that includes it shows 100, and one that does not
        // shows 144.
        return NumberText(*GnlFat, GnlFat->Ust.KDV_Dahilmi ? price / vat : price * vat, ndstFiyat);
    }
    if (column.shows == TShows::ForeignAmount)
        return NumberText(*GnlFat,
            lines.KalemDovTutar(*line, uint8_t(GnlFat->NDSVal[ndstDovTutar]), uint8_t(GnlFat->NDSVal[ndstDovFiyat])),
            ndstDovTutar);
    return column.shows == TShows::NetAmount ? NumberText(*GnlFat, NetAmount(row), ndstTutar) : QString();
}

void TLineGrid::ncKalemGridLook(int col, int row, TCellLook& look)
{
    // Row 0 holds the titles and keeps its look.
    if (row == 0 || col >= int(columns.size()))
        return;
    const TColumn& column = columns[size_t(col)];
    if (row == TEntryRows::DefaultsRow || row == rows.TotalsRow()) {
        // Silver marks the cells of the defaults row that take a default; its other cells look
        // like the totals.
        look.background = row == TEntryRows::DefaultsRow && DefaultColumn(col) ? clSilver : clMoneyGreen;
        look.color = clRed;
        look.text = row == TEntryRows::DefaultsRow && col == SelectColumn ? "Ön Değer" : look.text;
        return;
    }
    // True only for a line of the document. A ticked stock also has a line below, but is not
    // stored and keeps its save icon.
    const bool stored = rows.Line(row);
    if (!stored && !rows.Stock(row))
        return;
    const TGnlKalem* line = rows.LineOrTicked(row);
    if (column.shows == TShows::Select || (line && TickOf(form, column.field, *line))) {
        look.tick = look.text == "E" ? tkOn : tkOff;
        // The tick of a line already in the document is grey, that of a waiting stock is not.
        look.grey = stored && column.shows == TShows::Select;
        // Cleared once it is read, or the letter would stand beside the tick.
        look.text.clear();
    } else if (column.shows == TShows::Delete)
        look.icon = "edit-delete";
    else if (column.shows == TShows::History)
        look.icon = "document-open-recent";
    else if (column.shows == TShows::Save)
        look.icon = stored ? nullptr : "document-save";
    else if (line && line->KoliStok) {
        look.italic = true;
        look.background = clInfoBk;
    } else if (!column.field || column.field == form.Isim || column.field == form.Muhisim || column.field == form.Tutar)
        look.background = clInfoBk;  // follows from the others
}

// ---- What follows from all rows

std::vector<const TGnlKalem*> TLineGrid::LinesOf(int first, int end) const
{
    // Takes the rows from first up to but not including end, and never beyond the last one held.
    // Stocks without a tick have no line and are passed over, so the result can be shorter than
    // the range.
    std::vector<const TGnlKalem*> lines;
    for (int row = first; row < std::min(end, rows.EmptyRow()); row++)
        if (const TGnlKalem* line = rows.LineOrTicked(row))
            lines.push_back(line);
    return lines;
}

// Drawing has no session and asks no database: what is in sight was worked out before.
double TLineGrid::NetAmount(int row)
{
    const TGnlKalem* line = rows.LineOrTicked(row);
    // One missing amount works out a whole page, so the rows after it mostly find theirs ready.
    // Without a session nothing is worked out, and an amount not yet known shows as 0.
    if (!netAmounts.contains(line) && CurrentSession())
        CalcGridRowPrices(row);
    return netAmounts.value(line);
}

void TLineGrid::PriceRowsInSight()
{
    const int top = ncKalemGrid->TopRow();
    // Goes one row beyond the visible count, the same span that CalcGridRowPrices takes: with row
    // 2 on top and 20 visible, rows 2 to 22.
    for (int row = top; row <= top + ncKalemGrid->VisibleRowCount(); row++)
        if (rows.LineOrTicked(row))
            NetAmount(row);
}

// Of a page of rows from this one on, or of all where they share discounts. They are worked out on a copy: the totals
// of the document are the user's.
void TLineGrid::CalcGridRowPrices(int row)
{
    std::vector<const TGnlKalem*> counted = LinesOf(row, row + ncKalemGrid->VisibleRowCount() + 1);
    // If even one line of the page has no net price of its own, its amount depends on lines
    // outside the page, so all rows are counted together.
    if (!std::ranges::all_of(counted, [&](const TGnlKalem* line) { return HasOwnNetPrice(*GnlFat, *line); }))
        counted = LinesOf(TEntryRows::FirstRow, rows.EmptyRow());
    // The copy is made once and used again; the header is copied anew and the old lines are
    // deleted on each call, so nothing of the last page counts.
    if (!GridFat)
        GridFat = std::make_unique<TGnlFat>(nullptr, GnlFat->Prm, AltFat, true, nullptr, GnlFat->FSube_Kodu);
    GridFat->Ust = GnlFat->Ust;
    TGnlKalemler& copies = GridFat->FGnlKalemler;
    copies.KalemleriSil();
    for (const TGnlKalem* line : counted) {
        // A copy by value: the flag set on it does not reach the line of the document.
        TGnlKalem copy = *line;
        copy.KalemFlag += kfOkunuyor;  // nothing is looked up for it
        copies.KalemEkleDuzelt(copy, nullptr, true);
    }
    GridFat->ToplamOlustur({.first = !GnlFat->Onaylandimi()});
    // The amounts are matched by position, so the copies must stand in the order of counted. They
    // are kept under the address of the original line, where NetAmount looks for them.
    for (size_t i = 0; i < counted.size(); i++)
        netAmounts[counted[i]] = copies.KalemNetTutar(*copies.GetYedekKalem(int(i)));
}

// A parcel counts by what it holds.
void TLineGrid::AddUpRows()
{
    // The amount starts from the document's own total, so the loop adds amounts only for ticked
    // stocks; adding those of lines too would count them twice. The quantities start from 0 and
    // take both.
    long double quantity = 0, second = 0, freeGoods = 0, amount = GnlFat->FGnlKalemler.ToplamTutar(false);
    for (int row = TEntryRows::FirstRow; row < rows.EmptyRow(); row++)
        if (const TGnlKalem* line = rows.LineOrTicked(row); line && !line->KoliStok) {
            quantity += line->STra_GCMIK + line->Stra_Exportmik;
            second += line->STra_GCMIK2;
            freeGoods += line->STra_MALFISK;
            amount += rows.Stock(row) ? GnlFat->FGnlKalemler.KalemTutar(*line) : 0;
        }
    totals[ColumnOf(form.Miktar)] = NumberText(*GnlFat, quantity, ndstMiktar);
    totals[ColumnOf(form.Miktar2)] = NumberText(*GnlFat, second, ndstMiktar);
    totals[ColumnOf(form.Malfazlasi)] = NumberText(*GnlFat, freeGoods, ndstMiktar);
    totals[ColumnOf(form.Tutar)] = NumberText(*GnlFat, amount, ndstTutar);
}

void TLineGrid::ReadAccountNames()
{
    if (!form.Muhisim)
        return;
    QStringList unknown;
    // Takes ticked stocks along with the lines, as their cells show an account name too.
    for (const TGnlKalem* line : LinesOf(TEntryRows::FirstRow, rows.EmptyRow()))
        if (!line->MuhasebeKodu.isEmpty() && !accountNames.contains(line->MuhasebeKodu)) {
            // The empty entry is made before the query, so a code that several lines share is
            // asked once, and one that MUPLAN does not have is not asked again.
            accountNames[line->MuhasebeKodu] = {};
            unknown += QuotedSQLStr(line->MuhasebeKodu);
        }
    if (unknown.isEmpty())
        return;
    TXQuery& q = *form.Query2;
    // One query fetches the names of all unknown codes.
    for (q.RecSQL("Select HESAP_KODU,HS_ADI From MUPLAN Where HESAP_KODU In (" + unknown.join(',') + ')'); !q.Eof();
         q.Next())
        accountNames[q.Fields(0).AsString()] = q.Fields(1).AsString();
}

// ---- The defaults: quantity, price and discounts for new lines that have none

const char* TLineGrid::DefaultColumn(int col) const
{
    // Null for a column out of range or without a field, so callers need not check the number
    // first.
    const TWinControl* field = col >= 0 && col < int(columns.size()) ? columns[size_t(col)].field.get() : nullptr;
    // The same answer serves twice: whether a column takes a default, and into which column of the
    // line ApplyGridDefault writes it.
    const std::pair<const TWinControl*, const char*> taken[] = {{form.Miktar, form.Line->GoodsColumn()},
        {form.Fiyat, "STHAR_BF"}, {form.Iskonto1, "STHAR_SATISK"}, {form.Iskonto2, "STHAR_SATISK2"},
        {form.iskonto3, "STRA_SATISK3"}, {form.Iskonto4, "STRA_SATISK4"}, {form.iskonto5, "STRA_SATISK5"},
        {form.iskonto6, "STRA_SATISK6"}};
    for (const auto& [each, column] : taken)
        if (field && each == field)
            return column;
    return nullptr;
}

void TLineGrid::ncKalemGridFindControl(TComponent*, int col, TWinControl*& control)
{
    // The editor for defaults replaces the usual one only in the defaults row, in a column that
    // takes one, and while stocks may be entered. Elsewhere the control stays as the grid chose
    // it.
    if (ncKalemGrid->Row() == TEntryRows::DefaultsRow && DefaultColumn(col) && !form.Kod->ReadOnly())
        control = edtOnDeger;
}

void TLineGrid::ncKalemGridGetDataValue(TComponent*, int col, int, const QString& text)
{
    const TNDSType kind = NumberKindOf(columns[size_t(col)].field);
    // The kind and its decimals are set before the number, so the editor already has them when it
    // takes the value. A field without a kind of its own is treated as a price.
    edtOnDeger->NDSType = kind == ndstNone ? ndstFiyat : kind;
    edtOnDeger->Decimal = GnlFat->NDSVal[edtOnDeger->NDSType];
    edtOnDeger->SetFloat(ParseAmount(text));
    edtOnDeger->SelectAll();
}

void TLineGrid::ncKalemGridSetDataValue(TComponent*, int, int, QString& text)
{
    const double value = edtOnDeger->AsFloat();
    // Zero or less empties the cell, which means that there is no default.
    text = value > 0 ? NumberText(*GnlFat, value, edtOnDeger->NDSType) : QString();
}

// Only where the user could have typed it.
void TLineGrid::ApplyGridDefault(int col)
{
    const char* column = DefaultColumn(col);
    const TEditedRow row{*form.KalemQ};
    // The default goes only into a new line that has its stock and still holds 0 there, so a value
    // that was typed or came with the stock is kept.
    if (!column || !row.IsNew() || form.FGnlKalem.STra_KOD.isEmpty() || row.Number(column) != 0)
        return;
    // The cast is unchecked: a field added to the list in DefaultColumn must be a TCustomEdit.
    auto& field = static_cast<TCustomEdit&>(*columns[size_t(col)].field);
    const double value = ParseAmount(ncKalemGrid->Cells(col, TEntryRows::DefaultsRow));
    if (value == 0 || !field.Enabled() || field.ReadOnly())
        return;
    TField& held = form.KalemQ->FieldByName(column);
    Type(held, HeldOf(value, ShownTimes(held)));
    // The default stands selected, so the next key typed in the field replaces it.
    field.SelectAll();
}

void TLineGrid::ApplyGridDefaults()
{
    // Tested before each column, so no default goes in while the feed itself is filling lines. The
    // columns are taken from left to right, the order of entry.
    for (int col = 0; !form.Feed->IsFeeding() && col < int(columns.size()); col++)
        ApplyGridDefault(col);
}
