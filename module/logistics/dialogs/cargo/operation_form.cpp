/*
 * Sends an invoice or waybill to a carrier and shows what the carrier answers. The number and
 * customer on the form identify the document together, and FindDocumentCustomer keeps them in
 * step. FFatirsTip, set by the radio group, decides the SQL clause, the captions and the letter
 * under which the document is recorded. The button's handler finds the document, turns away one
 * that was sent before and loads it. Send then asks for the login, calls the service, logs a
 * success, shows the answer and prints the label if wanted.
 */
#include "module/logistics/dialogs/cargo/operation_form.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/scope.h"
#include "module/core/text/text.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/document.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/numbers/number_queries.h"
#include "module/invoice/params/param_record.h"
#include "module/logistics/dialogs/cargo/login_form.h"
#include "module/logistics/dialogs/cargo/progress_form.h"
#include "module/logistics/engine/cargo/cargo_manager.h"
#include "module/logistics/engine/cargo/cargo_xml.h"
#include "module/ui/controls/range_fields.h"
#include "module/ui/designs/design_library.h"
#include "module/ui/framework/modal.h"
#include "platform/system/suite_libraries.h"

TFrmKargoOperasyon::TFrmKargoOperasyon(TComponent* owner, const TCargoDocument& document)
    : TKorForm(owner, "FrmKargoOperasyon", {.tag = 37407, .width = 760, .height = 560, .catalogue = 1}),
      FFatirsTip(document.pFatTip), FBasimYapilsin(document.pBasimYapilsin)
{
    Position = poOwnerFormCenter;
    cbKargoAd->SetStyle(csDropDownList);
    cbKargoAd->Items.SetText(CargoCompanyCaptions().join('\n'));
    // Send casts the index back to TCargoCompany, so the captions have to follow the order of that
    // enumeration.
    cbKargoAd->SetItemIndex(document.pCargoComp);
    rGrpFatTip->Items.Add("İrsaliye");
    rGrpFatTip->Items.Add("Fatura");
    rGrpFatTip->SetColumns(2);
    rGrpFatTip->ShowItemIndex(FFatirsTip == afSFat);
    FatirsNo->SetText(document.pBelgeNo);
    edtCariKod->SetText(document.pCariKod);
    edtCariKod->SetReadOnly(true);
    edtCariKod->SetEnabled(false);
    mXMLAciklama->SetReadOnly(true);

    // The picker button and the label of the number are reached by names derived from FatirsNo, so
    // renaming that edit means changing both strings.
    auto& picker = dynamic_cast<TRehberBtn&>(*FindComponent("RehBtnFatirsNo"));
    picker.SetHint("Fatura/Siparis/Irsaliye Rehberi");
    picker.OnClick = Method(this, &TFrmKargoOperasyon::RehBtnFatirsNoClick);
    auto& label = dynamic_cast<TKorLabel&>(*FindComponent("FatirsNo_L"));
    label.KorFormLink().ModulNo = 1;
    // Only a first value, which FatirsNo_LKorlinkExecute replaces at each use. That handler also
    // needs the one entry in Controls to be there.
    label.KorFormLink().ProgramNo = 2;
    label.KorFormLink().Controls = {{.CtrlName = "Numara", .CtrlValue = {}}};
    label.OnKorlinkExecute = Method(this, &TFrmKargoOperasyon::FatirsNo_LKorlinkExecute);
    label.SetKorFormLinkEnabled(true);
    NameDocument();
    pnlUst->SetPopupMenu(PopupFatura.get());
    wbOutput->SetPopupMenu(PopupFatura.get());
}

void TFrmKargoOperasyon::DoClose(TCloseAction& action)
{
    // A window that is not modal has no caller waiting to free it, so it frees itself on closing.
    // The base class runs afterwards in order to see the changed action.
    if (!Modal())
        action = caFree;
    TKorForm::DoClose(action);
}

// ---- The document

