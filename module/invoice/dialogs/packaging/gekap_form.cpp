/*
 * Keeps packaging records on three pages: documents, their lines, and the packaging. GekapEngine
 * holds and stores the lists, AktifBelge is the document being worked on, and the navigator's
 * actions go to the handlers of the page in front. Opened as a program, the form lists the
 * documents itself; opened from an invoice, FaturadanAc saves the document, sets FromFatura and
 * hides the first page. From an invoice line the amounts can be handed back to that line after the
 * form has closed.
 */
#include "module/invoice/dialogs/packaging/gekap_form.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/rights/program_rights.h"
#include "module/core/rights/right_request.h"
#include "module/core/settings/number_settings.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "module/ui/framework/modal.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/links/document_screens.h"
#include "module/invoice/document/numbers/number_queries.h"
#include "module/invoice/lines/line_record.h"
#include "module/ui/framework/form_record.h"
#include "module/ui/framework/programs.h"
#include "platform/ui/loss_question.h"

// The registration at the end names the same pair, 4 and 364. They have to agree, because the
// rights are asked for under this one.
static constexpr TProgramNo kGekapProgram{4, 364};

// The texts follow the numbers of the enum: a kind with the value 2 reads message 3272.
static QString DocumentKindText(int kind) { return GetModuleMessageText(3270 + kind, 4); }

TfrmGekapGiris::TfrmGekapGiris(TComponent* owner)
    : TKorForm(owner, "frmGekapGiris", {.tag = 23035, .width = 1080, .height = 600, .catalogue = 1})
{
    Position = poScreenCenter;
    btnKapat->Cancel = true;
    chkStharUpdate->SetVisible(false);
    pgMain->OnChange = Method(this, &TfrmGekapGiris::pgMainChange);

    cmbBelgeTipi->SetStyle(csDropDownList);
    // The position in the list is cast to TGekapBelgeTip later, so the items must stand in the
    // order of the enum values.
    for (const int kind : {btIthalat, btAlis, btSatis})
        cmbBelgeTipi->Items.Add(DocumentKindText(kind));
    Picker("FatRehBtn").OnClick = Method(this, &TfrmGekapGiris::FatRehBtnClick);
    // The label of the number field serves as a link that opens the invoice.
    TLabel& link = *static_cast<TLabel*>(FindComponent("edtFatNo_L"));
    link.OnClick = Method(this, &TfrmGekapGiris::OpenInvoice);
    link.Rare().Cursor = crHandPoint;
    grdBelgeler->AddColumn(Msg(23027, "Kind of document"), 100);
    grdBelgeler->AddColumn(Msg(1142, "Document number"), 150);
    grdBelgeler->AddColumn(Msg(1592, "Customer"), 130);
    grdBelgeler->AddColumn(Msg(503, "Date"), 90);
    grdBelgeler->AddColumn(Msg(23028, "Product"), 120, taRightJustify);
    grdBelgeler->AddColumn(Msg(23026, "Packaging"), 120, taRightJustify);
    grdBelgeler->OnTopLeftChanged = Method(this, &TfrmGekapGiris::ReadMoreDocuments);

    lineFields.SetUp(gdYok);
    for (TKorEdit* shown : {edtSira.get(), edtStokKodu.get()}) {
        shown->SetReadOnly(true);
        shown->TabStop = false;
    }
    Picker("RehberBtn1").OnClick = Method(this, &TfrmGekapGiris::RehberBtn1Click);
    grdKalemler->AddColumn(Msg(23036, "Kind"), 95);
    grdKalemler->AddColumn(Msg(23029, "Line"), 45, taRightJustify);
    AddGekapColumns(*grdKalemler);

    packagingFields.SetUp(gdHesBey);
    Picker("RehberBtn2")
        .Lookup({"FATURASTSABIT", {{"STOK_KODU", "#500"}, {"STOK_ADI", "#1575"}}, "#23026", "STOKMEVZUAT=6"});
    AddGekapColumns(*grdAmbalaj);
    // Column 0 is a narrow margin; FillGrid puts an empty cell in front of each row for it.
    for (TStrGrid* grid : {grdBelgeler.get(), grdKalemler.get(), grdAmbalaj.get()}) {
        grid->RowSelect = true;
        grid->SetColWidths(0, 12);
    }
}

void TfrmGekapGiris::Create()
{
    TKorForm::Create();
    EnableDbNavigationMenu();
    YeniBelge(nullptr);
}

void TfrmGekapGiris::Activate()
{
    TKorForm::Activate();
    Record.SetCustomDS();
    // From an invoice the document is known already and its list page is hidden, so nothing is
    // read. The test for an empty list saves reading it again at each activation.
    if (!FromFatura && GekapEngine.BelgeList.empty())
        BelgeleriGetir();
}

