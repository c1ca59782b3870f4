// Numbers of maintenance documents have 15 characters. Whoever takes one holds TBakimNumaraKilidi from there to the
// commit that stores it: until then the number is free for everybody else, too.
#pragma once
#include "module/core/sql/literals.h"
#include "platform/database/app_lock.h"
#include <optional>

struct TBakimNumaraKilidi : db::AppLock {  // begins before the transaction
    TBakimNumaraKilidi();
};
// The next one need not wait until people were told, which follows the commit. Called first in the transaction.
void TransactionSonundaBirak(std::optional<TBakimNumaraKilidi>& lock);

QString YeniBakimEmriNo();                      // the next maintenance order
QString YeniArizaTalepNo();                     // ... failure request
QString YeniBakimKayitNo();                     // ... maintenance record
QString BakimEmriNoTamamla(const QString& No);  // 7 is 000000000000007, AB the next number of the series AB

enum TNumaraliTablo : uint8_t {
    ntIslem,
    ntStok,
    ntPersonel,
    ntIslemStogu,
    ntIslemPersoneli,
    ntBakimEmri,
    ntBakimKaydi,
    ntSozlesme,
    ntArizaTalebi,
    ntSablon
};
QString YeniNumara(TNumaraliTablo table, const QString& prefix = {});
// Empty: no row fits the condition.
enum class TNumaraSayimi : uint8_t {
    Letters,
    Digits,
    PlainNumber
};  // after 9 comes A, or 10; PlainNumber has no width
QString MaxNumarayiArttir(const QString& table, const QString& column, const SqlPiece& where = {},
    TNumaraSayimi counting = TNumaraSayimi::Digits);

// Counts a text up like an odometer: a digit is followed by a digit, and after the last one by a letter where they
// count.
QString NumarayiArttir(const QString& text, bool withLetters);
