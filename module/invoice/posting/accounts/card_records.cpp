// Which documents are paid at once, and what their payments need to know of them.
#include "module/banking/rules/cards/card_object.h"
#include "module/banking/rules/cards/payment_lines.h"
#include "module/banking/rules/cards/card_refunds.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/shared_params.h"
#include "module/invoice/document/extension_records.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/params/param_record.h"
#include "module/invoice/posting/accounts/document_accounts.h"
#include "module/invoice/posting/accounts/document_cards.h"
#include "module/invoice/posting/posting_key.h"
#include "platform/base/errors.h"

// Worked out from the header at each call, so the key changes when the document's number does.
// KrediKartiKayitlariOlustur has to move stored rows for that reason.
QString TGnlFat::BelgeEntegrefkey() const { return PostingKey(Ust); }

// A stored payment stays with its invoice until that is paid in another way.
static bool PaysAsBefore(bool stored, const TGnlFat& fat, const TUstBilgiler& header)
{
    // Once the type of the invoice differs from the stored one, the stored payment no longer
    // counts and the parameters decide again.
    return stored && IsStored(fat) && header.Tipi == fat.EskiUst.Tipi;
}

// Takes the header as an argument, so it can be asked for another one than the document's own. A
// purchase document of type ftIade counts here too, as it is a returned sale whose money concerns
// the customer. AcikFaturaTahsilat is enough by itself, whatever the type and the parameters.
bool TDocumentCards::KrediKartiVar(const TUstBilgiler& aUst) const
{
    // Comes first because it overrules everything below, a stored payment included.
    if (Flagler.contains(fgTahsilatIsleme))
        return false;
    return PaysAsBefore(FKKObject.Kayitli, document, aUst)
        || (Prm.HIZLITAHSILAT == 'E'
            && ((aUst.FtIrSip == afSFat && aUst.Tipi == ftKapali) || (aUst.FtIrSip == afAFat && aUst.Tipi == ftIade)))
        || (Prm.MuhtelifHizliTahsilat == 'E' && aUst.FtIrSip == afSFat && aUst.Tipi == ftMuhtelIf)
        || aUst.AcikFaturaTahsilat;
}

// The counterpart for purchases, which the company pays. Closed invoices follow HIZLIODEME, but
// those of type ftMuhtelIf share MuhtelifHizliTahsilat with the sales.
bool TDocumentCards::FirmaKrediKartiVar(const TUstBilgiler& aUst) const
{
    return PaysAsBefore(FirmaKKObject.Kayitli, document, aUst)
        || (aUst.FtIrSip == afAFat
            && ((Prm.HIZLIODEME == 'E' && aUst.Tipi == ftKapali)
                || (Prm.MuhtelifHizliTahsilat == 'E' && aUst.Tipi == ftMuhtelIf)));
}

bool TDocumentCards::KrediKartiVar() const { return KrediKartiVar(Ust); }
bool TDocumentCards::FirmaKrediKartiVar() const { return FirmaKrediKartiVar(Ust); }
// A return on the sales side gives goods back to a supplier. Refunds that are already stored keep
// this true after ALISIADEDET has been switched off.
bool TDocumentCards::FirmaKrediKartiIadeVar() const
{
    return Ust.FtIrSip == afSFat && IsReturn(Ust.Tipi) && (Prm.ALISIADEDET == 'E' || FirmaKKIadeObject.Kayitli);
}
// Picks the returned sales out of what KrediKartiVar accepts. These are treated as standing on the
// account: CheckTotal counts more kinds of payment for them, and the payment is told so through
// FaturaCariyeYaz.
bool TDocumentCards::AlisIadeTahsilat() const
{
    return Ust.FtIrSip == afAFat && Ust.Tipi == ftIade
        && (Prm.HIZLITAHSILAT == 'E' || PaysAsBefore(FKKObject.Kayitli, document, Ust));
}

static const TSpecialParam archiveNamesNoReceipt{
    "FATURA", "OKCLIMITKONTROL", 43980, "E-archive invoices name no receipt of a cash register."};

