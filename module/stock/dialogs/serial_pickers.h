// Lists of serials: to pick from, to see the balances, to see what went into one.
#pragma once
#include "module/stock/serials/serial_entry.h"

// What the stock has beside the rows of the entry. The marked ones come back, however the window is left; nothing:
// there was none to show.
std::optional<TSeriListesi> ShowSeriRehber(const TSeriGirisi& entry, const QString& search = {});
void ShowUretimSeriTakibi(const QString& stock, const QString& serial);
void ShowSerialBalanceList(const QString& stock);
