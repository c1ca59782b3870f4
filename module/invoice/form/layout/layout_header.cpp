// The fields of the header page: which a document kind has, and what they are called.
#include "module/core/messages/catalogue.h"
#include "module/core/session/branches.h"
#include "module/core/session/session.h"
#include "module/core/settings/declared_params.h"
#include "module/core/text/text.h"
#include "module/data/cards/official_number.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/checks/entry_rights.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/document/numbers/number_queries.h"
#include "module/invoice/document/numbers/number_series.h"
#include "module/invoice/form/header/document_choice.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/form/header/header_parts.h"
#include "module/invoice/form/header_access.h"
#include "module/invoice/form/kind_groups.h"
#include "module/invoice/params/param_record.h"
#include "module/invoice/posting/ledger/accounts.h"

void TGnlFatFrm::FormBasliginiAyarla()
{
    static constexpr int ofInvoicing[] = {1746, 1747, 1748, 1749, 1754, 1754, 1751, 1750, 1752, 1753};
    if (AltFat <= afAmbarC)
        FFormCaption = FormText(ofInvoicing[AltFat]);
    else if (OfferKinds.contains(AltFat))
        FFormCaption = FormText(7 + AltFat - afAlTalep, 40);
    SetCaption(FFormCaption);
}

bool TGnlFatFrm::ExtraDescriptionsEnabled() const
{
    static const TAltFatlar purchases{afAFat, afAIrs, afASip, afAmbarG},
        sales{afSFat, afSIrs, afDepo, afLokalDepo, afSSip, afAmbarC, afAlTalep, afAlTeklif, afSatTalep, afSatTeklif};
    return (GnlPrm->ALISTAEK == 'E' && purchases.contains(AltFat))
        || (GnlPrm->SATISTAEK == 'E' && sales.contains(AltFat));
}

TKorDBMemo* TGnlFatFrm::DescriptionField(int n)
{
    return static_cast<TKorDBMemo*>(FindComponent("Aciklama" + QString::number(n)));
}

void TGnlFatFrm::SetKindCaptions()
{
    const bool transfer = TransferKinds.contains(AltFat), slip = SlipKinds.contains(AltFat);
    if (transfer || slip) {
        SetLabel(Numara, FormText(slip ? 1758 : 1761));
        SetLabel(CariKod, FormText(slip ? 1759 : 1762));
        CariBilgiGrp->SetCaption(FormText(slip ? 1760 : 1763));
        SetLabel(CariIsim, FormText(AltFat == afAmbarG ? 1290 : AltFat == afAmbarC ? 1291 : 1765));
        SetLabel(CariAdres, FormText(slip ? 1122 : 1764));
        CariAdres->SetVisible(AltFat != afAmbarG);
        for (TControl* field : {CariAciklama1.get(), CariAciklama2.get(), CariAciklama3.get(), CariIlce.get(),
                 CariIl.get(), CariVergiDairesi.get(), CariVergiNo.get(), CariTcKimlikNo.get()})
            field->SetVisible(false);
        if (slip)
            CariKod->MaxLength = 35;
    } else if (OfferKinds.contains(AltFat)) {
        SetLabel(Numara, FormText(AltFat == afAlTalep || AltFat == afSatTalep ? 97 : 98, 40));
        gbKullanici->SetCaption(FormText(112, 40));
        SetLabel(cbKulSecim, FormText(113, 40));
        SetLabel(KullaniciNo, FormText(114, 40));
        SetLabel(KulGrupKod, FormText(115, 40));
        SetLabel(TalepNo, FormText(97, 40));
        SetLabel(TalepKont, FormText(111, 40));
    }
    if (LinesOutliveHeaders(AltFat))  // orders and offers have no official number
        Numara->MaxLength = OfficialNumberLength;
    for (TControl* part : CariBilgiGrp->Controls())  // shows the customer: nothing to type, no stop
        if (auto* field = dynamic_cast<TEdit*>(part)) {
            field->SetReadOnly(true);
            field->TabStop = false;
        }
}

