#include "module/banking/dialogs/cheques/split_entry.h"
#include "module/banking/dialogs/cheques/currency_dialog.h"
#include "module/banking/rules/cheques/papers.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/data/cards/payment_papers.h"
#include "module/data/dataset/xquery.h"
#include "module/ui/definitions/typed_fields.h"
#include "module/ui/framework/modal.h"
#include "module/ui/links/label_link.h"
#include "platform/ui/loss_question.h"
#include "platform/ui/questions.h"
#include <cmath>

namespace {
enum TPartColumn : uint8_t {  // column 0 is the grid's own
    pcCustomer = 1,
    pcName,
    pcText,
    pcKind,
    pcAmount,
    pcCurrency,
    pcForeign,
    pcProject,
    pcPaper,
    pcDue,
    pcAccountText,
    pcSalesman
};
}

static bool CodeExists(const char* table, const char* column, const QString& code, const char* also = "")
{
    return TXQuery().RecSQL(Sql("Select %1 From %2 Where %1 = %3%4 Limit 1", SqlPiece{column}, SqlPiece{table},
        code.trimmed(), SqlPiece{also}));
}

// ---- The window

TParcalamaFormChild::TParcalamaFormChild(TComponent* owner, const TParcalanacak& slip, const TParcalamaList& parts)
    : TKorForm(owner, "ParcalamaFormChild", {.tag = 35229, .width = 1180, .height = 600, .catalogue = 1}),
      Parcalar(parts), bordro(slip)
{
    Position = poScreenCenter;
    const std::pair<TKorBitButton*, TKorButtonType> pictures[] = {{InsertBtn, kbtnAdd}, {PostBtn, kbtnCheck},
        {DeleteBtn, kbtnDelete}, {DeleteAllBtn, kbtnDeleteRow}, {btnTamam, kbtnOk}, {btnIptal, kbtnCancel}};
    for (const auto& [button, picture] : pictures)
        button->SetKorButtonType(picture);
    MakeCancelButton(*btnIptal);
    new TTypedFields(*this);
}

void TParcalamaFormChild::FormCreate(TComponent* sender)
{
    TKorForm::FormCreate(sender);
    SetUpFields();
    SetUpList();
}

void TParcalamaFormChild::SetUpFields()
{
    const TG_VClass& company = NeededSession().Company();
    TipRG->Items.AddStrings({NeededSession().State().TamParaBr, Msg(-814, "Foreign currency")});
    TipRG->SetColumns(2);
    TipRG->SetEnabled(company.DovizTakibi == 'E' && !bordro.SadeceTL);
    VadeTrh->SetEditMask(GetDateEditMask());
    for (TTextControl* shown : std::initializer_list<TTextControl*>{CariIsim, DovTip, DovTut, VadeTrh}) {
        shown->SetReadOnly(true);
        shown->TabStop = false;
    }
    const auto offer = [this](TWinControl& field, const char* picker, bool used) {
        field.SetEnabled(used);
        EnableLabelOf(field);
        static_cast<TControl*>(FindComponent(picker))->SetEnabled(used);
    };
    offer(*prjKod, "prjKodRhb", NeededSession().State().ProjeUygulamasiVar == 'E');
    offer(*plasiyerKod, "plaKodRhb", company.PlasiyerVar == 'E');
    static_cast<TControl*>(FindComponent("CekSenNoRehBtn"))->OnClick = Method(
        this, &TParcalamaFormChild::CekSenNoRehBtnClick);
    LinkLabelOf(*CekSenNo, {bordro.mdl, 3}, "sc_no");
}

void TParcalamaFormChild::SetUpList()
{
    const auto captionOf = [this](const TWinControl& field) {
        return static_cast<TControl*>(FindComponent(LabelNameOf(field.Name())))->Caption();
    };
    const auto add = [this](const QString& title, int width, TNDSType kind = ndstNone) {
        TStrColumn& column = ParcalamaStrGrid->AddColumn(
            title, width, kind == ndstNone ? taLeftJustify : taRightJustify);
        column.NDSType = kind;
    };
    add(captionOf(*CariKodu), 110);
    add(captionOf(*CariIsim), 180);
    add(captionOf(*Aciklama), 150);
    add(Msg(9, 1242, "Kind"), 40);
    add(captionOf(*Tutar), 105, ndstTutar);
    add(captionOf(*DovTip), 80);
    add(captionOf(*DovTut), 105, ndstDovTutar);
    add(Msg(9, 893, "Project code"), 90);
    add(captionOf(*CekSenNo), 125);
    add(captionOf(*VadeTrh), 90);
    add(captionOf(*cariAcik), 150);
    add(captionOf(*plasiyerKod), 80);
    ParcalamaStrGrid->RefreshColumnsNDSValues();

    const std::pair<int, int> panels[] = {{1026, 110}, {1034, 110}, {1035, 120}, {1027, 120}};
    int place = 0;
    for (const auto& [caption, width] : panels) {
        ParStatusBar->AddPanel(width);
        ParStatusBar->AddPanel(130);
        ParStatusBar->SetPanel(place, GetModuleMessageText(caption, bordro.mdl));
        place += 2;
    }
    ParStatusBar->SetPanel(5, FormatNDSValue(bordro.Tutar, FNDSVal[ndstTutar]));
    ParStatusBar->SetPanel(7, FormatNDSValue(bordro.DovTut, FNDSVal[ndstDovTutar]));
}

