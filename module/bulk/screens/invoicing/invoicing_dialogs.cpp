/*
 * Serves bulk invoicing with three windows that share no state: the costs of an import, the choice
 * of branches and a report of faulty lines. AskImportCosts changes the options only after OK,
 * whereas the branch window changes the caller's list at each tick. In the import form one index
 * runs through fields and result alike: 6 is the goods, 1 to 5 are the expenses. The report gets
 * its own copy of the lines and writes them from a report thread.
 */
#include "module/bulk/screens/invoicing/invoicing_dialogs.h"
#include "module/core/format/numbers.h"
#include "module/core/settings/number_settings.h"
#include "module/invoice/posting/ledger/accounts.h"
#include "module/reports/screens/module_report.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/modal.h"

namespace bulk_invoicing {

// ---- Import costs

static const TPickerDef Accounts{
    "MUPLAN", {{"HESAP_KODU", "Hesap Kodu"}, {"HS_ADI", "Hesap Adı"}}, "Muhasebe Rehberi", "AGM='M'"};

TIthalatFrm::TIthalatFrm(TComponent* owner, const TIthalat& goods)
    : TKorForm(owner, "IthalatFrm", {.catalogue = 1}), fob(goods.Fob), rate(goods.Kur)
{
    Position = poMainFormCenter;
    SetCaption("İthalat Bilgileri");
    MakeCancelButton(*BitBtn2);
    // The goods come first in the window although their index is last; TamamBtn2Click checks in
    // the same order. The names end in __1 for the account and __2 for the amount, as in
    // MasrafKod1__1.
    for (const int i : {6, 1, 2, 3, 4, 5}) {
        const QByteArray name = i == 6 ? "IthalatBedel" : "MasrafKod" + QByteArray::number(i), button = name + "Btn";
        const QByteArray label = i == 6 ? "Fat. bedeli (TL)" : "Masraf Kodu " + QByteArray::number(i);
        accounts[i] = new TKorEdit(this, name + "__1");
        SetupControl(accounts[i], IthalatGrp,
            {.text = label, .chars = 16, .max = 35, .button = button, .lookup = &Accounts}, nullptr);
        accounts[i]->OnExit = Method(this, &TIthalatFrm::AccountExit);
        amounts[i] = new TKorEdit(this, name + "__2");
        SetupControl(amounts[i], IthalatGrp, {.chars = 14, .nds = ndstTutar}, nullptr);
    }
    // Both are results, the invoice amount as handed in and its value at the rate, so the user
    // changes the rate instead.
    IthalatDov->SetReadOnly(true);
    IthDovKur->SetReadOnly(true);
    IthalatSatHes->SetChecked(true);
}

// The fields know their decimals now.
void TIthalatFrm::FormCreate(TComponent* sender)
{
    TKorForm::FormCreate(sender);
    IthalatDov->SetFloat(fob);
    IthalatKur->SetFloat(rate);
    // Called by hand to work out the TL amounts for the rate just filled in.
    IthalatKurExit(nullptr);
    FocusLater(IthalatKur);
}

void TIthalatFrm::IthalatKurExit(TComponent*)
{
    // With the rate unchanged nothing is recalculated, so an amount the user corrected in the
    // goods field survives a walk through the rate field.
    if (!passed.IsNew(*IthalatKur))
        return;
    // Multiplied in long double and rounded once, to the decimals set for amounts: 1000.10 at
    // 32.1234 is 32126.61234, with two decimals 32126.61.
    const double value = RoundToDecimals((long double)fob * IthalatKur->AsFloat(), GetNDSVal()[ndstTutar]);
    IthDovKur->SetFloat(value);
    amounts[6]->SetFloat(value);
}

static bool IsAccount(QString code)
{
    // The code is a copy, so nothing CheckAccountCode does to it reaches the field; the name it
    // fills in is not used.
    QString name;
    TXQuery q;
    return CheckAccountCode(code, name, &q, false);
}

void TIthalatFrm::AccountExit(TComponent* field)
{
    // An empty account passes here. Whether one is needed depends on amounts and the check box,
    // which only OK can judge.
    if (auto* account = static_cast<TKorEdit*>(field); !account->Text().isEmpty() && !IsAccount(account->Text()))
        FocusLater(account);
}

// An amount needs its account; that of the goods may be the supplier's.
void TIthalatFrm::TamamBtn2Click(TComponent*)
{
    // The goods need an amount above zero. The focus goes to the rate, from which that amount is
    // worked out.
    if (amounts[6]->AsFloat() <= 0)
        return FocusLater(IthalatKur);
    for (const int i : {6, 1, 2, 3, 4, 5}) {
        // An expense needs an account as soon as its amount is not zero, a negative one included.
        // An account typed without an amount is checked all the same; a row left empty passes.
        const bool needed = i == 6 ? !IthalatSatHes->Checked() : amounts[i]->AsFloat() != 0;
        if ((needed || !accounts[i]->Text().isEmpty()) && !IsAccount(accounts[i]->Text()))
            return FocusLater(accounts[i]);
    }
    ModalResult = mrOk;
}

TIthalat TIthalatFrm::Costs() const
{
    TIthalat costs{.Fob = fob, .TLFob = amounts[6]->AsFloat()};
    // Worked back from the amount, which the user may have corrected: 32150 for 1000 gives 32.15,
    // whatever the rate field shows.
    costs.Kur = costs.TLFob / fob;
    for (int i = 1; i <= 6; i++) {
        costs.Masraf[i] = accounts[i]->Text();
        costs.Tutar[i] = amounts[i]->AsFloat();
    }
    return costs;
}

bool AskImportCosts(TComponent& owner, const TIthalat& goods, TInvoicingOptions& options)
{
    const auto dialog = NewDialog<TIthalatFrm>(&owner, goods);
    if (dialog->ShowModal() != mrOk)
        return false;
    options.Ithalat = dialog->Costs();
    options.SatHesYazilsin = dialog->IthalatSatHes->Checked();
    return true;
}

// ---- Branches

GRID_FIELDS(TBranchRow, GRID_FIELD(Secim, .msg = 32310, .width = 56, .editable = true),
    GRID_FIELD(Kod, .msg = 1111, .width = 110), GRID_FIELD(Unvan, .msg = 32326, .width = 300))

TBranchRows BranchesOfBusiness()
{
    // Only branches of the business the session works in, in the order of their codes.
    TXQuery q;
    q.RecSQL(Sql("Select SUBE_KODU,UNVAN From TBLSUBELER Where ISLETME_KODU = %1 Order By SUBE_KODU",
        NeededSession().Company().IsletmeKodu));
    TBranchRows rows;
    for (; !q.Eof(); q.Next())
        rows.push_back(
            std::make_unique<TBranchRow>(TBranchRow{false, q.Fields(0).AsInteger(), q.Fields(1).AsString()}));
    return rows;
}

TfrmSubeList::TfrmSubeList(TComponent* owner, QList<int>& chosen)
    : TKorForm(owner, "frmSubeList", {.width = 500, .height = 360, .catalogue = 1})
{
    Position = poMainFormCenter;
    SetCaption("Şube Listesi");
    // The ticks have already taken effect, so there is nothing to confirm and the one button only
    // closes the window.
    MakeCancelButton(*btntamam);
    for (const auto& row : rows)
        row->Secim = chosen.contains(row->Kod);
    SubeGrid->SaveLayoutEnable = false;
    SubeGrid->BindToList(rows);
    // Attached after the rows are ticked and bound, so that filling the grid cannot run the
    // handler and clear the caller's list.
    SubeGrid->MarksChanged = [this, &chosen] {
        // Built anew at each tick, so the codes follow the grid and not the order of ticking. A
        // chosen code that has no row here drops out at the first tick.
        chosen.clear();
        for (const TBranchRow* row : SubeGrid->Marked<TBranchRow>())
            chosen += row->Kod;
    };
}

void SubeListesiGoster(TComponent& owner, QList<int>& chosen) { NewDialog<TfrmSubeList>(&owner, chosen)->ShowModal(); }

// ---- The report of faulty lines

namespace {
// The column functions read the member line, which WriteRecord moves along SifirList. They may be
// declared before line points anywhere, because they are called only while a line is being
// written.
class TTopluFatRaporThread : public TFaturaRaporThread {
public:
    TTopluFatRaporThread(TRaporForm& form, std::vector<THataKalem> lines)
        : TFaturaRaporThread(form), SifirList(std::move(lines))
    {}
private:
    // One row is enough, since WriteRecord goes through the whole list itself.
    QString Statement() const override { return "Select 1"; }  // the lines are here already
    void DeclareColumns() override
    {
        RapFrm.SetCaption(Msg(7501, "Lines with faults"));
        // An entry with line number 0 has no single line behind it, so its figures stay blank
        // instead of showing zeros.
        const auto figure = [this](auto member) {
            return [=, this] { return line->fKalemSiraNo ? (*line).*member : Blank; };
        };
        TextColumn(
            Msg(1761, "Waybill no"), [this] { return line->fIrsNo; }, [this] { return WaybillLink(); });
        TextColumn(Msg(5009, "Line"), [this] { return line->fKalemSiraNo ? QString::number(line->fKalemSiraNo) : ""; });
        TextColumn(
            Msg(1039, "Stock code"), [this] { return line->fStokKodu; },
            [this] { return LinkTo(ActStsabit, line->fStokKodu); });
        TextColumn(Msg(1575, "Stock name"), [this] { return line->fStokAdi; });
        NumberColumn(Msg(3048, "Quantity"), ndstMiktar, figure(&THataKalem::fMiktar));
        NumberColumn(Msg(933, "Price"), ndstFiyat, figure(&THataKalem::fFiyat));
        TextColumn(Msg(1148, "Description"), [this] { return line->fAciklama; });
    }
    TBasisRaporForm::TLinkMaker WaybillLink() const
    {
        // Copies the entry, because the link can be followed after line has moved on or reached
        // the end of the list.
        return [of = *line] {
            return TKorFormlinkFactory::GetKorLink(
                of.fIrsTip == afSIrs ? ActSatIrs : ActAlisIrs, {of.fIrsNo, of.fCariKod});
        };
    }
    void WriteRecord() override
    {
        // Has to move the member itself; with a local iterator the columns would not see the
        // current entry.
        for (line = SifirList.begin(); line != SifirList.end(); ++line)
            WriteLine();
    }
    bool HasTotalLine() const override { return false; }
    const std::vector<THataKalem> SifirList;
    std::vector<THataKalem>::const_iterator line;
};
}

void ReportFaultyLines(TComponent& owner, const std::vector<THataKalem>& lines)
{
    TRaporForm& sheet = *TForm::New<TRaporForm>(&owner);
    sheet.Show();
    // The constructor takes the lines by value, so the thread does not depend on the caller's
    // vector.
    TRaporThread::Start(std::make_unique<TTopluFatRaporThread>(sheet, lines));
}
}
