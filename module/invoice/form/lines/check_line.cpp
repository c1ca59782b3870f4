// Whether a line may stand in the document.
#include "module/core/format/numbers.h"
#include "module/conditions/order_references.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/shared_params.h"
#include "module/core/sql/literals.h"
#include "module/invoice/document/customer_reads.h"
#include "module/invoice/document/checks/admission.h"
#include "module/invoice/document/checks/document_checks.h"
#include "module/invoice/document/links/edocument_records.h"
#include "module/invoice/document/checks/entry_rights.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/form/editor/currency.h"
#include "module/invoice/form/editor/price.h"
#include "module/invoice/form/known_codes.h"
#include "module/invoice/form/lines/line_store.h"
#include "module/invoice/form/lines/stock_balance.h"
#include "module/invoice/lines/line_rules.h"
#include "module/invoice/lines/list_prices.h"
#include "module/invoice/lines/source_documents.h"
#include "module/invoice/lines/stock_reads.h"
#include "module/invoice/posting/accounts/document_accounts.h"
#include "module/invoice/posting/ledger/accounts.h"
#include "module/invoice/form/extras/line_extras.h"
#include "module/invoice/lines/line_query.h"
#include "platform/ui/questions.h"
using namespace line_editor;

// Checks the line being edited before it may stand in the document, and settles a few of its
// values on the way: link numbers are padded or cleared, a missing price is worked out from the
// currency price, an account code is filled in. Check runs the parts in an order that matters,
// since later ones read what earlier ones wrote. Faults go to Refuse or Require, mostly with the
// field concerned. Answers that depend on a code are asked through Known or Once under a key.
// CheckBalance is not part of this run and works from the stored movements and the balance.
void LineStore::Check()
{
    CheckStock();
    // Abort below is called without a text, so the reason for a missing right has to reach the
    // error list in here. The right is judged for the date of the document.
    const auto mayWrite = [&] {
        const TBasisClass& session = NeededSession();
        const Verdict right = CheckKnownRight(
            {session.Module(), session.Program()}, RightFor(document, poChange), header.Tarih);
        if (!right)
            f.HataForm->Ekle(false, 0, 0, THataTip::htAcik, right.reason);
        return right.allowed;
    };
    // Only a document that is already stored needs the right to change it.
    if (IsStored(document) && !f.Feed->Once("right", mayWrite))
        Abort();
    // Must come before CheckOrderGiven, which takes an order number left in the line as proof of
    // an order.
    CleanLinks();
    CheckQuantity();
    CheckOrderGiven();
    // The lock is looked up as of the document's date. A field that the form does not have is
    // null, and its check is then passed over; the same holds for the field tests further down.
    if (f.STRATESCARI && Known("locked", line.STra_CARI_KOD, [&] {
            return GetCariKilit(*f.Query, line.STra_CARI_KOD, header.Tarih);
        }))
        Refuse(Msg(2348, "The delivery customer is locked."), f.STRATESCARI);
    // Goes before CheckCurrency, which lets orders and offers with a price of 0 pass: a price
    // worked out here from the currency price is then checked there as well.
    CheckPrice();
    CheckCurrency();
    CheckDepots();
    CheckRates();
    // May fill in the account code, which CheckServiceReference reads afterwards.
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
    // The number is trimmed first, so blanks alone do not count as given.
    if (prm.HALFATURASI && header.HalFaturasi != THalFatTip::ftHalBos)
        Require(!line.KalemDetay.KunyeNo.trimmed().isEmpty(), 5081, f.KunyeNo);
    if (prm.SARJUYGULAMASI && header.SarjFaturasi == TSarjTip::ftSarjAnlik)
        Require(!line.KalemDetay.SarjSeri.trimmed().isEmpty(), 5685, f.SarjSeri);
    // Returns are left out: they may carry a KDV of 0 even under the incentive.
    if (header.YatirimTesvik && header.Tipi != ftIade && line.STra_KDV == 0)
        Refuse("Yatırım teşvik faturası kaleminde KDV 0 olamaz.", f.SatKDV);
    // A transfer between branches also needs the stock on the receiving side. The result of Known
    // is not used, because the refusal is made inside the question itself.
    if (kind == afDepo && !SameStock())
        Known("there", line.STra_KOD, [&] {
            const QString unknown = Ask(UnknownThereQuestion(header.GirisCikisKod.Giris, {line.STra_KOD}));
            if (!unknown.isEmpty())
                Refuse(unknown, f.Kod);
            return true;
        });
    CheckVariantGiven();
    // A changed line is asked about only with IRSKABUL on, a new one in either case.
    if (header.FtIrSip == afSFat && prm.EIRSALIYE && (prm.IRSKABUL || isNew) && f.IrsaliyeNo && f.IrsaliyeNo->Enabled()
        && !line.Irsaliyeno.isEmpty()) {
        const int answer = AnswerMessage(line.Irsaliyeno, header.Cari.Kod, prm, line.Stra_IrsKont);
        if (answer == 5225)
            Refuse(Msg(5225, "The customer refused the waybill or has"));
        // The user is asked only when the answer is 5226, as the test before it stops the
        // condition otherwise. Anything but Yes keeps the line out.
        if (answer == 5226 && ShowMessageDialog(Msg(5226, "The customer accepted only part of the"), mkYesNo) != mrYes)
            Refuse(Msg(5232, "The waybill line was not added."));
    }
}

