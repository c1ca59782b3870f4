// The pages of a shipping form, its header, and the life of its document.
#include "module/dispatch/screens/shipping_form.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/number_settings.h"
#include "module/core/settings/shared_params.h"
#include "module/dispatch/engine/printing.h"
#include "module/dispatch/engine/reports/print_fields.h"
#include "module/dispatch/rules/risk.h"
#include "module/dispatch/rules/settings.h"
#include "module/invoice/document/links/document_screens.h"
#include "module/invoice/params/params.h"
#include "module/ui/controls/number_typing.h"
#include "module/ui/framework/form_record.h"
#include "module/ui/pickers/card_pickers.h"
#include "platform/database/errors.h"
#include "platform/ui/layout/layout.h"
#include "platform/ui/loss_question.h"
#include "platform/ui/questions.h"

const TPickerDef TShippingForm::Documents{"SEVKMAS",
    {{"BELGENO", "#2315"}, {"TARIH", "#503"}, {"KOD1", "#2524"}, {"KOD2", "#2525"}, {"ACIK1", "#731"}}, "#1047"};

static bool UserAgrees(const QString& question) { return ShowMessageDialog(question, mkYesNo) == mrYes; }

TShippingForm::TShippingForm(TComponent* owner, const char* name, TSevkTip tip, const TShippingTexts& texts)
    : TFormChild(owner, name, {.tag = texts.caption, .width = 1240, .height = 680, .catalogue = 1}), texts(texts),
      Belge(tip, GetFatParamRecord(TParamPart::Sales)), cumulative(IsKumule())
{
    // The notes count from 1, like the ACIK values of the header they are exchanged with; their
    // captions run from 1372 to 1381.
    for (int note = 1; note <= 10; note++) {
        dbAcik[note] = new TKorEdit(this, QString("dbAcik%1").arg(note).toUtf8());
        SetupControl(dbAcik[note], grpAcik, {.label = 1372 + (note - 1), .chars = 50, .max = 100}, nullptr);
    }
}

void TShippingForm::FormCreate(TComponent* sender)
{
    TFormChild::FormCreate(sender);
    dbNo->SetCharCase(ecUpperCase);
    dbTar->SetEditMask(GetDateEditMask());
    // The picker offers only documents of this branch and of the form's own type.
    static_cast<TRehberBtn*>(FindComponent("rbSevkMas"))->LURestriction = cards::OfThisBranch().And(
        "TIP = $1", {QString::number(Belge.Tip)});
    btnIleri->SetKorButtonType(kbtnNext);
    btnSevkTumSakla->SetKorButtonType(kbtnSaveRap);
    btnYazici->SetKorButtonType(kbtnPrint);
    btnYeniBelge->SetKorButtonType(kbtnAddFile);
    sbMas->SetSimplePanel(true);
    pcSevk->OnChanging = Method(this, &TShippingForm::pcSevkChanging);
    pcSevk->OnChange = Method(this, &TShippingForm::pcSevkChange);
    SetUpEditor();
    for (TWinControl* part : std::initializer_list<TWinControl*>{SbInfo2, pnlBelge, xgKalem})
        part->SetTabOrder(1);  // from the top down
    // Comes last, because it shows the header and binds the navigator, for which the pages, their
    // events and the editor have to be ready.
    ShowPages(false);
}

// The buttons of the navigator come back as commands, by page.
void TShippingForm::Activate()
{
    // The null sender makes pcSevkChange bind the navigator to this form again without filling the
    // lines anew, so a line being typed is kept when the user returns.
    TFormChild::Activate();
    pcSevkChange(nullptr);
}

void TShippingForm::KorDSMes(TNavAction action)
{
    // The same command means something else on each page: on the list it builds from the marked
    // rows if that button is enabled and fetches the rows if not. On the header it moves on to the
    // lines. Commands without a branch here do nothing.
    if (pcSevk->ActivePage() == tsSip && action == naPost)  // fetches, and makes an order of what was marked
        (btnOlustur->Enabled() ? btnOlustur : btnGetir)->Click();
    else if (pcSevk->ActivePage() == tsKalem)
        NavigateLines(action);
    else if (pcSevk->ActivePage() == tsUst && action == naPost)
        btnIleriClick(this);
    else if (pcSevk->ActivePage() == tsUst && action == naDelete)
        DeleteDocument();
    else if (pcSevk->ActivePage() == tsUst && action == naCancel)
        ShowHeader();
}

