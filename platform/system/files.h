// Files as a whole. Both raise EKorvanWarning with the path and the reason.
#pragma once
#include <QString>

QByteArray ReadWholeFile(const QString& file);
void WriteWholeFile(const QString& file, const QByteArray& content);  // all or nothing