// Demands a variant code only where the company works with variants, the field is enabled and the
// goods are marked 'E'. With a code in place there is nothing to do.
void LineStore::CheckVariantGiven() const
{
    // The field may still be that of goods which have earned these.
    if (!NeededSession().Company().EsnekYap || !f.dbyapkod || !f.dbyapkod->Enabled() || line.Yapilandir != 'E'
        || !line.Yapkod.isEmpty())
        return;
    const TDBEsnekYap& frame = *f.dbyapkod;
    // An assortment that was picked but has no combinations yet gets its own message, which points
    // to the assortment field and not to the variant.
    if (frame.IsAsorti && line.Yapilandir == 'E' && !TextOf(frame.neAsortiKod).isEmpty() && frame.KombKalemler.empty())
        Refuse("Asorti Ekranından seçim yapmanız gerekmektedir.", frame.neAsortiKod);
    QString text = Msg(3253, "The variant code must be entered.");
    // A failed warehouse lookup does not refuse by itself; it only adds a second sentence, so that
    // the user learns of both gaps at once.
    if (f.DepoKod
        && !document.FGnlKalemler.GetLocalDepo(
            *f.Query, line.DEPO_KODU, int16_t(NeededSession().Branch()), false, false, false))
        text += "\r\nAsortili Depo Kodu Girmeniz gerekmektedir.";
    Refuse(text, frame.Entry());
}

// A number without the line that it means is no link.
void LineStore::CleanLinks() const
{
    // A form without the SipKont field gives no way to enter the position, so there the number
    // stays. The method is const, but the line it works on is changed.
    if (!line.STra_SIPNUM.isEmpty() && line.STra_SIPKONT <= 0 && f.SipKont)
        line.STra_SIPNUM.clear();
    // "123" becomes twelve zeros followed by 123. A number longer than 15 characters is not cut,
    // and an empty one stays empty, because emptiness is what marks a line without a link.
    const auto whole = [](TGnlFatNo& number) {  // typed without its zeros
        if (!number.isEmpty())
            number = number.rightJustified(15, '0');
    };
    whole(line.STra_SIPNUM);
    whole(line.Irsaliyeno);
    // Orders, requests and offers use the next fields as further links. In other kinds
    // Gir_Depo_Kodu is the receiving warehouse, so clearing by it would drop valid waybill
    // numbers.
    if (!IsOrder(kind) && !IsRequestOrOffer(kind))
        return;
    whole(line.Ambarkabulno);
    if (line.Stra_IrsKont <= 0)
        line.Ambarkabulno.clear();
    if (line.Gir_Depo_Kodu <= 0)
        line.Irsaliyeno.clear();
}

