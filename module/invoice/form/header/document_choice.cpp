#include "module/invoice/form/header/document_choice.h"
#include "module/core/messages/catalogue.h"
#include "module/core/text/text.h"
#include "module/invoice/document/checks/document_checks.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/links/edocument_records.h"
#include "module/invoice/document/numbers/edocument_numbers.h"
#include "module/invoice/document/numbers/number_queries.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/document/storage/key_change.h"
#include "module/invoice/form/document_edit.h"
#include "module/invoice/form/header/customer_fields.h"
#include "module/invoice/form/header/document_type.h"
#include "module/invoice/form/header/header_parts.h"
#include "module/invoice/form/header/official_number.h"
#include "module/invoice/form/header_access.h"
#include "module/invoice/form/kind_groups.h"
#include "platform/base/errors.h"
#include "platform/ui/chosen_field.h"
#include "platform/ui/loss_question.h"
#include <QScopeGuard>

TDocumentChoice::TDocumentChoice(TGnlFatFrm& entry) : TFormPart(entry)
{
    form.Numara->OnExit = Method(this, &TDocumentChoice::NumaraExit);
    form.Numara->OnChange = Method(this, &TDocumentChoice::NumaraChange);
    static_cast<TRehberBtn*>(form.FindComponent("NumRehBtn"))->OnClick = Method(this, &TDocumentChoice::NumRehBtnClick);
}

// --- the user leaves the number

void TDocumentChoice::NumaraExit(TComponent*)
{
    if (form.ControlOrderCheck(form.Numara))
        LeaveNumber();
}

// What is open stays as it is until another number is typed. A purchase may be called by its official number, which has
// a place more than the document's own.
void TDocumentChoice::LeaveNumber()
{
    const QString typed = AsOfficial(TextOf(form.Numara)),
                  official = PurchaseKinds.contains(AltFat) && typed.size() > 15 ? typed : QString();
    if (official.isEmpty())
        CompleteNumber();
    else
        Put(form.Numara, PurchaseNumberFromEInvoiceId(official));
    const QString number = TextOf(form.Numara);
    if (open && open->number == number)
        return;
    if (RenumberNewDocument()) {
        if (!official.isEmpty())
            TakeOfficialNumber(form.Gib_Numara, official);
    } else if (LeaveDocument()) {
        Show({number, {}}, official);
    }
}

// Its rows get the number, too.
static bool GiveNumber(TGnlFatFrm& form)
{
    TGnlFat& document = *form.GnlFat;
    TKeyChange change{.number = TextOf(form.Numara), .keepDelivery = true};
    const int answer = ShowMessageDialog(
        Msg(22794, "Is the document that is being typed to").arg(change.number), mkYesNoCancel);
    if (answer == mrNo)
        return false;
    if (answer != mrYes || !ChangeDocumentKey(document, change)) {
        Put(form.Numara, document.Ust.FatIrs_No);
        FocusAndSelect(form.Numara, true);
        form.HataForm->Kontrol();
        Abort();
    }
    if (TUstBilgiler& stored = document.EskiUst; !stored.FatIrs_No.isEmpty())
        stored.FatIrs_No = change.number;
    return true;
}

static bool IsTaken(TGnlFatFrm& form, const QString& supplier)
{
    const QString number = TextOf(form.Numara);
    return IsCariKeyedKind(form.AltFat)
        ? CheckDocumentExists(*form.Query2, form.AltFat, number, false, supplier)
        : DocumentExists(*form.Query2, form.AltFat, number, false, {});
}

