// The document and its e-document: numbers of their series, the record that stands for it, and how it is shown.
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/shared_params.h"
#include "module/core/sql/literals.h"
#include "module/data/cards/exchange_rates.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/document/links/edocument_records.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/document/numbers/edocument_numbers.h"
#include "module/invoice/form/menus/shared_rules.h"
#include "module/invoice/form/sources/waybill_invoice_tab.h"

// Proposes numbers from the series of e-documents, opens the e-document of a document, and links a
// received one to it. Both number commands go through TakeNextNumber, which fills either the
// header or the page that makes an invoice of a waybill. LinkIncomingEDocument serves the menu and
// the step after a save; fFatnoLinkedEfatnoId carries the choice from the screen to the update.
// Received waybills are told apart from invoices throughout, as they have their own settings,
// records and messages. The tables at the end tie the rules to the actions.
static bool IsReceivedWaybill(TAltFat kind) { return kind == afAIrs || kind == afAmbarG || kind == afSAIrs; }

// ---- Numbers

static bool IsOnInvoicePage(const TMenuContext& d)
{
    // On this page the number belongs to the invoice to be made and not to the document in the
    // form, so TakeNextNumber asks for the next number of an afSFat there, even if the document is
    // a waybill.
    return d.form.SayfaKontrol->ActivePage() == d.form.IrsFatlastirTS;
}
static bool TakesSeries(TMenuContext& d)
{
    // On the invoice page the number box of the header doesn't matter; elsewhere a proposed number
    // is of use only while that box can be edited.
    return d.Is({afSFat, afSIrs}) && (IsOnInvoicePage(d) || d.form.Numara->Enabled());
}

static void TakeNextNumber(TMenuContext& d, QString series, bool several, const char* restriction)
{
    if (several) {
        const auto chosen = ShowTablePicker({.table = "EFATSERI",
            .columns = {{"SERI", "#2390"}, {"ACIKLAMA", "#509"}},
            .restriction = {restriction, {}},
            .caption = Msg(4644, "Series of e-documents")});
        // Leaving the picker without a choice doesn't end the command: the series from the
        // settings is used then.
        if (chosen)
            series = chosen->Key();
    }
    TGnlFatFrm& form = d.form;
    TGnlFatNo number;
    GetLastEfatNo(*form.Query2, series, IsOnInvoicePage(d) ? afSFat : d.kind, number, true);
    // The invoice page has its own number box, so the boxes of the header stay as they are.
    if (IsOnInvoicePage(d))
        return form.IrsFat->ProposeNumber(number);
    QString official;
    // The official number is worked out for a day. A date box that is empty or half typed gives no
    // valid date, and the work date stands in for it.
    const QDateTime day = DateOf(form.Tarih).isValid() ? DateOf(form.Tarih) : GetWorkDate();
    GibFatIrsNoKontrol(number, series, true, official, true, day);
    Put(form.Numara, number);
    Put(form.Gib_Numara, official);
    FocusAndSelect(form.Numara, true);
}

static void NextEInvoiceNumber(TMenuContext& d)
{
    const bool exports = d.kind == afSIrs && d.prm.EFATIHRACAT;
    TakeNextNumber(d, d.prm.EFATBIRIMKOD, d.prm.EFATCOKLUBIRIMKOD,
        exports ? "COALESCE(C_YEDEK1,'')<>'A'" : "COALESCE(C_YEDEK1,'')<>'A' AND COALESCE(C_YEDEK2,'')<>'I'");
}

static void NextEArchiveNumber(TMenuContext& d)
{
    // Takes just the series marked A, which NextEInvoiceNumber leaves out, so no series appears in
    // both lists. A null mark fails this test by itself and needs no COALESCE.
    TakeNextNumber(d, d.prm.EARSIVBIRIMKOD, d.prm.EARSIVCOKLUBIRIMKOD, "C_YEDEK1='A'");
}

// ---- Showing it