// Decides whether the line may have no quantity, whether it fits the other lines in that respect,
// and whether a quantity below 0 is wanted. The tests share one idea of "nothing", which differs
// for parcels.
void LineStore::CheckQuantity() const
{
    const bool parcels = NeededSession().Company().KarmaKoli == 'E', parcel = parcels && line.KoliStok;
    const bool differences = header.Yedek == 'M';  // it bills those of prices, and no goods
    // An export document asks for quantities even with MIKKONT off, unless IsMiktarsizSeri holds.
    // Zero can pass only in invoices, waybills, requests and offers; a price difference passes
    // there even when quantities are asked for.
    const bool asked = prm.MIKKONT == 'E' || (header.Tipi == ftIhracat && !IsMiktarsizSeri()),
               zeroAllowed = (IsInvoiceOrWaybill(kind) || IsRequestOrOffer(kind)) && (!asked || differences);
    // Free goods count too: 0 sold and 5 in STra_MALFISK is not nothing. A parcel is measured by
    // its second quantity and KKMalF instead.
    const bool nothing = parcel ? line.STra_GCMIK2 + line.KKMalF == 0 : Quantity() + line.STra_MALFISK == 0;
    if (differences && !nothing)
        Refuse(Msg(22798, "A price difference moves no goods"), f.Miktar);
    const bool revision =
        document.Sources.SonRevizyonluSip();  // keeps the lines that are no longer wanted, without a quantity
    // A parcel without quantity is refused even where zero is allowed for other lines; only a
    // revision lets it through.
    if (nothing && !revision)
        Require(zeroAllowed && !parcel, 1699, parcel ? f.Miktar2.get() : f.Miktar.get());
    // Lines with and without quantity do not stand in one document.
    const TGnlKalemler& lines = document.FGnlKalemler;
    // One other line is enough for the comparison, as lines entered earlier met the same test.
    // When the first line is itself being changed, the second stands in for it, and a document
    // with one line has nothing to compare.
    const TGnlKalem* other = lines.IlkKalem();
    if (other && !isNew && lines.KalemAdedi() > 1 && other == f.FAktifKalem)
        other = lines.GetKalem(1);
    // With 10 on the other line and 0 here, one side is false and the other true, so the line is
    // refused with 1701. Two lines with quantity agree, and so do two without.
    if (other && other != f.FAktifKalem && prm.MIKKONT == 'E' && !parcel && !revision)
        Require(
            (lines.GCMFMik(*other) + other->STra_GCMIK2 + other->KKMalF == 0) == (Quantity() + line.STra_MALFISK == 0),
            1701, f.Miktar);
    // Asked only when the quantity is new or was changed, so reopening a line with an old negative
    // quantity does not bring the question up. A No throws without a text, since the user has just
    // decided it.
    if (IsSlip(kind) && Quantity() < 0 && (isNew || f.FEskiKalem.STra_GCMIK != line.STra_GCMIK)
        && !f.Feed->Once("below 0",
            [] { return ShowMessageDialog(Msg(22803, "A quantity below 0 raises the stock"), mkYesNo) == mrYes; }))
        throw ERefusedLine(f.Miktar);
    // Holds even where a zero quantity passed above, for instance in a revision: such a line needs
    // at least a price.
    if (line.STra_BF == 0 && Quantity() + line.STra_MALFISK == 0 && !parcel)
        Refuse("Miktarsız ve Fiyatsız Kalem Girilemez!", f.Miktar);
}

// Fills in a missing price first, then judges the numbers, and last asks whether a line may go
// without a price. The order matters, since the later tests read the price set here.
void LineStore::CheckPrice() const
{
    // A price that was typed is kept. At a currency price of 10 and a rate of 32.5 the line gets
    // 325, rounded by FiyatYuvarla. A rate of 0 or less is refused, because it would leave the
    // line with no price or a negative one.
    if (line.STra_BF == 0 && line.STra_DOVTIP && line.STra_DOVFIAT != 0) {
        const double rate = f.Currency->RateToOffer();
        if (rate <= 0)
            Refuse(Msg(32253, "There is no exchange rate for the line of stock %1.").arg(line.STra_KOD), f.DovKur);
        line.Yed_Bf = line.STra_BF = document.FiyatYuvarla(line.STra_DOVFIAT * rate);
    }
    // NumberFault gives the text only. The cursor goes to the price if the quantity passes
    // HoldsKurus, and to the quantity if it does not.
    if (const QString fault = NumberFault(line); !fault.isEmpty())
        Refuse(fault, HoldsKurus(line.STra_GCMIK) ? f.Fiyat.get() : f.Miktar.get());
    // Waybills and orders may lack a price. Elsewhere the line has to have come for nothing, for
    // example as a typed gift.
    if (LacksPrice(line) && (document.IsFatura() || IsRequestOrOffer(kind)))
        Require(CameForNothing(f, line, line.IsTypedAsGift()), 1855, f.Fiyat);
}