void TParcalamaFormChild::DoShow()
{
    TKorForm::DoShow();
    ShowParts();
    YeniParcaHazirla();
}

// ---- The fields

// Who goes back, to the list or to a button may leave a wrong field.
bool TParcalamaFormChild::MovesOn(const TWinControl& field) const
{
    const TWinControl* now = ActiveControl();
    return now && !pnlAlt->Contains(now) && !pnlDugme->Contains(now) && !ParcalamaStrGrid->Contains(now)
        && TabPosition(now) > TabPosition(&field);
}

void TParcalamaFormChild::KeepAt(TWinControl* field, bool known)
{
    if (!known && MovesOn(*field))
        FocusLater(field);
}

bool TParcalamaFormChild::ShowCustomer()
{
    TXQuery customer;
    const bool known = customer.RecSQL(
        Sql("Select CARI_ISIM From CASABIT Where CARI_KOD = %1", CariKodu->Text().trimmed()));
    CariIsim->SetText(known ? customer.Fields(0).AsString() : QString());
    return known;
}

bool TParcalamaFormChild::KnownProject() const
{
    return CodeExists("PROJE", "PROJE_KODU", prjKod->Text(), " And TUR = 'M'");
}

bool TParcalamaFormChild::KnownSalesman() const
{
    return CodeExists("CARIPLASIYER", "PLASIYER_KODU", plasiyerKod->Text());
}

// Its due date is shown. What is typed may lack the zeros.
bool TParcalamaFormChild::ShowPaper()
{
    const QString typed = CekSenNo->Text().trimmed();
    if (!typed.isEmpty())
        CekSenNo->SetText(GetCekSenetSeri(typed, bordro.mdl));
    TXQuery paper;
    const bool known = typed.isEmpty()
        || paper.RecSQL(Sql("Select VADETRH, TUTAR From %1 Where SC_NO = %2", SqlPiece{CekSenetTabloAdi(bordro.mdl)},
            CekSenNo->Text()));
    const bool found = known && !typed.isEmpty();
    VadeTrh->SetDate(found ? paper.Fields(0).AsDateTime() : EmptyDate());
    kagitTutari = found ? paper.Fields(1).AsFloat() : 0;
    return known;
}

// With the parts that it has already.
bool TParcalamaFormChild::PaperCovers(double amount) const
{
    long double shared = amount;
    for (int i = 0; const TParcalama& part : Parcalar)
        if (i++ != secili && part.CekSenNo == CekSenNo->Text())
            shared += part.Tutar;
    return CekSenNo->Text().isEmpty()
        || RoundToDecimals(shared, FNDSVal[ndstTutar]) <= RoundToDecimals(kagitTutari, FNDSVal[ndstTutar]);
}

void TParcalamaFormChild::CariKoduExit(TComponent*) { KeepAt(CariKodu, ShowCustomer()); }

void TParcalamaFormChild::prjKodExit(TComponent*)
{
    if (prjKod->Enabled())
        KeepAt(prjKod, KnownProject());
}

void TParcalamaFormChild::plasiyerKodExit(TComponent*)
{
    if (plasiyerKod->Enabled())
        KeepAt(plasiyerKod, KnownSalesman());
}

void TParcalamaFormChild::CekSenNoExit(TComponent*) { KeepAt(CekSenNo, ShowPaper()); }

void TParcalamaFormChild::CekSenNoRehBtnClick(TComponent*)
{
    FocusLater(CekSenNo);
    const auto row = ShowTablePicker({.table = CekSenetTabloAdi(bordro.mdl),
        .columns = {{"SC_NO", "#35223"}, {"TUTAR", "#35222", true}, {"SC_VERENK", "#35231"}, {"SC_VERILENK", "#35232"},
            {"VADETRH", "#-619"}},
        .restriction = {"SC_ALB_NO = $1", {bordro.belgeno}},
        .caption = Msg(35230, "Cheques and notes that are shared out")});
    if (!row)
        return;
    CekSenNo->SetText(row->Key());
    VadeTrh->SetDate(ParseDate((*row)["VADETRH"]).value_or(EmptyDate()));
}

