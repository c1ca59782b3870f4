/*
 * Lists the rows of ENTEGEFATEKR that belong to the session's user, by default just those without
 * an official number in our tables. A query runs in a fixed order: check the range, read the year
 * state again, query the received box if the user agrees, let the facade compare, then fill the
 * grid. ListDifferences reads only what is stored, so it has to come after the comparison. The row
 * colours and the double click rest on the same two tests: has the row a key of ours, and is it of
 * the session's branch.
 */
#include "module/edoc/screens/envelopes/integrator_form.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/edoc/dialogs/viewer/viewer_form.h"
#include "module/edoc/engine/boxes/envelope_box.h"
#include "module/edoc/engine/showing/stored_documents.h"
#include "module/ui/framework/small_windows.h"
#include "platform/ui/questions.h"

// Serves both as the width of the first range and as its limit. Message 4921 has the 30 in its own
// text, so a change here needs one there.
constexpr int kMostDays = 30;

TEntegratorFark::TEntegratorFark(TComponent* owner)
    : TFormChild(owner, "EntegratorFark", {.tag = 31128, .width = 1290, .height = 600, .catalogue = 1})
{
    pnlUst->SetHeight(66);
    cbTarihKisitTuru->SetStyle(csDropDownList);
    cbTarihKisitTuru->Items.AddStrings({Msg(4584, "Day of record"), Msg(4585, "Day of the invoice")});
    cbTarihKisitTuru->SetItemIndex(0);
    // Opened on 31 March this gives 2 March to 1 April: 30 days, just what btnSorgulaClick still
    // lets through.
    dtBitis->SetDateTime(Today().addDays(1));
    dtBaslangic->SetDateTime(dtBitis->DateTime().addDays(-kMostDays));
    cxEFatEnteg->Editable = false;
    cxEFatEnteg->StrColumns = {{.Title = "#3927", .DataField = "ENTEG_ZARFID", .Width = 305},
        {.Title = "#4470", .DataField = "ENTEG_UUID", .Width = 305},
        {.Title = "#3441", .DataField = "EFAT_GIBFATIRSNO", .Width = 140},
        {.Title = "#3745", .DataField = "EFAT_FATIRSNO", .Width = 130},
        {.Title = "#503", .DataField = "EFAT_TARIH", .Width = 90},
        {.Title = "#1121", .DataField = "EFAT_CARIKODU", .Width = 95},
        {.Title = "#1108", .DataField = "EFAT_SENDERVNO", .Width = 100},
        {.Title = "#1111", .DataField = "EFAT_SUBEKODU", .Width = 95}};
    cxEFatEnteg->OnCellLook = Method(this, &TEntegratorFark::RowLook);
    cxEFatEnteg->OnCellDblClick = Method(this, &TEntegratorFark::RowDblClick);
}

void TEntegratorFark::dtBaslangicExit(TComponent*)
{
    // Without a valid beginning of the period there is nothing to hold the date to, and it stays
    // as typed.
    const QDateTime begin = year.DonemBaslangicTarihi;
    if (!begin.isValid() || dtBaslangic->DateTime() >= begin)
        return;
    dtBaslangic->SetDateTime(begin);
    ShowMessageDialog(Msg(5952, "The start date lies before the company's period.") + '\n'
            + Msg(5953, "The period begins on") + ' ' + DateText(begin),
        mkNotice);
}

