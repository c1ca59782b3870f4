#include "module/invoice/form/header/customer_fields.h"
#include "module/banking/dialogs/contracts/contract_choice.h"
#include "module/conditions/customer_terms.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/rights/data_lock.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/core/text/text.h"
#include "module/data/cards/customer.h"
#include "module/data/dataset/xquery.h"
#include "module/edoc/dialogs/accounts/account_form.h"
#include "module/invoice/document/customer_reads.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/header_json.h"
#include "module/invoice/document/terms.h"
#include "module/invoice/document/checks/document_checks.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/numbers/edocument_numbers.h"
#include "module/invoice/document/numbers/number_series.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/document/storage/key_change.h"
#include "module/invoice/form/conditions/conditions_tab.h"
#include "module/invoice/form/conditions/gifts.h"
#include "module/invoice/form/document_edit.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/form/header/document_choice.h"
#include "module/invoice/form/header/document_type.h"
#include "module/invoice/form/header/header_parts.h"
#include "module/invoice/form/header/official_number.h"
#include "module/invoice/form/header_access.h"
#include "module/invoice/form/kind_groups.h"
#include "module/invoice/lines/stock_reads.h"
#include "module/invoice/params/param_record.h"
#include "module/ui/controls/typed_names.h"
#include "module/ui/framework/modal.h"
#include "platform/base/errors.h"
#include "platform/ui/chosen_field.h"
#include <QScopeGuard>

TCustomerFields::TCustomerFields(TGnlFatFrm& entry) : TFormPart(entry)
{
    form.CariKod->OnExit = Method(this, &TCustomerFields::CariKodExit);
    form.CariKod->OnChange = Method(this, &TCustomerFields::CariKodChange);
}

void TCustomerFields::Clear()
{
    for (TControl* part : form.CariBilgiGrp->Controls())
        if (auto* field = dynamic_cast<TEdit*>(part))
            field->SetText(QString());
}

bool TCustomerFields::IsWalkIn() const { return TextOf(form.CariKod) == QString(15, '0'); }

void TCustomerFields::Show()
{
    const TUstBilgiler& header = GnlFat->Ust;
    const TCariMas& customer = header.Cari;
    Clear();
    for (TControl* part : form.CariBilgiGrp->Controls())
        if (auto* field = dynamic_cast<TEdit*>(part)) {
            field->SetReadOnly(!IsWalkIn());
            field->TabStop = IsWalkIn();
        }
    if (SlipKinds.contains(AltFat)) {  // the account that the exit place names
        Put(form.CariIsim, header.TempUzunKod);
        Put(form.CariAdres, header.TesCari.Isim);
        return;
    }
    Put(form.CariKod, customer.Kod);
    Put(form.CariIsim, customer.Isim);
    if (TransferKinds.contains(AltFat)) {
        Put(form.CariAdres, header.TesCari.Isim);
        return;
    }
    Put(form.CariAciklama1, customer.ACIK1);
    Put(form.CariAciklama2, customer.ACIK2);
    Put(form.CariAciklama3, customer.ACIK3);
    Put(form.CariAdres, customer.Adres);
    Put(form.CariIlce, customer.Ilce);
    Put(form.CariIl, customer.Il);
    Put(form.CariVergiDairesi, customer.Vergi_Dairesi);
    Put(form.CariVergiNo, customer.Vergi_Numarasi);
    Put(form.CariTcKimlikNo, customer.TCKimlikNo);
}

bool TCustomerFields::AskForWalkIn()
{
    form.TakeCustomer();
    TUstBilgiler& header = GnlFat->Ust;
    const auto window = NewDialog<TMuhCariForm>(
        &form, header, DateOf(form.Tarih), GnlFat->FSurum ? TMuhCariForm::StoredWalkIn : TMuhCariForm::WalkIn);
    window->fMuhtelifCariKaydet = GnlPrm->MuhtelifCariKaydet;
    if (window->ShowModal() != mrOk)
        return false;
    Put(form.CariKod, header.Cari.Kod);
    Show();
    if (InvoiceKinds.contains(AltFat) && !IsWalkIn())
        form.DocumentType->Set(window->FMuhtelifTip ? ftMuhtelIf : ftAcik);
    return true;
}

// Locked customers take no documents of this kind.
bool TCustomerFields::IsFree(const QString& code)
{
    if (code.isEmpty() || !IsCariKilitli(*form.Query2, code, 1, AltFat, 0))
        return true;
    form.Report(code + ' ' + FormText(1369, 255));
    return false;
}

