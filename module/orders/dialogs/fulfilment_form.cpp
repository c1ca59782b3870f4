/*
 * Two windows form a question and its answer. The first takes a stock, a variant, a depot and a
 * date, refuses an unknown stock, then opens the second and closes itself. The second builds a
 * planning report when its list button is clicked and reads the result into a grid of totals and a
 * grid of order lines. One column table per grid drives both the grid's columns and the select
 * list, so the two can't drift apart.
 */
#include "module/orders/dialogs/fulfilment_form.h"
#include "module/core/format/dates.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/invoice/document/form_helpers.h"
#include "module/stock/order_fulfilment.h"
#include "platform/ui/questions.h"
#include "platform/ui/screen.h"

const TPickerDef FulfilmentStocks{"STSABIT", {{"STOK_KODU", "#500"}, {"STOK_ADI", "#1575"}}, "#500"};
// Unlike the stock list, this one carries a condition, so depots of other branches are not
// offered.
const TPickerDef FulfilmentDepots{
    "STOKDP", {{"DEPO_KODU", "#508"}, {"DEPO_ISMI", "#731"}}, "#508", "SUBE_KODU = k_sube()"};

namespace {
// One grid column. The value is both an SQL expression in the select list and the key by which the
// grid column is found again, so it may be a calculation such as MUS_SIP_MIK - SEVK_MIK, but must
// be unique within its table.
struct TFulfilmentColumn {
    const char* value;
    int title, width;
    // Entries that name no kind are quantities: read as floats and shown in the ndstMiktar format.
    TGridColKind kind = gcFloat;
};
using TFulfilmentColumns = std::vector<TFulfilmentColumn>;

// DEPO_BAK is no column of the report table. It comes from the subquery that BitBtn1Click adds to
// the From part.
const TFulfilmentColumns kSummaryColumns{{"MUS_SIP_MIK", 683, 80}, {"SEVK_MIK", 2638, 90}, {"YUKLE_MIK", 2639, 90},
    {"MUS_TES_MIK", 2640, 80}, {"SEVKSON_STOK_BAK", 2641, 140}, {"MUS_SIP_MIK - SEVK_MIK", 2642, 122},
    {"SONRA_GIRIS", 2643, 90}, {"TESLIM_ET", 2644, 110}, {"SONRA_TESLIM_ET", 2645, 110}, {"MUSTERI_SIP_BAK", 2646, 110},
    {"DEPO_BAK", 2647, 90}, {"KALAN_STOK_BAK", 2648, 104}};
const TFulfilmentColumns kDetailColumns{{"SIPNO", 2649, 142, gcText}, {"SIPTAR", 2650, 90, gcDate},
    {"TESTAR", 519, 110, gcDate}, {"CARI_KODU", 943, 94, gcText}, {"CARI_ISIM", 2652, 130, gcText},
    {"MUS_SIP_MIK", 683, 76}, {"SEVK_MIK", 2638, 92}, {"YUKLE_MIK", 2639, 84}, {"MUS_TES_MIK", 2640, 74},
    {"TESLIM_ET", 2644, 112}, {"SONRA_TESLIM_ET", 2645, 112}, {"MUS_SIP_MIK - MUS_TES_MIK", 2651, 70},
    {"KALAN_STOK_BAK", 2648, 98}};

void AddFulfilmentColumns(TKorvanCxGrid& grid, const TFulfilmentColumns& columns)
{
    grid.SaveLayoutEnable = false;
    for (const TFulfilmentColumn& each : columns) {
        grid.View().AddCol(
            {.Field = each.value, .Caption = InvoiceText(each.title), .Kind = each.kind, .Width = each.width});
        if (each.kind == gcFloat)
            grid.SetNumberKind(*grid.View().FindCol(each.value), ndstMiktar);
    }
}

// Needs AddFulfilmentColumns to have run with the same columns, as the result of FindCol is
// dereferenced. The text in from goes into the statement as raw SQL, with its Where and Order By,
// so callers put their values through Sql first.
void ShowFulfilment(TKorvanCxGrid& grid, const TFulfilmentColumns& columns, const QString& from)
{
    QStringList values;
    for (const TFulfilmentColumn& each : columns)
        values += each.value;
    TXQuery q;
    q.RecSQL(Sql("Select %1 From %2", SqlPiece{values.join(", ")}, SqlPiece{from}));
    // Rows are set by index, so without this a shorter result would leave rows of the previous
    // click below it.
    grid.Memory().Clear();
    // The counter i starts again for each row, because field n of the result belongs to entry n of
    // the column table.
    for (int row = 0; !q.Eof(); q.Next(), row++)
        for (int i = 0; const TFulfilmentColumn& each : columns) {
            const TField& field = q.Fields(i++);
            grid.Memory().Set(row, *grid.View().FindCol(each.value),
                each.kind == gcFloat      ? QVariant(field.AsFloat())
                    : each.kind == gcDate ? GridValue(field.AsDateTime())
                                          : QVariant(field.AsString()));
        }
    grid.ApplyChanges();
}
}

