#pragma once
#include <QStringList>
class TGnlFat;

class TRunMails {  // of a run that makes many documents
public:
    void Send(const TGnlFat& document);  // that was saved; once, whether the save or the run mails it
    void NameUnreached();                // at its end: the user reads whose customers have no address
private:
    QStringList unreached;
};
