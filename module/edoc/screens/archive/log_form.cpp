/*
 * Shows the log of e-archive invoices for a range of days, newest time stamp first. The
 * constructor sets the days and the columns, and LoadList turns the controls into one query
 * whenever it is called. Without the checkbox ticked the query is held to the session's own
 * branch.
 */
#include "module/edoc/screens/archive/log_form.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"

TEArsivLogKayitlariForm::TEArsivLogKayitlariForm(TComponent* owner)
    : TWorkingForm(owner, "EArsivLogKayitlariForm", {.tag = 30433, .width = 1000, .height = 520, .catalogue = 1})
{
    ShowDaysAround(*dtBaslangic, *dtBitis);
    chbSubeler->SetVisible(NeededSession().Company().MerkezMi);
    TKorvanGrid2& list = *cxEArsivLog;
    list.StrColumns = {{"Şube Kodu", "SUBE_KODU", 80}, {"Fatura Numarası", "GIB_FATIRS_NO", 150},
        {"Kayıt Tarihi", "KAYIT_TARIHI", 130}, {"UUID", "UUID", 250}, {"Açıklama", "ACIKLAMA", 340}};
    list.StrColumns.push_back({.Title = "Tipi", .DataField = "TIP", .ColVisible = false});
    list.CustomColumnsEnabled = false;
    list.InitGrid2();
}

void TEArsivLogKayitlariForm::LoadList()
{
    // The end is exclusive so that the whole last day counts: 1 to 3 March becomes from 1 March
    // 00:00 to before 4 March 00:00.
    ShowRows(*cxEArsivLog,
        Sql("SELECT * FROM TBLEARSIVLOG WHERE KAYIT_TARIHI >= %1 AND KAYIT_TARIHI < %2 %3 "
            "ORDER BY TIME_STAMP DESC",
            dtBaslangic->Date().startOfDay(), dtBitis->Date().addDays(1).startOfDay(),
            SqlPiece{chbSubeler->Checked() ? QString() : Sql("AND SUBE_KODU = %1", NeededSession().Branch())}));
}