void TParcalamaFormChild::ShowCurrency(int currency, double amount)
{
    DovTip->SetText(QString::number(currency));
    DovTut->SetFloat(amount);
}

// A foreign amount is typed in a window of its own, which gives the one in lira too.
void TParcalamaFormChild::TipRGExit(TComponent*)
{
    if (!Foreign())
        return ShowCurrency(0, 0);
    if (!MovesOn(*TipRG))
        return;
    const int currency = bordro.DovTip > 0 ? bordro.DovTip : std::max(DovTip->AsInteger(), 0);
    const auto typed = DovizKurOku({.DovTip = currency, .DovTutar = DovTut->AsFloat(), .TLTutar = Tutar->AsFloat()},
        {.TipDegisir = secili < 0 && bordro.DovTip <= 0});
    if (!typed)
        return;
    ShowCurrency(typed->DovTutar == 0 ? 0 : typed->DovTip, typed->DovTutar);
    // In lira the parts of a foreign slip add up at its own rate alone.
    const bool atSlipsRate = bordro.DovTut > 0 && typed->DovTip == bordro.DovTip;
    Tutar->SetFloat(!atSlipsRate
            ? typed->TLTutar
            : RoundToDecimals((long double)typed->DovTutar * bordro.Tutar / bordro.DovTut, FNDSVal[ndstTutar]));
}

// ---- The parts

TWinControl* TParcalamaFormChild::WrongField()
{
    if (!ShowCustomer())
        return CariKodu;
    if (!ShowPaper())
        return CekSenNo;
    if (!prjKod->Text().trimmed().isEmpty() && !KnownProject())
        return prjKod;
    if (!plasiyerKod->Text().trimmed().isEmpty() && !KnownSalesman())
        return plasiyerKod;
    if (Tutar->AsFloat() == 0)
        return Tutar;
    if (Foreign() && (DovTip->AsInteger() <= 0 || DovTut->AsFloat() == 0))
        return TipRG;  // after it the foreign amount is typed
    if (Foreign() && bordro.DovTip > 0 && DovTip->AsInteger() != bordro.DovTip) {
        ShowMessageDialog(GetModuleMessageText(821, bordro.mdl), mkNotice);
        return CariKodu;
    }
    if (!PaperCovers(Tutar->AsFloat())) {
        ShowMessageDialog(
            CekSenNo->Text() + ": " + Msg(35423, "The parts are worth more than this cheque or note."), mkNotice);
        return Tutar;
    }
    return nullptr;
}

TParcalama TParcalamaFormChild::Typed() const
{
    return {.CariKod = CariKodu->Text().trimmed(),
        .Aciklama = Aciklama->Text(),
        .Tip = Foreign() ? 'D' : 'T',
        .DovTip = Foreign() ? DovTip->AsInteger() : 0,
        .DovTut = Foreign() ? DovTut->AsFloat() : 0,
        .Tutar = Tutar->AsFloat(),
        .Proje_Kodu = prjKod->Text().trimmed(),
        .CekSenNo = CekSenNo->Text().trimmed(),
        .VadeTrh = VadeTrh->Date(),
        .Cari_Acik = cariAcik->Text(),
        .Plasiyer_Kodu = plasiyerKod->Text().trimmed()};
}

bool TParcalamaFormChild::TakePart()
{
    if (TWinControl* wrong = WrongField()) {
        FocusLater(wrong);
        return false;
    }
    (secili < 0 ? Parcalar.emplace_back() : Parcalar[size_t(secili)]) = Typed();
    ShowParts();
    YeniParcaHazirla();
    return true;
}

// Who goes on without saving it first means it all the same.
bool TParcalamaFormChild::TakeTypedPart()
{
    const bool typed = secili < 0 ? Tutar->AsFloat() != 0 : Typed() != shown;
    return !typed || TakePart();
}

void TParcalamaFormChild::YeniParcaHazirla()
{
    secili = -1;
    for (TKorEdit* field : std::initializer_list<TKorEdit*>{CariKodu, CariIsim, Aciklama, prjKod, CekSenNo, cariAcik})
        field->SetText({});
    SetForeign(TipRG->Enabled() && bordro.DovTip > 0);
    Tutar->SetFloat(0);
    ShowCurrency(0, 0);
    VadeTrh->SetDate(EmptyDate());
    FocusLater(CariKodu);
}

