// "Zamanlanmış Görevler": the tasks with their next run, and the history of the chosen one.
#pragma once
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/grids/cx_grid.h"
#include "suite/scheduler/task_store.h"

// Shows the stored tasks in one grid and the runs of the focused task in another. A task row
// carries ready text for the grid beside the task itself, so it can be handed straight to the edit
// form. Tasks and Runs own what the grids are bound to; Load rebuilds both and is called again
// after a change.
struct TTaskListRow : TStoredTask {
    QString Kind, Repeats, Next, Last, State;
};
// Text only, as the grid shows it; nothing here leads back to the record of the run.
struct TTaskRunRow {
    QString Time, State, Seconds, Text;
};

class TGorevListesiFrm : public TFormChild {
public:
    explicit TGorevListesiFrm(TComponent* owner);
    bool NeedsFormNavigator() const override { return false; }

    // clang-format off
    Ctl<TKorvanCxGrid> grdGorevler{this, "grdGorevler", {.align = alClient, .dblclick = ON(btnDuzeltClick)}};
    Ctl<TPanel> pnlAlt{this, "pnlAlt", {.align = alBottom}};
    Ctl<TKorvanCxGrid> grdGecmis{pnlAlt, "grdGecmis", {.align = alClient}};
    Ctl<TPanel> pnlDugmeler{pnlAlt, "pnlDugmeler", {.align = alBottom}};
    Ctl<TKorBitButton> btnYeni{pnlDugmeler, "btnYeni", {.msg = 33141, .click = ON(btnYeniClick)}};
    Ctl<TKorBitButton> btnDuzelt{pnlDugmeler, "btnDuzelt", {.msg = 33142, .click = ON(btnDuzeltClick)}};
    Ctl<TKorBitButton> btnKopyala{pnlDugmeler, "btnKopyala", {.msg = 33143, .click = ON(btnKopyalaClick)}};
    Ctl<TKorBitButton> btnSil{pnlDugmeler, "btnSil", {.msg = 33144, .click = ON(btnSilClick)}};
    Ctl<TKorBitButton> btnCalistir{pnlDugmeler, "btnCalistir", {.msg = 33145, .click = ON(btnCalistirClick)}};
    Ctl<TKorBitButton> btnYenile{pnlDugmeler, "btnYenile", {.msg = 33074, .click = ON(btnYenileClick)}};
    Ctl<TKorBitButton> btnKapat{pnlDugmeler, "btnKapat", {.msg = -9540, .click = ON(btnKapatClick)}};
    // clang-format on
    std::vector<std::unique_ptr<TTaskListRow>> Tasks;
    // The grid is bound to this vector, so a change to it has to be followed by ApplyChanges.
    std::vector<std::unique_ptr<TTaskRunRow>> Runs;
private:
    void Load();
    void ShowHistory(TComponent*);
    // Raises when no row is focused, so the handlers below need no test of their own.
    const TTaskListRow& Chosen() const;
    void Edit(const TSchedulerTask& task);

    void btnYeniClick(TComponent*);
    void btnDuzeltClick(TComponent*) { Edit(Chosen()); }
    // Clone gives the copy the ID -1, so saving it adds a task instead of changing the chosen one.
    void btnKopyalaClick(TComponent*) { Edit(Chosen().Clone()); }
    void btnSilClick(TComponent*);
    void btnCalistirClick(TComponent*);
    void btnYenileClick(TComponent*) { Load(); }
    void btnKapatClick(TComponent*) { Close(); }
};
