// Merges and encrypts PDF files with qpdf. Both routines hand WriteMade a function that opens the
// sources and returns the new bytes, and the path is written after that function has returned, so
// input and output may be the same file. The macro must come before the qpdf headers to take
// effect.
#define POINTERHOLDER_TRANSITION 4  // the library's standard pointers
#include "platform/base/errors.h"
#include "platform/printing/pdf.h"
#include "platform/system/files.h"
#include <QUuid>
#include <qpdf/QPDFPageDocumentHelper.hh>
#include <qpdf/QPDFWriter.hh>

namespace {
std::shared_ptr<QPDF> Open(const QString& file)
{
    auto pdf = QPDF::create();
    pdf->setSuppressWarnings(true);
    pdf->processFile(file.toUtf8().constData());
    return pdf;
}

// The memory output must be chosen before write, and the bytes are copied out of qpdf's buffer.
QByteArray Written(QPDFWriter& writer)
{
    writer.setOutputMemory();
    writer.write();
    const auto buffer = writer.getBufferSharedPointer();
    return {reinterpret_cast<const char*>(buffer->getBuffer()), qsizetype(buffer->getSize())};
}

void WriteMade(const QString& into, const std::function<QByteArray()>& make)
{
    QByteArray made;
    try {
        // Whatever qpdf throws becomes a warning here, before the path is touched.
        made = make();
    } catch (const std::exception& error) {
        RaiseWarning(QString("PDF: ") + error.what());
    }
    WriteWholeFile(into, made);
}
}

void MergePdfs(const QStringList& files, const QString& into)
{
    WriteMade(into, [&] {
        std::vector<std::shared_ptr<QPDF>> sources;  // their streams are read when the whole is written
        QPDF whole;
        whole.emptyPDF();
        // The false given to addPage appends, so the pages follow the order of the list.
        for (const QString& file : files)
            for (const auto& page : QPDFPageDocumentHelper(*sources.emplace_back(Open(file))).getAllPages())
                QPDFPageDocumentHelper(whole).addPage(page, false);
        QPDFWriter writer(whole);
        return Written(writer);
    });
}

void ProtectPdf(const QString& file, const QString& password, const QString& into)
{
    WriteMade(into, [&] {
        const auto pdf = Open(file);
        QPDFWriter writer(*pdf);
        const QByteArray owner = QUuid::createUuid().toByteArray();  // nobody may change it
        writer.setR6EncryptionParameters(password.toUtf8().constData(), owner.constData(), /*accessibility*/ true,
            /*extract*/ false, /*assemble*/ false, /*annotate*/ false, /*fill forms*/ false, /*modify*/ false,
            qpdf_r3p_full, /*metadata*/ true);
        return Written(writer);
    });
}
