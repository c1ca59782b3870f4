// What every way of booking a received e-document asks first: purchases, waybills and vouchers.
#pragma once
#include <QString>

struct TToBook {
    int key = 0;  // of TBLEFATURA, or of TBLEARSIV
    bool isEArchive = false;
    QString kinds = "2";  // letters of the documents that it may have become
    QString customer;     // that it is to be booked on
};
// Inside a transaction: of two users one waits here, and then finds what the other has made. Raises EKorvanWarning for
// a document that is gone, that was refused, or that is in the books, whatever its own link says.
void NeedUnbooked(const TToBook& document);
