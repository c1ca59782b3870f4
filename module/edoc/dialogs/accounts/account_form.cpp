/*
 * Shows what a document knows of a customer or supplier without a card, lets the user complete it
 * and hands it back in header.Cari, with a stored card if chbDBKaydet is checked. The constructor
 * fills the fields through ShowCard and shows the panels that suit the purpose. Exit handlers
 * check codes and tax numbers as the user moves on; TamamBtnClick checks again, collects the
 * fields with TypedCard, stores them through SaveCard and then changes the header. At program
 * start a function is also put into AskForSupplierCard, through which the form opens for a sender.
 */
#include "module/edoc/dialogs/accounts/account_form.h"
#include "module/core/accounting/defaults.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/data/dataset/xquery.h"
#include "module/edoc/engine/incoming/import.h"
#include "module/edoc/engine/incoming/new_account.h"
#include "module/invoice/document/checks/document_checks.h"
#include "module/invoice/document/customer_reads.h"
#include "module/invoice/document/links/edocument_records.h"
#include "module/invoice/posting/ledger/accounts.h"
#include "module/ui/definitions/typed_fields.h"
#include "module/ui/framework/modal.h"

static TPickerDef CodesOfCustomers(const char* table, const char* caption)
{
    // The group table and the five report code tables have the same two columns; the caption
    // serves as heading of the code column and as title of the picker.
    return {table, {{"GRUP_KOD", caption}, {"GRUP_ISIM", "#731"}}, caption};
}

// clang-format off
const TPickerDef TMuhCariForm::Cards{"CASABIT", {{"CARI_KOD", "#943"}, {"CARI_ISIM", "#1122"}}, "#1804"},
    TMuhCariForm::Districts{"ILCESABITOTR", {{"ILCEADI", "#1089"}, {"SEHIRADI", "#31481"}, {"ULKEKODU", "#5733"}}, "#1089"},
    TMuhCariForm::Cities{"SEHIRSABIT", {{"SEHIRADI", "#31481"}, {"SEHIRKODU", "#5845"}, {"SEHIRTELKODU", "#5846"}}, "#31481"},
    TMuhCariForm::Countries{"ULKESABIT", {{"ULKEKODU", "#5733"}, {"ULKEADI", "#731"}}, "#5733"},
    TMuhCariForm::PostalCodes{"TBLSEHIRSEMT", {{"PK", "#2613"}, {"MAHALLE", "#31491"}, {"SEMT", "#31492"}, {"ILCE", "#1089"}, {"IL", "#31481"}}, "#2613"},
    TMuhCariForm::Currencies{"KUR", {{"SIRA", "#31489"}, {"ISIM", "#731"}}, "#31489"},
    TMuhCariForm::Groups = CodesOfCustomers("CAGRUP", "#862"),
    TMuhCariForm::ReportCodes[] = {CodesOfCustomers("CARIKOD1", "#863"), CodesOfCustomers("CARIKOD2", "#864"),
        CodesOfCustomers("CARIKOD3", "#-1954"), CodesOfCustomers("CARIKOD4", "#-1957"), CodesOfCustomers("CARIKOD5", "#-1960")};
// clang-format on

static const QString kAccountTypes = "ASD";  // customer, supplier, other
static constexpr const char* kCodeTaken = "Cari Daha Önce Tanımlanmış!..";

