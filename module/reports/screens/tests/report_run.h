// A report program, opened and run as its user does it, and the cells of its result.
#pragma once
#include "module/core/session/login.h"
#include "module/core/session/session.h"
#include "module/entry/main_data_module.h"
#include "module/ui/reports/prequery/draft_run.h"
#include "module/ui/reports/prequery/prequery_form.h"
#include "module/ui/reports/result/report_thread.h"
#include "platform/base/check.h"
#include "platform/database/test_database.h"

template <class Form> Form& OpenReport(int program)
{
    return dynamic_cast<Form&>(OpenedPreQueryForm([&] { TFaturaMainForm::Of(NeededSession()).Run(1, program); }));
}

inline TRaporForm& RunReport(TOnSorguForm& form)
{
    form.Event([&] { form.RaporBtn1->Click(); });
    TRaporForm& result = *form.ActiveRaporForm();
    result.WaitForReport();
    if (result.Thread()->ErrorOccurred)
        std::printf("%s\n", qPrintable(result.Thread()->ErrorMessage)), failures++;
    return result;
}

// These columns of every row below the titles, as they are shown: "A|1.200,00".
inline QStringList ReportRows(TRaporForm& result, std::initializer_list<int> columns)
{
    QStringList rows;
    for (int row = 2; row <= result.RaporBook->LastRow(); row++) {
        QStringList cells;
        for (const int col : columns)
            cells += result.RaporBook->GetFormatedTextRC(row, col).trimmed();
        rows += cells.join('|');
    }
    return rows;
}

#define CHECK_ROWS(found, ...) \
    do { \
        if (const QStringList shownRows = found; shownRows != QStringList{__VA_ARGS__}) \
            std::printf("%s:%d:\n%s\n", __FILE__, __LINE__, qPrintable(shownRows.join('\n'))), failures++; \
    } while (0)

inline void ChooseLine(TListBox& list, const QString& caption)  // and double-clicks it
{
    list.UserSelect(list.Items.IndexOf(caption));
    list.DblClick();
}
