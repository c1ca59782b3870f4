// The window as a whole: what it offers, its list and totals, and how it is left.
#include "module/banking/dialogs/payments/quick_form.h"
#include "module/banking/rules/cards/payment_lines.h"
#include "module/banking/rules/cards/receipt_print.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/number_settings.h"
#include "module/core/settings/shared_params.h"
#include "module/ui/framework/form_record.h"
#include "module/ui/links/label_link.h"
#include "platform/ui/loss_question.h"
#include "platform/ui/questions.h"

// Builds the window, draws its rows and totals, and decides what a navigator action or a button
// does. The constructor fits the fields and the list to the settings; DoShow then begins a receipt
// or reads the rows of a document. OfDocument(), true when the given total is above 0, divides
// most paths: a document's rows go back to the caller with mrOk, while a receipt is saved here and
// the next one begins. The `rows` vector is what counts: list and totals are redrawn from it, and
// `edited` tells which of them stands in the fields, none for a new row.
const TPickerDef TQuickCashForm::Registers{
    "KASAMAS", {{"KSMAS_KOD", "Kasa Kodu"}, {"KSMAS_NAME", "Kasa Adı"}}, "Kasa Rehberi"};
const TPickerDef TQuickCashForm::Currencies{"KUR", {{"SIRA", "Döviz Tipi"}, {"ISIM", "Döviz Adı"}}, "Döviz Rehberi"};
const TPickerDef TQuickCashForm::References{
    "MUHAREF", {{"GRUP_KOD", "Referans Kodu"}, {"GRUP_ISIM", "Açıklama"}}, "Referans Kodu Rehberi"};

// `names` is the first member because the controls declared below it are created from names.entry,
// names.kinds and others in their initialisers. For the same reason `input` stands above the
// members that copy its register, day and currency. The base class is built earlier still, so it
// gets its name from the parameter.
TQuickCashForm::TQuickCashForm(
    TComponent* owner, const TQuickFormNames& own, const TTahsilatFormInput& given, bool TutarKontrol)
    : TKorForm(owner, own.form, {.width = 1100, .height = 520, .catalogue = 1}), names(own), input(given),
      FTutarKontrol(TutarKontrol)
{
    Position = poScreenCenter;
    btnIptal->Cancel = true;
    Kinds->SetColumns(3);
    Kinds->OnKeyPress = Method(this, &TQuickCashForm::KindKeyPress);
    IsTarih->SetEditMask(GetDateEditMask());
    PickerOf("BelgeNoRhb").OnClick = Method(this, &TQuickCashForm::BelgeNoRhbClick);
    PickerOf("ProjeKoduRhb").LUFormCaption = "Proje Kodu Rehberi";
    PickerOf("PlasiyerKoduRhb").LUFormCaption = "Plasiyer Kodu Rehberi";
    LinkLabelOf(*CariKodu, {5, 9}, "CARI_KOD");
    // This has to come before PrepareList, whose columns are shown or hidden as these fields are.
    PrepareFields();
    PrepareList();
}

// Kind() looks up `kinds` by the index of the chosen button, so both lists must grow together and
// in the same order. With no choice made the first kind counts; if none was offered, at() throws.
void TQuickCashForm::OfferKind(TTahsilatTipi kind, const QString& caption)
{
    kinds.push_back(kind);
    Kinds->Items.Add(caption);
}

void TQuickCashForm::SetLabelOf(const TWinControl& field, const QString& text)
{
    dynamic_cast<TLabel&>(*FindComponent(LabelNameOf(field.Name()))).SetCaption(text);
}

