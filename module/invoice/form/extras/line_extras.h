// What waits with a line until it is stored: serials, cells, descriptions, user fields, relations.
#pragma once
#include "module/invoice/form/form_part.h"

class TLineExtras : public TFormPart {
public:
    explicit TLineExtras(TGnlFatFrm& entry) : TFormPart(entry) { ConnectStockFields(); }

    // line_serials_entry.cpp
    void AskSerials();                                  // for the line in the editor, when its quantities are known
    QString CheckSerials(TGnlKalem& line, bool isNew);  // before it is stored; why not, or nothing
    void AskMissingSerials(bool ofParcels);             // of the goods in them alone; else of all lines
    void SaveLineSerials(TGnlKalem& line);              // after its row, in its transaction
    void EditStoredSerials(const TGnlKalem& line);      // of a line that another window has saved
    static void AskSerialsOf(TGnlFat& made);            // of all lines that were taken over from an order
    void ShowSerials(const TGnlKalem& line);
    void SizeEntered();  // the line in the editor has another one now

    // line_cells_entry.cpp
    bool DynamicWarehouseAllowed(const TGnlKalem& line, bool cancel) const;  // it has cells, and the user the right
    std::shared_ptr<const TCellMoves> OpenDynamicWarehouse(const TGnlKalem& line, const TGnlKalem* stored) const;
    void AskCells(TGnlKalem& line, bool isNew) const;  // before it is stored
    void SaveLineCells(const TGnlKalem& line) const;   // after its row, in its transaction

    // line_notes.cpp. What is typed stands in the record of the editor at once.
    void MakeNoteFields();
    void ShowNotes(TGnlKalemSatirAck shown);
    void TakeNotes();                           // as the fields show them
    void TakeNotesOf(const TGnlKalem& source);  // the line of an order, waybill or request
    bool LeaveNotes();                          // false: the cursor is not in them
    void SaveLineNotes(const TGnlKalem& line) const;

    // stock_lookups.cpp
    void StockEntered(bool changed);  // the editor has the card of a stock
    void ChooseListPrice();
    void ShowQuickStockSearch(std::function<void(const QString& stock)> add);
    bool ConfirmBalances();  // lists all that the document takes below zero; false: a warehouse stops it
private:
    void ConnectStockFields();
    void OTVFiyatRehBtnClick(TComponent*);
    void OpenNotes(bool open);
    void SatAcikEnter(TComponent*) { OpenNotes(true); }
    void SatAcikExit(TComponent*) { OpenNotes(false); }
    void AcikChange(TComponent* sender);

    std::vector<TKorEdit*> notes;  // Acik1 to Acik10; none where the document has no descriptions
    TRef<TForm> FfrmHizliStokGet;
};
