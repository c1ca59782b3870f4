// Who puts the lot of a receipt right, or deletes it, leaves what was sold of it under a lot that never came. He is
// told which documents have it.
#pragma once
#include <QHash>
#include <QString>
class TGnlFat;

class TLotChange {
public:
    explicit TLotChange(TGnlFat& document);  // before it is written
    void Tell(bool typed) const;             // behind that: in a box, if a user did it, else as a note
private:
    TGnlFat& document;
    QString lots;  // that it has brought: a condition
    QHash<QString, double> before;
};