// What the company does not use is not shown.
void TQuickCashForm::PrepareFields()
{
    const TBasisClass& session = NeededSession();
    // Label and picker button go with their field: for ProjeKodu the button is found as
    // "ProjeKoduRhb". A field without a button is passed over, as the cast of null gives null.
    const auto offer = [this](TWinControl& field, bool on) {
        field.SetVisible(on);
        for (const QString& part : {LabelNameOf(field.Name()), field.Name() + "Rhb"})
            if (auto* control = dynamic_cast<TControl*>(FindComponent(part)))
                control->SetVisible(on);
    };
    offer(*IsTarih, !OfDocument());
    offer(*KsKodu, !OfDocument() && session.Company().BirdenFazlaKasa == 'E');
    offer(*neKasaKod, !names.payment && session.Company().BirdenFazlaKasa == 'E');
    // Here only 'H' hides the fields, so a blank setting shows them; the registers above need an
    // explicit 'E'.
    offer(*CRapKod1, session.Company().Crapkod != 'H');
    offer(*CRapKod2, session.Company().Crapkod != 'H');
    offer(*ProjeKodu, session.State().ProjeUygulamasiVar == 'E');
    offer(*PlasiyerKodu, session.Company().PlasiyerVar != 'H');
    offer(*ReferansKodu, session.Company().MuhRef);
    offer(*neaciklama, QuickCashNotes.IsOn());
    pnlacik->SetVisible(neaciklama->Visible());
    lblInfo2->SetVisible(OfDocument());
    // ShowTotals writes to these panels by index, so they must exist before it runs. The fourth
    // one of sbInfo stays empty without a document.
    for (TStatusBar* bar : {sbInfo.get(), sbCekSenet.get()})
        for (int panel = 0; panel < (bar == sbInfo ? 4 : 3); panel++)
            bar->AddPanel(220);
    cbPuanKullan->SetVisible(names.payment);
    btnCekSen->SetVisible(false);
    pnlceksenet->SetVisible(false);
    pnlMenu->SetTabOrder(pnlceksenet->TabOrder());  // what stands at the bottom was made from below
    pnlceksenet->SetTabOrder(pnlAlt->TabOrder());
    btnCekSen->TabStop = false;
    for (TKorEdit* shown : {CariKoduAck.get(), hesap_bakiyesi.get(), CodeName.get()}) {
        shown->SetReadOnly(true);
        shown->TabStop = false;
    }
    TaksitSayisi->TypeOfField = DovizTipi->TypeOfField = taInteger;
}

void TQuickCashForm::PrepareList()
{
    // Hidden columns are added as well, so that each value has the same place under all settings.
    // The order of these calls must match the cells in ShowRows, which begin with an empty one for
    // the narrow column 0.
    const auto add = [this](int title, int width, bool shown = true, TAlignment side = taLeftJustify) {
        List->AddColumn(GetModuleMessageText(title, title == 5105 ? 255 : 37), width, side).SetColVisible(shown);
    };
    const bool converted = CashInOwnCurrency.IsOn();
    add(names.payment ? 5105 : 2001, 150);
    add(2012, 100, true, taRightJustify);
    add(182, 90, true, taRightJustify);
    add(183, 120, true, taRightJustify);
    add(259, 130, true, taRightJustify);
    add(2019, 110, CRapKod1->Visible());
    add(2020, 120, CRapKod2->Visible());
    add(261, 110, ProjeKodu->Visible());
    add(260, 110, PlasiyerKodu->Visible());
    add(292, 110, ReferansKodu->Visible());
    add(85, 200, neaciklama->Visible());
    add(2421, 110, converted, taRightJustify);
    add(2422, 130, converted, taRightJustify);
    List->SetColWidths(0, 12);
    List->RowSelect = true;
    List->OnSelectCell = Method(this, &TQuickCashForm::ListSelectCell);
    List->Rare().PopupMenu = pmList;
    Rare().PopupMenu = pmList;
}

void TQuickCashForm::DoShow()
{
    TKorForm::DoShow();
    if (!OfDocument())
        return BeginReceipt();
    rows = names.payment ? OdemeKayitlariOku(input) : TahsilatKayitlariOku(input);
    input.YeniBelgeMi = !IsPaymentPosted(input.Entegrefkey);
    input.BelgeDegisti = false;
    ShowCaption();
    BelgeNo->SetText(input.BelgeNo);
    ShowCustomer(input.CariKod);
    hesap_bakiyesi->SetFloat(input.HesapBak);
    lblInfo2->SetCaption(
        Msg(3663, "Total of the document:") + ' ' + FormatNDSValue(input.TopTutar, GetNDSVal()[ndstTutar]));
    pnlUst->SetEnabled(false);
    ShowRows();
    // A document opens on a new row, whereas a stored receipt opens on its first one, in
    // pnlUstExit.
    NewRow();
}

// ---- List and totals

double TQuickCashForm::TotalOf(const std::vector<TTahsilatList>& rows, std::optional<TTahsilatTipi> kind)
{
    // The sum is rounded once at the end, so that errors of single rows do not pile up: 0.1 and
    // 0.2 give 0.30 with two decimals. Without a kind all rows count, and no rows give 0.
    long double sum = 0;
    for (const TTahsilatList& line : rows)
        if (!kind || line.TahTipi == kind)
            sum += line.Tutar;
    return RoundToDecimals(sum, GetNDSVal()[ndstTutar]);
}