static const TSpecialParam salespersonOfSlips{
    "FATURA", "AMBARPLASIYER", 43117, "Transfers and warehouse slips take a salesperson too."};

void TGnlFatFrm::ShowHeaderFields()
{
    const PARAM& prm = *GnlPrm;
    const TG_VClass& company = session->Company();
    const TAltFat kind = AltFat;
    const bool trade = TradeKinds.contains(kind), invoice = InvoiceKinds.contains(kind),
               waybill = WaybillKinds.contains(kind), order = OrderKinds.contains(kind),
               transfer = TransferKinds.contains(kind), slip = SlipKinds.contains(kind),
               offer = OfferKinds.contains(kind);
    const bool depots = company.LocalDepo == 'E', projects = session->State().ProjeUygulamasiVar == 'E',
               branches = company.MerkezMi && HasBranches();
    const bool code1 = prm.OZEL_KOD1 == 'E' && !transfer && kind != afAmbarG,
               fromTable = prm.OZELKOD1_TABLODANMI == 'E';
    const bool outgoingWaybill = kind == afSIrs || kind == afAmbarC;

    const std::pair<TControl*, bool> fields[] = {
        {HareketTuru, kind == afDepo || slip},
        {CikisYeri, slip},
        {TransDepoSube, kind == afDepo && depots},
        {GidDepo, kind == afDepo},
        {DCariKodu, kind == afDepo || (prm.EIRSALIYE && kind == afAmbarC)},
        {FatEntTar, GoesToLedger(kind)},
        {TeslimTarihi, waybill || order || offer},
        {fiilitarihi, kind <= afAmbarC ? kind != afLokalDepo : offer},
        {DovBTar, prm.DOVIZ_TAKIP == 'E'},
        {Sabitle, prm.DOVIZ_TAKIP == 'E'},
        {Tipi, trade},
        {IthIhr_tipi, trade},
        {exportrefnumara, trade},
        {OzelKod1, code1 && !fromTable},
        {ozelkod1_tablodan, code1 && fromTable},
        {OzelKod2, prm.OZEL_KOD2 == 'E'},
        {Aciklama, prm.ACIKLAMA == 'E'},
        {PlasKod, company.PlasiyerVar == 'E' && (trade || (salespersonOfSlips.IsOn() && (transfer || slip)))},
        {OdemeKodu, prm.CARIDE_BOLUNSUN == 'E' && prm.Kosul_Uygula == 'H' && trade},
        {ProjeUst, projects},
        {Ebelge, prm.EIRSALIYE && (outgoingWaybill || kind == afDepo)},
        {TevkifatIade, kind == afSFat && prm.TevkifatIade == 'E'},
        {Faturalasmayacak, kind == afSIrs && KorMdlNo != ForeignTradeModule},
        {chbKonaklama, prm.KONAKLAMA && invoice},
        {cmbHalFat, prm.HALFATURASI && invoice},
        {cmbSarj, prm.SARJUYGULAMASI && invoice},
        {chbIlac, prm.ILACUYGULAMASI && (invoice || kind == afSIrs)},
        {chbYatirimTesvik, prm.YATIRIMTESVIK && (invoice || kind == afSIrs)},
        {chbIdis, prm.IDISUYGULAMASI && (kind == afSFat || outgoingWaybill || transfer)},
        {chbHalirsaliye, prm.HALFATURASI && prm.EIRSALIYE && (outgoingWaybill || transfer)},
        {BForm, invoice},
        {Gib_Numara,
            invoice || (prm.EFATIHRACAT && kind == afSIrs) || (prm.EIRSALIYE && (waybill || slip || kind == afDepo))},
        {ambar_fisno, prm.AMBNO_TAKIBI == 'E' && (waybill || kind == afDepo)},
        {Transit_irs, prm.TRANSIT_IRS == 'E' && (kind == afSFat || kind == afAIrs)},
        {Bolgf_isk, prm.ISKONTO5_HESAPLANSI == 'E' && trade && !offer},
        {baglantino, trade && !offer},
        {FiyatTarihi, company.FiatSistemi == 'E' && prm.Kosul_Uygula == 'H' && trade},
        {gbKullanici, kind == afAlTalep},
        {TeslimatGrp,
            (prm.FARKLI_TESLIM_YERI == 'E' && trade) || (prm.TRANSIT_IRS == 'E' && kind == afAIrs)
                || IsSalesWaybillOption(prm, kind)},
        {fiyat_artirimi, prm.TRANSIT_IRS == 'E' && kind == afAIrs},
        {TOPLUDEPOKODU, prm.satis_depo_kodu == 'E' && !slip},
        {TopluGDepo, prm.satis_depo_kodu == 'E' && transfer && depots},
        {Farklisube, branches && (order || kind == afAlTeklif || kind == afSatTeklif)},
        {BirimMaliyet,
            (order && prm.sipmaliyet == 'E') || ((invoice || waybill) && prm.irsmaliyet == 'E')
                || (transfer && prm.datmaliyet == 'E')},
        {_FaturaEkGrp, ExtraDescriptionsEnabled()},
    };
    for (const auto& [field, shown] : fields)
        field->SetVisible(shown);

    if (GidDepo->Visible())
        FillTargetBranches();
    if (order || offer)
        SetLabel(fiilitarihi, Msg(2055, "Agreed date"));
    else
        SetLabel(fiilitarihi, Msg(2056, "Actual date"));
    if (kind == afSFat && Transit_irs->Visible())
        Transit_irs->SetCaption(Msg(4530, "Transit invoice"));
    if (offer)
        Farklisube->SetCaption(Msg(4274, "Offer of another branch"));
    if (TopluGDepo->Visible()) {
        SetLabel(TOPLUDEPOKODU, Msg(2180, "Issuing warehouse of all lines"));
        SetLabel(TopluGDepo, Msg(2179, "Receiving warehouse of all lines"));
    }
    if (kind == afAIrs && prm.TRANSIT_IRS == 'E')
        TeslimatGrp->SetCaption(Msg(1819, "Transit"));
    else if (IsSalesWaybillOption(prm, kind))
        TeslimatGrp->SetCaption(Msg(2100, "Transport"));
    for (int n = 1; n <= 16; n++)
        if (const QString& caption = prm.Ek_Aciklamalar[n]; !caption.isEmpty())
            SetLabel(DescriptionField(n), caption);

    ApplyHeaderRights();
    baglantino->SetEnabled(false);  // a contract is chosen with the customer
    if (gbKullanici->Visible())
        Access->Arrange();
}