static int RecordKey(const TMenuContext& d, const char* table, const QString& customer)
{
    // The three kinds of received waybill share the letter of afAIrs in the records; a search by
    // their own letter would miss them.
    const QChar kind(AltFatKod[IsReceivedWaybill(d.kind) ? afAIrs : d.kind]);
    TXQuery& q = *d.form.Query2;
    // Zero stands for "no record", and the callers test it as false.
    return q.RecSQL(Sql("Select INCKEYNO From %1 Where FATIRS_NO = %2 And FTIRSIP = %3 And CARI_KODU = %4",
               SqlPiece{table}, QString(d.header.FatIrs_No), kind, customer))
        ? q.Fields(0).AsInteger()
        : 0;
}

// It may have gone to the customer who takes the delivery.
static int EDocumentKey(const TMenuContext& d)
{
    const int key = RecordKey(d, "TBLEFATURA", d.header.Cari.Kod);
    // The second query runs only if the first found nothing, so a record under the document's own
    // customer has precedence.
    return key ? key : RecordKey(d, "TBLEFATURA", d.header.TesCari.Kod);
}

static bool GoesAsEArchive(const TMenuContext& d)
{
    // A sales invoice goes to the e-archive when that is in use and its customer is not one for
    // e-invoices.
    return d.kind == afSFat && d.prm.EARSIVUYGULANSIN == 'E' && !d.document.EFaturaCarisiMi();
}

static void ShowLoadedEDocument(TMenuContext& d)
{
    // One answer picks both the table and the screen. They must agree, because the key found in
    // one table means nothing to the view of the other.
    const bool archive = GoesAsEArchive(d);
    if (const int key = archive ? RecordKey(d, "TBLEARSIV", d.header.Cari.Kod) : EDocumentKey(d))
        d.Open(archive ? TDocScreen::EArchiveView : TDocScreen::EDocumentView, key);
    else
        ShowMessageDialog(Msg(22002, "The document has no e-document."), mkNotice);
}

static void ShowWaybillAnswer(TMenuContext& d)
{
    const int key = EDocumentKey(d);
    // The screen is not opened without a key. A missing record and a screen that reports failure
    // end in the same message.
    if (!key || !d.Open(TDocScreen::EWaybillAnswer, key))
        ShowMessageDialog(Msg(5230, "The waybill has no answer."), mkNotice);
}

// ---- The received one that it stands for

// Of a purchase whose supplier asks for another sum; else nothing.
static QString DifferenceFromEInvoice(const TGnlFat& document)
{
    const std::optional<TAskedTotal> total = document.Ust.FtIrSip == afAFat ? AskedByEInvoice(document) : std::nullopt;
    // Cents of a foreign currency can't be rounded away where there is no VAT.
    const double cents = total && total->currency ? 0.01 * document.FGnlKalemler.KalemAdedi() : 0;
    // The tolerance grows with the lines for a foreign currency: with 3 lines it is 0.035, so a
    // difference of 0.03 is ignored and one of 0.04 is told. In local currency it is 0.005, so a
    // single cent counts.
    if (!total || std::fabs(total->asked - total->owed) < cents + 0.005)
        return {};
    const auto money = [&](double amount) {
        const QString written = FormatNDSValue(amount, document.NDSVal[ndstTutar]);
        return total->currency ? written + ' ' + CurrencyNameOf(total->currency) : written;
    };
    // Starts with a line break because TellLink appends it to its own sentence. The empty result
    // doubles as the answer "no difference" for TellLink and TellDifference.
    return '\n' + Msg(22712, "It asks for %1, and the purchase is").arg(money(total->asked), money(total->owed));
}

static void TellLink(const TGnlFat& document)
{
    const QString official = document.Ust.Gib_Fatirs_No, difference = DifferenceFromEInvoice(document);
    // Only invoices can carry a difference, which turns the notice into a warning. A received
    // waybill may be linked without an official number and then gets a sentence that does without
    // it.
    if (!IsReceivedWaybill(document.Ust.FtIrSip))
        ShowMessageDialog(official + ' ' + Msg(4737, "is the e-invoice of this document.") + difference,
            difference.isEmpty() ? mkNotice : mkWarning);
    else if (official.isEmpty())
        ShowMessageDialog(Msg(5824, "The document is linked to an e-waybill."), mkNotice);
    else
        ShowMessageDialog(official + ' ' + Msg(5419, "is the e-waybill of this document."), mkNotice);
}

