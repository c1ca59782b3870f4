// What a company has when it begins here: what customers owe, goods, money in banks and cash registers. A voucher of
// the session's branch is kept while it is typed, posted whole and taken back whole.
#pragma once
#include "module/core/session/session_state.h"
#include <array>
#include <memory>
#include <vector>

inline constexpr TProgramNo OpeningProgram{11, 990};

enum TOpeningKind : uint8_t { okCustomers, okStocks, okBanks, okCash };
inline constexpr int OpeningKinds = 4;
inline constexpr int OpeningDocumentNoLength = 15, OpeningNoteLength = 50, OpeningSerialLength = 50;

struct TOpeningLine {
    QString Kod{}, Isim{};  // the name is that of the card
    int Depo = 0;
    QString YapKod{}, SeriNo{};
    QDateTime SKT{};                 // the lot expires
    double Miktar = 0, Maliyet = 0;  // cost of one piece in lira, without VAT
    double Borc = 0, Alacak = 0;     // in the currency of the line
    QString Doviz{};                 // its name; empty: that of the card
    double Kur = 0;                  // for one unit; 0: that of the voucher's day
    QDateTime Vade{};
    QString BelgeNo{}, Aciklama{};
    int DovizTipi = 0;  // these follow from the others
    int KartDovizi = 0;
    double Tutar = 0;  // in lira, a credit below 0
    QString Hesap{};   // in the ledger
    QString Hata{};    // why it cannot be posted
    bool IsEmpty() const { return Kod.trimmed().isEmpty() && !Miktar && !Maliyet && !Borc && !Alacak; }
};
using TOpeningLines = std::vector<std::unique_ptr<TOpeningLine>>;

struct TOpeningVoucher {
    int FisNo = 0;
    int Surum = 0;  // 0: it is not stored
    bool Islendi = false;
    QDateTime Tarih{};
    QString Aciklama{};
    QString KarsiHesap{};  // the ledger account that balances it
    std::array<TOpeningLines, OpeningKinds> Kalemler{};
};

TOpeningVoucher NewOpening();  // with the number, the day and the account that are proposed
TOpeningVoucher ReadOpening(int FisNo);

// Completes the lines from their cards, and answers how many of them cannot be posted.
int CheckOpeningLines(TOpeningKind kind, const std::vector<TOpeningLine*>& lines, const QDateTime& day);
int CheckOpeningPage(const TOpeningVoucher& voucher, TOpeningKind kind);
int CheckOpening(const TOpeningVoucher& voucher);
// To another day: rates that were those of the former one follow, typed ones stay.
void MoveOpening(TOpeningVoucher& voucher, const QDateTime& day);
int CodesOpenedBefore(const TOpeningVoucher& voucher);  // that other posted vouchers of the branch open, too
int CodesUsedBefore(const TOpeningVoucher& voucher);    // before its day: their balances stand there already

// Each is one transaction. EKorvanWarning: it may not be done, or somebody else was faster.
void StoreOpening(TOpeningVoucher& voucher);  // as it stands, to go on with later
void PostOpening(TOpeningVoucher& voucher);
void TakeBackOpening(TOpeningVoucher& voucher);  // its lines stay, to be corrected
void DeleteOpening(TOpeningVoucher& voucher);