// Gives back false in every case, so that a check can report and fail in one statement. The field
// is optional; with none the focus stays where it is.
bool TShippingForm::Refuse(const QString& why, TWinControl* field)
{
    HataForm.Ekle(true, 0, 0, THataTip::htIkaz, why);
    if (field)
        FocusLater(field);
    return false;
}

bool TShippingForm::Allowed(TProgramOperation operation)
{
    // Tests the date that stands in the document's header, not the one in the field, and tells the
    // reason itself. LeaveHeader has to put the date to be tested into Belge.Ust first.
    const Verdict verdict = CheckDateLockForDate({KorMdlNo, KorPrgNo}, operation, Belge.Ust.TARIH);
    if (!verdict)
        ShowMessageDialog(verdict.reason, mkNotice);
    return verdict.allowed;
}

QString TShippingForm::QuantityText(double quantity) const { return FormatNDSValue(quantity, GetNDSVal()[ndstMiktar]); }

void TShippingForm::ShowFacts(TStatusBar& bar, const std::vector<std::pair<int, QString>>& captionsAndValues)
{
    // Each fact takes two panels, one for its caption and one for its value. A text 50 wide gets a
    // panel of 70, one of 12 gets the least width of 40.
    bar.ClearPanels();
    for (const auto& [caption, value] : captionsAndValues)
        for (const QString& text : {InvoiceText(caption), value})
            bar.AddPanel(std::max(TextWidth(text) + 20, 40)).SetText(text);
}

// ---- Pages

void TShippingForm::ShowPages(bool ofDocument)
{
    // Whatever document was open is dropped from memory first, so unsaved input has to be dealt
    // with before this call.
    Belge.Clear();
    (ofDocument ? tsUst : tsSip)->SetTabVisible(true);
    // The page to show was made visible just before and the others are hidden only after this, so
    // the active page is at no time a hidden one.
    pcSevk->SetActivePage(ofDocument ? tsUst : tsSip);
    tsSip->SetTabVisible(!ofDocument);
    tsUst->SetTabVisible(ofDocument);
    tsKalem->SetTabVisible(ofDocument);
    sbMas->SetSimpleText(
        building ? Msg(2842, "Enter the document's number") + ' ' + InvoiceText(texts.hint) : QString());
    // The cleared header gets today's date before ShowHeader copies it to the fields.
    Belge.Ust.TARIH = Today();
    ShowHeader();
    pcSevkChange(nullptr);
    if (!ofDocument)
        return;
    // Without series the next number is proposed at once. With series the letter is needed first,
    // and dbNoChange brings the number when it is typed.
    if (Belge.Prm.FATURADA_SERI_VARMI != 'E')
        dbNo->SetText(Belge.NextNumber());
    dbNo->SetFocus();
    dbNo->SelectAll();
}

void TShippingForm::btnYeniClick(TComponent*)
{
    // Forgets rows marked for an earlier document, which would otherwise be built into this one
    // when its header is left.
    building.reset();
    ShowPages(true);
}

void TShippingForm::btnOlusturClick(TComponent*)
{
    // The marks are kept before the pages change, because the hint depends on them. No line is
    // made yet: that waits until the header has a number, in pcSevkChanging.
    building = Marked();
    ShowPages(true);
}

void TShippingForm::btnYeniBelgeClick(TComponent*)
{
    building.reset();
    ShowPages(false);
    // The rows are read again, since the document just left may have changed what is still open.
    ListSources();
}

void TShippingForm::ApplyLinkValues(const std::vector<TControlValue>&)
{
    // Starting a new document overwrites the number field, so the number is held here and put back
    // before it is opened.
    const QString number = dbNo->Text();
    btnYeniClick(this);
    dbNo->SetText(number);
    OpenTypedNumber();
}

void TShippingForm::ShowCaption()
{
    const bool unfinished = Belge.Stored() && Belge.Ust.UPDATEKODU != 'E';
    SetCaption(InvoiceText(unfinished ? texts.unfinishedCaption : texts.caption));
}

void TShippingForm::pcSevkChanging(TComponent*, bool& allow)
{
    // Each page guards its own exit: the lines page saves the typed line, the header page opens
    // the number and takes the fields. If that fails, the user stays.
    if (pcSevk->ActivePage() == tsKalem)
        allow = PostTypedLine();
    else if (pcSevk->ActivePage() == tsUst)
        allow = LeaveHeader();
    // Lines are built only after the header was accepted. BuildLines empties building, so this
    // happens once for each set of marks.
    if (allow && building)
        BuildLines();
}

