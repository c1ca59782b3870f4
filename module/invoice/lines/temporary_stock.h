// The stock of lines that came with an e-document, and that nobody has matched yet.
#pragma once
#include <QString>
inline const QString kTemporaryStock = "EFATURA_STOK";