// Invoices that the tax office gets by itself name no receipt of a cash register.
bool TGnlFat::OKCBelgesiMi() const
{
    // False only if all the conditions hold together. A purchase, a POS receipt or a customer who
    // gets e-invoices is enough to make it true.
    return !(archiveNamesNoReceipt.IsOn() && !Flagler.contains(fgPosFisi) && !EFaturaCarisiMi()
        && Prm.EARSIVUYGULANSIN == 'E' && FAltFat == afSFat);
}

// ---- The document as its payment sees it

static TKrediObjInputRec SourceOf(TGnlFat& fat)
{
    const TUstBilgiler& u = fat.Ust;
    const bool byEntry = InvoiceDateOfRecord.IsOn(), receipt = fat.Flagler.contains(fgPosFisi),
               zReport = u.SipIrsFatFlag == 'Z';
    const bool register_ = fat.Flagler.contains(fgOkcBilgi) && fat.OKCBelgesiMi();
    // The official date is FiiliTarih where that is valid, but Tarih when InvoiceDateOfRecord is
    // on. IadeMi compares two truths: an ordinary document of -50 gives false != true and counts
    // as a return, while a return of -50 gives true != true and doesn't.
    TKrediObjInputRec source{.KsKodu = u.KasaKodu,
        .CKod = u.Cari.Kod,
        .BelgeNo = u.FatIrs_No,
        .BelgeTarih = u.Tarih,
        .Entegrefkey = fat.BelgeEntegrefkey(),
        .FNDSVal = fat.NDSVal,
        .OnayTipi = u.OnayTipi,
        .OnayNum = u.OnayNum,
        .BaglantiNo = u.BaglantiNo,
        .GibBelgeNo = u.Gib_Fatirs_No,
        .GibBelgeTarih = byEntry || !u.FiiliTarih.isValid() ? u.Tarih : u.FiiliTarih,
        .ZRaporu = zReport || receipt,
        .OKCBelge = zReport || register_,
        .IadeMi = IsReturn(u.Tipi) != (u.GenelToplam < 0),  // the money goes the other way
        .GirisCikis = AltFatGC[u.FtIrSip] == 'G' ? gcGiris : gcCikis};
    // Has to stand before the next block, which may replace GibBelgeNo by the number of the
    // receipt: a Z report is named by its official number.
    source.ZRaporBelgeNo = receipt ? QString(u.ZRaporNo) : zReport ? source.GibBelgeNo : QString();
    // For a receipt of a cash register, its own number and date take the place of the official
    // ones set above.
    if (register_) {
        source.GibBelgeNo = fat.Ek.OKCFisno;
        source.OKCBelgeTuru = fat.Ek.OKCFisTip;
        source.GibBelgeTarih = fat.Ek.OKCTarih;
    }
    return source;
}

// The lines went with the document's new code (CarryToLines): none has the old one any more.
template <class T> static bool IsCarried(const TGnlFat& document, T TUstBilgiler::*code, T TGnlKalem::*ofLine)
{
    // One line that still has the old code makes this false, as the code then wasn't carried to
    // all. With lines A, A and a header changed from A to B it is false; with B, B or no lines at
    // all it is true.
    const T& old = document.EskiUst.*code;
    return document.Ust.*code != old
        && std::ranges::none_of(
            document.FGnlKalemler.KlmList(), [&](const TGnlKalemPtr& line) { return (*line).*ofLine == old; });
}

