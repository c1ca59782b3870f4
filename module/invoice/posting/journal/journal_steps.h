// Builds the journal of one document, step by step. Private to the journal files.
// The totals of the header go to ledger accounts; the lines of the document only say in which shares. So a journal adds
// up to 0 by itself, and what is missing beyond rounding is a fault that stops the save. Amounts are signed: goods,
// taxes and costs above 0, discounts and the customer below. MGecDK tells which side is the debit.
#pragma once
#include "module/invoice/document/document.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/params/param_record.h"
#include "module/invoice/posting/accounts/customer_movement.h"
#include "module/invoice/posting/journal/nondeductible.h"
#include "module/invoice/posting/ledger/own_texts.h"
#include "module/invoice/posting/ledger/posting_record.h"
class CachedRows;
class TBasisClass;
struct TG_VClass;

struct TFisYeri {  // where an amount goes
    QString Hesap, Referans, Proje;
    int Sube = 0, Detay = 0;  // branch and ledger detail of the stock, where they make lines of their own
    std::weak_ordering operator<=>(const TFisYeri&) const = default;
};

struct TKova {
    TFisYeri Yer;
    long double Tutar = 0, Miktar = 0;
};

class TKovalar {  // sums by place, in the order in which the places came
public:
    void Ekle(const TFisYeri& Yer, long double Tutar, long double Miktar = 0);
    // Rounded, and adding up to the total: the first takes the difference. Beyond "EnCok" nothing is evened out.
    const std::vector<TKova>& Yuvarla(double Toplam, int Ondalik, double EnCok = 1e300);
    const std::vector<TKova>& Paylastir(double Toplam, int Ondalik);  // the total in their proportion
    bool Bos() const { return Liste.empty(); }
private:
    std::vector<TKova> Liste;
    std::map<TFisYeri, size_t> Yerler;
};

struct TSatirTuru {       // kind of a journal line
    uint8_t Kind;         // as the company's own description texts know it
    uint16_t Mesaj;       // what the error list says: written, and the next number: not written
    char Harf;            // which suffix its description has
    bool Vadeli = false;  // carries the due days of the document
};
inline constexpr TSatirTuru kYuvarlama{7, 1861, 'H'};  // rounding
inline constexpr TSatirTuru kTecilKdv{2, 21916, 'K'};  // VAT that is deferred

class JournalBuilder {
public:
    JournalBuilder(
        TGnlFat& Fat, QChar Direction, TXQuery& DetailQuery, const QString& IntegrationKey, bool KeepOldType);
    bool Yaz(TBaseARProvider& Provider);  // false: the error list says why
    std::vector<Enteg_rec> MalYerleri();  // journal_goods.cpp
private:
    struct TDurdu {};  // thrown by a step that cannot go on; the error list has the reason

    // journal.cpp
    void FaturaSatirlari();
    void FisSatiriEkle(const TSatirTuru& Tur, const TFisYeri& Yer, double Tutar, double Miktar = 0);
    void Satirlar(const TSatirTuru& Tur, const std::vector<TKova>& Kovalar, int Isaret = 1);
    [[noreturn]] void Durdur(int Mesaj, const QString& Onek = {});
    uint8_t KayitTipi() const;
    bool IadeMi() const;
    double Yuvarla(long double Tutar) const;
    double RoundingOfLines(size_t further = 0) const;  // at most; further ones: of the journal itself

    // journal_texts.cpp
    QString SatirAciklamasi(char Harf) const;
    QString MuhAciklamasiGetir(uint8_t Kind, const QString& Metin);
    void BelgeBilgileriYaz(Enteg_rec& Satir) const;

    // journal_accounts.cpp
    TFisYeri Yer(const QString& Hesap, const QString& Referans = {}, const QString& Proje = {});
    TFisYeri BelgeYeri(const QString& Hesap);  // with the document's project and the first line's reference
    QString GenelMalHesabi() const;
    QString DetayHesabi(const TGnlKalem& Kalem);
    // of a transfer's receiving warehouse
    const TSDetay& StokDetayi(const TGnlKalem& Kalem, int Sube = -1, bool Giren = false);
    // taxes are the same in every warehouse
    const TSDetay& VergiDetayi(const TGnlKalem& Kalem) { return DetayOku(Kalem.STMUHDKOD, -1); }
    const TSDetay& DetayOku(int Anahtar, int Sube);
    int DetayAnahtari(const TGnlKalem& Kalem, bool Giren = false) const;
    int OzelKod1Secimi(bool Satis) const;
    const QString& OzelKod1Hesabi();
    bool TakesReturnBack(const TGnlKalem& line);
    QString KdvHesabiBelirle(double Oran) const { return KdvHesabi(Oran, Direction == 'G'); }
    QString KdvHesabi(double Oran, bool incoming) const;
    bool RefKodluHesapMi(const QString& Hesap);
    bool DetayHesapli() const;                          // goods on the accounts of the stock's ledger detail
    bool DetayliEntegre() const;                        // goods by project and reference
    bool HizmetSatiriMi(const TGnlKalem& Kalem) const;  // a service on its own account

