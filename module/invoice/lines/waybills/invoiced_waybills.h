// The waybills of an invoice. How their lines are divided, waybill_parking.h says.
#pragma once
#include "module/invoice/document/document_part.h"

class TInvoicedWaybills : public TDocumentPart {
public:
    explicit TInvoicedWaybills(TGnlFat& whole) : TDocumentPart(whole) {}

    QStringList EskiIrsListe, YeniIrsListe;  // their numbers, as stored and as typed
    QStringList AnsweredPapers;              // waybills of an invoice, invoices of a waybill, as the user says
    QStringList Offered;                     // papers of which he has chosen these
    bool AsksAgain = false;                  // he was asked for the stored goods before, and wants to say it anew
    TText<15> FYeniIrsNo;                    // number of the counter waybill of a transit waybill

    void ForgetAnswer()
    {
        AnsweredPapers.clear();
        Offered.clear();
        AsksAgain = false;
    }

    // Sets a line of a waybill aside for one of this invoice, or gives it back. InTransaction: the caller has one.
    bool IrsaliyeKalemSaklaGeriAl(TFaturaDocNumber* DN, TGnlKalem& Kalem, bool InTransaction, bool Sakla,
        TAltFat IrsAltFat, TXQuery& q, bool Duzelt, TXQuery& kalemQ);

    // posting/cancel/cancel_waybills.cpp: steps of a cancellation
    void RestoreSourceWaybills(
        TFaturaDocNumber* DocNumber, bool Restore, bool InvoicedWaybills, bool MoveDepotMovements, int Branch);
    void ResetShipmentFlags(TXQuery& Query);
    void RestoreMergedWaybills(TXQuery& Query);  // of an export
};