// What the entry form starts from. The total goes in without its sign, as the direction is told by
// SourceOf. Currency and reference code come from the first line; without lines the customer's
// currency is taken and the reference stays empty.
TTahsilatFormInput TDocumentCards::PaymentInput() const
{
    const TGnlKalem* first = document.FGnlKalemler.IlkKalem();
    return {.CariKod = Ust.Cari.Kod,
        .TopTutar = std::fabs(Ust.GenelToplam),
        .Entegrefkey = document.BelgeEntegrefkey(),
        .DovTip = first ? int(first->STra_DOVTIP) : int(Ust.Cari.DOVIZ_TIPI),
        .BelgeNo = Ust.FatIrs_No,
        .ProjeKodu = Ust.Proje_Kodu,
        .PlasiyerKodu = Ust.Pla_Kodu,
        .ReferansKodu = first ? QString(first->ReferansKodu) : QString(),
        .KsKodu = Ust.KasaKodu,
        .KsTarihi = Ust.Tarih,
        .BagNo = Ust.BaglantiNo,
        .HesapBak = Ust.Cari.CM_BORCT - Ust.Cari.CM_ALACT,
        .AcikFaturaTah = Ust.AcikFaturaTahsilat,
        .IadeCaride = AlisIadeTahsilat(),
        .YeniProje = IsCarried(document, &TUstBilgiler::Proje_Kodu, &TGnlKalem::ProjeKodu),
        .YeniPlasiyer = IsCarried(document, &TUstBilgiler::Pla_Kodu, &TGnlKalem::Plasiyer_Kodu),
        .EskiTarih = document.EskiUst.Tarih};
}

// Failures become the message; the save, or the cancellation, ends with it.
template <class Work> static bool Try(QString& message, const Work& work)
{
    // The message is written only on failure, so what the caller had in it survives a success.
    // Exceptions that don't derive from std::exception pass through.
    try {
        work();
        return true;
    } catch (const std::exception& error) {
        message = QString::fromUtf8(error.what());
        return false;
    }
}

static const TSpecialParam returnWithoutCard{
    "FATURA", "ALISIADETAHSILSEC", 43416, "Returned sales can be saved without an entry for the credit card."};

// A purchase document that is a return is a returned sale, the one case in which an empty list of
// payments is accepted.
static bool MayGoWithout(const TGnlFat& fat)
{
    return fat.FAltFat == afAFat && IsReturn(fat.Ust.Tipi) && returnWithoutCard.IsOn();
}

// A closed invoice is paid whole; of one that stands on the account a part may be paid. A transfer has credited the
// account by itself, and pays nothing where the invoice does not stand there.
static void CheckTotal(const TGnlFat& fat, const std::vector<TTahsilatList>& lines)
{
    // Decides which payments count. For a total of 100 paid by 40 in cash, 50 by card and 10 by
    // transfer, all 100 count on the account; off it only 90 do, and the 10 that are left raise
    // the warning.
    const bool onAccount = fat.Accounts.KapaliFaturaCariyeYaz() || fat.Cards.AlisIadeTahsilat();
    long double paid = 0;
    for (const TTahsilatList& line : lines)
        if (onAccount || line.TahTipi == ttNakit || line.TahTipi == ttKrediKarti)
            paid += line.Tutar;
    // Rounding to the decimals of amounts removes the noise of binary fractions, without which the
    // comparison with 0 below could fail for payments that do add up.
    const double left = RoundToDecimals(std::fabs(fat.Ust.GenelToplam) - paid, fat.NDSVal[ndstTutar]);
    // On the account, an invoice that isn't closed passes with any difference: 30 paid of 100 is
    // accepted, and so is more than the total.
    if (left != 0 && (!onAccount || fat.Ust.Tipi == ftKapali))
        RaiseWarning(Msg(9115, "The payments do not add up to the")
                         .replace("%s", FormatAmount(left, {.decimals = fat.NDSVal[ndstTutar], .fixed = true})));
}