// Asks for an order number where both settings demand one. Lines that have a number, returns,
// ftMuhtelIf documents and lines with a quantity of 0 leave at once.
void LineStore::CheckOrderGiven() const
{
    if (!IsInvoiceOrWaybill(kind) || prm.FAT_SIPARIS_TAKIBI != 'E' || prm.irsfatengelle != 'E'
        || !line.STra_SIPNUM.isEmpty() || header.Tipi == ftMuhtelIf || IsReturn(document.Ust.Tipi) || !Quantity())
        return;
    // The two settings point in opposite directions: ServicesNeedOrder adds a demand when on,
    // ClosedNeedsNoOrder removes one. A service line passes without an order while the first is
    // off, and a ftKapali document while the second is on.
    const bool serviceToo = ServicesNeedOrder.IsOn(), cashToo = !ClosedNeedsNoOrder.IsOn();
    const bool exempt = ((IsHizmetKodu(line.STra_KOD) || line.Tur == 'F') && !serviceToo)
        || (header.Tipi == ftKapali && !cashToo);
    Require(exempt, 2067, f.SiparisNo);
}

// Invoices and waybills are compared through FarkliDovizKontrol and leave early; orders, requests
// and offers are held against the currencies of the customer.
void LineStore::CheckCurrency() const
{
    const bool isLost = line.STra_BF == 0 && line.STra_DOVFIAT != 0 && !line.STra_DOVTIP;  // nobody says of what
    Require(!isLost, 1866, f.DovTip);
    if (IsInvoiceOrWaybill(header.FtIrSip)) {
        // A changed line is passed as it stands in the document, with its new currency beside it.
        // Lines of the KURFARKI group are exempt, here as well as below.
        if (line.STOK_GRKOD != "KURFARKI"
            && !FarkliDovizKontrol(document, header, isNew ? line : *f.FAktifKalem, true, line.STra_DOVTIP))
            Abort();
        return;
    }
    const int own = header.Cari.DOVIZ_TIPI, domestic = header.Cari.YurtIciDovTip;
    if ((!IsOrder(header.FtIrSip) && !IsRequestOrOffer(header.FtIrSip)) || (!own && !domestic) || prm.DOVIZ_TAKIP != 'E'
        || line.STOK_GRKOD == "KURFARKI" || line.STra_BF == 0)
        return;
    // With 1 as the customer's currency and 2 as the domestic one, a line in 1 or 2 passes and one
    // in 3 is refused. An own currency of 99 admits any. Even a fitting currency needs a currency
    // price.
    const bool known = line.STra_DOVTIP == own || own == 99 || (domestic && line.STra_DOVTIP == domestic);
    Require(known && line.STra_DOVFIAT != 0, 1866, f.DovTip);
}

// ---- Warehouses, rates, codes

bool LineStore::DepotExists(int depot, int branch, bool marked) const
{
    // The key has to carry everything the answer depends on. Without the branch in it, depot 5 of
    // branch 2 would answer for depot 5 of branch 3.
    return f.Feed->Once(QString("depot %1 %2 %3").arg(depot).arg(branch).arg(marked), [&] {
        return document.FGnlKalemler.GetLocalDepo(*f.Query, int16_t(depot), int16_t(branch), true, false, marked);
    });
}

void LineStore::CheckDepots() const
{
    const int16_t branch = int16_t(NeededSession().Branch());
    // The warehouse of the line before was found already.
    const TGnlKalem* last = document.FGnlKalemler.SonKalem();
    // The last line must be a different one from the line being changed, or it would confirm its
    // own codes. Warehouse, receiving warehouse and branch must agree together, as a code is valid
    // only within its branch.
    const bool known = last && last != f.FAktifKalem && last->DEPO_KODU == line.DEPO_KODU
        && last->Gir_Depo_Kodu == line.Gir_Depo_Kodu && last->Stra_SubeKodu == line.Stra_SubeKodu;
    // With another branch ticked, the warehouse is looked up in the branch of the line and not in
    // that of the session.
    if (f.DepoKod && !known)
        Require(
            DepotExists(line.DEPO_KODU, f.Farklisube && f.Farklisube->Checked() ? line.Stra_SubeKodu : branch, false),
            1703, f.DepoKod);
    if (!f.GDKod)
        return;
    // A transfer onto the same warehouse would move nothing.
    if (f.GDKod->Enabled() && f.DepoKod)
        Require(line.Gir_Depo_Kodu != line.DEPO_KODU, 1704, f.GDKod);
    // Only afDepo receives in another branch, which the header names; other kinds stay in the
    // branch of the session.
    const int16_t target = header.FtIrSip == afDepo ? int16_t(header.GirisCikisKod.Giris) : branch;
    if (!known && IsTransfer(kind) && UsesLocalDepots(*f.Query, target))
        Require(DepotExists(line.Gir_Depo_Kodu, target, kind == afDepo), 1706, f.GDKod);
}

