// The journal of a document: who gets one, in which order its lines are written, and what every line has.
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/declared_params.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/totals/document_totals.h"
#include "module/invoice/document/totals/due_dates.h"
#include "module/invoice/document/totals/given.h"
#include "module/invoice/posting/accounts/document_accounts.h"
#include "module/invoice/posting/accounts/document_cards.h"
#include "module/invoice/posting/journal/document_ledger.h"
#include "module/invoice/posting/ledger/accounts.h"
#include "module/invoice/posting/journal/journal_steps.h"

// True means either that the journal was written or that this document needs none, so a caller
// cannot tell the two apart by the result. Warehouse documents follow their own switch whatever
// the direction; for the others 'G' selects the purchase switch and anything else the sales
// switch.
bool TDocumentLedger::EntegreyeIsle(QChar Direction, TXQuery& DetailQuery, bool KeepOldType,
    const QString& IntegrationKey, bool, bool, TBaseARProvider& Provider)
{
    const TG_VClass& company = NeededSession().Company();
    const bool posted = document.IsDepoBelgesi() ? company.Ent_F.WarehouseTransferIntegration
        : Direction == 'G'                       ? company.Ent_F.PurchaseInvoiceIntegration
                                                 : company.Ent_F.SalesInvoiceIntegration;
    if (company.MhHesEnt == 'H' || !posted || document.IsTalepTeklif() || Flagler.contains(fgBedelsizFat))
        return true;
    return JournalBuilder(document, Direction, DetailQuery, IntegrationKey, KeepOldType).Yaz(Provider);
}

// Fills Ortak, the template that FisSatiriEkle copies for every line, so whatever is set here is
// shared by the whole voucher. Errors go to the document's own list if it has one, otherwise to
// the builder's.
JournalBuilder::JournalBuilder(
    TGnlFat& Fat, QChar Direction, TXQuery& DetailQuery, const QString& IntegrationKey, bool KeepOldType)
    : Fat(Fat), Ust(Fat.Ust), Prm(Fat.Prm), Kalemler(Fat.FGnlKalemler.YedKlmList()), Oturum(NeededSession()),
      Sirket(Oturum.Company()), Direction(Direction), DetailQuery(DetailQuery), KeepOldType(KeepOldType),
      Ondalik(Fat.NDSVal[ndstTutar]), IskontoAyri(!Fat.Flagler.contains(fgIthalat) && IskontoEntegreMi()),
      Eczaci(IsEczaciBelgesi(Ust)), Hata(Fat.FHata ? *Fat.FHata : KendiHatalari), Kkeg(Fat)
{
    Ortak.EntegrefKey = IntegrationKey;
    // stored transfers and slips name only their own
    Ortak.Tarih = IsZeroDate(Ust.Entegre_Trh) ? Ust.Tarih : Ust.Entegre_Trh;
    // The two dates fall back on each other: Tarih prefers the posting date, EvrakTarihi the
    // document date.
    Ortak.EvrakTarihi = Ust.Tarih.isValid() ? Ust.Tarih : Ust.Entegre_Trh;
    Ortak.Kull_Id = int16_t(Oturum.User());
    Ortak.KayitTipi = KayitTipi();
    Ortak.RefKod = Fat.Flagler.contains(fgDekIhrIth) && Fat.Totals.IsExportInvoice()
        ? QString("IH")
        : BelgeIslemTipi(Ust.FtIrSip, Ust.Tipi);
    Ortak.yontem = 'E';
    Ortak.OnayTipi = Ust.OnayTipi;
    Ortak.OnayNum = Ust.OnayNum;
}