// A document that is being typed stays the same under another free number, with all that was chosen for it. The user is
// asked once it has lines.
bool TDocumentChoice::RenumberNewDocument()
{
    if (!open || WasOpened(*GnlFat) || GnlFat->Onaylandimi() || IsTaken(form, TextOf(form.CariKod))
        || (IsStored(*GnlFat) && !GiveNumber(form)))
        return false;
    const QString kept = proposed;
    TakeNumber(TextOf(form.Numara));
    proposed = kept;
    if (form.Gib_Numara && (AltFat == afSFat || (AltFat == afAFat && !HoldsTypedNumber(form.Gib_Numara))))
        Put(form.Gib_Numara, OfficialNumber(form));
    if (IsStored(*GnlFat))
        form.Edit->Change([this] {
            GnlFat->Ust.Gib_Fatirs_No = TextOf(form.Gib_Numara);
            return true;
        });
    return true;
}

// --- the user leaves the supplier of a purchase

void TDocumentChoice::LeaveSupplier(const TUstBilgiler& stood)
{
    const QString official = HoldsTypedNumber(form.Gib_Numara) ? TextOf(form.Gib_Numara) : QString();
    if (official.size() > 15 && !IsStored(*GnlFat))
        Put(form.Numara, PurchaseNumberFromEInvoiceId(official, AltFat, TextOf(form.CariKod)));
    const TDocumentName wanted{TextOf(form.Numara), TextOf(form.CariKod)};
    if (open == wanted)
        return;
    if (open && StaysWithAnotherSupplier())
        GiveToSupplier(stood, wanted);
    else if (open ? LeaveForSupplier(stood) : LeaveDocument())
        Show(wanted, official);
}

// A purchase that is not saved yet, unless the other one has a document of that number, or the e-document of this one
// came from its supplier.
bool TDocumentChoice::StaysWithAnotherSupplier() const
{
    const QString number = TextOf(form.Numara);
    return !GnlFat->Onaylandimi() && !IsTaken(form, TextOf(form.CariKod))
        && !IsEfaturaRecord(number, open->supplier, AltFat, false, {})
        && !IsEIrsaliyeRecord(number, open->supplier, AltFat, {}, {});
}

void TDocumentChoice::GiveToSupplier(const TUstBilgiler& stood, const TDocumentName& wanted)
{
    TUstBilgiler& header = GnlFat->Ust;
    auto back = qScopeGuard([&] { header = stood; });
    if (WasOpened(*GnlFat))  // else he is asked when the document is his
        form.Customer->TakeContract();
    back.dismiss();
    if (!GiveToCustomer(form, open->supplier, &stood))
        return;
    open = wanted;
    if (!IsStored(*GnlFat))
        header.FatIrs_No = TextOf(form.Numara);  // another one, where the supplier has the usual one already
}

// Another supplier was typed over that of the open document. That changes nothing of it, and is rarely meant to begin
// another one.
bool TDocumentChoice::LeaveForSupplier(const TUstBilgiler& stood)
{
    TUstBilgiler& header = GnlFat->Ust;
    const TUstBilgiler typed = std::exchange(header, stood);
    form.Customer->Show();
    if (typed.Cari.Kod == kWalkIn || stood.Cari.Kod == kWalkIn)  // the type went with him
        form.DocumentType->Set(stood.Tipi);
    if (GnlFat->Onaylandimi() && !IsTaken(form, typed.Cari.Kod)
        && ShowMessageDialog(Msg(22372, "In a saved document, this field changes by Ctrl+O") + '\n'
                   + Msg(22374, "Enter another document of %1 with the same number?").arg(typed.Cari.Isim),
               mkYesNoLoss)
            != mrYes) {
        FocusAndSelect(form.CariKod, true);
        return false;
    }
    if (!LeaveDocument())
        return false;
    header = typed;
    form.Customer->Show();
    return true;
}

// --- from one document to another

// A document with lines is not left without a question.
bool TDocumentChoice::LeaveDocument()
{
    bool leave = true;
    if (open)
        form.FormCloseQuery(&form, leave);
    if (leave) {
        form.FDegistirildi = false;
        return true;
    }
    Put(form.Numara, open->number);
    if (PurchaseKinds.contains(AltFat))
        Put(form.CariKod, open->supplier);
    FocusAndSelect(form.Numara, true);
    return false;
}

