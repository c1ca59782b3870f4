/*
 * Runs the dialog that changes the number or customer of a document, copies it, or makes a sales
 * document from it. The operation decides which fields are shown, and kind and prm are those of
 * the document that results. Leaving a field renews the proposals in a fixed order: name, number,
 * official number. OK runs NumaraExit, Allowed and TakeContract, then Copy or Change, which fill
 * Sonuc; the window closes only if they succeed, and otherwise keeps what was typed.
 */
#include "module/invoice/dialogs/document/key_dialog.h"
#include "module/banking/dialogs/contracts/contract_choice.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/settings/declared_params.h"
#include "module/core/sql/literals.h"
#include "module/data/cards/official_number.h"
#include "module/invoice/document/checks/document_checks.h"
#include "module/invoice/document/conversion/conversion.h"
#include "module/invoice/document/conversion/resale.h"
#include "module/invoice/document/customer_reads.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/links/edocument_records.h"
#include "module/invoice/document/links/named_waybills.h"
#include "module/invoice/document/links/same_goods.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/numbers/edocument_numbers.h"
#include "module/invoice/document/numbers/number_queries.h"
#include "module/invoice/document/numbers/number_series.h"
#include "module/invoice/document/numbers/own_series.h"
#include "module/invoice/document/storage/document_copy.h"
#include "module/invoice/document/storage/key_change.h"
#include "module/invoice/lines/waybills/invoiced_waybills.h"
#include "module/invoice/params/param_record.h"
#include "module/ui/links/label_link.h"

namespace {
// Tells where an account code lives: the table and columns that NameOfAccount reads, the picker,
// and the program and control to which the label links.
struct TAccounts {
    // These go into a statement as names, not as quoted values, so they are fixed literals.
    const char *table, *key, *name;
    TPickerDef lookup;
    TProgramNo program;  // of their cards
    const char* control;
};

// Slips are made out to what their exit place says, all other documents to customers.
const TAccounts& AccountsOf(const TGnlFat& fat)
{
    static const TAccounts customers{"CASABIT", "CARI_KOD", "CARI_ISIM",
        {"CASABIT", {{"CARI_KOD", "#943"}, {"CARI_ISIM", "#1122"}, {"CARI_IL", "#9241"}}, "#1804"}, {5, 2}, "CARI_KOD"};
    static const TAccounts prospects{"CASABITTEK", "CARI_KOD", "CARI_ISIM",
        {"CASABITTEK", {{"CARI_KOD", "#943"}, {"CARI_ISIM", "#1122"}, {"CARI_IL", "#9241"}}, "#1804"}, {5, 2},
        "CARI_KOD"};
    // The letter is the CikisYeri of the slip for which the entry applies.
    static const std::pair<char, TAccounts> ofSlips[] = {
        {'M',
            {"MASRAF", "MKOD", "ACIKLAMA",
                {"MASRAF", {{"MKOD", "#9255"}, {"SATMUHKOD", "#1461"}, {"MUHKOD", "#1173"}, {"ACIKLAMA", "#731"}},
                    "#1805"},
                {1, 18}, "masraf_kodu"}},
        {'S',
            {"STSABIT", "STOK_KODU", "STOK_ADI", {"STSABIT", {{"STOK_KODU", "#500"}, {"STOK_ADI", "#1575"}}, "#1910"},
                {4, 16}, "STOK_KODUDB"}},
        {'A',
            {"MALIANAG", "ANAKOD", "ANAISMI", {"MALIANAG", {{"ANAKOD", "#1937"}, {"ANAISMI", "#1938"}}, "#1807"},
                {28, 1}, "ANAKOD"}},
        {'G',
            {"MALIGRUP", "GRUPKOD", "ISIM", {"MALIGRUP", {{"GRUPKOD", "#862"}, {"ISIM", "#9250"}}, "#1808"}, {28, 2},
                "GRUPKOD"}}};
    // A slip whose place is not in the table, such as 'F', falls through to the customers, in line
    // with CustomerIsUsable.
    if (fat.FAltFat == afAmbarG || fat.FAltFat == afAmbarC)
        for (const auto& [place, accounts] : ofSlips)
            if (fat.Ust.CikisYeri == place)
                return accounts;
    return fat.IsTalepTeklif() ? prospects : customers;
}
}