void TfrmGekapGiris::DoClose(TCloseAction& action)
{
    TKorForm::DoClose(action);
    // As a program the form frees itself. Opened from an invoice it has to survive its closing,
    // since GekapKalemFormuAc still reads chkStharUpdate after ShowModal.
    if (!FromFatura)
        action = caFree;
}

void TfrmGekapGiris::FaturadanAc(TGekapBelgeTip kind, const TUstBilgiler& header, const TInvoiceLine& line)
{
    FromFatura = true;
    TBelgeItem document{.Tip = kind, .BelgeNo = header.FatIrs_No, .CariKodu = header.Cari.Kod};
    // Saved before it is shown, because the lines are read by INCKEYNO, which is not set in the
    // initialiser above.
    GekapEngine.BelgeKaydet(document);
    chkStharUpdate->SetVisible(true);
    // With a key the form goes straight to the record that belongs to that invoice line. Without
    // one, as for imports, it shows the document with its lines.
    if (line.key) {
        AktifBelge = document;
        const TBelgeKalem own = GekapEngine.FollowInvoiceLine(document, line);
        KalemleriGoster();
        KalemGoster(own);
    } else {
        chkStharUpdate->SetEnabled(!header.Cari.GekapCari);
        BelgeGoster(document);
    }
    // The page with the lines is shown and made active before the first one is hidden, so the
    // active page is never the one that disappears.
    tsKalemler->SetTabVisible(true);
    pgMain->SetActivePage(tsKalemler);
    tsBelgeler->SetTabVisible(false);
    FocusLater(line.key ? static_cast<TWinControl*>(cmbDurum) : btnStokEkle);
}

// An empty list still leaves one data row, and ClearRow wipes what it showed before. The rows
// start at 1, below the titles.
void TfrmGekapGiris::FillGrid(TStrGrid& grid, const std::vector<QStringList>& rows)
{
    grid.SetDataRowCount(std::max(int(rows.size()), 1));
    grid.ClearRow(1);
    for (int at = 1; const QStringList& cells : rows)
        grid.SetRows(at++, QStringList{""} + cells);
}

// Tells the user about a refusal itself, so a caller only has to stop on false.
static bool HasGekapRight(TProgramOperation operation)
{
    const Verdict right = CheckDateLockForDate(kGekapProgram, operation);
    if (!right)
        TellRefusal(kGekapProgram, right);
    return bool(right);
}

bool TfrmGekapGiris::MayWrite(bool isNew) { return HasGekapRight(isNew ? poRecord : poChange); }

bool TfrmGekapGiris::ConfirmDelete(const QString& question)
{
    // The right comes first, so nobody is asked to confirm a deletion that would then be refused.
    return HasGekapRight(poDelete) && ShowMessageDialog(question, mkYesNoLoss) == mrYes;
}

void TfrmGekapGiris::KorDSMes(TNavAction action)
{
    using Self = TfrmGekapGiris;
    using Step = void (Self::*)(TComponent*);
    // ActivePageIndex picks the entry, so the entries have to stand in the order of the tabs.
    const struct {
        TStrGrid* grid;
        Step show, clear, save, remove;
    } pages[] = {{grdBelgeler, &Self::SeciliBelgeyiGoster, &Self::YeniBelge, &Self::BelgeKaydet, &Self::BelgeSil},
        {grdKalemler, &Self::SeciliKalemiGoster, &Self::KalemTemizle, &Self::KalemKaydet, &Self::KalemSil},
        {grdAmbalaj, &Self::SeciliAmbalajiGoster, &Self::AmbalajTemizle, &Self::AmbalajKaydet, &Self::AmbalajSil}};
    const auto& page = pages[pgMain->ActivePageIndex()];
    // The clamp lets the actions below overshoot. In a grid of 6 rows with its titles, naLast asks
    // for row 6 and gets 5, and naPrior on row 1 asks for 0 and stays on 1.
    const auto moveTo = [&](int row) {
        page.grid->SetRow(std::clamp(row, 1, page.grid->RowCount() - 1));
        (this->*page.show)(nullptr);
    };
    switch (action) {
    case naFirst: return moveTo(1);
    case naLast: return moveTo(page.grid->RowCount());
    case naNext: return moveTo(page.grid->Row() + 1);
    case naPrior: return moveTo(page.grid->Row() - 1);
    // Cancelling does the same as inserting: the fields are cleared, not filled again with the
    // record last shown.
    case naInsert:
    case naCancel: return (this->*page.clear)(nullptr);
    case naPost: return (this->*page.save)(nullptr);
    case naDelete: return (this->*page.remove)(nullptr);
    }
}

