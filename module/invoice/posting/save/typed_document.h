// A document that is being typed, changed in many lines at once.
#pragma once
class TGnlFat;

// What makes a header that of an unfinished document, before it is first written.
void MarkUnfinished(TGnlFat& document);

// Header and rows become what the document holds, in one transaction and one block of statements; nothing is posted.
// New lines get their keys, and a document that gets its header here may get another number. Raises when it fails.
void RewriteTypedDocument(TGnlFat& document);
