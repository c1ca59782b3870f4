#include "suite/shell/demonstration.h"
#include "platform/database/test_database.h"
#include "platform/ui/form.h"
#include "platform/ui/questions.h"
#include <cstdio>

// Columns whose heading ends in a blank hold amounts: to the right.
static void Print(const char* title, const db::Result& rows)
{
    std::vector<qsizetype> widths;
    const auto text = [&](size_t row, size_t column) {
        return row ? QString::fromUtf8(rows.text(row - 1, column).value_or(""))
                   : QString::fromStdString(rows.columns()[column].name);
    };
    for (size_t column = 0; column < rows.columns().size(); column++) {
        widths.push_back(0);
        for (size_t row = 0; row <= rows.rows(); row++)
            widths.back() = std::max(widths.back(), text(row, column).trimmed().size());
    }
    std::printf("\n%s\n", title);
    for (size_t row = 0; row <= rows.rows(); row++) {
        QString line;
        for (size_t column = 0; column < widths.size(); column++) {
            const QString cell = text(row, column).trimmed();
            line += "  "
                + (text(0, column).endsWith(' ') ? cell.rightJustified(widths[column])
                                                 : cell.leftJustified(widths[column]));
        }
        while (line.endsWith(' '))
            line.chop(1);
        std::printf("%s\n", line.toUtf8().data());
    }
}

static void TypeInvoice()
{
    static constexpr struct {
        const char *field, *text;
    } kTyped[] = {{"CariKod", "120001\n"}, {"Kod", "STK-001\n"}, {"Miktar", "10\n"}, {"Fiyat", "100\n"},
        {"Iskonto1", "10\n"}, {"Kod", "STK-002\n"}, {"Miktar", "4\n"}, {"Fiyat", "250\n"}, {"Iskonto1", "\n"},
        {"Kod", "STK-003\n"}, {"Miktar", "5\n"}, {"Fiyat", "80\n"}, {"Iskonto1", "\n"}, {"Kod", "\n"},  // no more lines
        {"GenIsk1__2", "5\n"}, {"ToplamOKBtn", "\n"}};
    for (const auto& [field, text] : kTyped)
        if (!TypeInto(field, text))
            std::printf("%s?\n", field);
}

static bool PrintInvoice()
{
    static constexpr std::pair<const char*, const char*> kTables[] = {
        {"Satış faturası",
            R"(select fatirs_no "Belge", cari_isim "Cari", pg_temp.para(bruttutar) "Brüt ",
            pg_temp.para(sat_iskt) "Satır isk. ", pg_temp.para(gen_isk1t) "Genel isk. ",
            pg_temp.para(kdv) "KDV ", pg_temp.para(geneltoplam) "Genel toplam "
            from fatuirs f join tblcasabit on cari_kod=f.cari_kodu)"},
        {"Stok hareketleri",
            R"(select stok_kodu "Stok", trim_scale(sthar_gcmik)::text "Miktar ",
            pg_temp.para(sthar_bf) "Fiyat ", pg_temp.para(sthar_nf) "Net fiyat ",
            '%'||trim_scale(sthar_kdv) "KDV " from sthar order by sira)"},
        {"Cari hareket",
            R"(select cari_kod "Cari", to_char(vade_tarihi,'DD.MM.YYYY') "Vade",
            pg_temp.para(borc) "Borç ", pg_temp.para(alacak) "Alacak " from cahar)"},
        {"Muhasebe kaydı",
            R"(select heskod "Hesap", pg_temp.para(greatest(-tutar,0)) "Borç ",
            pg_temp.para(greatest(tutar,0)) "Alacak " from muhagec
            where kayittipi in (1,2) order by tutar, heskod)"}};
    TKorvanBaseDbConnection& database = *CurrentConnection();
    database.run("create function pg_temp.para(amount numeric) returns text return "
                 "translate(to_char(amount,'FM999,999,990.00'),',.','.,')");
    size_t rows = 0;
    for (const auto& [title, sql] : kTables) {
        const auto result = database.run(sql);
        Print(title, *result);
        rows += result->rows();
    }
    return rows == 9;
}

int ShowInTerminal(const TModuleExports& module)
{
    std::puts(
        "Ekran bulunamadı. Örnek şirketin bir kopyasında ilk örnek fatura, klavyeden yazılır gibi forma giriliyor.");
    const db::TestDatabase database;
    TBasisClass* session = module.OpenSession({.user = "DEMO", .password = "demo"}, &database.login());
    bool saved = false;
    {
        const SessionScope inForce(session);
        const TPreparedAnswers answers({.Question = [](const QString& text, int kind) {
            std::printf("%s\n", text.toUtf8().data());
            return IsQuestion(kind) ? int(mrYes) : int(mrOk);
        }});
        module.ProgramCalistir(*session, 1, 1);
        TypeInvoice();
        saved = PrintInvoice();
    }
    module.ModulKapat(session);
    return saved ? 0 : 1;
}
