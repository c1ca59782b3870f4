// PDF files of e-documents on their way to the user. A run collects them in a folder from MakePdfPath; MergePdfFiles or
// PrintPdfFiles then hands them over and removes the folder. Failures raise EKorvanWarning.
#pragma once
#include <QString>

QString MakePdfPath();  // a new empty folder among the temporary files
// As name.pdf, or with a number behind the name when that is taken. Answers the path.
QString SaveEDocumentAsPdf(const QString& html, const QString& folder, const QString& name = {});

void MergePdfFiles(const QString& folder, const QString& into);  // in the order in which they were saved
enum class TPdfNames { Kept, Asked };
bool PrintPdfFiles(const QString& folder, TPdfNames names);  // false: the user gave up

QString SelectPdfFileName(const QString& proposal = {});  // both are empty when the user gave up
QString SelectFolderDialog(const QString& title);
QString FreeFileName(const QString& folder, const QString& name, const QString& extension);
void HandToHost(const QString& file, const char* verb);  // "open" or "print"
