/*
 * Lists the logged changes of one program's records between two dates and, for the focused change,
 * the old and new value of each field. The constructor offers only logged programs that the user
 * may view. Listele turns the chosen program and keys into conditions through TablesOf and fills
 * Kayitlar; focusing a row parses its JSON into Alanlar. ApplyLinkValues is the way in from a link
 * and ends in Listele too.
 */
#include "module/ui/tools/record_log.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/modules/module_table.h"
#include "module/core/rights/program_rights.h"
#include "module/core/sql/literals.h"
#include "module/data/writing/deleted_records.h"
#include "platform/base/errors.h"
#include <QJsonDocument>
#include <QJsonObject>

// Eski and Yeni are also kept in each row but have no column here: they hold the raw JSON that
// grdKayitFocused takes apart.
GRID_FIELDS(TLogKaydi, GRID_FIELD(Tarih, .msg = -9512, .width = 150), GRID_FIELD(Kullanici, .msg = -1318, .width = 100),
    GRID_FIELD(Islem, .msg = -9522, .width = 90), GRID_FIELD(Yer, .msg = -9523, .width = 180),
    GRID_FIELD(Anahtar, .msg = -9511, .width = 200), GRID_FIELD(Program, .msg = -9515, .width = 160))
GRID_FIELDS(TLogAlani, GRID_FIELD(Alan, .msg = -9524, .width = 200), GRID_FIELD(Eski, .msg = -9525, .width = 260),
    GRID_FIELD(Yeni, .msg = -9526, .width = 260))

TKayitGecmisiFrm::TKayitGecmisiFrm(TComponent* owner)
    : TFormChild(owner, "KayitGecmisiFrm", {.tag = -9510, .width = 960, .height = 620})
{
    cbProgram->SetStyle(csDropDownList);
    TXQuery logged;
    for (logged.RecSQL("SELECT DISTINCT MODUL_NO, PROGRAM_NO FROM KORVANLOG_MAPPING ORDER BY 1, 2"); !logged.Eof();
         logged.Next()) {
        const int module = logged.Fields(0).AsInteger(), program = logged.Fields(1).AsInteger();
        if (!CheckDateLockForDate({module, program}, poView))
            continue;
        // Each entry is added together with its item in cbProgram, so the same index serves both.
        // Sorting or skipping in only one of them would list the wrong program.
        programs.emplace_back(module, program);
        const QString name = GetProgramName({module, program}).remove('&');
        // A program without a name appears by its numbers, such as 27/99.
        cbProgram->Items.Add(name.isEmpty() ? QString("%1/%2").arg(module).arg(program) : name);
    }
    cbProgram->SetItemIndex(0);
    TarihBas__1->SetDateTime(Today().addYears(-1));
    TarihBit__1->SetDateTime(Today());
    btnListele->SetKorButtonType(kbtnRefresh);
    grpKayit->SetHeight(164);
    Ayirac->SetHeight(8);
    grdAlan->SetHeight(200);
    grdKayit->BindToList(Kayitlar);
    grdAlan->BindToList(Alanlar);
    // As text, 01.02.2024 would come before 02.01.2023.
    grdKayit->View().Cols(0).CanSort = false;  // newest first: the text of a date sorts by its day
    grdKayit->OnFocusedChanged = Method(this, &TKayitGecmisiFrm::grdKayitFocused);
}

