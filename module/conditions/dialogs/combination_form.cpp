#include "module/conditions/dialogs/combination_form.h"
#include "module/conditions/variants/variant_master.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/settings/shared_params.h"
#include "module/core/sql/literals.h"
#include "module/core/text/text.h"
#include "module/data/dataset/xquery.h"
#include "platform/ui/loss_question.h"

// ---- The stock

static const TSpecialParam variantsByWarehouse{
    "STOK", "YAPKOD_BAKIYE_DEPOBAZINDA", 43801, "The window of variants shows the balances of the line's"},
    variantTable{"ESNEKYAP", "ASORTI", 43802, "Variants are entered in a table, of colours and sizes"};

TCombinationStock::TCombinationStock(const TCombinationRequest& request) : Request(request)
{
    TXQuery q;
    if (!q.RecSQL(Sql("SELECT STOK_ADI, (SELECT ASORTIACIK FROM ASORTIMAS WHERE ASORTIKOD = %2) FROM ESNYAPSTSABIT "
                      "WHERE STOK_KODU = %1",
            request.StokKodu, request.AsortiKodu))
        || !Features.StokKodunaGoreOzellikOku(request.StokKodu))
        RaiseWarning(Msg(-9454, "The features of the stock").arg(request.StokKodu));
    Name = q.Fields(request.AsortiKodu.isEmpty() ? 0 : 1).AsString();
    const bool byDepot = variantsByWarehouse.IsOn() || variantTable.IsOn();
    Known = ReadKnownVariants(request.StokKodu, Features, byDepot ? request.DepoKodu : 0);
    for (const TCmbFrmInputRec& line : request.Lines) {
        if (line.KeyValue
            && (line.DepoKod != request.DepoKodu || !SameCode(line.AsortiKod, request.AsortiKodu)
                || !SameCode(line.FiyatKod, request.FiyatGrubu) || !SameCode(line.ProjeKod, request.ProjeKodu)))
            continue;
        if (earlier.contains(line.YapKod))
            earlier[line.YapKod].Miktar += line.Miktar;
        else if (!line.YapKod.isEmpty())
            earlier[line.YapKod] = line;
    }
}

TKombinasyonKalemRec TCombinationStock::Line(const QString& code, double quantity) const
{
    return {.Miktar = quantity,
        .YapKod = code,
        .KeyValue = InputValue(code).KeyValue,
        .AsortiKod = Request.AsortiKodu,
        .DepoKodu = Request.DepoKodu,
        .FiyatKodu = Request.FiyatGrubu,
        .ProjeKodu = Request.ProjeKodu};
}

// ---- What the pages share

void TCombinationPage::Prepare(const TCombinationStock& of)
{
    stock = &of;
    TKorCompGrid& grid = Grid();
    grid.SetColWidths(0, 40);
    grid.NumbersFollow = true;
    grid.OnGetDataValue = Method(this, &TCombinationPage::GetDataValue);
    grid.OnSetDataValue = Method(this, &TCombinationPage::SetDataValue);
    grid.OnCheckDataValue = Method(this, &TCombinationPage::CheckDataValue);
    grid.OnCellLook = Method(this, &TCombinationPage::CellLook);
}

int TCombinationPage::AddColumn(const QString& title, int width, TAlignment alignment, TWinControl* editor)
{
    TKorCompGrid& grid = Grid();
    grid.AddColumn(title, width, alignment);
    grid.SetColumnControl(grid.StrColumnCount() - 1, editor);
    return grid.StrColumnCount();
}

void TCombinationPage::SetNumber(int col, int row, double value) { Grid().SetCells(col, row, FormatAmount(value)); }

void TCombinationPage::GoDown(int col, int row, int lastRow)
{
    if (row < lastRow)
        Grid().MoveTo(col, row + 1);
    else if (auto* ok = dynamic_cast<TWinControl*>(Form()->FindComponent("btnOK")))
        ok->SetFocus();
}

void TCombinationPage::GetDataValue(TComponent*, int col, int row, const QString& text)
{
    Offer(col, row, *Grid().FindColumnControl(col), text);
}

void TCombinationPage::SetDataValue(TComponent*, int col, int row, QString& text)
{
    Take(col, row, *Grid().FindColumnControl(col));
    typed = typed || text != Grid().Cells(col, row);
    text = Grid().Cells(col, row);
}

void TCombinationPage::CellLook(int col, int row, TCellLook& look)
{
    if (row > 0 && col == 0)
        look.text = QString::number(row);
    else if (row > 0)
        Paint(col, row, look);
}

// ---- The window

