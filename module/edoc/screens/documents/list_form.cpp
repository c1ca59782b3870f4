/*
 * Runs the list window shared by e-invoices and waybills, received or sent, with Kind choosing
 * between them. The filter fields are gathered into one object, from which the statement for the
 * grid is made; the details of a row are loaded by its key and not again while that key stays.
 * Missing intermediate rows are made once per envelope on the way. Deeds pass through Do, which
 * reads the row anew, checks it, works in the row's branch and reloads the list after a change.
 * After a reload the row is found again by EFATINCKEYNO, and 0 stands for no row.
 */
#include "module/edoc/screens/documents/list_form.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/shared_params.h"
#include "module/edoc/dialogs/viewer/viewer_form.h"
#include "module/edoc/engine/boxes/branch_change.h"
#include "module/edoc/engine/exchange/facade.h"
#include "module/edoc/engine/records/rows.h"
#include "module/edoc/engine/showing/stored_documents.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/links/moved_costs.h"
#include "module/ui/links/link_actions.h"
#include "module/ui/pickers/card_pickers.h"
#include "module/ui/pickers/grid_box.h"
#include "platform/base/errors.h"

const TPickerDef TBelgeBazliListe::Documents{"EFATREHBER",
    {{"FATIRS_NO", "#1047"}, {"CARI_KODU", "#943"}, {"CARI_ISIM", "#1122"}, {"TARIH", "#503"}, {"ACIKLAMA", "#731"},
        {"GIB_FATIRS_NO", "#3739"}},
    "#1047"};

// ---- The window

static void Offer(TComboBox& box, const TCodeTexts& choices)
{
    box.SetStyle(csDropDownList);
    // All takes place 0, so choice n stands at n + 1 and ChosenCode takes the one off again. Both
    // must be given the same choices in the same order.
    box.Items.Add(Msg(1175, "All"));
    for (const TCodeText& choice : choices)
        box.Items.Add(choice.text);
    box.SetItemIndex(0);
}

static QString ChosenCode(const TComboBox& box, const TCodeTexts& choices)
{
    // Index 2 gives choices[1]. Index 0, or -1 with nothing selected, gives the text of message
    // 1175 itself, so the filter then holds that word and not a code.
    return box.ItemIndex() > 0 ? choices[size_t(box.ItemIndex() - 1)].code : Msg(1175, "All");
}

// Not printed has an empty code, so an empty BasimDurumu is a restriction; no restriction is the
// text for All.
static TCodeTexts PrintedTexts() { return {{"E", Msg(3776, "Printed")}, {"", Msg(4586, "Not printed")}}; }

// The grid makes them once the whole form is there: its saved layout bears the name of the form's class.
static void Define(TKorvanGrid2& grid, const std::vector<TListColumn>& columns)
{
    grid.CustomColumnsEnabled = grid.RemoveWildCharFromQuery = false;
    for (const TListColumn& column : columns)
        grid.StrColumns.push_back({.Title = column.title,
            .DataField = column.field,
            .Width = column.width,
            .ColVisible = column.visible,
            .NDSType = column.nds});
}

