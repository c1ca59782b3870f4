// Whether a line may stand in the document.
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/shared_params.h"
#include "module/invoice/document/customer_reads.h"
#include "module/invoice/document/checks/admission.h"
#include "module/invoice/document/checks/document_checks.h"
#include "module/invoice/document/links/edocument_records.h"
#include "module/invoice/document/checks/entry_rights.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/form/editor/rate.h"
#include "module/invoice/form/lines/line_store.h"
#include "module/invoice/lines/line_rules.h"
#include "module/invoice/lines/list_prices.h"
#include "module/invoice/lines/source_documents.h"
#include "module/invoice/lines/stock_reads.h"
#include "module/invoice/form/extras/line_extras.h"
#include "platform/ui/questions.h"
using namespace line_editor;

void LineStore::Check()
{
    CheckStock();
    const auto mayWrite = [&] {
        const TBasisClass& session = NeededSession();
        const Verdict right = CheckKnownRight(
            {session.Module(), session.Program()}, RightFor(document, poChange), header.Tarih);
        if (!right)
            f.HataForm->Ekle(false, 0, 0, THataTip::htAcik, right.reason);
        return right.allowed;
    };
    if (IsStored(document) && !f.Feed->Once("right", mayWrite))
        Abort();
    CleanLinks();
    CheckQuantity();
    CheckOrderGiven();
    if (f.STRATESCARI && Known("locked", line.STra_CARI_KOD, [&] {
            return GetCariKilit(*f.Query, line.STra_CARI_KOD, header.Tarih);
        }))
        Refuse(Msg(2348, "The delivery customer is locked."), f.STRATESCARI);
    CheckPrice();
    CheckCurrency();
    CheckDepots();
    CheckRates();
    CheckCodes();
    if (f.Farklisube && f.Farklisube->Checked())
        CheckOtherBranch();
    CheckServiceReference();
    if (const QString refusal = f.Extras->CheckSerials(line, isNew); !refusal.isEmpty())
        Refuse(refusal, f.Miktar);
}

// ---- The stock and what its kind of document asks for

void LineStore::CheckStock()
{
    Require(!line.STra_KOD.isEmpty(), 1697);
    if (prm.HALFATURASI && header.HalFaturasi != THalFatTip::ftHalBos)
        Require(!line.KalemDetay.KunyeNo.trimmed().isEmpty(), 5081, f.KunyeNo);
    if (prm.SARJUYGULAMASI && header.SarjFaturasi == TSarjTip::ftSarjAnlik)
        Require(!line.KalemDetay.SarjSeri.trimmed().isEmpty(), 5685, f.SarjSeri);
    if (header.YatirimTesvik && header.Tipi != ftIade && line.STra_KDV == 0)
        Refuse("Yatırım teşvik faturası kaleminde KDV 0 olamaz.", f.SatKDV);
    if (kind == afDepo && !SameStock())
        Known("there", line.STra_KOD, [&] {
            const QString unknown = Ask(UnknownThereQuestion(header.GirisCikisKod.Giris, {line.STra_KOD}));
            if (!unknown.isEmpty())
                Refuse(unknown, f.Kod);
            return true;
        });
    CheckVariantGiven();
    if (header.FtIrSip == afSFat && prm.EIRSALIYE && (prm.IRSKABUL || isNew) && f.IrsaliyeNo && f.IrsaliyeNo->Enabled()
        && !line.Irsaliyeno.isEmpty()) {
        const int answer = AnswerMessage(line.Irsaliyeno, header.Cari.Kod, prm, line.Stra_IrsKont);
        if (answer == 5225)
            Refuse(Msg(5225, "The customer refused the waybill or has"));
        if (answer == 5226 && ShowMessageDialog(Msg(5226, "The customer accepted only part of the"), mkYesNo) != mrYes)
            Refuse(Msg(5232, "The waybill line was not added."));
    }
}

void LineStore::CheckVariantGiven() const
{
    // The field may still be that of goods which have earned these.
    if (!NeededSession().Company().EsnekYap || !f.dbyapkod || !f.dbyapkod->Enabled() || line.Yapilandir != 'E'
        || !line.Yapkod.isEmpty())
        return;
    const TDBEsnekYap& frame = *f.dbyapkod;
    if (frame.IsAsorti && line.Yapilandir == 'E' && !TextOf(frame.neAsortiKod).isEmpty() && frame.KombKalemler.empty())
        Refuse("Asorti Ekranından seçim yapmanız gerekmektedir.", frame.neAsortiKod);
    QString text = Msg(3253, "The variant code must be entered.");
    if (f.DepoKod
        && !document.FGnlKalemler.GetLocalDepo(
            *f.Query, line.DEPO_KODU, int16_t(NeededSession().Branch()), false, false, false))
        text += "\r\nAsortili Depo Kodu Girmeniz gerekmektedir.";
    Refuse(text, frame.Entry());
}

