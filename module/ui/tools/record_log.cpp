#include "module/ui/tools/record_log.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/modules/module_table.h"
#include "module/core/sql/literals.h"
#include "platform/base/errors.h"
#include <QJsonDocument>
#include <QJsonObject>

GRID_FIELDS(TLogKaydi, GRID_FIELD(Tarih, .msg = -9512, .width = 150), GRID_FIELD(Kullanici, .msg = -1318, .width = 100),
    GRID_FIELD(Islem, .msg = -9522, .width = 90), GRID_FIELD(Yer, .msg = -9523, .width = 180),
    GRID_FIELD(Anahtar, .msg = -9511, .width = 200), GRID_FIELD(Program, .msg = -9515, .width = 160))
GRID_FIELDS(TLogAlani, GRID_FIELD(Alan, .msg = -9524, .width = 200), GRID_FIELD(Eski, .msg = -9525, .width = 260),
    GRID_FIELD(Yeni, .msg = -9526, .width = 260))

TKayitGecmisiFrm::TKayitGecmisiFrm(TComponent* owner)
    : TFormChild(owner, "KayitGecmisiFrm", {.tag = -9510, .width = 960, .height = 620})
{
    for (TKorEdit* number : {neModul__1.get(), neProgram__1.get()}) {
        number->TypeOfField = taInteger;
        number->SetText("1");  // sales invoices
    }
    TarihBas__1->SetDateTime(Today().addYears(-1));
    TarihBit__1->SetDateTime(Today());
    btnListele->SetKorButtonType(kbtnRefresh);
    grpKayit->SetHeight(164);
    Ayirac->SetHeight(8);
    grdAlan->SetHeight(200);
    grdKayit->BindToList(Kayitlar);
    grdAlan->BindToList(Alanlar);
    grdKayit->View().Cols(0).CanSort = false;  // newest first: the text of a date sorts by its day
    grdKayit->OnFocusedChanged = Method(this, &TKayitGecmisiFrm::grdKayitFocused);
}

// One condition for each table that holds a part of the program's records.
static QString TablesOf(TProgramNo program, const QStringList& key, QHash<QString, int>& captions)
{
    QStringList tables;
    TXQuery q;
    q.SQL.SetText(QString("SELECT * FROM KORVANLOG_MAPPING WHERE MODUL_NO=%1 AND PROGRAM_NO=%2")
                      .arg(program.module)
                      .arg(program.program));
    for (q.Open(); !q.Eof(); q.Next()) {
        const QString table = q.FieldByName("TABLENAME").AsString().toLower();
        QString condition = "TABLO=" + QuotedSQLStr(table);
        for (int column = 1, given = 0; column <= 5; column++) {
            const QString name = q.FieldByName(QString("COLUMN%1").arg(column)).AsString();
            const QString value = name.contains('=') ? name.section('=', 1)
                : name.isEmpty()                     ? QString()
                                                     : key.value(given++);
            if (!value.isEmpty())
                condition += QString(" AND KEY%1=").arg(column) + QuotedSQLStr(value);
        }
        captions[table] = q.FieldByName("BASLIK").AsInteger();
        tables += '(' + condition + ')';
    }
    return tables.join(" OR ");
}

void TKayitGecmisiFrm::Listele()
{
    const TProgramNo program{neModul__1->AsInteger(), neProgram__1->AsInteger()};
    QHash<QString, int> captions;
    const QString tables = TablesOf(program,
        cbRaporTipi->Checked() ? QStringList{txtKey1->Text().trimmed(), txtKey2->Text().trimmed()} : QStringList(),
        captions);
    if (tables.isEmpty())
        RaiseWarning(GetModuleMessageText(-9527));
    Kayitlar.clear();
    TXQuery q;
    q.SQL.SetText("SELECT TOP 5000 * FROM KORVANLOG WHERE TARIH>=" + SQLDateLiteral(TarihBas__1->DateTime())
        + " AND TARIH<" + SQLDateLiteral(TarihBit__1->DateTime().addDays(1)) + " AND (" + tables
        + ") ORDER BY SIRA DESC");
    for (q.Open(); !q.Eof(); q.Next()) {
        const auto text = [&](const char* name) { return q.FieldByName(name).AsString(); };
        static const QHash<QString, int> operations = {{"I", -9528}, {"U", -9529}, {"D", -9530}};
        const int caption = captions.value(text("TABLO"));
        const TProgramNo writer{q.FieldByName("MODNO").AsInteger(), q.FieldByName("PRGNO").AsInteger()};
        Kayitlar.push_back(std::make_unique<TLogKaydi>(TLogKaydi{
            .Tarih = q.FieldByName("TARIH").AsDateTime().toString("dd.MM.yyyy HH:mm:ss"),
            .Kullanici = text("KULLANICI"),
            .Islem = GetModuleMessageText(operations.value(text("ISLEM"))),
            .Yer =
                ((caption ? GetModuleMessageText(-caption) : text("TABLO").toUpper()) + ' ' + text("ETIKET")).trimmed(),
            .Anahtar = (text("KEY1") + ' ' + text("KEY2")).trimmed(),
            .Program = GetProgramName(writer),
            .Eski = text("ESKI"),
            .Yeni = text("YENI")}));
    }
    grdKayit->ApplyChanges();
    grdKayit->FocusRow(0);
    grdKayitFocused(nullptr);
}

static QString Shown(const QJsonValue& value)
{
    if (value.isDouble())
        return FormatAmount(value.toDouble());
    const QString text = value.toVariant().toString();
    const QDateTime date =
        text.size() == 19 && text[10] == 'T' ? QDateTime::fromString(text, Qt::ISODate) : QDateTime();
    return !date.isValid() ? text : date.time() == QTime(0, 0) ? DateText(date) : DateTimeText(date);
}

void TKayitGecmisiFrm::grdKayitFocused(TComponent*)
{
    Alanlar.clear();
    if (const auto* entry = grdKayit->GetItem<TLogKaydi>(grdKayit->FocusedRecord())) {
        const QJsonObject before = QJsonDocument::fromJson(entry->Eski.toUtf8()).object(),
                          after = QJsonDocument::fromJson(entry->Yeni.toUtf8()).object();
        for (const QString& name : before.isEmpty() ? after.keys() : before.keys())
            Alanlar.push_back(
                std::make_unique<TLogAlani>(TLogAlani{name.toUpper(), Shown(before[name]), Shown(after[name])}));
    }
    grdAlan->ApplyChanges();
}
