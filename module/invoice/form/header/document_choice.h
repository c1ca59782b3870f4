// Which document the form shows: its number chooses it, for purchases together with their supplier. A stored one opens,
// any other number begins a new document.
#pragma once
#include "module/invoice/form/form_part.h"

struct TDocumentName {
    QString number, supplier;  // of a purchase, once he is known
    bool operator==(const TDocumentName&) const = default;
};

class TDocumentChoice : public TFormPart {
public:
    explicit TDocumentChoice(TGnlFatFrm& entry);

    const std::optional<TDocumentName>& Open() const { return open; }
    void OpenNumber();                              // what stands in the field, as if the user left it
    void OpenStored(const TUstBilgiler& header);    // though it may have got the very number that was proposed
    void LeaveSupplier(const TUstBilgiler& stood);  // "stood": the header as he was entered
    bool LeaveDocument();                           // false: the user stays with the one that is open
    void BeginAnother();                            // with the next number; purchases have those of their suppliers
    void Undo();     // shows it as it is stored; a new one begins again. Changed lines are not given up unasked
    void Refuse();   // the one that was just typed: none is open
    void Renamed();  // it is the same document, under the number that it has now
    void NoteHeader();
    bool HasTypedHeader() const;  // of a stored document: other fields than it was shown with

    void ShowNeighbour(TNavAction which);  // neighbour_documents.cpp: the first, last, next or previous number

    // proposed_number.cpp. The form proposes the next free number. Whoever leaves that as it stands wants a new
    // document, even if somebody has taken the number meanwhile.
    bool IsProposed() const;
    const QString& Proposed() const { return proposed; }
    void Propose(const QString& number);
    void TakeNumber(const QString& number);  // for the new document that is open
    void ProposeFittingNumber();             // customer and kind decide on the series
    void ShowLastNumber();                   // of the kind, as the form opens: nobody has asked for that document
    void ForgetLastNumber() { lastNumber.clear(); }
    void CompleteNumber();

private:
    void NumaraExit(TComponent*);
    void LeaveNumber();
    bool RenumberNewDocument();
    bool StaysWithAnotherSupplier() const;
    void GiveToSupplier(const TUstBilgiler& stood, const TDocumentName& wanted);
    bool LeaveForSupplier(const TUstBilgiler& stood);
    void Show(const TDocumentName& wanted, const QString& official);
    QString TypedHeader() const;
    void NumRehBtnClick(TComponent*);
    void NumaraChange(TComponent*);
    QString NextNumber();

    std::optional<TDocumentName> open;
    QString shownHeader;  // of a stored document, as its fields showed it
    QString proposed, lastNumber;
};

// Transfers and issue slips count apart but share a table, and each branch counts its receipts, which have no series:
// for these the first number from the given one on that no slip has. Other kinds keep the given number.
QString PastSlipNumbers(TAltFat kind, const QString& number);