// A number without the line that it means is no link.
void LineStore::CleanLinks() const
{
    if (!line.STra_SIPNUM.isEmpty() && line.STra_SIPKONT <= 0 && f.SipKont)
        line.STra_SIPNUM.clear();
    const auto whole = [](TGnlFatNo& number) {  // typed without its zeros
        if (!number.isEmpty())
            number = number.rightJustified(15, '0');
    };
    whole(line.STra_SIPNUM);
    whole(line.Irsaliyeno);
    if (!IsOrder(kind) && !IsRequestOrOffer(kind))
        return;
    whole(line.Ambarkabulno);
    if (line.Stra_IrsKont <= 0)
        line.Ambarkabulno.clear();
    if (line.Gir_Depo_Kodu <= 0)
        line.Irsaliyeno.clear();
}

void LineStore::CheckQuantity() const
{
    const bool parcels = NeededSession().Company().KarmaKoli == 'E', parcel = parcels && line.KoliStok;
    const bool differences = header.Yedek == 'M';  // it bills those of prices, and no goods
    const bool asked = prm.MIKKONT == 'E' || (header.Tipi == ftIhracat && !IsMiktarsizSeri()),
               zeroAllowed = (IsInvoiceOrWaybill(kind) || IsRequestOrOffer(kind)) && (!asked || differences);
    const bool nothing = parcel ? line.STra_GCMIK2 + line.KKMalF == 0 : Quantity() + line.STra_MALFISK == 0;
    if (differences && !nothing)
        Refuse(Msg(22798, "A price difference moves no goods"), f.Miktar);
    const bool revision =
        document.Sources.SonRevizyonluSip();  // keeps the lines that are no longer wanted, without a quantity
    if (nothing && !revision)
        Require(zeroAllowed && !parcel, 1699, parcel ? f.Miktar2.get() : f.Miktar.get());
    // Lines with and without quantity do not stand in one document.
    const TGnlKalemler& lines = document.FGnlKalemler;
    const TGnlKalem* other = lines.IlkKalem();
    if (other && !isNew && lines.KalemAdedi() > 1 && other == f.FAktifKalem)
        other = lines.GetKalem(1);
    if (other && other != f.FAktifKalem && prm.MIKKONT == 'E' && !parcel && !revision)
        Require(
            (lines.GCMFMik(*other) + other->STra_GCMIK2 + other->KKMalF == 0) == (Quantity() + line.STra_MALFISK == 0),
            1701, f.Miktar);
    if (IsSlip(kind) && Quantity() < 0 && (isNew || f.FEskiKalem.STra_GCMIK != line.STra_GCMIK)
        && !f.Feed->Once("below 0",
            [] { return ShowMessageDialog(Msg(22803, "A quantity below 0 raises the stock"), mkYesNo) == mrYes; }))
        throw ERefusedLine(f.Miktar);
    if (line.STra_BF == 0 && Quantity() + line.STra_MALFISK == 0 && !parcel)
        Refuse("Miktarsız ve Fiyatsız Kalem Girilemez!", f.Miktar);
}

void LineStore::CheckPrice() const
{
    if (line.STra_BF == 0 && line.STra_DOVTIP && line.STra_DOVFIAT != 0) {
        const double rate = f.Rate->Proposed();
        if (rate <= 0)
            Refuse(Msg(32253, "There is no exchange rate for the line of stock %1.").arg(line.STra_KOD), f.DovKur);
        line.Yed_Bf = line.STra_BF = document.FiyatYuvarla(line.STra_DOVFIAT * rate);
    }
    if (const QString fault = NumberFault(line); !fault.isEmpty())
        Refuse(fault, HoldsKurus(line.STra_GCMIK) ? f.Fiyat.get() : f.Miktar.get());
    if (LacksPrice(line) && (document.IsFatura() || IsRequestOrOffer(kind)))
        Require(CameForNothing(f, line, line.IsTypedAsGift()), 1855, f.Fiyat);
}

