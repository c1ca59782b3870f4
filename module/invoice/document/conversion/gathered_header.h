// The header of a document that a bulk run gathers from several sources.
#pragma once
class TGnlFat;

// Parties and terms. Each source overwrites what the one before it gave.
void TakeSourceHeader(TGnlFat& made, const TGnlFat& source);