void TQuickCashForm::ShowRows()
{
    const TNDSVal decimals = GetNDSVal();
    // Zero means "none" in these columns and leaves the cell empty.
    const auto whole = [](int number) { return number ? QString::number(number) : QString(); };
    const auto foreign = [&](double amount) {
        return amount != 0 ? FormatNDSValue(amount, decimals[ndstDovTutar]) : QString();
    };
    List->ClearAllLines();
    // An empty receipt still keeps one blank data row. Data starts at grid row 1, so rows[0]
    // stands there.
    List->SetDataRowCount(std::max(int(rows.size()), 1));
    for (int row = 1; const TTahsilatList& line : rows)
        List->SetRows(row++,
            {"", line.SozKodu, whole(line.TaksitSay), whole(line.DovTip), foreign(line.DovTutar),
                FormatNDSValue(line.Tutar, decimals[ndstTutar]), line.CRapKod1, line.CRapKod2, line.ProjeKodu,
                line.PlasiyerKodu, line.ReferansKodu, line.Aciklama, whole(line.CariDovTip),
                foreign(line.CariDovizTutar)});
    ShowTotals();
}

void TQuickCashForm::ShowTotals()
{
    const int decimals = GetNDSVal()[ndstTutar];
    const auto show = [&](TStatusBar& bar, int panel, const char* what, double amount) {
        bar.SetPanel(panel, InLanguage(what) + ": " + FormatNDSValue(amount, decimals));
    };
    show(*sbInfo, 0, "Nakit", Total(ttNakit));
    show(*sbInfo, 1, "Kart", Total(ttKrediKarti));
    // This covers cheques, notes and transfers too, so it can be more than cash and cards
    // together.
    show(*sbInfo, 2, "Toplam", Total());
    if (OfDocument())
        show(*sbInfo, 3, "Kalan Tutar", RoundToDecimals((long double)input.TopTutar - Total(), decimals));
    for (int panel = 0;
         const auto& [kind, name] : {std::pair(ttCek, "Çek"), {ttSenet, "Senet"}, {ttHavale, "Havale/Eft"}})
        show(*sbCekSenet, panel++, name, Total(kind));
}

// Prints the rows as they are in memory, saved or not; the print after saving gives the job no
// rows.
void TQuickCashForm::basimClick(TComponent*)
{
    TTahsilatBasimObj print;
    print.SetParams(input.BelgeNo, input.CariKod, input.KsTarihi, input.Entegrefkey);
    print.SetRows(rows, names.payment);
    print.Print();
}

// ---- Refusals open no box: the field has the focus again, and a line tells why

void TQuickCashForm::Tell(const QString& text, bool refusal)
{
    // While the form is locked, an empty text brings back the reason for the lock, in red, and not
    // the advice.
    const bool closed = text.isEmpty() && !whyLocked.isEmpty();
    const QString shown = closed ? whyLocked : text;
    lblInfo1->SetCaption(shown.isEmpty() ? InLanguage(names.advice) : QString(shown).replace('\n', ' '));
    lblInfo1->SetFontColor(refusal || closed ? clRed : clDefault);
    refused = nullptr;
}

void TQuickCashForm::TellOf(TWinControl* field, const QString& reason)
{
    // Tell forgets the refused field, so it has to be called before the field is noted.
    Tell(reason, true);
    refused = field;
    refusedText = field->Text();
}

void TQuickCashForm::Refuse(TWinControl* field, const QString& reason)
{
    TellOf(field, reason);
    FocusControl(field);
}

void TQuickCashForm::FocusChanged(TWinControl* old, TWinControl* now)
{
    TKorForm::FocusChanged(old, now);
    // The reason stays while the user visits other fields. It goes only when the refused field is
    // left with another text than the refused one.
    if (refused && old == refused && old->Text() != refusedText)
        Tell({}, false);
}

bool TQuickCashForm::IsLeaving() const  // no field holds the user back from these
{
    const TWinControl* next = ActiveControl();
    return next == btnIptal.get() || next == btnSil.get() || next == List.get() || next == btnCekSen.get();
}

bool TQuickCashForm::MayWork()
{
    // The lock is checked for the day of the receipt or document, not for today.
    const Verdict right = CheckDateLockForDate({6, names.payment ? 17 : 15}, poOther, input.KsTarihi);
    if (!right)
        Tell(right.reason, true);
    return right.allowed;
}

void TQuickCashForm::SetChangeLocked(bool Kilitli)
{
    locked = Kilitli;
    // Must be set before Tell at the end, which shows it. Unlocking empties it, and the advice
    // returns. The list and btnIptal stay usable in both cases.
    whyLocked = locked ? WhyChangeLocked(this) : QString();
    for (TControl* part :
        std::initializer_list<TControl*>{pnlEntry.get(), pnlTutar.get(), btnSil.get(), btnTamam.get()})
        part->SetEnabled(!locked);
    Tell({}, false);
}

// ---- Navigator

void TQuickCashForm::Activate()
{
    TKorForm::Activate();
    Record.SetCustomDS();
}

