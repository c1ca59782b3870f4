// One line on its way from the editor into the document: its checks, its row and what stands beside it. Private to the
// files of the line engine. A step that refuses the line says why in the error list and ends with EAbort; nothing of
// the line is kept then.
#pragma once
#include "module/invoice/document/conversion/taken_costs.h"
#include "module/invoice/form/feed/line_feed.h"
#include "module/invoice/form/lines/line_editor.h"

struct ERefusedLine : EAbort {  // the error list says why
    explicit ERefusedLine(TWinControl* where) : field(where) {}
    TWinControl* const field;  // takes the focus; null: the stock code
};

class LineStore {
public:
    LineStore(TGnlFatFrm& owner, TGnlKalem& typed, bool newLine) : f(owner), line(typed), isNew(newLine) {}
    void Check();  // checks/check_line.cpp
    void Store();  // store_line.cpp: gives the line its place and its key
private:
    // checks/check_line.cpp
    void CheckStock();
    void CheckVariantGiven() const;
    void CleanLinks() const;
    void CheckQuantity() const;
    void CheckPrice() const;
    void CheckOrderGiven() const;
    void CheckCurrency() const;
    void CheckDepots() const;
    void CheckRates() const;

    // checks/check_codes.cpp
    void CheckCodes() const;
    void CheckAccount() const;
    void CheckPoints() const;
    void CheckSlipAccount() const;
    void CheckOtherBranch() const;
    void CheckServiceReference() const;

    // checks/check_balance.cpp
    void CheckBalance() const;  // inside the transaction: the balances stay as they are read
    void CheckWhatGoesOut() const;
    void CheckWhatCameLess() const;
    void CheckOrderedGoods() const;
    long double BalanceOf(const QString& stock, const QString& variant, int depot, int branch) const;
    long double ThereForIt(int branch) const;
    bool WatchesBalance(int depot, int branch) const;
    void NegativeBalance(long double balance, int branch, bool stops) const;

    // line_links.cpp
    void CheckSources() const;
    void CheckOrder() const;
    void CheckRequestOrOffer() const;
    void CheckRequestState() const;
    void ReleaseWorkOrder() const;
    void CheckDelivered() const;
    void TakeWaybillPiece() const;

    // store_line.cpp
    void Number() const;
    void Weigh() const;
    void WriteHeader();
    void WriteRow();
    void WriteCompanions() const;
    void NoteCustomerCode() const;

    [[noreturn]] void Refuse(const QString& text, TWinControl* field = nullptr) const
    {
        f.HataForm->Ekle(false, 0, 0, THataTip::htIkaz, text);
        throw ERefusedLine(field);
    }
    void Require(bool ok, int message, TWinControl* field = nullptr) const
    {
        if (!ok)
            Refuse(line_editor::Message(message), field);
    }
    bool Known(const char* what, const QString& code, const std::function<bool()>& read) const
    {
        return f.Feed->Once(what + (' ' + code), read);
    }
    bool DepotExists(int depot, int branch, bool marked) const;
    double Quantity() const { return line.STra_GCMIK + line.Stra_Exportmik; }
    bool SameStock() const { return !isNew && f.FEskiKalem.STra_KOD == line.STra_KOD; }

    TGnlFatFrm& f;
    TGnlKalem& line;  // as typed
    const bool isNew;
    TGnlFat& document = *f.GnlFat;
    TUstBilgiler& header = document.Ust;
    const PARAM& prm = *f.GnlPrm;
    const TAltFat kind = f.AltFat;
    std::optional<TTakenCosts> costs;  // where what it takes of an order changes
};