TMuhCariForm::TMuhCariForm(TComponent* owner, TUstBilgiler& document, const QDateTime& date, TPurpose why)
    : TKorForm(owner, "MuhCariForm", {.tag = 1103, .border = bsDialog, .catalogue = 1}), header(document), FTarih(date),
      purpose(why)
{
    Tipi->SetStyle(csDropDownList);
    // The items stand in the order of kAccountTypes, because TypedCard turns the item index back
    // into the letter.
    for (const QChar type : kAccountTypes)
        Tipi->Items.Add(type);
    rgHesapTipi->Items.Add(Msg(5, 329, "Ageing"));
    rgHesapTipi->Items.Add(Msg(5, 121, "Special account closing"));
    rgHesapTipi->SetItemIndex(0);
    DovizTipi->TypeOfField = taByte;
    // These show account names that CheckLedgerAccount fills in, so they cannot be typed into and
    // Tab passes them by.
    for (TKorEdit* name : {&*HesapAdi_Edit, &*edtKurFarkiBorc__2, &*edtKurFarkiAlacakHesAdi}) {
        name->SetReadOnly(true);
        name->TabStop = false;
    }
    lblEFatura->SetFontColor(0x0032357C);
    MakeCancelButton(*IptalBtn);
    new TTypedFields(*this);

    const bool sender = purpose == Sender;
    pnlFat->SetVisible(sender);
    pnlMuhtelif->SetVisible(!sender);
    // Only a walk-in leaves a choice: for a sender the box is hidden but checked, for a stored
    // walk-in hidden and unchecked.
    chbDBKaydet->SetVisible(purpose == WalkIn);
    chbMuhtelif->SetVisible(purpose == WalkIn && header.FtIrSip <= afAFat);
    for (const char* picker : {"rbIlce", "rbIl", "rbUlke", "rbPostaKod"})
        dynamic_cast<TControl&>(*FindComponent(picker)).SetVisible(sender);
    ShowCard();
    chbDBKaydet->SetChecked(sender);
    // Both click handlers are run once by hand, after ShowCard, to bring the fields in line with
    // the boxes. Without a card this also puts the walk-in code into Kod and locks it.
    chbDBKaydetClick(nullptr);
    DOVIZLIMIClick(nullptr);
    if (!sender)  // a card for him is the exception
        FocusControl(Isim);
}

void TMuhCariForm::ShowCard()
{
    const TCariMas& card = header.Cari;
    Kod->SetText(purpose == Sender ? NextCardCode(card.Tip) : QString(kWalkIn));
    // A type that is not among the letters gives -1, which becomes 0, the first type.
    Tipi->SetItemIndex(std::max(int(kAccountTypes.indexOf(card.Tip)), 0));
    Isim->SetText(card.Isim);
    VergiDaire->SetText(card.Vergi_Dairesi);
    VergiNo->SetText(card.Vergi_Numarasi);
    TCNo->SetText(card.TCKimlikNo);
    Adres->SetText(card.Adres);
    Ilce->SetText(card.Ilce);
    Il->SetText(card.Il);
    Ulke->SetText(card.ULKE_KODU.isEmpty() ? QString("TR") : QString(card.ULKE_KODU));  // as new cards begin
    PostaKodu->SetText(card.POSTAKODU);
    GRUP_KODU->SetText(card.Grup_Kodu);
    RAPOR_KODU1->SetText(card.Rapor_Kodu1);
    RAPOR_KODU2->SetText(card.Rapor_Kodu2);
    RAPOR_KODU3->SetText(card.Rapor_Kodu3);
    RAPOR_KODU4->SetText(card.Rapor_Kodu4);
    RAPOR_KODU5->SetText(card.Rapor_Kodu5);
    lblEFatura->SetVisible(card.EFaturaCari);
    DOVIZLIMI->SetChecked(purpose == Sender && card.DovizliMi);
    DovizTipi->SetText(DOVIZLIMI->Checked() ? "0" : "");
    if (purpose == Sender && LedgerCodeRule() == TLedgerCodeRule::Existing) {  // without it nothing can be posted
        M_KOD->SetText(UsualAccountOf(card.Tip));
        CheckCardAccount();
    }
}

