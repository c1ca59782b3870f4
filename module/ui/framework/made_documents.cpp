/*
 * Shows how many documents were made and the first twenty of their numbers.
 */
#include "module/ui/framework/made_documents.h"
#include "module/core/messages/catalogue.h"
#include "platform/ui/questions.h"

void TellMadeDocuments(const QStringList& numbers)
{
    constexpr qsizetype most = 20;
    if (numbers.isEmpty())
        return;
    const QString more = numbers.size() > most ? " ..." : "";
    // With 25 numbers the message counts 25, lists 20 and ends in " ..."; min keeps first() within
    // a shorter list.
    ShowMessageDialog(
        Msg(20120, "%1 documents were made: %2")
            .arg(QString::number(numbers.size()), numbers.first(std::min(most, numbers.size())).join(", ") + more),
        mkNotice);
}