bool TCustomerFields::TakesEInvoices() const  // the customer, on the document's date
{
    const TCariMas& customer = GnlFat->Ust.Cari;
    return customer.EFaturaCari && DateOf(form.Tarih) >= customer.EFaturaTarih;
}

void TCustomerFields::CariKodChange(TComponent*)
{
    if (!form.Tipi || !GnlFat || !GnlFat->IsFatura())
        return;
    const bool walkIn = form.CariKod->Text() == kWalkIn;
    if (walkIn && !IsReturn(form.DocumentType->Chosen()))
        form.DocumentType->Set(ftMuhtelIf);
    ApplyControlRight(form.Tipi, !walkIn || AltFat == afAFat, &form.NFDList);  // he may give goods back
}

static void ShowContract(TGnlFatFrm& form)
{
    const int number = form.GnlFat->Ust.BaglantiNo;
    Put(form.baglantino, number > 0 ? QString::number(number) : QString());
}

bool GiveToCustomer(TGnlFatFrm& form, const TCariKodu& before, const TUstBilgiler* stood)
{
    TGnlFat& document = *form.GnlFat;
    TUstBilgiler& header = document.Ust;
    const bool same = SameCode(before, header.Cari.Kod),
               otherContract = stood && stood->BaglantiNo != header.BaglantiNo;
    if (!IsStored(document) || document.Onaylandimi() || (same && !otherContract))
        return true;
    TKeyChange change{.customer = header.Cari.Kod, .keepDelivery = true, .contract = header.BaglantiNo};
    const TCariMas customer = header.Cari;
    if (stood)
        header.Cari = stood->Cari;
    else
        CariBilgiGetir(before, header.Cari, *form.Query);
    if (!same && !ChangeDocumentKey(document, change)) {
        if (stood)
            header = *stood;
        ShowContract(form);
        form.Customer->Show();
        FocusAndSelect(form.CariKod, true);
        form.HataForm->Kontrol();
        return false;
    }
    const TUstBilgiler was = stood ? *stood : header;  // his contract has changed it since
    form.Edit->LoadLines();
    header.Cari = customer;
    if (TUstBilgiler& stored = document.EskiUst; !stored.FatIrs_No.isEmpty()) {
        stored.Cari = customer;
        stored.BrutTutar = 0;  // his totals are still to be made
    }
    if (const double given = was.Cari.ISKONTO_ORANI; given != 0 && HasGivenDiscount(header, 1, given))
        header.Gen_Isk[1] = {};
    form.fIskontoCarisi = {};  // the totals page proposes that of the other one
    return form.Edit->Change([&] {
        TCustomerTerms terms(document, was);
        terms.Follow();
        terms.LeaveDiscounts();
        form.Kosullar->PrepareEngine();
        form.Gifts->AddAll(terms.FollowGifts());
        if (document.Prm.vade_gun != 'E')
            for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList())
                line->STra_ODEGUN = 0;  // as those that are typed: they are due with the document
        return true;
    });
}

void TCustomerFields::CariKodExit(TComponent*)
{
    if (form.ControlOrderCheck(form.CariKod))  // whoever goes back comes by again, or passes him by
        TakeTyped();
}

// Whoever went back from him, and on by a click, gets what comes with him before he types something else.
void TCustomerFields::TakePassedBy()
{
    const bool inHouse = SlipKinds.contains(AltFat) || AltFat == afLokalDepo || IsTicked(form.TransDepoSube);
    const QString typed = TextOf(form.CariKod);
    if (!inHouse && form.CariKod->Enabled() && !typed.isEmpty() && !SameCode(typed, GnlFat->Ust.Cari.Kod)
        && form.ControlOrderCheck(form.CariKod))
        TakeTyped();
}

// The customer's card into the header. False: nobody has that code, and the user was told, or has another one by now.
static bool FindCustomer(TGnlFatFrm& form)
{
    if (CariBilgiGetir(TextOf(form.CariKod), form.GnlFat->Ust.Cari, *form.Query))
        return true;
    FocusAndSelect(form.CariKod, true);
    const TTypedName found = form.Visible() ? FindTypedCode(form) : TTypedName::None;
    if (found == TTypedName::Taken)
        form.FocusControl(ChosenOr(form.FindNext(form.CariKod, true)));
    else if (found == TTypedName::None)
        form.Refuse(form.CariKod, 9231);
    return false;
}