// Prepares the customer's payments: checks the list, fills FKKObject and writes the payment
// records. KrediKartiHesaplaraIsle posts them afterwards from the same object, so this has to run
// first. True also means that there was nothing to do.
bool TDocumentCards::KrediKartiKayitlariOlustur(QString& ErrMes, TKartListe& Liste, bool Zorla)
{
    if (!KrediKartiVar() || Ust.GenelToplam == 0)
        return true;
    return Try(ErrMes, [&] {
        if (Liste.Satirlar.empty()) {
            if (!MayGoWithout(document))
                RaiseWarning(Msg(3116, "The card payments were not entered."));
            // KKIptal works on FInputRec, so the source is set before the cancellation.
            if (KayitliOdemeVar(document.BelgeEntegrefkey()).Tahsilat) {  // its rows were deleted
                FKKObject.FInputRec = SourceOf(document);
                FKKObject.KKIptal(false, false);
            }
            // Tells KrediKartiHesaplaraIsle that the empty list was accepted and nothing is to be
            // posted. It is cleared again below once there are payments, since the object may be
            // saved more than once.
            FKKObject.AlisIadeBosGecilsin = true;
            return;
        }
        CheckTotal(document, Liste.Satirlar);
        FKKObject.AlisIadeBosGecilsin = false;
        // Has to be read before FInputRec is replaced below, for it is the number under which the
        // payments were last prepared.
        const QString before = FKKObject.FInputRec.BelgeNo;
        if (document.PosBelgesiMi() && !before.isEmpty()
            && before != Ust.FatIrs_No) {  // the receipt got another number
            // The old key is rebuilt from a copy of the header in which only the number differs.
            // The stored rows move to the new key and so stay with the receipt.
            TUstBilgiler old = Ust;
            old.FatIrs_No = before;
            NeededSession().Connection().run("update tbltahsilat set entegrefkey=$1 where entegrefkey=$2",
                {document.BelgeEntegrefkey().toStdString(), PostingKey(old).toStdString()});
        }
        FKKObject.FInputRec = SourceOf(document);
        FKKObject.FInputList = Liste.Satirlar;
        FKKObject.FaturaCariyeYaz = document.Accounts.KapaliFaturaCariyeYaz()
            || AlisIadeTahsilat();  // as the invoice itself
        // For a POS document nothing is written here unless Zorla asks for it, but the object has
        // its source and its list by now.
        if (!document.PosBelgesiMi() || Zorla) {
            TahsilatKayitlariYaz(document.BelgeEntegrefkey(), Ust.Cari.Kod, FKKObject.FInputList);
            FKKObject.KKKayitlariOlustur(false);
        }
    });
}

// Does for the company's payments what KrediKartiKayitlariOlustur does for the customer's, with
// two differences: an empty list is an error in each case, and the payments go through
// OdemeKayitlariYaz.
bool TDocumentCards::FirmaKrediKartiKayitlariOlustur(QString& ErrMes, TKartListe& Liste, bool Zorla)
{
    if (!FirmaKrediKartiVar() || Ust.GenelToplam == 0)
        return true;
    return Try(ErrMes, [&] {
        if (Liste.Satirlar.empty())
            RaiseWarning(Msg(3116, "The card payments were not entered."));
        CheckTotal(document, Liste.Satirlar);
        FirmaKKObject.FInputRec = SourceOf(document);
        FirmaKKObject.FInputList = Liste.Satirlar;
        FirmaKKObject.FaturaCariyeYaz = document.Accounts.KapaliFaturaCariyeYaz();
        if (!document.PosBelgesiMi() || Zorla) {
            OdemeKayitlariYaz(document.BelgeEntegrefkey(), FirmaKKObject.FInputList);
            FirmaKKObject.KKKayitlariOlustur(true);
        }
    });
}

// Writes nothing and compares no total; it hands the list of refunds to FirmaKKIadeObject and ties
// each to its line. Posting is left to IadeFirmaKrediHesaplaraIsle.
bool TDocumentCards::IadeFirmaKrediKayitlariOlustur(QString& ErrMes, TKartListe& Liste, bool)
{
    if (!FirmaKrediKartiIadeVar() || Ust.GenelToplam == 0)
        return true;
    return Try(ErrMes, [&] {
        FirmaKKIadeObject.FInputRec = SourceOf(document);
        FirmaKKIadeObject.IadeList = Liste.Iadeler;
        // Items that came with a Kalem keep it, the others get the first line with their Sira.
        // Kalem is a plain pointer into the document's lines, so these have to live until the
        // refunds are posted.
        for (TIadeKalemBilgi& item : FirmaKKIadeObject.IadeList)
            for (const TGnlKalemPtr& line : FGnlKalemler.KlmList())
                if (!item.Kalem && line->Sira == item.Sira)
                    item.Kalem = line.get();
        FirmaKKIadeObject.FCariyeYaz = true;  // the return stands on the supplier's account, and so does its refund
    });
}

