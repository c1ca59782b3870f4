// Answers that are stored: what may still be undone. All raise EKorvanWarning with the reason when the answer has
// changed meanwhile, and then nothing has changed.
#pragma once
#include <QStringList>

enum class TAnswered { Invoices, Waybills };
void DeleteAnswerDrafts(const QStringList& answerIds, TAnswered kind);  // their documents wait for an answer again

// Of an answer whose envelope was refused, or of any to a waybill: it goes with its envelope, and its document waits
// for an answer again. False: it is not there any more.
bool DeleteSentAnswer(const QString& answerId);
bool ReturnAnswerToDrafts(const QString& answerId);  // of a refused envelope, to be sent once more
