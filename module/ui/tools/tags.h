// Tags that users give to records and programs, to find them again.
#pragma once
#include "module/core/session/session_state.h"
#include "module/core/sql/questions.h"
#include <QStringList>

enum TKorvanTagType : uint8_t { nttData, nttMenu };  // on a record, on the program itself

struct TKorvanTagDetailItem {  // what carries the tags
    TProgramNo program;
    TKorvanTagType TagType = nttData;
    QStringList key;             // of the record, or the caption of the program
    QString TaggedData() const;  // as it is stored
    QString ParamVal() const;    // the same for people to read
};

struct TKorvanTag {  // a text is stored once, whatever carries it; its case does not count
    QString TagValue;
    // Once, however often it is saved; with the tables in which the program's records lie.
    void SaveOrUpdate(const TKorvanTagDetailItem& item) const;
    void Delete(const TKorvanTagDetailItem& item) const;  // a tag that nothing carries any more goes with it
};

struct TKorvanTagList {  // in the order of the alphabet
    static QStringList GetTags(const TKorvanTagDetailItem& item);
    static TQuestion<bool> HasTags(const TKorvanTagDetailItem& item);
    static QStringList GetTags();                          // of the whole company, for completion
    static void Delete(const TKorvanTagDetailItem& item);  // all that it carries, with its record
};

// Shows and changes them. A user who may not see the program is told so.
void ShowTagWizard(const TKorvanTagDetailItem& item);
