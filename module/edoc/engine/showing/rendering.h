// An e-document as a page of HTML, and such a page as PDF. Whatever a page holds, it reaches neither files nor the
// network.
#pragma once
#include <QString>

enum TRenderKind : int { rkXml, rkResponse, rkInvoice, rkWaybill, rkReceiptAdvice, rkProducerReceipt };

QString StyleSheetFile(const QString& name);                 // "general.xslt", in the folder XSLT beside the program
QString DefaultStyleSheet(TRenderKind kind, bool isEArsiv);  // the file of ours; empty for rkXml

// With the sheet in that file; without one, with the sheet that the document brings. Where there is none or it fails,
// with ours. Raises EKorvanWarning for what is no e-document.
QString EDocumentHtml(const QByteArray& xml, const QString& styleSheetFile = {});
// The sender's page where ours was shown in its place, because its scripts have no safe place to run. It comes without
// them.
QString WithheldPage(const QByteArray& xml);
QString XmlAsHtml(const QByteArray& xml);  // the text itself

// A new file in the temporary folder. A failure goes into TBLEFATURALOG and raises EKorvanWarning.
QString HtmlToPdf(const QString& html);