void TGnlFatFrm::ApplyHeaderRights()
{
    ApplyControlRight(KDVDahil, GnlPrm->KDV_SORULSUN == 'E', &NFDList);
    ApplyControlRight(Tipi, TradeKinds.contains(AltFat), &NFDList);
    ApplyControlRight(GidDepo, !TransDepoSube || !TransDepoSube->Visible() || !TransDepoSube->Checked(), &NFDList);
}

// Where a transfer may go: the other active branches of the session's business unit.
void TGnlFatFrm::FillTargetBranches()
{
    GidDepo->SetStyle(csDropDownList);
    GidDepo->Items.Clear();
    GidDepoSubeleri.clear();
    const auto rows = session->Connection().run("select sube_kodu, unvan from tblsubeler where aktif='E' and "
                                                "sube_kodu<>$1 and isletme_kodu=$2 order by sube_kodu",
        {std::to_string(session->Branch()), std::to_string(session->Company().IsletmeKodu)});
    for (size_t row = 0; row < rows->rows(); row++) {
        const QString branch = QString::fromStdString(std::string(rows->text(row, 0).value_or("")));
        GidDepoSubeleri.push_back(branch.toInt());
        GidDepo->Items.Add(branch + '-' + QString::fromUtf8(rows->text(row, 1).value_or("")));
    }
    GidDepo->SetItemIndex(GidDepoSubeleri.empty() ? -1 : 0);
}

QString TGnlFatFrm::NextSlipNumber()
{
    TGnlFatNo number;
    GetLastFaturaNo(*Query2, '0', false, number, true, afAmbarG);
    return PastSlipNumbers(afAmbarG, PadLeftChar(number, 15, '0'));
}