// Without a sender the page is the same, and only the navigator is bound anew.
void TShippingForm::pcSevkChange(TComponent* sender)
{
    const bool lines = pcSevk->ActivePage() == tsKalem;
    const uint8_t onLines = lines, onBoth = pcSevk->ActivePage() != tsSip;
    // The first five places are on for the lines alone, the last three for header and lines. On
    // the list all eight are off.
    Record.SetCustomDS({onLines, onLines, onLines, onLines, onLines, onBoth, onBoth, onBoth});
    if (sender && lines) {
        RefreshLines();
        FocusLater(dbSipNO);
    }
}

// ---- The list

void TShippingForm::SetUpList(TWinControl& filters, TRadioGroup& sorts, const TListSorting& own)
{
    // Only the address is kept, so the radio group has to exist for as long as the form reads the
    // chosen order.
    sortChoice = &sorts;
    ownSorting = own;
    for (const int caption : {500, 1928, 3107})
        sorts.Items.Add(InvoiceText(caption));
    // The first order is set before the click handler is bound, so that setting up the page does
    // not already fetch the rows.
    sorts.ShowItemIndex(0);
    sorts.SetVisible(!cumulative);
    sorts.OnClick = Method(this, &TShippingForm::rgSiralamaClick);
    btnSiralama->SetEnabled(false);
    SiralamaOrder = ReadSiralamaOrder(own);
    btnGetir->SetKorButtonType(kbtnRefresh);
    btnSiralama->SetKorButtonType(kbtnOrder);
    btnHepsi->SetKorButtonType(kbtnSelectAll);
    btnOlustur->SetKorButtonType(kbtnProcess);
    btnYeni->SetKorButtonType(kbtnAddFile);
    pnlTop->SetVisible(!cumulative);
    for (TWinControl* part : std::initializer_list<TWinControl*>{pnlAlt, sgSipDetay, &filters})
        part->SetTabOrder(0);  // from the top down
    SipariKarlanmaDurumu1->Visible = !cumulative && HasScreen(TDocScreen::OrderFulfilment);
    sgSipDetay->SetPopupMenu(SipDurum);
    // Tells the form whenever the marks change, so that what depends on them is shown anew.
    sgSipDetay->MarksChanged = [this] { ShowMarks(); };
}

void TShippingForm::rgSiralamaClick(TComponent*)
{
    // The button that edits the user's own order can be used only while that order is chosen.
    btnSiralama->SetEnabled(ChosenSort() == TOpenOrderSort::Own);
    ListSources();
}

void TShippingForm::btnSiralamaClick(TComponent*)
{
    SiralamaOrder = AskSiralamaOrder(this, ownSorting);
    ListSources();
}

void TShippingForm::btnGetirClick(TComponent*)
{
    ListSources();
    // Only this button tells that nothing was found. A new order or a return to the list calls
    // ListSources directly and stays silent.
    if (sgSipDetay->RowCount() == 0)
        ShowMessageDialog(InvoiceText(texts.noSources), mkNotice);
    else {
        sgSipDetay->FocusRow(0);
        FocusLater(sgSipDetay);
    }
}

// ---- The header

void TShippingForm::ShowHeader()
{
    // Fills the fields from the document and so drops what was typed but not taken, which is how
    // cancel works on the header page.
    const TSevkMas& header = Belge.Ust;
    dbNo->SetText(header.BELGENO);
    dbTar->SetDate(header.TARIH);
    dbKod1->SetText(header.KOD1);
    dbKod2->SetText(header.KOD2);
    for (int note = 1; note <= 10; note++)
        dbAcik[note]->SetText(header.ACIK[note]);
    ShowCaption();
}

bool TShippingForm::TakeHeader()
{
    // The date is checked before anything is written, so a failure leaves the document's header as
    // it was.
    if (!dbTar->Date().isValid()) {
        FocusLater(dbTar);
        return false;
    }
    TSevkMas& header = Belge.Ust;
    header.TARIH = dbTar->Date();
    header.KOD1 = dbKod1->Text().trimmed();
    header.KOD2 = dbKod2->Text().trimmed();
    for (int note = 1; note <= 10; note++)
        header.ACIK[note] = dbAcik[note]->Text().trimmed();
    return true;
}

// A letter, or a blank, brings the next number of its series.
void TShippingForm::dbNoChange(TComponent*)
{
    const QString text = dbNo->Text();
    // Reacts to typing alone: text set by the program while the focus is elsewhere, or longer than
    // one character, is left as it is.
    if (!dbNo->Focused() || Belge.Prm.FATURADA_SERI_VARMI != 'E' || text.size() != 1)
        return;
    if (text == " " || (text[0] >= 'A' && text[0] <= 'Z')) {
        dbNo->SetText(Belge.NextNumber(text[0]));
        dbNo->Select(1, 15);
    }
}

