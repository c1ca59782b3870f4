// Barcodes as shapes, sharp at any resolution.
#pragma once
#include "platform/printing/page.h"

enum class TBarcodeKind : uint8_t { Code128, Code39, Ean13, Ean8, Qr, DataMatrix };

// Bars fill the area; a square code is as large as fits, at its upper left. The quiet zone around is the caller's.
// Raises when the kind cannot hold the text. An empty text places nothing.
void PlaceBarcode(TPage& page, const TPageRect& area, TBarcodeKind kind, const QString& text);
QByteArray SquareCodePicture(const QString& text);  // a QR code as PNG, for pages that are not ours
