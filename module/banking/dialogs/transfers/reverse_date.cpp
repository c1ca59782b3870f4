/*
 * Takes a day, typed or picked from the days of the fitting transfers, and leaves it in FRetTarih,
 * which counts only after mrOk because a refused attempt writes it too.
 */
#include "module/banking/dialogs/transfers/reverse_date.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/ui/framework/modal.h"

TFrmTersKayTar::TFrmTersKayTar(TComponent* owner, const QDateTime& proposed, const QString& restriction)
    : TKorForm(owner, "FrmTersKayTar", {.tag = 34040, .border = bsDialog, .catalogue = 1}), FRehKisit(restriction)
{
    Tarih->SetEditMask(GetDateEditMask());
    Tarih->SetDate(proposed);
    // The button comes from the .button option of Tarih, so there is no member for it and it is
    // found by name.
    static_cast<TControl*>(FindComponent("NRTarih"))->OnClick = Method(this, &TFrmTersKayTar::NRTarihClick);
    MakeCancelButton(*BtnIptal);
}

void TFrmTersKayTar::NRTarihClick(TComponent*)
{
    FocusLater(Tarih);
    TPickerRequest days{.columns = {{"BNKOPTARIH", "#34041"}}, .caption = Msg(37, 355, "Operation date")};
    TXQuery q;
    // Grouping lists a day once, however many transfers it has, with the newest first.
    for (q.RecSQL(Sql("Select TOP 100 BNKOPTARIH From BNKLOGTRA Where %1 Group By BNKOPTARIH Order By BNKOPTARIH Desc",
             SqlPiece{FRehKisit}));
         !q.Eof(); q.Next())
        days.rows.push_back({DateText(q.Fields(0).AsDateTime())});
    if (const auto day = ShowTablePicker(days))
        Tarih->SetDate(ParseDate(day->Key()).value_or(EmptyDate()));
}

void TFrmTersKayTar::BtnTamamClick(TComponent*)
{
    FRetTarih = Tarih->Date();
    // The warning leaves the handler, so ModalResult stays unset and the dialog remains open.
    if (!FRetTarih.isValid()) {
        FocusLater(Tarih);
        RaiseWarning(GetModuleMessageText(-2577));
    }
    ModalResult = mrOk;
}