static int CaptionOf(TGnlFatIslem operation)
{
    // Indexed by the operation itself, so the order must follow TGnlFatIslem, and a new operation
    // needs an entry here.
    static constexpr int captions[] = {3178, 5610, 5609, 4913, 4070};
    return captions[operation];
}

TGnlFatExt::TGnlFatExt(TComponent* owner, TGnlFat& document, TGnlFatIslem islem)
    : TKorForm(owner, "GnlFatExt", {.tag = CaptionOf(islem), .border = bsDialog, .catalogue = 1}), fat(document),
      operation(islem),
      kind(islem == fiSatFat      ? afSFat
              : islem == fiSatIrs ? afSIrs
                                  : document.FAltFat),
      prm(std::make_shared<PARAM>(IsSale() ? GetFatParam(kind) : document.Prm))
{
    // For fiSatFat and fiSatIrs kind is already that of the new document, and a sale takes its
    // settings from GetFatParam; the other operations work on a copy of the document's own Prm.
    Position = poScreenCenter;
    CanDoSaveFormLayout = false;  // each operation has its own fields, and so its own size
    Numara->SetCharCase(ecUpperCase);
    ResmiBelgeNo->SetCharCase(ecUpperCase);
    Tarih->SetEditMask(GetDateEditMask());
    RdgYurtIci->SetColumns(2);
    // The order matters: Copy reads index 0 as domestic, and Arrange sets index 1 for abroad.
    for (const int side : {544, 545})
        RdgYurtIci->Items.Add(GetModuleMessageText(side, 1));
    TamamBtn->SetKorButtonType(kbtnOk);
    IptalBtn->SetKorButtonType(kbtnCancel);
    IptalBtn->Cancel = true;
    IptalBtn->ModalResult = mrCancel;
    CariIsim->SetEnabled(false);
    // The fields come first because the pickers take over their visibility and enabled state.
    Arrange();
    ArrangePickers();
}

// Only sets the first state of chbTesCariDegismesin; the user can still change the tick.
static const TSpecialParam deliveryCustomerStays{
    "FATURA", "TESLIMCARIKODDEGISMESIN", 43108, "Another customer of a document leaves its delivery customer"};

// What the operation asks for, filled with what is likely.
void TGnlFatExt::Arrange()
{
    const TUstBilgiler& u = fat.Ust;
    const bool copy = operation == fiKopyala, customer = operation == fiKodDegis, order = fat.IsSiparis(),
               delivery = prm->FARKLI_TESLIM_YERI == 'E' && !fat.IsDepoBelgesi(),
               official = fat.IsFatura() || kind == afSProforma || IsIhracatKayitli(fat) || u.EBelgeKont == 1;
    // Visibility is more than looks here: Allowed, ChosenReceiver, ChosenOfficial, Change and Copy
    // take a hidden field as a question that does not arise.
    const std::pair<TControl*, bool> shown[] = {{edtTesKod, customer && delivery},
        {chbTeslimCariDegissin, customer && delivery}, {chbTesCariDegismesin, operation != fiNoDegis && delivery},
        {TeslimMik, copy && order}, {cbEksiAktar, copy && order}, {EskiSip, copy && order},
        {ekalan, customer && IsSlip()}, {chbBForm, MakesDocument() && fat.IsFatura() && IsInvoice(kind)},
        {RdgYurtIci, copy && (order || fat.IsTalepTeklif())}, {Tarih, MakesDocument()},
        {ResmiBelgeNo, official && operation != fiSatIrs}};
    for (const auto& [control, on] : shown)
        control->SetVisible(on);
    // A change of customer locks the number, and a change of number locks the customer further
    // down, so one run alters only what it is meant to.
    Numara->SetEnabled(!customer);
    if (LinesOutliveHeaders(kind))  // orders and offers have no official number
        Numara->MaxLength = OfficialNumberLength;
    CariKod->SetEnabled(operation != fiNoDegis && !IsTransfer(fat.FAltFat));
    CariKod->MaxLength = IsSlip() ? 35 : 15;
    if (auto* label = dynamic_cast<TLabel*>(FindComponent("CariKod_L")); label && IsSlip())
        label->SetCaption(Msg(1759, "Account code"));

    // The proposal is remembered, so that later steps can tell an untouched number from a typed
    // one.
    Numara->SetText(proposedNumber = ProposedNumber());
    CariKod->SetText(IsSlip() && !u.TempUzunKod.isEmpty() ? QString(u.TempUzunKod) : QString(u.Cari.Kod));
    CariIsim->SetText(NameOfAccount());
    Tarih->SetDate(u.Tarih);
    // The condition becomes the index: 1 for abroad, which includes closed invoices with an export
    // type, 0 for domestic.
    RdgYurtIci->SetItemIndex(u.Tipi == ftYurtDisi || (u.Tipi == ftKapali && u.Exporttype != ftBosTip));
    TeslimMik->SetChecked(copy && order);
    chbTesCariDegismesin->SetChecked(deliveryCustomerStays.IsOn());
    // Comes after customer and date are filled in, as it reads both. The official number follows
    // last because it is derived from the number.
    FollowCustomerWithNumber();
    ProposeOfficialNumber();
    SetActiveControl(customer ? CariKod : Numara);
}