TCariMas TMuhCariForm::TypedCard() const
{
    // Starts from the document's own data, so whatever has no field on the form is kept.
    TCariMas card = header.Cari;
    card.Kod = Kod->Text().trimmed();
    card.Tip = kAccountTypes[Tipi->ItemIndex()];
    // The field takes 300 characters: the card's name gets the first 100, EBelgeUnvan the whole
    // text.
    card.Isim = Isim->Text().left(100);
    card.EBelgeUnvan = Isim->Text();
    card.Vergi_Dairesi = VergiDaire->Text();
    card.Vergi_Numarasi = VergiNo->Text();
    card.TCKimlikNo = TCNo->Text();
    card.Adres = Adres->Text();
    card.Ilce = Ilce->Text();
    card.Il = Il->Text();
    card.ULKE_KODU = Ulke->Text();
    card.POSTAKODU = PostaKodu->Text();
    card.Grup_Kodu = GRUP_KODU->Text();
    card.Rapor_Kodu1 = RAPOR_KODU1->Text();
    card.Rapor_Kodu2 = RAPOR_KODU2->Text();
    card.Rapor_Kodu3 = RAPOR_KODU3->Text();
    card.Rapor_Kodu4 = RAPOR_KODU4->Text();
    card.Rapor_Kodu5 = RAPOR_KODU5->Text();
    card.EFaturaCari = lblEFatura->Visible();
    card.hesaptutmasekli = rgHesapTipi->ItemIndex() == 0 ? 'Y' : 'K';
    // These fields are hidden for walk-ins, whose values therefore stay as the header had them.
    if (purpose == Sender) {
        card.M_KOD = M_KOD->Text();
        card.KURFARKIBORC = edtKurFarkiBorc__1->Text();
        card.KURFARKIALAC = edtKurFarkiAlacak->Text();
        card.DovizliMi = DOVIZLIMI->Checked();
        card.DOVIZ_TIPI = uint8_t(card.DovizliMi ? DovizTipi->AsInteger() : 0);
    }
    return card;
}

// ---- Fields

void TMuhCariForm::chbDBKaydetClick(TComponent*)
{
    // Without a card only the walk-in code is possible. Checking the box again leaves that code in
    // place, and Objection refuses it until another is typed.
    Kod->SetEnabled(chbDBKaydet->Checked());
    dynamic_cast<TControl&>(*FindComponent("RehBtnFirmaKod")).SetEnabled(Kod->Enabled());
    chbMuhtelif->SetEnabled(Kod->Enabled());
    if (!Kod->Enabled())
        Kod->SetText(kWalkIn);
}

void TMuhCariForm::DOVIZLIMIClick(TComponent*)
{
    DovizTipi->SetEnabled(DOVIZLIMI->Checked());
    dynamic_cast<TControl&>(*FindComponent("DovizRehBtn")).SetEnabled(DOVIZLIMI->Checked());
}

bool TMuhCariForm::CodeIsTaken() const
{
    TXQuery q;
    // The walk-in code is exempt because it stands in the field whenever no card is to be made.
    return Kod->Text() != kWalkIn && CariKodVarMi(Kod->Text().trimmed(), q);
}

void TMuhCariForm::KodExit(TComponent*)
{
    // Someone on his way to the cancel button is not held up by a message.
    if (ActiveControl() == IptalBtn || !CodeIsTaken())
        return;
    ShowMessageDialog(kCodeTaken, mkNotice);
    FocusLater(Kod);
}

// Sets the label either way, so a corrected tax number can also take it off. TypedCard reads the
// label's visibility as EFaturaCari, so it is data and not just display.
void TMuhCariForm::VergiNoExit(TComponent*) { lblEFatura->SetVisible(GetEfatVergiTarih(VergiNo->Text(), FTarih)); }

void TMuhCariForm::TCNoExit(TComponent*)
{
    // The identity number can only switch the label on; what the tax number has found is kept.
    lblEFatura->SetVisible(lblEFatura->Visible() || GetEfatVergiTarih(TCNo->Text(), FTarih));
}

bool TMuhCariForm::CheckLedgerAccount(TKorEdit& code, TKorEdit& name)
{
    QString account = code.Text(), title;
    // An empty code is valid and clears the name. A valid one is written back, as the check gets
    // it by reference and may change it; an invalid one stays as typed and gets the focus again.
    const bool valid = account.isEmpty() || CheckAccountCode(account, title, nullptr, false);
    name.SetText(title);
    if (valid)
        code.SetText(account);
    else if (ActiveControl() != IptalBtn)
        FocusLater(&code);
    return valid;
}