// What the choice of "İrsaliye" or "Fatura" stands for. A waybill changes its letter when it is invoiced; to the
// carrier it stays the same one, so the choice and not the letter goes into its record.
static QString GetDocumentKindClause(TAltFat kind)
{
    switch (kind) {
    case afSFat: return "FTIRSIP = " + QuotedKindCode(afSFat);
    // Three letters are accepted so that a waybill is still found after its letter has changed.
    case afSIrs:
        return QString("FTIRSIP In (%1, %2, %3)")
            .arg(QuotedKindCode(afSIrs), QuotedKindCode(afSSIrs), QuotedKindCode(afSPSIrs));
    case afSSIrs:
        return QString("FTIRSIP In (%1, %2, %3)")
            .arg(QuotedKindCode(afSSIrs), QuotedKindCode(afSAIrs), QuotedKindCode(afSPAIrs));
    // A condition that is never true makes any other kind find nothing, where an empty clause
    // would break the query.
    default: return "1 = 0";
    }
}

void TFrmKargoOperasyon::rGrpFatTipClick(TComponent*)
{
    // The group yields only these two kinds. The kind afSSIrs, which has its own clause above, can
    // come in only through the constructor.
    FFatirsTip = rGrpFatTip->ItemIndex() == 1 ? afSFat : afSIrs;
    NameDocument();
}

void TFrmKargoOperasyon::NameDocument()
{
    const bool invoice = FFatirsTip == afSFat;
    LabelOf(*FatirsNo)->SetCaption(invoice ? Msg(523, "Invoice no") : Msg(524, "Waybill no"));
    miFindInvoiceDetail->Caption = invoice ? "Fatura Bilgileri" : Msg(31622, "The waybill");
}

void TFrmKargoOperasyon::RehBtnFatirsNoClick(TComponent*)
{
    FatirsNo->SetFocus();
    // Takes the kind from the group again, so that the restriction below matches the choice on the
    // screen.
    rGrpFatTipClick(nullptr);
    const auto row = ShowTablePicker({.table = "FATREHBER",
        .columns = {{"FATIRS_NO", "#1802"}, {"CARI_KODU", "#943"}, {"TARIH", "#503"}, {"ACIKLAMA", "#731"}},
        .restriction = {GetDocumentKindClause(FFatirsTip)},
        .caption = Msg(1047, "Document picker")});
    if (!row)
        return;
    // Number and customer are replaced together. When the picker is cancelled, both stay.
    FatirsNo->SetText(row->Key());
    edtCariKod->SetText((*row)["CARI_KODU"]);
}

// Waybills of two customers may bear the same number: the one that is shown comes first.
bool TFrmKargoOperasyon::FindDocumentCustomer()
{
    // The edit itself is rewritten in the stored form, even if nothing is found later. If the
    // series adds nothing, "123" becomes "000000000000123", fifteen characters long.
    FatirsNo->SetText(PadLeftChar(InSeries(FFatirsTip, FatirsNo->Text().trimmed()), 15, '0'));
    // Is Distinct From also keeps rows whose UPDATE_KODU is null, which a plain inequality would
    // drop. The kind clause goes in as an SqlPiece because it is SQL text and not a value.
    const CachedRows found(Database().run(
        Sql("Select CARI_KODU From TBLFATUIRS Where SUBE_KODU = %1 And FATIRS_NO = %2 And %3"
            " And UPDATE_KODU Is Distinct From 'Y'"
            " Order By Case When CARI_KODU = %4 Then 0 Else 1 End",
            NeededSession().Branch(), FatirsNo->Text().trimmed(), SqlPiece{GetDocumentKindClause(FFatirsTip)},
            edtCariKod->Text().trimmed())
            .toStdString()));
    // A blank customer counts as not found, and the customer on the form is then left unchanged.
    if (found.Text("CARI_KODU").trimmed().isEmpty())
        return false;
    edtCariKod->SetText(found.Text("CARI_KODU"));
    return true;
}

void TFrmKargoOperasyon::FatirsNoExit(TComponent*)
{
    // The old message goes first, so that a corrected number does not leave it standing. An empty
    // number may be left without a search.
    mXMLAciklama->SetText({});
    if (FatirsNo->Text().trimmed().isEmpty() || FindDocumentCustomer())
        return;
    mXMLAciklama->SetText(Msg(37408, "The document was not found:") + ' ' + FatirsNo->Text());
    FocusLater(FatirsNo);
}

void TFrmKargoOperasyon::FatirsNo_LKorlinkExecute(TComponent* sender)
{
    TKorFormLink& link = dynamic_cast<TKorLabel&>(*sender).KorFormLink();
    // Kind and number may have changed since the form was built, so the link is completed only
    // when it is followed.
    link.ProgramNo = FFatirsTip == afSFat ? 1 : 3;
    link.Controls.at(0).CtrlValue = FatirsNo->Text();
}

