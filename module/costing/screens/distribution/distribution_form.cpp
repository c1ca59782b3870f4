// The voucher: its number and key, reading, saving and cancelling it.
#include "module/costing/screens/distribution/distribution_form.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/number_settings.h"
#include "module/core/sql/literals.h"
#include "module/core/text/text.h"
#include "module/costing/rules/premium/service_costs.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/links/document_screens.h"
#include "module/invoice/document/links/moved_costs.h"
#include "module/invoice/document/numbers/number_series.h"
#include "module/ui/framework/data_module.h"
#include "module/ui/framework/programs.h"
#include "module/ui/links/label_link.h"
#include "platform/base/errors.h"
#include "platform/ui/layout/layout.h"
#include "platform/ui/loss_question.h"

// This object is built at program start, and no function here refers to it. Its pair 1 and 78 is
// the one with which MaliyetDagitimFormAc creates the screen, so the two have to agree.
static const TPrograms distributionPrograms(
    510, {{1, 78, "Islemler_Mi", "miMaliyetDagitim__1__78", 3388, OpenProgram<TfrmMaliyetDagitim>}});

// Numbers are filled with zeros to 15 places, so that the greatest text, which ProposedNumber asks
// for, is also the greatest number.
static constexpr int kNumberWidth = 15, kPaneWidth = 375, kFirstPaneWidth = 322, kNarrowPane = 20;

const TPickerDef TfrmMaliyetDagitim::Vouchers{"HIZMETMALIYETFISMASREHBER",
    {{"FISNO", "#1758"}, {"TARIH", "#503"}, {"DAGITIMKOD", "#3391"}, {"DAGITIMACIKLAMA", "#1119"},
        {"BELGEACIKLAMA", "#3433"}},
    "#3393"};

// Only looks and handlers are set here. Lists, keys and the first empty voucher wait for
// FormCreate.
TfrmMaliyetDagitim::TfrmMaliyetDagitim(TComponent* owner, TOpenMode mode)
    : TFormChild(owner, "frmMaliyetDagitim", {.tag = 3388, .width = 1240, .height = 680, .catalogue = 1}),
      OpenMode(mode)
{
    SetWindowState(wsMaximized);
    DagitimAnahtar->SetStyle(csDropDownList);
    btnFisSil->SetKorButtonType(kbtnDelete);
    btnFisSil->TabStop = false;  // Enter after the number does not lead there
    tbbKaydet->SetKorButtonType(kbtnSaveRap);
    tbbKapat->SetKorButtonType(kbtnClose);
    gbFisNo->SetHeight(68);
    sbUst->SetHeight(262);
    // Both filter panes get the same limits and the same handler, which keeps them equally wide.
    for (TPanel* pane : {sbUstFilter.get(), sbAltFilter.get()}) {
        pane->Rare().Constraints = {.MinWidth = kNarrowPane, .MaxWidth = kPaneWidth};
        pane->SetWidth(kFirstPaneWidth);
        // The handler comes after the width, so this first sizing does not reach FilterResize.
        pane->Rare().OnResize = Method(this, &TfrmMaliyetDagitim::FilterResize);
    }
    pnlActiveMasrafBilgi->SetHeight(24);
    lblActiveMasrafBilgi->SetLayout(tlCenter);
    cbAltFilterPrimeEsasHareketler->SetChecked(true);
    // The button is reached by its name, here and in FormCreate, so both places depend on a
    // component called FisNo_R.
    static_cast<TRehberBtn*>(FindComponent("FisNo_R"))->OnClick = Method(this, &TfrmMaliyetDagitim::FisNo_RClick);
    DagitimAnahtar->OnDropDown = Method(this, &TfrmMaliyetDagitim::DagitimAnahtarDropDown);
    DagitimAnahtar->Rare().OnMouseEnter = Method(this, &TfrmMaliyetDagitim::DagitimAnahtarMouseEnter);
    FrmMaliyetFilterMasraf->tbbUstFilterCalistir->OnClick = Method(this, &TfrmMaliyetDagitim::ExpensesRunClick);
    FrmMaliyetFilterHareket->tbbUstFilterCalistir->OnClick = Method(this, &TfrmMaliyetDagitim::MovementsRunClick);
    FrmMaliyetFilterHareket->OfGoods = true;
    // The frame asks at the time of need, so it follows the key chosen then and not the one at
    // creation.
    FrmMaliyetFilterMasraf->OnGetMaliyetStharViewType = [this] { return IsPremium() ? mdatHizmetPrim : mdatOther; };
}

