// What the module's documents do for an approval. They stand in higher layers, so they are asked by name.
#pragma once
#include <QString>
class TBasisClass;

namespace approval_documents {
inline constexpr const char* Library = "Fatura";
using PDFPath = QString(TBasisClass&, int row, int design);           // empty: the row has no document
using SendMailFromWorkFlowObject = void(TBasisClass&, int approval);  // the mail that was held back until the approval
using OnayBelgesiGoster = bool(TBasisClass&, int approval);           // false: it is no document of the module

constexpr bool Owns(int module) { return module == 1 || module == 40; }  // invoices and offers
}
