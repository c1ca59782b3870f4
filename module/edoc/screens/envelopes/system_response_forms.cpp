/*
 * Sends system responses in two ways. The small window takes a tax number, an alias and the id of
 * an envelope that is not stored here, and sends a refusal for it. The list shows the received
 * envelopes that fZarfManager finds without a response and sends for all of them at once, then
 * fills itself again. Leaving a field of the small window helps the user early, but what may be
 * sent is decided in btnTamamClick.
 */
#include "module/edoc/screens/envelopes/system_response_forms.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/edoc/engine/boxes/envelope_box.h"
#include "module/edoc/engine/records/rows.h"
#include "module/edoc/engine/transport/envelope.h"
#include "module/ui/framework/modal.h"
#include "module/ui/framework/small_windows.h"
#include "platform/base/errors.h"
#include "platform/ui/questions.h"
#include "platform/ui/screen.h"

// ---- To an envelope that never came

TFrmSysResponse::TFrmSysResponse(TComponent* owner)
    : TKorForm(owner, "FrmSysResponse", {.tag = 31125, .border = bsDialog, .catalogue = 1})
{
    Position = poDesktopCenter;
    btnTamam->Default = true;
    MakeCancelButton(*btnIptal);
}

static bool IsStoredEnvelope(const QString& id)
{
    // An empty id counts as not stored, without asking the database.
    return !id.isEmpty() && edoc::Read("select 1 from tblefatzarf where zarfid = $1", {id}).Found();
}

// A taxpayer's first alias takes the place of what was typed.
void TFrmSysResponse::neAdExit(TComponent*)
{
    const QString taxNumber = neVNo->Text().trimmed();
    if (taxNumber.isEmpty())
        return;
    // "First" is by the order of the text: of the aliases urn:b and urn:a it is urn:a. A number
    // without a row brings the focus back to it, and an empty one was left alone above.
    const CachedRows user = edoc::Read(
        "select efatalias from efatcariekr where efatvergi = $1 order by efatalias limit 1", {taxNumber});
    if (user.Found())
        neAd->SetText(user.Text("efatalias"));
    else
        FocusLater(neVNo);
}

void TFrmSysResponse::neDosyaExit(TComponent*)
{
    // This window is for envelopes that are not here, so a stored one is told at once.
    if (!IsStoredEnvelope(neDosya->Text().trimmed()))
        return;
    ShowMessageDialog("Seçmiş olduğunuz zarf sistemde kayıtlı durumdadır.", mkWarning);
    FocusLater(neDosya);
}

// The branch must have exactly one of tax number and identity number. Neither or both raises a
// warning.
static QString OwnIdentifier()
{
    const TBasisClass& session = NeededSession();
    const CachedRows branch = edoc::Read("select trim(vno) vno, trim(tcno) tcno from tblsubeler where sube_kodu = $1 "
                                         "and isletme_kodu = $2",
        {session.Branch(), session.Company().IsletmeKodu});
    const QString taxNumber = branch.Text("vno"), identity = branch.Text("tcno");
    if (taxNumber.isEmpty() && identity.isEmpty())
        RaiseWarning("Vergi No veya TC Kimlik No girilmemiş");
    if (!taxNumber.isEmpty() && !identity.isEmpty())
        RaiseWarning("Vergi No veya TC Kimlik No Alanlarından Yalnızca Bir Tanesi Girilmelidir!");
    // One of the two is empty here, so joining them gives the other: "1234567890" and "" make
    // "1234567890".
    return taxNumber + identity;
}

void TFrmSysResponse::btnTamamClick(TComponent*)
{
    // The first empty field gets the focus, without a message.
    for (TKorEdit* field : {neVNo.get(), neAd.get(), neDosya.get()})
        if (field->Text().trimmed().isEmpty())
            return FocusLater(field);
    // Fetched before the input is checked, so a branch without a usable number is told before
    // anything goes out.
    const QString own = OwnIdentifier(), taxNumber = neVNo->Text().trimmed(), alias = neAd->Text().trimmed(),
                  envelope = neDosya->Text().trimmed();
    const auto refuse = [this](const char* reason, TKorEdit& field) {
        ShowMessageDialog(reason, mkWarning);
        FocusLater(&field);
    };
    // Leaving the field only warns; here the same check stops the sending.
    if (IsStoredEnvelope(envelope))
        return refuse("Girmiş olduğunuz zarf sistemde kayıtlı durumdadır.", *neDosya);
    // It is not enough that the alias exists: it must belong to this tax number, which catches one
    // left over from another number.
    if (!edoc::Read("select 1 from efatcariekr where efatalias = $1 and efatvergi = $2", {alias, taxNumber}).Found())
        return refuse("Girmiş olduğunuz alias sistemde kayıtlı değildir.", *neAd);
    // The call returns the text to be shown, and the window closes after it whatever the text
    // says.
    ShowMessageDialog(
        GetEFaturaFacade().SendSystemResponse(own, taxNumber, alias, envelope, ecRefusedByReceiver), mkWarning);
    ModalResult = mrOk;
}

// ---- To received envelopes

TSistemYanitGonder::TSistemYanitGonder(TComponent* owner)
    : TFormChild(owner, "SistemYanitGonder", {.tag = 31126, .width = 1060, .height = 520, .catalogue = 1})
{
    // Indexed by a column's Id and used only where its own width is negative. A column with an Id
    // above 7 therefore needs a width of its own or a new entry here.
    constexpr int widths[] = {310, 115, 150, 100, 150, 280, 280, 70};
    cxZarf->Editable = false;
    for (const TZarfColumn& column : fZarfManager.ZarfColumn)
        cxZarf->View().AddCol({.Field = column.Name,
            .Caption = column.Caption,
            .Width = column.Width < 0 ? widths[column.Id] : column.Width,
            .Visible = column.Visible,
            .CanMove = false,
            .Tag = column.Id});
    Fill();
    cxZarf->View().SetRows(&FTListDataSource);
}

void TSistemYanitGonder::Fill()
{
    // The data source refers to the manager's list itself, so after filling it a refresh is
    // enough.
    fZarfManager.FillList(true, Today(), Today());
    cxZarf->View().Refresh();
}

void TSistemYanitGonder::btnYanitClick(TComponent*)
{
    if (fZarfManager.ZarfList.empty())
        return;
    // The lambda ends the wait dialog before the list is filled again and problems are told.
    const TExchangeResult sent = [this] {
        const TWaitDialog wait(Msg(31127, "The system responses are being sent."), Msg(-5412, "Please wait"));
        return SendMissingSystemResponses(fZarfManager);
    }();
    // Filled again even after problems, so that the rows left are those still without a response.
    Fill();
    if (!sent.Problems.isEmpty())
        ShowMessageDialog(sent.Problems.first(std::min<qsizetype>(15, sent.Problems.size())).join('\n'), mkError);
}