void TParcalamaFormChild::GridDblClick(TComponent*)
{
    const int row = ParcalamaStrGrid->Row() - ParcalamaStrGrid->FixedRows();
    if (row < 0 || row >= int(Parcalar.size()) || !TakeTypedPart())
        return;
    secili = row;
    const TParcalama& part = Parcalar[size_t(row)];
    CariKodu->SetText(part.CariKod);
    ShowCustomer();
    Aciklama->SetText(part.Aciklama);
    SetForeign(part.Tip == 'D');
    Tutar->SetFloat(part.Tutar);
    ShowCurrency(part.DovTip, part.DovTut);
    prjKod->SetText(part.Proje_Kodu);
    CekSenNo->SetText(part.CekSenNo);
    VadeTrh->SetDate(part.VadeTrh);
    cariAcik->SetText(part.Cari_Acik);
    plasiyerKod->SetText(part.Plasiyer_Kodu);
    shown = Typed();
    FocusLater(CariKodu);
}

void TParcalamaFormChild::DeleteBtnClick(TComponent*)
{
    if (secili < 0 || Parcalar[size_t(secili)].CariKod != CariKodu->Text().trimmed()
        || ShowMessageDialog(Msg(-1398, "Delete the record?"), mkYesNoLoss) != mrYes)
        return;
    Parcalar.erase(Parcalar.begin() + secili);
    ShowParts();
    YeniParcaHazirla();
}

void TParcalamaFormChild::DeleteAllBtnClick(TComponent*)
{
    Parcalar.clear();
    ShowParts();
    YeniParcaHazirla();
}

double TParcalamaFormChild::Total(double TParcalama::*amount, TNDSType kind) const
{
    long double sum = 0;
    for (const TParcalama& part : Parcalar)
        sum += part.*amount;
    return RoundToDecimals(sum, FNDSVal[kind]);
}

void TParcalamaFormChild::ShowParts()
{
    TStrGrid& grid = *ParcalamaStrGrid;
    grid.ClearAllLines();
    grid.SetDataRowCount(std::max(int(Parcalar.size()), 1));
    for (int row = grid.FixedRows(); const TParcalama& part : Parcalar) {
        TXQuery customer;
        customer.RecSQL(Sql("Select CARI_ISIM From CASABIT Where CARI_KOD = %1", part.CariKod));
        grid.SetCells(pcCustomer, row, part.CariKod);
        grid.SetCells(pcName, row, customer.IsEmpty() ? QString() : customer.Fields(0).AsString());
        grid.SetCells(pcText, row, part.Aciklama);
        grid.SetCells(pcKind, row, part.Tip);
        grid.SetNumber(pcAmount, row, part.Tutar);
        grid.SetCells(pcCurrency, row, QString::number(part.DovTip));
        grid.SetNumber(pcForeign, row, part.DovTut);
        grid.SetCells(pcProject, row, part.Proje_Kodu);
        grid.SetCells(pcPaper, row, part.CekSenNo);
        grid.SetCells(pcDue, row, DateText(part.VadeTrh));
        grid.SetCells(pcAccountText, row, part.Cari_Acik);
        grid.SetCells(pcSalesman, row, part.Plasiyer_Kodu);
        row++;
    }
    ParStatusBar->SetPanel(1, FormatNDSValue(Total(&TParcalama::Tutar, ndstTutar), FNDSVal[ndstTutar]));
    ParStatusBar->SetPanel(3, FormatNDSValue(Total(&TParcalama::DovTut, ndstDovTutar), FNDSVal[ndstDovTutar]));
}

// In lira a foreign slip may differ by what was lost in rounding; the completion evens that out.
void TParcalamaFormChild::btnTamamClick(TComponent*)
{
    if (!TakeTypedPart())
        return;
    const int decimals = FNDSVal[ndstTutar];
    const bool foreign = bordro.DovTip > 0;
    const double rounding = foreign ? std::pow(10, -decimals) * double(Parcalar.size()) : 0;
    const double left = RoundToDecimals((long double)bordro.Tutar - Total(&TParcalama::Tutar, ndstTutar), decimals);
    const bool sameForeign = !foreign
        || Total(&TParcalama::DovTut, ndstDovTutar) == RoundToDecimals(bordro.DovTut, FNDSVal[ndstDovTutar]);
    if (sameForeign && std::fabs(left) <= rounding) {
        ModalResult = mrOk;
        return;
    }
    ShowMessageDialog(Msg(9, 1241, "The parts do not add up to the slip"), mkNotice);
    FocusLater(CariKodu);
}

bool ParcalamaGir(const TParcalanacak& Bordro, TParcalamaList& Parcalar, bool& ParBasim)
{
    const std::unique_ptr<TParcalamaFormChild, TFreeDialog> form(
        TKorForm::DilCreate<TParcalamaFormChild>({.module = Bordro.mdl}, nullptr, Bordro, Parcalar));
    if (form->ShowModal() != mrOk)
        return false;
    Parcalar = std::move(form->Parcalar);
    ParBasim = form->ParBasCB->Checked();
    return true;
}
