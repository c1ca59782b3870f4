// The statement of a list: what its definition reads, restricted by what the user searches for and sorted as he wants
// it.
#pragma once
#include "module/ui/pickers/picker_definition.h"

struct TRehberArama {  // of one column
    const TKolonType* kolon;
    TFieldSearchType type = fsearchGreater;
    QString text{};
    TFieldSortType sort = fsrtNone;
    bool operator==(const TRehberArama&) const = default;
};

// Text in each database's own words. Letters are found in either case; on PostgreSQL also with and without their
// Turkish marks.
QString SearchCondition(const TRehberArama& search, TDataBaseType kind);  // empty for an empty text
// every word in one of them
QString WordsCondition(const std::vector<const TKolonType*>& columns, const QString& words, TDataBaseType kind);

// At most so many rows; 0: all. Raises for a definition that names no table. One that was read from a text runs only
// when it is a plain select of columns from one table or view.
QString PickerStatement(const TRehberType& rehber, const std::vector<TRehberArama>& searches, const QString& words,
    int most, TDataBaseType kind);
void CheckPicker(const TRehberType& rehber);  // raises when no statement can be made of it