void TFrmKargoOperasyon::miFindInvoiceDetailClick(TComponent*)
{
    FaturaDetayGoster(QString(QChar(AltFatKod[FFatirsTip])), FatirsNo->Text().trimmed(), edtCariKod->Text().trimmed(),
        false, -1, -1, nullptr);
}

// ---- On its way

static void PrintCargoLabel(TAltFat kind, const QString& customer, const QString& number)
{
    // By now the shipment has been taken and logged, so a missing library is merely reported. If
    // the library has no KargoBasim, nothing is printed.
    if (!HasSuiteLibrary(kCargoDesignLibrary))
        ShowMessageDialog(Msg(100, 311, "The library of designs could not be loaded."), mkNotice);
    else if (auto* print = GetModuleDLLProc<TKargoBasim>(kCargoDesignLibrary, "KargoBasim"))
        print(NeededSession(), kCargoDesigns, AltFatKod[kind], customer, number);
}

void TFrmKargoOperasyon::btnCreateShipmentClick(TComponent*)
{
    if (FatirsNo->Text().trimmed().isEmpty())
        return FocusLater(FatirsNo);
    const bool found = FindDocumentCustomer();  // the button's key does not leave the field
    // Read after the search, which has brought the number into its stored form. The check for an
    // earlier shipment and the loading both depend on that form.
    const QString number = FatirsNo->Text();
    if (!found) {
        FocusLater(FatirsNo);
        RaiseWarning(Msg(37408, "The document was not found:") + ' ' + number);
    }
    const QString customer = edtCariKod->Text().trimmed();
    // Stops a second shipment of the same document before anything is loaded or the user is asked
    // to log in.
    if (IsSentToCargo({AltFatKod[FFatirsTip], number, customer})) {
        ShowMessageDialog(Msg(3702, "This document has been sent to a carrier already."), mkNotice);
        return;
    }
    // The document keeps pointers to these two, so they are declared before it and destroyed after
    // it.
    TXQuery stocks;
    THataForm errors;
    TGnlFat document(&errors, GetFatParam(FFatirsTip), FFatirsTip, false, &stocks);
    // The lines are fetched only once the header has been found, and a failure of either ends
    // here.
    if (!document.BulVeGetir(FFatirsTip, number, customer, false, false, false) || !document.KalemleriGetir(false))
        RaiseWarning(Msg(37408, "The document was not found:") + ' ' + number);
    Send(document);
}

void TFrmKargoOperasyon::Send(const TGnlFat& document)
{
    mXMLAciklama->SetText({});  // it told of another document
    wbOutput->LoadFromString({});
    // With no carrier selected the index is -1, which becomes 0, the first company. The record
    // points to the document, which has to live until Send returns.
    TInitialCargoData input{.FCargoCompany = TCargoCompany(std::max(cbKargoAd->ItemIndex(), 0)),
        .FSaveData = {AltFatKod[FFatirsTip], document.Ust.FatIrs_No, document.Ust.Cari.Kod},
        .FCargoData = &document};
    // The dialog writes the login and the shipment parameters into input, so the manager may be
    // made only afterwards. Any result but mrOk ends here, before the carrier is called.
    if (ShowModalForm<TFrmKargoLogin>(this, input) != mrOk) {
        ShowMessageDialog("Login işlemi gerçekleştirilemedi.", mkNotice);
        return;
    }
    TCargoCompanyManager manager(input);
    // Nothing reads this object. It is held for its lifetime, which covers the call, the logging
    // and the printing.
    const TCargoTurn turn(input);
    QString answer;
    // The call writes to a local through a reference, so it has to be finished when this function
    // returns, as the next lines use its result.
    WhileCargoProgressShows([&] { answer = manager.CallService(); });
    const bool taken = manager.IsResponseSuccessful();
    if (taken)  // before anything else can fail
        manager.SaveCargoXMLLog();
    // The checked result and the full answer are shown after a refusal too, so the user can see
    // the reason.
    mXMLAciklama->SetText(manager.FCheckedResultStr);
    wbOutput->LoadFromString(DisplayCargoXMLContent(answer));
    // A label is printed only for a shipment that the carrier has taken, and under the same
    // customer and number as in its record.
    if (taken && FBasimYapilsin)
        PrintCargoLabel(FFatirsTip, input.FSaveData.FCariKod, input.FSaveData.FFatirsNo);
}
