// Stored lines that are worth something else by the time their document is opened. Their rows keep what they have until
// it is saved.
#pragma once
class TGnlFat;
struct TGnlKalem;

// The supplier has billed in a unit that the card has got since: the line counts in it from now on, and costs as much.
// False: it still counts what he wrote.
bool CountAsBilled(const TGnlFat& purchase, TGnlKalem& line);
// A company may value its transfers at the sales prices of the lists of their day.
void RepriceTransfer(TGnlFat& fat);
