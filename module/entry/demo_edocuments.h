// The e-documents of the two demo companies, in every state that a list shows. Each company sells to the other one.
//
//     F, e-invoices: 1 counts as accepted, 2 accepted and booked, 3 refused, 4 basic (typed by its buyer, too),
//         5 in dollars, 6 with withheld VAT, 7 a service, 8 refused on its way, 9 may be sent again,
//         10 waits to be downloaded, 11 and 12 are drafts, 13 to 17 have none: 15 cannot get one
//     I, e-waybills: 1 accepted in part, 2 received, 3 waits to be downloaded, 4 is a draft, 5 and 6 have none
//     A, e-archive: 1 and 2 reported, 3 cancelled, 4 reported and received, 5 is a draft, 6 and 7 have none
#pragma once
class TBasisClass;

// Saves them as users would, and sends them. Once in the companies' life, and only where nobody has made an e-document;
// false: it did nothing. What a failure cuts short stays as drafts; where the program was ended, the next call goes on.
bool AddDemoEDocuments(TBasisClass& demo, TBasisClass& partner);
// The same behind the login to either of them, with a session of its own in the other.
void AddDemoEDocuments();
