#include "module/banking/dialogs/payments/collection_form.h"
#include "module/banking/dialogs/transfers/collect_transfer.h"
#include "module/banking/rules/cards/card_steps.h"
#include "module/banking/rules/cards/payment_lines.h"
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

// A transfer has credited the customer by itself, so it pays only an invoice that stands on his account. Cheques and
// notes belong beside it (ttCek, ttSenet, with HIZTAHODETIPKULLAN) once a program takes them in.
TfrmHizliTahsilat::TfrmHizliTahsilat(TComponent* owner, const TTahsilatFormInput& given, bool TutarKontrol)
    : TQuickCashForm(owner, kCollectionNames, given, TutarKontrol)
{
    OfferKind(ttNakit, Msg(37, 2015, "Cash"));
    if (input.CariKod == kWalkIn)
        return;
    OfferKind(ttKrediKarti, Msg(37, 2937, "Credit card"));
    if (!OfDocument() || !(input.AcikFaturaTah || GetCachedParamQuery(PRM_SFATURA)->IsOn("KAPALIFATURACARI")))
        return;
    OfferKind(ttHavale, "Havale/Eft");
    btnCekSen->SetVisible(true);
    btnCekSen->OnClick = Method(this, &TfrmHizliTahsilat::btnCekSenClick);
}

void TfrmHizliTahsilat::ShowKind(TTahsilatTipi kind)
{
    TRehberBtn& picker = PickerOf("TahsilatTipiRhb");
    if (kind != ttHavale) {
        SetLabelOf(*Code, "Kredi Kartı Sözleşmesi");
        picker.Lookup(kCardContracts);
        picker.LURestriction = {ValidContracts(input.KsTarihi), {}};
        return;
    }
    SetLabelOf(*Code, "Havale/EFT Referans No");
    picker.Lookup(kIncomingTransfers);
    picker.LURestriction = {FreeTransfers(input.CariKod, input.Entegrefkey), {}};
}

void TfrmHizliTahsilat::btnCekSenClick(TComponent*)
{
    if (!CheckDateLockForDate({37, 13}, poRecord, input.KsTarihi)) {
        ShowMessageDialog("Kullanıcının Havale/Eft kaydetme hakkı yoktur.", mkError);
        return;
    }
    const QString reference = HavaleTahsilatGir(input.CariKod, input.ProjeKodu, input.PlasiyerKodu);
    if (!reference.isEmpty()) {
        Code->SetText(reference);
        CodeExit(Code);
    }
    FocusLater(Code);
}