// The order matters: the keys have to be filled before SetActiveMode, whose new voucher selects
// the first of them and reads its value.
void TfrmMaliyetDagitim::FormCreate(TComponent* sender)
{
    TFormChild::FormCreate(sender);
    fNDS = GetNDSVal();
    fEslestirmeYapi.TutarOndalik = fNDS[ndstTutar];
    FrmMaliyetFilterMasraf->LoadComponentValues();
    FrmMaliyetFilterHareket->LoadComponentValues();
    SetUpExpenseList();
    SetUpFreeList();
    SetUpMovementList();
    // The link's value is empty at first; DagitimAnahtar_LKorlinkExecute fills in the code when
    // the label is used.
    LinkLabelOf(*DagitimAnahtar, {1, 79}, "Code");
    LabelOf(*DagitimAnahtar)->OnKorlinkExecute = Method(this, &TfrmMaliyetDagitim::DagitimAnahtar_LKorlinkExecute);
    ArrangeTable(*gbFisNo,
        {{LabelOf(*FisNo), FisNo, static_cast<TControl*>(FindComponent("FisNo_R")), LabelOf(*DagitimAnahtar),
            DagitimAnahtar, LabelOf(*Tarih), Tarih, btnFisSil}});
    FillKeys();
    ShowFreeList(false);
    SetActiveMode(amInsert);
}

// When the screen is opened from an invoice, InitializeWithMasrafInfo decides where the focus
// goes, so it is left alone here.
void TfrmMaliyetDagitim::DoShow()
{
    TFormChild::DoShow();
    if (OpenMode == omNormal)
        FocusLater(FisNo);
}

void TfrmMaliyetDagitim::FilterResize(TComponent* pane)
{
    TPanel* other = pane == sbUstFilter ? sbAltFilter : sbUstFilter;
    // The comparison ends the echo: setting the other pane to 300 calls this handler again for
    // that pane, which then finds both at 300 and stops.
    if (const int width = static_cast<TPanel*>(pane)->Width(); other->Width() != width)
        other->SetWidth(width);
}

// ---- Modes

void TfrmMaliyetDagitim::SetActiveMode(TActiveMode mode)
{
    // The mode is stored first because ShowFreeList, reached through PrepareNewVoucher and
    // ChooseKey, reads it.
    fActiveMode = mode;
    const bool entry = mode == amInsert;
    // The number box is not among these: it stays open while a saved voucher is shown, so that
    // another number can be typed.
    for (TControl* part :
        std::initializer_list<TControl*>{LabelOf(*DagitimAnahtar), DagitimAnahtar, LabelOf(*Tarih), Tarih, tbbKaydet})
        part->SetEnabled(entry);
    if (entry)
        PrepareNewVoucher();
    for (TControl* part : std::initializer_list<TControl*>{sbUstFilter, spUstFilter, sbAltFilter, spAltFilter})
        part->SetVisible(entry);
    btnFisSil->SetVisible(!entry);
    for (TMaliyetGridFrame* list : std::initializer_list<TMaliyetGridFrame*>{
             FrmMaliyetGridMasraf, FrmMaliyetSerbestGridMasraf, FrmMaliyetGridHareket}) {
        list->ReadOnly = !entry;
        for (TMenuItem* item : list->pmActions->Items())
            item->Visible = entry;
    }
    FrmMaliyetGridMasraf->grid->SetHint(
        entry ? Msg(3474, "Enter opens amount and way") : Msg(3431, "A saved voucher is only shown"));
    FrmMaliyetGridHareket->grid->SetHint(
        entry ? Msg(3475, "A double click on the tick") : Msg(3431, "A saved voucher is only shown"));
    // A width of -1 hides the run and tick columns of a saved voucher; FitWidth brings them back
    // for entry.
    const auto show = [entry](TMaliyetGridFrame& list, int column, int width) {
        entry ? list.grid->FitWidth(column, width) : list.grid->SetColWidths(column, -1);
    };
    show(*FrmMaliyetGridMasraf, cost_columns::ecRun, 50);
    show(*FrmMaliyetSerbestGridMasraf, cost_columns::fcRun, 50);
    show(*FrmMaliyetGridHareket, cost_columns::mcTakesPart, 62);
    SetIntegrationChangeState(this);
}

