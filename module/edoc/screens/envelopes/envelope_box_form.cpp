/*
 * Builds an envelope box and keeps its lists in step. The constructor fits the controls to the
 * box, then FormCreate adds columns and events and lists for the first time. ListEnvelopes turns
 * the controls into a filter and the filter into SQL. Moving through that list makes ShowContents
 * load the documents and answers of the focused envelope. Focused and Chosen read rows back from
 * the grid's query, so they tell what was last listed and not what the controls say now.
 */
#include "module/edoc/screens/envelopes/envelope_box_form.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"

TEnvelopeBoxForm::TEnvelopeBoxForm(
    TComponent* owner, const char* name, int caption, const TEnvelopeBoxRules& rules, const char* gridName)
    : TFormChild(owner, name, {.tag = caption, .width = 1240, .height = 690}), Rules(rules),
      cxZarf(grpZarf, gridName, {.align = alClient}), fZarfManager(rules.Box == boxSent ? TGiden : TGelen)
{
    tbIslem->SetShowCaptions(true);
    btnSorgula->SetStyle(tbsDropDown);
    btnSorgula->DropdownMenu = PopupMenu1.get();
    pnlUst->SetPopupMenu(PopupMenu1);  // for the keyboard
    SadeceSorgula1->Visible = Sadecendir1->Visible = UseNewStatusQuery();
    btnInvoice->SetVisible(!Sent() && !Rules.Waybills);
    btnOfflineProcess->SetVisible(!Sent() || !Rules.Waybills);
    // Stays hidden until ListEnvelopes has rows to judge by.
    btnReSend->SetVisible(false);

    // Opened on the 10th, the form lists from the 9th to the end of the 11th, because Filter
    // stretches the last date to the end of its day.
    dtBaslangic->SetDateTime(Today().addDays(-1));
    dtBitis->SetDateTime(Today().addDays(1));
    edtDurum->TypeOfField = taInteger;
    chbTumSubeler->SetEnabled(NeededSession().Company().MerkezMi);
    pnlUst->SetHeight(66);
    grpIcerik->SetHeight(130);
    grpYanit->SetHeight(140);  // the higher one stands lowest
    pnlIslem->SetVisible(false);

    ZarfPopup->OnPopup = Method(this, &TEnvelopeBoxForm::ZarfPopupPopup);
    SystemPopup->OnPopup = Method(this, &TEnvelopeBoxForm::SystemPopupPopup);
    cxZarf->SetPopupMenu(ZarfPopup);
    if (!Sent())
        lvSistemYanitlari->SetPopupMenu(SystemPopup);
    bgWorker->OnWork = Method(this, &TEnvelopeBoxForm::bgWorkerWork);
    bgWorker->OnWorkProgress = Method(this, &TEnvelopeBoxForm::bgWorkerProgress);
    bgWorker->OnWorkComplete = Method(this, &TEnvelopeBoxForm::bgWorkerWorkComplete);
}

void TEnvelopeBoxForm::FormCreate(TComponent* sender)
{
    TFormChild::FormCreate(sender);
    // Columns come first and the listing last, so the first rows meet finished columns and
    // connected events.
    AddColumns();
    cxZarf->Editable = false;
    cxZarf->OnCellDblClick = Method(this, &TEnvelopeBoxForm::ZarfDblClick);
    cxZarf->OnFocusedChanged = Method(this, &TEnvelopeBoxForm::ShowContents);
    cxZarf->OnAfterScroll = Method(this, &TEnvelopeBoxForm::ShowContents);
    if (Sent())
        cxZarf->OnFilterChanged = Method(this, &TEnvelopeBoxForm::FilterChanged);
    ListEnvelopes();
}

static void HideColumns(TKorvanCxGrid& grid, std::initializer_list<const char*> names)
{
    // Each name must be one of the grid's GRID_FIELD names, since the column found is used at
    // once.
    for (const char* name : names)
        grid.GetColumnByPropName(name)->Visible = grid.GetColumnByPropName(name)->Listed = false;
}