void LineStore::CheckOrderGiven() const
{
    if (!IsInvoiceOrWaybill(kind) || prm.FAT_SIPARIS_TAKIBI != 'E' || prm.irsfatengelle != 'E'
        || !line.STra_SIPNUM.isEmpty() || header.Tipi == ftMuhtelIf || IsReturn(document.Ust.Tipi) || !Quantity())
        return;
    const bool serviceToo = ServicesNeedOrder.IsOn(), cashToo = !ClosedNeedsNoOrder.IsOn();
    const bool exempt = ((IsHizmetKodu(line.STra_KOD) || line.Tur == 'F') && !serviceToo)
        || (header.Tipi == ftKapali && !cashToo);
    Require(exempt, 2067, f.SiparisNo);
}

void LineStore::CheckCurrency() const
{
    const bool isLost = line.STra_BF == 0 && line.STra_DOVFIAT != 0 && !line.STra_DOVTIP;  // nobody says of what
    Require(!isLost, 1866, f.DovTip);
    if (IsInvoiceOrWaybill(header.FtIrSip)) {
        if (line.STOK_GRKOD != "KURFARKI"
            && !FarkliDovizKontrol(document, header, isNew ? line : *f.FAktifKalem, true, line.STra_DOVTIP))
            Abort();
        return;
    }
    const int own = header.Cari.DOVIZ_TIPI, domestic = header.Cari.YurtIciDovTip;
    if ((!IsOrder(header.FtIrSip) && !IsRequestOrOffer(header.FtIrSip)) || (!own && !domestic) || prm.DOVIZ_TAKIP != 'E'
        || line.STOK_GRKOD == "KURFARKI" || line.STra_BF == 0)
        return;
    const bool known = line.STra_DOVTIP == own || own == 99 || (domestic && line.STra_DOVTIP == domestic);
    Require(known && line.STra_DOVFIAT != 0, 1866, f.DovTip);
}

// ---- Warehouses and rates

bool LineStore::DepotExists(int depot, int branch, bool marked) const
{
    return f.Feed->Once(QString("depot %1 %2 %3").arg(depot).arg(branch).arg(marked), [&] {
        return document.FGnlKalemler.GetLocalDepo(*f.Query, int16_t(depot), int16_t(branch), true, false, marked);
    });
}

void LineStore::CheckDepots() const
{
    const int16_t branch = int16_t(NeededSession().Branch());
    // The warehouse of the line before was found already.
    const TGnlKalem* last = document.FGnlKalemler.SonKalem();
    const bool known = last && last != f.FAktifKalem && last->DEPO_KODU == line.DEPO_KODU
        && last->Gir_Depo_Kodu == line.Gir_Depo_Kodu && last->Stra_SubeKodu == line.Stra_SubeKodu;
    if (f.DepoKod && !known)
        Require(
            DepotExists(line.DEPO_KODU, f.Farklisube && f.Farklisube->Checked() ? line.Stra_SubeKodu : branch, false),
            1703, f.DepoKod);
    if (!f.GDKod)
        return;
    if (f.GDKod->Enabled() && f.DepoKod)
        Require(line.Gir_Depo_Kodu != line.DEPO_KODU, 1704, f.GDKod);
    const int16_t target = header.FtIrSip == afDepo ? int16_t(header.GirisCikisKod.Giris) : branch;
    if (!known && IsTransfer(kind) && UsesLocalDepots(*f.Query, target))
        Require(DepotExists(line.Gir_Depo_Kodu, target, kind == afDepo), 1706, f.GDKod);
}

void LineStore::CheckRates() const
{
    const auto check = [&](TWinControl* field, double rate, int message) {
        Require(!field || (rate <= 100 && rate >= 0), message, field);
    };
    if (line.Isk_Flag == itOran)
        check(f.Iskonto1, line.STra_SatIsk, 1708);
    else if (const QString fault = DiscountFault(document, line); !fault.isEmpty())
        Refuse(fault, f.Iskonto1);
    check(f.Iskonto2, line.STra_SatIsk2, 1708);
    check(f.iskonto3, line.STra_SatIsk3, 1873);
    check(f.Iskonto4, line.STra_SatIsk4, 2122);
    check(f.iskonto5, line.STra_SatIsk5, 2124);
    check(f.iskonto6, line.STra_SatIsk6, 2126);
    check(f.SatKDV, line.STra_KDV, 9121);
    if (f.IadeMlyt && f.IadeMlyt->Visible() && IsReturn(document.Ust.Tipi) && !CostMayBeZero.IsOn()
        && !(prm.SIPARISFIFO == 'E' && isNew && !line.STra_SIPNUM.isEmpty()))
        Require(line.STra_IAF != 0, 1710, f.IadeMlyt);
}