// The number is only a proposal and nothing reserves it. Another user may save it first, which is
// why tbbKaydetClick compares the numbers after Save.
static QString ProposedNumber()
{
    TXQuery last;
    last.RecSQL("Select Max(FISNO) MAXNO From HIZMETMALIYETFISMAS");
    const QString number = last.FieldByName("MAXNO").AsString();
    // Max over an empty table still gives one row, with a null that reads as empty text. The first
    // voucher then gets fourteen zeros and a 1.
    return number.isEmpty() ? PadLeftChar("1", kNumberWidth, '0') : QString(IncBelgeNo15(number));
}

void TfrmMaliyetDagitim::PrepareNewVoucher()
{
    // Box and field get the same text, so leaving the box untouched makes FisNoExit do nothing.
    fFisNo = ProposedNumber();
    FisNo->SetText(fFisNo);
    Tarih->SetDateTime(NeededSession().WorkDate());
    DagitimAnahtar->SetItemIndex(0);
    ChooseKey();
    // Under the first item ChooseKey loads no stored restrictions, so those of the last voucher
    // have to be cleared here.
    FrmMaliyetFilterMasraf->Clear();
    FrmMaliyetFilterHareket->Clear();
    // The costs live in the voucher as well as in the grids. Without this, those of the last
    // voucher would still be there at the next Save.
    fEslestirmeYapi.Masraflar.clear();
    for (TMaliyetGridFrame* list : std::initializer_list<TMaliyetGridFrame*>{
             FrmMaliyetGridMasraf, FrmMaliyetSerbestGridMasraf, FrmMaliyetGridHareket})
        list->ClearGrid();
    ShowCostInfo(nullptr);
}

// ---- The key

void TfrmMaliyetDagitim::FillKeys()
{
    // The choice is remembered by value, not by position, since a key added or removed meanwhile
    // shifts the positions.
    const QString chosen = DagitimAnahtar->ItemIndex() < 0 ? "X" : DagitimAnahtar->Value();
    // These two come first without a record of their own, so stored keys begin at position 2. The
    // tests for an index above 1 rely on that.
    QStringList items{Msg(3413, "Not chosen"), Msg(3392, "Premium")}, values{"X", "Y"};
    // The codes run parallel to the items. The two captions only fill the first places, so that
    // one index serves both lists.
    DagitimKod = items;
    TXQuery keys;
    keys.RecSQL("Select KOD, ACIKLAMA, INCKEYNO From HIZMETMALIYETDAGITIMANAHTAR Order By KOD");
    for (; !keys.Eof(); keys.Next()) {
        const QString code = keys.FieldByName("KOD").AsString(), text = keys.FieldByName("ACIKLAMA").AsString();
        items += text.isEmpty() ? code : code + " ( " + text + " ) ";
        values += keys.FieldByName("INCKEYNO").AsString();
        DagitimKod += code;
    }
    DagitimAnahtar->Items.Clear();
    DagitimAnahtar->Values.Clear();
    DagitimAnahtar->Items.AddStrings(items);
    DagitimAnahtar->Values.AddStrings(values);
    // A key that was deleted meanwhile gives -1, which becomes 0, "Not chosen".
    DagitimAnahtar->SetItemIndex(std::max(0, int(values.indexOf(chosen))));
}

void TfrmMaliyetDagitim::DagitimAnahtar_LKorlinkExecute(TComponent*)
{
    const int chosen = DagitimAnahtar->ItemIndex();
    // The first two items have no code to open, so the link gets an empty text for them.
    LabelOf(*DagitimAnahtar)->KorFormLink().Controls[0].CtrlValue = chosen > 1 ? DagitimKod[chosen] : QString();
}

