/*
 * Shows the stored answer to one invoice in read-only fields and offers to delete it or to return
 * it to the drafts. The constructor calls Load, which fills the fields and sets FYanitId; the
 * visibility of the buttons is worked out from that id, so loading has to come first. Both buttons
 * go through Change, which asks, runs the given engine function on FYanitId, keeps its result in
 * FUpdated and closes the form.
 */
#include "module/edoc/screens/answers/answer_view_form.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/rights/program_rights.h"
#include "module/edoc/engine/answers/stored_answers.h"
#include "module/edoc/engine/records/envelope_records.h"
#include "module/edoc/engine/records/rows.h"
#include "module/edoc/engine/records/texts.h"
#include "platform/ui/questions.h"

// Each action has its own number for the date lock, so one can be locked while the other stays
// open.
static constexpr TProgramNo kDeletionRight{1, 95}, kResendingRight{1, 96};

TYanitGoruntulemeForm::TYanitGoruntulemeForm(
    TComponent* owner, const QString& gibFatirsNo, const QString& faturaId, const QString& ftirsip)
    : TKorForm(owner, "YanitGoruntulemeForm", {.tag = 31634, .border = bsToolWindow, .catalogue = 1})
{
    Position = poMainFormCenter;
    // Goes through whatever the three groups contain, so an edit field added to one of them later
    // becomes read-only without further code. Controls that are not edits are skipped by the cast.
    for (TGroupBox* group : {grpFatura.get(), grpYanit.get(), grpKullanici.get()})
        for (TControl* control : group->Controls())
            if (auto* field = dynamic_cast<TCustomEdit*>(control))
                field->SetReadOnly(true);
    for (TMemo* memo : {CariIsim.get(), YanitZarfDurumu.get()})
        memo->SetHeight(44);
    ResmiBelgeNo->SetText(gibFatirsNo);
    // Every kind other than "2" is read as "1", an empty one included.
    Load(faturaId, ftirsip == "2" ? "2" : "1");
    // The date lock is checked only if the state of the answer allows the action, because && stops
    // at the first false.
    btnYanitSil->SetVisible(CanDeleteResponse(FYanitId) && CheckDateLockForDate(kDeletionRight, poOther));
    btnYanitTekrarGonder->SetVisible(CanResendResponse(FYanitId) && CheckDateLockForDate(kResendingRight, poOther));
    // Depends on the two lines above; with neither action on offer the whole panel goes, so no
    // empty strip remains.
    pnlActions->SetVisible(btnYanitSil->Visible() || btnYanitTekrarGonder->Visible());
}

void TYanitGoruntulemeForm::Load(const QString& uuid, const QString& kind)
{
    const CachedRows row = edoc::Read(
        "select * from yanitbazlifat_rap where fatura_id = $1 and ftirsip = $2", {uuid, kind});
    // Without a row the number is cleared as well, and FYanitId stays empty for the checks that
    // follow in the constructor.
    if (!row.Found())
        return ResmiBelgeNo->SetText({});
    const QString taxNumber = row.Text("CARI_VERGINUMARASI");
    const int status = row.Integer("YANIT_ZARF_DURUMU");
    FYanitId = row.Text("YANITID");
    ResmiBelgeNo->SetText(row.Text("GIB_FATIRS_NO"));
    FaturaId->SetText(row.Text("FATURA_ID"));
    FaturaZarfId->SetText(row.Text("FATURA_ZARFID"));
    FaturaTarihi->SetText(DateText(row.Date("FATURA_TARIH")));
    CariIsim->SetText(row.Text("CARI_ISIM"));
    // A party without a tax number is shown by its CARI_TCKIMLIKNO instead.
    VergiNo->SetText(taxNumber.isEmpty() ? row.Text("CARI_TCKIMLIKNO") : taxNumber);
    Durumu->SetText(AnswerText(row.Text("DURUM")));
    YanitId->SetText(FYanitId);
    YanitZarfId->SetText(row.Text("YANIT_ZARFID"));
    // Status 0 leaves the field blank. Otherwise number and explanation are joined: 12 with the
    // text "abc" gives "12 - abc".
    if (status != 0)
        YanitZarfDurumu->SetText(QString::number(status) + " - " + row.Text("YANIT_ZARF_ACIKLAMA"));
    KayitYapanKull->SetText(row.Text("KAYITYAPANKUL"));
    // A zero date means that none was recorded, so the field stays blank.
    if (!IsZeroDate(row.Date("KAYITTARIHI")))
        KayitTarihi->SetText(DateText(row.Date("KAYITTARIHI")));
}

void TYanitGoruntulemeForm::Change(const QString& question, bool (*change)(const QString& answerId))
{
    if (ShowMessageDialog(question, mkYesNo) != mrYes)
        return;
    // The form closes whether or not the change succeeded, since its fields may no longer match
    // what is stored. A caller learns the outcome from FUpdated, which stays false if the user
    // says no.
    FUpdated = change(FYanitId);
    Close();
}

void TYanitGoruntulemeForm::btnYanitSilClick(TComponent*)
{
    Change("Gönderilmiş Uygulama Yanıtı Silinecektir, Emin misiniz?", DeleteSentAnswer);
}

void TYanitGoruntulemeForm::btnYanitTekrarGonderClick(TComponent*)
{
    Change("Gönderilmiş Uygulama Yanıtı Tekrar Gönderilmek Üzere Düzenlenecektir, Emin misiniz?", ReturnAnswerToDrafts);
}