// One condition for each table that holds a part of the program's records.
static QString TablesOf(TProgramNo program, const QStringList& key, QHash<QString, int>& captions)
{
    // Gives the part of the WHERE clause that picks the tables, such as (TABLO='a' AND KEY1='X')
    // OR (TABLO='b').
    QStringList tables;
    TXQuery q;
    q.SQL.SetText(QString("SELECT * FROM KORVANLOG_MAPPING WHERE MODUL_NO=%1 AND PROGRAM_NO=%2")
                      .arg(program.module)
                      .arg(program.program));
    for (q.Open(); !q.Eof(); q.Next()) {
        const QString table = q.FieldByName("TABLENAME").AsString().toLower();
        QString condition = "TABLO=" + QuotedSQLStr(table);
        // A column written as NAME=value has a fixed value; the others take the user's keys in
        // turn. With COLUMN1 as TIP=1, COLUMN2 as NO and the key A5 this gives KEY1='1' AND
        // KEY2='A5'. A key left blank adds no condition but still uses up its turn.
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
    // Empty when the program has no mapping, which Listele answers with a warning.
    return tables.join(" OR ");
}

// Links name the program by its numbers.
void TKayitGecmisiFrm::ApplyLinkValues(const std::vector<TControlValue>& values)
{
    // A value missing from the link counts as 0.
    const auto number = [&](const char* name) {
        const auto found = std::ranges::find(values, QString(name), &TControlValue::Name);
        return found == values.end() ? 0 : found->Value.toInt();
    };
    const auto named = std::ranges::find(programs, std::pair(number("neModul__1"), number("neProgram__1")));
    // A program that is unknown or not open to this user is not in the list. The index -1 then
    // makes Listele search for 0/0 instead of the program chosen before.
    cbProgram->SetItemIndex(named == programs.end() ? -1 : int(named - programs.begin()));
    Listele();
}

void TKayitGecmisiFrm::Listele()
{
    const int chosen = cbProgram->ItemIndex();
    const auto [module, number] = chosen < 0 ? std::pair(0, 0) : programs[size_t(chosen)];
    const TProgramNo program{module, number};
    QHash<QString, int> captions;
    // The keys count only while the box is ticked; otherwise all records of the program are
    // listed.
    const QString tables = TablesOf(program,
        cbRaporTipi->Checked() ? QStringList{txtKey1->Text().trimmed(), txtKey2->Text().trimmed()} : QStringList(),
        captions);
    if (tables.isEmpty())
        RaiseWarning(GetModuleMessageText(-9527));
    Kayitlar.clear();
    TXQuery q;
    q.Execute(PurgeChanges);
    // The end is the start of the following day, so changes made during the last day are included.
    // The brackets around the tables are needed because OR binds more weakly than AND; without
    // them the dates would limit only the first table.
    q.SQL.SetText("SELECT TOP 5000 * FROM KORVANLOG WHERE TARIH>=" + SQLDateLiteral(TarihBas__1->DateTime())
        + " AND TARIH<" + SQLDateLiteral(TarihBit__1->DateTime().addDays(1)) + " AND (" + tables
        + ") ORDER BY SIRA DESC");
    for (q.Open(); !q.Eof(); q.Next()) {
        const auto text = [&](const char* name) { return q.FieldByName(name).AsString(); };
        static const QHash<QString, int> operations = {{"I", -9528}, {"U", -9529}, {"D", -9530}};
        // 0 when the mapping has no caption; the name of the table is shown instead. Captions are
        // stored as positive numbers and negated for the message.
        const int caption = captions.value(text("TABLO"));
        // The program that wrote the change, which need not be the one chosen above.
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
    // Called directly, so that the lower grid is filled or emptied without relying on the focus
    // having moved.
    grdKayitFocused(nullptr);
}

static QString Shown(const QJsonValue& value)
{
    if (value.isDouble())
        return FormatAmount(value.toDouble());
    // A field missing on one side gives an empty text, as the old value of a new record does.
    const QString text = value.toVariant().toString();
    // Only text in the exact form 2024-03-05T14:30:00 is tried as a date; the length is tested
    // first, so position 10 exists. At midnight just the day is shown.
    const QDateTime date =
        text.size() == 19 && text[10] == 'T' ? QDateTime::fromString(text, Qt::ISODate) : QDateTime();
    return !date.isValid() ? text : date.time() == QTime(0, 0) ? DateText(date) : DateTimeText(date);
}

// As the forms call a column. Those that no form shows keep their names.
static QString FieldTitle(const QString& column)
{
    // Names must be in upper case, which the caller sees to. Different tables name the same thing
    // differently, so several names can share a title.
    static const QHash<QString, int> titles = {{"FATIRS_NO", 1580}, {"FISNO", 1580}, {"GIB_FATIRS_NO", 9755},
        {"CARI_KODU", 943}, {"CARI_KOD", 943}, {"STHAR_ACIKLAMA", 943}, {"CARI_ISIM", 1122}, {"CARI_KOD2", 2682},
        {"TARIH", 503}, {"STHAR_TARIH", 503}, {"TIPI", 530}, {"ACIKLAMA", 509}, {"KOD1", 728}, {"KOD2", 729},
        {"STHAR_KOD1", 728}, {"STHAR_KOD2", 729}, {"BRUTTUTAR", 820}, {"SAT_ISKT", 821}, {"MFAZ_ISKT", 511},
        {"GEN_ISK1T", 708}, {"GEN_ISK2T", 710}, {"GEN_ISK3T", 712}, {"GEN_ISK1O", 2950}, {"GEN_ISK2O", 2951},
        {"GEN_ISK3O", 2952}, {"FAT_ALTM1", 717}, {"FAT_ALTM2", 721}, {"FAT_ALTM3", 5077}, {"KDV", 1650},
        {"GENELTOPLAM", 824}, {"YUVARLAMA", 1813}, {"OTV", 3102}, {"TOPLAM_MIK", 997}, {"ODEMEGUNU", 924},
        {"ODEMETARIHI", 521}, {"SIPARIS_TEST", 519}, {"STHAR_TESTAR", 519}, {"DOVIZTIP", 513}, {"DOVIZTUT", 1133},
        {"KS_KODU", 976}, {"PLA_KODU", 518}, {"PLASIYER_KODU", 518}, {"PROJE_KODU", 1588}, {"KOSULKODU", 1907},
        {"SUBE_KODU", 9245}, {"KDV_DAHILMI", 9764}, {"STOK_KODU", 500}, {"STHAR_GCMIK", 501}, {"STHAR_MALFISK", 2037},
        {"STHAR_BF", 933}, {"STHAR_KDV", 507}, {"STHAR_SATISK", 510}, {"STHAR_SATISK2", 512}, {"STRA_SATISK3", 537},
        {"STRA_SATISK4", 2127}, {"STRA_SATISK5", 2128}, {"STRA_SATISK6", 2129}, {"STHAR_DOVTIP", 513},
        {"STHAR_DOVFIAT", 515}, {"STHAR_ODEGUN", 892}, {"VADE_TARIHI", 926}, {"STHAR_SIPNUM", 1052}, {"DEPO_KODU", 508},
        {"OLCUBR", 1611}, {"YAPKOD", 3139}, {"EKALAN", 1918}, {"MUH_KODU", 1173}, {"STHAR_NF", 20104},
        {"FATKALEM_ADEDI", 20105}, {"DUZELTMETARIHI", 20106}, {"DUZELTMEYAPANKUL", 20107}, {"KAYITTARIHI", 20108},
        {"KAYITYAPANKUL", 20109}};
    const int title = titles.value(column);
    return title ? InvoiceText(title).remove('&') : column;
}

void TKayitGecmisiFrm::grdKayitFocused(TComponent*)
{
    Alanlar.clear();
    // No focused row gives null, and the lower grid is left empty.
    if (const auto* entry = grdKayit->GetItem<TLogKaydi>(grdKayit->FocusedRecord())) {
        const QJsonObject before = QJsonDocument::fromJson(entry->Eski.toUtf8()).object(),
                          after = QJsonDocument::fromJson(entry->Yeni.toUtf8()).object();
        // The names come from the old values or, when there are none, as for an insert, from the
        // new ones.
        for (const QString& name : before.isEmpty() ? after.keys() : before.keys())
            Alanlar.push_back(std::make_unique<TLogAlani>(
                TLogAlani{FieldTitle(name.toUpper()), Shown(before[name]), Shown(after[name])}));
    }
    grdAlan->ApplyChanges();
}
