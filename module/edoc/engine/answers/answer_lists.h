// What the lists of answers show: received documents that still wait for one, and drafts that are not sent. Both leave
// the lists when 8 days have passed. Documents of the session's branch alone, where the setting says so, else of all.
#pragma once
#include "module/edoc/engine/answers/answering.h"
#include "module/edoc/engine/answers/stored_answers.h"

QString DocumentsToAnswerSql(TAnswered kind);
QString AnswerDraftsSql(TAnswered kind);

struct TAnswerDraft : TReceivedInvoice {
    QString id, letter;
    QDateTime recorded;  // the document
    bool Refuses() const { return letter == "R"; }
};
// As they are now, in the order of the ids. One that was sent or deleted meanwhile is missing.
std::vector<TAnswerDraft> ReadAnswerDrafts(const QStringList& ids);