void TGnlFatExt::ArrangePickers()
{
    const auto picker = [&](const char* name, const TEdit& field) {
        auto* button = static_cast<TRehberBtn*>(FindComponent(name));
        button->Lookup(AccountsOf(fat).lookup);
        // A button beside a hidden or locked field would offer a choice that can't be taken.
        button->SetVisible(field.Visible() && field.Enabled());
        return button;
    };
    picker("TesKodReh", *edtTesKod);
    LinkLabelOf(*CariKod, AccountsOf(fat).program, AccountsOf(fat).control);
    TRehberBtn* const customers = picker("DCariKoduReh", *CariKod);
    // The picker leaves out the present customer and offers only accounts with his tax number and
    // his identity number, as far as he has them; if he has both, both must match. A typed code
    // bypasses the picker and is checked by TaxpayerStays.
    if (const TCariMas& old = fat.Ust.Cari;
        operation == fiKodDegis && HasEInvoice()) {  // the taxpayer's other accounts
        customers->LURestriction.And("CARI_KOD <> $1", {QString(old.Kod)});
        if (!old.Vergi_Numarasi.isEmpty())
            customers->LURestriction.And("VERGI_NUMARASI = $1", {QString(old.Vergi_Numarasi)});
        if (!old.TCKimlikNo.isEmpty())
            customers->LURestriction.And(
                "CARI_KOD In (Select CARI_KOD From CASABITEK Where TCKIMLIKNO = $1)", {QString(old.TCKimlikNo)});
    }
    customers->SetEnabled(operation != fiKopyala);  // the code of a copy's customer is typed
    mnBagCariSecim->Visible = edtTesKod->Visible();
    ErsaliyeCariSeimi1->Visible = kind == afSIrs && fat.Ust.Tipi != ftIhracat && prm->EIRSALIYE && CariKod->Enabled();
    customers->SetPopupMenu(pmnBagCari);
}

QString TGnlFatExt::ProposedNumber()
{
    const bool series = prm->FATURADA_SERI_VARMI == 'E';
    TGnlFatNo number = fat.Ust.FatIrs_No;
    // A change of customer starts from the number that the document has.
    if (operation == fiKodDegis)
        return number;
    QString standard;
    // Only a sale takes the default series of its kind; if there is none, standard stays empty and
    // the last number is used instead.
    if (IsSale() && series)
        GetDefaultSeri(kind, standard);
    if (!standard.isEmpty())
        return InOwnSeries(*prm, kind, kind == afSFat ? fat.EFaturaCarisiMi() : fat.Ust.EBelgeKont == 1, standard);
    // The series is the first character of the present number, so a copy of a document numbered
    // A... continues in A. Sales and documents without a number use '0'.
    GetLastFaturaNo(*Query, number.isEmpty() || IsSale() ? QChar('0') : number[0], series, number, true, kind);
    return number;
}

// E-invoices have a series of their own: who gets the invoice says in which it is numbered. What was sent is not, and
// what was typed stays.
void TGnlFatExt::FollowCustomerWithNumber()
{
    const TUstBilgiler& u = fat.Ust;
    const bool made = MakesDocument();
    // A document being made follows only while its number is still the proposed one, an existing
    // one only on a change of customer and only if it is neither an e-invoice nor an e-archive
    // invoice. Exports, other kinds and installations without e-invoices are left alone.
    if (!(made ? Numara->Text() == proposedNumber : operation == fiKodDegis) || kind != afSFat || u.Tipi == ftIhracat
        || prm->EFATUYGULANSIN != 'E' || IsNumaraKontrolYapma()
        || (!made && (HasEInvoice() || IsEArsivRecord(u.FatIrs_No, kind, false))))
        return;
    const TGnlFatNo number = made ? TGnlFatNo(proposedNumber) : u.FatIrs_No;
    // The number is kept if customer and series agree. If he takes e-invoices but the number is
    // outside their series, or the reverse, InOwnSeries supplies another.
    const bool takes = GetEfatCariTarih(Customer(), Date()),
               fits = takes == IsEfatSeri(*prm, number, nullptr, false, false, false, false);
    // The new number becomes the proposal, so choosing yet another customer can replace it again.
    Numara->SetText(proposedNumber = fits ? number : InOwnSeries(*prm, kind, takes, number));
}

