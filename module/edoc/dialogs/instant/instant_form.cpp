/*
 * Sends a saved document electronically, or only makes its draft, with the options the user ticks.
 * The constructor settles the kind of page, from which AddControls and SetStartStates derive the
 * controls. On OK the choices are gathered into a wish and a background worker is started; the
 * questions it may raise on the way come back to the window's thread through callbacks. When the
 * work is complete, the window reports the outcome, prints if asked to, and closes itself.
 */
#include "module/edoc/dialogs/instant/instant_form.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/shared_params.h"
#include "module/data/cards/customer.h"
#include "module/data/dataset/xquery.h"
#include "module/edoc/dialogs/instant/alias_form.h"
#include "module/edoc/dialogs/instant/code_form.h"
#include "module/edoc/dialogs/viewer/attachment_forms.h"
#include "module/edoc/dialogs/viewer/viewer_form.h"
#include "module/edoc/engine/exchange/facade.h"
#include "module/edoc/engine/showing/stored_documents.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/links/document_screens.h"
#include "module/invoice/params/param_record.h"
#include "module/ui/framework/modal.h"
#include "module/ui/links/label_link.h"
#include <QScopeGuard>

// The messages are handed over through call.done, if the caller gave one; the return value only
// says how the window closed.
static const TScreenEntry instantEntry{TDocScreen::SendEDocument, [](const TScreenCall& call) {
                                           const auto dialog = NewDialog<TAnlikEBelgeForm>(call.owner, call.document);
                                           const bool confirmed = dialog->ShowModal() == mrOk;
                                           if (call.done)
                                               *call.done += dialog->Done;
                                           return confirmed;
                                       }};

static const TPickerDef Designs{"DIZAYNSABIT", {{"DZNADI", "#31700"}, {"DZNACIK", "#509"}}, "#31700"};

// Whatever is neither e-invoice nor e-waybill uses the archive page, ebPortal included. Wish()
// therefore asks GetEBelge again to tell the portal apart.
static TEBelge PageFor(const TGnlFat& document)
{
    const TEBelge kind = GetEBelge(document);
    return kind == ebEFatura || kind == ebEIrsaliye ? kind : ebEArsiv;
}

// designType is computed from kind. Members are initialised in the order of their declaration, so
// kind has to be declared first in the class.
TAnlikEBelgeForm::TAnlikEBelgeForm(TComponent* owner, const TGnlFat& saved)
    : TKorForm(owner, "AnlikEBelgeForm", {.catalogue = 1}), FGnlFat(saved), kind(PageFor(saved)),
      designType(DesignTypeOf(
          kind == ebEArsiv, kind == ebEArsiv && IsInternetSeries(saved.Ust.FatIrs_No), kind == ebEIrsaliye))
{
    Position = poMainFormCenter;
    SetCaption(InvoiceText(kind == ebEFatura ? 5361 : kind == ebEIrsaliye ? 5362 : 5363));
    btnOk->SetKorButtonType(kbtnOk);
    btnOk->Default = true;
    MakeCancelButton(*btnCancel);
    AddControls();
    // Needs the boxes and the design field that AddControls makes.
    SetStartStates();
    bgWorker->OnWork = Method(this, &TAnlikEBelgeForm::bgWorkerWork);
    bgWorker->OnWorkComplete = Method(this, &TAnlikEBelgeForm::bgWorkerWorkComplete);
}