void LineStore::CheckRates() const
{
    // Both ends are allowed: 0 and 100 pass, 100.5 and -1 do not.
    const auto check = [&](TWinControl* field, double rate, int message) {
        Require(!field || (rate <= 100 && rate >= 0), message, field);
    };
    // Only the first discount may be something other than a rate. The limit of 100 makes no sense
    // for it then, so DiscountFault judges it against the document.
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
    // A return needs its cost. A new line with an order number is let off under SIPARISFIFO, and
    // CostMayBeZero lifts the demand altogether.
    if (f.IadeMlyt && f.IadeMlyt->Visible() && IsReturn(document.Ust.Tipi) && !CostMayBeZero.IsOn()
        && !(prm.SIPARISFIFO == 'E' && isNew && !line.STra_SIPNUM.isEmpty()))
        Require(line.STra_IAF != 0, 1710, f.IadeMlyt);
}

// Looks up the codes of the line. It also writes to the line: a checked account code is stored
// back, and a cost centre can supply one.
void LineStore::CheckCodes() const
{
    if (f.DovTip && line.STra_DOVTIP > 0)
        Require(Known("currency", QString::number(line.STra_DOVTIP),
                    [&] { return GetDovizIsim(*f.Query, line.STra_DOVTIP); }),
            1712, f.DovTip);
    const bool service = prm.ServicesHaveAccounts() && IsHizmetKodu(line.STra_KOD);
    // Works on a copy, so a refused code stays as typed and can be named in the message. What
    // CheckAccountCode leaves in the copy is stored only after it passed.
    const auto account = [&](int message) {
        QString code = line.MuhasebeKodu, name;
        if (!CheckAccountCode(code, name, f.Query, false))
            Refuse((line.MuhasebeKodu.isEmpty() ? QString() : line.MuhasebeKodu + ": ") + Message(message),
                f.MuhasebeKodu);
        line.MuhasebeKodu = code;
    };
    // An order, request or offer may leave the account of a service empty, but one that was
    // entered is checked all the same.
    if (f.MuhasebeKodu && service && !(line.MuhasebeKodu.isEmpty() && (IsOrder(kind) || IsRequestOrOffer(kind))))
        account(1714);
    if (OneOf(header.FtIrSip, {afSFat, afSIrs, afSSip, afSatTalep, afSatTeklif}) && prm.FIAT_KONTROLU == 'E')
        f.Price->CheckAgainstLastPurchase(f.Query, line.STra_KOD, line.Yapkod);
    if (document.Hediye) {
        const bool any = f.Query->RecSQL(
            "Select Sum(F_Yedek1) From Cahar Where Cari_Kod = " + QuotedSQLStr(header.Cari.Kod));
        // The sum may be negative, so its size is what counts. Having 250 points, with 120 needed
        // by PuanToplami and a line of 3 at 50 each, gives 270 needed and a refusal.
        const double given = any ? std::abs(f.Query->Fields(0).AsFloat()) : 0,
                     needed = document.Accounts.PuanToplami(true) + line.STra_GCMIK * line.PuanDeger;
        if (given < needed)
            Refuse(Msg(2074, "There are not enough points for the") + "\r\n" + Msg(2072, "Points needed") + ':'
                + FormatAmount(needed) + "\r\n" + Msg(2075, "Points available") + ':' + FormatAmount(given));
    }
    // The direction letter is taken from AltFatGC by the kind of document, so FtIrSip has to be a
    // valid index there.
    if (f.EkAlan2 && IsReturn(document.Ust.Tipi) && document.UkraynaFaturasiMi() && !line.Ekalan1.isEmpty())
        Require(
            OrderExistsForDirection({line.Ekalan1, header.Cari.Kod, QChar(AltFatGC[header.FtIrSip])}), 3252, f.EkAlan2);
    if (f.AmbarEkAcik) {
        const bool asked = AsksCostCentre(f);
        QString name;
        // For 'M' and 'A' the lookup is skipped unless the form asks for a cost centre. The name
        // then stays empty, and the step below leaves the account alone.
        if ((asked || (header.CikisYeri != 'M' && header.CikisYeri != 'A'))
            && !GetMasrafAciklama(*f.Query, header.CikisYeri, line.Ekalan, false, name))
            Refuse(Msg(1721, "There is no code %s.").replace("%s", line.Ekalan), f.AmbarEkAcik);
        // Has to stand before the account check for 'M', which would otherwise test the account
        // that is being replaced.
        if (asked && !name.isEmpty())
            line.MuhasebeKodu = name;
        if (header.CikisYeri == 'M' && f.MuhasebeKodu && NeededSession().Company().MhHesEnt == 'E')
            account(1714);
        if (header.CikisYeri == 'M' && f.MuhRefKod)
            Require(LedgerReferenceExists(*f.Query, line.ReferansKodu), 1716, f.MuhRefKod);
    }
    if (f.Proje)
        Require(
            Known("project", line.ProjeKodu, [&] { return ProjectExists(*f.Query, line.ProjeKodu); }), 1724, f.Proje);
    if (f.stra_PlasKod)
        Require(
            Known("salesperson", line.Plasiyer_Kodu, [&] { return SalespersonExists(*f.Query, line.Plasiyer_Kodu); }),
            5258, f.stra_PlasKod);
}