// Of a passer-by the document knows who he is.
TCariMas TGnlFatExt::Customer() const
{
    // Only the code is replaced. Tax and identity numbers remain those of the document's customer,
    // also when another code is typed.
    TCariMas customer = fat.Ust.Cari;
    customer.Kod = CariKod->Text();
    return customer;
}

// The date field is shown only if a document is made; otherwise the document keeps its own date.
QDateTime TGnlFatExt::Date() const { return MakesDocument() ? Tarih->Date() : fat.Ust.Tarih; }

// A supplier's number is his own, and another customer alone changes none.
void TGnlFatExt::ProposeOfficialNumber()
{
    // A text that differs from the last proposal was typed or taken from the supplier's number,
    // and is kept.
    if (!ResmiBelgeNo->Visible() || ResmiBelgeNo->Text() != proposedOfficial)
        return;
    const TUstBilgiler& u = fat.Ust;
    const QString number = Numara->Text();
    const TCariMas customer = Customer();
    // While the date field holds no valid date, the document's own date serves for the proposal.
    const QDateTime date = Date().isValid() ? Date() : u.Tarih;
    QString official;
    // The present official number stays if only the customer changes, and for a supplier's invoice
    // whose official number already differed from its own number.
    if ((operation == fiKodDegis && number == u.FatIrs_No)
        || (kind == afAFat && operation == fiNoDegis && u.Gib_Fatirs_No != u.FatIrs_No))
        official = u.Gib_Fatirs_No;
    else if (kind == afSProforma)
        GetGibFatIrsNo(kind, *prm, customer, official, false, ftBosTip, ftIhracat, number, date);
    else if (IsInvoice(kind) || IsIhracatKayitli(fat))
        GetGibFatIrsNo(kind, *prm, customer, official, false, u.Exporttype, u.Tipi, number, date);
    else
        GibNoYilSonuKontrol(number, official, date);
    // If the rules yield no official number, the plain number is proposed.
    ResmiBelgeNo->SetText(proposedOfficial = official.isEmpty() ? number : official);
    ResmiBelgeNo->SetReadOnly(EfatNumaraKontrol(kind, *prm, customer, u.Exporttype, u.Tipi, number, Today()));
}

// Returns the name of the typed account; an empty text means that the code is unknown, which
// CustomerIsUsable relies on.
QString TGnlFatExt::NameOfAccount() const
{
    const TAccounts& accounts = AccountsOf(fat);
    const QString code = CariKod->Text();
    TXQuery q;
    if (!q.RecSQL(Sql("Select %1 From %2 Where %3 = %4", SqlPiece{accounts.name}, SqlPiece{accounts.table},
            SqlPiece{accounts.key}, code)))
        return code == QString(15, '0') ? code : QString();  // the sundry customer needs no card
    // A card whose name is NULL answers with its code, so that it still counts as found.
    return q.Fields(0).IsNull() ? code : q.Fields(0).AsString();
}

void TGnlFatExt::NumaraChange(TComponent*)
{
    // A single character is taken as a series and completed to its next number. Once the text is
    // longer the condition no longer holds, so the completed number is left alone.
    if (prm->FATURADA_SERI_VARMI == 'E' && Numara->Text().size() == 1)
        GetNextFaturaNo(*Numara, prm->FATURADA_SERI_VARMI, *Query, kind);
}

void TGnlFatExt::NumaraExit(TComponent*)
{
    const QString typed = Numara->Text().trimmed();
    // Has to happen before the field is rewritten below: a typed number of 16 characters is kept
    // whole as the official one, while Numara gets what NumberOfNew makes of it.
    if (typed.size() > 15 && IsCariKeyedKind(kind))  // the supplier's official number; ours follows from the number
        ResmiBelgeNo->SetText(typed);
    if (!typed.isEmpty() && Numara->Enabled())
        Numara->SetText(NumberOfNew(typed, kind, CariKod->Text()));
    ProposeOfficialNumber();
}

