#include "platform/system/files.h"
#include "platform/base/errors.h"
#include "platform/system/whole_file.h"
#include <QSaveFile>
#include <QFile>
#include <zip.h>
#include <zlib.h>

QString WhyNotWritten(const QString& reason)
{
    const bool full = errno == ENOSPC || errno == EDQUOT || reason == qt_error_string(ENOSPC);
    if (full)
        return "Diskte yer kalmadı. Yer açıp yeniden deneyin.";
    return reason == qt_error_string(EACCES) ? "Bu klasöre yazma izniniz yok. Başka bir klasör seçin." : reason;
}

QByteArray ReadWholeFile(const QString& file)
{
    QFile in(file);
    if (!in.open(QIODevice::ReadOnly))
        RaiseWarning(file + ": " + in.errorString());
    return in.readAll();
}

QString WhyNotWhole(const QString& file, const std::function<void(QIODevice&)>& write)
{
    QSaveFile out(file);
    bool open = out.open(QIODevice::WriteOnly);
    if (open)
        write(out);
    // The end is still in a buffer, and commit() forgets whether that could be written.
    return open && out.flush() && out.commit() ? QString() : WhyNotWritten(out.errorString());
}

void WriteWholeFile(const QString& file, const QByteArray& content)
{
    if (const QString reason = WhyNotWhole(file, [&](QIODevice& out) { out.write(content); }); !reason.isEmpty())
        RaiseWarning(file + ": " + reason);
}

QByteArray ReadZipMember(const QString& file, const char* name)
{
    const std::unique_ptr<zip_t, void (*)(zip_t*)> archive(
        zip_open(QFile::encodeName(file), ZIP_RDONLY, nullptr), zip_discard);
    zip_file_t* member = archive ? zip_fopen(archive.get(), name, 0) : nullptr;
    QByteArray content;
    char block[65536];
    for (zip_int64_t read;
         member && content.size() <= MostUnpacked && (read = zip_fread(member, block, sizeof block)) > 0;)
        content.append(block, read);
    if (member)
        zip_fclose(member);
    if (content.size() > MostUnpacked)  // a small file may unpack to a thousand times its size
        RaiseWarning(QString("\"%1\" çok büyük.").arg(file));
    return content;
}

void WriteZipMember(const QString& file, const char* name, const QByteArray& content)
{
    zip_t* archive = zip_open(QFile::encodeName(file), 0, nullptr);
    zip_source_t* source = archive ? zip_source_buffer(archive, content.data(), size_t(content.size()), 0) : nullptr;
    if (source && zip_file_add(archive, name, source, ZIP_FL_OVERWRITE) >= 0 && zip_close(archive) == 0)
        return;
    zip_discard(archive);
    RaiseWarning(QString("\"%1\" yazılamadı.").arg(file));
}

QByteArray Uncompressed(const QByteArray& packed, qsizetype most)
{
    constexpr qsizetype length = 4;  // qCompress writes that of the content first
    z_stream stream{};
    if (packed.size() <= length || inflateInit(&stream) != Z_OK)
        return {};
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(packed.data() + length));
    stream.avail_in = uInt(packed.size() - length);
    QByteArray content;
    char block[65536];
    int state = Z_OK;
    while (state == Z_OK && content.size() <= most) {
        stream.next_out = reinterpret_cast<Bytef*>(block);
        stream.avail_out = sizeof block;
        state = inflate(&stream, Z_NO_FLUSH);
        content.append(block, qsizetype(sizeof block - stream.avail_out));
    }
    inflateEnd(&stream);
    return state == Z_STREAM_END && content.size() <= most ? content : QByteArray();
}
