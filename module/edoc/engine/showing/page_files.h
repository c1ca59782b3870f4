// E-documents as PDF files. Failures raise EKorvanWarning.
#pragma once
#include <QString>

QString MakePdfPath();  // a new empty folder among the temporary files
// As name.pdf, or with a number after the name when that is taken. Answers the path.
QString SaveEDocumentAsPdf(const QString& html, const QString& folder, const QString& name = {});
QString FreeFileName(const QString& folder, const QString& name, const QString& extension);
