// The records of bank transactions (BNKLOGTRA): their kinds, their reference numbers, and cancelling one.
#pragma once
#include <QString>

enum TBnkLogTraOpType : uint8_t {  // ISLEMTIPI
    dtCariHvl,                     // transfer from or to a customer or supplier
    dtBankaHvl,                    // between accounts of the company at two banks
    dtVirman,                      // between two at one bank
    dtMuhHesGelGid,
    dtIskIstira,
    dtVadeliHesAc,
    dtSpotHesAc,
    dtFaizIsletme,  // interest was run
    dtUzunVadeliHesAc,
    dtTaksitliKrediHesAc,
    dtFaizTahakkuk,
    dtVadeliParaCekme,
    dtArbitraj,
    dtVadeliParaYatirma,  // payment into a time deposit
    dtFonAlimSatim
};
enum TBnkLogTraYerType : uint8_t { dtCari, dtBanka, dtMuhasebe };  // YERTIPI: what the counterpart is

// A reference number has 15 characters: a series without digits, and a running number.
constexpr int RefNoUzunlugu = 15;
// The one after the highest of the text's series. It is not reserved: who stores it must expect it to be taken.
QString SonrakiBankaLogRefNo(const QString& OnEk, const QString& Veritabani = {});
QString RefNoOnEki(const QString& RefNo);   // what stands before the first digit
QString TamRefNo(const QString& RefNo);     // HV12 with its zeros
QString RefNoArttir(const QString& RefNo);  // its last digits plus one; without them it stays

struct TBankaIslemi {
    QString EntegrefKey;
    QString Baslik{};  // of the program, for the note to the ledger
    QString ReferansNo{}, TersReferansNo{};
    int Yedek3 = 0;           // which bank movements go (Yedek3Kosulu)
    bool CokluSatir = false;  // a virman: movements that were matched with it are free again
    bool OdemePlani = false;  // it made a loan's instalments, or with FaizIslendi posted the interest of one
    bool FaizIslendi = false;
    int SiraNo = 0;
    QString HesAcReferansNo{};
    bool LogKoru = false;  // it is posted anew: the record, its charges and its ledger lines stay
};
// Removes the record, its reverse, and all that they posted, in the open transaction or in one of its own. Answers what
// the user is to be told; every failure is raised.
QString BankaIslemIptal(const TBankaIslemi& Islem);
void ReleaseMatchedMovements(const QString& EntegrefKey);  // those that were matched with this virman
void BankaOdemePlaniSil(const QString& HesAcReferansNo);
void BankaMuhVirmanDekontSil(const QString& SeriNo, int DekontNo);  // a general voucher with all that it posted