// A code that will not do is told at once, unless the user gives up or the checks of OK follow anyway.
void TGnlFatExt::CariKodExit(TComponent*)
{
    // The order counts: the number depends on the customer, and the official number on the number.
    CariIsim->SetText(NameOfAccount());
    FollowCustomerWithNumber();
    ProposeOfficialNumber();
    if (ActiveControl() != IptalBtn && ActiveControl() != TamamBtn && !CariKod->Text().isEmpty() && CustomerIsUsable()
        && TaxpayerStays(false))
        TakeContract();
}

// The customer or supplier may have contracts: the one that is chosen then counts for the document that results. Who
// stays keeps his if none is chosen, and a copy for him is made under it.
void TGnlFatExt::TakeContract()
{
    const QString code = CariKod->Text();
    // contractOf holds the code that was last dealt with, so OK does not ask again after
    // CariKodExit has done so.
    if (operation == fiNoDegis || !(IsInvoice(kind) || IsWaybill(kind) || IsOrder(kind)) || code == contractOf)
        return;
    // False only if a document is made for the same customer: then no contract is asked for and
    // Bagno stays empty.
    const bool asks = code != fat.Ust.Cari.Kod || !MakesDocument();
    // A temporary document with the resulting kind and the new customer, so that the choice of a
    // contract does not touch fat.
    TGnlFat his(fat.FHata, *prm, kind, true, nullptr, fat.FSube_Kodu);
    his.Ust = fat.Ust;
    his.Ust.FtIrSip = kind;
    his.Ust.BaglantiNo = 0;
    // Drops the contract chosen for a previous code, even if none is chosen for this one.
    Bagno.reset();
    if (asks && CariBilgiGetir(code, his.Ust.Cari, *Query)
        && CariBaglantiKontrol(*CariKod, his, *Query, true, false, *fat.FHata)) {
        if (his.Ust.BaglantiNo > 0)  // orders need none
            Bagno = his.Ust.BaglantiNo;
        // The check works on the customer in his and may leave another code there, so the field
        // takes over what it holds.
        CariKod->SetText(his.Ust.Cari.Kod);
    }
    // Read back from the field, so that a code replaced by the check counts as dealt with.
    contractOf = CariKod->Text();
}

void TGnlFatExt::mnBagCariSecimClick(TComponent*)
{
    TPickerRequest request{
        .table = "FATTESCARIREHBER", .columns = {{"CARI_KOD", "#943"}, {"CARI_ISIM", "#1151"}}, .caption = "#1804"};
    request.restriction.And("BAGCARIKOD = $1", {CariKod->Text()});
    if (const auto picked = ShowTablePicker(request))
        edtTesKod->SetText(picked->Key());
}

void TGnlFatExt::ErsaliyeCariSeimi1Click(TComponent*)
{
    TPickerRequest request{
        .table = "CASABIT", .columns = {{"CARI_KOD", "#943"}, {"CARI_ISIM", "#1122"}}, .caption = "#1804"};
    request.restriction.And("CARI_KOD In (Select KORCARI From EIRSCARIEKR)");
    if (const auto picked = ShowTablePicker(request)) {
        // Focus goes to the field first, so that CariKodExit follows when the user leaves it with
        // the picked code.
        FocusControl(CariKod);
        CariKod->SetText(picked->Key());
    }
}

// Waybills don't show it, but may have got one with their number.
QString TGnlFatExt::ChosenOfficial() const
{
    // A shown field counts as it stands. A hidden one gets no proposal, so a text in it comes from
    // NumaraExit, which puts a supplier's long number there.
    const QString number = ResmiBelgeNo->Text().trimmed();
    return ResmiBelgeNo->Visible() || number != proposedOfficial ? number : QString();
}

QString TGnlFatExt::ChosenReceiver() const
{
    // Empty means that no other receiver was asked for; Allowed has already refused a ticked box
    // without a code.
    return edtTesKod->Visible() && chbTeslimCariDegissin->Checked() ? edtTesKod->Text().trimmed() : QString();
}

