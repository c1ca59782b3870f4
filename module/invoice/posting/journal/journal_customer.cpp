// The other side of the journal: the customer or supplier, or the cash register.
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/declared_params.h"
#include "module/invoice/document/customer_reads.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/paid_in_cash.h"
#include "module/invoice/posting/accounts/document_accounts.h"
#include "module/invoice/posting/accounts/document_cards.h"
#include "module/invoice/posting/journal/journal_steps.h"
#include "module/invoice/posting/posting_key.h"

// Adds the lines that offset what Fis already holds, on the customer's account, on the cash
// register or on both. CariyeYazilir decides between them, and CariSatirlari and KasaSatiri ask it
// separately. CariSatirlariniBol spreads the payable amount over projects or references where
// CariBolunur allows it. All this has to happen before FisiKapat: Denklestir sums the lines
// written here, and BelgeDovizi prefers the KasaDovizi that KasaSatiri leaves. DovizYaz picks out
// customer lines by kind 6, so another number in kCari would change how their foreign amounts are
// rounded.
static constexpr TSatirTuru kCari{6, 1540, 'M'}, kCariTevkifat{2, 1540, 'F'}, kKasa{9, 1540, 'M'};

bool JournalBuilder::CariyeYazilir() const
{
    // An open document that was paid in cash counts as closed. KapaliFaturaCariyeYaz overrides
    // this, and then both the customer and the register get lines.
    const bool open = Ust.Tipi == ftAcik || IsReturn(Ust.Tipi) || Ust.Tipi == ftIhracat;
    return (open && !IsPaidInCash(Ust)) || Fat.Accounts.KapaliFaturaCariyeYaz();
}

static const TSpecialParam customerShowsWithheld{
    "FATURA", "TEVKIFATBORCALACAK", 43738, "The customer's ledger account shows the whole amount, and what"};

void JournalBuilder::CariSatirlari()
{
    // The sum takes in whatever Fis holds, so the goods must be there before this call. Lines of
    // 300 and 200 put -500 on the counter account.
    if (Fat.Flagler.contains(fgAlisIrsMuh)) {  // goods that came before their invoice
        long double goods = 0;
        for (const TSatir& line : Fis)
            goods += line.Kayit.Tutar;
        FisSatiriEkle(kCari, Yer(Ust.AlisIrsKarsiKod), double(-goods));
        return;
    }
    if (!CariyeYazilir() || (Fat.Flagler.contains(fgCariyeYazma) && !Kkeg.IsMaliyetKalemFaturasi()))
        return;
    const QString account = BelgeCariHesabi(Fat);
    if (account.isEmpty())
        Durdur(1512);
    long double total = OdenecekTutar(Fat);
    if (Fat.Flagler.contains(fgTopluFat) && Fat.Flagler.contains(fgIthalat))
        total = Ust.Ithalat.TLFob;

    TCariPay part = TCariPay::Toplam;
    if (const QString vatCustomer = Fat.Accounts.KdvCariHesapKodu(); !vatCustomer.isEmpty()) {
        QString vatAccount;
        GetCariMuhKod(Fat.FQuery, vatCustomer, vatAccount);
        if (vatAccount.isEmpty())
            Durdur(1512);
        // Withholding is negative, so adding it leaves the VAT still payable. With a total of
        // 1150, KDV of 200 and withholding of -50, the VAT account takes 150 and 1000 stays for
        // the customer.
        const double vat = Yuvarla((long double)Ust.KDV + BelgeTevkifati()),
                     otv = Prm.Otv_Ayrilsin == 'E' ? Ust.OTV : 0;
        CariSatirlariniBol(vatAccount, vat, vat, TCariPay::Kdv);
        FisSatiriEkle(kCari, BelgeYeri(vatAccount), -otv);
        total -= (long double)vat + otv;
        part = TCariPay::Net;
    }
    // The customer may be shown the whole amount, and what he withholds of it.
    const double withheld = customerShowsWithheld.IsOn() && BelgeTevkifati() < 0 ? BelgeTevkifati() : 0;
    // Withheld is negative or 0. With a total of 1100 and -100 withheld, the account gets -1200
    // here and +100 below, which still nets to -1100.
    CariSatirlariniBol(account, double(total - withheld), double(total), part);
    FisSatiriEkle(kCariTevkifat, BelgeYeri(account), -withheld);
}

