// The menu of the header page: commands on the document as a whole.
#include "module/core/rights/data_lock.h"
#include "module/core/session/session.h"
#include "module/core/settings/declared_params.h"
#include "module/core/sql/literals.h"
#include "module/invoice/document/checks/document_checks.h"
#include "module/invoice/document/conversion/request_to_order.h"
#include "module/invoice/document/links/document_links.h"
#include "module/invoice/document/links/edocument_records.h"
#include "module/invoice/document/links/revisions.h"
#include "module/invoice/document/numbers/number.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/document/totals/document_totals.h"
#include "module/invoice/form/document_locks.h"
#include "module/invoice/form/menus/shared_rules.h"
#include "module/invoice/form/sources/order_page/order_delivery_form.h"
#include "module/invoice/lines/line_rules.h"
#include "module/ui/framework/neighbours.h"
#include "platform/ui/screen.h"

// ---- Rules

static bool IsOwn(TMenuContext& d)
{
    // The base of the rules for number, customer and copy: KeyMayChange and MayCopy both start
    // here, so a condition added here narrows all three commands at once.
    return d.saved && !d.Is(WrittenByOthers) && !d.form.IsDifferentBranchOrder()
        && !d.form.Locks->RefusesPrinted(d.document);
}

// Unlike IsOwn this asks whether the form is enabled, but not whether the order belongs to a
// different branch. HasRevisions and MayChangeSides add that test themselves.
static bool IsUnlocked(TMenuContext& d) { return d.saved && d.form.FEnable && !d.PrintLocked(); }
// The letter P counts for orders only; the same flag on a waybill or an invoice gives false.
static bool IsPlanned(const TMenuContext& d) { return d.Is(OrderKinds) && d.header.SipIrsFatFlag == 'P'; }
static bool IsArchived(const TMenuContext& d) { return IsEArsivRecord(d.header.FatIrs_No, d.kind, false); }

static bool KeyMayChange(TMenuContext& d)
{
    // What a change of number and a change of customer have in common. FEnable is left out on
    // purpose of the callers: NumberMayChange demands it, while CustomerMayChange has a way around
    // it for invoices that were sent.
    return IsOwn(d) && !d.Is(TransferKinds) && !d.document.SiparisKapali() && d.HasChangeRight() && !d.ExportLocked()
        && !IsEWaybillDraft(d);
}

static bool NumberMayChange(TMenuContext& d)
{
    // Stricter than the change of customer: once the document is e-invoiced or has an e-archive
    // record its number stays, even on an enabled form.
    return KeyMayChange(d) && d.form.FEnable && !d.EInvoiced() && !IsArchived(d);
}

// An invoice that was sent may still move between the accounts of one taxpayer.
static bool MayMoveWithinTaxpayer(TMenuContext& d)
{
    // An invoice that is neither e-invoiced nor archived gets false here without a query; for it
    // FEnable alone decides in CustomerMayChange.
    if (!d.Is(InvoiceKinds) || (!d.EInvoiced() && !IsArchived(d)))
        return false;
    const TCariMas& customer = d.header.Cari;
    // A taxpayer is found by tax number in CASABIT, or, where the card has none, by the identity
    // number in CASABITEK. The accounts of one taxpayer are those that share this number.
    const QString accounts = customer.Vergi_Numarasi.isEmpty()
        ? Sql("Select Count(*) From CASABITEK Where TCKIMLIKNO = %1", QString(customer.TCKimlikNo))
        : Sql("Select Count(*) From CASABIT Where VERGI_NUMARASI = %1", QString(customer.Vergi_Numarasi));
    // The count takes in the customer's own card, so it needs more than one: a count of 1 leaves
    // no account to move to, a count of 2 does. A query that gives no row refuses the move.
    return d.form.Query2->RecSQL(accounts) && d.form.Query2->Fields(0).AsInteger() > 1;
}

