// The answer to a received e-document: whether it is in time, its envelope, and the notice to the users who asked for
// it.
#pragma once
#include "module/edoc/engine/exchange/answer_notice.h"
#include <functional>

// The reason why it is too late for an answer, for the user; empty: it is not. An invoice counts from the day on which
// its envelope came, which is read; a waybill from the day of its record. `now` may be the beginning of today.
struct TLateAnswer {
    QString number;  // the official one
    bool refuses = false;
    QDateTime now = QDateTime::currentDateTime();
};
QString LateInvoiceAnswer(const QString& envelopeId, const TLateAnswer& answer);
QString LateWaybillAnswer(const QDateTime& recorded, const TLateAnswer& answer);

using TAnswerLog = std::function<void(const QString& line)>;  // what went well, and what did not
struct TReceivedInvoice {
    QString envelopeId, uuid;
    TEmailItem notice;
};

// Packs and sends the draft of an answer. False: it was not sent, and the log says why; the draft or its envelope
// waits.
//
// Whoever answers at once gives the routine that makes the draft (TApplicationResponseManager). It gets its envelope in
// the same transaction: either the document can still be answered, which a warning tells, or the answer goes out, be it
// with the next data transfer.
using TMakeAnswer = std::function<void()>;
bool SendInvoiceAnswer(
    const TReceivedInvoice& invoice, bool refuses, const TAnswerLog& log, const TMakeAnswer& make = {});
bool SendWaybillAnswer(
    const QString& envelopeId, const QString& uuid, const TAnswerLog& log, const TMakeAnswer& make = {});