void TEnvelopeBoxForm::AddColumns()
{
    // Widths depend on the box because the later columns do. For a received box they add up to
    // 1221, which stays within the form's width of 1240.
    cxZarf->StrColumns = {{.Title = "#1111", .DataField = "SUBE_KODU", .Width = 95},
        {.Title = "#3440", .DataField = "ZARFID", .Width = 310}, {.Title = "#1115", .DataField = "TARIH", .Width = 115},
        {.Title = "#3553", .DataField = "ZARFTIPADI", .Width = 130},
        {.Title = "#1121", .DataField = "CARI_KODU", .Width = 90},
        {.Title = "#1122", .DataField = "CARI_ISIM", .Width = Sent() ? 190 : 100}};
    if (!Sent())
        cxZarf->StrColumns.push_back({.Title = "#2940", .DataField = "VNO", .Width = 125});
    cxZarf->StrColumns.push_back({.Title = "#3049", .DataField = "DURUM", .Width = 80});
    cxZarf->StrColumns.push_back({.Title = "#1119", .DataField = "ACIKLAMA", .Width = Sent() ? 220 : 176});
    if (Sent())
        cxZarf->StrColumns.push_back({.Title = "#-6121", .DataField = "KAYITYAPANKUL", .Width = 100});

    for (TKorvanCxGrid* list : {lvEFaturalar.get(), lvSistemYanitlari.get()})
        list->Editable = list->MultiSelect = false;
    // Bound once. ShowContents later refills the same vectors, and the grids learn of it through
    // ApplyChanges.
    lvEFaturalar->BindToList(Documents);
    lvSistemYanitlari->BindToList(Responses);
    if (!Sent())
        HideColumns(*lvEFaturalar, {"BelgeNo"});
    // Amounts and customs fields remain only in the box of sent e-invoices.
    if (!Sent() || Rules.Waybills) {
        HideColumns(*lvEFaturalar, {"Brut", "Kdv", "Otv", "Toplam"});
        HideColumns(*lvSistemYanitlari, {"GumrukReferans", "GumrukTescil", "IhracatTarihi"});
    }
    // Waybills share the row type of invoices, so only the captions are changed to suit them.
    if (Rules.Waybills) {
        lvEFaturalar->GetColumnByPropName("BelgeNo")->Caption = InvoiceText(1625);
        lvEFaturalar->GetColumnByPropName("GibNo")->Caption = InvoiceText(4835);
        lvEFaturalar->GetColumnByPropName("Yanit")->Caption = InvoiceText(4871);
    }
}

TEFatKisit TEnvelopeBoxForm::Filter() const
{
    TEFatKisit filter;
    filter.DbFatBasTar = dtBaslangic->DateTime();
    // The end of the day is taken so that envelopes of the last date itself are listed too.
    filter.DbFatBitTar = dtBitis->Date().endOfDay();
    filter.Irsaliye = Rules.Waybills;
    filter.subelerDahil = chbTumSubeler->Checked();
    filter.CariKodBas = xCari_kodu__1->Text().trimmed();
    filter.CariKodBit = xCari_kodu__2->Text().trimmed();
    filter.Durum = edtDurum->AsInteger();
    return filter;
}

void TEnvelopeBoxForm::ListEnvelopes()
{
    // The grid is closed while its SQL changes, and the button is judged last, from the new rows.
    cxZarf->SetActive(false);
    cxZarf->SQL.SetText(fZarfManager.GetSQLtext(Filter()));
    cxZarf->SetActive(true);
    ShowResendButton();
}

void TEnvelopeBoxForm::ShowContents(TComponent*)
{
    const std::optional<TListedEnvelope> envelope = Focused();
    // Assigning frees the old rows, so pointers taken from them end here and both grids must be
    // told right away. Without a focused envelope both lists become empty.
    Documents = envelope ? Rules.Documents(envelope->Id) : decltype(Documents)();
    Responses = envelope ? Rules.Responses(envelope->Id) : decltype(Responses)();
    lvEFaturalar->ApplyChanges();
    lvSistemYanitlari->ApplyChanges();
}

// AnyResendable stands last because it may have to query the database.
void TEnvelopeBoxForm::ShowResendButton() { btnReSend->SetVisible(Sent() && Rules.MayDo(baResend) && AnyResendable()); }

// A list that is not filtered may still lack its later rows, so the database is asked.
bool TEnvelopeBoxForm::AnyResendable()
{
    if (!cxZarf->View().Filtered())
        return HasResendableEnvelope(fZarfManager.GetSQLtext(Filter()));
    // Under a filter only the rows shown count, since btnReSendClick sends just those.
    return std::ranges::any_of(
        cxZarf->View().Records(), [this](int record) { return IsResendableStatus(EnvelopeAt(record).Status); });
}

TListedEnvelope TEnvelopeBoxForm::EnvelopeAt(int record)
{
    TXQuery& rows = cxZarf->GridQuery();
    const auto value = [&](const char* field) { return rows.RowValue(record, FieldIndex(rows, field)); };
    // Key, status and identifier must keep the order of the fields in TListedEnvelope. The columns
    // are found by name, so their place in the SQL does not matter.
    return {value("INCKEYNO").toInt(), value("DURUM").toInt(), value("ZARFID").toString()};
}

std::optional<TListedEnvelope> TEnvelopeBoxForm::Focused()
{
    // A closed grid counts as having no focus, which leaves callers a single empty case to test.
    const int record = cxZarf->Active() ? cxZarf->FocusedRecord() : -1;
    return record < 0 ? std::nullopt : std::optional(EnvelopeAt(record));
}

std::vector<TListedEnvelope> TEnvelopeBoxForm::Chosen()
{
    std::vector<TListedEnvelope> envelopes;
    for (const int record : cxZarf->SelectedRecords())
        envelopes.push_back(EnvelopeAt(record));
    // The focused row stands in only when nothing is selected: three selected rows give three
    // envelopes, none selected gives the focused one, and without a focus the result is empty.
    if (const auto focused = Focused(); envelopes.empty() && focused)
        envelopes.push_back(*focused);
    return envelopes;
}
