#include "platform/base/check.h"
#include "platform/base/errors.h"
#include "platform/system/files.h"
#include "platform/system/office.h"
#include "platform/system/paths.h"
#include "platform/system/workbook.h"
#include "platform/system/workbook_reader.h"
#include <QDateTime>
#include <QDir>
#include <QFile>
#include <QTemporaryDir>
#include <csignal>
#include <sys/resource.h>

static QString Written(const char* name, const QByteArray& bytes)
{
    const QString path = NewTempFile(name);
    QFile file(path);
    CHECK(file.open(QIODevice::WriteOnly) && file.write(bytes) == bytes.size());
    return path;
}

// What fits into a buffer fails as late as its end: the caller hears of it all the same, and the file of before stays.
static void NoRoomForASmallFile()
{
    const QString file = NewTempFile("liste.txt");
    WriteWholeFile(file, "before");
    rlimit usual{};
    CHECK(getrlimit(RLIMIT_FSIZE, &usual) == 0 && std::signal(SIGXFSZ, SIG_IGN) != SIG_ERR);
    const rlimit nothing{0, usual.rlim_max};
    CHECK(setrlimit(RLIMIT_FSIZE, &nothing) == 0);
    CHECK_RAISES(EKorvanWarning, WriteWholeFile(file, "after"));
    CHECK_RAISES(EKorvanWarning, WriteTextTable(file, {.columns = {{"Ad"}}, .rows = 0, .value = {}}, {}));
    CHECK(setrlimit(RLIMIT_FSIZE, &usual) == 0 && ReadWholeFile(file) == "before");
}

// LibreOffice as it stands on a computer where only its part for letters was installed.
static void OfficeWithoutWorkbooks()
{
    const QTemporaryDir office;
    const QDir folder(office.path());
    CHECK(folder.mkpath("program") && folder.mkpath("bin"));
    for (const char* name : {"program/soffice", "program/libswlo.so"}) {
        QFile file(folder.filePath(name));
        CHECK(file.open(QIODevice::WriteOnly) && file.setPermissions(QFile::ReadOwner | QFile::ExeOwner));
    }
    CHECK(QFile::link(folder.filePath("program/soffice"), folder.filePath("bin/soffice")));
    const QByteArray path = qgetenv("PATH");
    qputenv("PATH", folder.filePath("bin").toUtf8());
    CHECK(OfficeWrites("docx") && !OfficeWrites("xlsx") && !OfficeWrites("xls"));
    CHECK(QFile::copy(folder.filePath("program/libswlo.so"), folder.filePath("program/libsclo.so")));
    CHECK(OfficeWrites("xlsx"));
    qputenv("PATH", path);
}

// A cell holds a number; what its user typed and sees, its format tells.
static void NumbersAsTheyAreShown()
{
    const struct {
        QByteArray format;
        double number;
        QVariant read;
    } cases[] = {{"00000", 42, "00042"}, {"00000", 123456, "123456"}, {"00000", 4.5, 4.5}, {"00000", -7, -7.0},
        {"0%", 0.1, 10.0}, {"0.00%;[Red]-0.00%", -0.29, -29.0}, {"0&quot; %&quot;", 10, 10.0}, {"0\\%", 10, 10.0},
        {"_-* #,##0.00\\ _Y_T_L_-", 100, 100.0}, {"[$-41F]d mmmm yyyy", 46058, QDate(2026, 2, 5).startOfDay()}};
    const QString file = NewTempFile("sayilar.xlsx");
    constexpr char styles[] = "xl/styles.xml";
    const auto read = [&] { return ReadWorkbook(file)[0].rows[1]; };
    for (const auto& each : cases) {
        WriteWorkbook(file,
            {.name = "Stoklar", .columns = {{"Kod", 64, 1}, {"Miktar"}}, .rows = 1, .value = [&](int, int) {
                 return QVariant(each.number);
             }});
        const QByteArray written = ReadZipMember(file, styles);
        WriteZipMember(file, styles, QByteArray(written).replace("#,##0.0", each.format));
        CHECK(read() == QVariantList({each.read, each.number}));
        WriteZipMember(file, styles, QByteArray(written).replace("<xf numFmtId=\"164\"", "<xf numFmtId=\"10\""));
        CHECK(read() == QVariantList({QString::number(each.number * 100).toDouble(), each.number}));  // its own format
    }
}

int main()
{
    // What the program writes it reads again.
    const QVariant cells[2][4] = {{"Çelik \"vida\" & <somun>", 12.5, QDateTime(QDate(2026, 2, 5), QTime(0, 0)), true},
        {QVariant(), -3, QVariant(), false}};
    const QString book = NewTempFile("tablo.xlsx");
    WriteWorkbook(book,
        {.name = "Stoklar",
            .columns = {{"Ad"}, {"Miktar"}, {"Tarih"}, {"Seç"}},
            .rows = 2,
            .value = [&](int row, int column) { return cells[row][column]; }});
    const auto sheets = ReadWorkbook(book);
    CHECK(sheets.size() == 1 && sheets[0].name == "Stoklar" && sheets[0].rows.size() == 3);
    CHECK(sheets[0].rows[0].value(1) == "Miktar" && sheets[0].rows[1].value(0) == cells[0][0]
        && sheets[0].rows[1].value(1) == 12.5);
    CHECK(sheets[0].rows[1].value(2) == cells[0][2] && !sheets[0].rows[2].value(0).isValid()
        && sheets[0].rows[2].value(1) == -3);

    // Windows lend their titles to sheets.
    for (const auto& [title, name] : {std::pair{"Müşteri/Satıcı Havale", "Müşteri Satıcı Havale"},
             {"Hızlı Ödeme { Kasa: 00 [TL] }", "Hızlı Ödeme { Kasa 00 TL }"},
             {"'Döviz' kurları: bugün, yarın ve öbür gün", "Döviz kurları bugün, yarın ve ö"}, {"/", "Liste"}}) {
        WriteWorkbook(book, {.name = title, .columns = {{"Ad"}}, .rows = 0, .value = {}});
        CHECK(ReadWorkbook(book)[0].name == name);
    }

    // A full disk is called so, whatever the library says.
    const QTemporaryDir full;
    CHECK(QFile::link("/dev/full", full.filePath("dolu.xlsx")));
    try {
        WriteWorkbook(full.filePath("dolu.xlsx"), {.name = "Stoklar", .columns = {{"Ad"}}, .rows = 0, .value = {}});
        CHECK(!"a workbook on a full disk");
    } catch (const EKorvanWarning& warning) {
        CHECK(QString(warning.what()).contains("Diskte yer kalmadı"));
    }

    const auto text = ReadWorkbook(Written("a.csv", "Kod;Ad\r\nA1;\"iki; \"\"satır\"\"\nlı\"\r\n;son"))[0].rows;
    CHECK(text.size() == 3 && text[1] == QVariantList({"A1", "iki; \"satır\"\nlı"}) && !text[2][0].isValid()
        && text[2][1] == "son");
    CHECK(ReadWorkbook(Written("eski.txt", "Kod\tAd\nA\t\xDE\xFDk"))[0].rows[1][1] == "Şık");
    CHECK_RAISES(EKorvanWarning, ReadWorkbook(Written("bozuk.xls", QByteArray("\xD0\xCF\x11\xE0\0\0\0\0", 8))));
    CHECK_RAISES(EKorvanWarning, ReadWorkbook("/yok/boyle/bir.xlsx"));
    NumbersAsTheyAreShown();
    OfficeWithoutWorkbooks();
    NoRoomForASmallFile();
    return failures;
}
