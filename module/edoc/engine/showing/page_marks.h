// What is added to the page of an e-document before it is shown or printed.
#pragma once
#include <QString>

enum class TWatermark { None, Draft, Cancelled, Objected, Rejected };
TWatermark WatermarkOfEArchive(int key, bool draft);
TWatermark WatermarkOf(bool draft, bool approved);  // of the other kinds

QString AdaptedPage(QString html, TWatermark mark);

// One sender's sheet gives its positions without units. The setting EFATURA/YERLESIMDUZELT holds his tax number.
bool NeedsLayoutFix(int invoiceKey);
QString WithLayoutFix(QString html);