// The codes of a line that another branch delivers must exist there.
void LineStore::CheckOtherBranch() const
{
    // The same query runs the lookups below, so what is needed from the branch row must be copied
    // out before the first of them.
    TXQuery& q = *f.Query;
    const int branch = line.Stra_SubeKodu;
    Require(q.RecSQL("Select Isletme_Kodu,MerkezMi From TblSubeler Where Sube_Kodu = " + QString::number(branch)
                + " And Aktif = 'E'"),
        2247);
    const int unit = q.Fields(0).AsInteger();
    const bool headOffice = q.Fields(1).AsString().startsWith('E');
    const TBasisClass& session = NeededSession();
    QString there;
    // Rows with -1 serve all units or branches. For unit 1 and branch 3, not a head office, the
    // filter is Isletme_Kodu In (-1,1) And Sube_Kodu In (-1,3). A head office drops the second
    // half.
    if (branch != session.Branch() || session.Company().IsletmeKodu)
        there += " And Isletme_Kodu In (-1," + QString::number(unit) + ')';
    if (!headOffice)
        there += " And Sube_Kodu In (-1," + QString::number(branch) + ')';
    // Only the code is quoted. Table, column and condition enter the statement as they are, so
    // callers must pass fixed names and conditions built from numbers.
    const auto exists = [&](const QString& table, const QString& column, const QString& code, int message,
                            const QString& where) {
        Require(
            q.RecSQL("Select " + column + " From " + table + " Where " + column + " = " + QuotedSQLStr(code) + where),
            message);
    };
    exists("TblCaSabit", "Cari_Kod", header.Cari.Kod, 2251, there);
    exists("TblStSabit", "Stok_Kodu", line.STra_KOD, 2249, there);
    const QString ofUnit = Sql(" And Coalesce(Isletme_Kodu,%1) = %1", unit);  // a row without one serves all
    // The filter by unit is dropped only if the company has no IsletmeKodu and the unit is 32767
    // as well.
    if (f.Proje)
        exists("Proje", "Proje_Kodu", line.ProjeKodu, 1724,
            session.Company().IsletmeKodu || unit != 32767 ? ofUnit : QString());
    if (f.stra_PlasKod)
        exists("CariPlasiyer", "Plasiyer_Kodu", line.Plasiyer_Kodu, 5258, there);
    if (f.Stra_Kosul && !line.Stra_KosulK.isEmpty())
        exists("KosulMas", "Kosul_Kod", line.Stra_KosulK, 2253, ofUnit);
    if (f.MuhRefKod)
        exists("TblMuhaRef", "Grup_Kod", line.ReferansKodu, 2255,
            headOffice ? QString() : Sql(" And Sube_Kodu In (-1,%1)", branch));
    // A stored line can no longer change its branch once TesMik or TesMFMik is above 0.
    if (f.SubeKodu && !isNew && f.FEskiKalem.Stra_SubeKodu != branch)
        Require(f.FEskiKalem.TesMik <= 0 && f.FEskiKalem.TesMFMik <= 0, 2258);
}

// Takes effect only if services have accounts, RefSor is 'E' and the document is not an order; in
// other cases CheckServiceReference does not read it.
static const TSpecialParam referenceMustExist{
    "FATURA", "MUHREFKODKONTROL", 43722, "Where documents ask for a reference code, that of each line"};

