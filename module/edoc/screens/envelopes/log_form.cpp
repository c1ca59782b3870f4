/*
 * Shows the log of e-documents on two pages: all entries of a range of days, or the envelopes of
 * that range with the entries that mention the chosen one. The constructor sets the dates, and
 * FormCreate then connects the grids and loads both pages from them. A change of focus among the
 * envelopes runs ShowLines, which fills Lines anew and calls ShowLine to put the focused entry's
 * full text into the memo.
 */
#include "module/edoc/screens/envelopes/log_form.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/sql/literals.h"
#include "module/edoc/dialogs/viewer/viewer_form.h"
#include "module/edoc/engine/boxes/list_manager.h"
#include "module/edoc/engine/exchange/facade.h"
#include "module/edoc/engine/records/rows.h"

TLogKayitlari::TLogKayitlari(TComponent* owner)
    : TFormChild(owner, "LogKayitlari", {.tag = 31132, .width = 1180, .height = 680})
{
    // On 10 May the range runs from 4 May to 11 May at the same time of day, so entries written
    // while the form is open still fall into it.
    const QDateTime now = QDateTime::currentDateTime();
    dtBaslangic->SetDateTime(now.addDays(-6));
    dtBitis->SetDateTime(now.addDays(1));
    mLog->SetReadOnly(true);
    pnlUst->SetHeight(42);
    grpLog->SetHeight(140);
    grpDetay->SetHeight(141);  // the higher one stands lowest
    pcLog->SetActivePage(tsEfatLog);
}

void TLogKayitlari::FormCreate(TComponent* sender)
{
    TFormChild::FormCreate(sender);
    cxEFatLog->StrColumns = {{.Title = "#503", .DataField = "TARIH", .Width = 140},
        {.Title = "#3768", .DataField = "INFOLOG2", .Width = 860},
        {.Title = "#5940", .DataField = "BELGETURU", .Width = 100}};
    cxZarf->StrColumns = {{.Title = "#3927", .DataField = "ZARFID", .Width = 310},
        {.Title = "#503", .DataField = "TARIH", .Width = 140},
        {.Title = "#3553", .DataField = "ZARFTIPADI", .Width = 130},
        {.Title = "#943", .DataField = "CARI_KODU", .Width = 100},
        {.Title = "#1122", .DataField = "CARI_ISIM", .Width = 180},
        {.Title = "#3049", .DataField = "DURUMADI", .Width = 240},
        {.Title = "#731", .DataField = "ACIKLAMA", .Width = 240}};
    cxEFatLog->Editable = cxZarf->Editable = lwLog->Editable = lwLog->MultiSelect = false;
    cxEFatLog->OnCellLook = Method(this, &TLogKayitlari::LogLook);
    cxZarf->OnCellLook = Method(this, &TLogKayitlari::EnvelopeLook);
    // Both events may come for one move. ShowLines builds everything from the focused row, so a
    // second call gives the same result.
    cxZarf->OnFocusedChanged = Method(this, &TLogKayitlari::ShowLines);
    cxZarf->OnAfterScroll = Method(this, &TLogKayitlari::ShowLines);
    cxZarf->OnCellDblClick = Method(this, &TLogKayitlari::ZarfDblClick);
    // The grid shows Lines itself and not a copy to be handed over again; after each change of
    // Lines it needs ApplyChanges.
    lwLog->BindToList(Lines);
    // Tarih holds a formatted text, which compared by its characters need not follow time.
    lwLog->GetColumnByPropName("Tarih")->SortAs = saDate;
    lwLog->OnFocusedChanged = Method(this, &TLogKayitlari::ShowLine);
    // The handlers are connected before the first load, so a focus set by loading can already fill
    // the lines below.
    PrepareEFatLogGrid();
    LoadEnvelopeLog();
}

// Both pages change their statement this way: closed first, opened again to run the new text.
static void ShowStatement(TKorvanGrid2& grid, const QString& statement)
{
    grid.SetActive(false);
    grid.SQL.SetText(statement);
    grid.SetActive(true);
}