// ---- Posting, inside the document's transaction

static void Post(TGnlFat& fat, TKKObject& payment, bool company, bool replaced, TBaseARProvider* provider)
{
    payment.FInputRec.EntegBulundu = replaced;
    payment.FInputRec.InputARP = provider;
    // exchange returns the old value and clears the flag in one step, so of several saves of this
    // object only the first can count as new. A document without a stored number counts as new in
    // any case.
    const bool first = std::exchange(fat.Cards.KKYeniBelgeMi, false);  // the next save of this object is a correction
    payment.KKHesaplaraIsle(first || fat.EskiUst.FatIrs_No.isEmpty(), company, false);
}

bool TDocumentCards::KrediKartiHesaplaraIsle(QString& ErrMes, bool EntegBulundu, TBaseARProvider* ARP)
{
    // Repeats the test made when the payments were prepared, so that nothing is posted for a
    // document that had none, nor for a return that was accepted without them.
    if (!KrediKartiVar() || Ust.GenelToplam == 0 || (MayGoWithout(document) && FKKObject.AlisIadeBosGecilsin))
        return true;
    return Try(ErrMes, [&] { Post(document, FKKObject, false, EntegBulundu, ARP); });
}

bool TDocumentCards::FirmaKrediKartiHesaplaraIsle(QString& ErrMes, bool EntegBulundu, TBaseARProvider* ARP)
{
    return !FirmaKrediKartiVar() || Ust.GenelToplam == 0
        || Try(ErrMes, [&] { Post(document, FirmaKKObject, true, EntegBulundu, ARP); });
}

bool TDocumentCards::IadeFirmaKrediHesaplaraIsle(QString& ErrMes, bool EntegBulundu, TBaseARProvider* ARP)
{
    if (!FirmaKrediKartiIadeVar() || Ust.GenelToplam == 0)
        return true;
    return Try(ErrMes, [&] {
        FirmaKKIadeObject.FInputRec.EntegBulundu = EntegBulundu;
        FirmaKKIadeObject.FInputRec.InputARP = ARP;
        // The rows as written may be numbered otherwise than the lines on the screen. GercekKalem
        // leads from a written row back to its line, and the refund takes over the row's Sira
        // before it is posted. An item without a Kalem keeps its own.
        for (TIadeKalemBilgi& item : FirmaKKIadeObject.IadeList)
            for (const TGnlKalemPtr& written : FGnlKalemler.YedKlmList())
                if (item.Kalem && written->GercekKalem == item.Kalem)
                    item.Sira = written->Sira;
        FirmaKKIadeObject.IadeHesaplaraIsle();
    });
}

// ---- Cancelling. KontrolYap: only where the document is paid so

static void Cancel(TGnlFat& fat, TKKObject& payment, bool company)
{
    // Set anew because a cancellation may come without any payment having been prepared in this
    // object.
    payment.FInputRec = SourceOf(fat);
    payment.KKIptal(company, false);
}

bool TDocumentCards::KrediKayitlariIptal(QString& ErrMes, bool KontrolYap)
{
    // When the check finds no such payment the answer is true: having nothing to cancel is no
    // failure.
    return (KontrolYap && !KrediKartiVar()) || Try(ErrMes, [&] { Cancel(document, FKKObject, false); });
}
bool TDocumentCards::FirmaKrediKayitlariIptal(QString& ErrMes, bool KontrolYap)
{
    return (KontrolYap && !FirmaKrediKartiVar()) || Try(ErrMes, [&] { Cancel(document, FirmaKKObject, true); });
}