void TfrmMaliyetDagitim::ShowFreeList(bool on)
{
    FrmMaliyetSerbestGridMasraf->SetVisible(on);
    FrmMaliyetGridMasraf->SetVisible(!on);
    // Typed expenses are not searched for, so their list has no filter pane, and a saved voucher
    // has none either.
    sbUstFilter->SetVisible(!on && fActiveMode == amInsert);
    spUstFilter->SetVisible(sbUstFilter->Visible());
    gbDagitilacakMasraflar->SetCaption(on ? Msg(3574, "Typed expenses") : Msg(3394, "Expenses"));
}

// The restrictions are locked in one case only: a premium with the tick set.
void TfrmMaliyetDagitim::EnableMovementFilter()
{
    FrmMaliyetFilterHareket->SetControlsEnabled(!IsPremium() || !cbAltFilterPrimeEsasHareketler->Checked());
}

// Leaving the box with the key that it had changes nothing: restrictions that were typed since stay.
void TfrmMaliyetDagitim::ChooseKey()
{
    const QString key = DagitimAnahtar->Value();
    if (key == fAnahtar)
        return;
    fAnahtar = key;
    bool free = false;
    TXQuery stored;
    // The index is tested first, so "X" and "Y" never reach the query as numbers. If no record is
    // read, the premium branch is still tried.
    if (DagitimAnahtar->ItemIndex() > 1
        && stored.RecSQL(Sql("Select KAYNAKKISIT, HEDEFKISIT, C_YEDEK1 From HIZMETMALIYETDAGITIMANAHTAR"
                             " Where INCKEYNO = %1",
            key.toInt()))) {
        free = stored.FieldByName("C_YEDEK1").AsString() == "S";
        // A screen opened from an invoice already has its expense filter set to that invoice, and
        // the key must not replace it. The movement filter below is loaded in both cases.
        if (!free && OpenMode == omNormal)
            FrmMaliyetFilterMasraf->LoadConfiguration(stored.FieldByName("KAYNAKKISIT").AsString());
        FrmMaliyetFilterHareket->LoadConfiguration(stored.FieldByName("HEDEFKISIT").AsString());
    } else if (IsPremium()) {
        if (OpenMode == omNormal)
            FrmMaliyetFilterMasraf->Clear();
        FrmMaliyetFilterHareket->Clear();
    }
    if (free != IsFree()) {  // a voucher has costs of one kind
        // The rows go while the old list is still the one on show; ShowFreeList changes the lists
        // only afterwards.
        ActiveList().DeleteAllRows();
        ShowFreeList(free);
    }
    fEslestirmeYapi.SerbestDagitim = free;
    pnlAltFilterPrimEsasHareketler->SetVisible(IsPremium());
    // The tick is set before EnableMovementFilter reads it, so a newly chosen premium starts with
    // its movement filter locked.
    cbAltFilterPrimeEsasHareketler->SetChecked(IsPremium());
    EnableMovementFilter();
    ShowReturnLink(CurrentCost());
}

// ---- A saved voucher

void TfrmMaliyetDagitim::FisNo_RClick(TComponent*) { FisNo->SetFocus(); }

// An unchanged number does nothing and a stored one is loaded. An unknown one starts a new voucher
// if a saved one was on show; during entry it only renames the present voucher and keeps its
// costs.
void TfrmMaliyetDagitim::FisNoExit(TComponent*)
{
    const QString number = PadLeftChar(FisNo->Text().trimmed(), kNumberWidth, '0');
    FisNo->SetText(number);
    if (number == fFisNo)
        return;
    if (TMaliyetFisMas::FisNoExists(number))
        ShowVoucher(number);
    else if (fActiveMode == amReadOnly)
        SetActiveMode(amInsert);
    // SetActiveMode may just have put its proposed number into the box and the field, so the typed
    // one is written back to both.
    FisNo->SetText(number);
    fFisNo = number;
}

