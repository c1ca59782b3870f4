/*
 * Turns ticked lines of customer orders into supplier orders and reports on those that were saved.
 * The first page sets the ranges, entering the list page reads the matching lines into FSipList,
 * and tsOlusBelge takes the number, branch, warehouse and terms. RaporBtn1Click then copies the
 * ticked lines, has Options() check the settings, passes both to MakeSupplierOrders, logs the
 * outcome and starts a report thread with the saved numbers. The grid is bound to FSipList itself,
 * so a change to the list has to be followed by ApplyChanges.
 */
#include "module/orders/screens/supply/supplier_orders_form.h"
#include "module/banking/dialogs/contracts/contract_choice.h"
#include "module/core/format/dates.h"
#include "module/invoice/document/customer_reads.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/document/numbers/number_series.h"
#include "module/invoice/form/windows/error_list_form.h"
#include "module/invoice/params/param_record.h"
#include "module/reports/screens/module_report.h"
#include "module/ui/framework/text_files.h"
#include "module/ui/reports/result/report_form.h"
#include "platform/base/errors.h"
#include "platform/ui/dialogs.h"
#include <QScopeGuard>

namespace {
// Reads the orders back from the database, so the report shows what was stored and not what the
// form held.
class TSipOlusThread : public TFaturaRaporThread {
public:
    TSipOlusThread(TRaporForm& result, const QStringList& numbers, int branch)
        : TFaturaRaporThread(result), numbers(numbers), branch(branch)
    {}
protected:
    QString Statement() const override
    {
        // The left join keeps an order whose supplier has no card; its name column is then empty.
        // The branch is in the condition because a number alone does not say whose order is meant.
        return Sql("Select M.FTIRSIP,M.FATIRS_NO,M.TARIH,M.CARI_KODU,M.YEDEK,C.CARI_ISIM From TBLSIPAMAS M"
                   " Left Join CASABIT C On C.CARI_KOD = M.CARI_KODU"
                   " Where M.FTIRSIP = '7' And M.SUBE_KODU = %1 And M.FATIRS_NO In %2 Order By M.FATIRS_NO",
            branch, numbers);
    }
    void DeclareColumns() override
    {
        TextColumn(Msg(315, "Order no"), TextOf("FATIRS_NO"), DocumentLink());
        TextColumn(Msg(302, "Date"), DateOf("TARIH"));
        TextColumn(Msg(307, "Supplier code"), TextOf("CARI_KODU"), CardLink(ActCasabit, "CARI_KODU"));
        TextColumn(Msg(553, "Supplier name"), TextOf("CARI_ISIM"));
    }
    bool HasTotalLine() const override { return false; }
private:
    // Held as the thread's own copies, because the form can go on to another run while the report
    // is still being read.
    const QStringList numbers;
    const int branch;
};
}

TfrmSipOlus::TfrmSipOlus(TComponent* owner)
    : TOnSorguForm(owner, "frmSipOlus", 32340, "B1CC3B9F-FD6E-448B-9227-9755A303916B")
{
    Hata->Rare().PopupMenu = pmHata.get();
}

void TfrmSipOlus::FormCreate(TComponent* sender)
{
    using namespace run_fields;
    SetHeaderTable("SIPATRA");
    TOnSorguForm::FormCreate(sender);
    xgGosterim->BindToList(FSipList);
    for (TKorMaskEdit* day : {Tarih__1.get(), Tarih__2.get(), Testar.get(), Testar2.get()}) {
        day->SetEditMask(GetDateEditMask());
        day->SetDate(GetWorkDate());
    }
    // The loop has set the four boxes to the work date; three are moved here. With a work date of
    // 31 March 2024 the order dates run from 29 February to 31 March 2024 and the delivery dates
    // from 29 February 2024 to 31 March 2025, as addMonths falls back to the last day of a shorter
    // month.
    Tarih__1->SetDate(GetWorkDate().addMonths(-1));
    Testar->SetDate(GetWorkDate().addMonths(-1));
    Testar2->SetDate(GetWorkDate().addYears(1));
    OfferOrders(*mussipno, afSSip);
    OfferOrders(*mussipno2, afSSip);
    for (TKorEdit* project : {PrjKodu.get(), PrjKodu2.get()})
        run_fields::Show(*project, NeededSession().State().ProjeUygulamasiVar == 'E');
    sube_kodu->SetText(QString::number(NeededSession().Branch()));
    depo_kodu->SetText("0");
    run_fields::FillChoices(*Tipi, {544, 545});
    TipiChange(nullptr);
    chbKosul->SetEnabled(GetFatParam(afSSip).Kosul_Uygula == 'E');
    // On an empty box edtBelgenoExit proposes the next number. Where the parameter is 'E' nothing
    // is proposed here and the box waits for the user.
    if (GetFatParam(afASip).FATURADA_SERI_VARMI != 'E')
        edtBelgenoExit(nullptr);
}

