// "Zamanlanmış Görev": when a task runs, with which values, and who hears of it.
#pragma once
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/grids/cx_grid.h"
#include "module/ui/schedule/task.h"
#include "platform/ui/controls/date.h"
#include "platform/ui/controls/list.h"

// Declares the window that edits one scheduled task and the function that opens it. The form keeps
// a copy of the task it is constructed with, and its private methods share that copy and the
// controls, so none of them takes a task as argument. EditTask's result matters to its caller: the
// task list reads the stored tasks again only when it is true.
bool EditTask(const TSchedulerTask& task);  // true: it is stored
QString RecurrenceText(TNotificationRecurrenceType type);

// A row for one parameter. param is borrowed: the row must go before the parameter does, and a
// vector of parameters that grows may move them and leave this pointer dangling.
struct TTaskParamRow {
    TScheduleTaskParam* param;
    QString Caption, Value;
};

class TGorevFrm : public TKorForm {
public:
    explicit TGorevFrm(const TSchedulerTask& edited);
    bool NeedsFormNavigator() const override { return false; }

    // clang-format off
    Ctl<TGroupBox> grpGorev{this, "grpGorev", {.msg = 33111, .align = alTop}};
    // Controls are constructed in the order of their declaration and are given their parent, so a
    // parent has to stay above its children.
    Ctl<TEdit> Baslik{grpGorev, "Baslik", {.label = 33112, .chars = 70, .max = 100}};
    Ctl<TEdit> Mesaj{grpGorev, "Mesaj", {.label = 33113, .chars = 70, .max = 1000}};
    Ctl<TComboBox> Cikti{grpGorev, "Cikti", {.label = 33114, .chars = 12}};
    Ctl<TCheckBox> Etkin{grpGorev, "Etkin", {.msg = 33115}};
    Ctl<TPanel> pnlOrta{this, "pnlOrta", {.align = alTop}};
    Ctl<TGroupBox> grpZaman{pnlOrta, "grpZaman", {.msg = 33116, .align = alLeft}};
    Ctl<TDateTimePicker> Tarih{grpZaman, "Tarih", {.label = 33117}};
    Ctl<TDateTimePicker> Saat{grpZaman, "Saat", {.label = 33118}};
    Ctl<TDateTimePicker> Bitis{grpZaman, "Bitis", {.label = 33119}};
    Ctl<TComboBox> Tekrar{grpZaman, "Tekrar", {.label = 33120, .chars = 20, .change = ON(TekrarChange)}};
    Ctl<TKorEdit> Aralik{grpZaman, "Aralik", {.label = 33121, .chars = 5, .max = 4}};
    Ctl<TEdit> Gunler{grpZaman, "Gunler", {.label = 33122, .chars = 20, .max = 100}};
    Ctl<TGroupBox> grpAlicilar{pnlOrta, "grpAlicilar", {.msg = 33123, .align = alClient}};
    Ctl<TEdit> Kullanicilar{grpAlicilar, "Kullanicilar", {.label = 33124, .chars = 30}};
    Ctl<TEdit> Adresler{grpAlicilar, "Adresler", {.label = 33125, .chars = 30, .max = 500}};
    Ctl<TCheckBox> Bildirimle{grpAlicilar, "Bildirimle", {.msg = 33108}};
    Ctl<TCheckBox> EPostayla{grpAlicilar, "EPostayla", {.msg = 33126}};
    Ctl<TCheckBox> SmsIle{grpAlicilar, "SmsIle", {.msg = 33127}};
    Ctl<TPanel> pnlTarihler{this, "pnlTarihler", {.at = {0, 2000, 0, 28}, .align = alTop}};
    Ctl<TLabel> lblTarihler{pnlTarihler, "lblTarihler", {.msg = 33153, .at = {16, 6, 700, 20}}};
    Ctl<TKorvanCxGrid> grdParametreler{this, "grdParametreler", {.align = alClient}};
    Ctl<TPanel> pnlDugmeler{this, "pnlDugmeler", {.align = alBottom}};
    Ctl<TKorBitButton> btnAlicilar{pnlDugmeler, "btnAlicilar", {.msg = 33128, .click = ON(btnAlicilarClick)}};
    Ctl<TKorBitButton> btnKaydet{pnlDugmeler, "btnKaydet", {.msg = 26048, .click = ON(btnKaydetClick)}};
    Ctl<TKorBitButton> btnIptal{pnlDugmeler, "btnIptal", {.msg = 33129}};
    // clang-format on
private:
    void ShowTimes();
    void ShowRecipients();
    void ShowParams();
    void TakeEntries();
    TNotificationRecurrenceType Recurrence() const;

    void TekrarChange(TComponent*);
    void ParamEditing(TComponent*, int record, TGridCol*, bool& allowed);
    void ParamEdited(TComponent*, int record, TGridCol*);
    void ParamButton(TComponent*, int record, TGridCol*);
    void btnAlicilarClick(TComponent*);
    void btnKaydetClick(TComponent*);

    // A copy by value: what is changed here does not reach the caller's task, which may be a row
    // of the task list.
    TSchedulerTask task;
    // Held by pointer, so a row keeps its address while the vector grows. Standing below task, the
    // rows are also destroyed before it.
    std::vector<std::unique_ptr<TTaskParamRow>> params;
};