bool TDocumentCards::IadeFirmaKrediKayitlariIptal(QString& ErrMes, bool KontrolYap)
{
    return (KontrolYap && !FirmaKrediKartiIadeVar()) || Try(ErrMes, [&] {
        FirmaKKIadeObject.FInputRec = SourceOf(document);
        FirmaKKIadeObject.IadeIptal();
    });
}

// The lines of a return that give back a purchase, each with the refunds that it brought. A match follows its line
// wherever a correction has moved it; that of a line which was deleted, or has another stock now, has no Kalem.
TKartListe TDocumentCards::IadeKartListesiGetir() const
{
    // Gives one row for each refund, and one with empty refund columns for a match that has none,
    // thanks to the left joins. The order matters: the loop below starts a new item whenever the
    // key changes, so the rows of a match must follow each other. The number of instalments is the
    // highest one stored for that card under the same key.
    const CachedRows rows(NeededSession().Connection().run(
        "select e.inckeyno, e.fatsirano, e.iadefatno, e.iadefatsirano, r.iadeturu, r.iadetutari, r.puaniadesi,"
        " e.entegrefkey, h.inckeyno kalem, h.stok_kodu, (select max(taksitsay) from odeme"
        " where entegrefkey=e.entegrefkey and krtkodu=r.iadeturu) taksitsay"
        " from fatiadeesleme e left join firmakkiade r on r.iadeeslemeinckey=e.inckeyno"
        " left join tblsthar h on (h.sube_kodu,h.sthar_ftirsip,h.fisno,h.sthar_aciklama,h.sira)"
        "=(e.sube_kodu,'1',e.fatno,e.cari_kodu,e.fatsirano)"
        " where e.fattip='1' and e.fatno=$1 and e.cari_kodu=$2 and e.iadefatno is not null"
        " order by e.fatsirano, e.inckeyno, r.inckeyno",
        {Ust.FatIrs_No.toStdString(), Ust.Cari.Kod.toStdString()}));
    // Key and stock must both agree. A line that kept its key but was given another stock isn't
    // the one that was matched, so the result is null.
    const auto lineOf = [&](int row) -> const TGnlKalem* {
        const int key = rows.Integer("KALEM", row);
        for (const TGnlKalemPtr& line : FGnlKalemler.KlmList())
            if (line->IncKeyNo == key && line->STra_KOD == rows.Text("STOK_KODU", row))
                return line.get();
        return nullptr;
    };
    TKartListe list;
    int match = 0;
    for (int i = 0; i < rows.RowCount(); i++) {
        // Rows with keys 7, 7 and 8 give two items, the first with two refunds. back() below
        // relies on this branch having run for the first row, which holds because no key equals
        // the starting 0.
        if (rows.Integer("INCKEYNO", i) != match) {
            match = rows.Integer("INCKEYNO", i);
            list.Iadeler.push_back({.Sira = rows.Integer("FATSIRANO", i),
                .Stok = rows.Text("STOK_KODU", i),
                .IadeFaturaNo = rows.Text("IADEFATNO", i),
                .IadeFaturaSira = rows.Integer("IADEFATSIRANO", i),
                .Entegrefkey = rows.Text("ENTEGREFKEY", i),
                .Kalem = lineOf(i)});
        }
        // Empty where the match brought no refund; the item then stays with no Satirlar.
        if (const QString way = rows.Text("IADETURU", i); !way.isEmpty()) {
            // toUpper doesn't follow the Turkish locale and turns "nakit" into "NAKIT" with a
            // dotless I, so both spellings have to be listed. Cash gets the common code and no
            // instalments; any other text is taken as the code of a card.
            const bool cash = QStringList{"NAKİT", "NAKIT"}.contains(way.toUpper());
            list.Iadeler.back().Satirlar.push_back({.SozKodu = cash ? kCashCode : way,
                .TaksitSay = cash ? 0 : rows.Integer("TAKSITSAY", i),
                .Tutar = rows.Float("IADETUTARI", i),
                .CRapKod1 = rows.Text("PUANIADESI", i),
                .TahTipi = cash ? ttNakit : ttKrediKarti});
        }
    }
    return list;
}
