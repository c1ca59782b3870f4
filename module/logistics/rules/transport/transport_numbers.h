// Numbers of transports: a series, mostly a letter, and digits after it, 15 characters in all.
#pragma once
#include "module/data/writing/doc_number.h"

bool TransportExists(const QString& number);

// The next one of a series; a blank stands for the series of digits alone. It is not taken, and two users may see it.
QString ProposedTransportNumber(QChar series, bool incoming);

// Held while a new transport is saved.
class TTransportNumber : public TDocNumberController {
public:
    explicit TTransportNumber(const QString& number);
protected:
    db::Bound UsedQuestion(const QString& number) override;
    QString GetLastNumber() override;
};
