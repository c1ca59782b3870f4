// An e-document as a page of HTML, and such a page as PDF.
#pragma once
#include <QString>

enum TRenderKind : int { rkXml, rkResponse, rkInvoice, rkWaybill, rkReceiptAdvice, rkProducerReceipt };

QString StyleSheetFile(const QString& name);                 // "general.xslt", in the folder XSLT beside the program
QString DefaultStyleSheet(TRenderKind kind, bool isEArsiv);  // the file of ours; empty for rkXml

// With the sheet in that file; without one, with the sheet that the document brings. Where there is none or it fails,
// with ours. Whatever the page holds, it reaches neither files nor the network. Raises EKorvanWarning for what is no
// e-document.
QString EDocumentHtml(const QByteArray& xml, const QString& styleSheetFile = {});

QString HtmlToPdf(const QString& html);  // a new file in the temporary folder; raises EKorvanWarning with the reason
