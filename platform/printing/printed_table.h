// A table on sheets of A4. Every sheet repeats the head and the titles of the columns, and carries the sums on to the
// next.
#pragma once
#include "platform/printing/page.h"
#include <functional>
#include <vector>

struct TPrintedColumn {
    QString Title;
    double Width = 0;                      // millimetres; 0: what the others leave
    bool Right = false;                    // numbers
    std::function<QString(double)> Sum{};  // how the sum of the column is written; without it there is none
};
struct TPrintedCell {
    QString Text;       // lines after the first stand back
    double Amount = 0;  // what the sum takes
};
struct TPrintedFact {
    QString Label, Value;
};
struct TPrintedTable {
    QString Title;
    bool Across = false;              // the sheets lie on their side
    QStringList Owner;                // whose it is: the company, then what more there is to say of it
    std::vector<TPrintedFact> Facts;  // number, date; the number of the sheet follows them
    QStringList Notes;                // below the head
    std::vector<TPrintedColumn> Columns;
    double TextScale = 1;  // of titles, rows and sums
    std::vector<std::vector<TPrintedCell>> Rows;
    std::vector<TPrintedFact> Closing;     // below the last sum: the amount in words
    std::vector<TPrintedFact> Signatures;  // who signs, with the name where it is known
    QString Foot;                          // of every sheet: when and by whom it was printed
    struct {
        QString Sheet, Carried, Total;
    } Words;  // "Sayfa", "Nakli Yekûn", "Toplam"
};

// Gives each column what its longest words need, and shares the rest by the widths that the columns have. Where there
// is too little, the sheet lies on its side and the text shrinks.
void FitToSheet(TPrintedTable& table);

TPages PrintedPages(const TPrintedTable& table);