// A purchase without its supplier is a new one until he is typed.
void TDocumentChoice::Show(const TDocumentName& wanted, const QString& official)
{
    open = wanted;
    shownHeader.clear();
    form.ForgetLines();
    const bool passedCustomer = !form.CariKod->Enabled()
        && form.ActiveControl() == form.Tarih;  // a saved document had closed it
    if (PurchaseKinds.contains(AltFat) && wanted.supplier.isEmpty())
        form.StartNewDocument(false);
    else
        form.OpenDocument(wanted.supplier);
    if (!official.isEmpty() && !IsStored(*GnlFat) && TextOf(form.Gib_Numara).isEmpty())
        TakeOfficialNumber(form.Gib_Numara, official);
    if (passedCustomer && form.CariKod->CanFocus() && form.ActiveControl() == form.Tarih)
        FocusAndSelect(ChosenOr(form.CariKod), true);
}

void TDocumentChoice::OpenNumber()
{
    open.reset();
    lastNumber.clear();
    form.SetActiveControl(form.Numara);
    form.SetActiveControl(PurchaseKinds.contains(AltFat) ? static_cast<TWinControl*>(form.CariKod) : form.Tarih);
    if (form.ActiveControl() == form.CariKod && !TextOf(form.CariKod).isEmpty())
        form.SetActiveControl(form.Tarih);
}

void TDocumentChoice::OpenStored(const TUstBilgiler& header)
{
    Put(form.Numara, header.FatIrs_No);
    Put(form.CariKod, header.Cari.Kod);
    proposed.clear();
    OpenNumber();
}

void TDocumentChoice::BeginAnother()
{
    if (!LeaveDocument())
        return;
    const QString next = NextNumber();
    Put(form.Numara, next);
    FocusAndSelect(form.Numara, true);
    if (next.isEmpty())
        return;
    proposed = next;
    open.reset();
    if (!TransferKinds.contains(AltFat))  // a saved document had closed the field
        form.CariKod->SetEnabled(true);
    FocusAndSelect(form.CariKod->Enabled() ? static_cast<TWinControl*>(form.CariKod) : form.Tarih, true);
}

void TDocumentChoice::Undo()
{
    if (!open || (form.FDegistirildi && !LeaveDocument()))
        return;
    form.FDegistirildi = false;
    if (IsStored(*GnlFat)) {
        Put(form.Numara, GnlFat->Ust.FatIrs_No);
        if (PurchaseKinds.contains(AltFat))
            Put(form.CariKod, GnlFat->Ust.Cari.Kod);
        return OpenNumber();
    }
    form.ForgetLines();
    form.StartNewDocument(false);
    FocusAndSelect(form.CariKod->CanFocus() ? form.CariKod.get() : form.Numara.get(), true);
}

void TDocumentChoice::Refuse()
{
    open.reset();
    Put(form.Numara, QString());
}

void TDocumentChoice::Renamed() { open = {GnlFat->Ust.FatIrs_No, open ? open->supplier : QString()}; }

// --- what was typed into its header

// Without the number: another one is no change, but another document.
QString TDocumentChoice::TypedHeader() const
{
    QString typed;
    for (const TGroupBox* group : {form._FaturaSabitGrp.get(), form._FaturaEkGrp.get(), form.CariBilgiGrp.get()})
        for (const TControl* part : group->Controls())
            if (const auto* box = dynamic_cast<const TCheckBox*>(part))
                typed += box->Checked() ? "1|" : "0|";
            else if (const auto* text = dynamic_cast<const TTextControl*>(part); text && !text->ReadOnly()
                     && text != form.Numara
                     && (text != form.CariKod || form.CariKod->Enabled()))  // where a list named its depots
                typed += text->Text().trimmed() + '|';
    return typed;
}

void TDocumentChoice::NoteHeader()
{
    if (IsStored(*GnlFat))
        shownHeader = TypedHeader();
}

bool TDocumentChoice::HasTypedHeader() const { return !shownHeader.isEmpty() && TypedHeader() != shownHeader; }