void TQuickCashForm::KorDSMes(TNavAction action)
{
    // The mark is good for one action and is used up even if that action ignores it. It is set
    // when a command for the form itself took the focus from the header.
    const bool fromHeader = std::exchange(headerLeft, false);
    const bool givesUp = action == naInsert || action == naCancel;
    if (givesUp && !OfDocument() && receipt && receipt->Rows().empty() && rows.empty() && !RowIsTyped())
        return BeginReceipt();  // its header can be typed again
    // While the header is typed, only naPost does something. Moving to Tutar leaves the header
    // group, and it is pnlUstExit that then checks the header and opens the receipt.
    if (!OfDocument() && (!receipt || fromHeader)) {
        if (action == naPost && receipt)
            FocusLater(AmountField());
        else if (action == naPost && CariKodu->Text().trimmed().isEmpty())
            FocusControl(CariKodu);
        else if (action == naPost)  // the day and cash are proposed
            FocusControl(Tutar);
        return;
    }
    // EditRow gets indexes outside the rows as well. With three rows and a new one in the fields,
    // current is 3: naPrior asks for 2 and naNext for 4. Without rows, naLast asks for -1.
    const int last = int(rows.size()) - 1;
    const int current = edited ? int(*edited) : last + 1;
    switch (action) {
    case naFirst: return EditRow(0);
    case naLast: return EditRow(last);
    case naNext: return EditRow(current + 1);
    case naPrior: return EditRow(current - 1);
    case naInsert:
        // A typed row is posted, not thrown away; with nothing typed, insert does the same as
        // cancel.
        if (RowIsTyped())
            return void(PostRow());
        [[fallthrough]];
    case naCancel: return NewRow();
    case naPost:
        if (Code->Focused() || neKasaKod->Focused())  // the tool bar takes no focus, so the field was not left
            CodeExit(ActiveControl());
        // A receipt that is typed over itself is typed with the keys of a new one: these lead to its first sum, too.
        if (opened && edited == 0u && Kinds->Focused() && !RowIsTyped() && AmountField() != Kinds)
            return FocusLater(AmountField());
        // A document may be paid in several ways; a receipt of its own is saved with the row that is typed.
        if (OfDocument() ? !rows.empty() && !edited && !RowIsTyped()
                         : !rows.empty() || RowIsTyped() || !receipt->Rows().empty())  // all of them were deleted
            return btnTamamClick(nullptr);
        // Left for this are a document that has no rows yet or has one in the fields, and a new
        // receipt without any row.
        return void(PostRow());
    case naDelete: return DeleteRow(nullptr);
    }
}

// ---- Leaving

void TQuickCashForm::btnTamamClick(TComponent*)
{
    if (!OfDocument() && !receipt)
        return FocusLater(FirstOfHeader());
    // The typed row is posted first, so that the checks below count it. If that fails, the window
    // stays as it is.
    if ((RowIsTyped() && !PostRow()) || !MayWork())
        return;
    input.Basim = chkBasim->Checked();
    if (!OfDocument()) {
        // A stored receipt whose rows were all deleted is cancelled by saving it, hence the
        // question.
        const bool cancels = rows.empty() && !receipt->Rows().empty();
        if (!cancels || ShowMessageDialog(Msg(34296, "The receipt has no row left."), mkYesNoLoss) == mrYes)
            SaveReceipt();
        return;
    }
    // Rounding drops the noise of binary fractions but keeps a real difference: three rows of
    // 33.33 against 100.00 give -0.01 with two decimals, and the window stays open.
    if (FTutarKontrol && RoundToDecimals((long double)Total() - input.TopTutar, GetNDSVal()[ndstTutar]) != 0) {
        ShowMessageDialog(Msg(37, 2061, "The rows do not add up"), mkWarning);
        return FocusLater(Kinds);
    }
    // CloseQuery would otherwise ask about changed rows that the caller is about to take.
    FBelgeDegistimi = false;
    ModalResult = mrOk;
}

bool TQuickCashForm::CloseQuery()
{
    // Compares the contents, because FBelgeDegistimi stays set after a row was added and deleted
    // again.
    const bool asStored = !OfDocument() && receipt && rows == receipt->Rows();  // a new row was deleted again
    return (((!FBelgeDegistimi || asStored) && !RowIsTyped())
               || ShowMessageDialog(Msg(37, 2054, "Rows were changed"), mkYesNoLoss) == mrYes)
        && TKorForm::CloseQuery();
}

void TQuickCashForm::DoClose(TCloseAction& action)
{
    TKorForm::DoClose(action);
    // A modal window is left to its caller, who still reads Rows() and Input() from it; any other
    // has to free itself.
    if (!Modal())
        action = caFree;
}
