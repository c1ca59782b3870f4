/*
 * Merges records kept in memory into a Word template. The caller declares columns, appends
 * records, fills the last one and names the template; Merge then checks all this, has the document
 * written, gives it to the Host if there is one, and logs the outcome if that is wanted. Wrong use
 * or a missing template raises EMailMergeError.
 */
#include "module/banking/engine/transfer_print/mail_merge.h"
#include "module/banking/engine/transfer_print/transfer_print.h"
#include "module/core/messages/catalogue.h"
#include "module/core/settings/switches.h"
#include "module/ui/mail/send.h"
#include "module/ui/reports/result/print_log.h"
#include "platform/system/office.h"
#include "platform/system/word_merge.h"
#include "platform/ui/questions.h"
#include <QFileInfo>
#include <QTemporaryDir>

bool NamesItsFolder(const QString& file)
{
    // The length is tested first because file[1] needs two characters; a shorter name passes here
    // and is left to the test for an existing file.
    return file.size() < 2 || file[1] == ':' || file.startsWith("\\\\") || file.startsWith('/');
}

void TMailMerge::Clear()
{
    // The document of the last merge is kept, so WordDocument can still be asked for it.
    columns.clear();
    records.clear();
    documentName.clear();
    OnlyOneCopy = false;
}

void TMailMerge::SetColumns(const QString& names)
{
    for (const QString& name : names.split(';', Qt::SkipEmptyParts))
        columns += name.trimmed();
}

void TMailMerge::Append()
{
    if (columns.isEmpty())
        throw EMailMergeError(Msg(37, 1953, "The merge has no columns"));
    // One empty text for each column declared so far.
    records.emplace_back(columns.size());
}

qsizetype TMailMerge::PlaceOf(const QString& column) const
{
    for (qsizetype i = 0; i < columns.size(); i++)
        if (columns[i].compare(column, Qt::CaseInsensitive) == 0)
            return i;
    // Throws where a search might give -1, so callers can use the place as an index at once.
    throw EMailMergeError("Kolon ismi bulunamadı: " + column);
}

void TMailMerge::NeedRecord() const
{
    if (records.empty())
        throw EMailMergeError(Msg(-1429, "No such record"));
}

void TMailMerge::SetFieldValue(const QString& FieldName, const QString& Value)
{
    NeedRecord();
    QStringList& record = records.back();
    // Columns may have been added since the record was appended.
    record.resize(columns.size());
    record[PlaceOf(FieldName)] = Value;
}

QString TMailMerge::GetFieldValue(const QString& FieldName) const
{
    NeedRecord();
    return records.back().value(PlaceOf(FieldName));
}

void TMailMerge::SetDocumentName(const QString& file)
{
    if (!NamesItsFolder(file))
        throw EMailMergeError(QString("\"%1\" şablon ismini bulunduğu dizinle birlikte giriniz.").arg(file));
    if (!QFileInfo(file).isFile())
        throw EMailMergeError("Şablon ismi bulunamadı: " + file);
    documentName = file;
}

QString TMailMerge::WordDocument() const
{
    if (merged.isEmpty())
        throw EMailMergeError(Msg(37, 1956, "Nothing has been merged yet"));
    return merged;
}

void TMailMerge::InternalMerge()
{
    // Cleared first: after a failed merge WordDocument must not hand out the file of an earlier
    // one.
    merged.clear();
    if (documentName.isEmpty())
        throw EMailMergeError(Msg(37, 1954, "No template was named"));
    if (records.empty())
        throw EMailMergeError(Msg(37, 1955, "There is no record to merge"));
    if (ColumnCount() > 100)
        throw EMailMergeError(
            QString("En çok 100 saha desteklenmektedir. Şu anki saha sayısı:= %1").arg(ColumnCount()));
    // Goes with its contents on return, so only the converted template is put there, not the
    // result.
    const QTemporaryDir work;
    const bool oldFormat = documentName.endsWith(".doc", Qt::CaseInsensitive);
    const QString document = oldFormat ? ConvertWithOffice(documentName, "docx", work.path()) : documentName;
    if (document.isEmpty())
        throw EMailMergeError(Msg(34725, "A .doc template needs LibreOffice"));
    const QString result = NewAttachmentPath(QFileInfo(documentName).completeBaseName() + ".docx");
    // Gathers each field the template asks for once, in the spelling of its declaration.
    QStringList used;
    const auto value = [&](int record, const QString& field) {
        const qsizetype place = PlaceOf(field);
        if (!used.contains(columns[place]))
            used += columns[place];
        return records[size_t(record)].value(place);
    };
    MergeWordDocument(document, {RecordCount(), value, OnlyOneCopy && RecordCount() > 1}, result);
    // The fields are known only after the merge. If Kontrol throws, merged stays empty and the
    // result is not delivered.
    if (Kontrol)
        Kontrol(used);
    merged = result;
}

void TMailMerge::WriteLog(const QString& error) const
{
    if (LogTutulsun && !Key.isEmpty())
        WriteDznBasimLog({.key = Key, .printer = Sablon, .error = error, .designType = kMergedDesigns, .copies = 0});
}

void TMailMerge::Merge()
{
    try {
        InternalMerge();
        if (Host)
            Host->Deliver(merged, IsWebStyleDesktop() ? "download" : "open");
    } catch (const std::exception& error) {
        // A failed delivery is logged as well; the caller still gets the exception.
        WriteLog(QString::fromUtf8(error.what()));
        throw;
    }
    WriteLog({});
}