void TfrmSipOlus::DoShow()
{
    TOnSorguForm::DoShow();
    // The pages are hidden after the base has shown the form, and the active page is set after
    // that, so the form does not open on a hidden one.
    for (TTabSheet* page :
        {KisitTabSheet.get(), SiralamaTabSheet.get(), tsOlcek.get(), PrintTabSheet.get(), tsGecmis.get()})
        page->SetTabVisible(false);
    OnSorguPCont->SetActivePage(TSOnSorgu);
    UpdateControlStates();
}

void TfrmSipOlus::UpdateControlStates()
{
    TOnSorguForm::UpdateControlStates();
    RaporBtn1->SetEnabled(OnSorguPCont->ActivePage() == tsOlusBelge);
    btnHepsi->SetEnabled(!FSipList.empty());
    btnHicbiri->SetEnabled(!FSipList.empty());
}

// ---- The lines

void TfrmSipOlus::ListCandidates()
{
    // Emptied and redrawn before the dates are checked, so that a warning leaves an empty grid and
    // not lines that belong to earlier ranges.
    FSipList.clear();
    xgGosterim->ApplyChanges();
    for (const TKorMaskEdit* day : {Tarih__1.get(), Tarih__2.get(), Testar.get(), Testar2.get()})
        if (!day->Date().isValid())
            RaiseWarning(Msg(32341, "The four dates of the first page are needed."));
    FSipList = SipOlusAdayListesi({.orderDates = {Tarih__1->Date(), Tarih__2->Date()},
        .deliveryDates = {Testar->Date(), Testar2->Date()},
        .suppliers = {satkod->Text(), satkod2->Text()},
        .orders = {mussipno->Text(), mussipno2->Text()},
        .projects = {PrjKodu->Text(), PrjKodu2->Text()}});
    xgGosterim->ApplyChanges();
}

void TfrmSipOlus::OnSorguPContChange(TComponent* sender)
{
    TOnSorguForm::OnSorguPContChange(sender);
    // ListCandidates can raise a warning. The guard sets the buttons on that way out too, when the
    // list is empty and both selection buttons must be disabled.
    const auto states = qScopeGuard([this] { UpdateControlStates(); });
    if (OnSorguPCont->ActivePage() == TSGosterim)
        ListCandidates();
}

void TfrmSipOlus::SelectClick(TComponent* button)
{
    // Both buttons come here: btnHepsi gives true and ticks the column, btnHicbiri gives false and
    // clears it.
    xgGosterim->CheckAll(*xgGosterim->GetColumnByPropName("Selected"), button == btnHepsi);
}

void TfrmSipOlus::xgGosterimDblClick(TComponent*)
{
    if (xgGosterim->SelectedIndex() < 0)
        return;
    xgGosterim->SelectedItem<TSipOlusSecim>()->Selected ^= true;
    xgGosterim->ApplyChanges();
}

// ---- The orders

void TfrmSipOlus::TipiChange(TComponent*)
{
    const bool abroad = Tipi->ItemIndex() == 1;
    run_fields::Enable(*IthIhr_tipi, abroad);
    run_fields::Enable(*exportrefnumara, abroad);
    IthIhr_tipi->Items.Clear();
    // Having abroad in the loop condition leaves the list empty for a domestic order; the index is
    // then -1, no choice.
    for (int term = ftFob; abroad && term <= ftDPU; term++)
        IthIhr_tipi->Items.Add(GetExportTypeText(TIhrIthTip(term)));
    IthIhr_tipi->SetItemIndex(abroad ? 0 : -1);
}

void TfrmSipOlus::edtBelgenoChange(TComponent*)
{
    TXQuery q;
    GetNextFaturaNo(*edtBelgeno, GetFatParam(afASip).FATURADA_SERI_VARMI, q, afASip);
}

void TfrmSipOlus::edtBelgenoExit(TComponent*)
{
    if (!edtBelgeno->Text().trimmed().isEmpty())
        return run_fields::PadNumber(*edtBelgeno);
    edtBelgeno->SetText(NextFaturaNo(afASip));
}

