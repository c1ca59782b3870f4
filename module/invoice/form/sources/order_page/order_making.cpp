// The new document is made of what is ticked, or of the document whose number was typed.
#include "module/invoice/form/sources/order_tab.h"
#include "module/core/sql/literals.h"
#include "module/invoice/document/conversion/conversion.h"
#include "module/invoice/document/customer_reads.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/document/numbers/edocument_numbers.h"
#include "module/invoice/document/links/edocument_records.h"
#include "module/invoice/document/checks/entry_rights.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/numbers/number.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/form/extras/line_extras.h"
#include "module/invoice/form/header/customer_fields.h"
#include "module/invoice/form/header/document_choice.h"
#include "module/invoice/form/header_access.h"
#include "module/invoice/form/kind_groups.h"
#include "module/invoice/form/sources/order_page/order_delivery_form.h"
#include "module/invoice/lines/line_rules.h"
#include "module/invoice/lines/source_documents.h"
#include "module/invoice/params/param_record.h"
#include "platform/ui/screen.h"

// Ticked rows go before a typed number, and with neither the form moves on without a source. The
// number is padded first because the search for it asks for an exact match. Whenever a step fails,
// the cursor goes back to a field that can be corrected.
void TSiparisTab::SipAktarBtnClick(TComponent*)
{
    PadNumber();
    std::vector<TPickedDocument> picked = PickedDocuments();
    if (!picked.empty() && !DeliveryCustomerExists())
        return;
    if (picked.empty() && !TextOf(SiparisNumarasi).isEmpty()) {
        picked = TypedDocument();
        if (picked.empty())
            return FocusAndSelect(SiparisNumarasi, true);
    }
    if (picked.empty())
        return GoOnWithoutSource();
    if (!std::ranges::all_of(picked, [this](const TPickedDocument& each) { return CustomerIsFree(each.customer); }))
        return FocusAndSelect(CariKodu, true);
    if (!MakeOfDocuments(picked))
        FocusAndSelect(SiparisNumarasi, true);
}

// Gathers the ticked rows into one entry for each document. Number and customer together make the
// key, as two suppliers may have used the same number.
std::vector<TPickedDocument> TSiparisTab::PickedDocuments()
{
    std::vector<TPickedDocument> picked;
    for (const auto& row : fDataList) {
        if (!row->Selected)
            continue;
        auto document = std::ranges::find_if(picked,
            [&](const TPickedDocument& each) { return each.number == row->BelgeNo && each.customer == row->CariKodu; });
        if (document == picked.end())
            document = picked.insert(document, {row->BelgeNo, row->CariKodu, {}});
        // A row for a line adds its key, a row for a whole document adds its place: the same order
        // ticked for X and for Y becomes one entry with the places X and Y. A row without a
        // delivery customer adds an empty code, so the set is then not empty and does not mean any
        // place.
        if (row->LineKey)
            document->lines += row->LineKey;
        else
            document->places += row->TesCariKod;
    }
    return picked;
}

std::vector<TPickedDocument> TSiparisTab::TypedDocument()
{
    // Lines are not asked for, so this returns one row for each place of the document. With an
    // empty customer field the number is looked up for all customers, which is why the loop below
    // must check that only one was found.
    const TOpenDocuments lines = OpenDocuments(*form.Query, *GnlPrm,
        {.source = SourceKind(),
            .target = AltFat,
            .number = TextOf(SiparisNumarasi),
            .customer = TextOf(CariKodu),
            .delivery = GnlPrm->SATIRBAZITESLIMCARI == 'E' && AltFat < afDepo ? TextOf(TeslimCariKodu) : QString()});
    if (lines.empty()) {
        TellWhyItIsNotOpen();
        return {};
    }
    TPickedDocument document{lines[0]->BelgeNo, lines[0]->CariKodu, {}};
    for (const auto& row : lines) {
        if (row->CariKodu != document.customer) {  // several suppliers have that number
            form.Report(9851);
            return {};
        }
        document.places += row->TesCariKod;
    }
    return {document};
}

void TSiparisTab::TellWhyItIsNotOpen()
{
    // FindsDocument has to run before TIPI is read, since the type is taken from form.Query.
    const bool waybills = ListsWaybills(), known = FindsDocument(false);
    const QString type = known && !waybills ? form.Query->FieldByName("TIPI").AsString() : QString();
    // The same rule as in the list's conditions, where orders of type 6 are left out when an
    // invoice is to be made.
    const bool isExport = type == "6";
    if (isExport && InvoiceKinds.contains(AltFat))
        form.Report(3266);
    else if (!known && !waybills)
        form.Report(WhyNoOrder(SourceKind(), TextOf(SiparisNumarasi)));
    else if (!known || GnlFat->Sources.SiparisKontrol(true, type.isEmpty() ? QChar(' ') : type[0], true))
        form.Report(WhyNothingIsOpen(known));
}

