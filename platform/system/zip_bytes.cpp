#include "platform/system/zip_bytes.h"
#include <memory>
#include <zip.h>
#include <zlib.h>

using ZipSource = std::unique_ptr<zip_source_t, decltype(&zip_source_free)>;
using ZipArchive = std::unique_ptr<zip_t, decltype(&zip_discard)>;

static ZipSource ZipSourceOf(const QByteArray& bytes)
{
    ZipSource source(zip_source_buffer_create(bytes.constData(), size_t(bytes.size()), 0, nullptr), zip_source_free);
    if (!source)
        throw std::bad_alloc();
    return source;
}

static ZipArchive ZipArchiveIn(const ZipSource& source, int flags)
{
    ZipArchive archive(zip_open_from_source(source.get(), flags, nullptr), zip_discard);
    if (!archive)
        throw EZipError(EZipError::NoZip);
    zip_source_keep(source.get());  // the archive frees it too
    return archive;
}

QByteArray ZipOf(const TZipMember& member)
{
    constexpr time_t kAnyFixedTime = 1'000'000'000;
    constexpr int kFastest = 1;
    const QByteArray nothing;
    const ZipSource target = ZipSourceOf(nothing);
    ZipArchive archive = ZipArchiveIn(target, ZIP_TRUNCATE);
    ZipSource content = ZipSourceOf(member.content);
    if (zip_file_add(archive.get(), member.name.toUtf8(), content.get(), ZIP_FL_ENC_UTF_8) < 0)
        throw EZipError(EZipError::Unreadable);
    (void)content.release();
    zip_set_file_compression(archive.get(), 0, ZIP_CM_DEFLATE, kFastest);
    zip_file_set_mtime(archive.get(), 0, kAnyFixedTime, 0);
    if (zip_close(archive.get()) != 0)
        throw EZipError(EZipError::Unreadable);
    (void)archive.release();

    zip_stat_t written;
    if (zip_source_stat(target.get(), &written) != 0 || zip_source_open(target.get()) != 0)
        throw EZipError(EZipError::Unreadable);
    QByteArray zip(qsizetype(written.size), Qt::Uninitialized);
    const zip_int64_t read = zip_source_read(target.get(), zip.data(), written.size);
    zip_source_close(target.get());
    if (read != zip.size())
        throw EZipError(EZipError::Unreadable);
    return zip;
}

TZipMember OnlyMemberOf(const QByteArray& zip, qsizetype mostBytes)
{
    if (!zip.startsWith("PK"))
        throw EZipError(EZipError::NoZip);
    const ZipSource source = ZipSourceOf(zip);
    const ZipArchive archive = ZipArchiveIn(source, ZIP_RDONLY);
    if (zip_get_num_entries(archive.get(), 0) != 1)
        throw EZipError(EZipError::NotOneFile);
    const std::unique_ptr<zip_file_t, decltype(&zip_fclose)> file(zip_fopen_index(archive.get(), 0, 0), zip_fclose);
    if (!file)
        throw EZipError(EZipError::Unreadable);

    TZipMember member{QString::fromUtf8(zip_get_name(archive.get(), 0, 0)), {}};
    char block[64 * 1024];
    while (const zip_int64_t read = zip_fread(file.get(), block, sizeof block)) {
        if (read < 0)
            throw EZipError(EZipError::Unreadable);
        if (member.content.size() + read > mostBytes)
            throw EZipError(EZipError::TooLarge);
        member.content.append(block, qsizetype(read));
    }
    return member;
}

uint32_t Crc32(const QByteArray& bytes)
{
    return uint32_t(crc32(0, reinterpret_cast<const Bytef*>(bytes.constData()), uInt(bytes.size())));
}