void TShippingForm::dbNoExit(TComponent*)
{
    // Leaving the page or pressing cancel is allowed with any number. Otherwise a number that
    // cannot be opened takes the focus back.
    const bool givesUp = pcSevk->ActivePage() != tsUst || ActiveControl() == btnVazgec;
    if (!givesUp && !OpenTypedNumber())
        dbNo->SetFocus();
}

bool TShippingForm::OpenTypedNumber()
{
    const QString number = PaddedNumber(dbNo->Text());
    if (number.isEmpty())
        return false;
    // The number already open is only shown in its padded form. Opening it again would replace the
    // header in memory and lose what was changed there.
    if (number == Belge.Ust.BELGENO) {
        dbNo->SetText(number);
        return true;
    }
    const TShippingOrder::TOpened opened = Belge.Open(number);
    if (opened == TShippingOrder::TOpened::OfOtherBranch) {
        ShowMessageDialog("Numaranız Başka Bir Şube Tarafından kullanılmıştır!", mkNotice);
        dbNo->Clear();
        return false;
    }
    // Notes of the marked rows go only into a new document; a stored one keeps its own. This comes
    // before ShowHeader so that the fields show them.
    if (opened == TShippingOrder::TOpened::New && building && building->notes)
        Belge.Ust.ACIK = *building->notes;
    ShowHeader();
    return true;
}

// A new header waits for its first line; a stored one is saved here when it was changed.
bool TShippingForm::LeaveHeader()
{
    if (!OpenTypedNumber()) {
        FocusLater(dbNo);
        return false;
    }
    // Kept for two uses: to see whether anything changed, and to put the header back if the change
    // is refused.
    const TSevkMas before = Belge.Ust;
    // Asked without a message, and before TakeHeader replaces the date: a document of a closed day
    // may not be moved to an open one.
    const bool mayChange = CheckDateLockForDate({KorMdlNo, KorPrgNo}, poChange, before.TARIH).allowed;
    bool left = TakeHeader();
    if (left && Belge.Stored() && !(Belge.Ust == before)) {
        if (!mayChange)
            Belge.Ust.TARIH = before.TARIH;  // the user is told of the day that is closed
        // With the old day open this tests the new date. With the old day closed, the old date was
        // just put back, so the refusal names that one. Either way the change is saved only if it
        // passes.
        left = Allowed(poChange);
        if (left)
            Belge.SaveHeader();
    }
    // The document gets its former header back, while the fields keep what the user typed and can
    // be corrected.
    if (!left)
        Belge.Ust = before;
    return left;
}

void TShippingForm::btnIleriClick(TComponent*) { pcSevk->SelectPage(tsKalem); }

void TShippingForm::TellLostNumber()
{
    // Empty in the usual case. Otherwise another document took the number before this one was
    // saved, and the field has to show the new one.
    const QString lost = Belge.TakeLostNumber();
    if (lost.isEmpty())
        return;
    dbNo->SetText(Belge.Ust.BELGENO);
    ShowMessageDialog(Msg(3223, "Number %1 was taken meanwhile").arg(lost, Belge.Ust.BELGENO), mkNotice);
}

// ---- Lines from marked rows

void TShippingForm::BuildLines()
{
    // The marks are taken out first, so that a refusal or a failure below does not build again at
    // the next change of page. The caller must have checked that there are any.
    const TMarked marked = *std::exchange(building, std::nullopt);
    sbMas->SetSimpleText({});
    const QString question =
        Belge.Stored() ? InvoiceText(texts.askAppend) : InvoiceText(texts.askCreate) + ' ' + Msg(2819, "Go on?");
    // The date lock comes before the question, so nobody is asked about something that is not
    // allowed. Declining builds nothing, but the page still changes.
    if (!Allowed(poRecord) || !UserAgrees(question))
        return;
    TRiskListesi risk(marked.customers, Belge.Prm, Belge.Tip);
    // Only a warning: the same risk list goes on to AddLines, and the lines it left out for risk
    // are told afterwards with their amounts.
    if (const QStringList risky = risk.BeyondLimit(); !risky.isEmpty())
        ShowMessageDialog(Msg(3113, "Customers beyond their risk limit:") + '\n' + risky.join('\n') + '\n'
                + Msg(3283, "Lines of a customer beyond"),
            mkNotice);
    try {
        const TAddedLines added = Belge.AddLines(marked.sources, risk, marked.cumulative);
        TellLostNumber();
        TellWhatWasLeftOut(added);
    } catch (const std::runtime_error& failure) {
        Refuse(InvoiceText(texts.buildFailed) + '\n' + failure.what());
    }
}