// The two settings work in opposite directions. The first, when on, permits a change that
// CustomerMayChange otherwise refuses; the second, when on, refuses one that would otherwise pass.
static const TSpecialParam invoicedKeyChanges{
    "FATURA", "IRS_BILG_MEVC_FAT_CARIDEGIS_IZIN", 44415, "Invoices whose waybills are kept may change their number"},
    archivedKeyStays{"EARSIV", "KODDEGISTIRILMESIN", 43976, "Documents with an e-archive invoice keep their number"};

static bool CustomerMayChange(TMenuContext& d)
{
    // Planned orders, settled documents and those for which IsUSKAmbarFisi answers true keep their
    // customer whatever the settings say.
    if (!KeyMayChange(d) || IsPlanned(d) || d.Settled() || d.document.Links.IsUSKAmbarFisi())
        return false;
    if (d.document.Links.IrsaliyeSaklanmis() && !invoicedKeyChanges.IsOn())
        return false;
    if (archivedKeyStays.IsOn() && IsArchived(d))
        return false;
    // The order of the first two tests matters: MayMoveWithinTaxpayer runs a query, and it is
    // reached only when the form is disabled. Orders need a right of their own besides, 152 for
    // afSSip and 153 for the other order kinds.
    return (d.form.FEnable || MayMoveWithinTaxpayer(d))
        && (!d.Is(OrderKinds) || MayUse({1, d.kind == afSSip ? 152 : 153}, poRecord));
}

static bool MayCopy(TMenuContext& d)
{
    // A copy is made of the stored document, so anything typed since the last save stops it.
    // ChangeKey repeats this test before it copies.
    if (!IsOwn(d) || d.form.HasUnsavedChanges() || d.document.DepoOnay())
        return false;
    // Documents other than orders need just the general right to record.
    if (!d.Is(OrderKinds))
        return CheckUserRight(-1, 0, poRecord, {}, {}, {}, nullptr);
    // An order needs two rights together: to record on its own side, purchase or sale, and to
    // change this very document, which is looked up by its key text.
    return (d.kind == afASip ? CheckRight120(poRecord) : CheckRight119(poRecord))
        && MayChange(KindProgram(d.kind), GetDocumentKeyText(d.document), poChange);
}

static bool HasRevisions(TMenuContext& d)
{
    // A closed order keeps the menu although it may be locked, so the previous and next revision
    // stay within reach. The command that makes a new revision tests SiparisKapali again and is
    // disabled there.
    return (IsUnlocked(d) || d.document.SiparisKapali()) && d.Is({afASip, afSSip, afAlTeklif, afSatTeklif})
        && !d.form.IsDifferentBranchOrder() && !IsPlanned(d);
}

template <int number> static QString RevisionCaption(TMenuContext& d)
{
    // The number is 0 for revising, 1 for the previous and 2 for the next revision, and both
    // sources of text must keep this order. With 1 an order shows the second entry of the array,
    // and an offer shows FormText 148.
    static constexpr const char* ofOrders[] = {"Sipariş Revize Edilsin", "Önceki Sipariş", "Sonraki Sipariş"};
    return d.Is(OrderKinds) ? QString(ofOrders[number]) : FormText(147 + number, 40);
}

static bool MayChangeSides(TMenuContext& d)
{
    // TradeKinds include invoices, which are taken out again here: the side of an invoice can't be
    // switched by this command.
    return IsUnlocked(d) && d.Is(TradeKinds) && !d.Is(InvoiceKinds) && !d.form.IsDifferentBranchOrder()
        && !d.ExportLocked() && !d.Settled();
}

static QString OtherSide(TMenuContext& d)
{
    // The caption names the side that the document would go to, not the one it is on. A domestic
    // document therefore offers "Foreign", and a foreign or export one "Domestic". Any other type
    // offers import for afAIrs and export for the remaining kinds.
    if (d.header.Tipi == ftYurtici)
        return Msg(545, "Foreign");
    if (d.header.Tipi == ftYurtDisi || d.header.Tipi == ftIhracat)
        return Msg(544, "Domestic");
    return d.kind == afAIrs ? Msg(1811, "Import") : Msg(2119, "Export");
}

