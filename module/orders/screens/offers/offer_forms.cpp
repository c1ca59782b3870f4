#include "module/orders/screens/offers/offer_forms.h"
#include "module/core/format/dates.h"
#include "module/core/rights/program_rights.h"
#include "module/core/settings/declared_params.h"
#include "module/core/text/text.h"
#include "module/invoice/document/conversion/request_to_order.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/document/numbers/number_series.h"
#include "module/invoice/form/entry_form.h"
#include "module/orders/engine/offers/order_terms.h"

// ---- Offers

static constexpr int kOfferBaseLength = 11;

static const TSpecialParam offersShareBase{
    "TEKLIF", "TEKNUMARA", 43540, "Suppliers' offers that are made of one request share the base"};

TfrmTalTekOlus::TfrmTalTekOlus(TComponent* owner, TTekSipOlTip way, const QString& number)
    : TfrmTekSipOlus(owner, "frmTalTekOlus", way, number), oneBase(Way.target == afAlTeklif && offersShareBase.IsOn())
{
    CariGrp->SetVisible(Way.target == afAlTeklif);
}

QString TfrmTalTekOlus::HighestOffer(const QString& beginning)
{
    QTmp.RecSQL(Sql("Select Max(FATIRS_NO) From TBLTEKLIFMAS Where FTIRSIP = %1 And Substr(FATIRS_NO, 1, %2) = %3",
        AltFatKod[Way.target], beginning.size(), beginning));
    return QTmp.Fields(0).AsString();
}

void TfrmTalTekOlus::ProposeNumber()
{
    if (!oneBase)
        return TfrmTekSipOlus::ProposeNumber();
    const QString last = PadLeftChar(HighestOffer("0").left(kOfferBaseLength), kOfferBaseLength, '0');
    BelgeNo->SetText(TargetPrm.FATURADA_SERI_VARMI == 'E' ? QString() : QString(IncBelgeNo15(last)));
}

void TfrmTalTekOlus::BelgeNoChange(TComponent* sender)
{
    const QString letter = BelgeNo->Text().toUpper();
    if (!oneBase)
        return TfrmTekSipOlus::BelgeNoChange(sender);
    if (letter.size() != 1 || !letter[0].isLetter())
        return;
    const QString last = HighestOffer(letter).left(kOfferBaseLength);
    BelgeNo->SetText(IncBelgeNo15((last.isEmpty() ? letter : last).leftJustified(kOfferBaseLength, '0')));
    BelgeNo->Select(1, kOfferBaseLength);
}

void TfrmTalTekOlus::BelgeNoExit(TComponent* sender)
{
    if (!oneBase)
        return TfrmTekSipOlus::BelgeNoExit(sender);
    BelgeNo->SetText(PadLeftChar(BelgeNo->Text().trimmed().left(kOfferBaseLength), kOfferBaseLength, '0'));
}

void TfrmTalTekOlus::CariEkleClick(TComponent*)
{
    if (QTmp.RecSQL(
            Sql("Select CARI_KOD, CARI_ISIM From CASABITTEK Where CARI_KOD = %1", TeklifCariKodu->Text().trimmed()))) {
        suppliers += QTmp.Fields(0).AsString();
        CariList->Items.Add(suppliers.last().leftJustified(15) + QTmp.Fields(1).AsString());
        TeklifCariKodu->SetText({});
    }
    FocusAndSelect(TeklifCariKodu, true);
}

void TfrmTalTekOlus::CariCikartClick(TComponent*)
{
    const int place = CariList->ItemIndex();
    if (place < 0)
        return;
    TeklifCariKodu->SetText(suppliers.takeAt(place));
    CariList->Items.Delete(place);
}

bool TfrmTalTekOlus::ReadRun(TOfferRun& run)
{
    if (oneBase) {
        const QString base = run.number + '.', last = HighestOffer(base);
        run.number = IncBelgeNo15(last.isEmpty() ? base + "000" : last);
    }
    if (!NumberIsFree(run.number, Msg(40, 321, "The offer number is missing or in use.")))
        return false;
    run.customers = suppliers;
    return !CariGrp->Visible() || !suppliers.isEmpty() || Refuse(TeklifCariKodu, Msg(40, 322, "Name at least one"));
}

// ---- Orders

static constexpr const char* kOrderCustomerOfCode = "Select 1 From CASABITTEK Where CARI_KOD = %1";
static constexpr const char* kPaymentPlanOfCode = "Select 1 From CAODEMAS Where ODEKOD = %1";
const TPickerDef TfrmTekTalSipOlus::PaymentPlans{"CAODEMAS", {{"ODEKOD", "#32777"}, {"ACIKLAMA", "#731"}}, "#32777"};

TfrmTekTalSipOlus::TfrmTekTalSipOlus(TComponent* owner, TTekSipOlTip way, const QString& number)
    : TfrmTekSipOlus(owner, "frmTekTalSipOlus", way, number)
{
    const bool ofOffers = !IsRequest(Way.source), lineDates = TargetPrm.SIPHERTES == 'E';
    cbProjeKirilim->Tag = 32766;
    cbTalepKapat->Tag = ofOffers ? 32769 : 32768;
    cbTeklifKapat->SetVisible(ofOffers);
    cbKalemTeklifKapat->SetVisible(ofOffers);
    chbStokAyir->SetVisible(TargetPrm.STOK_AYIR == 'E' && Way.target == afSSip);
    chbKurGuncelle->SetVisible(!OffersTakeConditions());
    for (const char* part : {"chbKalemTesTarAkt", "chbYukTarDegis", "YukTarih", "YukTarih_L"})
        static_cast<TControl*>(FindComponent(part))->SetVisible(lineDates);
    Enable(OdeKod, "NROdeKod", TargetPrm.CARIDE_BOLUNSUN == 'E');
    nedtCariAdi->SetReadOnly(true);
    nedtCariAdi->TabStop = false;
    YukTarih->SetEditMask(GetDateEditMask());
    YukTarih->SetDate(GetWorkDate());
    YukTarih->SetEnabled(false);
    TesTarih->SetDate(GetWorkDate());
    AskForCustomer();
}

