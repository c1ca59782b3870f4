// The saved document that an e-document is made of. The e-document waits until somebody has approved it, and a draft is
// sent only as long as it says the same.
#pragma once
#include "module/core/sql/literals.h"
struct TUstBilgiler;

void NeedApproved(const TUstBilgiler& document);                                        // raises EKorvanWarning
inline const char* const kSourceSaved = "coalesce(duzeltmetarihi, kayittarihi)::text";  // goes into KAYNAKZAMANI

// A column for statements on drafts, whose table is "e"; the sentence tells why the draft cannot be sent, or nothing.
SqlPiece SourceState();
QString ObjectionToSource(const QString& number, const QString& state);
