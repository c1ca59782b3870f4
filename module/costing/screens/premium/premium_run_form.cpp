/*
 * Runs the premium screen: it turns a premium code and a customer into the next open period, lists
 * the movements of that period, calculates the premium from the ticked ones and saves the document
 * that pays it. FindPeriod creates run and earlier for the fields as they stand, btnGetirClick
 * loads the movements, and ShowPeriods, Calculate and ShowCommands refresh the screen in that
 * order. The members run and movements belong together: whatever empties one must keep the other
 * in step, since rows and movements are paired by index. After a document is made or a record
 * deleted, the text in asked is cleared so that the period is looked up anew.
 */
#include "module/costing/screens/premium/premium_run_form.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/settings/number_settings.h"
#include "module/core/messages/catalogue.h"
#include "module/core/rights/program_rights.h"
#include "module/core/session/session.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/lines/warehouse_reads.h"
#include "module/ui/framework/programs.h"
#include "module/ui/pickers/card_pickers.h"
#include "platform/base/errors.h"
#include "platform/ui/loss_question.h"
#include "platform/ui/questions.h"

static const TPrograms premiumProgram(
    450, {{1, 993, "Islemler_Mi", "PrimHesaplama__1__993", 40110, OpenProgram<TfrmPrimHesaplama>}});

const TPickerDef TfrmPrimHesaplama::Premiums{"HIZMETPRIMTANIM",
    {{"PRIMKODU", "#40112"}, {"ACIKLAMA", "#731"}, {"BASTARIH", "#3834"}, {"BITTARIH", "#3835"}}, "#40112"};
const TPickerDef TfrmPrimHesaplama::Customers = cards::Customers;
const TPickerDef TfrmPrimHesaplama::Projects = cards::Projects;
const TPickerDef TfrmPrimHesaplama::Depots = cards::Depots;

TfrmPrimHesaplama::TfrmPrimHesaplama(TComponent* owner)
    : TFormChild(owner, "frmPrimHesaplama", {.tag = 40110, .width = 1240, .height = 620, .catalogue = 1})
{}

// A field can consist of up to three controls: the edit itself, its label with the ending _L and
// its button with the ending Btn. Parts that the form does not have are passed over, so
// edtResmiNo, which has no button, works as well.
static void ShowWithLabel(TForm& form, const char* name, bool on)
{
    for (const char* part : {"", "_L", "Btn"})
        if (auto* control = static_cast<TControl*>(form.FindComponent(QString(name) + part)))
            control->SetVisible(on);
}

void TfrmPrimHesaplama::FormCreate(TComponent* sender)
{
    TFormChild::FormCreate(sender);
    for (TKorMaskEdit* day : {edtBaslangic.get(), edtBitis.get(), edtBelgeTarihi.get()})
        day->SetEditMask(GetDateEditMask());
    edtBelgeTarihi->SetDate(NeededSession().WorkDate());
    edtPrim->SetCharCase(ecUpperCase);
    edtDepo->TypeOfField = taInteger;
    TXQuery q;
    // The depot starts as one chosen from the warehouses of the session's branch; the user can
    // still change it.
    edtDepo->SetText(QString::number(WarehouseAmong(WarehousesOfBranch(q, NeededSession().Branch()), {})));
    const bool invoice = TPrimFatura::GetPrimBelgeTip() == pbtFatura;
    ShowWithLabel(*this, "edtResmiNo", invoice);
    chkBForm->SetVisible(invoice);
    ShowWithLabel(*this, "edtProje", NeededSession().State().ProjeUygulamasiVar == 'E');
    ShowWithLabel(*this, "edtDepo", NeededSession().Company().LocalDepo == 'E');
    // The order matters: btnOlusturClick reads the choice back by its index. Index 1 must stay
    // ftMuhtelIf for invoices and ftYurtDisi for orders.
    for (const TFatTip type : invoice ? std::array{ftAcik, ftMuhtelIf} : std::array{ftYurtici, ftYurtDisi})
        cmbTipi->Items.Add(FatTipAdi(type));
    cmbTipi->SetItemIndex(0);
    grdHareket->BindToList(movements);
    // Each change of a mark recalculates at once, so the groups, the total and the buttons follow
    // the ticks.
    grdHareket->MarksChanged = [this] { Calculate(); };
    grdGrup->BindToList(groups);
    grdDonem->BindToList(periods);
    grdDonem->OnFocusedChanged = grdDonem->OnSelectionChanged = Method(this, &TfrmPrimHesaplama::ShowCommands);
    ShowCommands();
}