TFrmSipKarDur::TFrmSipKarDur(TComponent* owner, const TFulfilmentQuestion& question)
    : TKorForm(owner, "FrmSipKarDur", {.width = 1296, .height = 500, .catalogue = 1}), question(question)
{
    SetCaption("Sipariş Karşılama Durumu - " + question.stock);
    // Both ends of the range start at the depot asked for: depot 3 gives 3 to 3, and 0 gives 0 to
    // 0, which means all depots.
    for (TKorEdit* depot : {Depo__1.get(), Depo__2.get()}) {
        depot->TypeOfField = taInteger;
        depot->SetText(QString::number(question.depot));
    }
    // The two DepoReh buttons are made by the edits and have no member of their own, so they are
    // looked up by the names given in the header.
    for (const char* part : {"Depo__1", "Depo__2", "DepoReh1", "DepoReh2"})
        static_cast<TControl*>(FindComponent(part))->SetEnabled(NeededSession().Company().LocalDepo == 'E');
    BitBtn1->Default = BitBtn2->Cancel = true;
    AddFulfilmentColumns(*SevkIcmalGrid, kSummaryColumns);
    AddFulfilmentColumns(*SevkDetayGrid, kDetailColumns);
}

TFrmSipKarDur* TFrmSipKarDur::FrmSipKarDurCreate(TComponent* owner, const TFulfilmentQuestion& question)
{
    auto* form = New<TFrmSipKarDur>(owner, question);
    form->Show();
    return form;
}

void TFrmSipKarDur::DoClose(TCloseAction& action)
{
    // The window frees itself on closing, so callers of FrmSipKarDurCreate don't delete it.
    action = caFree;
    TKorForm::DoClose(action);
}

// Stock, variant and date stay those of the question; only the depots can change between clicks.
// The report is built first because both queries read its tables.
void TFrmSipKarDur::BitBtn1Click(TComponent*)
{
    const int first = Depo__1->AsInteger(), last = Depo__2->AsInteger(), branch = NeededSession().Branch();
    BuildPlanningReport({.StokKodu = question.stock,
        .YapKod = question.variant,
        .IlkDepo = first,
        .SonDepo = last,
        .SinirTarihi = question.dueBy,
        .IlkSube = branch,
        .SonSube = branch});
    // The sum without grouping yields exactly one row, so joining it neither drops nor repeats
    // report rows. With depots 0 to 5 the range becomes 1 to 5, or the total under 0 would be
    // counted on top of the single depots. With last 0 it is 0 to 0, the total alone.
    ShowFulfilment(*SevkIcmalGrid, kSummaryColumns,
        Sql("PLANLAMA_RAPORU_ICMAL, (Select Coalesce(Sum(TOP_GIRIS_MIK - TOP_CIKIS_MIK), 0) As DEPO_BAK From TBLSTOKPH "
            "Where SUBE_KODU = %1 And DEPO_KODU Between %2 And %3 And STOK_KODU = %4) DEPOLAR Where STOK_KODU = %4",
            branch, last > 0 ? std::max(first, 1) : 0, last, question.stock));  // warehouse 0 is the sum of all
    // The left join keeps order lines whose customer has no row in TBLCASABIT.
    ShowFulfilment(*SevkDetayGrid, kDetailColumns,
        Sql("PLANLAMA_RAPORU_DETAY Left Join TBLCASABIT On CARI_KOD = CARI_KODU Where STOK_KODU = %1 "
            "Order By SIPTAR, SIPNO",
            question.stock));
}

// ---- The question

static bool IsStockOfBranch(const QString& code)
{
    return TXQuery().RecSQL(Sql("Select 1 From STSABIT Where STOK_KODU = %1", code));
}

TSipKarDurSorgulama::TSipKarDurSorgulama(TComponent* owner)
    : TKorForm(owner, "SipKarDurSorgulama", {.tag = 3348, .border = bsDialog, .catalogue = 1})
{
    const TG_VClass& company = NeededSession().Company();
    dbEsnekYapilandirma->SetStokKoduCtrl(editStokKodu);
    dbEsnekYapilandirma->SetVisible(company.EsnekYap);
    grpYap->SetVisible(company.EsnekYap);
    for (const char* part : {"editDepoKodu", "editDepoKodu_L", "rehDepoKodu"})
        static_cast<TControl*>(FindComponent(part))->SetVisible(company.LocalDepo == 'E');
    editDepoKodu->TypeOfField = taInteger;
    btnTamam->Default = true;
    sipTeslimTarih->SetEditMask(GetDateEditMask());
    sipTeslimTarih->SetDate(Today());
}

TForm* TSipKarDurSorgulama::FormOlustur(TComponent& owner)
{
    // The focused field is read before the new form is shown, since that form then becomes the
    // active one. Its text is proposed only if it is an existing stock code, so a click from a
    // date or a name leaves the field blank.
    const TForm* active = Screen().ActiveForm();
    const auto* field = active ? dynamic_cast<const TTextControl*>(active->ActiveControl()) : nullptr;
    const QString proposed = field ? field->Text().trimmed() : QString();
    auto* form = New<TSipKarDurSorgulama>(&owner);
    if (IsStockOfBranch(proposed))
        form->editStokKodu->SetText(proposed);
    form->Show();
    return form;
}

void TSipKarDurSorgulama::DoClose(TCloseAction& action)
{
    action = caFree;
    TKorForm::DoClose(action);
}

void TSipKarDurSorgulama::btnTamamClick(TComponent*)
{
    const QString stock = editStokKodu->Text().trimmed();
    if (!IsStockOfBranch(stock)) {
        ShowMessageDialog(Msg(32801, "There is no stock with this code."), mkWarning);
        return FocusAndSelect(editStokKodu, true);
    }
    // The owner is passed on instead of this form, which closes next and would take a window it
    // owned down with it.
    TFrmSipKarDur::FrmSipKarDurCreate(
        Owner(), {stock, dbEsnekYapilandirma->GetYapKod(), editDepoKodu->AsInteger(), sipTeslimTarih->Date()});
    Close();
}