// Tells that a document is ready to be converted, not that it has been: it is saved and nothing
// was typed since. ConvertRequest loads the lines by the key of the document, so unsaved changes
// would be missing from the result.
static bool IsConverted(const TMenuContext& d) { return d.saved && !d.form.HasUnsavedChanges(); }
static bool MayRecord(TAltFat kind) { return MayUse(KindProgram(kind), poRecord); }
// Keeps the side of the request: a sales request gives a sales offer, and whatever else comes in
// gives a purchase offer. The command that uses it is shown for the two kinds of request only.
static TAltFat OfferOf(const TMenuContext& d) { return d.kind == afSatTalep ? afSatTeklif : afAlTeklif; }
// Both the sales request and the sales offer lead to a sales order; other kinds fall through to a
// purchase order.
static TAltFat OrderOf(const TMenuContext& d) { return d.Is({afSatTalep, afSatTeklif}) ? afSSip : afASip; }
// Decides for both sales documents that can be made from a purchase invoice, the invoice and the
// waybill; the right to record is asked separately for each.
static bool IsResold(TMenuContext& d) { return d.saved && d.kind == afAFat && d.prm.ALISTANSATISBELGE == 'E'; }

// Relies on the order of TAltFat: kinds before afDepo are left out when their type is ftIhracat,
// afDepo and those after it when it is ftYurtDisi. A kind inserted on the wrong side of afDepo
// would get the other rule.
static bool HasFlow(TMenuContext& d) { return d.saved && d.header.Tipi != (d.kind < afDepo ? ftIhracat : ftYurtDisi); }

// ---- Actions

// What is open of a request or an offer, for its own customer or another one. The user sees the new document.
static void ConvertRequest(const TMenuContext& d, TAltFat kind)
{
    THataForm* const errors = d.form.HataForm.get();
    // A second document object, apart from the one in the form, so the conversion doesn't disturb
    // what the form shows. It is declared before the dialog that refers to it and so outlives it.
    TGnlFat source(errors, d.prm, d.kind, false, nullptr);
    auto* dialog = TForm::New<TSipOnaylama>(&d.form, kind, source, QString());
    // The form has to be released by Free and not by delete. The deleter does this on each of the
    // early returns as well.
    const std::unique_ptr<TForm, void (*)(TForm*)> freed(dialog, [](TForm* form) { form->Free(); });
    // Loading comes first: when there are no lines to load, the dialog isn't shown at all.
    if (!dialog->SipKalemleriYukle({{d.header.FatIrs_No, d.header.Cari.Kod, {}}}) || dialog->ShowModal() != mrOk)
        return;
    QStringList lines;
    for (const TGnlKalemPtr& line : source.FGnlKalemler.KlmList())
        lines += QString::number(line->IncKeyNo);
    // This check applies only when an offer becomes an order. A request that becomes an offer or
    // an order passes without it.
    if (IsOrder(kind) && !IsRequest(d.kind) && !MayOrderOffers(lines))
        return;
    bool done = false;
    {
        // The block ends the busy cursor and releases the number object before messages are shown
        // or the new document is opened.
        const TBusyCursor busy;
        TFaturaDocNumber next(errors);
        done = source.TalepTeklifDonustur(
            kind, dialog->UstNo->Text(), &next, dialog->YeniTarih(), dialog->YeniCari->Text().trimmed(), true);
    }
    // Comes before the test of the result, so what the conversion has put into the error form is
    // dealt with after a failure too.
    errors->Kontrol();
    if (done)
        d.form.ShowMade(kind, source.Ust, Msg(9871, "Document %1 is saved.").arg(source.Ust.FatIrs_No));
}

static void UpdateRates(TMenuContext& d)
{
    // The lines must be there before the totals are asked, since the answer depends on the prices
    // in them.
    d.form.Edit->LoadLines();
    if (d.document.Totals.DovizliKalemVarMi())
        d.form.UpdateExchangeRates(true);
    else
        ShowMessageDialog(Msg(22001, "No line has a price in foreign currency."), mkNotice);
}

