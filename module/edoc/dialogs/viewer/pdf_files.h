// PDF files of e-documents on their way to the user. A run collects them in a folder from MakePdfPath; MergePdfFiles or
// PrintPdfFiles then hands them over and removes the folder. Failures raise EKorvanWarning.
#pragma once
#include "module/edoc/engine/showing/page_files.h"

void MergePdfFiles(const QString& folder, const QString& into);  // in the order in which they were saved
enum class TPdfNames { Kept, Asked };
bool PrintPdfFiles(const QString& folder, TPdfNames names);  // false: the user gave up

QString SelectPdfFileName(const QString& proposal = {});  // both are empty when the user gave up
QString SelectFolderDialog(const QString& title);
void TellSaved(const QString& file);                     // where the user finds it
void HandToHost(const QString& file, const char* verb);  // "open" or "print"
