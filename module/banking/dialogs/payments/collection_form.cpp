/*
 * Takes in money from a customer through the quick cash form, which holds the rows and the code
 * field. The constructor decides which kinds of payment are on offer, and ShowKind then fits the
 * label and the picker of the code field to the chosen kind. A cheque, note or transfer reaches
 * that field either by being picked or by being entered on the spot. The popup menu leads on to
 * the payment of a protested paper, for which the current row is stored first.
 */
#include "module/banking/dialogs/payments/collection_form.h"
#include "module/banking/dialogs/cheques/paper_picker.h"
#include "module/banking/dialogs/cheques/protested_payment.h"
#include "module/banking/dialogs/cheques/slip_entry.h"
#include "module/banking/dialogs/transfers/collect_transfer.h"
#include "module/banking/rules/cards/card_steps.h"
#include "module/banking/rules/cards/payment_lines.h"
#include "module/banking/rules/cheques/papers.h"
#include "module/data/cards/customer.h"
#include "platform/ui/questions.h"

static const TQuickFormNames kCollectionNames{false, 1239, "frmHizliTahsilat", "pnlTahsilat", "RGTahTip",
    "Tahsilat Tipi", "TahsilatTipi", "TahsilatTipiRhb", "TahsilatTipiAck", "xgTahsilat", "pmTahsilat"};
static const TPickerDef kCardContracts{"KRTSOZMAS",
    {{"SOZKOD", "Sözleşme Kodu"}, {"ACIKLAMA", "#34281"}, {"BANKAKORHESKODU", "Banka Hesabı"},
        {"BASTAR", "Başlangıç Tarihi"}, {"BITTAR", "Bitiş Tarihi"}},
    "Kredi Kartı Sözleşmeleri"};
static const TPickerDef kIncomingTransfers{"BNKLOGTRA",
    {{"REFERANSNO", "Referans No"}, {"BNKOPTARIH", "Tarih"}, {"DEKONTNO", "Dekont No"}, {"ACIKLAMA", "#34281"},
        {"TUTAR", "#34275", true}},
    "Havale/Eft"};

// Cheques, notes and transfers have credited the customer by themselves, so they pay only an invoice that stands on his
// account.
TfrmHizliTahsilat::TfrmHizliTahsilat(TComponent* owner, const TTahsilatFormInput& given, bool TutarKontrol)
    : TQuickCashForm(owner, kCollectionNames, given, TutarKontrol)
{
    // Set ahead of the early returns, so the menu works for a walk-in customer as well, who is
    // offered cash and nothing else.
    pmList->OnPopup = Method(this, &TfrmHizliTahsilat::pmTahsilatPopup);
    OfferKind(ttNakit, Msg(37, 2015, "Cash"));
    if (input.CariKod == kWalkIn)
        return;
    OfferKind(ttKrediKarti, Msg(37, 2937, "Credit card"));
    const auto invoices = GetCachedParamQuery(PRM_SFATURA);
    // Without a document the list ends at credit cards. With one, either the input or the invoice
    // parameter must allow the further kinds.
    if (!OfDocument() || !(input.AcikFaturaTah || invoices->IsOn("KAPALIFATURACARI")))
        return;
    // This parameter governs cheques and notes. Transfers and the button for new records are
    // offered without it.
    if (invoices->IsOn("HIZTAHODETIPKULLAN")) {
        OfferKind(ttCek, Msg(37, 2938, "Customer cheque"));
        OfferKind(ttSenet, Msg(37, 2939, "Customer note"));
    }
    OfferKind(ttHavale, "Havale/Eft");
    btnCekSen->SetVisible(true);
    pnlceksenet->SetVisible(true);
    btnCekSen->OnClick = Method(this, &TfrmHizliTahsilat::btnCekSenClick);
}