static void ShowCustomerRisk(TMenuContext& d) { ShowCariKart2(d.header.Cari.Kod); }

// The invoice has got a mark: what the form shows of it is out of date.
static void BillPriceDifference(TMenuContext& d)
{
    if (d.Open(TDocScreen::PriceDifference))
        d.form.FormReFresh(nullptr);
}

// When it is on, the print command needs a saved document or one that was saved last; when it is
// off, a document still being entered can be printed as well.
static const TSpecialParam printsSavedOnly{
    "FATURA", "ONAYLIBASIM", 44206, "Only documents that are finished can be printed."};

template <const char* command> static QString WithLastSaved(TMenuContext& d)
{
    // With a last saved document numbered A1 the caption reads "Basım Yap: A1", so the user sees
    // which document the command will take. With none it is the bare command.
    const TLastSaved* last = d.LastSaved();
    return last ? QString(command) + ": " + last->Number : QString(command);
}
// Named static arrays, because a string literal can't be the template argument of WithLastSaved.
// They also serve as the plain text of the two commands.
static constexpr char printCommand[] = "Basım Yap", mailCommand[] = "E-Posta Gönder";

// clang-format off
static const TFormCommands documentCommands{TMenuOf::Document, {
    {.name = "NumaraDeg", .text = "&Numara Değişikliği", .shortCut = "Ctrl+N", .enabled = NumberMayChange},
    {.name = "KodDeg", .text = "&Kod Değişikliği", .shortCut = "Ctrl+O", .enabled = CustomerMayChange},
    {.name = "Kopyalama", .text = "Kop&yalama", .shortCut = "Ctrl+Y", .enabled = MayCopy},
    {.name = "YenileMenu", .text = "&Yenile", .shortCut = "Ctrl+L",
        .enabled = WHEN(WasOpened(d.document) && !d.form.HasUnsavedChanges() && !d.form.IsDifferentBranchOrder()
            && !d.PrintLocked() && (d.form.FEnable || d.form.FisEfatura)),
        .action = [](TMenuContext& d) { d.form.FormReFresh(nullptr); }},
    {.name = "SipariRevizyon1", .text = "Revizyon", .shown = HasRevisions},
    {.name = "RevizeEdilsin1", .text = "", .parent = "SipariRevizyon1",
        .shown = WHEN(RevisionsAreBackups() || HasScreen(TDocScreen::OrderRevision)),
        .enabled = WHEN(!IsRevised(d.document) && !d.document.SiparisKapali() && d.header.Tipi != ftMuhtelIf),
        .caption = RevisionCaption<0>},
    {.name = "ncekiSipari1", .text = "", .parent = "SipariRevizyon1",
        .enabled = WHEN(!d.header.RevisedOrder().isEmpty() || !RevisionBeside(d.header, false).isEmpty()),
        .caption = RevisionCaption<1>},
    {.name = "SonrakiSipari1", .text = "", .parent = "SipariRevizyon1",
        .enabled = WHEN(IsRevised(d.document) || !RevisionBeside(d.header, true).isEmpty()),
        .caption = RevisionCaption<2>},
    {.name = "YurtiYurtD1", .text = "", .shown = MayChangeSides, .caption = OtherSide},
    {.name = "KurlarGncellensin1", .text = "Kurlar Güncellensin", .shortCut = "Ctrl+U",
        .shown = WHEN((d.Is(WaybillKinds) || d.Is(OrderKinds)) && d.form.DovBTar && IsUnlocked(d)),
        .enabled = LinesMayChange, .action = UpdateRates},
    {.name = "BasmYap1", .text = printCommand, .shortCut = "Ctrl+P",
        .shown = WHEN(d.LastSaved() || (WasOpened(d.document) && !d.form.Locks->RefusesPrinted(d.document))),
        .enabled = WHEN(d.LastSaved() || d.saved || !printsSavedOnly.IsOn()), .caption = WithLastSaved<printCommand>},
    {.name = "BalantDetayListesi1", .text = "Bağlantı Detay Listesi", .shown = WHEN(IsLinked(d) && IsUnlocked(d)),
        .screen = TDocScreen::LinkDetails},
    {.name = "GridGrnmDeitir1", .text = "Grid Görünüm Değiştir"},
    {.name = "FiyatFarkFaturas1", .text = "Fiyat Farkı Faturası Oluştur", .shown = WHEN(d.saved && d.kind == afAFat),
        .enabled = WHEN(!d.form.HasUnsavedChanges()), .screen = TDocScreen::PriceDifference, .action = BillPriceDifference},
    {.name = "aleplemler1", .text = "&İşlemler"},
    {.name = "TeklifOlustur1", .text = "&Teklif Oluştur", .parent = "aleplemler1",
        .shown = WHEN(d.Is({afAlTalep, afSatTalep})), .enabled = WHEN(IsConverted(d) && MayRecord(OfferOf(d))),
        .action = [](TMenuContext& d) { ConvertRequest(d, OfferOf(d)); }},
    {.name = "SiparisOlustur1", .text = "&Sipariş Oluştur", .parent = "aleplemler1", .shown = WHEN(d.Is(OfferKinds)),
        .enabled = WHEN(IsConverted(d) && MayRecord(OrderOf(d))),
        .action = [](TMenuContext& d) { ConvertRequest(d, OrderOf(d)); }},
    {.name = "SatnAlmaTalepTeklifletirme1__40__10", .text = "Satın Alma Talep Te&klifleştirme", .parent = "aleplemler1",
        .shown = WHEN(d.saved && d.kind == afAlTalep)},
    {.name = "SatnAlmaTalepTeklifletirme1__40__6", .text = "Satı&n Alma Talep Siparişleştirme", .parent = "aleplemler1",
        .shown = WHEN(d.saved && d.kind == afAlTalep)},
    {.name = "SatFaturas1", .text = "Satış Faturası", .parent = "aleplemler1", .shown = IsResold,
        .enabled = WHEN(MayRecord(afSFat))},
    {.name = "Satrsaliyesi1", .text = "Satış İrsaliyesi", .parent = "aleplemler1", .shown = IsResold,
        .enabled = WHEN(MayRecord(afSIrs))},
    {.name = "CariKartiIzleme1", .text = "Cari Kartı İzleme", .shown = ShowsCustomerCard, .action = ShowCustomerCard},
    {.name = "EPostaGnder1", .text = mailCommand,
        .shown = WHEN((d.saved || d.LastSaved()) && d.kind != afLokalDepo && NeededSession().State().EPostaSistemiVar == 'E'),
        .caption = WithLastSaved<mailCommand>},
}, 10};