// Sets up fields, columns and handlers only. The first query waits for FormCreate.
TBelgeBazliListe::TBelgeBazliListe(TComponent* owner, const char* name, int caption, TDocumentListKind kind)
    : TFormChild(owner, name, {.tag = caption, .width = 1240, .height = 700, .catalogue = 1}),
      xCari_kodu(pnlKisit, "xCari_kodu", {.label = 1326, .lookup = &cards::Customers}), Kind(kind)
{
    cbTarihKisitTuru->SetStyle(csDropDownList);
    // The order matters: Filter turns the first entry into "1" and the second into "2".
    cbTarihKisitTuru->Items.AddStrings({InvoiceText(4584), InvoiceText(kind.waybills ? 4851 : 4585)});
    cbTarihKisitTuru->SetItemIndex(0);
    const QDateTime now = QDateTime::currentDateTime();
    // Opened on 10 May at 14:00, the range is set from 9 May 14:00 to 11 May, whose end Filter
    // moves to the end of the day.
    dtFatBegin->SetDateTime(now.addDays(-1));
    dtFatEnd->SetDateTime(now.addDays(1));
    Offer(*ddSenaryo, ScenarioTexts(false));
    Offer(*ddOnayDurumu, AnswerStateTexts(kind.waybills));
    Offer(*ddBasimDurumu, PrintedTexts());
    chbTumSubeler->SetEnabled(NeededSession().Company().MerkezMi);
    xBelge_no.LinkLabel(1, 1, "NUMARA");
    xCari_kodu.LinkLabel(5, 2, "CARI_KOD");
    InvoiceLog->SetReadOnly(true);
    ShowField(*ddSenaryo, !kind.waybills);
    // Matching is offered for received invoices alone.
    btnEslestir->SetVisible(kind.received && !kind.waybills);
    btnYeniler->SetVisible(CheckDateLockForDate({1, kind.waybills ? 129 : 112}, poView).allowed);
    if (!kind.received)
        btnYeniler->Tag = 31984;  // the answers to what was sent come the same way
    lblKontrol->SetColor(kCheckedColor);
    lblRed->SetColor(kRefusedColor);
    for (TLabel* legend : {lblKontrol.get(), lblRed.get()}) {
        legend->SetLayout(tlCenter);
        legend->SetHeight(28);  // as the buttons beside it
        legend->SetVisible(!kind.waybills);
    }
    // ShowDetails loads no taxes for waybills, so their group is hidden and the side panel made
    // narrower.
    if (kind.waybills) {
        grpVergi->Hide();
        pnlSag->SetWidth(300);
    }

    Define(*cxzarf2, DocumentListColumns(kind));
    Define(*grdKalemListesi, DocumentLineColumns(kind));
    Define(*lvVergiler, DocumentTaxColumns());
    // ShowDetails counts the tax rows right after Refresh. Rows bound later would look like
    // missing ones and set off a needless rebuild.
    grdKalemListesi->AsyncBinding = lvVergiler->AsyncBinding = false;
    cxzarf2->OnFocusedChanged = cxzarf2->OnAfterScroll = Method(this, &TBelgeBazliListe::ChosenChanged);
    cxzarf2->OnCellDblClick = Method(this, &TBelgeBazliListe::ShowDocument);
    cxzarf2->OnCellLook = Method(this, &TBelgeBazliListe::CellLook);
}

void TBelgeBazliListe::FormCreate(TComponent* sender)
{
    TFormChild::FormCreate(sender);
    TTableCondition own = cards::OfThisBranch();
    // Limits the document picker to the kind of this list. Coalesce keeps sent invoices without a
    // ZARF_FTIRSIP: in SQL, null Not In (3, 4) is not true and would drop them.
    own.And(Kind.waybills ? Kind.received ? "ZARF_TIP = 2 And FTIRSIP = '4'" : "ZARF_TIP = 1 And FTIRSIP In ('3', '8')"
            : Kind.received
            ? "ZARF_TIP = 2 And FTIRSIP = '2'"
            : "ZARF_TIP = 1 And FTIRSIP In ('1', 'P', '3') And Coalesce(ZARF_FTIRSIP, 0) Not In (3, 4)");
    xBelge_no.Restrict(own);
    if (Kind.waybills) {
        LabelOf(*dtFatBegin)->SetCaption(Msg(31503, "Waybills from"));
        LabelOf(*dtFatEnd)->SetCaption(Msg(31504, "Waybills to"));
        LabelOf(*txtGibNo)->SetCaption(Msg(31505, "Official number"));
        grpListe->SetCaption(Msg(31506, "Waybills"));
    }
    RefreshList();
    FocusLater(cxzarf2);
}

void TBelgeBazliListe::CellLook(int record, const TGridCol* column, TCellLook& look)
{
    // A selected row keeps the grid's own colours, and waybills have none of these, just as their
    // legends are hidden.
    if (record < 0 || !column || look.selected || Kind.waybills)
        return;
    const auto text = [&](const char* field) {
        return cxzarf2->View().Value(record, *cxzarf2->GetColumnByPropName(field)).toString();
    };
    // The check is tested first, so a row both checked and refused gets the colour of the checked
    // one. The refusal is known by the displayed text of message 3738, so DURUM has to come in the
    // same wording.
    if (!text("KONTROLACIKLAMA").isEmpty())
        look.background = kCheckedColor, look.color = clBlack;
    else if (text("DURUM") == Msg(3738, "Reject"))
        look.background = kRefusedColor, look.color = clBlack;
}

// ---- The list