// ---- Whose premium, and for which days

// A premium that is for one customer names him. Another one's customer goes with him.
void TfrmPrimHesaplama::edtPrimExit(TComponent* sender)
{
    const std::optional<TPrimTanim> chosen = PrimTanimOku(edtPrim->Text().trimmed());
    // The customer is filled in only when the code differs from the one last looked up. With CIRO
    // already in asked, leaving the field again keeps a customer that was typed over the one of
    // the definition. The line break in the comparison stops CIRO from matching CIRO2.
    if (chosen && chosen->CariKisitTipi == cktCariKodu && !asked.startsWith(chosen->PrimKodu + '\n'))
        edtCari->SetText(chosen->CariRaporKodu);
    FindPeriod(sender);
}

// Does nothing while code, customer and check box are as they were at the last look-up, so leaving
// a field unchanged keeps the dates and the listed movements. Otherwise all that belonged to the
// former choice is dropped before the new one is read.
void TfrmPrimHesaplama::FindPeriod(TComponent*)
{
    const QString code = edtPrim->Text().trimmed(), customer = edtCari->Text().trimmed();
    const QString wanted = QStringList{code, customer, chkTumCariler->Checked() ? "E" : "H"}.join('\n');
    if (wanted == asked)
        return;
    asked = wanted;
    run.reset();
    earlier.reset();
    edtBaslangic->SetDate({});
    edtBitis->SetDate({});
    movements.clear();
    if (code.isEmpty())
        return ShowPeriods();
    try {
        run.emplace(code);
        // The definition has been read by now, so a wrong code is reported even before a customer
        // is entered. Without a customer there is no run, and the screen stays empty.
        if (customer.isEmpty()) {
            run.reset();
            return ShowPeriods();
        }
        run->CustomerCode = customer;
        run->CheckCustomer();
    } catch (const EKorvanWarning&) {
        // If run is empty, the definition itself could not be read and the code is at fault;
        // otherwise the customer was refused. This must be decided before run is reset.
        FocusLater(run ? edtCari : edtPrim);
        run.reset();
        // Without this the same wrong input would count as already looked up, and the next exit
        // would pass without a warning.
        asked.clear();
        ShowPeriods();
        throw;
    }
    // The condition for all customers has to be set before earlier is built, because the earlier
    // periods are read with it.
    if (chkTumCariler->Checked())
        run->CustomerChoice = run->PrimTanim.GetCariKisitSql();
    earlier.emplace(run->PrimTanim, customer, run->CustomerChoice);
    const TDonemAraligi next = earlier->NextDonemAraligi();
    // The day is kept in offered too, so leaving the field without a change does not work out the
    // end of the period again.
    edtBaslangic->SetDate(offered = next.BaslangicTarih);
    edtBitis->SetDate(next.BitisTarih);
    OfferDocument();
    ShowPeriods();
}

void TfrmPrimHesaplama::edtBaslangicExit(TComponent* sender)
{
    const QDateTime first = edtBaslangic->Date();
    if (!run || !first.isValid() || first == offered)
        return;
    offered = first;
    // At the end of the term no further period is given, and the last day on the screen stays as
    // it is.
    if (const TDonemAraligi period = earlier->GetNextDonemAraligiFromBasisStartDate(first); !period.EndOfTerm)
        edtBitis->SetDate(period.BitisTarih);
    // The list for the old days is dropped before the check below, which may raise a warning and
    // leave the method.
    edtBitisExit(sender);
    if (earlier->GetCalculationDateExistsInList(first)) {
        FocusLater(edtBaslangic);
        RaiseWarning(Msg(40142, "The premium of this day was calculated").arg(DateText(first)));
    }
}