static void TellDifference(TMenuContext& d)
{
    // Stays silent when the sums agree, as it runs after a save without being asked for.
    if (!DifferenceFromEInvoice(d.document).isEmpty())
        TellLink(d.document);
}

static bool HasEDocument(const TGnlFat& document)
{
    const TUstBilgiler& u = document.Ust;
    return IsReceivedWaybill(u.FtIrSip)
        ? IsEIrsaliyeRecord(u.FatIrs_No, u.Cari.Kod, u.FtIrSip, u.CikisYeri, u.TesCari.Kod)
        : IsEfaturaRecord(u.FatIrs_No, u.Cari.Kod, u.FtIrSip, false, u.TesCari.Kod);
}

// Only who wants it links a sale.
bool TFormMenus::LinkIncomingEDocument(TGnlFat& document, bool wanted)
{
    const TAltFat kind = document.Ust.FtIrSip;
    // Received waybills depend on the e-waybill setting alone. A purchase invoice applies whether
    // wanted or not, a sales invoice only if wanted.
    const bool applies = IsReceivedWaybill(kind)
        ? GnlPrm->EIRSALIYE
        : (kind == afAFat || (wanted && kind == afSFat)) && (document.EFaturaVar || GnlPrm->EIRSALIYE);
    if (!applies || !HasScreen(TDocScreen::EDocumentChoice))
        return false;
    // A document that has its e-document already is not offered another one; the user is told
    // which it is.
    if (document.fFatnoLinkedEfatnoId > 0 || HasEDocument(document)) {
        TellLink(document);
        return false;
    }
    // A confirmed screen is not enough: it must also have left a positive id in the document, or
    // nothing is stored.
    if (!OpenScreen(TDocScreen::EDocumentChoice, {.owner = &form, .document = document, .wanted = wanted})
        || document.fFatnoLinkedEfatnoId <= 0)
        return false;
    try {
        db::Transaction link(NeededSession().Connection());
        UpdateEfaturaNo(document);
        link.commit();
    } catch (const std::exception& error) {
        // The screen set the id before anything was stored. If it stayed after a failure, the next
        // attempt would take the document as linked already.
        document.fFatnoLinkedEfatnoId = 0;
        HataForm->Ekle(true, 0, 0, THataTip::htIkaz,
            QString::fromUtf8(error.what()) + "\r\n" + Msg(4753, "The e-document could not be linked."));
        return false;
    }
    TellLink(document);
    return true;
}

static void Link(TMenuContext& d)
{
    if (d.form.Menus->LinkIncomingEDocument(d.document, true))
        d.form.FormReFresh(nullptr);
    else
        ShowMessageDialog(Msg(5172, "No e-document was linked."), mkNotice);
}

static void Unlink(TMenuContext& d)
{
    if (ShowMessageDialog(Msg(4738, "Remove the link to the e-document?"), mkYesNo) != mrYes)
        return;
    // The record is released before the refresh, so the form shows the document without its link.
    ReleaseEfaturaRecord(d.document);
    d.form.FormReFresh(nullptr);
}

static bool MayBeElectronic(TMenuContext& d)
{
    // One route for each sort: e-invoices for the invoice kinds, the e-archive for sales invoices,
    // and e-waybills for received ones or for sales waybills whose EBelgeKont is 1.
    return (d.document.EFaturaVar && d.Is(InvoiceKinds)) || (d.prm.EARSIVUYGULANSIN == 'E' && d.kind == afSFat)
        || (d.prm.EIRSALIYE && (IsReceivedWaybill(d.kind) || (d.kind == afSIrs && d.header.EBelgeKont == 1)));
}

