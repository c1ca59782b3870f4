// How a document was paid, and the rows that follow from it.
#pragma once
#include "module/invoice/posting/accounts/customer_movement.h"
#include "module/invoice/posting/ledger/posting_record.h"
class TBaseARProvider;

enum TKaynakMdl : uint8_t { kmFatura, kmKasa };  // an invoice, or a receipt of the cash register
enum TGirisCikis : uint8_t { gcGiris, gcCikis };
// cheques, notes and transfers are recorded by their own programs
enum TTahsilatTipi : uint8_t { ttNakit, ttKrediKarti, ttCek, ttSenet, ttHavale };
// These have credited the customer by themselves, and bring their amounts.
constexpr bool KendiKaydiVar(TTahsilatTipi Tip) { return Tip >= ttCek; }

struct TTahsilatList {  // one way to pay
    int IncKeyNo = 0;   // its row in TAHSILAT or ODEME
    QString SozKodu;    // contract of the card, the company's card, or the number of a cheque, note or transfer
    int TaksitSay = 0;  // 0 is one
    int DovTip = 0;
    double DovTutar = 0, Kur = 0, Tutar = 0;
    QString KartNo;  // masked (KartNoKodla)
    int KrtSozMasIncKeyNo = 0, KrtSozTraIncKeyNo = 0;
    QString CRapKod1, CRapKod2, ProjeKodu, PlasiyerKodu, ReferansKodu;
    double CariDovizTutar = 0;  // in the customer's currency
    int CariDovTip = 0;
    double CariKur = 0;  // at which it was worked out; older rows have none
    bool StaysInLira() const { return CariDovTip == 0 && CariKur == 1; }  // on an account in another currency
    QString Aciklama, KasaKod;                                            // no register: the document's
    TTahsilatTipi TahTipi = ttNakit;
    bool PuanKullan = false;
    bool operator==(const TTahsilatList&) const = default;
};
inline const QString kCashCode = "NAKİT";  // the SozKodu of cash

struct TIadeKalemBilgi {  // a line of a return, and the refund of the purchase that it gives back
    int Sira = 0;
    QString Stok, IadeFaturaNo;
    int IadeFaturaSira = 0;
    QString Entegrefkey;  // of the purchase
    std::vector<TTahsilatList> Satirlar;
    const struct TGnlKalem* Kalem = nullptr;  // the line itself, which the save may give another Sira
};
struct TKartListe {  // what is handed to the save of a document
    std::vector<TTahsilatList> Satirlar;
    std::vector<TIadeKalemBilgi> Iadeler;
};

struct TTahsilatFormInput {  // what the quick collection and the quick payment are opened with, and what they answer
    QString CariKod;
    double TopTutar = 0;  // 0: there is no document, and the user types the header
    QString Entegrefkey;
    int DovTip = 0;
    QString BelgeNo, ProjeKodu, PlasiyerKodu, ReferansKodu, KsKodu;
    QDateTime KsTarihi;
    bool YeniBelgeMi = false;  // answered: nothing of the key is posted yet
    double CariDovizTutar = 0;
    int CariDovTip = 0;
    QString Aciklama;
    int BagNo = 0;  // the customer's contract
    double HesapBak = 0;
    bool Basim = false;  // answered: the receipt is to be printed
    QString CekSenNo;    // answered: the last cheque, note or transfer that was taken into a row
    bool PuanKullan = false;
    bool AcikFaturaTah = false;  // the invoice stands on the account, so what has credited that may pay it
    bool IadeCaride = false;     // what is given back stands on the account
    bool BelgeDegisti = false;   // answered: rows were saved or deleted
    // What was paid before goes on with the document: it takes these of it, and is worth what it is on its new day.
    bool YeniProje = false, YeniPlasiyer = false;
    QDateTime EskiTarih{};
};

struct TKrediObjInputRec {  // the document
    TKaynakMdl KaynakMdl = kmFatura;
    QString KsKodu, CKod, BelgeNo;
    QDateTime BelgeTarih;
    QString Entegrefkey;
    bool EntegBulundu = false;  // the ledger had an earlier posting
    TNDSVal FNDSVal;
    QChar OnayTipi;
    int OnayNum = 0;
    QStringList CariIncKeyNoList;         // its own movements on the account
    TBaseARProvider* InputARP = nullptr;  // takes the ledger lines of an invoice
    int BaglantiNo = 0;
    QString GibBelgeNo;
    QDateTime GibBelgeTarih;
    bool ZRaporu = false;
    QString ZRaporBelgeNo;
    bool OKCBelge = false;
    QString OKCBelgeTuru;
    bool IadeMi = false;
    TGirisCikis GirisCikis = gcGiris;
};

struct TKasaSatiri {  // into KASA
    QString KSMAS_KOD, IO, FISNO, ACIKLAMA, PLASIYER_KODU, PROJE_KODU, MUH_KOD;
    double TUTAR = 0, DOVIZTUT = 0, KUR = 0;
    int DOVIZTIPI = 0, KRTSOZMASINCKEYNO = 0, TAKSIT = 0;
    int Satir = 0;  // the way to pay that it belongs to
};
struct TCariSatiri {
    TCariHareketRecord Hareket;
    int Satir = 0;
};
struct TBnkHesTraRec {  // into BNKHESTRA, one an instalment, and what the bank keeps of it
    QString KORHESKODU, KORMUHKODU;
    int HARTURU = 4;  // 6: a deduction
    QDateTime VADETARIH;
    QChar BA;
    double TUTAR = 0, DOVIZTUTAR = 0, KUR = 0;
    int DOVIZTIPI = 0;
    QString ACIKLAMA, BELGENO, PLASIYERKODU, PROJEKODU;
    int BNKKSTINCKEYNO = 0;
    QString KstKodu, MasrafMuhKodu, TahakkukMuhKodu;  // of a deduction
    bool Mahsup = false;                              // the bank pays the rest alone
    bool Yaz = true;                                  // not where collections by card go through the cash register
    int Satir = 0, Taksit = 0;
};