void LineStore::CheckServiceReference() const
{
    const bool invoice = document.IsFatura();
    // Without RefSor the check still runs for invoices when services have accounts.
    if (prm.RefSor != 'E' && !(prm.ServicesHaveAccounts() && invoice))
        return;
    const bool service = IsHizmetKodu(line.STra_KOD);
    // A lambda, so that the ledger is read only if the tests before it leave the decision to the
    // reference. An empty code is unknown without a lookup.
    const auto known = [&] {
        return !line.ReferansKodu.isEmpty() && Known("reference", line.ReferansKodu, [&] {
            return LedgerReferenceExists(*f.Query, line.ReferansKodu);
        });
    };
    const bool serviceWithoutAccount = prm.ServicesHaveAccounts() && service && line.MuhasebeKodu.isEmpty()
        && !IsOrder(header.FtIrSip);
    const bool strict = prm.ServicesHaveAccounts() && prm.RefSor == 'E' && !IsOrder(header.FtIrSip)
        && referenceMustExist.IsOn();
    // Goods with an account pass without a reference while the strict setting is off; goods
    // without an account need a known one under RefSor. A service without an account is refused
    // whatever its reference.
    if (serviceWithoutAccount || (strict && !known())
        || (prm.RefSor == 'E' && !service && line.MuhasebeKodu.isEmpty() && !known()))
        Refuse(Msg(1716, "There is no such reference code."), f.MuhRefKod);
}

// ---- Stock balance

bool LineStore::WatchesBalance(int depot, int branch) const
{
    return f.Feed->Once(
        QString("watched %1 %2").arg(depot).arg(branch), [&] { return GetDepoEksiBakiye(depot, *f.Query2, branch); });
}

// Does nothing at 0 or above. Below that the line is refused if the settings and the warehouse
// forbid it, and otherwise the same text goes to the error list as a notice.
void LineStore::NegativeBalance(double left, int branch, bool stops) const
{
    if (left >= 0)
        return;
    const bool forbidden = stops && prm.EKSIDE_CIKMA == 'E' && NeededSession().Company().LocalDepo != 'H'
        && IsDepoEksiBakiyeE(line.DEPO_KODU, *f.Query2, branch);
    const QString text = Msg(1728, "Stock:") + ' ' + line.STra_KOD + "\r\n"
        + FormatNDSValue(left, document.NDSVal[ndstMiktar]) + ' ' + Msg(1729, "is left in stock: the balance becomes");
    if (forbidden)
        Refuse(text, f.Miktar);
    f.HataForm->Ekle(false, 0, 0, THataTip::htAcik, text);
}

// The parameter goods is put into the statement as it is, so it must be a fixed column expression.
// The typed value is the answer wherever no stored one is found.
double StoredGoods(TGnlFatFrm& f, const char* goods, double typed)
{
    const int key = f.FEskiKalem.IncKeyNo;
    // No stored value is looked for when the line has no key, is a parcel, or belongs to a
    // document that is not confirmed.
    if (key <= 0 || f.FEskiKalem.KoliStok || !f.GnlFat->Onaylandimi())
        return typed;
    if (TSharedReads* shared = f.Feed->SharedReads())
        return shared->Stored(goods, key).value_or(typed);
    return f.Query2->RecSQL(Sql("Select %1 From %2 Where INCKEYNO = %3", SqlPiece{goods},
               SqlPiece{KalemTablosu(f.GnlFat->FAltFat)}, key))
        ? f.Query2->Fields(0).AsFloat()
        : typed;
}

std::optional<TStoredMovement> StoredMovement(TGnlFatFrm& f, int key)
{
    TSharedReads* const shared = f.Feed->SharedReads();
    return shared ? shared->Movement(key) : ReadStoredMovement(*f.Query2, key);
}

// The goods this line took when last stored, to be added back to the balance. If stock, variant or
// warehouse has changed, the old goods lay elsewhere and the result is 0.
double TakenBefore(TGnlFatFrm& f, const QString& stock, const QString& variant, int depot)
{
    const TGnlKalem& old = f.FEskiKalem;
    if (IsOrder(f.AltFat) || IsRequestOrOffer(f.AltFat))  // only what was delivered of them has left
        return old.STra_KOD == stock && old.Yapkod == variant && old.DEPO_KODU == depot ? old.Delivered() : 0;
    const auto row = StoredMovement(f, old.IncKeyNo);
    return row && row->In(stock, variant, depot) ? row->goods : 0;
}

static const TSpecialParam ordersWatchStock{
    "FATURA", "EKSIBAKIYEKONTROL", 43819, "Customers' orders, requests and offers are checked for negative"};

