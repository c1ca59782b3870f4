/*
 * Proposes a number and a first loading date for a revision, checks what the user made of them
 * and, once he confirms, has ReviseOrder work on the document that the form holds by reference.
 * The dialog ends with mrOk only if that succeeds; otherwise it stays open for another try.
 */
#include "module/orders/dialogs/revision_form.h"
#include "module/core/messages/catalogue.h"
#include "module/core/sql/literals.h"
#include "module/core/text/series_number.h"
#include "module/core/text/text.h"
#include "module/data/dataset/xquery.h"
#include "module/ui/framework/modal.h"
#include "module/invoice/document/checks/document_checks.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/document/numbers/number_series.h"
#include "module/invoice/params/param_record.h"
#include "module/orders/engine/revision/order_revision.h"
#include "platform/ui/questions.h"

TGnlSipRevizyon::TGnlSipRevizyon(TComponent* owner, TGnlFat& revised)
    : TKorForm(
        owner, "GnlSipRevizyon", {.tag = revised.IsSiparis() ? 32805 : 32806, .border = bsDialog, .catalogue = 1}),
      document(revised)
{
    Position = poMainFormCenter;
    MakeCancelButton(*IptalBtn);
    BaslangicTarihi->SetEditMask(GetDateEditMask());
    // A disabled date field also switches off the date check in TamamBtnClick.
    BaslangicTarihi->SetEnabled(document.Prm.SIPHERTES == 'E');
    if (BaslangicTarihi->Enabled())
        BaslangicTarihi->SetDate(FirstLoading());
    TGnlFatNo next;
    // With series in use no number is looked up, and the field gets next as it was constructed.
    if (document.Prm.FATURADA_SERI_VARMI != 'E')
        GetLastFaturaNo(document.FQuery2, '0', false, next, true, document.FAltFat);
    Numara->SetText(next);
}

QDateTime TGnlSipRevizyon::FirstLoading() const
{
    const TUstBilgiler& u = document.Ust;
    TXQuery q;
    // Min gives one row even when no line matches, so a missing date shows as null and not as an
    // empty result. The limits keep out dates beyond them: a line dated 1900-01-01 is passed over
    // and the next earliest counts.
    q.RecSQL(Sql("Select Min(IRSALIYE_TARIH) From %1 Where SUBE_KODU = %2 And STHAR_FTIRSIP = %3 And FISNO = %4 And "
                 "STHAR_ACIKLAMA = %5 And IRSALIYE_TARIH Between Date '1900-01-02' And Date '2078-12-31'",
        SqlPiece{document.IsSiparis() ? "TBLSIPATRA" : "TBLTEKLIFTRA"}, int(u.Sube), AltFatKod[u.FtIrSip],
        QString(u.FatIrs_No), QString(u.Cari.Kod)));
    return q.Fields(0).IsNull() ? QDateTime() : q.Fields(0).AsDateTime();
}

void TGnlSipRevizyon::NumaraChange(TComponent*)
{
    GetNextFaturaNo(*Numara, document.Prm.FATURADA_SERI_VARMI, document.FQuery2, document.FAltFat);
}

void TGnlSipRevizyon::NumaraExit(TComponent*)
{
    if (const QString number = Numara->Text().trimmed(); !number.isEmpty())
        Numara->SetText(NewNumber(number));
}

void TGnlSipRevizyon::TamamBtnClick(TComponent*)
{
    // Completes the number even if the field was never left, so that the checks and the revision
    // see its final form.
    NumaraExit(nullptr);
    const QString number = Numara->Text();
    // Zeros are removed from a copy: 000000 becomes empty and is refused without a query, while
    // the number itself stays whole.
    if (QString(number).remove('0').isEmpty()
        || CheckDocumentExists(document.FQuery2, document.FAltFat, number, false, {})) {
        ShowMessageDialog(Msg(3175, "The number is missing or in use."), mkWarning);
        return FocusAndSelect(Numara, true);
    }
    const QDateTime first = BaslangicTarihi->Date();
    // A blank date is refused only if the document has one to propose; without any loading date it
    // may stay blank.
    if (!first.isValid() && BaslangicTarihi->Enabled() && FirstLoading().isValid())
        return FocusAndSelect(BaslangicTarihi, true);
    if (ShowMessageDialog(Msg(2814, "The document is closed, and its") + '\n' + Msg(2815, "Go on?"), mkYesNo) != mrYes)
        return;
    const bool done = ReviseOrder(document, {number, first, chbKapaliKalemleriAktar->Checked()});
    document.FHata->Kontrol();
    if (done)
        ModalResult = mrOk;
}