TEFatKisit TBelgeBazliListe::Filter() const
{
    TEFatKisit filter;
    filter.TarihKisitTipi = cbTarihKisitTuru->ItemIndex() == 0 ? "1" : "2";
    // Waybills get the same two values; Irsaliye below tells them apart from invoices.
    filter.ftirsip = Kind.received ? "2" : "1";
    filter.DbFatBasTar = dtFatBegin->DateTime();
    // The last day counts in full, while the beginning keeps its time of day.
    filter.DbFatBitTar = dtFatEnd->Date().endOfDay();
    filter.OnayDurumu = ChosenCode(*ddOnayDurumu, AnswerStateTexts(Kind.waybills));
    filter.Senaryo = ChosenCode(*ddSenaryo, ScenarioTexts(false));
    filter.BasimDurumu = ChosenCode(*ddBasimDurumu, PrintedTexts());
    filter.GibNo = txtGibNo->Text().trimmed();
    filter.Irsaliye = Kind.waybills;
    filter.subelerDahil = chbTumSubeler->Checked();
    const auto take = [](const TCodeRangeFields& fields, QString& first, QString& last) {
        first = fields.From->Code();
        last = fields.To->Code();
    };
    take(xBelge_no, filter.BelgeNoBas, filter.BelgeNoBit);
    take(xCari_kodu, filter.CariKodBas, filter.CariKodBit);
    take(xVergi_no, filter.VergiNoBas, filter.VergiNoBit);
    return filter;
}

void TBelgeBazliListe::RefreshList(TComponent*)
{
    // No row has the key -1 and KeyOf gives 0 for none, so the next ShowDetails loads afresh even
    // for the same row. Set before Refresh, which may move the focus.
    shown = -1;
    cxzarf2->SQL.SetText(DocumentListStatement(Filter()));
    cxzarf2->Refresh();
}

// What waits in the mailbox is no document yet: the inbox of envelopes takes it in, and so does this list.
void TBelgeBazliListe::FetchNew(TComponent*)
{
    FocusControl(cxzarf2);  // where F5 makes a purchase of what has come
    // Closed until the download is over, so a second one cannot be started from it meanwhile.
    btnYeniler->SetEnabled(false);
    // Shared by both functions, so the result lives on after this method has returned. The first
    // one holds just a copy of the waybill flag and the result, and does not touch the window.
    const auto result = std::make_shared<TExchangeResult>();
    Run->Start([waybills = Kind.waybills,
                   result] { *result = (waybills ? GetEIrsaliyeFacade() : GetEFaturaFacade()).Download(); },
        [this, result] {
            btnYeniler->SetEnabled(true);
            WriteErrorToInvoiceLog(result->Counts());
            for (const QString& problem : result->Problems)
                WriteErrorToInvoiceLog(problem);
            if (result->Received)
                RefreshList();
        });
}

int TBelgeBazliListe::KeyOf(int record, const char* column) const
{
    // An empty column gives 0 as well, which ShowDetails relies on: INCKEYNO 0 means that the
    // intermediate rows are missing.
    return record < 0 ? 0 : cxzarf2->View().Value(record, *cxzarf2->GetColumnByPropName(column)).toInt();
}

std::vector<int> TBelgeBazliListe::SelectedKeys() const
{
    std::vector<int> keys;
    for (const int record : cxzarf2->SelectedRecords())
        keys.push_back(KeyOf(record));
    // Without a selection the focused row stands for it. The result is empty only if there is no
    // focused row either.
    if (const int focused = FocusedKey(); keys.empty() && focused)
        keys.push_back(focused);
    return keys;
}

bool TBelgeBazliListe::LocateRow(int key)
{
    const TGridCol& keys = *cxzarf2->GetColumnByPropName("EFATINCKEYNO");
    const int rows = cxzarf2->RowCount();
    for (int record = 0; record < rows; record++)
        if (cxzarf2->View().Value(record, keys).toInt() == key)
            return cxzarf2->FocusGridRow(record);
    // Happens when the row no longer passes the filter. RefreshAt ignores it and leaves the focus
    // where the reload put it.
    return false;
}

void TBelgeBazliListe::RefreshAt(int key)
{
    RefreshList();
    LocateRow(key);
}

// ---- What the chosen one holds

bool TBelgeBazliListe::RebuildOnce(int key)
{
    const int envelope = ReadRow(key).FatInckeyNo;
    if (!envelope || rebuilt.contains(envelope) || DocumentsComeByApi.IsOn())
        return false;
    // Noted before the attempt, so that neither a failure nor an empty result is tried again. For
    // an invoice without any taxes, ShowDetails would otherwise rebuild, reload, find no tax rows
    // and begin anew without end.
    rebuilt += envelope;
    if (const QString problem = GetEFaturaFacade().RebuildEnvelopeIntermediateRecords(envelope); !problem.isEmpty())
        RaiseWarning(problem);
    return true;
}

