// The instalments of a document. When a document without any is due, terms.h says.
#pragma once
#include "module/core/containers/record_tree.h"
#include "module/invoice/document/document_part.h"
#include "module/invoice/document/header_record.h"

class TDueDates : public TDocumentPart {
public:
    explicit TDueDates(TGnlFat& whole) : TDocumentPart(whole) {}

    KeyedList<TVadeProje> VadeTop;   // by VadeProjeKey
    bool CarideBolunsun = false;     // the customer's account shows each of them
    bool VadeDegistirilmis = false;  // the user has changed them

    // They keep their shares of what is to be paid; the first takes what rounding leaves. What was paid down stays, as
    // long as something is left for the others.
    void FollowTotal(bool paidDown);
    void VadeTopAktar(const TVadeListe& L);  // they take the place of those that stood there
    QString VadeProjeKey(int OdeGun, const QString& ProjeKodu) const;
    // What stands on the other side, as goods that came back beside dearer ones, is taken off what is due.
    bool IsOnTotalsSide(const TVadeProje& due) const { return Ust.GenelToplam < 0 ? due.Tutar < 0 : due.Tutar > 0; }
    double BolorToplam() const;                                            // the amounts in the header
    double ortalamavade() const;                                           // average days, whole
    int CariVadeGunu() const;                                              // days of the movement on the account
    bool FatuVadeInsert(TXQuery& q, TFatuVade& FatuVade, bool KarsiUste);  // stores one
};
