// Copies of a document in TBLEFATMAS and the tables below it, for trying out the way to the authority. Each routine
// writes all or nothing, within the caller's transaction if he has one, and answers the key of the header.
#pragma once
class TGnlFat;
struct TGnlEFatura;

// Of a loaded and totalled document: it waits to be converted, under the next number of its series.
int WriteTestDocument(const TGnlFat& document);
int WriteTestDocument(const TGnlEFatura& invoice);  // under its own number, and counts as a draft