void TfrmGekapGiris::pgMainChange(TComponent*)
{
    if (pgMain->ActivePage() == tsBelgeler)  // their sums may have changed
        BelgeleriGetir();
}

// ---- Documents

void TfrmGekapGiris::BelgeleriGetir()
{
    // Reads the list from its start, up to the number wanted. The rows keep the order of
    // BelgeList, through which SeciliBelgeyiGoster gets from the focused row to its document.
    GekapEngine.FillBelgeList(documentsWanted);
    const int decimals = GetNDSVal()[ndstTutar];
    std::vector<QStringList> rows;
    for (const TBelgeItem& document : GekapEngine.BelgeList)
        rows.push_back({DocumentKindText(document.Tip), document.BelgeNo, document.CariKodu, DateText(document.Tarih),
            FormatNDSValue(document.StokTutar, decimals), FormatNDSValue(document.AmbalajTutar, decimals)});
    FillGrid(*grdBelgeler, rows);
}

void TfrmGekapGiris::ReadMoreDocuments(TComponent*)
{
    // More is read once the visible part reaches the number wanted. With 100 wanted, a top row of
    // 80 and 20 visible rows make 100, so the list is read again for 200.
    if (grdBelgeler->TopRow() + grdBelgeler->VisibleRowCount() < documentsWanted)
        return;
    documentsWanted *= 2;
    BelgeleriGetir();
}

TTableCondition TfrmGekapGiris::InvoicesOfKind() const
{
    // Purchases and imports share FTIRSIP 2 and are told apart by TIPI, which is 6 for imports.
    // Sales have FTIRSIP 1.
    const int kind = cmbBelgeTipi->ItemIndex();
    return {kind == btIthalat ? "FTIRSIP=$1 AND TIPI=6" : "FTIRSIP=$1 AND TIPI<>6", {kind == btSatis ? "1" : "2"}};
}

// Number and customer belong to an invoice of the former kind, so they are emptied and no document
// is active any more. The lines stay hidden until BelgeGoster shows a document.
void TfrmGekapGiris::cmbBelgeTipiChange(TComponent*)
{
    edtFatNo->SetText({});
    edtCari->SetText({});
    AktifBelge.reset();
    KalemTemizle(nullptr);
    tsKalemler->SetTabVisible(false);
}

void TfrmGekapGiris::YeniBelge(TComponent*)
{
    cmbBelgeTipi->SetItemIndex(btAlis);
    cmbBelgeTipiChange(nullptr);
    FocusLater(cmbBelgeTipi);
}

void TfrmGekapGiris::FatRehBtnClick(TComponent*)
{
    const std::optional<TPickedRow> invoice = ShowTablePicker({.table = "FATREHBER",
        .columns = {{"FATIRS_NO", "#1142"}, {"CARI_KODU", "#1592"}, {"CARI_ISIM", "#23037"}, {"TARIH", "#503"},
            {"ACIKLAMA", "#731"}, {"GIB_FATIRS_NO", "#23038"}},
        .restriction = InvoicesOfKind(),
        .caption = Msg(23024, "Documents")});
    if (!invoice)
        return;
    // Used here to drop the document shown before. It empties both fields, so it has to come
    // before they are filled.
    cmbBelgeTipiChange(nullptr);
    edtFatNo->SetText(invoice->Key());
    edtCari->SetText((*invoice)["CARI_KODU"]);
    // An invoice that has a document already is opened at once. For another one the fields are
    // just filled, and the document comes into being with BelgeKaydet.
    if (const auto known = FindGekapDocument(
            TGekapBelgeTip(cmbBelgeTipi->ItemIndex()), edtFatNo->Text(), edtCari->Text()))
        BelgeGoster(*known);
    FocusLater(edtFatNo);
}

void TfrmGekapGiris::OpenInvoice(TComponent*)
{
    // Program 1 is for sales; purchases and imports both open program 2.
    const TKorFormLink link{.ModulNo = 1,
        .ProgramNo = cmbBelgeTipi->ItemIndex() == btSatis ? 1 : 2,
        .Controls = {{"Numara", edtFatNo->Text()}, {"CariKod", edtCari->Text()}}};
    link.LinkExecute();
}

void TfrmGekapGiris::SeciliBelgeyiGoster(TComponent*)
{
    if (const TBelgeItem* document = FocusedItem(*grdBelgeler, GekapEngine.BelgeList))
        BelgeGoster(*document);
}