void TfrmHizliTahsilat::ShowKind(TTahsilatTipi kind)
{
    TRehberBtn& picker = PickerOf("TahsilatTipiRhb");
    // Cleared first, because cheques and notes put a handler of their own here. Without this, a
    // change from cheque to transfer would still open the paper window.
    picker.OnClick = {};
    switch (kind) {
    case ttCek:
    case ttSenet:
        SetLabelOf(*Code, InLanguage(kind == ttCek ? "Çek No" : "Senet No"));
        picker.LUTableName.clear();  // it has a window of its own
        picker.OnClick = Method(this, &TfrmHizliTahsilat::PickPaper);
        return;
    case ttHavale:
        SetLabelOf(*Code, "Havale/EFT Referans No");
        picker.Lookup(kIncomingTransfers);
        // The list is narrowed by the customer and by the key of this payment.
        picker.LURestriction = {FreeTransfers(input.CariKod, input.Entegrefkey), {}};
        return;
    default:
        SetLabelOf(*Code, InLanguage("Kredi Kartı Sözleşmesi"));
        picker.Lookup(kCardContracts);
        // Contracts are judged by the date of the collection, not by today.
        picker.LURestriction = {ValidContracts(input.KsTarihi), {}};
    }
}

void TfrmHizliTahsilat::PickPaper(TComponent*)
{
    const int module = ModuleOf(Kind());
    const QString number = CekSenetSec(CekSenetTabloAdi(module), module, ' ', 'B', input.CariKod);
    // Leaving the window without a choice keeps the number that was in the field.
    if (!number.isEmpty())
        Code->SetText(number);
    FocusLater(Code);
}

// "Yeni Kayıt": what the customer hands over now. It stays on record whatever becomes of this collection.
void TfrmHizliTahsilat::btnCekSenClick(TComponent*)
{
    const bool transfer = Kind() == ttHavale;
    // The right is asked for the program that will hold the new record, at the date of the
    // collection. A transfer belongs to 37/13; a cheque or note to program 3 of its own module.
    const TProgramNo program = transfer ? TProgramNo{37, 13} : TProgramNo{ModuleOf(Kind()), 3};
    if (!CheckDateLockForDate(program, poRecord, input.KsTarihi)) {
        ShowMessageDialog("Kullanıcının " + Kinds->Items[Kinds->ItemIndex()] + " kaydetme hakkı yoktur.", mkError);
        return;
    }
    const QString number = transfer
        ? HavaleTahsilatGir(input.CariKod, input.ProjeKodu, input.PlasiyerKodu)
        : TahsilCekSenetGiris(program.module, input.CariKod, input.ProjeKodu, input.PlasiyerKodu);
    if (!number.isEmpty()) {
        Code->SetText(number);
        // Called by hand, since the text was set by code and the user has not left the field.
        CodeExit(Code);
    }
    FocusLater(Code);
}

// ---- Protested cheques and notes

void TfrmHizliTahsilat::pmTahsilatPopup(TComponent*)
{
    // There must be a row to store and hand on, and a locked form can no longer store one.
    KarlkszekSenetdemesi1->Enabled = !locked && (StoredRow() || HasOwnRow());
}

void TfrmHizliTahsilat::KarlkszekSenetdemesi1Click(TComponent*)
{
    if (!KarsiliksizOdenebilir())
        return;
    // StoreRow works on a copy of the input. Document number, date and customer are read from that
    // copy afterwards, and key and amounts from the row it returns; without a row nothing is
    // opened.
    TTahsilatFormInput head = input;
    const std::optional<TTahsilatList> row = StoreRow(head);
    if (row)
        KarsiliksizOdemeGir({.BelgeTipi = tkHizliTahsilat,
            .BelgeNo = head.BelgeNo,
            .SiraNo = row->IncKeyNo,
            .Tutar = row->Tutar,
            .Tarih = head.KsTarihi,
            .DovTip = row->DovTip,
            .DovTutar = row->DovTutar,
            .CariKod = head.CariKod});
}