static const TSpecialParam projectsOfSomeCustomers{
    "FATURA", "CARIPROJEDETAYSIZENTEGRE", 43739, "Only customers who are marked for it have their ledger account"};

// By project where the company keeps projects and the customer does not stand apart; by reference where the account
// takes references.
bool JournalBuilder::CariBolunur(const QString& Hesap)
{
    const bool wanted = projectsOfSomeCustomers.IsOn() ? Ust.Cari.ProjeDetay : true;
    // Where references are asked for, the account alone decides and the customer's ProjeDetay has
    // no say.
    return Prm.RefSor == 'E' ? RefKodluHesapMi(Hesap) : DetayliEntegre() && wanted;
}

static const TSpecialParam headerProjectOfCustomer{
    "FATURA", "CARIPROJEREFDETAYSIZENTEGRE", 43740, "Customers who are not marked for projects are posted"};

void JournalBuilder::CariSatirlariniBol(const QString& Hesap, double Tutar, double Odenecek, TCariPay Pay)
{
    TKovalar shares;
    if (CariBolunur(Hesap))
        for (const TGnlKalemPtr& line : Kalemler) {
            const long double amount = KalemCariTutari(Fat, *line, Pay);
            if (amount == 0)
                continue;
            const bool ofDocument = headerProjectOfCustomer.IsOn() && !Ust.Cari.ProjeDetay;
            shares.Ekle(Yer(Hesap, line->ReferansKodu, ofDocument ? Ust.Proje_Kodu : line->ProjeKodu), amount);
        }
    // Without a split, or if no line has an amount for this part, the whole amount goes to the
    // place of the document.
    if (shares.Bos())
        shares.Ekle(BelgeYeri(Hesap), Tutar);
    // Both calls use the same shares, so the two sides land on the same places. This one takes
    // Odenecek, without the withheld part, because that part has a line of its own.
    if (Fat.Accounts.KapaliFaturaCariyeYaz() && !Fat.Cards.KrediKartiVar() && !Fat.Cards.FirmaKrediKartiVar())
        Satirlar(kCari, shares.Paylastir(Yuvarla(Odenecek), Ondalik));  // paid at once: the account shows both sides
    Satirlar(kCari, shares.Paylastir(Yuvarla(Tutar), Ondalik), -1);
}

// Card entries bring their own lines.
void JournalBuilder::KasaSatiri()
{
    const bool cash = !CariyeYazilir() || Fat.Accounts.KapaliFaturaCariyeYaz();
    if (!cash || Fat.Flagler.contains(fgAlisIrsMuh) || Fat.Cards.KrediKartiVar() || Fat.Cards.FirmaKrediKartiVar())
        return;
    // The join finds the register's own entry for this document by its posting key, and only for
    // registers kept in foreign currency. Other registers still return their account.
    const CachedRows box(Oturum.Connection().run(
        "select m.muh_kod,m.doviztipi,k.doviztut from tblkasamas m left join tblkasa k on k.entegrefkey=$3"
        " and k.sube_kodu=m.sube_kodu and k.ksmas_kod=m.ksmas_kod and k.gecerli='E' and m.dovizli='E'"
        " where m.sube_kodu=$1 and m.ksmas_kod=$2",
        {std::to_string(Fat.FSube_Kodu), Ust.KasaKodu.toStdString(), PostingKey(Ust).toStdString()}));
    const QString account = box.Found() ? box.Text("MUH_KOD") : QString();
    if (account.isEmpty()) {
        Hata.Ekle(false, 0, 0, THataTip::htIkaz, GetModuleMessageText(-6315).replace("%s", Ust.KasaKodu));
        throw TDurdu();
    }
    // Dividing gives the rate that was really paid: 3000 in the ledger against 100 in the register
    // is 30. It must be set before DovizYaz runs.
    if (const double paid = box.Float("DOVIZTUT"); paid != 0)
        KasaDovizi = {box.Integer("DOVIZTIPI"), std::fabs((long double)Ust.GenelToplam) / paid};
    FisSatiriEkle(kKasa, Yer(account), -Ust.GenelToplam);
}