static bool MayLink(TMenuContext& d)
{
    // A sales invoice qualifies only if its customer takes e-invoices and the form doesn't already
    // hold it as one.
    const bool sale = d.kind == afSFat && d.header.Cari.EFaturaCari && !d.form.FisEfatura;
    return IsReceivedWaybill(d.kind) || (d.document.EFaturaVar && (d.kind == afAFat || sale));
}

static bool MayUnlink(TMenuContext& d)
{
    // For a sales invoice the state of the answer decides, a sales waybill is refused, and other
    // kinds need nothing beyond the record.
    return HasEDocument(d.document)
        && (d.kind == afSFat ? EfatYanitDurum(d.header.FatIrs_No, d.header.Cari.Kod, d.kind) : d.kind != afSIrs);
}

static bool LinksAfterSave(TMenuContext& d)
{
    // After a save the choice comes up unasked, so settings can switch it off. Note that afSAIrs
    // is not among the waybills here, although IsReceivedWaybill counts it.
    if (d.kind == afAFat)
        return d.document.EFaturaCarisiMi() && !EInvoicesUnmatched.IsOn() && !d.prm.ESLFATGOSTERME;
    return d.Is({afAIrs, afAmbarG}) && !GetCachedParamQuery(PRM_EFAT)->IsOn("ESLIRSGOSTERME");
}

// clang-format off
static const TFormCommands numberCommands{TMenuOf::Number, {
    {.name = "EFaturaBirimKodlar1", .text = "E-Fatura Birim Kodları", .shown = WHEN(d.document.EFaturaVar && TakesSeries(d)),
        .action = NextEInvoiceNumber},
    {.name = "EArivBirimKodlar1", .text = "E-Arşiv Birim Kodları",
        .shown = WHEN(d.prm.EARSIVUYGULANSIN == 'E' && TakesSeries(d)), .action = NextEArchiveNumber},
}, 10};

// Linking and unlinking are disabled while there are unsaved changes, since both end by refreshing
// the form.
static const TFormCommands eDocumentCommands{TMenuOf::Document, {
    {.name = "Efaturalemleri1", .text = "E-Belge İşlemleri", .shown = WHEN(d.saved && MayBeElectronic(d))},
    {.name = "EFaturaGrntle1", .text = "E-Belge Görüntüle", .parent = "Efaturalemleri1",
        .shown = WHEN(HasScreen(GoesAsEArchive(d) ? TDocScreen::EArchiveView : TDocScreen::EDocumentView)),
        .action = ShowLoadedEDocument},
    {.name = "EFaturaEletir1", .text = "E-Fatura Eşleştir", .parent = "Efaturalemleri1", .shown = MayLink,
        .enabled = WHEN(!d.form.HasUnsavedChanges()), .screen = TDocScreen::EDocumentChoice, .action = Link},
    {.name = "EFaturaEletirmeptali1", .text = "E-Fatura Eşleştirme İptali", .parent = "Efaturalemleri1", .shown = MayUnlink,
        .enabled = WHEN(!d.form.HasUnsavedChanges() && d.HasChangeRight()), .action = Unlink},
}, 20};

static const TFormCommands answerCommands{TMenuOf::LineEditor, {
    {.name = "rsaliyeYantGrntle1", .text = "İrsaliye Yanıtı Görüntüle",
        .shown = WHEN(d.saved && d.kind == afSIrs && d.header.EBelgeKont == 1), .screen = TDocScreen::EWaybillAnswer,
        .action = ShowWaybillAnswer},
}, 20};

// For a purchase invoice exactly one of the two applies: either the link is offered, or the sum is
// just compared with that of its e-invoice.
static const TFollowUps linking{
    {.place = 10, .what = "E-Belge", .shown = LinksAfterSave,
        .action = [](TMenuContext& d) { d.form.Menus->LinkIncomingEDocument(d.document, false); }},
    {.place = 10, .what = "E-Belge", .shown = WHEN(d.kind == afAFat && !LinksAfterSave(d)), .action = TellDifference},
};
// clang-format on
