/*
 * Lets the user edit a list of date rules in a grid and hands the changed list back only when it
 * is saved. The form works on its own copy, in which the index of a rule is also its grid record.
 * Editing decides whether a cell may be changed, Edited passes the new value to the setters of the
 * rule, and ShowRule then writes the whole row again, because one change can alter other cells.
 */
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/grids/cx_grid.h"
#include "module/ui/reports/drafts/draft_forms.h"
#include <QScopeGuard>

namespace {
class TfrmKorvanRaporDinamikTarih : public TKorForm {
public:
    explicit TfrmKorvanRaporDinamikTarih(const TRaporTaslakDinamikTarihList& given);
    bool NeedsFormNavigator() const override { return false; }
    TRaporTaslakDinamikTarihList rules;
private:
    using TRule = TRaporTaslakDinamikTarih;
    void ShowRule(int record);
    void Editing(TComponent*, int record, TGridCol* col, bool& allowed);
    void Edited(TComponent*, int record, TGridCol* col);
    void KaydetClick(TComponent*);
    Ctl<TKorvanCxGrid> DataGrid{this, "DataGrid"};
    Ctl<TKorBitButton> kaydet{this, "kaydet", {.msg = -36, .click = ON(KaydetClick)}};
    Ctl<TKorBitButton> vazgec{this, "vazgec", {.msg = -365}};
    // Members are initialised in the order of their declaration, so the grid must come before its
    // view and the view before its columns.
    TGridView& view = DataGrid->View();
    TGridCol& field = view.AddCol({.Field = "Description", .Caption = Msg(-6800, "Field"), .Width = 170});
    TGridCol& date = view.AddCol({.Field = "DatePolicy",
        .Caption = Msg(-6801, "Date rule"),
        .Kind = gcDropDown,
        .Width = 170,
        .Editable = true});
    TGridCol& day = view.AddCol(
        {.Field = "DayPolicy", .Caption = Msg(-6802, "Day rule"), .Kind = gcDropDown, .Width = 120, .Editable = true});
    TGridCol& constant = view.AddCol(
        {.Field = "ConstValue", .Caption = Msg(-2126, "Constant"), .Kind = gcInteger, .Width = 100, .Editable = true});
};

TfrmKorvanRaporDinamikTarih::TfrmKorvanRaporDinamikTarih(const TRaporTaslakDinamikTarihList& given)
    : TKorForm(
        nullptr, "frmKorvanRaporDinamikTarih", {.tag = -6803, .width = 610, .height = 280, .border = bsSizeToolWin}),
      rules(given)
{
    Position = poDesktopCenter;
    vazgec->Cancel = true;
    vazgec->ModalResult = mrCancel;
    DataGrid->SaveLayoutEnable = DataGrid->Adjustable = false;
    DataGrid->OnEditing = Method(this, &TfrmKorvanRaporDinamikTarih::Editing);
    DataGrid->OnEdited = Method(this, &TfrmKorvanRaporDinamikTarih::Edited);
    // The choices follow the order of the enumeration, because Edited takes the index of a choice
    // as the policy.
    for (int policy = dtpNone; policy <= dtpToday; policy++)
        date.Choices += TRule::DatePolicyToString(TDatePolicy(policy));
    // dpConst is not offered, as Edited sets it when the date rule names a day. The order must
    // match the array there.
    for (const TDayPolicy policy : {dpNone, dpPozitif, dpNegative})
        day.Choices += TRule::DayPolicyToString(policy);
    for (int record = 0; record < int(rules.size()); record++)
        ShowRule(record);
}

void TfrmKorvanRaporDinamikTarih::ShowRule(int record)
{
    const TRule& rule = rules[size_t(record)];
    TMemoryRows& rows = DataGrid->Memory();
    rows.Set(record, field, rule.Description + (rule.KisitLbIndx >= 0 && rule.Tag ? " - 2" : ""));
    rows.Set(record, date, TRule::DatePolicyToString(rule.DatePolicy()));
    rows.Set(record, day, TRule::DayPolicyToString(rule.DayPolicy()));
    rows.Set(record, constant, rule.ConstValue() ? rule.ConstValue() : QVariant());
    view.Refresh();
}

void TfrmKorvanRaporDinamikTarih::Editing(TComponent*, int record, TGridCol* col, bool& allowed)
{
    const TRule& rule = rules[size_t(record)];
    // Where the date rule names a day, the day rule is fixed and only the constant stays open.
    if (col == &day)
        allowed = rule.DatePolicy() != dtpNone && !rule.NamesADay();
    else if (col == &constant)
        allowed = rule.DayPolicy() != dpNone;
}

void TfrmKorvanRaporDinamikTarih::Edited(TComponent*, int record, TGridCol* col)
{
    TRule& rule = rules[size_t(record)];
    const QVariant value = view.Value(record, *col);
    // A text that is not among the choices gives -1 and so falls back to the first choice, which
    // is no rule.
    const qsizetype choice = std::max<qsizetype>(col->Choices.indexOf(value.toString()), 0);
    if (col == &date)
        rule.SetDatePolicy(TDatePolicy(choice));
    else if (col == &day)
        rule.SetDayPolicy(std::array{dpNone, dpPozitif, dpNegative}.at(size_t(choice)));
    else
        rule.SetConstValue(value.toInt());
    // A new date policy has just reset the day policy to dpNone, which would keep the constant
    // locked. Setting dpConst again on later edits leaves the constant alone.
    if (rule.NamesADay())
        rule.SetDayPolicy(dpConst);
    // The row shows what the setter kept: 45 typed for a day of the week appears as 7, and a
    // negative number gives way to the former constant.
    ShowRule(record);
}

void TfrmKorvanRaporDinamikTarih::KaydetClick(TComponent*) { ModalResult = mrOk; }
}

bool ShowDinamikTarihForm(TRaporTaslakDinamikTarihList& rules)
{
    auto* form = TForm::New<TfrmKorvanRaporDinamikTarih>(rules);
    // Runs on both ways out, after the rules have been copied from the form.
    const auto free = qScopeGuard([&] { form->Free(); });
    if (form->ShowModal() != mrOk)
        return false;
    rules = form->rules;
    return true;
}