// Builds all lines in memory before FisiKapat gets the provider. A TDurdu from any step ends the
// build quietly: written stays false, so message 1542 follows the reason that Durdur has already
// added. Any other exception is recorded and passed on, without 1542.
bool JournalBuilder::Yaz(TBaseARProvider& Provider)
{
    bool written = false;
    try {
        if (Fat.IsDepoBelgesi())
            DepoSatirlari();
        else
            FaturaSatirlari();
        written = FisiKapat(Provider);
    } catch (const TDurdu&) {
    } catch (...) {
        HataKaydiYaz();
        throw;
    }
    if (!written) {
        Hata.Ekle(false, 0, 0, THataTip::htAcik, Msg(1542, "The document could not be posted to the"));
        HataKaydiYaz();
    }
    return written;
}

void JournalBuilder::FaturaSatirlari()
{
    // Paid in cash, by a supplier or by a customer. What cards paid is posted on accounts.
    const bool card = Fat.Cards.KrediKartiVar() || Fat.Cards.FirmaKrediKartiVar(),
               cash = !CariyeYazilir() || Fat.Accounts.KapaliFaturaCariyeYaz(),
               supplier = Ust.Cari.Tip == 'M' || Ust.Cari.Tip == 'S';
    // Cards come before cash, and cash before the kind of account. An open purchase from a
    // supplier gives "SA", a sale paid in cash "KB", and a sale paid by card "CB" even if it
    // counts as cash too.
    const QChar source = card ? 'C' : cash ? 'K' : supplier ? 'S' : 'C';
    Ortak.MGecDK = Fat.Flagler.contains(fgAlisIrsMuh) && Ust.FtIrSip == afAIrs
        ? QString("DD")
        : QString(source) + (Direction == 'G' ? 'A' : 'B');
    Ortak.Ks_Kod = Ust.KasaKodu;

    GiderHesapla();
    MalSatirlari();
    GiderSatirlari();
    // Purchase delivery notes posted under this flag get only goods, expense, account and cash
    // lines; discounts, cost, VAT and the rest are left out.
    if (!Fat.Flagler.contains(fgAlisIrsMuh)) {
        IskontoSatirlari();
        MaliyetSatirlari();
        OtvSatirlari();
        YuvarlamaSatiri();
        IthalatSatirlari();
        KdvSatirlari();
    }
    CariSatirlari();
    KasaSatiri();
}

// Does not return: the throw unwinds to Yaz, so callers such as DetayOku need no error path of
// their own.
void JournalBuilder::Durdur(int Mesaj, const QString& Onek)
{
    Hata.Ekle(false, 0, 0, THataTip::htIkaz, Onek + GetModuleMessageText(Mesaj, 1));
    throw TDurdu();
}

static const TSpecialParam oneBranchInLedger{
    "FATURA", "TOPLUFATORTAKMUHKAYIT", 43741, "An invoice of several branches is posted as one of a single"};

void JournalBuilder::FisSatiriEkle(const TSatirTuru& Tur, const TFisYeri& Yer, double Tutar, double Miktar)
{
    const double amount = Yuvarla(Tutar);
    // Tested after rounding, so with two decimals an amount of 0.004 leaves no line at all.
    if (amount == 0)
        return;
    Enteg_rec line = Ortak;
    line.Kod = Yer.Hesap;
    // Formatting comes before the VAT test because the month replaces the last two characters of
    // the finished code: in March "391.18.00" becomes "391.18.03". The month is that of the
    // posting date.
    FormatAccountCode(line.Kod);
    // VAT accounts of each month
    if (Prm.KDVFARKLIKOD == 'E' && (line.Kod.startsWith("191") || line.Kod.startsWith("391")))
        line.Kod = line.Kod.chopped(2) + Ortak.Tarih.toString("MM");
    line.MuhRefKod = Yer.Referans;
    line.proje_kodu = Yer.Proje;
    line.Tutar = amount;
    line.Miktar = Sirket.Ent_F.QuantityToLedger ? Miktar : 0;
    line.VadeGunu = int16_t(Tur.Vadeli    ? Fat.DueDates.CariVadeGunu()
            : Fat.DueDates.CarideBolunsun ? Fat.DueDates.ortalamavade()
                                          : 0);
    // a document of several branches
    if (Yer.Sube != Oturum.Branch() && (IsTransfer() || (Fat.SubeFiltresiz() && !oneBranchInLedger.IsOn()))) {
        line.Yedek5 = 'E';
        line.Yedek9 = Yer.Sube;
    }
    line.Aciklama = MuhAciklamasiGetir(Tur.Kind, SatirAciklamasi(Tur.Harf));
    BelgeBilgileriYaz(line);
    // Only the address of Tur is kept, so the line type must live as long as Fis is used.
    Fis.push_back({std::move(line), &Tur});
}