void TBelgeBazliListe::ShowDetails(TComponent*)
{
    const int record = cxzarf2->FocusedRecord(), key = KeyOf(record);
    if (key == shown)
        return;
    shown = key;
    const int header = KeyOf(record, "INCKEYNO");
    grdKalemListesi->SQL.SetText(DocumentLinesStatement(Kind, header));
    grdKalemListesi->Refresh();
    if (!Kind.waybills) {
        lvVergiler->SQL.SetText(DocumentTaxesStatement(header));
        lvVergiler->Refresh();
    }
    // Stands after both queries because it counts the tax rows just loaded. An invoice is rebuilt
    // if it lacks its header or has no tax rows, a waybill only if it lacks its header. RefreshAt
    // comes last, since reloading resets what this method has just shown.
    if (key && (!header || (!Kind.waybills && lvVergiler->RowCount() == 0)) && RebuildOnce(key))
        RefreshAt(key);
}

void TBelgeBazliListe::ShowDocument(TComponent*, int record, TGridCol*)
{
    const int key = KeyOf(record);
    if (!key)
        return;
    const TEDocumentRow row = ReadRow(key);
    ShowEDocument(this,
        {.xml = StoredXml(Kind.waybills ? ebEIrsaliye : ebEFatura, key),
            .kind = Kind.waybills ? rkWaybill : rkInvoice,
            .documentKey = key,
            .envelopeKey = row.FatInckeyNo,
            .approved = row.Durum != "1"});
    // The viewer is not asked whether it changed anything; the list is read again in any case.
    RefreshAt(key);
}

void TBelgeBazliListe::WriteErrorToInvoiceLog(const QString& line)
{
    InvoiceLog->Lines.Add(line);
    // Painted at once, so that a line can be seen while the work that wrote it is still running.
    InvoiceLog->Repaint();
}

// ---- What is done with it

void TBelgeBazliListe::OfferFor(std::initializer_list<std::pair<TMenuItem*, TDocumentDeed>> items)
{
    const int key = FocusedKey();
    const TEDocumentRow row = key ? ReadRow(key) : TEDocumentRow{};
    const TDocumentDeeds deeds = key ? DeedsOf(row) : TDocumentDeeds{};
    // A deed missing from the set hides its item. One that is in the set but has a reason against
    // it stays visible and closed, with the reason in WhyClosed. Without a focused row all the
    // given items are hidden.
    for (const auto& [item, deed] : items) {
        item->WhyClosed = key ? WhyNot(deed, row, deeds, Kind.waybills) : QString();
        item->Visible = deeds.contains(deed);
        item->Enabled = item->Visible && item->WhyClosed.isEmpty();
    }
}

// Who books what has come to another branch says where the goods are. False: he went back.
bool TBelgeBazliListe::ChooseBranch(TEDocumentRow& row) const
{
    const int here = NeededSession().Branch();
    if (row.SubeKodu == here)
        return true;
    const CachedRows other = edoc::Read("select unvan from tblsubeler where sube_kodu = $1", {row.SubeKodu});
    const int answer = ShowMessageDialog(
        Msg(31581, "%1 has come to the branch %2").arg(row.GibFatirsNo, other.Text("unvan")), mkYesNoCancel);
    // Take a session in branch 1 and a row of branch 3. Yes moves the envelope to 1 and reads the
    // row again, so Do works in branch 1. No leaves the row alone and Do works in branch 3. Cancel
    // ends the deed.
    if (answer == mrYes) {
        MoveToBranch({row.FatInckeyNo}, Kind.waybills ? TMoved::ReceivedWaybills : TMoved::ReceivedInvoices, here);
        row = ReadRow(row.EFatIncKeyNo);
    }
    return answer == mrYes || answer == mrNo;
}