    // journal_goods.cpp
    void MalSatirlari();
    void MiktarSatirlari();
    double MalToplami() const;
    TFisYeri MalYeri(const TGnlKalem& Kalem);
    long double MalTutari(size_t Index) const;
    long double Miktar(const TGnlKalem& Kalem) const;  // in the unit that the ledger counts
    int Sube(const TGnlKalem& Kalem) const;
    bool MalKalemi(const TGnlKalem& Kalem) const;
    bool OtvMalaDahil() const;
    bool KdvMaliyette() const;  // VAT is part of the cost: the stored document has none either
    bool OtvFiyatta() const;    // net prices have it

    // journal_depot.cpp
    void DepoSatirlari();
    void TransferSatirlari();
    void AmbarSatirlari();
    bool IsTransfer() const;
    long double DepoTutari(const TGnlKalem& Kalem) const;
    QString DepoHesabi(const TGnlKalem& Kalem, int Sube = -1, bool Giren = false);
    QString DepoAciklamasi() const;

    // journal_expenses.cpp
    void GiderHesapla();
    long double GiderPayi(size_t Index) const;
    void GiderSatirlari();

    // journal_discounts.cpp
    void IskontoSatirlari();
    void StokIskontoSatirlari();
    bool IskontoEntegreMi() const;
    bool MalBazindaIskonto() const;
    double AyriIskonto(const TGnlKalem& Kalem, int Sira) const;
    QString IskontoHesabi(int Tur, bool Alis);
    QString SecilenIskontoHesabi(int Tur, int Tip);
    QString BelgeIskontoHesabi(int Tur);
    double IskontoToplami() const;
    QString StokIskontoHesabi(const TGnlKalem& Kalem);

    // journal_footer.cpp
    void MaliyetSatirlari();
    QString StopajHesabi(int Sira) const;
    void MaliyetSatiri(const TSatirTuru& Tur, int Sira, int Kod, double Tutar);
    double HalKdvSatirlari();
    void TevkifatSatirlari(double Tutar);
    void GekapSatirlari();
    void OtvSatirlari();
    void YuvarlamaSatiri();
    void IthalatSatirlari();

    // journal_vat.cpp
    void KdvSatirlari();
    void OranSatirlari(double Toplam);
    void KalemKdvSatirlari(double Toplam);
    TFisYeri KalemKdvYeri(const TGnlKalem& Kalem);
    void TecilTerkinSatirlari();
    PARAM DeferralAccounts() const;
    void SigaraKdvSatirlari();
    void AyriTevkifatSatirlari();
    void TevkifatiDus();
    void OrandanDus(double Oran, long double Tutar);
    void KalemdenDus(size_t Index, long double Tutar);
    long double EkMaliyetKdvsi(double Oran) const;  // VAT that no line has
    QString OranHesabi(double Oran);
    TFisYeri OranYeri(double Oran);
    double BelgeTevkifati() const;  // withheld VAT, below 0
    bool KdvdenDusulur();           // the VAT accounts hold what is left of it
    bool KodBazindaTevkifat();
    bool StokBazindaKdv() const;
    long double KalemKdv(size_t Index) const;  // of a line, without what may not be deducted

    // journal_customer.cpp
    void CariSatirlari();
    void KasaSatiri();
    bool CariyeYazilir() const;
    void CariSatirlariniBol(const QString& Hesap, double Tutar, double Odenecek, TCariPay Pay);
    bool CariBolunur(const QString& Hesap);

    // journal_close.cpp
    bool FisiKapat(TBaseARProvider& Provider);
    double KartlaOdenen() const;
    void Denklestir();
    struct TDoviz {
        int Tip = 0;
        long double Kur = 0;
    };
    TDoviz BelgeDovizi() const;
    void DovizYaz();
    void HesaplariDenetle();
    void HataKaydiYaz() const;

    struct TSatir {
        Enteg_rec Kayit;
        const TSatirTuru* Tur;
    };

    TGnlFat& Fat;
    const TUstBilgiler& Ust;
    const PARAM& Prm;
    const TKalemListesi& Kalemler;  // the calculated lines
    const TBasisClass& Oturum;
    const TG_VClass& Sirket;
    const QChar Direction;  // goods come in (G) or go out (C)
    TXQuery& DetailQuery;
    const bool KeepOldType;
    const int Ondalik;
    // discounts have accounts of their own; the first one of a pharmacist is part of the price
    const bool IskontoAyri, Eczaci;
    THataForm KendiHatalari;
    THataForm& Hata;
    TKKEGManager Kkeg;
    std::vector<int> Giderler;  // lines that may not be deducted, or only in part
    Enteg_rec Ortak;            // what all lines have in common
    std::vector<TSatir> Fis;
    TKendiMetinleri KendiMetinleri{Fat};
    // VAT by line and by rate, less what has accounts of its own or was withheld
    std::vector<long double> KalemKdvKalan;
    std::map<double, long double> OranKdvKalan;
    std::vector<std::pair<QString, QString>> IskontoHesaplari;  // by kind: of purchases, of sales
    std::map<QString, bool> RefKodlular;
    std::optional<QString> Kod1Hesabi;
    std::optional<QStringList> Returns;  // that are taken back
    std::map<std::pair<int, int>, TSDetay> Detaylar;
    TDoviz KasaDovizi;  // of the register that was paid into; 0: it keeps lira
};