// An empty field passes without a query. Otherwise the code must stand in the table that
// IsTeslimCariGosterme names, and Refuse is reached only when no record was found.
bool TSiparisTab::DeliveryCustomerExists()
{
    QString table;
    IsTeslimCariGosterme(table);
    return TextOf(TeslimCariKodu).isEmpty()
        || form.Query->RecSQL(
            Sql("Select CARI_KOD From %1 Where CARI_KOD = %2", SqlPiece{table}, TextOf(TeslimCariKodu)))
        || form.Refuse(TeslimCariKodu, 9231);
}

void TSiparisTab::GoOnWithoutSource()
{
    if (TextOf(CariKodu) != listedFor)  // whose orders he has not seen yet
        return SiparisleriGetirClick(nullptr);
    // The customer is carried over only after the page has changed, and one that is already
    // entered there is kept.
    if (form.SayfaKontrol->SelectNextPage(true) && !listedFor.isEmpty() && TextOf(form.CariKod).isEmpty())
        Put(form.CariKod, listedFor);
}

bool TSiparisTab::CustomerIsFree(const QString& code)
{
    // This lock is looked up only when the source is of the form's own order kind; the customer's
    // general check follows in either case.
    if (SourceKind() == form.SipAltFat && IsCariKilitli(*form.Query2, code, 1, SourceKind(), 0)) {
        form.Report(code + ' ' + FormText(1369, 255));
        return false;
    }
    return form.Customer->IsFree(code);
}

bool TSiparisTab::MakeOfDocuments(const std::vector<TPickedDocument>& picked)
{
    TGnlFat source(HataForm, *GnlPrm, SourceKind(), false, nullptr);
    auto* dialog = TForm::New<TSipOnaylama>(&form, AltFat, source, TextOf(TeslimCariKodu));
    // The dialog works on source by reference. Locals are destroyed in reverse order, so source
    // must be declared before this for the dialog to go first.
    const std::unique_ptr<TForm, void (*)(TForm*)> freed(dialog, [](TForm* form) { form->Free(); });
    if (!dialog->SipKalemleriYukle(picked) || dialog->ShowModal() != mrOk)
        return false;
    // Kind, number and date are taken from the dialog, where they were settled, and the checks and
    // the conversion below use these.
    form.AltFat = dialog->AltFat;
    const TGnlFatNo number = dialog->UstNo->Text();
    const QDateTime date = dialog->YeniTarih();
    // Asked only now, as the right is checked for the number and date that came out of the dialog.
    // The comma shows the collected errors and then returns false.
    if (!CheckUserRight(
            -1, 0, poRecord, {}, FormText(WaybillKinds.contains(AltFat) ? 1784 : 1785) + ' ' + number, date, HataForm))
        return HataForm->Kontrol(), false;
    const bool leaves = AltFat == afSIrs || TransferKinds.contains(AltFat) || AltFat == afAmbarC;
    // The official number must be in the header before Convert is called, as the conversion works
    // on this same source.
    if (leaves && GnlPrm->EIRSALIYE && IsEIrsSeri(number, nullptr)) {  // with an e-waybill
        QString official;
        GibNoYilSonuKontrol(number, official, date);
        source.Ust.EBelgeKont = 1;
        source.Ust.Gib_Fatirs_No = official;
    }
    if (AltFat < afDepo)
        OfferVatOfCards(source);
    const bool done = Convert(source, number, date);
    // Errors are shown whether the conversion succeeded or not, and before the form turns to the
    // new document.
    HataForm->Kontrol();
    if (done)
        ContinueIn(source.Ust);
    return done;
}

// What is listed decides first: waybills take their own way whatever the target is. Only for
// orders does the target kind choose between transfer, slip and, for all that remains, waybill or
// invoice. The first two are also given the callback for serial numbers.
bool TSiparisTab::Convert(TGnlFat& source, TGnlFatNo number, const QDateTime& date)
{
    const TBusyCursor busy;
    constexpr bool inOwnTransaction = true;
    TGnlFatNo slip = TextOf(form.ambar_fisno);
    TFaturaDocNumber next(HataForm);
    if (ListsWaybills())
        return source.IrsParcali_Fat(AltFat, number, &next, date, slip, *form.Query);
    if (TransferKinds.contains(AltFat))
        return source.Sip_DepTrans(AltFat, number, &next, date, slip, inOwnTransaction, TLineExtras::AskSerialsOf);
    if (SlipKinds.contains(AltFat))
        return source.Sip_Ambar(AltFat, number, &next, date, slip, inOwnTransaction, TLineExtras::AskSerialsOf);
    return source.Sip_IrsFat(AltFat, number, &next, date, slip, *form.Query, inOwnTransaction);
}

void TSiparisTab::ContinueIn(const TUstBilgiler& header)
{
    // The rows belong to the list as it was before the conversion, so they are dropped and cannot
    // be ticked for a second document.
    fDataList.clear();
    form.SayfaKontrol->SelectPage(form.UstTS);
    // Hidden only after another page has been selected, so the page in view is not the one that
    // disappears.
    form.SipTS->SetTabVisible(false);
    form.Choice->OpenStored(header);
    form.FDegistirildi = !GnlFat->Onaylandimi();  // closing asks what shall become of it
}