void TfrmGekapGiris::BelgeGoster(const TBelgeItem& document)
{
    // A copy is kept, because the argument may be an element of BelgeList, which BelgeleriGetir
    // fills anew.
    AktifBelge = document;
    cmbBelgeTipi->SetItemIndex(document.Tip);
    edtFatNo->SetText(document.BelgeNo);
    edtCari->SetText(document.CariKodu);
    GekapEngine.FillKalemList(document.INCKEYNO);
    KalemleriGoster();
    KalemTemizle(nullptr);
    tsKalemler->SetTabVisible(true);
}

// Only an invoice that exists gets a document.
void TfrmGekapGiris::BelgeKaydet(TComponent*)
{
    const auto kind = TGekapBelgeTip(cmbBelgeTipi->ItemIndex());
    const QString customer = edtCari->Text().trimmed(),
                  number = InSeries(kind == btSatis ? afSFat : afAFat, edtFatNo->Text().trimmed(), customer);
    // Numbers are filled up with zeros on the left to 15 places, so 4711 becomes 000000000004711.
    // The searches below compare the full text and would miss a shorter form.
    TBelgeItem document{.Tip = kind, .BelgeNo = number.rightJustified(15, '0'), .CariKodu = customer};
    FocusLater(edtFatNo);
    // A document that exists is shown instead of being saved a second time.
    if (const auto known = FindGekapDocument(document.Tip, document.BelgeNo, document.CariKodu))
        return BelgeGoster(*known);
    TTableSearch invoice("FATREHBER", {"FATIRS_NO"},
        InvoicesOfKind().And("FATIRS_NO=$1 AND CARI_KODU=$2", {document.BelgeNo, document.CariKodu}));
    // The right is asked only after the invoice has been found, so a refusal is not reported for a
    // number that could not be saved anyway.
    if (invoice.Find({}, 1).empty() || !MayWrite(true))
        return;
    GekapEngine.BelgeKaydet(document);
    BelgeleriGetir();
    grdBelgeler->SetRow(1);
    BelgeGoster(document);
}

void TfrmGekapGiris::BelgeSil(TComponent*)
{
    if (!AktifBelge || !ConfirmDelete(Msg(4, 3276, "Delete the document with its lines")))
        return;
    GekapEngine.BelgeSil(AktifBelge->INCKEYNO);
    BelgeleriGetir();
    // Leaves the form blank, so that AktifBelge no longer names the deleted document.
    YeniBelge(nullptr);
}

// ---- Who opens it

bool GekapKalemFormuAc(TComponent* owner, const TUstBilgiler& header, TGnlKalem& line)
{
    // Declared before the form and therefore destroyed after it, so the scope covers the form's
    // whole life.
    const ProgramScope itsOwn(kGekapProgram);
    const auto form = NewDialog<TfrmGekapGiris>(owner);
    // The quantity includes STra_MALFISK: 10 and 2 are passed on as 12.
    const TInvoiceLine inHand{
        line.IncKeyNo, line.Sira, line.STra_KOD, line.STra_GCMIK + line.STra_MALFISK, line.Olcubr};
    // Any kind of invoice other than afSFat is treated as a purchase.
    form->FaturadanAc(header.FtIrSip == afSFat ? btSatis : btAlis, header, inHand);
    form->ShowModal();
    // The tick box decides, not the way in which the form was closed. Without the tick, or if no
    // amounts are found, the line stays as it was and the caller gets false.
    const auto amounts = form->chkStharUpdate->Checked() ? GekapAmountsOf(inHand) : std::nullopt;
    if (!amounts)
        return false;
    line.KalemDetay.GEKAPTutar = amounts->product;
    line.KalemDetay.GEKAPAmbTutar = amounts->packaging;
    return true;
}

void GekapIthalatFormuAc(TComponent* owner, const TUstBilgiler& header)
{
    const ProgramScope itsOwn(kGekapProgram);
    const auto form = NewDialog<TfrmGekapGiris>(owner);
    // No line is passed, so FaturadanAc takes its branch for the whole document.
    form->FaturadanAc(btIthalat, header);
    form->ShowModal();
}

static const TScreenEntry linePackaging{TDocScreen::LinePackaging,
    [](const TScreenCall& call) { return GekapKalemFormuAc(call.owner, call.document.Ust, *call.line); }};

// Returns false in each case, since this form gets the header as const and hands no amounts back.
static const TScreenEntry importPackaging{TDocScreen::ImportPackaging, [](const TScreenCall& call) {
                                              GekapIthalatFormuAc(call.owner, call.document.Ust);
                                              return false;
                                          }};

static const TPrograms gekapProgram(
    260, {{4, 364, "Islemler_Mi", "GekapBilgiGirisi__4__364", 23035, OpenProgram<TfrmGekapGiris>}});