// Another customer has other contracts, and other sub-codes.
static void LeaveCustomer(TGnlFatFrm& form, const TCariKodu& before)
{
    TUstBilgiler& header = form.GnlFat->Ust;
    form.Kosullar->ForgetCustomer(before);
    header.BaglantiNo = 0;
    if (header.Yedek == 'S' && !WasOpened(*form.GnlFat)) {
        header.Yedek = QChar();
        header.Siparis = {};
    }
}

// A supplier has numbers of his own: his document of this number may be opened now. "stood": the header with the one
// before. False: the document stays with another supplier than was typed.
static bool OpenHisDocument(TGnlFatFrm& form, const TUstBilgiler& stood, TFatTip ofWalkIn)
{
    TUstBilgiler& header = form.GnlFat->Ust;
    const TCariMas supplier = header.Cari;
    const bool walkIn = TextOf(form.CariKod) == kWalkIn;
    form.Choice->LeaveSupplier(stood);
    const bool stays = !SameCode(TextOf(form.CariKod), supplier.Kod);
    if (stays && SameCode(TextOf(form.CariKod), stood.Cari.Kod))
        header = stood;
    else if (stays)
        CariBilgiGetir(TextOf(form.CariKod), header.Cari, *form.Query);
    else if (!walkIn)
        header.Cari = supplier;
    else if (!WasOpened(*form.GnlFat))
        form.DocumentType->Set(ofWalkIn);
    TakeTermsOfContract(header);  // of one that was opened
    return !stays;
}

void TCustomerFields::TakeTyped()
{
    if (SlipKinds.contains(AltFat))
        return TakeAccount();
    const bool invoice = InvoiceKinds.contains(AltFat), purchase = AltFat == afAFat || AltFat == afAIrs;
    if (TextOf(form.CariKod).isEmpty() && (invoice || OfferKinds.contains(AltFat)))
        Put(form.CariKod, kWalkIn);
    const bool walkIn = TextOf(form.CariKod) == kWalkIn;
    const TFatTip ofWalkIn = IsReturn(form.DocumentType->Chosen()) ? form.DocumentType->Chosen() : ftMuhtelIf;
    TUstBilgiler& header = GnlFat->Ust;
    const TUstBilgiler stood = header;
    const TCariKodu before = header.Cari.Kod;
    const bool another = !SameCode(TextOf(form.CariKod), before);
    if (invoice && walkIn)
        form.DocumentType->Set(ofWalkIn);
    else if (invoice && another && form.DocumentType->Chosen() == ftMuhtelIf)
        form.DocumentType->Set(ftAcik);

    if (!FindCustomer(form))
        return;
    auto back = qScopeGuard([&] { header = stood; });  // whoever is refused leaves it with the one before
    if (another)
        LeaveCustomer(form, before);
    if ((AltFat == afSFat || AltFat == afSIrs || IsOrder(AltFat)) && (another || !WasOpened(*GnlFat)))
        TakeContract();  // a stored document keeps the one that it was made under
    else
        TakeTermsOfContract(header);
    if (!IsFree(header.Cari.Kod)) {
        FocusAndSelect(form.CariKod, true);
        Abort();
    }
    back.dismiss();
    ShowContract(form);
    Show();

    if (purchase ? !OpenHisDocument(form, stood, ofWalkIn) : !GiveToCustomer(form, before, &stood))
        return;
    if (!WasOpened(*GnlFat)) {
        if (purchase) {
            const TUstBilgiler without = header;
            TakeContract();
            if (!GiveToCustomer(form, without.Cari.Kod, &without))
                return;
        }
        const TCariKodu filledFor = std::exchange(form.DefaultsOf, header.Cari.Kod);
        if (filledFor != header.Cari.Kod)  // who passes his code keeps what he typed
            TakeDefaults();
    } else if (another && !GnlFat->Onaylandimi()) {
        ShowFollowedDefaults();
    }
    form.ShowStatus();
    form.RefreshHeaderState();
    form.Choice->ProposeFittingNumber();
}

// The same for a slip: its lines that went to the account before go to the new one.
static bool GiveToAccount(TGnlFatFrm& form, QChar place, const QString& account)
{
    TGnlFat& document = *form.GnlFat;
    TUstBilgiler& header = document.Ust;
    const QString before = header.TempUzunKod;
    const QChar placeBefore = header.CikisYeri;
    if (!IsStored(document) || document.Onaylandimi() || SameCode(before, account))
        return true;
    header.CikisYeri = place;
    if (TKeyChange change{.customer = account}; !ChangeDocumentKey(document, change)) {
        Put(form.CariKod, before);
        FocusAndSelect(form.CariKod, true);
        form.HataForm->Kontrol();
        return false;
    }
    header.Cari.Kod = account;
    header.TempUzunKod = account;
    if (TUstBilgiler& stored = document.EskiUst; !stored.FatIrs_No.isEmpty()) {
        stored.Cari.Kod = account;
        stored.TempUzunKod = account;
        stored.CikisYeri = place;
    }
    return form.Edit->Change([&] {
        GiveLinesToAccount(document, {placeBefore, before}, {place, account});
        return true;
    });
}

