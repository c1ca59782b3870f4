// The first page: which waybills, and what becomes of them.
#include "module/bulk/screens/invoicing/invoicing_dialogs.h"
#include "module/bulk/screens/invoicing/invoicing_form.h"
#include "module/core/settings/shared_params.h"
#include "module/core/sql/approved.h"
#include "module/invoice/document/customer_reads.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/document/numbers/edocument_numbers.h"
#include "module/invoice/document/numbers/number_series.h"
#include "module/invoice/document/numbers/own_series.h"
#include "module/invoice/params/params.h"
#include "module/invoice/posting/ledger/accounts.h"
#include "module/orders/screens/conversion/run_fields.h"
#include "module/ui/controls/posting_day.h"
#include "module/ui/pickers/column_values.h"
#include "module/ui/reports/prequery/invoice_prequery_form.h"
#include "module/invoice/document/totals/withheld_amount.h"

namespace bulk_invoicing {
using namespace run_fields;

// Prepares the page of options, keeps its fields in step with each other and reads them out for
// the engine. FormCreate() sets up the filter, the invoice fields and the list, in that order, and
// then calls OptionClick(), which settles the dependent fields and proposes the first number.
// Later the handlers tell a user's change from the form's own by comparing with proposedNumber,
// invoiceDay and lastWaybillDay. Saved options pass through the same controls, so loading them
// ends in OptionClick() as well. Filter() and Options() read the controls afresh at each call and
// store nothing.
const TPickerDef TTopFatFrm::Waybills{
    "FATUIRS", {{"FATIRS_NO", "#1114"}, {"CARI_KODU", "#943"}, {"TARIH", "#503"}, {"ACIKLAMA", "#509"}}, "#2312"};
const TPickerDef TTopFatFrm::ExemptionCodes{"EFATOZELKODEKR",
    {{"KOD", "Kod"}, {"ACIKLAMA", "Açıklama"}, {"TIPACK", "Tip"}}, "E-Fatura Özel/İstisna Tip Rehberi", "TIP<>4"};
// Offers only vehicles that already occur in DAGDISPATCH, the table in which KnownCodeExit() looks
// up a typed plate.
const TPickerDef TTopFatFrm::Plates{"DAGVASITABILGI", {{"PLAKANO", "#2145"}, {"ISIM1", "#1604"}}, "#2146",
    "PLAKANO In (Select VASITAKOD From DAGDISPATCH)"};

// Decides both whether Kirilim has an entry for projects and whether ProjeKodBirlestir is shown,
// so the two always agree.
static bool UsesProjects() { return NeededSession().State().ProjeUygulamasiVar == 'E'; }
// A box that is hidden or disabled counts as not ticked, even if it still carries a tick, for
// example from saved options.
static bool Ticked(const TCheckBox* box) { return box->Visible() && box->Enabled() && box->Checked(); }

TTopFatFrm::TTopFatFrm(TComponent* owner, TAltFat waybills, const QString& formId)
    : TFormChild(owner, "TopFatFrm", {.tag = waybills == afSIrs ? 3581 : 3580, .width = 1180, .height = 620}),
      IrsTip(waybills), FatTip(waybills == afSIrs ? afSFat : afAFat), FFormId(formId), Prm(GetFatParam(FatTip))
{
    for (int i = 1; i <= 8; i++) {
        // The first four fields take 10 characters, the fifth to the eighth 45.
        const short length = i <= 4 ? 10 : 45;
        aciklama[i] = new TKorEdit(this, qPrintable("aciklama" + QString::number(i)));
        SetupControl(aciklama[i], EkAciklamalar, {.label = 1119, .chars = length, .max = length}, nullptr);
    }
}

void TTopFatFrm::FormCreate(TComponent* sender)
{
    TFormChild::FormCreate(sender);
    // Starts with the type of an open invoice. ShowProgress() sets it again from the type of each
    // invoice in the run.
    OrtakIslemTipi = BelgeIslemTipi(FatTip, ftAcik);
    SetUpFilter();
    SetUpInvoice();
    SetUpList();
    // Must come after the three set-ups, because it reads the visibility and the ticks they leave
    // behind. The sender is not used, so null will do.
    OptionClick(nullptr);
    IrsOnayTS->SetTabVisible(false);
    SayfaKontrol->SetActivePage(IrsKisitTS);
    SayfaKontrolKisit->SetActivePage(IrsTanimTS);
    // Attached after the first page has been made active, so that opening the form neither checks
    // the options nor lists waybills.
    SayfaKontrol->OnChanging = Method(this, &TTopFatFrm::SayfaKontrolChanging);
    SayfaKontrol->OnChange = Method(this, &TTopFatFrm::SayfaKontrolChange);
    OnCloseQuery = Method(this, &TTopFatFrm::FormCloseQuery);
}

// ---- Set-up

void TTopFatFrm::SetUpFilter()
{
    const TG_VClass& company = NeededSession().Company();
    const bool sales = IrsTip == afSIrs;
    IrsTar.SetYearOf(GetWorkDate());
    // Remembered from the start, so that merely passing through the field does not touch the dates
    // of the invoice.
    lastWaybillDay = IrsTar.To->Date();
    IrsTar.To->OnExit = Method(this, &TTopFatFrm::IrsTar__2Exit);
    // Digits sort before letters, so the untouched range takes in plain numbers as well as those
    // that begin with a series.
    IrsNo.From->SetText("000000000000001");
    IrsNo.To->SetText("ZZZZZZZZZZZZZZZ");
    // The lookup shows approved waybills of this kind that are not excluded from invoicing.
    // Coalesce matters twice: an empty FATURALASMAYACAK counts as 'H', and an empty UPDATE_KODU
    // still passes the test against 'Y', which a null would fail.
    IrsNo.Restrict({"FTIRSIP = $1 And Coalesce(FATURALASMAYACAK,'H') = 'H' And " + Approved().text
            + (OnlyFinishedWaybills.IsOn() ? " And Coalesce(UPDATE_KODU,' ') <> 'Y'" : ""),
        {QChar(AltFatKod[IrsTip])}});
    IrsNo.LinkLabel(1, KindProgram(IrsTip).program, "NUMARA");
    for (TComboBox* types : {TipAra__1.get(), TipAra__2.get()}) {
        // The comparison serves as the index to select: 0 for the first box and 1 for the second.
        // Filter() adds 1, so the range opens as types 1 to 2. The export entry, if added, has
        // index 5 and so becomes type 6.
        FillChoices(*types, {538, 539, 540, 541, 542}, types == TipAra__2);
        if (BulkInvoicesExports.IsOn())
            types->Items.Add("İhracat");
    }
    kosulkodu.SetEnabled(Prm.Kosul_Uygula == 'E');
    Enable(*PlaKod, company.PlasiyerVar == 'E');
    Enable(*Kod1, Prm.OZEL_KOD1 == 'E');
    Enable(*Kod2, Prm.OZEL_KOD2 == 'E');
    Enable(*Aciklama, Prm.ACIKLAMA == 'E');
    EFatCariGetir->SetVisible(Prm.EFATUYGULANSIN == 'E' && !IsNumaraKontrolYapma());
    chkParcali->SetVisible(sales && Prm.EIRSALIYE && Prm.IRSKABUL);
    // Only the head office of a business with more than one branch may invoice for branches. Where
    // the box is hidden, Ticked() is false and Options() passes an empty list.
    subeliFat->SetVisible(company.MerkezMi && BranchesOfBusiness().size() > 1);
    BtnScript->SetVisible(subeliFat->Visible());

    EkAciklamalar->SetEnabled((sales ? Prm.SATISTAEK : Prm.ALISTAEK) == 'E');
    for (int i = 1; i <= 8; i++) {
        // A caption from the settings wins. Without one, the third field is called "Description 3"
        // in the user's language.
        const QString& own = Prm.Ek_Aciklamalar[i];
        LabelOf(*aciklama[i])->SetCaption(own.isEmpty() ? Msg(1119, "Description") + ' ' + QString::number(i) : own);
        Enable(*aciklama[i], EkAciklamalar->Enabled());
    }
    const bool trips = HasVehicleTrips();
    Enable(*PlakaNo, trips);
    // The button has no member of its own, so it is found by its name. The name must match the one
    // given to PlakaNo, since the result is used without a test for null.
    static_cast<TControl*>(FindComponent("PlakaNoRehbtn"))->SetEnabled(trips);

    KisitMemo->SetVisible(false);
    vKisit->SetShowOrderTab(false);
    // The condition is never true: the query brings the columns of FATANA but no row, and the
    // columns are what vKisit needs.
    xqKisit->RecSQL("Select * From FATANA Where 1 = 2");
    vKisit->Activate(xqKisit, FillInvoiceFieldCaptions(), "FATANA");
    vKisit->OnNeedGuide = Method(this, &TTopFatFrm::vKisitNeedGuide);
}

void TTopFatFrm::SetUpInvoice()
{
    const TG_VClass& company = NeededSession().Company();
    const bool sales = FatTip == afSFat;
    TXQuery q;
    FatTar->SetDate(GetWorkDate());
    EntTar->SetDate(invoiceDay = GetWorkDate());
    // The day of posting can be edited only for a kind of invoice that reaches the ledger.
    Enable(*EntTar, GoesToLedger(FatTip));
    for (TKorEdit* number : {FatNo.get(), ResmiBelgeNumarasi.get()})
        number->SetCharCase(ecUpperCase);
    // The name is more than a label: SeriesClick() reads from it which of the two series was asked
    // for.
    const auto offer = [&](const char* name, const QString& caption) {
        auto* item = new TMenuItem(this, name);
        item->Caption = caption;
        item->OnClick = Method(this, &TTopFatFrm::SeriesClick);
        ppEFatNo->Add(item);
    };
    // Purchases get neither entry, so their menu stays empty. SeriesClick() relies on this and
    // asks for sales numbers without looking at FatTip.
    if (sales)
        offer("EFaturaBirimKodlar1", Msg(36023, "Series of e-invoices"));
    if (sales && Prm.EARSIVUYGULANSIN == 'E')
        offer("EArsivBirimKodlar1", Msg(36024, "Series of e-archive invoices"));
    FatNo->SetPopupMenu(ppEFatNo);
    ShowField(*edtOzelKod, sales && (Prm.EARSIVUYGULANSIN == 'E' || Prm.EFATUYGULANSIN == 'E'), "rhbrEfatKod");
    QStringList registers;
    FillKasaList(q, registers, nullptr);
    // With no cash register on file "00" is offered, so that there is an entry for index 0.
    KasKod->Items.AddStrings(registers.isEmpty() ? QStringList{"00"} : registers);
    KasKod->SetItemIndex(0);
    const bool byLine = IsSatirBaziTevkifat(IrsTip);
    // The index must fit kWithholding in Options(). Withholding by line starts with the first
    // entry, tctCalcAll, and the field is then locked; otherwise it starts with tctDontCalc.
    FillChoices(*cmbTevkifat, {5061, 5062, 5063}, byLine ? 0 : 1);
    Enable(*cmbTevkifat, NamesWithholding(Prm) && !byLine);
    FillChoices(*Kirilim, {1966, 943, 1967, 1907, 731});
    // Added last, so that the places of the other entries are the same with and without projects.
    if (UsesProjects())
        Kirilim->Items.Add(Msg(4495, "Project code"));
    // The setting counts from 1 and the list from 0: a 3 selects index 2. Values outside 1 to 4
    // are drawn to the nearest end, so 0 selects index 0 and 9 selects index 3.
    FillChoices(*grpkurtip, {3006, 3007, 3008, 3009}, std::clamp(int(Prm.DOVIZ_TAKIP_HANGISI), 1, 4) - 1);
    Dov_Update->SetEnabled(Prm.DOVIZ_TAKIP == 'E');
    chkEHODBS->SetVisible(sales);
    chkYatirimTesvik->SetVisible(sales);
    Enable(*edtAcik, Prm.ACIKLAMA == 'E');

    // Notes and the cells of a warehouse belong to one line each. By the setting the other lines merge all the same.
    MallarBir->SetEnabled(MergesNotedLines.IsOn() || (!Prm.LinesHaveNotes() && DepotsWithCells().isEmpty()));
    KosulkoduBirlestir->SetEnabled(Prm.Kosul_Uygula == 'E');
    KosulkoduBirlestir->SetChecked(Prm.Kosul_Uygula == 'E');
    ProjeKodBirlestir->SetVisible(UsesProjects());
    PlasiyerkodBirlestir->SetVisible(company.PlasiyerVar == 'E');
    // ProjeKodBirlestir is ticked even where it is hidden. Options() asks only whether it is
    // enabled and checked, so without projects the merging stays on.
    for (TCheckBox* box : {IrsBir.get(), TopOnay.get(), ProjeKodBirlestir.get()})
        box->SetChecked(true);
}

// Of the series that the chosen customers need, until another number is typed.
void TTopFatFrm::ProposeNumber()
{
    // Both texts are empty at first, so the first call goes through. Run() also writes to FatNo; a
    // number it leaves there that differs from the proposal is kept as if it had been typed.
    if (FatNo->Text() != proposedNumber)
        return;
    QString next;
    // With series in use GetDefaultSeri() fills in the start of the proposal; otherwise the next
    // number is taken.
    if (Prm.FATURADA_SERI_VARMI == 'E')
        GetDefaultSeri(FatTip, next);
    else
        next = NextFaturaNo(FatTip);
    FatNo->SetText(proposedNumber = InOwnSeries(Prm, FatTip, FatTip == afSFat && Ticked(EFatCariGetir), next));
}

// ---- What follows the user's choices

void TTopFatFrm::OptionClick(TComponent*)
{
    Enable(*grpkurtip, Ticked(Dov_Update));
    BtnScript->SetEnabled(subeliFat->Checked());
    // Unticking the box forgets the chosen branches, so ticking it again starts from an empty
    // list.
    if (!subeliFat->Checked())
        FSubeliste.clear();
    ShowField(*ResmiBelgeNumarasi, FatTip == afAFat && Ticked(EFatCariGetir));
    ProposeNumber();
}

void TTopFatFrm::KirilimClick(TComponent*)
{
    // Grouping by project already keeps projects apart, so merging across them is unticked and
    // locked. Choosing another grouping ticks the box again, even if the user had cleared it
    // before.
    ProjeKodBirlestir->SetEnabled(Kirilim->ItemIndex() != byProject);
    ProjeKodBirlestir->SetChecked(ProjeKodBirlestir->Enabled());
}

void TTopFatFrm::FatNoChange(TComponent*)
{
    TXQuery q;
    GetNextFaturaNo(*FatNo, Prm.FATURADA_SERI_VARMI, q, FatTip);
}

void TTopFatFrm::FatNoExit(TComponent* field)
{
    auto& number = *static_cast<TKorEdit*>(field);
    const QString typed = number.Text().trimmed();
    if (typed.isEmpty())
        return;
    // On a purchase a FatNo of 16 characters is copied to ResmiBelgeNumarasi as typed. This must
    // happen before the next step, which overwrites the field with our own number.
    if (&number == FatNo && typed.size() > 15 && FatTip == afAFat)  // the supplier's; ours follows from the number
        ResmiBelgeNumarasi->SetText(typed);
    // An official number is filled with zeros on the left to 16 places: "123" becomes
    // "0000000000000123".
    number.SetText(&number == FatNo ? NumberOfNew(typed, FatTip) : typed.rightJustified(16, '0'));
}

void TTopFatFrm::FatTarExit(TComponent*) { PostOnDay(*FatTar, *EntTar, invoiceDay); }

static const TSpecialParam invoiceOnLastDay{
    "FATURA", "IRSBITTARFATTAR", 43510, "The date of bulk invoices follows the last day of waybills"};

void TTopFatFrm::IrsTar__2Exit(TComponent*)
{
    const QDateTime last = IrsTar.To->Date();
    // Stores the new day and compares it with the old in one step. If the day is the same, dates
    // the user has set since are left alone.
    if (std::exchange(lastWaybillDay, last) == last)
        return;
    const bool follows = invoiceOnLastDay.IsOn();
    if (follows)
        FatTar->SetDate(last);
    // With the setting on and 31 March as the last day, the invoice and the posting both move to
    // 31 March. With it off the date of the invoice stays, and a last day beyond it sets the
    // posting to the date of the invoice.
    if (follows || last > FatTar->Date())
        EntTar->SetDate(invoiceDay = FatTar->Date());
}

void TTopFatFrm::KnownCodeExit(TComponent* field)
{
    auto& edit = *static_cast<TKorEdit*>(field);
    const QString code = edit.Text().trimmed();
    // Plates are compared as text, exemption codes as whole numbers. Text that is no number
    // becomes 0 in the query.
    const QString known = &edit == PlakaNo
        ? Sql("Select 1 From DAGDISPATCH Where VASITAKOD = %1", code)
        : Sql("Select 1 From EFATOZELKODEKR Where KOD = %1", code.toInt());
    // An empty field is accepted without asking the database. An unknown code stays in the field
    // and the focus goes back to it.
    if (!code.isEmpty() && !TXQuery().RecSQL(known))
        FocusLater(&edit);
}

void TTopFatFrm::SeriesClick(TComponent* item)
{
    const bool archive = item->Name() == u"EArsivBirimKodlar1";
    QString series = archive ? Prm.EARSIVBIRIMKOD : Prm.EFATBIRIMKOD;
    // The user picks a series only where the settings allow several. Closing the picker without a
    // choice keeps the one from the settings, and a number is fetched all the same.
    if (archive ? Prm.EARSIVCOKLUBIRIMKOD : Prm.EFATCOKLUBIRIMKOD)
        if (const auto chosen = ShowTablePicker({.table = "EFATSERI",
                .columns = {{"SERI", "#2390"}, {"ACIKLAMA", "#509"}},
                .restriction = {archive ? "C_YEDEK1 = 'A'" : "Coalesce(C_YEDEK1,'') <> 'A'", {}},
                .caption = Msg(4644, "Series of e-documents")}))
            series = chosen->Key();
    TXQuery q;
    TGnlFatNo next;
    GetLastEfatNo(q, series, afSFat, next, true);
    FatNo->SetText(next);
    FocusLater(FatNo);
}

void TTopFatFrm::BtnScriptClick(TComponent*) { SubeListesiGoster(*this, FSubeliste); }

void TTopFatFrm::vKisitNeedGuide(TComponent*, const QString& field, const QString& caption, TFieldType, QString& chosen)
{
    // The name may come with its table in front; only what follows the last dot is looked up, so
    // "FATANA.TARIH" becomes "TARIH".
    const QString column = xqKisit->FieldByName(field.section('.', -1)).FieldName();
    PickColumnValue("FATANA", column, caption, chosen, Sql("FTIRSIP = %1", AltFatKod[IrsTip]));
}

// ---- Saved options

// The numbers and the dates of the invoices belong to one run.
std::vector<TWinControl*> TTopFatFrm::SavedControls() const
{
    auto controls = ValueControls(
        {IrsGrp, FatGrp, IslemGrp, EkAciklamalar, EkGrp}, {FatNo, ResmiBelgeNumarasi, FatTar, EntTar});
    controls.push_back(KisitMemo);
    return controls;
}

void TTopFatFrm::btnSaklaClick(TComponent*)
{
    // The memo is one of the saved controls, so it has to be filled before SaveFields() reads it.
    KisitMemo->SetText(vKisit->XMLData());
    SaveFields(FFormId, SavedControls());
}

void TTopFatFrm::btnOkuClick(TComponent*)
{
    if (!LoadFields(FFormId, SavedControls()))
        return;
    // The reverse of saving: the memo has its text only once LoadFields() has succeeded.
    vKisit->SetXMLData(KisitMemo->Text());
    // Sets the lock alone and does not go through KirilimClick(), which would replace the loaded
    // tick.
    ProjeKodBirlestir->SetEnabled(Kirilim->ItemIndex() != byProject);
    OptionClick(nullptr);
}

// ---- For the engine

TWaybillFilter TTopFatFrm::Filter() const
{
    // Types come from the index plus 1. A plate counts only while its field is enabled, so one
    // loaded from saved options does not narrow the list where there are no vehicle trips.
    TWaybillFilter filter{.Dates = IrsTar.Dates(),
        .Customers = CarKod.Codes(),
        .Numbers = IrsNo.Codes(),
        .Conditions = kosulkodu.Codes(),
        .Types = {TFatTip(TipAra__1->ItemIndex() + 1), TFatTip(TipAra__2->ItemIndex() + 1)},
        .PlaKod = PlaKod->Text(),
        .Kod1 = Kod1->Text(),
        .Kod2 = Kod2->Text(),
        .Aciklama = Aciklama->Text(),
        .PlakaNo = PlakaNo->Enabled() ? PlakaNo->Text().trimmed() : QString(),
        .Advanced = vKisit->SQLTxt().trimmed()};
    for (int i = 1; i <= 8; i++)
        filter.EkAciklamalar[i] = aciklama[i]->Text();
    return filter;
}

TInvoicingOptions TTopFatFrm::Options() const
{
    // In the order of the entries of cmbTevkifat. With nothing selected the index is -1, which is
    // raised to 0 and gives tctCalcAll.
    static constexpr TTevkifatCalculationType kWithholding[] = {tctCalcAll, tctDontCalc, tctCalcWithOrderValue};
    // Designated initialisers have to follow the order in which TInvoicingOptions declares its
    // fields. KurTipi is 0 when the rates are not updated, otherwise the index plus 1: the third
    // entry gives 3.
    return {.FatTip = FatTip,
        .FatNo = FatNo->Text(),
        .ResmiBelgeNumarasi = ResmiBelgeNumarasi->Text(),
        .FatTar = FatTar->Date(),
        .EntTar = EntTar->Date(),
        .Kirilim = TKirilim(std::max(Kirilim->ItemIndex(), 0)),
        .IrsBir = IrsBir->Checked(),
        .TesCariBirlestir = tescaribirlestir->Checked(),
        .KosulKoduBirlestir = Ticked(KosulkoduBirlestir),
        .ProjeKodBirlestir = ProjeKodBirlestir->Enabled() && ProjeKodBirlestir->Checked(),
        .PlasiyerKodBirlestir = Ticked(PlasiyerkodBirlestir),
        .MallarBir = Ticked(MallarBir),
        .TopOnay = TopOnay->Checked(),
        .DenBas = DenBas->Checked(),
        .Basim = BasimYapilsin->Checked(),
        .DizaynKodSorma = DizaynKodSorma->Checked(),
        .KurTipi = Ticked(Dov_Update) ? grpkurtip->ItemIndex() + 1 : 0,
        .KasaKodu = KasKod->Text(),
        .Aciklama = edtAcik->Text(),
        .IstisnaKodu = edtOzelKod->Text().toInt(),
        .Tevkifat = kWithholding[std::max(cmbTevkifat->ItemIndex(), 0)],
        .EFatCari = Ticked(EFatCariGetir),
        .BForm = chbBForm->Checked(),
        .EHODBS = Ticked(chkEHODBS),
        .YatirimTesvik = Ticked(chkYatirimTesvik),
        .Subeler = Ticked(subeliFat) ? FSubeliste : QList<int>()};
}
}
