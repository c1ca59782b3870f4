// The lists of stored e-documents, a row for each: what their codes are called, their columns, and their statements.
// A list shows texts, so that it is sorted, filtered and exported as it is read.
#pragma once
#include "module/edoc/engine/records/list_sql.h"
#include "platform/base/value_types.h"
#include <vector>

struct TDocumentListKind {
    bool waybills = false, received = false;
};

struct TCodeText {
    QString code, text;
};
using TCodeTexts = std::vector<TCodeText>;
TCodeTexts ScenarioTexts(bool waybills);
TCodeTexts AnswerStateTexts(bool waybills);  // by what EFATDURUM and EIRSDURUM answer

struct TListColumn {
    const char* field;
    QString title;
    int width = 100;
    TNDSType nds = ndstNone;
    bool visible = true;
};
std::vector<TListColumn> DocumentListColumns(TDocumentListKind kind);
std::vector<TListColumn> DocumentLineColumns(TDocumentListKind kind);
std::vector<TListColumn> DocumentTaxColumns();

// The choices of the filter are codes. With `withLines` a document comes once for each of its lines.
QString DocumentListStatement(const TEFatKisit& filter, bool withLines = false);
QString DocumentLinesStatement(TDocumentListKind kind, int headerKey);
QString DocumentTaxesStatement(int headerKey);
