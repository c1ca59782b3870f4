// What the stock balance says to the line in the editor. The work goes on after a warning: a window would take the
// price from whoever types without looking up. The status line tells it at once, and the totals page all of them.
#pragma once
#include "module/invoice/form/editor/editor_fields.h"

class TStockBalance : public TEditorFields {
public:
    explicit TStockBalance(TGnlFatFrm& entry) : TEditorFields(entry) {}
    bool CheckLine();  // false: the line was cut to what is there, and the quantity keeps the focus
    void CheckSets();  // production sets leave the warehouse only as far as no other set needs them
    void Warn(const QString& stock, const QString& text);
    void Tell();
    QMap<QString, QString> Warnings;  // the last of each stock

    bool IsReserved(const QString& orderType) const;  // apart from what everybody may sell
    bool SharesBalance();                             // both warehouses of a transfer draw on one
private:
    void CheckLimits(TXQuery* query);
};
