// What waits with a line until it is stored: serials, cells, descriptions, user fields, relations.
#pragma once
#include "module/invoice/form/form_part.h"

class TLineExtras : public TFormPart {
public:
    explicit TLineExtras(TGnlFatFrm& entry) : TFormPart(entry) { ConnectStockFields(); }

    // line_serials_entry.cpp
    void AskSerials();                                  // for the line in the editor, when its quantities are known
    QString CheckSerials(TGnlKalem& line, bool isNew);  // before it is stored; why not, or nothing
    void SaveLineSerials(TGnlKalem& line);              // behind its row, in its transaction
    void EditStoredSerials(const TGnlKalem& line);      // of a line that another window has saved
    static void AskSerialsOf(TGnlFat& made);            // of all lines that were taken over from an order
    void ShowSerials(const TGnlKalem& line);

    // stock_lookups.cpp
    void StockEntered(bool changed);  // the editor has the card of a stock
    void ChooseListPrice();
    void ShowQuickStockSearch(std::function<void(const QString& stock)> add);
    bool ConfirmBalances();  // lists all that the document takes below zero; false: a warehouse stops it
private:
    void ConnectStockFields();
    void OTVFiyatRehBtnClick(TComponent*);
    TRef<TForm> FfrmHizliStokGet;
};