void LineStore::CheckBalance() const
{
    const int decimals = document.NDSVal[ndstMiktar], branch = NeededSession().Branch();
    const TGnlKalemler& lines = document.FGnlKalemler;
    const bool reserved = f.Balance->IsReserved(line.STra_SIP_TURU);
    const auto balance = [&](const QString& stock, const QString& variant, int depot, int inBranch) {
        long double waiting = 0;  // what other lines without a row will take
        // Lines with a key are in the stored balance already and would count twice. The line being
        // changed is left out because the caller subtracts its quantity itself.
        for (const TGnlKalemPtr& other : lines.KlmList())
            if (GoesOut(kind) && other->IncKeyNo <= 0 && (isNew || other.get() != f.FAktifKalem)
                && other->STra_KOD == stock && other->Yapkod == variant && other->DEPO_KODU == depot)
                waiting += lines.GCMFMik(*other);
        if (TSharedReads* shared = f.Feed->SharedReads())
            return shared->Balance(stock, variant, inBranch, depot, reserved) - waiting;
        return document.KalemBakiye(
                   f.LinesAreStored(), *f.Query2, stock, inBranch, depot, variant, reserved, prm.TarihselBakiye == 'E')
            - waiting;
    };
    // What is there for this line.
    const auto there = [&](int inBranch) {
        // With 5 left after this line took 10, there are 15 for it, so a change to 12 leaves 3 and
        // passes.
        return balance(line.STra_KOD, line.Yapkod, line.DEPO_KODU, inBranch)
            + (isNew ? 0 : TakenBefore(f, line.STra_KOD, line.Yapkod, line.DEPO_KODU));
    };
    // Rounding comes before the sign test, so a remainder such as -0.0000001 from the arithmetic
    // does not pass for a shortage.
    const auto rounded = [&](long double value) { return RoundToDecimals(value, decimals); };
    const bool watched = prm.EKSI_BAKIYE_GOSTERIM == 'E';

    if (watched && GoesOut(kind)
        && (prm.EKSIDE_CIKMA == 'E' || f.ParamFlagSet() || (f.FlagBarkod && prm.BarkodluIslem == 'E'))) {
        // Orders, requests and offers are checked only with ordersWatchStock on. They pass false
        // for stops, so a shortage is noted but does not refuse them.
        const bool orderOrOffer = OneOf(kind, {afSSip, afSatTalep, afSatTeklif});
        if ((!orderOrOffer || ordersWatchStock.IsOn()) && !f.Balance->SharesBalance()
            && WatchesBalance(line.DEPO_KODU, branch))
            NegativeBalance(rounded(there(branch) - line.STra_GCMIK - line.STra_MALFISK), branch, !orderOrOffer);
    }
    // A receipt that shrinks or moves may leave too little for what went out since. What has not arrived is not taken
    // back.
    if (!isNew && watched && prm.EKSIDE_CIKMA == 'E'
        && OneOf(header.FtIrSip, {afAFat, afAIrs, afDepo, afLokalDepo, afAmbarG})
        && GetCachedParamQuery(PRM_STOK)->IsOn("GIR_IPT_EKSIBAKIYEKONTROL")) {
        // For a transfer the receiving side is what shrinks, so its second movement, under
        // IncKeyNo2, is read with branch -1.
        const bool transfer = IsTransfer(header.FtIrSip);
        const int where = transfer ? -1 : branch, depot = transfer ? line.Gir_Depo_Kodu : line.DEPO_KODU;
        if (const auto row = StoredMovement(f, transfer ? f.FEskiKalem.IncKeyNo2 : f.FEskiKalem.IncKeyNo)) {
            // A receipt of 10 cut to 7 with 2 left in stock gives 2 - 10 + 7 = -1. If the stock,
            // variant or warehouse changed, nothing stays and the full 10 come off.
            const double stays = row->In(line.STra_KOD, line.Yapkod, depot) ? line.STra_GCMIK + line.STra_MALFISK : 0;
            if (stays < row->goods && WatchesBalance(row->depot, where))
                NegativeBalance(
                    rounded(balance(row->stock, row->variant, row->depot, where) - row->goods + stays), where, true);
        }
    }
    if (!line.STra_SIPNUM.isEmpty() && prm.SIPTE_STOK_KONT == 'E' && OneOf(kind, {afSFat, afSIrs, afDepo})
        && !(line.STra_SIP_TURU == 'S' && prm.STOK_AYIR == 'E') && WatchesBalance(line.DEPO_KODU, line.Stra_SubeKodu)) {
        const double most = rounded(there(header.Sube));
        if (line.STra_GCMIK > most)
            Refuse(Msg(1734, "Quantity in the warehouse:") + ' ' + FormatAmount(most) + "\r\n"
                    + Msg(1735, "The quantity entered is larger."),
                f.Miktar);
    }
}