// What is listed belongs to the days that it was read for.
void TfrmPrimHesaplama::edtBitisExit(TComponent*)
{
    // Movements are listed only while run exists, as FindPeriod empties both; testing the list
    // first therefore guards the use of run.
    if (movements.empty() || (edtBaslangic->Date() == run->BaslangicTarih && edtBitis->Date() == run->BitisTarih))
        return;
    movements.clear();
    // The movements go together with their rows. With them go the choices, so a later load for
    // other days starts without the marks made here.
    run->Kalemler.clear();
    ShowPeriods();
}

void TfrmPrimHesaplama::ShowPeriods()
{
    periods.clear();
    if (earlier)
        for (const THizmetMaliyetMas& record : earlier->Donemler)
            periods.push_back(PeriodRow(record, Msg(40143, "Earlier period")));
    // Premiums to be left out depend on the days, so they are looked up only once a first day is
    // set.
    if (run && edtBaslangic->Date().isValid())
        for (const THizmetMaliyetMas& other : HaricTutulacakPrimler(
                 run->PrimTanim, run->CustomerCode, edtBaslangic->Date(), edtBitis->Date(), run->CustomerChoice))
            periods.push_back(PeriodRow(other, Msg(40144, "Left out")));
    grdDonem->ApplyChanges();
    grdHareket->ApplyChanges();
    Calculate();
    // This comes last because Calculate ends in ShowCommands, which writes the same label.
    if (earlier && earlier->NextDonemAraligi().EndOfTerm)
        lblDurum->SetCaption(Msg(40145, "All periods of this premium are calculated"));
}

// ---- What it amounts to

void TfrmPrimHesaplama::btnGetirClick(TComponent* sender)
{
    // Catches a code or customer that was changed without its field being left. If nothing changed
    // it returns at once and the entered days remain.
    FindPeriod(sender);
    if (!run) {
        FocusLater(edtPrim->Text().trimmed().isEmpty() ? edtPrim : edtCari);
        RaiseWarning(Msg(40146, "The premium and its customer are needed."));
    }
    if (!edtBaslangic->Date().isValid() || !edtBitis->Date().isValid()) {
        FocusLater(edtBaslangic);
        RaiseWarning(Msg(40147, "The days of the period are needed."));
    }
    run->BaslangicTarih = edtBaslangic->Date();
    run->BitisTarih = edtBitis->Date();
    // The old movements are set aside before the load so that KeepChoice can carry their choices
    // over to the new ones. Loading the same days twice thus keeps a movement out that the user
    // had unticked.
    const std::vector<TPrimeEsasKalem> before = std::move(run->Kalemler);
    run->LoadData();
    run->KeepChoice(before);
    movements.clear();
    for (const TPrimeEsasKalem& movement : run->Kalemler)
        movements.push_back(MovementRow(movement, run->PrimTanim));
    pcListe->SetActivePage(tsHareket);
    ShowPeriods();
}

void TfrmPrimHesaplama::Calculate()
{
    premium = {};
    groups.clear();
    // Rows and movements are matched by index alone, so nothing is calculated while their numbers
    // differ. If a load breaks off after the old movements were moved away, the old rows still
    // stand in the list but yield no premium.
    if (run && run->Kalemler.size() == movements.size()) {
        for (size_t i = 0; i < movements.size(); i++)
            run->Kalemler[i].AddToCalculation = movements[i]->Secim;
        premium = PrimHesapla(run->PrimTanim, run->Kalemler);
        for (const TPrimEsasUrunGrubu& group : premium.Gruplar)
            groups.push_back(GroupRow(group, run->PrimTanim));
    }
    grdGrup->ApplyChanges();
    ShowCommands();
}