void JournalBuilder::Satirlar(const TSatirTuru& Tur, const std::vector<TKova>& Kovalar, int Isaret)
{
    // The sign turns the amount only; the quantity goes in as it was summed.
    for (const TKova& share : Kovalar)
        FisSatiriEkle(Tur, share.Yer, double(Isaret * share.Tutar), double(share.Miktar));
}

// Price difference invoices count as returns here, and so take the return accounts.
bool JournalBuilder::IadeMi() const { return IsReturn(Ust.Tipi) || Fat.Flagler.contains(fgFiyatFarkiFaturasi); }
double JournalBuilder::Yuvarla(long double Tutar) const { return RoundToDecimals(Tutar, Ondalik); }

double JournalBuilder::RoundingOfLines(size_t further) const
{
    // The tolerance grows with the number of lines: at 0.01 a line, three lines and one further
    // give 0.040001. The tiny addition keeps a difference exactly on the limit from failing
    // through binary fractions.
    return RoundingOfLine(Fat) * double(Kalemler.size() + further) + 0.000001;
}

// 2 takes the place of rows that wait for the ledger, 4 that of a posting the ledger has already.
uint8_t JournalBuilder::KayitTipi() const
{
    const bool corrected = Fat.Onaylandimi() && Fat.EskiUst.BrutTutar != 0 && Fat.EskiUst.Kod2 != 'X'
        && (Fat.IsFatura() || Fat.IsDepoBelgesi());
    return KeepOldType ? 2 : corrected ? 4 : 1;
}

// ---- Sums by place

void TKovalar::Ekle(const TFisYeri& Yer, long double Tutar, long double Miktar)
{
    // The map holds each place's index in Liste, so amounts for a known place are added to its
    // share and the list keeps the order of first appearance. Liste[0], which takes the rounding
    // remainder, is therefore the first place added.
    const auto [place, isNew] = Yerler.try_emplace(Yer, Liste.size());
    if (isNew)
        Liste.push_back({Yer});
    Liste[place->second].Tutar += Tutar;
    Liste[place->second].Miktar += Miktar;
}

const std::vector<TKova>& TKovalar::Yuvarla(double Toplam, int Ondalik, double EnCok)
{
    // Rounds the shares in place and gives what is left to the first. Three shares of 3.333 for a
    // total of 10 become 3.33 each, leaving 0.01, so the first ends as 3.34. A remainder above
    // EnCok is not spread, and the shares then do not add up to Toplam.
    long double left = Toplam;
    for (TKova& share : Liste)
        left -= share.Tutar = RoundToDecimals(share.Tutar, Ondalik);
    if (!Liste.empty() && std::fabs(left) <= EnCok)
        Liste[0].Tutar = RoundToDecimals(Liste[0].Tutar + left, Ondalik);
    return Liste;
}

const std::vector<TKova>& TKovalar::Paylastir(double Toplam, int Ondalik)
{
    long double sum = 0;
    for (const TKova& share : Liste)
        sum += share.Tutar;
    // Scales the shares in proportion, so 30 and 60 for a total of 10 become 3.33 and 6.67 after
    // rounding. Shares that cancel out, such as 5 and -5, are set to 0 to avoid a division by
    // zero; Yuvarla then treats the whole total as remainder, under its usual limit.
    for (TKova& share : Liste)
        share.Tutar = sum == 0 ? 0 : share.Tutar * Toplam / sum;
    return Yuvarla(Toplam, Ondalik);
}
