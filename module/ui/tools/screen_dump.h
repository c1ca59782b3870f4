// What a form shows, as text: for testers who compare two versions of the program, and for tests.
#pragma once
#include <QString>
class TForm;

QString FormDump(const TForm& form);                    // a line for each field, button and page, by class and order; grids with all their rows
void CreateTestFileIfRequested(TForm& form);            // into "TestFiles" in the data folder, when the program was started with CREATETESTFILE
