// What a form shows, as text: for testers who compare two versions of the program, and for tests.
#pragma once
#include <QString>
class TForm;

// a line for each field, button and page, by class and order; grids with all their rows
QString FormDump(const TForm& form);
// into "TestFiles" in the data folder, when the program was started with CREATETESTFILE
void CreateTestFileIfRequested(TForm& form);
