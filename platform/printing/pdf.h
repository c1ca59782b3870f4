// PDF files. Every routine raises EKorvanWarning with the reason when it fails, and then leaves no half file: a file
// that stood at the path stays as it was.
#pragma once
#include "platform/printing/page.h"
#include <span>

QByteArray PdfOf(std::span<const TPage> pages, const QString& title = {});  // fonts embedded, text searchable
void WritePdf(std::span<const TPage> pages, const QString& file, const QString& title = {});

void MergePdfs(const QStringList& files, const QString& into);
// AES-256; the password opens it for reading and printing. `into` may be the file itself.
void ProtectPdf(const QString& file, const QString& password, const QString& into);