// Checks and gathers the settings for a run. A wrong branch or warehouse raises a warning, so the
// caller gets checked options or none, and no order has been made yet.
TSupplierOrderOptions TfrmSipOlus::Options()
{
    TXQuery q;
    const int branch = sube_kodu->Text().toInt();
    if (branch != NeededSession().Branch() && !CheckSubeIsletme(q, branch))
        RaiseWarning(Msg(32342, "There is no such branch."));
    bool whole = false;
    const int warehouse = depo_kodu->Text().toInt(&whole);
    // Text that is no whole number is refused, an empty box included. 0 skips the query; 5, say,
    // must be in TBLSTOKDP under the chosen branch or under -1.
    if (!whole
        || (warehouse
            && !q.RecSQL(
                Sql("Select 1 From TBLSTOKDP Where DEPO_KODU = %1 And SUBE_KODU In (%2,-1)", warehouse, branch))))
        RaiseWarning(Msg(32343, "There is no such warehouse."));
    // The term is the list index plus 1: the first entry, index 0, gives 1, so ftFob must be 1 and
    // the terms consecutive. For a domestic order the index is -1 and the term becomes 0.
    return {.firstNumber = edtBelgeno->Text().trimmed(),
        .abroad = Tipi->ItemIndex() == 1,
        .deliveryTerm = TIhrIthTip(IthIhr_tipi->ItemIndex() + 1),
        .exportReference = exportrefnumara->Text(),
        .branch = branch,
        .warehouse = warehouse,
        .customersVat = KdvAlinsinmi->Checked(),
        .customersCondition = chbKosul->Checked(),
        .customersPrices = cbKalemlerAyni->Checked()};
}

void TfrmSipOlus::ShowOrders(const QStringList& numbers, int branch)
{
    auto* result = TForm::New<TRaporForm>(this);
    // Frees the new form if MoveRaporYapi throws. Once that is done the form has to stay, as the
    // thread works on it.
    auto discard = qScopeGuard([&] { result->Free(); });
    MoveRaporYapi(*result);
    discard.dismiss();
    result->RaporStatus->SetSimpleText(Msg(1263, "The report is being prepared"));
    TRaporThread::Start(std::make_unique<TSipOlusThread>(*result, numbers, branch));
}

void TfrmSipOlus::RaporBtn1Click(TComponent*)
{
    if (OnSorguPCont->ActivePage() != tsOlusBelge) {  // the menu beside the button is there on every page
        OnSorguPCont->SelectPage(tsOlusBelge);
        return;
    }
    TErrorWindow window(this);
    THataForm errors(&window);
    std::vector<TSipOlusSecim> chosen;
    // The lines are copied because ListCandidates replaces FSipList at the end of the run.
    for (const auto& line : FSipList)
        if (line->Selected)
            chosen.push_back(*line);
    if (chosen.empty())
        return errors.Ekle(true, 0, 0, THataTip::htAcik, Msg(1892, "No line is selected."));
    TSupplierOrderOptions options = Options();
    // Choosing a contract needs the user, so the engine gets it as a callback. What BaglantiSec
    // puts into its last argument is dropped.
    options.chooseContract = [](TGnlFat& order) {
        TBaglantiYapi unused;
        BaglantiSec(&order, order.Ust.Cari.Kod, false, unused);
    };
    QStringList saved;
    // Orders that were not saved are logged too, with a remark, but stay out of the report. Of
    // three orders with the second not saved, Hata gets three lines and saved gets two numbers.
    for (const TOlusanSiparis& order : MakeSupplierOrders(chosen, options, errors)) {
        Hata->Items.Add(Msg(1621, "Order number") + " :" + order.SiparisNo + ' ' + Msg(527, "Supplier code") + " :"
            + order.SipCariKod + (order.Saved ? QString() : " - " + Msg(32344, "not saved")));
        if (order.Saved)
            saved += order.SiparisNo;
    }
    // The next run starts after the last saved number; if none was saved, the box keeps its number
    // for another try.
    if (!saved.isEmpty())
        edtBelgeno->SetText(IncBelgeNo15(saved.last()));
    // The lines date from before the run. Reading them again drops the old ticks, so a second
    // press cannot work from them.
    ListCandidates();
    ShowOrders(saved, options.branch);
}

void TfrmSipOlus::Sec1Click(TComponent*)
{
    auto* dialog = new TSaveDialog(this);
    const auto free = qScopeGuard([&] { dialog->Free(); });
    dialog->Title = "Error Dosyası Kayıt";
    dialog->FileName = "Hata";
    dialog->DefaultExt = "TXT";
    if (dialog->Execute())
        TStringsControler::SaveStringsTo(Hata->Items, dialog->FileName);
}
