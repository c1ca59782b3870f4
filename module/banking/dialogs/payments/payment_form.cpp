/*
 * Pays out in cash or by a company card through the quick cash form, and handles refunds of such a
 * payment. The popup decides from the posted receipt which refund items are open. Creating a
 * refund asks for the amounts per card and hands them to the receipt; cancelling lists the refunds
 * already made and passes the keys of the ticked ones to it. Both handlers use the receipt without
 * testing it and rely on the popup having enabled them.
 */
#include "module/banking/dialogs/payments/payment_form.h"
#include "module/banking/rules/cards/card_steps.h"
#include "module/core/format/numbers.h"
#include "module/core/settings/number_settings.h"
#include "module/invoice/dialogs/returns/refund_form.h"
#include "module/ui/framework/modal.h"
#include "module/ui/pickers/grid_box.h"
#include "platform/ui/questions.h"

static const TQuickFormNames kPaymentNames{true, 1240, "frmHizliOdeme", "pnlOdeme", "RGOdeTip", "Ödeme Tipi",
    "OdemeTipi", "OdemeTipiRhb", "OdemeTipiAck", "xgOdeme", "pmOdeme",
    "{ Nakit olarak yapılacak ödeme işlemlerinde ödeme şekli sahasını boş geçmelisiniz }"};
// The last entry is a fixed condition: a card without 'E' in C_YEDEK1 does not appear in the list.
static const TPickerDef kCardsOfCompany{"KRTMAS",
    {{"KRTKODU", "Kart Kodu"}, {"ACIKLAMA", "#34281"}, {"KORBANKAKODU", "Banka Hesabı"}}, "Firma Kredi Kartları",
    "C_YEDEK1 = 'E'"};

TfrmHizliOdeme::TfrmHizliOdeme(TComponent* owner, const TTahsilatFormInput& given, bool TutarKontrol)
    : TQuickCashForm(owner, kPaymentNames, given, TutarKontrol)
{
    OfferKind(ttNakit, "Nakit");
    OfferKind(ttKrediKarti, "Firma Kredi Kartı");
    // Bound once, since the card is the one kind here that needs a code. That is why ShowKind has
    // nothing to change but the label.
    PickerOf("OdemeTipiRhb").Lookup(kCardsOfCompany);
    // A payment that belongs to a document shows neither refund item.
    IadeOlustur->Visible = IadeIptalEt->Visible = !OfDocument();
    pmList->OnPopup = Method(this, &TfrmHizliOdeme::pmOdemePopup);
}

void TfrmHizliOdeme::ShowKind(TTahsilatTipi) { SetLabelOf(*Code, Msg(-5105, "Way to pay")); }

// Of the payment as it is posted: not while its rows are being changed, nor once it is locked.
void TfrmHizliOdeme::pmOdemePopup(TComponent*)
{
    // The receipt is tested first, as the rest of the line reads from it. Anything not posted
    // counts as refunded 0, which turns both items off. Of 100 paid, 40 refunded enables both; 100
    // refunded leaves just the cancelling.
    const bool posted = receipt && !receipt->Rows().empty() && !FBelgeDegistimi && !locked;
    const double refunded = posted ? RoundToDecimals(receipt->Refunded(), GetNDSVal()[ndstTutar]) : 0;
    IadeOlustur->Enabled = posted && Total() > refunded;
    IadeIptalEt->Enabled = refunded > 0;
}

void TfrmHizliOdeme::IadeOlusturClick(TComponent*)
{
    TRefundRequest request{CardsThatPaid(input.Entegrefkey), Total(), true, receipt->Refunded()};
    // The map must be a changeable copy: looking up a card that had no refund adds it with 0. A
    // card that paid 100 and got 30 back goes into the form with 70.
    std::map<QString, double> refunded = receipt->RefundedByCard();
    for (TPaidCard& card : request.cards)
        card.paid -= refunded[card.code];
    std::vector<TTahsilatList> refunds;
    // Confirming without any refund row is treated like a cancel.
    if (ShowModalForm<TFrmFirmaKKIadeTur>(this, request, refunds) != mrOk || refunds.empty())
        return;
    CardStep(Msg(37, 2049, "The refund was not saved."), [&] { receipt->Refund(refunds); });
    ShowMessageDialog(Msg(37, 2048, "The refund is saved."), mkNotice);
}

// The refunds are found through the link table by the key of this payment. The card is a left join
// because a cash refund has no card code to match, and an inner join would drop it from the list.
// Cash is tested before points, and what is neither shows as credit card.
void TfrmHizliOdeme::IadeIptalEtClick(TComponent*)
{
    TKorGridBoxParams box{.AOwner = this,
        .Caption = "İade Kayıtları",
        .SQL = Sql("select r.inckeyno, e.d_yedek1 dyedek1, r.iadetutari, case when upper(r.iadeturu) in "
                   "('NAKİT','NAKIT') then 'Nakit'"
                   " when r.puaniadesi='E' then 'Puan' else 'Kredi Kartı' end tur, k.krtkodu, k.aciklama"
                   " from firmakkiade r join fatiadeesleme e on e.inckeyno=r.iadeeslemeinckey"
                   " left join krtmas k on k.krtkodu=r.iadeturu where e.entegrefkey=%1 order by r.inckeyno",
            input.Entegrefkey),
        .ReturnField = "INCKEYNO",
        .SelectionField = true,
        .MaxAllowedSelection = 100,
        .Width = 760,
        .Height = 300,
        .ApplyBestFit = false};
    // Hidden from the user but needed in the list, as the keys to cancel are read from it.
    AddGridBoxColumn(box.Columns, "InckeyNo", ftInteger, "INCKEYNO", 90).Visible = false;
    AddGridBoxColumn(box.Columns, "İade Tarihi", ftDateTime, "DYEDEK1", 160).PropertiesType = ptDate;
    AddGridBoxColumn(box.Columns, " İade Tutarı", ftFloat, "IADETUTARI", 130).NDSType = ndstTutar;
    AddGridBoxColumn(box.Columns, "İade Türü", ftString, "TUR", 130);
    AddGridBoxColumn(box.Columns, "Firma Kredi Kartı Kodu", ftString, "KRTKODU", 160);
    AddGridBoxColumn(box.Columns, "Kart Açıklaması", ftString, "ACIKLAMA", 200);
    // Closing the box or confirming it without a tick leaves the refunds as they are.
    if (!ShowKorGridBox(box) || box.ReturnValue != 1 || box.ResultList.empty())
        return;
    std::vector<int> keys;
    for (const TPickedRow& row : box.ResultList)
        keys.push_back(StrToIntNoSeparators(row["INCKEYNO"]));
    receipt->CancelRefunds(keys);
    ShowMessageDialog("Silme işlemi tamamlandı.", mkNotice);
}
