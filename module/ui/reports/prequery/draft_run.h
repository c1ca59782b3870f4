// A saved draft, run for the shell or the scheduler: nobody sees the report, its result goes into a file.
#pragma once
#include <QString>
#include <functional>
class TOnSorguForm;

enum TRaporCiktiTipi : int { rctExcel, rctPdf, rctWebReport };

// The pre-query form that `openProgram` has just opened. Raises "Rapor bulunamadı" when it opened none.
TOnSorguForm& OpenedPreQueryForm(const std::function<void()>& openProgram);

// Closes the form in the end. Raises, and writes no file, when the draft is refused or the report fails.
void RaporTaslagiCalistir(TOnSorguForm& form, int draft, TRaporCiktiTipi output, const QString& file);
