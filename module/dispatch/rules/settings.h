// Named questions over the settings of dispatch and loading, and what the branch and the cards allow.
#pragma once
#include "module/dispatch/rules/records.h"
#include <QSet>

class TSpecialParam;
struct PARAM;

bool IsStoktanAyirma();           // goods are set aside in the stock totals
bool IsStoktanAyirmaSevkte();     // ... by dispatch orders
bool IsStoktanAyirmaYuklemede();  // ... by loading orders
bool SetsGoodsAside(TSevkTip tip);
// A new line cannot have what is set aside. A loading line can, where its dispatch order set that aside for it.
bool RespectsGoodsSetAside(TSevkTip tip);
bool IsKumule();              // whole orders are listed in place of their lines
bool IsSevkYukFatura();       // loading orders become invoices
bool IsDegiskenOlcu();        // variable measures
bool IsEFaturaSevkYukleme();  // documents made of loading orders may be e-documents
bool IsStokBakiyeKontrol(bool ForSevk);
bool ChecksStockBalance(TSevkTip tip, const PARAM& prm);  // the same, where the parameters stop a negative balance

// The columns that a setting names, parted by ";"; none when it is off. Raises for one that the table lacks.
QStringList ColumnsOfSetting(const TSpecialParam& setting, const QString& table);

bool IsDepoSubede(int DepoKodu);  // the warehouse may be used in this branch
// Those of the customers who are locked for one of these programs of the module.
QSet<QString> LockedCustomers(const QStringList& customers, std::initializer_list<int> programs);
bool IsSevkCariKilitli(const QString& CariKodu, int ProgramNo);
// Keys of the order lines that a sales condition ties to this one as its free goods, or the other way round. Their
// quantities cannot be typed. None unless the company asks for that.
std::vector<int> TiedOrderLines(int orderLine);

QString PaddedNumber(const QString& typed);  // 15 characters; an empty one stays empty
