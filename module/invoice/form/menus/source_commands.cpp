// From an order or offer to its other revisions, and to a stock by its producer's code.
#include "module/core/sql/literals.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/document/links/revisions.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/form/header/document_choice.h"
#include "module/invoice/form/menus/form_menus.h"
#include "module/ui/controls/table_picker.h"

namespace {
// A revision names the one before it in S_YEDEK1, unless it is kept as a backup.
template <bool next> void OpenRevision(TMenuContext& d)
{
    TFormAcInfo request{.GnlFatNo = RevisionBeside(d.header, next), .CariKod = d.header.Cari.Kod};
    if (TXQuery& q = *d.form.Query2; request.GnlFatNo.isEmpty()) {
        if (!q.RecSQL(Sql("Select FATIRS_NO,CARI_KODU From %1 Where %2 = %3 And FTIRSIP = %4",
                SqlPiece{AltFatUstKaynak[d.kind]}, SqlPiece{next ? "S_YEDEK1" : "FATIRS_NO"},
                next ? QString(d.header.FatIrs_No) : QString(d.header.RevisedOrder()), AltFatKod[d.kind])))
            return d.form.Report(Msg(22306, "That revision no longer exists."));
        request = {.GnlFatNo = q.Fields(0).AsString(), .CariKod = q.Fields(1).AsString()};
    }
    if (d.form.Choice->LeaveDocument())
        d.form.FormReFresh(&request);
}

void UreticiKodRehClick(TMenuContext& d)
{
    TPickerRequest request{.table = "STSABIT",
        .columns = {{"STOK_KODU", "#500"}, {"URETICI_KODU", "#22307"}, {"STOK_ADI", "#1575"}},
        .caption = Msg(22307, "Producer code")};
    request.restriction.And("URETICI_KODU <> ''");
    if (const auto chosen = ShowTablePicker(request)) {
        FocusAndSelect(d.form.Kod, true);
        d.form.Kod->InsertText(chosen->Key(), TInsert::Pasted);
    }
}

const TFormActions sourceActions{{"ncekiSipari1", OpenRevision<false>}, {"SonrakiSipari1", OpenRevision<true>},
    {"UreticiKodReh", UreticiKodRehClick}};
}