TfrmComb::TfrmComb(const TCombinationRequest& request)
    : TKorForm(nullptr, "frmComb", {.tag = -9453, .width = 860, .height = 520}), stock(request)
{
    Position = poMainFormCenter;
    pnlBaslik->SetHeight(30);
    pnlBaslik->SetFontStyle({fsBold});
    QString title = (request.AsortiKodu.isEmpty() ? request.StokKodu : request.AsortiKodu) + "  " + stock.Name;
    if (!request.Unit.isEmpty())
        title += "  (" + request.Unit + " = " + FormatAmount(request.PiecesInUnit) + ')';
    pnlBaslik->SetCaption(title);
    for (int i = 0; i < pcYapMatris->PageCount(); i++)
        pcYapMatris->Pages(i)->SetTabVisible(false);
    tbEkle->OnClick = Method(tsDinamik.get(), &TTypedCombinations::AddRow);
    tbSil->OnClick = Method(tsDinamik.get(), &TTypedCombinations::DeleteRow);
    btnOK->SetKorButtonType(kbtnOk);
    btnIptal->Cancel = true;
    btnIptal->ModalResult = mrCancel;
}

void TfrmComb::FormCreate(TComponent* sender)
{
    TKorForm::FormCreate(sender);
    SetFormType(BuildFirstPage());
}

// Typed features go before everything; the list of all combinations only comes when the user asks for it.
TCombinationPage* TfrmComb::BuildFirstPage()
{
    const TCombinationRequest& request = stock.Request;
    const bool typedFeature = std::ranges::any_of(stock.Features.Ozellikler, &TEsnOzellik::Dinamik);
    const bool sets = !typedFeature && !request.AsortiKodu.isEmpty();
    if (sets && AssortmentByWarehouse.IsOn()) {
        if (TStokAsortiYapkod assortment(request.StokKodu, request.AsortiKodu); !assortment.fAozdegerList.empty()) {
            TsAsorti2->Build(stock, std::move(assortment));
            return TsAsorti2;
        }
    } else if (sets || (!typedFeature && variantTable.IsOn())) {
        TVariantMatrix matrix = sets
            ? MatrixOfAssortment(request.StokKodu, request.AsortiKodu, stock.Features, stock.Known)
            : MatrixOfStock(stock.Features, stock.Known);
        if (!matrix.Rows.empty()) {
            tsAsorti->Build(stock, std::move(matrix));
            return tsAsorti;
        }
    }
    if (sets)
        RaiseWarning("Stok Kodu ile eşleşmis Asorti Kaydı Bulunamadı");
    tsDinamik->Build(stock);
    return tsDinamik;
}

void TfrmComb::SetFormType(TCombinationPage* page)
{
    pcYapMatris->SetActivePage(page);
    for (TControl* button : {tbEkle.get(), tbSil.get(), tbSabitGec.get()})
        button->SetVisible(page == tsDinamik);
    tbDinamik->SetVisible(page == tsSabit);
}

void TfrmComb::DoShow()
{
    if (&Page() == tsAsorti || &Page() == TsAsorti2)
        SetCaption("Asortili Ürün Girişi");
    TKorForm::DoShow();
    FocusGrid();
}

void TfrmComb::FocusGrid()  // quantities can be typed at once
{
    TKorCompGrid& grid = Page().Grid();
    const int column = Page().FirstInputColumn;
    grid.SetFocus();
    grid.MoveTo(column, 1);
    if (!grid.CellOpen(column, 1))  // that variant has no code
        grid.NextEditableCell(column, 1);
}

void TfrmComb::tbSabitGecClick(TComponent*)
{
    tsSabit->Build(stock);
    SetFormType(tsSabit);
    FocusGrid();
}

void TfrmComb::tbDinamikClick(TComponent*)
{
    SetFormType(tsDinamik);
    FocusGrid();
}

// Whatever goes wrong here leaves the window open, with all that was typed.
void TfrmComb::btnOKClick(TComponent*)
{
    Page().Grid().ClearActiveControl();
    Chosen = Page().FillOutList();
    std::erase_if(Chosen, [](const TKombinasyonKalemRec& line) { return line.Miktar == 0 && !line.KeyValue; });
    std::vector<TVaryant> withoutCode;
    for (const TKombinasyonKalemRec& line : Chosen)
        if (line.YapKod.isEmpty())
            withoutCode.push_back(line.Degerler);
    QStringList codes = SaveConfCodes(stock.Request.StokKodu, stock.Features, withoutCode);
    for (TKombinasyonKalemRec& line : Chosen)
        if (line.YapKod.isEmpty())
            line.YapKod = codes.takeFirst();
    ModalResult = mrOk;
}

bool TfrmComb::CloseQuery()
{
    return TKorForm::CloseQuery()
        && (ModalResult == mrOk || !Page().Typed()
            || ShowMessageDialog("Çıkış için emin misiniz?", mkYesNoLoss) == mrYes);
}

static std::optional<std::vector<TKombinasyonKalemRec>> ShowCombForm(const TCombinationRequest& request)
{
    const std::unique_ptr<TfrmComb, void (*)(TfrmComb*)> form(
        TForm::New<TfrmComb>(request), [](TfrmComb* f) { f->Free(); });
    return form->ShowModal() == mrOk ? std::optional(form->Chosen) : std::nullopt;
}

static const bool combinationsOffered = (CombinationDialog() = ShowCombForm);