// The risk command stays visible but disabled while no customer is entered, because
// ShowCustomerRisk hands the customer code on without a test. The window it needs is checked in
// the rule for showing it.
static const TFormCommands documentWindows{TMenuOf::Document, {
    {.name = "Gekap2", .text = "Gekap",
        .shown = WHEN(d.saved && d.kind == afAFat && d.header.Tipi == ftIhracat && KeepsPackaging(d)),
        .screen = TDocScreen::ImportPackaging},
    {.name = "mniCariKart2", .text = "Risk Bilgisi Göster",
        .shown = WHEN(d.Is({afSFat, afSIrs, afSSip}) && HasCardWindow("ShowCariKart2")),
        .enabled = WHEN(!d.header.Cari.Kod.isEmpty()), .action = ShowCustomerRisk},
    {.name = "BelgeAkGrntle1", .text = "Belge Akışı Görüntüle", .shown = HasFlow, .screen = TDocScreen::DocumentFlow},
    {.name = "mnUstCargoStatus", .text = "Kargo Durumu", .shown = GoesByCargo, .screen = TDocScreen::CargoStatus,
        .action = ShowCargoStatus},
    {.name = "mnETahsilatKaydi", .text = "E-Tahsilat İle Ödeme Al", .shown = ECollectionApplies,
        .screen = TDocScreen::ECollection, .action = TakeECollectionPayment},
}, 30};
// clang-format on
