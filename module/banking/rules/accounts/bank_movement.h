// Movements of the company's bank accounts (BNKHESTRA). All of it works inside the caller's transaction.
#pragma once
#include "module/banking/rules/accounts/bank_accounts.h"
#include "platform/base/value_types.h"
#include <QDateTime>

struct TBankaHareketRecord {  // each member is the column of its name
    TText<15> KORHESKODU;
    int HARTIPI = 0;
    QDateTime TARIH;
    int HARTURU = 0;  // 2 customer transfer, 3 to another bank, 4 virman, voucher or card, 6 a charge
    QDateTime VADETARIH, EFFEKTIFTARIH;
    double FAIZORAN = 0;
    QChar BA;  // B money comes in, A it goes out
    TText<8> PLASIYERKODU;
    TText<15> PROJEKODU;
    TText<50> ENTEGREFKEY;  // of the record behind it
    double TUTAR = 0;
    int DOVIZTIPI = 0;
    double DOVIZTUTAR = 0, KUR = 0;
    TText<50> ACIKLAMA;
    TText<15> BELGENO;
    TText<1> YEDEK1;
    int YEDEK3 = 0, YEDEK6 = 0;
    double YEDEK7 = 0, YEDEK8 = 0, YEDEK9 = 0;
    TText<50> YEDEK15;
    QChar ONAYTIPI;  // none: A, approved
    int ONAYNUM = 0, BNKKSTINCKEYNO = 0;
    double SPREADORAN = 0, LIBORORAN = 0;
    int TAKSIT = 0, HANGITAKSIT = 0, DONEM = 0;
    QChar IHRACAT;
    double TAKSITTUTAR = 0, TAKSITDOVTUTAR = 0, KALANTUTAR = 0, KALANDOVTUTAR = 0;
};

struct TBankaHareketYeri {
    bool LogYaz = true;
    int Sube = -1;         // -1: the session's
    QString Veritabani{};  // of another company
};

// Rounds the amounts in the record, and drops the foreign one for an account in lira. A record without amounts is
// passed over. EKorvanWarning: the account is missing, locked, without its interest terms, or kept in another currency.
void BankaHareketKaydet(TBankaHareketRecord& Hareket, const TBankaHareketYeri& Yer = {});
// The same for many, in their order and in two statements; in one where the caller has read their accounts.
void BankaHareketleriKaydet(std::span<TBankaHareketRecord> Hareketler, const TBankaHareketYeri& Yer = {},
    const TBankaHesaplari* Hesaplar = nullptr);

// The branch's movements of ENTEGREFKEY that fit YEDEK3. With KORHESKODU, that account must be there and not locked.
void BankaHareketSil(const TBankaHareketRecord& Hareket);
QString Yedek3Kosulu(bool AndIle, int Yedek3);  // 2: all rows; 1: those with 1; else all others
