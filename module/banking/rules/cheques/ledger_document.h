// What the electronic ledger reads about the document behind a posting of a cheque or note.
#pragma once
#include "module/banking/rules/cheques/paper_row.h"
#include "module/core/session/session_state.h"
#include "platform/base/value_types.h"
#include <optional>

struct TEDefterBelgeKayit {
    TText<50> BelgeAciklama{}, BelgeNo{};
    QDateTime BelgeTarihi{};
    QString OdemeTuru{};
    TText<100> KurTipi{};
};

// Anahtar is the posting's: module, letter (A received slip, V given slip), number. TekTek: posted one by one.
// TekKalem: its slip holds one alone; BordroTekKalemMi tells.
TEDefterBelgeKayit EDefterBelgeBilgisi(
    const QString& Anahtar, bool TekTek, bool TekKalem, const TCekSenetSatiri& Satir);
enum TBordroYonu { byAlindi = 6, byVerildi = 7 };
bool BordroTekKalemMi(const QString& ModulNo, int Yon, const QString& BordroNo);

struct TKodTipiBaglantisi {  // the program that shows a code's card, and the control that takes the code
    TProgramNo Program;
    QString Kontrol;
};
// C customer, M ledger account, B bank account.
std::optional<TKodTipiBaglantisi> KodTipiBaglantisi(QChar KodTipi);
