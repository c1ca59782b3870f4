// The e-documents of the two demo companies, in every state that a list shows: `demo_sales.cpp` has them in a table.
// Each company sells to the other one.
#pragma once
class TBasisClass;

// Saves them as users would, and sends them. Once in the companies' life, and only where nobody has made an e-document;
// false: it did nothing. What a failure cuts short stays as drafts; where the program was ended, the next call goes on.
bool AddDemoEDocuments(TBasisClass& demo, TBasisClass& partner);
// The same after the login to either of them, with a session of its own in the other.
void AddDemoEDocuments();
