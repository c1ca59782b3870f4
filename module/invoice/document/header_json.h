// What a header keeps without a column of its own: members of the JSON text in EXTERNALREFID.
#pragma once
#include "module/invoice/document/header_record.h"
#include <QJsonDocument>
#include <QJsonObject>

inline QJsonObject HeaderJson(const QString& ExternalRefId)
{
    return QJsonDocument::fromJson(ExternalRefId.toUtf8()).object();
}
inline QJsonObject HeaderJson(const TUstBilgiler& Ust) { return HeaderJson(QString(Ust.ExternalRefId)); }

// Alone, or a member among others: an export that was invoiced in bulk.
inline constexpr char BulkExportMark[] = "TIHR";

inline bool TakesHeaderJson(const TUstBilgiler& Ust)  // else it is another program's text
{
    return Ust.ExternalRefId.isEmpty() || Ust.ExternalRefId == BulkExportMark || !HeaderJson(Ust).isEmpty();
}

inline void SetHeaderJson(TUstBilgiler& Ust, const char* Member, const QJsonValue& Value)
{
    QJsonObject all = HeaderJson(Ust);
    if (Ust.ExternalRefId == BulkExportMark)
        all[BulkExportMark] = true;
    else if (!TakesHeaderJson(Ust))
        all["ExternalRefId"] = QString(
            Ust.ExternalRefId);  // it still tells which document of the other program this is
    if (Value.isNull())
        all.remove(Member);
    else
        all[Member] = Value;
    Ust.ExternalRefId =
        all.isEmpty() ? QString() : QString::fromUtf8(QJsonDocument(all).toJson(QJsonDocument::Compact));
}

inline void KeepInHeader(TUstBilgiler& Ust, const char* Member, const QJsonValue& Value)  // null: not any more
{
    const QJsonObject kept = HeaderJson(Ust);
    if ((Value.isNull() ? kept.contains(Member) : kept[Member] != Value) && TakesHeaderJson(Ust))
        SetHeaderJson(Ust, Member, Value);
}

// A term that somebody typed stays when the document is opened again; without one it is the average of the lines.
inline bool IsTypedTerm(const QString& ExternalRefId, int Days)
{
    const QJsonValue typed = HeaderJson(ExternalRefId)["TypedTerm"];
    return typed.isDouble() && typed.toInt() == Days;
}
inline bool HasTypedTerm(const TUstBilgiler& Ust) { return IsTypedTerm(Ust.ExternalRefId, Ust.OdemeGunu); }
inline void KeepTypedTerm(TUstBilgiler& Ust)
{
    if (TakesHeaderJson(Ust) && !HasTypedTerm(Ust))
        SetHeaderJson(Ust, "TypedTerm", Ust.OdemeGunu);
}
inline void ForgetTypedTerm(TUstBilgiler& Ust)
{
    if (TakesHeaderJson(Ust) && HasTypedTerm(Ust))
        SetHeaderJson(Ust, "TypedTerm", {});
}

// The term of a document that was brought back stays until its user confirms it, and counts as before from then on.
inline constexpr char TermUntilConfirmed[] = "TermUntilConfirmed";
inline void ConfirmTerm(TUstBilgiler& Ust)
{
    if (Ust.Update_Kodu == 'Y' || !HeaderJson(Ust).contains(TermUntilConfirmed))
        return;
    ForgetTypedTerm(Ust);
    SetHeaderJson(Ust, TermUntilConfirmed, {});
}

// Not only by what it was saved with before it was brought back.
inline bool IsTermOfSomebody(const TUstBilgiler& Ust)
{
    return HasTypedTerm(Ust) && !HeaderJson(Ust).contains(TermUntilConfirmed);
}

// What was collected with an open invoice is deleted with it: whoever brings it back is asked for it again.
inline constexpr char CollectUntilConfirmed[] = "CollectUntilConfirmed";

// Whose terms an invoice has that went to another customer after it was paid: he takes his own if he is to owe it.
inline constexpr char PaidOnTermsOf[] = "PaidOnTermsOf";

// A general discount that somebody typed is that of the whole document: lines that are made of others later have it,
// too.
inline bool HasTypedDiscount(const TUstBilgiler& Ust, int Number)
{
    const QJsonValue typed = HeaderJson(Ust)[QString("TypedDiscount%1").arg(Number)];
    return typed.isDouble() && std::abs(typed.toDouble() - Ust.Gen_Isk[Number].Oran) < 1e-6;  // as far as it is stored
}
// It is the one that the document was given.
inline bool HasGivenDiscount(const TUstBilgiler& Ust, int Number, double Given)
{
    return std::abs(Ust.Gen_Isk[Number].Oran - Given) < 1e-6 && !HasTypedDiscount(Ust, Number);
}
inline void KeepTypedDiscount(TUstBilgiler& Ust, int Number)
{
    if (TakesHeaderJson(Ust) && !HasTypedDiscount(Ust, Number))
        SetHeaderJson(Ust, qPrintable(QString("TypedDiscount%1").arg(Number)), Ust.Gen_Isk[Number].Oran);
}
inline void ForgetTypedDiscount(TUstBilgiler& Ust, int Number)
{
    KeepInHeader(Ust, qPrintable(QString("TypedDiscount%1").arg(Number)), {});
}

// By how many percent the sale that goes with a purchase in transit is dearer.
inline double TransitRise(const TUstBilgiler& Ust) { return HeaderJson(Ust)["TransitRise"].toDouble(); }
inline void KeepTransitRise(TUstBilgiler& Ust, double Percent)
{
    if (Percent != TransitRise(Ust) && TakesHeaderJson(Ust))
        SetHeaderJson(Ust, "TransitRise", Percent != 0 ? QJsonValue(Percent) : QJsonValue());
}

// What the carrier of a sales waybill gets stands on his account. Until the waybill is finished, it waits here.
inline double WaitingFreight(const TUstBilgiler& Ust) { return HeaderJson(Ust)["Freight"].toDouble(); }
inline void KeepWaitingFreight(TUstBilgiler& Ust)
{
    const double waits = Ust.Update_Kodu == 'Y' ? Ust.OzelNakTutar : 0;
    if (waits != WaitingFreight(Ust) && TakesHeaderJson(Ust))
        SetHeaderJson(Ust, "Freight", waits != 0 ? QJsonValue(waits) : QJsonValue());
}