void TAnlikEBelgeForm::AddControls()
{
    // The kind is used as an index into the names below, so these three values must match the
    // order of the columns.
    static_assert(ebEFatura == 0 && ebEArsiv == 1 && ebEIrsaliye == 2);
    static constexpr const char* kDesigns[] = {"eInDesign", "eArDesign", "eDisDesign"};
    // One row for each TBox, in the order of that enumeration. A null name means that the page has
    // no such box: an e-archive invoice, column 1, gets none for orders or prices.
    static constexpr struct {
        const char *caption, *names[3];
    } kBoxes[BoxCount] = {{"Dövizli Değerler Basılsın", {"chkEInDovizliBas", "chkEArDovizliBas", "chkEDisDovizliBas"}},
        {"Satırda İskonto Dikkate Alınmasın", {"chkEInSatirdaIskDikkatAlma", "chkEArSatirdaIskDikkatAlma", nullptr}},
        {"Belgedeki Eklentiler Dahil Edilsin", {"chkeInAttach", nullptr, nullptr}},
        {"Sipariş Bilgileri Basılsın", {"chkeInSiparis", nullptr, "chkEDisSiparis"}},
        {"Fiyat Bilgileri Basılsın", {nullptr, nullptr, "chkEDisFiyatBas"}},
        {"Belgedeki Kalemler Kümüle Edilsin", {"chkEInKumule", "chkEArKumule", "chkEDisKumule"}},
        {"Gönderici Bilgileri Teslim Cariden Alınsın", {"chkEInTeslimCari", "chkEArTeslimCari", "chkEDisTeslimCari"}},
        {"Sigara Faturası Oluşturulsun", {"chkEInSigara", "chkEArSigara", nullptr}},
        {"Gönderim Şekli E-Posta Olsun", {nullptr, "chkEArEPosta", nullptr}},
        {"Sadece Taslak Oluşturulsun", {"chkEInSadeceTaslak", "chkEArSadeceTaslak", "chkEDisSadeceTaslak"}},
        {"Basım Yapılsın", {"chkEInPrint", "chkEArPrint", "chkEDisPrint"}},
        {"Basım Ayarı Yapılsın", {"chkEInPrintSetup", "chkEArPrintSetup", "chkEDisPrintSetup"}}};
    Design = new TKorEdit(this, kDesigns[kind]);
    SetupControl(Design, grpOptions,
        {.text = "Dizayn Adı", .chars = 12, .max = 8, .button = "rhbDesign", .lookup = &Designs}, nullptr);
    Design->OnExit = Method(this, &TAnlikEBelgeForm::DesignExit);
    // Offers only designs of this page's type that belong to the session's branch or to branch -1.
    static_cast<TRehberBtn*>(FindComponent("rhbDesign"))->LURestriction = {"DIZAYNTIPI = $1 And SUBE_KODU In (-1, $2)",
        {QString::number(designType), QString::number(NeededSession().Branch())}};
    LinkLabelOf(*Design, {29, 1}, "dbIsim");
    for (size_t i = 0; i < BoxCount; i++)
        if (const char* name = kBoxes[i].names[kind]) {
            Boxes[i] = new TCheckBox(this, name);
            SetupControl(Boxes[i], grpOptions, {.text = kBoxes[i].caption}, nullptr);
        }
    // No null test is needed, as the row for printing has a name on all three pages. Keep it so if
    // a kind is added.
    Boxes[Print]->OnClick = Method(this, &TAnlikEBelgeForm::PrintClick);
}

void TAnlikEBelgeForm::SetStartStates()
{
    const PARAM& prm = FGnlFat.Prm;
    const TUstBilgiler& u = FGnlFat.Ust;
    // A box that the page lacks is skipped, so the calls below need not ask for the kind. Whether
    // a box is enabled and whether it is ticked are set separately.
    const auto start = [this](TBox box, bool enabled, bool checked = false) {
        if (!Boxes[box])
            return;
        Boxes[box]->SetEnabled(enabled);
        Boxes[box]->SetChecked(checked);
    };
    start(Currency, u.DovizTip != 0);
    start(NoLineDiscounts, true, EDocumentNetLines.IsOn());
    start(Attach, NeededSession().State().Dokuman != 2);  // the outside archive keeps the files to itself
    start(Orders, prm.UBLVERSION == 1, true);
    // Needs the company's parameter, and on the e-waybill page also a document of type afSIrs.
    start(DeliveryCustomer, prm.FARKLI_TESLIM_YERI == 'E' && (kind != ebEIrsaliye || u.FtIrSip == afSIrs));
    start(Tobacco, TobaccoEInvoice.IsOn());
    start(PrintSetup, false);
    Design->SetText(UsualDesignName(u.Cari.Kod, designType));
}

void TAnlikEBelgeForm::DesignExit(TComponent*)
{
    // An empty name may be left; a name answered with -2 brings the focus back to the field.
    if (!Design->Text().isEmpty() && DesignNumberOf(Design->Text(), designType) == -2)
        FocusLater(Design);
}

// The company may have settled it for all documents.
bool TAnlikEBelgeForm::ShowsCurrency() const
{
    const TSpecialParam& settled = kind == ebEFatura ? InvoiceCurrency
        : kind == ebEArsiv                           ? ArchiveCurrency
                                                     : WaybillCurrency;
    // Comes first: without a foreign currency on the document, neither the setting nor the box
    // counts. After that a company setting that is on outweighs the box, so any value but "E"
    // means no, even when ticked.
    if (!FGnlFat.Ust.DovizTip)
        return false;
    return settled.IsOn() ? settled.Value() == u"E" : Ticked(Currency);
}

// Copies the choices into a plain value before the worker starts. It fills in neither the alias
// nor the callbacks; btnOkClick adds those.
TInstantWish TAnlikEBelgeForm::Wish() const
{
    const TUstBilgiler& u = FGnlFat.Ust;
    // Orders are set for each document of the archive page, which has no box for them. The portal
    // flag comes from the document itself, because kind has already merged the portal with the
    // archive.
    return {.Options = {.IsEArsiv = kind == ebEArsiv,
                .IsEarsivInternet = designType == edtArchiveInternet,
                .IsGIBEArsiv = GetEBelge(FGnlFat) == ebPortal,
                .EpostaBas = Ticked(ByMail),
                .Irsaliye = kind == ebEIrsaliye,
                .IrsaliyeFiyatBas = Ticked(Prices),
                .EirsEkBilgiler = {},
                .DovizliDegerBasilsin = ShowsCurrency(),
                .TeslimCariKullan = Ticked(DeliveryCustomer),
                .SiparisBas = kind == ebEArsiv || Ticked(Orders),
                .SatirIskDikkateAlinmasin = Ticked(NoLineDiscounts),
                .KalemKumule = Ticked(Merge),
                .SigaraFatOlus = Ticked(Tobacco)},
        .AltFat = u.FtIrSip,
        .FatirsNo = u.FatIrs_No,
        .GibFatirsNo = u.Gib_Fatirs_No,
        .Sube = u.Sube,
        .DizaynNo = DesignNumberOf(Design->Text(), designType),
        .DraftOnly = Ticked(DraftOnly)};
}