// The grid gets the first 240 characters of an entry. INCKEYNO puts entries of the same moment in
// order, newest first. An EBELGETIP other than 0 and 1, null included, is shown as an e-waybill.
void TLogKayitlari::PrepareEFatLogGrid()
{
    ShowStatement(*cxEFatLog,
        Sql("SELECT INCKEYNO, TARIH, CAST(INFOLOG AS VARCHAR(240)) INFOLOG2,"
            " CASE EBELGETIP WHEN 0 THEN %1 WHEN 1 THEN %2 ELSE %3 END BELGETURU"
            " FROM TBLEFATURALOG WHERE TARIH BETWEEN %4 AND %5 ORDER BY TARIH DESC, INCKEYNO DESC",
            Msg(-64, "E-invoice"), Msg(5941, "E-archive"), Msg(4494, "E-waybill"),
            SqlPiece{DateTimeToLocalStr(dtBaslangic->DateTime())}, SqlPiece{DateTimeToLocalStr(dtBitis->DateTime())}));
}

// Only the two dates are set in the filter; the manager builds the statement for envelopes of the
// log.
void TLogKayitlari::LoadEnvelopeLog()
{
    TEFatKisit filter;
    filter.DbFatBasTar = dtBaslangic->DateTime();
    filter.DbFatBitTar = dtBitis->DateTime();
    ShowStatement(*cxZarf, TZarfManager(TLogZarf).GetSQLtext(filter));
}

void TLogKayitlari::btnSorgulaClick(TComponent*)
{
    // Only the page in front is queried. The other keeps the rows of its former range until the
    // button is pressed there.
    if (pcLog->ActivePage() == tsZarfLog)
        LoadEnvelopeLog();
    else
        PrepareEFatLogGrid();
}

// Days alone would not tell in which order things happened.
static void ShowTime(TKorvanGrid2& grid, int record, const TGridCol* col, TCellLook& look)
{
    // The text is made from the grid's value and not from what the cell would show, which would
    // lack the time.
    if (record >= 0 && col && col->Field == "TARIH")
        look.text = DateTimeText(grid.View().Value(record, *col).toDateTime());
}
void TLogKayitlari::LogLook(int record, const TGridCol* col, TCellLook& look)
{
    ShowTime(*cxEFatLog, record, col, look);
}
void TLogKayitlari::EnvelopeLook(int record, const TGridCol* col, TCellLook& look)
{
    ShowTime(*cxZarf, record, col, look);
}

// ---- The chosen envelope

static QVariant Chosen(TKorvanGrid2& grid, const char* field)
{
    // While ShowStatement has the grid closed there is no record to ask for, and the callers get
    // an empty value.
    const int record = grid.Active() ? grid.FocusedRecord() : -1;
    return record < 0 ? QVariant() : grid.GridQuery().RowValue(record, FieldIndex(grid.GridQuery(), field));
}

// An envelope dated 10 May is searched from the start of 9 May. strpos looks for the id as plain
// text, counts from 1 and gives 0 if it is not found, so % and _ in an id need no escaping, as
// they would with LIKE.
void TLogKayitlari::ShowLines(TComponent*)
{
    Lines.clear();
    if (const QString id = Chosen(*cxZarf, "ZARFID").toString(); !id.isEmpty()) {
        // Nothing was written about it before it came; from its day on the index serves.
        const CachedRows rows = edoc::Read("select tarih, infolog from tblefaturalog where tarih >= $2 and "
                                           "strpos(infolog, $1) > 0 order by tarih desc, inckeyno desc",
            {id, Chosen(*cxZarf, "TARIH").toDateTime().date().addDays(-1)});
        for (int row = 0; row < rows.RowCount(); ++row)
            Lines.push_back(
                std::make_unique<TEnvelopeLogLine>(DateTimeText(rows.Date("tarih", row)), rows.Text("infolog", row)));
    }
    // The grid must know the new lines before one can be focused. ShowLine is then called
    // directly, because focusing row 0 need not raise an event if row 0 had the focus before; it
    // also empties the memo when there are no lines.
    lwLog->ApplyChanges();
    lwLog->FocusRow(0);
    ShowLine(this);
}

void TLogKayitlari::ShowLine(TComponent*)
{
    const auto* line = lwLog->GetItem<TEnvelopeLogLine>(lwLog->FocusedRecord());
    mLog->SetText(line ? line->Bilgi : QString());
}

void TLogKayitlari::ZarfDblClick(TComponent*, int record, TGridCol*)
{
    // Key 0 stands for no record or no key, and then no XML is asked for. INCKEYNO comes from the
    // focused row.
    const int key = record < 0 ? 0 : Chosen(*cxZarf, "INCKEYNO").toInt();
    if (const QByteArray xml = key ? GetEnvelopeXml({}, key) : QByteArray(); !xml.isEmpty())
        ShowEDocument(this, {.xml = xml, .kind = rkXml, .envelopeKey = key});
}
