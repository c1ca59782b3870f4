// Single cheques and notes of a received slip: added, changed, taken off it. Each of these is one transaction, or a
// part of the caller's, and reads the slip again under its lock. EKorvanWarning: somebody has changed it meanwhile.
#pragma once
#include "module/core/sql/questions.h"
#include "platform/base/dataset.h"
#include <QHash>
#include <optional>

using TSatirDegerleri = QHash<QString, QVariant>;  // values by column, without those that the database keeps itself
TSatirDegerleri SatirDegerleri(TDataSet& Satir);

struct TKayitNo {
    QString ScNo, BordroNo;
};
// Takes the next number, and returns it with the slip's. YeniBordro: the row begins a slip. This is the number that was
// proposed for it: a free number that the user typed in its place stays. Otherwise the slip stands already, and the row
// goes to its giver and day.
TKayitNo CekSenetEkle(int mdl, TSatirDegerleri Satir, const std::optional<QString>& YeniBordro = {});

// What the customer owes for a protested one counts on its amount and giver.
void NeedUnprotested(const QString& ScNo, const QString& SonDurum);

// Writes what differs between the row as it was read and as it is now.
void CekSenetDegistir(int mdl, const TSatirDegerleri& Eski, const TSatirDegerleri& Yeni);

// One of several: the last one goes with its slip (deletion.h).
void CekSenetSil(int mdl, const QString& BordroNo, const QString& ScNo);

// In the portfolio and neither paid nor taken for a collection of a document.
TQuestion<bool> CekSenetDegisebilirMiQuestion(int mdl, const TSatirDegerleri& Satir);
