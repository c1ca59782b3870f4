// What has gone out as an e-document. The tax office and the other side keep what they were sent, so the document stays
// as it is, whatever asks: the entry form, a deletion, another number or customer, the save of any road
// (checks/admission.h). Who was given the right by name goes on once he has read that it was sent.
#pragma once
#include "module/core/rights/program_rights.h"
#include "module/core/sql/questions.h"
#include "module/invoice/document/document.h"

struct [[nodiscard]] TSentVerdict {
    bool allowed = true;
    QString text;  // why not; or the question that comes first. Empty: no e-document stands in the way
    bool isDraft = false;
    explicit operator bool() const { return allowed; }
};
// poChange or poDelete of a stored document. What was received is finished here, and released before it is deleted.
TSentVerdict EfatDurumKontrol(const TGnlFat& Fat, TProgramOperation operation);
TQuestion<TSentVerdict> SentQuestion(const TGnlFat& document, TProgramOperation operation);
bool AgreesToSent(const TSentVerdict& verdict);  // the question, with No as its default
// In a statement on headers: what leaves the company has gone out, and not as a draft.
SqlPiece WentOut(const char* header);
// Before many are deleted, "h" of the table that meet the condition: raises for one that went out, unless the user was
// given the right.
void NeedRightToDeleteSent(const SqlPiece& table, const SqlPiece& chosen);