static const TSpecialParam orderNumberProposed{
    "TEKLIF", "SIPARISSONUMARAGETIR", 43541, "Orders that are made of offers begin with the next number."};

void TfrmTekTalSipOlus::ProposeNumber()
{
    if (!orderNumberProposed.IsOn())
        return TfrmTekSipOlus::ProposeNumber();
    BelgeNo->SetText(NextFaturaNo(Way.target));
}

// A purchase request names no supplier, and the sundry customer orders nothing.
void TfrmTekTalSipOlus::AskForCustomer()
{
    const bool asked = Tip == fromAlTalepToSiparis || chbMuhtelifCari->Checked();
    Enable(SipCariKodu, "NRSipCariKodu", asked);
    if (asked)
        return;
    SipCariKodu->SetText({});
    nedtCariAdi->SetText({});
}

// The earliest that a ticked line asks for. What the user made of the same proposal stays.
void TfrmTekTalSipOlus::ProposeDelivery()
{
    QDateTime earliest;
    for (const TBilgiGosterData& line : SeciliKayitlar())
        if (!IsZeroDate(line.TeslimTarih) && (!earliest.isValid() || line.TeslimTarih < earliest))
            earliest = line.TeslimTarih;
    if (earliest.isValid() && std::exchange(proposedDelivery, earliest) != earliest)
        TesTarih->SetDate(earliest);
}

void TfrmTekTalSipOlus::OnSorguPContChange(TComponent* sender)
{
    TfrmTekSipOlus::OnSorguPContChange(sender);
    AskForCustomer();
    if (OnSorguPCont->ActivePage() == tsOlusBelge)
        ProposeDelivery();
}

void TfrmTekTalSipOlus::SipCariKoduExit(TComponent*)
{
    KeepUnknownCode(*SipCariKodu, kOrderCustomerOfCode);
    const QString code = SipCariKodu->Text().trimmed();
    if (std::exchange(namedCustomer, code) == code)
        return;
    TCariMas card;
    const bool known = CariBilgiGetir(code, card, QTmp, {.singleTable = true});
    nedtCariAdi->SetText(card.Isim);
    if (known && OdeKod->Enabled())
        OdeKod->SetText(card.OdeKod);
}

void TfrmTekTalSipOlus::OdeKodExit(TComponent*) { KeepUnknownCode(*OdeKod, kPaymentPlanOfCode); }

void TfrmTekTalSipOlus::RivalsClick(TComponent* box)
{
    if (static_cast<TCheckBox*>(box)->Checked())
        (box == cbTeklifKapat ? cbKalemTeklifKapat : cbTeklifKapat)->ShowState(cbUnchecked);
}

bool TfrmTekTalSipOlus::ReadRun(TOfferRun& run)
{
    ProposeDelivery();
    run.delivery = TesTarih->Date();
    if (!NumberIsFree(run.number, Msg(40, 313, "The order number is missing or in use.")))
        return false;
    if (!run.delivery.isValid())
        return Refuse(TesTarih);
    if (SipCariKodu->Enabled()) {
        const QString customer = SipCariKodu->Text().trimmed();
        if (customer.isEmpty() || customer == kSundryCustomer)
            return Refuse(SipCariKodu, Msg(40, 637, "Name the customer of the order."));
        if (!CodeExists(*SipCariKodu, kOrderCustomerOfCode))
            return Refuse(SipCariKodu, Msg(9231, "There is no customer with this code."));
        run.customers = {customer};
    }
    if (!CodeExists(*OdeKod, kPaymentPlanOfCode))
        return Refuse(OdeKod, Msg(32785, "There is no payment plan with this code."));
    if (chbYukTarDegis->Checked() && !(run.loading = YukTarih->Date()).isValid())
        return Refuse(YukTarih);
    run.paymentPlan = OdeKod->Text().trimmed();
    if (cbTeklifKapat->Checked())
        run.rivals = TRivalOffers::OfTheRequest;
    else if (cbKalemTeklifKapat->Checked())
        run.rivals = TRivalOffers::OfTheLine;
    run.reserveStock = chbStokAyir->Checked();
    run.renewRates = chbKurGuncelle->Checked();
    run.deliveryToLines = chbKalemTesTarAkt->Checked();
    return true;
}

void TfrmTekTalSipOlus::Made(const std::vector<TOlusanBelge>& orders)
{
    const TOlusanBelge& first = orders.front();
    if (!chbSiparisAc->Checked() || !CheckDateLockForDate(KindProgram(Way.target), poView, first.Tarih))
        return;
    const ProgramScope program(KindProgram(Way.target));
    const TFormAcInfo order{first.No, first.CariKod, {}};
    TGnlFatFrm::FormOlustur(Owner(), Way.target, &order);
}