// The saved costs are read first, and the key is selected without ChooseKey, which could load
// restrictions and delete rows.
void TfrmMaliyetDagitim::ShowVoucher(const QString& number)
{
    TMaliyetFisMas& voucher = fEslestirmeYapi;
    voucher.ReadByFisNo(number);
    Tarih->SetDateTime(voucher.Tarih);
    FillKeys();
    // A premium is stored as 0 and stands at position 1; other keys are found by their record
    // number among the values.
    DagitimAnahtar->SetItemIndex(
        voucher.DagitimId ? int(DagitimAnahtar->Values.Lines().indexOf(QString::number(voucher.DagitimId))) : 1);
    fAnahtar = DagitimAnahtar->Value();
    SetActiveMode(amReadOnly);
    // This has to follow SetActiveMode, as it reads the mode to keep the filter pane hidden.
    ShowFreeList(voucher.SerbestDagitim);
    ShowCosts();
}

// A voucher in entry has no key yet. For a saved one it is built from the stored values, not from
// what the boxes show.
QString TfrmMaliyetDagitim::IntegrationKey() const
{
    if (fActiveMode == amInsert)
        return {};
    const TMaliyetFisMas& voucher = fEslestirmeYapi;
    return TMaliyetFisMas::GetEntegRefKey(voucher.FisNo, voucher.DagitimId, voucher.KayitTarihi, voucher.Tarih);
}

// Nothing is returned, so callers rely on the warning to stop them. The call therefore stands
// before Save and before DeleteByFisNo.
void TfrmMaliyetDagitim::Demand(TProgramOperation operation) const
{
    if (const Verdict right = CheckDateLockForDate({KorMdlNo, KorPrgNo}, operation, Tarih->DateTime()); !right)
        RaiseWarning(right.reason);
}

// What slips and transfers have moved of these goods since.
static void LetGoodsFollow(const TMaliyetFisMas& voucher)
{
    QList<int> movements;
    for (const TMaliyetFisTra& cost : voucher.Masraflar)
        for (const TMaliyetFisSthar& movement : cost.Hareketler)
            movements += movement.StharIncKeyNo;
    // The keys of all costs are handed over in one call, so the user gets one message at most, and
    // none if both lists of texts are empty.
    const TFollowedCosts told = FollowCostsOf(movements);
    if (const QStringList texts = told.kept + told.posted; !texts.isEmpty())
        ShowMessageDialog(texts.join('\n'), mkNotice);
}

// The checks that need no answer come first, then the question, then the date lock, and only then
// is the voucher filled and saved.
void TfrmMaliyetDagitim::tbbKaydetClick(TComponent*)
{
    const auto refuse = [this](const QString& reason, TWinControl* field) {
        ShowMessageDialog(reason, mkNotice);
        FocusLater(field);
    };
    const QString number = FisNo->Text().trimmed();
    if (number.isEmpty())
        return refuse(Msg(3403, "The voucher needs a number."), FisNo);
    // 0 is "Not chosen" and -1 no item at all; a premium, at 1, may be saved.
    if (DagitimAnahtar->ItemIndex() <= 0)
        return refuse(Msg(3404, "Choose a distribution key."), DagitimAnahtar);
    if (ShowMessageDialog(Msg(3405, "Save the distribution?"), mkYesNo) != mrYes)
        return;
    Demand(poRecord);
    TMaliyetFisMas& voucher = fEslestirmeYapi;
    voucher.FisNo = number;
    voucher.Tarih = Tarih->Date().startOfDay();
    // A premium has no key record and is stored as 0, which ShowVoucher turns back into position
    // 1.
    voucher.DagitimId = IsPremium() ? 0 : DagitimAnahtar->Value().toInt();
    voucher.AccountIntegration = true;
    voucher.ModulChoice = Caption();
    voucher.Save();
    // Save may have chosen another number, so the voucher's own is compared with the one asked
    // for.
    if (voucher.FisNo != number)
        ShowMessageDialog(Msg(3401, "The number was taken. Saved as") + ' ' + voucher.FisNo, mkNotice);
    ShowMessageDialog(Msg(3406, "The distribution was saved."), mkNotice);
    LetGoodsFollow(voucher);
    if (OpenMode == omWithHeaderInfo) {
        // Only the field is changed, as the screen closes at once. CloseQuery then already finds
        // the voucher read-only.
        fActiveMode = amReadOnly;
        return Close();
    }
    SetActiveMode(amInsert);
    FocusLater(FisNo);
}