void TEntegratorFark::btnSorgulaClick(TComponent*)
{
    if (dtBaslangic->Date().daysTo(dtBitis->Date()) > kMostDays) {
        ShowMessageDialog(Msg(4921, "At most 30 days can be compared."), mkNotice);
        return FocusLater(dtBitis);
    }
    // Read again for each query, so that dtBaslangicExit afterwards works with the current period.
    // A state other than eddOK is told, but does not stop the query.
    year = YilDevirKontrol();
    if (year.DevirDurum != eddOK)
        ShowMessageDialog(year.UyariMesaji(), mkNotice);
    // Asked before the wait dialog opens, and the answer is kept for the block below.
    const bool asksFirst = ShowMessageDialog(Msg(4923, "Query the envelopes before"), mkYesNo) == mrYes;
    TExchangeResult queried;
    {
        // The block ends the life of the wait dialog before the list is filled and problems are
        // told.
        const TWaitDialog wait(Msg(31129, "The invoices are being compared."), Msg(-5412, "Please wait"));
        if (asksFirst)
            queried = TEnvelopeBoxRules{boxReceived, false}.Query(
                {.From = dtBaslangic->DateTime(), .To = dtBitis->DateTime()});
        // Index 1 is the second entry, the day of the invoice; index 0 compares by the day of
        // record.
        GetEFaturaFacade().CompareWithIntegrator(
            dtBaslangic->DateTime(), dtBitis->DateTime(), cbTarihKisitTuru->ItemIndex() == 1, NeededSession().User());
    }
    ListDifferences();
    // Of 40 problems 15 are shown. QList::first must not be asked for more than there are, hence
    // the minimum.
    if (!queried.Problems.isEmpty())
        ShowMessageDialog(queried.Problems.first(std::min<qsizetype>(15, queried.Problems.size())).join('\n'), mkError);
}

void TEntegratorFark::ListDifferences()
{
    // Without an official number the row says "Not in the system" and its own invoice number stays
    // empty; with one but no invoice number it says "Not booked".
    QString statement = Sql(
        "SELECT ENTEG_ZARFID, ENTEG_UUID, COALESCE(EFAT_GIBFATIRSNO, %1) EFAT_GIBFATIRSNO,"
        " CASE WHEN EFAT_GIBFATIRSNO IS NULL THEN NULL ELSE COALESCE(EFAT_FATIRSNO, %2) END EFAT_FATIRSNO,"
        " EFAT_TARIH, EFAT_CARIKODU, EFAT_SENDERVNO, EFAT_SUBEKODU, EFAT_INCKEYNO"
        " FROM ENTEGEFATEKR WHERE ENTEG_USERID = %3",
        Msg(4922, "Not in the system"), Msg(3774, "Not booked"), NeededSession().User());
    // WHERE sees the column of the table and not the alias of the same name, so the text put in by
    // COALESCE does not disturb this test.
    if (!chkTumFat->Checked())
        statement += " AND EFAT_GIBFATIRSNO IS NULL";
    cxEFatEnteg->SetActive(false);
    cxEFatEnteg->SQL.SetText(statement + " ORDER BY EFAT_TARIH, ENTEG_UUID");
    cxEFatEnteg->SetActive(true);
}

// For a negative record the value is invalid and reads as 0, so that IsOurs says no.
QVariant TEntegratorFark::ValueAt(int record, const char* field)
{
    TXQuery& rows = cxEFatEnteg->GridQuery();
    return record < 0 ? QVariant() : rows.RowValue(record, FieldIndex(rows, field));
}

bool TEntegratorFark::IsOfThisBranch(int record)
{
    return ValueAt(record, "EFAT_SUBEKODU").toInt() == NeededSession().Branch();
}

void TEntegratorFark::RowLook(int record, const TGridCol*, TCellLook& look)
{
    if (record < 0 || look.selected)
        return;
    // Tested before the branch, so a row that fails both tests gets the first colour. A selected
    // row keeps the look of the selection.
    if (!IsOurs(record))
        look.background = TColor(255 | 233 << 8 | 238 << 16);
    else if (!IsOfThisBranch(record))
        look.background = TColor(250 | 248 << 8 | 185 << 16);
    else
        return;
    look.color = clBlack;
}

void TEntegratorFark::RowDblClick(TComponent*, int record, TGridCol*)
{
    if (record < 0 || !IsOurs(record) || !IsOfThisBranch(record))
        return;
    const int key = ValueAt(record, "EFAT_INCKEYNO").toInt();
    // The envelope is looked up by the transport's id, the document by our key. Without a stored
    // XML nothing opens.
    if (const QByteArray xml = StoredXml(ebEFatura, key); !xml.isEmpty())
        ShowEDocument(this,
            {.xml = xml,
                .kind = rkInvoice,
                .documentKey = key,
                .envelopeKey = GetEnvelopeKey(ValueAt(record, "ENTEG_ZARFID").toString())});
}