void TShippingForm::TellWhatWasLeftOut(const TAddedLines& added)
{
    constexpr int kMostShown = 20;
    QStringList told;
    for (const QString& line : added.notOpen)
        told += Msg(32027, "%1 is no longer open").arg(line);
    for (const QString& stock : added.notInStock)
        told += ENotInStock(stock).what();
    for (const auto& [customer, amount] : added.risky)
        told += QString("%1 %2 : %3").arg(Msg(3283, "Lines of a customer beyond"), customer, FormatNDSValue(amount, 2));
    // Keeps the message readable: of 25 texts the first 20 are shown, followed by one that says 5
    // more. The size is still the full one here, as the shortened list is assigned last.
    if (told.size() > kMostShown)
        told = told.first(kMostShown) << Msg(32028, "and %1 more").arg(told.size() - kMostShown);
    if (!told.isEmpty())
        ShowMessageDialog(told.join('\n'), mkNotice);
}

// ---- The whole document

void TShippingForm::btnSevkTumSaklaClick(TComponent*)
{
    // The typed line belongs to the document and is saved first. A document without lines cannot
    // be completed.
    if (!PostTypedLine() || Belge.Lines().empty())
        return;
    // The risk is tested for the customer of the first line, with no further amount added.
    const QString customer = Belge.Lines().front().TESCARI;
    if (TRiskListesi({customer}, Belge.Prm, Belge.Tip).CariRiskAsildi(customer, 0)) {
        ShowMessageDialog("Riskli Cari : " + customer, mkNotice);
        return;
    }
    // The date lock is asked only for the first completion; one that is already completed passes
    // without it.
    if (!MayComplete() || (Belge.Ust.UPDATEKODU != 'E' && !Allowed(poRecord)))
        return;
    Belge.Complete();
    Completed();
    // The text is made before btnYeniBelgeClick clears the document and its number.
    const QString saved = Msg(9871, "Document %1 is saved.").arg(Belge.Ust.BELGENO);
    btnYeniBelgeClick(this);
    pnlTop->AddPanel(TextWidth(saved) + 20).SetText(saved);
}

void TShippingForm::btnYaziciClick(TComponent*)
{
    // What is typed has to be stored before printing, or the paper would lack it.
    if (!PostTypedLine())
        return;
    const TSevkYukYapi key{
        .SevkMi = Belge.Tip == stSevk, .MusteriMi = true, .BelgeNo = Belge.Ust.BELGENO, .CariKodu = {}};
    // A failed print is reported and completes nothing. After a successful one the setting decides
    // whether the document is completed too.
    if (!PrintDispatchLoadingOrder(HataForm, key))
        Refuse(Msg(3211, "The document was not printed."));
    else if (SavesAfterPrint.IsOn())
        btnSevkTumSaklaClick(this);
}

std::optional<TBasimKey> TShippingForm::BasimListesi()
{
    // Uses the number in the field and not the one of the open document. With an empty field there
    // is nothing to print.
    const QString number = dbNo->Text().trimmed();
    if (number.isEmpty())
        return std::nullopt;
    const TSevkYukYapi key{.SevkMi = Belge.Tip == stSevk, .BelgeNo = number};
    return TBasimKey{DesignModuleOf(key), PrintKeyOf(key)};
}

void TShippingForm::DeleteDocument()
{
    if (!Belge.Stored() || !Allowed(poDelete)
        || ShowMessageDialog(Msg(32029, "Delete the document with all its lines?"), mkYesNoLoss) != mrYes)
        return;
    try {
        Belge.Delete();
        // Reached only if the deletion went through; a refusal skips it and the document stays on
        // the screen.
        ShowPages(true);
    } catch (const EQuantityRefused& refusal) {
        Refuse(refusal.what());
    }
}

bool TShippingForm::CloseQuery()
{
    // Only a stored document that was not completed raises questions. Refusing the first keeps the
    // form open. Refusing the second closes it and leaves the document unfinished.
    if (Belge.Stored() && Belge.Ust.UPDATEKODU != 'E') {
        if (ShowMessageDialog(InvoiceText(texts.askLeave), mkYesNoLoss) != mrYes)
            return false;
        try {
            if (ShowMessageDialog(Msg(2823, "Delete the unfinished document?"), mkYesNoLoss) == mrYes)
                Belge.Delete();
        } catch (const EQuantityRefused& refusal) {
            // A refused deletion is reported but does not hold the form: the base still decides
            // about closing.
            Refuse(refusal.what());
        }
    }
    return TFormChild::CloseQuery();
}