void TBelgeBazliListe::Do(TDocumentDeed deed, const std::function<bool(TEDocumentRow& row)>& work)
{
    const int key = FocusedKey();
    if (!key)
        return;
    bool changed = false;
    try {
        // Read anew, since the menu was filled from an earlier state and another user may have
        // changed the row since.
        TEDocumentRow row = ReadRow(key);
        if (const QString reason = WhyNot(deed, row, DeedsOf(row), Kind.waybills); !reason.isEmpty())
            RaiseWarning(reason);
        // Must come before the BranchScope, because it can change the SubeKodu which the scope is
        // opened with.
        if (deed == TDocumentDeed::MakePurchase && !ChooseBranch(row))
            return;
        // Ends with the try block, also when an exception leaves it, so both reloads below run
        // outside the row's branch.
        const BranchScope there(row.SubeKodu);
        changed = work(row);
    } catch (const EKorvanWarning&) {  // perhaps another user was faster
        // The list is reloaded first and the warning then passed on unchanged, so the user reads
        // it beside the present state. Other exceptions leave without a reload.
        RefreshAt(key);
        throw;
    }
    if (changed)
        RefreshAt(key);
}

void TBelgeBazliListe::NeedHeader(TEDocumentRow& row)
{
    if (row.IncKeyNo)
        return;
    if (const QString problem = GetEFaturaFacade().RebuildEnvelopeIntermediateRecords(row.FatInckeyNo);
        !problem.isEmpty())
        RaiseWarning(Msg(3759, "The intermediate rows could not be made") + ": " + problem);
    // The rebuild writes to the database, not to this object, so the caller's row is replaced.
    // IncKeyNo is tested again because a rebuild that names no problem may still have left no
    // header.
    row = ReadRow(row.EFatIncKeyNo);
    if (!row.IncKeyNo)
        RaiseWarning(Msg(3759, "The intermediate rows could not be made"));
}

void TBelgeBazliListe::RebuildRows()
{
    Do(TDocumentDeed::RebuildRows, [this](TEDocumentRow& row) {
        // Works on the whole envelope the row came in. Unlike RebuildOnce it keeps no record, so
        // the user can repeat it.
        if (const QString problem = GetEFaturaFacade().RebuildEnvelopeIntermediateRecords(row.FatInckeyNo);
            !problem.isEmpty())
            RaiseWarning(Msg(3759, "The intermediate rows could not be made") + ": " + problem);
        ShowMessageDialog(Msg(1253, "The operation is complete."), mkNotice);
        return true;
    });
}

void TBelgeBazliListe::TellPurchase(const TGnlFat& purchase, const QString& made, const QString& missing) const
{
    // Anything missing replaces the success text altogether, and the costs are not told then
    // either. In the good case FHata is dereferenced, so the purchase must have it set.
    if (missing.isEmpty())
        ShowMessageDialog((QStringList(made) + CostsToldOf(*purchase.FHata)).join('\n'), mkNotice);
    else
        ShowMessageDialog(
            Msg(31974, "%1 is not in the books yet").arg(purchase.Ust.FatIrs_No) + '\n' + missing, mkWarning);
}

// Whoever made it finishes or reads it in its entry form, which serves the session's own branch.
void TBelgeBazliListe::OpenPurchase(const TGnlFat& purchase)
{
    // A purchase booked in another branch, as after No in ChooseBranch, is not opened.
    if (purchase.FSube_Kodu == NeededSession().Branch())
        TKorFormlinkFactory::GetKorLink(DocumentLinkAction(QChar(AltFatKod[purchase.Ust.FtIrSip]), {}),
            {purchase.Ust.FatIrs_No, purchase.Ust.Cari.Kod})
            .LinkExecute();
}

void TBelgeBazliListe::ExportWithLines(TComponent*)
{
    TKorGridBoxParams box{.AOwner = this,
        .Caption = Caption(),
        .SQL = DocumentListStatement(Filter(), true),
        .Width = 1080,
        .Height = 720,
        .GroupByBox = true,
        .ColumnMoving = true};
    // The statement with lines returns header and line fields together, so the columns of both are
    // joined, the header's first.
    std::vector<TListColumn> columns = DocumentListColumns(Kind);
    std::ranges::move(DocumentLineColumns(Kind), std::back_inserter(columns));
    for (const TListColumn& column : columns) {
        const QString field = column.field;
        if (field == "EFATINCKEYNO" || field == "INCKEYNO")
            continue;
        // The order decides: a column with an nds type is a number whatever its name. TARIH is
        // caught by its ending; KAYITTARIHI and YEDEK7 end differently and have to be named.
        // Everything else goes out as text.
        const TFieldType type = column.nds ? ftFloat
            : field.endsWith("TARIH") || field == "KAYITTARIHI" || field == "YEDEK7"
            ? ftDateTime
            : ftString;
        AddGridBoxColumn(box.Columns, column.title, type, field, column.width).NDSType = column.nds;
    }
    ExportKorGridBoxToExcel(box);
}