// A slip names what the goods were used for: an expense, a stock, a group, or a customer.
void TCustomerFields::TakeAccount()
{
    TUstBilgiler& header = GnlFat->Ust;
    const QChar place = form.CikisYeri ? FirstCharOrDefault(form.CikisYeri->Text(), 'M') : QChar('M');
    QString account = TextOf(form.CariKod), name;
    if (!FindExpense(*form.Query2, place, account, true, name)) {
        form.Refuse(form.CariKod, 9232);
        return;
    }
    Put(form.CariKod, account);
    if (!GiveToAccount(form, place, account))
        return;
    Put(form.CariIsim, name);
    header.CikisYeri = place;
    header.TempUzunKod = account;
    if (place != 'F' || !CariBilgiGetir(TextOf(form.CariKod), header.Cari, *form.Query))
        return;
    if (form.ProjeUst && !WasOpened(*GnlFat))
        Put(form.ProjeUst, GetRefProjeKodu({.customer = header.Cari.Kod}).ProjeKodu);
    if (!IsFree(header.Cari.Kod)) {
        FocusAndSelect(form.CariKod, true);
        Abort();
    }
}

void TCustomerFields::TakeContract()
{
    TUstBilgiler& header = GnlFat->Ust;
    const bool taken = CariBaglantiKontrol(
        *form.CariKod, *GnlFat, *form.Query, form.FiyatTarihi != nullptr, form.ConditionsApply(), *HataForm);
    ShowContract(form);
    if (!taken)
        return;
    Put(form.CariKod, header.Cari.Kod);
    if (header.BaglantiNo <= 0)  // what was typed stays
        return;
    if (!IsZeroDate(header.FiyatTarihi))
        Put(form.FiyatTarihi, header.FiyatTarihi);
    Put(form.ProjeUst, header.Proje_Kodu);
    Put(form.PlasKod, header.Pla_Kodu);
}

static const TSpecialParam deliveryFollowsCustomer{"FATURA", "TESLIMCARITASI", 43114,
    "The customer becomes the delivery customer too. With GENEL one", TSpecialParam::Text};

static TWinControl* PaymentPlanOf(TGnlFatFrm& form)
{
    return form.GnlPrm->Kosul_Uygula == 'E' ? static_cast<TWinControl*>(form.Kosullar->OdemeKod) : form.OdemeKodu;
}

// Of a document that somebody goes on with: it has followed its customer, and keeps what was typed.
void TCustomerFields::ShowFollowedDefaults()
{
    const TUstBilgiler& header = GnlFat->Ust;
    Put(form.PlasKod, header.Pla_Kodu);
    if (form.ProjeUst)
        Put(form.ProjeUst, header.Proje_Kodu);
    Put(PaymentPlanOf(form), header.OdeKod);
}

// What a new document takes from its customer's card.
void TCustomerFields::TakeDefaults()
{
    TUstBilgiler& header = GnlFat->Ust;
    const TCariMas& customer = header.Cari;
    if (header.BaglantiNo <= 0 || TextOf(form.PlasKod).isEmpty())
        Put(form.PlasKod, customer.plasiyer_kodu);
    if (form.ProjeUst)
        Put(form.ProjeUst, ProjectOf(header));
    if (!IsStored(*GnlFat))  // else it has followed him, or his condition
        header.OdeKod = customer.OdeKod;
    Put(PaymentPlanOf(form), header.OdeKod);
    Put(form.BirimMaliyet, customer.NAKLIYE_KATSAYISI);
    Put(form.Bolgf_isk, customer.AgirlikIsk);
    header.Bolge_Farki_Isk = customer.AgirlikIsk;
    const QString rule = deliveryFollowsCustomer.Value();  // GENEL: one that was chosen stays
    if (form.TeslimatGrp && form.TeslimatGrp->Visible() && deliveryFollowsCustomer.IsOn()
        && (rule != "GENEL" || TextOf(form.TesKod).isEmpty())) {
        CariBilgiGetir(customer.Kod, header.TesCari, *form.Query2);
        form.FillDeliveryBlock(true);
    }
}
