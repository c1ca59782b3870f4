/*
 * Lets the user choose the sorting of a list and keeps it among the user's values. OK stores the
 * full state of the control and the order text made from it. ReadSiralamaOrder builds the text
 * again from the kept state without a dialog, and AskSiralamaOrder shows the dialog and returns
 * its text.
 */
#include "module/dispatch/dialogs/sort_form.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/ui/framework/modal.h"
#include "module/ui/framework/user_values.h"
#include "platform/ui/questions.h"

// Reading and writing have to use the same key, or a kept sorting is not found again.
static const char* const kSortingKey = "1.0";

TfrmSiralaKisit::TfrmSiralaKisit(TComponent* owner, TListSorting given)
    : TKorForm(owner, "frmSiralaKisit", {.tag = 3107, .width = 560, .height = 440, .catalogue = 1}),
      sorting(std::move(given))
{
    Position = poMainFormCenter;
    btnTamam->SetKorButtonType(kbtnOk);
    TXQuery columns;
    // The condition is never true: the query brings the columns of the view but no rows.
    columns.RecSQL(Sql("Select * From %1 Where 1 = 2", SqlPiece{sorting.view}));
    vkSevk->Activate(&columns, {}, sorting.alias);
    vkSevk->SetShowWhereTab(false);
    if (const QString kept = TUserValues::Read(kSortingKey, sorting.fullKey); !kept.isEmpty())
        vkSevk->SetFullData(kept);
}

void TfrmSiralaKisit::btnTamamClick(TComponent*)
{
    TUserValues::Write(kSortingKey, sorting.fullKey, vkSevk->FullData());
    TUserValues::Write(kSortingKey, sorting.sqlKey, SiralamaCumle());
    ModalResult = mrOk;
}

QString ReadSiralamaOrder(const TListSorting& sorting)
{
    const QString kept = TUserValues::Read(kSortingKey, sorting.fullKey);
    // Without a kept sorting the order is empty, and the view is not queried.
    if (kept.isEmpty())
        return {};
    TXQuery columns;
    columns.RecSQL(Sql("Select * From %1 Where 1 = 2", SqlPiece{sorting.view}));
    TKisit builder;
    builder.Activate(columns, {}, sorting.alias);
    builder.SetFullData(kept);
    return builder.OrderTxt();
}

QString AskSiralamaOrder(TComponent* owner, const TListSorting& sorting)
{
    const auto dialog = NewDialog<TfrmSiralaKisit>(owner, sorting);
    dialog->ShowModal();
    return dialog->SiralamaCumle();
}
