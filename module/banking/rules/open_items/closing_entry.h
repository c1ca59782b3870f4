// Open items of a customer whose account is kept that way ("özel hesap"): whoever has written rows to such an account
// calls this after his commit, and the user matches them with rows of the other side.
#pragma once
#include <QStringList>
#include <optional>
class TBasisClass;
class TComponent;

// The rows are debit rows when BorcMu; IncKeyNo is the one row's key, or -1 beside a list. Nothing is shown for another
// kind of account or when nothing is open, unless CariDisable. False: it could not be offered, and the user knows why.
bool OzelHesapKapat(const QString& CariKod, bool BorcMu, int IncKeyNo,
    const std::optional<QStringList>& IncKeyList = {}, TComponent* AOwner = nullptr, bool CariDisable = false);

namespace open_items {  // the screen stands in a higher layer, so it is asked by name
inline constexpr const char* Library = "OzelHesap";
using OzelHesapKapatmaEx = bool(TBasisClass&, const QString& customer, bool debit, int key, const QStringList& keys);
using OzelHesapEkrani = bool(const QString& customer, bool debit, const QStringList& keys, TComponent*, bool always);
}
