// Tags that users give to records and programs, to find them again.
#pragma once
#include "module/core/session/session_state.h"
#include <QStringList>

enum TKorvanTagType : uint8_t { nttData, nttMenu };  // on a record, on the program itself

struct TKorvanTagDetailItem {  // what carries the tags
    TProgramNo program;
    TKorvanTagType TagType = nttData;
    QStringList key;             // of the record, or the caption of the program
    QString TaggedData() const;  // as it is stored
};

QStringList GetTags(const TKorvanTagDetailItem& item);  // in the order of the alphabet
// once, however often it is added; case does not count
void AddTag(const TKorvanTagDetailItem& item, const QString& tag);
// a tag that nothing carries any more goes with it
void DeleteTag(const TKorvanTagDetailItem& item, const QString& tag);
void DeleteTags(const TKorvanTagDetailItem& item);  // all of them, with their record
QStringList TagsInUse();                            // of the whole company, for completion

// Shows and changes them. A user who may not see the program is told so.
void ShowTagWizard(const TKorvanTagDetailItem& item);