void TfrmMaliyetDagitim::btnFisSilClick(TComponent*)
{
    // The second check runs only after a yes, because || stops at the first true side.
    if (ShowMessageDialog(Msg(3400, "Cancel this voucher?"), mkYesNoLoss) != mrYes
        || !CheckIntegratedChange(this, true, true, nullptr))
        return;
    Demand(poDelete);
    fEslestirmeYapi.AccountIntegration = true;
    fEslestirmeYapi.ModulChoice = Caption();
    // The number is the one last loaded, not the text that stands in the box.
    fEslestirmeYapi.DeleteByFisNo(fFisNo);
    // This needs the voucher's costs, which SetActiveMode empties, so it has to come before.
    LetGoodsFollow(fEslestirmeYapi);
    SetActiveMode(amInsert);
    FocusLater(FisNo);
}

bool TfrmMaliyetDagitim::MayClose() const
{
    return ShowMessageDialog(Msg(40311, "Close this screen?"), mkYesNoLoss) == mrYes;
}

bool TfrmMaliyetDagitim::CloseQuery() { return TFormChild::CloseQuery() && (!HasUnsavedCosts() || MayClose()); }

// The question comes once either way: with unsaved costs Close leads to CloseQuery, which asks,
// and without them it is asked here.
void TfrmMaliyetDagitim::tbbKapatClick(TComponent*)
{
    if (HasUnsavedCosts() || MayClose())
        Close();
}

// ---- From an invoice

void TfrmMaliyetDagitim::InitializeWithMasrafInfo(
    const QString& invoice, const QString& customer, TAltFat kind, const QDateTime& date)
{
    const bool premium = IsInvoiceTypeReturn(invoice, customer, kind);
    if (premium) {
        DagitimAnahtar->SetItemIndex(1);
        ChooseKey();
    }
    // For a return the key is already chosen, so the user goes on to the date; otherwise the key
    // is still to be chosen.
    FocusLater(premium ? static_cast<TWinControl*>(Tarih) : DagitimAnahtar);
    Tarih->SetDateTime(date.date().startOfDay());
    // ChooseKey has run by now, and clearing gives a filter without old restrictions, to which
    // only the invoice's own are added.
    FrmMaliyetFilterMasraf->Clear();
    TXMLFilterType filter = FrmMaliyetFilterMasraf->Filter();
    // The filter counts document kinds from one, the enumeration value is one lower: 0 becomes 1.
    filter.FatuIrs.BelgeTipi = kind + 1;
    // First and last are the same, so the range holds this one invoice; customer and date are
    // narrowed in the same way.
    filter.FatuIrs.BelgeNo = {invoice, invoice};
    filter.FatuIrs.CariKod = {customer, customer};
    filter.FatuIrs.Tarih = {Tarih->DateTime(), Tarih->DateTime()};
    FrmMaliyetFilterMasraf->SetFilter(filter);
    FrmMaliyetFilterHareket->Clear();
    // The search runs as if the user had clicked, so the filter has to be complete before this.
    ExpensesRunClick(this);
    CallLater(Method(this, &TfrmMaliyetDagitim::ComeForward));
}

// The screen stays open beside the invoice, which hears nothing of it.
static bool MaliyetDagitimFormAc(const TScreenCall& call)
{
    // The owner is the data module and not the invoice, so closing the invoice does not take this
    // screen with it.
    TComponent* owner = TBasGFrmDM::OfThread();
    auto* form = TBasisKorForm::DilCreate<TfrmMaliyetDagitim>({.module = 1, .program = 78}, owner, omWithHeaderInfo);
    form->Show();
    const TGnlFat& invoice = call.document;
    form->InitializeWithMasrafInfo(invoice.Ust.FatIrs_No, invoice.Ust.Cari.Kod, invoice.FAltFat, invoice.Ust.Tarih);
    return true;
}
// Like the program entry at the top, this object is built at program start and makes the function
// known for its kind of screen.
static const TScreenEntry costDistribution{TDocScreen::CostDistribution, MaliyetDagitimFormAc};
