// Fills the merge fields of a Word document (.docx): MERGEFIELDs, and names typed between « and ».
#pragma once
#include <QString>
#include <functional>

struct TWordMerge {
    int Records = 0;
    std::function<QString(int record, const QString& field)> Value;
    bool GrowTable = false;  // one copy, where its first table has a second row to repeat; else a copy a record
};

// Raises EKorvanWarning for a file that is no such document. Headers and footers take the first record.
void MergeWordDocument(const QString& document, const TWordMerge& merge, const QString& result);