bool TMuhCariForm::CheckCardAccount()  // one that will be made need not exist
{
    // Emptied first, because under the other rules no check follows that would replace an old
    // name.
    HesapAdi_Edit->SetText("");
    return LedgerCodeRule() != TLedgerCodeRule::Existing || CheckLedgerAccount(*M_KOD, *HesapAdi_Edit);
}

// ---- Saving

const char* TMuhCariForm::Objection() const
{
    // KodExit only warns and can be passed over, so the code is looked up once more before saving.
    if (CodeIsTaken())
        return kCodeTaken;
    if (chbDBKaydet->Checked() && (Kod->Text() == kWalkIn || Kod->Text().trimmed().isEmpty()))
        return "Farklı Bir Cari Kodu Girilmelidir!..";
    if (!chbDBKaydet->Checked() && Kod->Text() != kWalkIn)
        return "Cari Kaydedilmelidir!..";
    return nullptr;
}

bool TMuhCariForm::SaveCard(TCariMas& card)
{
    // The card and the removal of the walk-in data belong to one transaction, committed when both
    // have succeeded. It is a function of its own because a refused ledger account may call for a
    // second attempt.
    const auto save = [&](TLedgerAccount ledger) {
        db::Transaction whole(Database());
        SaveNewAccount(card, ledger);
        if (fMuhtelifCariKaydet)
            DeleteMuhtelifCari(header.Sube, header.FtIrSip, header.FatIrs_No);
        whole.commit();
    };
    const TLedgerCodeRule rule = purpose == Sender ? LedgerCodeRule() : TLedgerCodeRule::Existing;
    if (purpose != Sender)  // who is not asked for it: as with a card that is made by hand
        card.M_KOD = UsualAccountOf(card.Tip);
    if (rule == TLedgerCodeRule::CardCode && NeededSession().Company().AccountRecord.FixedLevels)  // else none is made
        card.M_KOD = QString(card.Kod);
    try {
        save(rule == TLedgerCodeRule::Existing ? TLedgerAccount::AsItIs : TLedgerAccount::MadeWhenMissing);
    } catch (const EHesapKayitErr& error) {
        const QString question = QString::fromUtf8(error.what())
            + " Hesap kodu boş olarak cari hesap kaydı yapılsın mı?";
        // On no, the form stays open at the account code. On yes, the card is stored without an
        // account; an error in that second attempt is not caught here.
        if (ShowMessageDialog(question, mkYesNo) != mrYes) {
            FocusLater(M_KOD);
            return false;
        }
        card.M_KOD.clear();
        save(TLedgerAccount::AsItIs);
    }
    M_KOD->SetText(card.M_KOD);
    return true;
}

void TMuhCariForm::TamamBtnClick(TComponent*)
{
    if (const char* objection = Objection()) {
        ShowMessageDialog(objection, mkNotice);
        return;
    }
    // Stops at the first wrong account, which gets the focus. The checks may rewrite the codes, so
    // TypedCard has to come after them.
    if (!CheckCardAccount() || !CheckLedgerAccount(*edtKurFarkiBorc__1, *edtKurFarkiBorc__2)
        || !CheckLedgerAccount(*edtKurFarkiAlacak, *edtKurFarkiAlacakHesAdi))
        return;
    TCariMas card = TypedCard();
    if (chbDBKaydet->Checked() && !SaveCard(card))
        return;
    // Assigned last: SaveCard may still change M_KOD in the card, and a failed or declined save
    // must leave the header alone.
    header.Cari = card;
    FMuhtelifTip = chbDBKaydet->Checked() && chbMuhtelif->Checked();
    ModalResult = mrOk;
}

// The constant exists only for its initializer, which sets the hook before main uses it; the hook
// answers true when the form was closed with mrOk.
static const bool asksForSuppliers = (AskForSupplierCard = [](TUstBilgiler& header) {
    return ShowModalForm<TMuhCariForm>(nullptr, header, header.Tarih, TMuhCariForm::Sender) == mrOk;
});