void TfrmPrimHesaplama::ShowCommands(TComponent*)
{
    const double total = premium.ToplamPrimTutari();
    btnOlustur->SetEnabled(total > 0);
    const TPrimDonemSatiri* paid = grdDonem->SelectedItem<TPrimDonemSatiri>();
    // Only a record of the premium now chosen can be deleted. The list can also hold premiums with
    // another code, and for those the button stays off.
    btnDonemSil->SetEnabled(run && paid && paid->PrimKodu == run->PrimTanim.PrimKodu);
    lblDurum->SetCaption(run && !movements.empty()
            ? Msg(40148, "Premium: %1 %2, paid by: %3")
                  .arg(FormatNDSValue(total, GetNDSVal()[ndstTutar]), premium.PrimDovIsim(),
                      AltFatAdi(TPrimFatura::GetFaturaTipi(run->PrimTanim.Tipi)))
            : QString());
}

// ---- Its document

void TfrmPrimHesaplama::OfferDocument()
{
    edtBelgeNo->SetText(TPrimFatura::GetSuitableInvoiceNumber(run->PrimTanim.Tipi));
    edtResmiNo->SetText({});
}

void TfrmPrimHesaplama::edtBelgeNoExit(TComponent*)
{
    if (run)
        edtBelgeNo->SetText(TPrimFatura::GetSuitableInvoiceNumber(run->PrimTanim.Tipi, edtBelgeNo->Text()));
}

void TfrmPrimHesaplama::btnOlusturClick(TComponent*)
{
    const QDateTime day = edtBelgeTarihi->Date();
    if (!day.isValid()) {
        FocusLater(edtBelgeTarihi);
        RaiseWarning(Msg(40149, "The date of the document is needed."));
    }
    // The lock is tested for the day of the document, not for the days of the period, and before
    // anything is written.
    if (const Verdict verdict = CheckDateLockForDate({KorMdlNo, KorPrgNo}, poRecord, day); !verdict)
        RaiseWarning(verdict.reason);
    // The button is enabled only for a total above zero, which Calculate produces only with a run,
    // so run is filled here.
    TPrimFatura document(*run, premium);
    document.BelgeNo = edtBelgeNo->Text().trimmed();
    document.BelgeTarihi = day;
    const bool invoice = TPrimFatura::GetPrimBelgeTip() == pbtFatura;
    document.Tipi = cmbTipi->ItemIndex() == 1 ? invoice ? ftMuhtelIf : ftYurtDisi : invoice ? ftAcik : ftYurtici;
    document.ResmiBelgeNo = edtResmiNo->Text().trimmed();
    document.BForm = chkBForm->Checked();
    document.ProjeKodu = edtProje->Text().trimmed();
    document.DepoKodu = edtDepo->AsInteger();
    document.FaturaKaydet();
    // The name is put together before FindPeriod, which replaces run, and after saving, so that it
    // shows the number the document holds by then.
    const QString made = AltFatAdi(TPrimFatura::GetFaturaTipi(run->PrimTanim.Tipi)) + ' ' + document.BelgeNo;
    // Code and customer are unchanged, so FindPeriod would return at once if asked were kept.
    // Clearing it brings the next period and the record just written.
    asked.clear();
    FindPeriod(nullptr);
    pcListe->SetActivePage(tsDonem);
    const QString later =
        invoice ? QString() : '\n' + Msg(40169, "The customer is credited once this order is invoiced.");
    ShowMessageDialog(Msg(40150, "%1 was made.").arg(made) + later, mkNotice);
}

void TfrmPrimHesaplama::btnDonemSilClick(TComponent*)
{
    const int key = grdDonem->SelectedItem<TPrimDonemSatiri>()->IncKeyNo;
    if (const Verdict verdict = CheckDateLockForDate({KorMdlNo, KorPrgNo}, poDelete); !verdict)
        RaiseWarning(verdict.reason);
    // A record still in use is refused before the user is asked. DeleteUnlessUsed then carries the
    // same condition into the deletion, as the question may stand open for a while.
    RefuseWhileUsed(key);
    if (ShowMessageDialog(Msg(40151, "Delete the record of this premium?"), mkYesNoLoss) != mrYes)
        return;
    THizmetMaliyetMas::DeleteUnlessUsed(key);
    asked.clear();
    FindPeriod(nullptr);
}
