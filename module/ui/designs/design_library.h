// The exports of the design library, for every family of documents. `module` is the DIZAYNTIPI of the designs.
// Failures are raised as EKorvanWarning, a fault of a design with its name and line.
#pragma once
#include "module/ui/designs/design_data.h"
#include <functional>
class TBasisClass;

inline const QString kDesignLibrary = "FaturaDizayn";

// Shows the preview; where nobody could see it, or a printer was named, prints at once. False: no design was chosen.
using TDizaynBasim = bool(TBasisClass&, int module, const TDesignData&);
using TDizaynBasimWithStream = QString(TBasisClass&, int module, const TDesignData&);  // the pages as plain text
// These two answer the path of the PDF.
using TDizaynBasimWithStreamPDF = QString(TBasisClass&, int module, const TDesignData&, const QString& file);
using TEPostaBasimWithPDF = QString(TBasisClass&, int module, const TDesignData&, int design, const QString& folder);
using TEPostaBasim = QString(TBasisClass&, int module, const TDesignData&, int design);  // HTML
// GetDizaynSahaValuesEFatraXML, EIrsaliyeXML, EArsivXML, EArsivInternetXML, EMustahsilXML: a line
// "tag#line#level#group#$value" for each value that the design gives an e-document. EFatraApiXML and EIrsApiXML name no
// design.
using TGetDizaynSahaValues = void(
    TBasisClass&, int module, const TDesignData&, bool customerDesign, const QString& name, QString& values);
using TGetDizaynSahaValuesApi = void(TBasisClass&, int module, const TDesignData&, QString& values);
// For this thread's next document: GlobalDizaynNumarasiAktar(int), GlobalPrinterIndexAktar(int),
// KantarAyarla(int, const QString& plate).

// Between TopluBasimYapiliyor() and TopluBasimBitti() the documents of a thread are collected, and the design is asked
// for once. They then go out as one job.
class TBulkPrint {
public:
    TBulkPrint();
    ~TBulkPrint();  // drops what was not finished
    TBulkPrint(const TBulkPrint&) = delete;
    void Pause(const std::function<void()>& work);  // what is printed during the work is no part of the job
    bool Finish(const QString& pdfFile = {});       // without a file as TDizaynBasim does; false: nothing went out
};

// As TDizaynBasim. Design -1: the user is asked where there are several. Raises when there is no library.
bool PrintWithDesign(int module, const TDesignData& data, int design = -1);

// The labels of warehouses have a library of their own, which a company may replace: its export "DepoBasim".
inline const QString kDepotPrintLibrary = "DepoDizayn";
inline constexpr int kLabelDesigns = 24;
using TDepoBasim = bool(TBasisClass&, const TDesignData& label);
bool DepoBasimCagir(const TDesignData& label);  // false: it was not printed. Raises when there is no library

// Cheques, notes and their slips have a library that reads them itself; `table` is MCEK or another of the four. In it
// slips have a numbering of their own: 1 received, 2 given.
inline const QString kChequeDesignLibrary = "CekSenetDizayn";
inline constexpr int kPaperDesigns = 12, kSlipDesigns = 16;
using TCekSenetBasim = bool(TBasisClass&, int module, const QString& table, int count, const QString& number);
using TBordroBasim = bool(TBasisClass&, int module, const QString& table, const QString& slip, int kind);
// `EPostaBasim` gives HTML, the other the path of a PDF.
using TBordroEPostaBasim = void(
    TBasisClass&, int module, const QString& table, const QString& slip, int kind, int design, QString& body);
using TBordroEPostaBasimWithPDF = void(TBasisClass&, int module, const QString& table, const QString& slip, int kind,
    int design, const QString& folder, QString& body);

// The labels of a document that went to a carrier: one for each parcel. `kind` is its FTIRSIP.
inline const QString kCargoDesignLibrary = "KargoDizayn";
inline constexpr int kCargoDesigns = 49;
using TKargoBasim = bool(TBasisClass&, int module, QChar kind, const QString& customer, const QString& number);