// Its goods may have come with another paper of him.
bool TGnlFatExt::AskForPapers(TKeyChange& change)
{
    if (!fat.Onaylandimi() || change.customer == fat.Ust.Cari.Kod)
        return true;
    // A temporary document with the new customer and the same lines, used to search for the same
    // goods elsewhere without altering fat.
    TGnlFat his(fat.FHata, *prm, kind, false, nullptr, fat.FSube_Kodu);
    his.Ust = fat.Ust;
    his.fFatnoLinkedEfatnoId = EInvoiceOf(fat);
    his.FGnlKalemler.Assign(&fat.FGnlKalemler);
    if (!CariBilgiGetir(change.customer, his.Ust.Cari, *Query))
        return true;
    const QString elsewhere = AskForSameGoodsByNow(his);
    // The answers are passed on so that ChangeDocumentKey knows them. A text in elsewhere refuses
    // the customer.
    change.papers = his.Waybills.AnsweredPapers;
    return elsewhere.isEmpty() || Refuse(CariKod, elsewhere);
}

bool TGnlFatExt::Change()
{
    TKeyChange change{.official = ChosenOfficial(),
        .delivery = ChosenReceiver(),
        .keepDelivery = chbTesCariDegismesin->Visible() && chbTesCariDegismesin->Checked(),
        .allLineTexts = ekalan->Visible() && ekalan->Checked(),
        .contract = Bagno};
    change.number = Numara->Text();
    // The customer is set only if he is what changes. His papers are asked about before
    // ChangeDocumentKey, so a refusal leaves the document as it was.
    if (operation == fiKodDegis) {
        change.customer = CariKod->Text();
        if (!AskForPapers(change))
            return false;
    }
    if (!ChangeDocumentKey(fat, change))
        return false;
    Sonuc = {.kind = kind, .number = Numara->Text(), .customer = CariKod->Text()};
    return true;
}

bool TGnlFatExt::Copy()
{
    TDocumentCopy copy{.number = Numara->Text(),
        .customer = CariKod->Text(),
        .date = Tarih->Date(),
        .official = ChosenOfficial(),
        .onlyOpen = TeslimMik->Visible() && TeslimMik->Checked(),
        .emptyLines = cbEksiAktar->Checked(),
        .closeSource = EskiSip->Visible() && EskiSip->Checked(),
        .keepDelivery = chbTesCariDegismesin->Visible() && chbTesCariDegismesin->Checked(),
        .contract = Bagno};
    // Domestic and formB are filled only if their question was shown; otherwise they keep the
    // default of TDocumentCopy.
    if (RdgYurtIci->Visible())
        copy.domestic = RdgYurtIci->ItemIndex() == 0;
    if (chbBForm->Visible())
        copy.formB = chbBForm->Checked();
    // Only the day is compared: a copy from 09:00 to 15:00 of the same day keeps its VAT, while
    // one made for another day takes it from the cards if WantsVatOfCards says so.
    if (!IsSale() && !fat.IsDepoBelgesi() && Tarih->Date().date() != fat.Ust.Tarih.date() && WantsVatOfCards(fat))
        copy.adapt = [](TGnlFat& made, const TGnlFat&) { TakeVatOfCards(made); };
    if (!(IsSale() ? SatisBelgesiOlustur(fat, kind, copy) : CopyDocument(fat, copy)))
        return false;
    Sonuc = {.kind = kind, .number = copy.number, .customer = copy.customer, .flags = {fgKopyalama}};
    return true;
}

// Refused: the dialog stays, with what was typed.
void TGnlFatExt::TamamBtnClick(TComponent*)
{
    // Run here as well, so that number and official number are in their final form before the
    // checks, even if the field was not left.
    NumaraExit(nullptr);
    if (!Allowed())
        return;
    // CariKodExit skips the contract when the focus moves to OK, so it is taken here. contractOf
    // prevents a second question for the same code.
    TakeContract();
    const bool done = MakesDocument() ? Copy() : Change();
    // Notes with a HataKod1 are collected whether or not the operation succeeded. This has to come
    // after Copy or Change, as they assign Sonuc as a whole and would drop notes added earlier.
    for (const THataKayit& note : fat.FHata->Mesajlar())
        if (note.HataKod1)
            Sonuc.notes += note.Aciklama;
    fat.FHata->Kontrol();
    if (done)
        ModalResult = mrOk;
    else
        FocusControl(Numara->Enabled() ? Numara : CariKod);
}