QString TAnlikEBelgeForm::ChosenAlias()
{
    const TUstBilgiler& u = FGnlFat.Ust;
    const bool isWaybill = kind == ebEIrsaliye;
    // Reads the options in wish, so wish has to be assigned before this method runs.
    const QString other = OtherReceiver(u, wish.Options);
    if (other.isEmpty())
        return ChooseAlias(this, u.Cari.Vergi_Numarasi, u.Cari.Kod, u.TesCari.Kod, isWaybill);
    // When somebody else receives the document, tax number and code both come from that customer's
    // card, and no delivery customer is passed on.
    TCariMas receiver;
    TXQuery q;
    CariBilgiGetir(other, receiver, q);
    return ChooseAlias(this, receiver.Vergi_Numarasi, other, {}, isWaybill);
}

void TAnlikEBelgeForm::btnOkClick(TComponent*)
{
    wish = Wish();
    // The list is opened from the worker, but windows belong to the main thread, hence
    // Synchronize. The lambda captures by reference, which holds only because Synchronize waits
    // until the window has closed.
    if (Ticked(Attach))
        wish.OpenAttachList = [this](QString& list, const TGnlFat&) {
            bgWorker->Synchronize([&] { Event([&] { ShowAttachmentList(list, FGnlFat); }); });
        };
    // Asked here, before the worker starts, and only for a real sending to a mailbox. Cancelling
    // the list does not stop the sending; the alias is then empty.
    if (kind != ebEArsiv && !wish.DraftOnly && FGnlFat.Prm.ALIASSEC)
        wish.Alias = ChosenAlias();
    // The answer travels back in a local variable that the synchronized call fills. It stays
    // without a value if the user gives up or leaves the code incomplete.
    wish.AskCode = [this] {
        std::optional<QString> code;
        bgWorker->Synchronize([&] {
            Event([&] { code = AskVerificationCode(this, [] { GetEArsivFacade().SendVerificationCode(); }); });
        });
        return code;
    };
    // Prevents a second start. It also keeps the print boxes as they were at the click, since they
    // are read only after the work is complete. Nothing enables them again, as the window closes
    // then.
    for (TControl* part : std::initializer_list<TControl*>{grpOptions, btnOk, btnCancel})
        part->SetEnabled(false);
    bgWorker->Execute();
}

void TAnlikEBelgeForm::bgWorkerWorkComplete(TKorBackgroundWorker&, bool failed)
{
    Event([&] {  // a modal form ends only with an event of its own
        // Runs on every way out of this block, after an error as well, so the message is read
        // before the window closes. mrOk therefore does not prove success; only the messages in
        // Done do.
        const auto close = qScopeGuard([this] { ModalResult = mrOk; });
        if (!result.Error.isEmpty())
            return void(ShowMessageDialog(result.Error, mkError));
        if (failed)
            return;
        // The draft is tested first because it applies to all kinds. Both failure checks lie
        // above, so Done names only work that succeeded.
        Done += wish.DraftOnly    ? Msg(31735, "Its draft is made.")
            : kind == ebEIrsaliye ? Msg(31736, "Sent as e-waybill.")
            : kind == ebEFatura   ? Msg(31737, "Sent as e-invoice.")
                                  : Msg(31738, "Sent as e-archive invoice.");
        // The message is added only if printing was asked for and PrintResult reports success.
        if (Ticked(Print) && PrintResult())
            Done += Msg(31739, "Printed.");
    });
}

// The viewer is never shown.
bool TAnlikEBelgeForm::PrintResult()
{
    // The stored XML is fetched by the key that the work left in result, so this may run only
    // after a successful completion.
    const auto viewer = NewDialog<TEFaturaGoruntulemeForm>(this,
        TEDocumentView{.xml = StoredXml(kind, result.Key),
            .kind = kind == ebEIrsaliye ? rkWaybill : rkInvoice,
            .documentKey = result.Key,
            .isEArsiv = kind == ebEArsiv,
            .draft = wish.DraftOnly});
    // The content has to be loaded before it can be printed; if that fails, && skips the printing
    // and the answer is false.
    return viewer->ShowFileContent() && viewer->PrintAndMark(Ticked(PrintSetup));
}
