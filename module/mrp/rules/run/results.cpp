/*
 * Writes what a planning run has worked out into the tables of its factory, and reads the options
 * of the last run back. SonuclariYaz first empties the three result tables for the factory, then
 * has TResultTables fill them through one TRowWriter per table, and at last brings the header row
 * in tblmgpmas up to date. The results hold only indexes and text ids, which are turned into codes
 * here, so the input and the ids of the run must still be those it was calculated with.
 * SonCalismaOku goes the other way and rebuilds from the header the options that WriteHeader
 * stored.
 */
#include "module/mrp/rules/run/results.h"
#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/core/sql/bound_values.h"
#include "module/mrp/rules/capacity/options.h"
#include "module/mrp/rules/params/backups.h"
#include "module/mrp/rules/params/rows.h"

namespace mrp {

// ---- The rows

namespace {

// Of one table: values in the order of its columns. A run can have millions of rows, so they go in blocks of some 40
// MB.
class TRowWriter {
public:
    // The code of the factory is the last column of each table: its name is added here, its value
    // by Add, so callers name neither. The count only serves to reserve room and needn't be exact.
    TRowWriter(const char* pTable, std::vector<std::string> pColumns, size_t count, const QString& plant)
        : table(pTable), columns(std::move(pColumns)), code(TextCell(plant))
    {
        columns.push_back("fabrika_kodu");
        rows.reserve(std::min(count, BlockSize));
    }
    // Takes one value for each column given to the constructor, in the same order; nothing checks
    // that the numbers agree. A full block is written before the next row goes in, not when it
    // fills up, so the caller has to finish with Write. Of 150000 rows two blocks of 65536 go out
    // from here, and the remaining 18928 with that last call.
    template <class... Values> void Add(const Values&... values)
    {
        if (rows.size() == BlockSize)
            Write();
        std::vector<db::Cell>& row = rows.emplace_back();
        row.reserve(sizeof...(values) + 1);
        (row.push_back(CellOf(values)), ...);
        row.push_back(code);
    }
    void Write()
    {
        Database().insertMany(table, columns, rows);
        // Keeps the memory of the outer vector, so the next block needs no new reservation.
        rows.clear();
    }

private:
    static constexpr size_t BlockSize = 1 << 16;
    static db::Cell CellOf(const QString& text) { return TextCell(text); }
    static db::Cell CellOf(char letter) { return std::string(1, letter); }
    static db::Cell CellOf(int number) { return std::to_string(number); }
    static db::Cell CellOf(double quantity)  // without what calculations leave after the last digit
    {
        // The shortest text that reads back as the same number: 0.1 + 0.2 is rounded to 0.3 and
        // written so, not as 0.30000000000000004. 32 characters hold any double in this form.
        char text[32];
        return std::string(text, std::to_chars(text, std::end(text), RoundToDecimals(quantity, 8)).ptr);
    }
    static db::Cell CellOf(QDate day)
    {
        // Days that were never set, such as Hata of a need that is not late, give an empty cell.
        if (!day.isValid())
            return {};
        int year = 0, month = 0, ofMonth = 0;
        day.getDate(&year, &month, &ofMonth);
        // The digits are put over the zeros from the right, so short numbers keep their leading
        // zeros: month 3 changes only place 6 and gives 03.
        std::string text = "0000-00-00";
        const auto put = [&](size_t lastDigit, int number) {
            for (; number; number /= 10)
                text[lastDigit--] = char('0' + number % 10);
        };
        put(3, year);
        put(6, month);
        put(9, ofMonth);
        return text;
    }

    const char* const table;
    std::vector<std::string> columns;
    const db::Cell code;
    std::vector<std::vector<db::Cell>> rows;
};

// Refers to the run and doesn't copy it, so it may not outlive it. Key and Plan use an index as it
// is: who may have -1 there has to ask before.
class TResultTables {
public:
    TResultTables(const TCalisma& pRun, QString pPlant) : run(pRun), plant(std::move(pPlant)) {}
    void WriteDays();
    void WriteDetails();
    void WriteProposals();

private:
    const QString& Text(TTextId id) const { return run.Kaynak.Ids.Text(id); }
    TStockKey Key(int stock) const { return run.Girdi.Stoklar[size_t(stock)].Stok; }
    const TPlanSatiri& Plan(int row) const { return run.Girdi.Plan[size_t(row)]; }
    const TCalisma& run;
    const QString plant;
};

}

// A row for each stock and day. The sums bugun_giris and devir_bakiye are stored beside the parts
// they are made of, so a change to DevBakiye or BugunGiris changes what these columns mean.
void TResultTables::WriteDays()
{
    TRowWriter rows("tblmrp",
        {"sip_isemri", "tarih", "stok_kodu", "yapkod", "uret_mik", "brut_gerek", "bugun_giris", "devstok", "devsip",
            "devtalep", "devisem", "devir_bakiye", "net_gerek", "bugun_bakiye", "oflag", "aciklama", "bugunsipgiris",
            "bugunisemgiris"},
        run.Sonuc.MRP.size(), plant);
    for (const TMRP& day : run.Sonuc.MRP) {
        const TStockKey stock = Key(day.Stok);
        rows.Add('S', day.Tarih, Text(stock.stock), Text(stock.variant), day.UretMik, day.BrutGerek, day.BugunGiris(),
            day.DevStok, day.DevSip, day.DevTalep, day.DevIsEm, day.DevBakiye(), day.NetGerek, day.BugunBakiye, 'E',
            day.Aciklama, day.BugunSipGiris, day.BugunIsemGiris);
    }
    rows.Write();
}

// Each need is written with the product that causes it and with the plan line at the top, whose
// stock, day and order come from Plan. Each detail must therefore have a valid Tepe; -1 is not
// provided for, other than with proposals.
void TResultTables::WriteDetails()
{
    TRowWriter rows("tblmrp_detail",
        {"hamkod", "hamyapkod", "hamtar", "mamkod", "mamyapkod", "mamtar", "hammik", "mammik", "tepemam",
            "tepemamyapkod", "tepetar", "isemmik", "hata", "tepesipno", "tepesipkont"},
        run.Sonuc.Detail.size(), plant);
    for (const TDetail& detail : run.Sonuc.Detail) {
        const TPlanSatiri& top = Plan(detail.Tepe);
        const TStockKey part = Key(detail.Ham), product = Key(detail.Mam), planned = Key(top.Stok);
        rows.Add(Text(part.stock), Text(part.variant), detail.HamTar, Text(product.stock), Text(product.variant),
            detail.MamTar, detail.HamMik, detail.MamMik, Text(planned.stock), Text(planned.variant), top.Tarih,
            detail.IsEmMik, detail.Hata, Text(top.SipNo), top.SipKont);
    }
    rows.Write();
}

// A proposal without a plan line stands for itself: its own stock and day fill the columns of the
// top product, and NoOrder that of the order. So these columns are filled in both cases.
void TResultTables::WriteProposals()
{
    TRowWriter rows("tblmrpsip",
        {"isletme_kodu", "tarih", "stok_kodu", "yapkod", "sipmik", "satici_kodu", "oflag", "sip_isemri", "siptar",
            "testar", "habertar", "yuklegec", "habergec", "tepemam", "tepemamyapkod", "tepetar", "tepesipno",
            "tepesipkont"},
        run.Sonuc.MrpSip.size(), plant);
    const int unit = NeededSession().Company().IsletmeKodu;
    // Gives a letter because a bool handed to Add would be taken for an int and be written as 1 or
    // 0.
    const auto flag = [](bool on) { return on ? 'E' : 'H'; };
    for (const TMrpSip& each : run.Sonuc.MrpSip) {
        const TStockKey stock = Key(each.Stok), top = each.Tepe < 0 ? stock : Key(Plan(each.Tepe).Stok);
        // A stock planned for all its variants together has no single variant to order; its
        // proposals get H in oflag, the others E.
        const bool ofAllVariants = Text(stock.variant) == FamilyVariant;
        rows.Add(unit, each.Tarih, Text(stock.stock), Text(stock.variant), each.SipMik, Text(each.Satici_Kodu),
            flag(!ofAllVariants), each.Sip_Isemri, each.SipTar, each.TesTar, each.HaberTar, flag(each.YukleGec),
            flag(each.HaberGec), Text(top.stock), Text(top.variant), each.Tepe < 0 ? each.Tarih : Plan(each.Tepe).Tarih,
            each.Tepe < 0 ? NoOrder : Text(Plan(each.Tepe).SipNo), each.TepeSipKont);
    }
    rows.Write();
}

// ---- The run itself

namespace {

// The value is SQL text that goes into the statement as it stands. That lets it be an expression
// such as current_date or a subquery, but a text must already be quoted when it is put here.
struct THeaderColumn {
    const char* name;
    QString value;
};

}

static QString Flag(bool on) { return on ? "'E'" : "'H'"; }

// Policies without a letter of their own are stored as H.
static const char* SplittingCode(TKapBolmePol2 policy)
{
    switch (policy) {
    case kbpFarkliPeriyodMakine: return "'E'";
    case kbpFarkliPeriyod: return "'P'";
    case kbpFarkliMakine: return "'M'";
    default: return "'H'";
    }
}

static void AddCapacity(std::vector<THeaderColumn>& columns, const TCapacityOptions& capacity)
{
    QString shifts = "-9999";  // times do not come from a plan of shifts
    // With a plan of shifts its number is stored; when none was chosen, the database looks up the
    // one marked as default, and 0 is stored if there is none.
    if (capacity.fKapasitePlanKaynakVeri == kpkCizelge)
        shifts = capacity.fVardiyaPlaniTaslak_Id
            ? QString::number(capacity.fVardiyaPlaniTaslak_Id)
            : "coalesce((select inckeyno from uretvardiyaplanitaslak where varsayilan = 'E' limit 1), 0)";
    columns.push_back({"kapasitedenge", QString::number(capacity.fKapasiteDengelemePol)});
    columns.push_back({"kapasiteihtiyacbol", SplittingCode(capacity.fKapasiteBolmePol)});
    columns.push_back({"period", QString::number(capacity.fPeriodType)});
    columns.push_back({"fazlamesaikullan", Flag(capacity.fFazlaMesaiKullan)});
    columns.push_back({"vardiyaplanitaslak_id", shifts});
}

// The columns that insert and update have in common. The flags for documents made
// (isemriolusturuldu, satsipolusturuldu, talepolusturuldu) go back to H, since nothing has been
// made of the new results yet. Optional columns are named only when the run has a value for them.
static std::vector<THeaderColumn> HeaderOf(const TCalisma& run, const QString& plant)
{
    const TMRPProcessOptions& options = run.Kaynak.Secenekler;
    const auto day = [](QDate date) { return SqlValue(date.startOfDay()); };
    std::vector<THeaderColumn> columns{{"bastarih", day(options.BasTar)}, {"bittarih", day(options.Bittar)},
        {"calismazamani", DateTimeToLocalStr(run.Baslangic)},
        {"calismabitiszamani", DateTimeToLocalStr(QDateTime::currentDateTime())}, {"backupflag", "0"},
        {"c_yedek1", Flag(options.MamKont)}, {"c_yedek2", Flag(options.IsEmKontrolCB)},
        {"s_yedek1", Flag(options.SipKont)}, {"s_yedek2", Flag(options.TalepKontrol)},
        {"minstokbak", Flag(options.MinStokBak)}, {"maxstoktamamla", Flag(options.MaxStokTamamla)},
        {"bakkont", Flag(options.BakKont)}, {"genelyapkoddestek", Flag(options.HasFamilySupport)},
        {"yapkodnotkontrol", Flag(options.YapKodKontrolEdilmesin)},
        {"mevcutbelgemiktararttir", Flag(options.EslesenMevcutBelgeMiktarlariArtirilsin)},
        {"ihtiyactarihibuyuk", Flag(options.IsemriOptions.IhtiyacTarihiBuyuklerideGetir)},
        {"isemrireckontrol", Flag(options.IsEmriRecKontrolEdilsin)},
        {"bastarihoncesi", Flag(options.BaslangicTarihiOncesiBelgelerDahilEdilsin)},
        {"planlimussip", Flag(options.PlanliMusSip)}, {"kapasitekontrol", Flag(options.CapacityOptions != nullptr)},
        {"belgeeslesmedekumulasyon", Flag(options.SiparisOptions.BelgeEslesmedeKumulasyonKontrol)},
        {"mrpcalisti", Flag(true)}, {"isemriolusturuldu", Flag(false)}, {"satsipolusturuldu", Flag(false)},
        {"talepolusturuldu", Flag(false)}, {"iup", Flag(false)}};
    if (options.IsEmKontrolCB)
        for (const auto& [name, number] : {std::pair("isemno1", options.IsEmNo__1), {"isemno2", options.IsEmNo__2},
                 {"isemharicno1", options.IsEmHaricNo__1}, {"isemharicno2", options.IsEmHaricNo__2}})
            columns.push_back({name, Sql("nullif(%1, '')", number)});
    if (options.CapacityOptions)
        AddCapacity(columns, *options.CapacityOptions);
    if (run.SonStharInckeyno)
        columns.push_back({"sonstharinckeyno", QString::number(*run.SonStharInckeyno)});
    if (!plant.isEmpty())
        columns.push_back({"fabrika_kodu", SqlValue(plant)});
    return columns;
}

// Only for a factory that has no row yet. It adds what an update leaves alone: company, backup
// number, user and day of creation. The columns come by value because the list is extended here.
static void InsertHeader(std::vector<THeaderColumn> columns)
{
    const TBasisClass& session = NeededSession();
    columns.push_back({"isletme_kodu", QString::number(session.Company().IsletmeKodu)});
    columns.push_back({"bckno", SqlValue(NextBackupNumber())});
    columns.push_back({"kayityapankul", SqlValue(session.State().KorvanUserName.left(12))});
    columns.push_back({"kayittarihi", "current_date"});
    QStringList names, values;
    for (const THeaderColumn& column : columns) {
        names += column.name;
        values += column.value;
    }
    Database().run(
        ("insert into tblmgpmas (" + names.join(", ") + ") values (" + values.join(", ") + ')').toStdString());
}

// The row of the factory stays from run to run. When documents were made of the last one, and its number went with its
// copy, it gets a new one.
static void WriteHeader(const TCalisma& run, const QString& plant)
{
    const TMRPPlants& plants = run.Kaynak.Fabrikalar;
    // Also used by the update below, so the row that is read and locked is the one that is
    // changed.
    const QString condition = plants.PlantCondition(plant).text;
    // Has to be asked before the update, which sets these three flags back to H. The answer is yes
    // only when documents were made, backupflag is 0 or null, and the number is missing. The lock
    // holds until the transaction of the caller ends, so no other run can change the row in
    // between.
    const auto before = Database().run(
        ("select 'E' in (isemriolusturuldu, satsipolusturuldu, talepolusturuldu) and coalesce(backupflag, 0) = 0"
         " and bckno is null from tblmgpmas where "
            + condition + " for update")
            .toStdString());
    const std::vector<THeaderColumn> columns = HeaderOf(run, plant);
    if (!before->rows())
        return InsertHeader(columns);
    QStringList values;
    for (const THeaderColumn& column : columns)
        values += column.name + (" = " + column.value);
    Database().run(("update tblmgpmas set " + values.join(", ") + " where " + condition).toStdString());
    // Only now, with the row updated, does it get the new number; in all other cases bckno stays
    // as it was.
    if (before->text(0, 0) == "t")
        UpdateMgpMasField(plants, plant, "BCKNO", {SqlValue(NextBackupNumber())});
}

// Reads the columns strictly in the order of the select, so list and reading must be changed
// together. Options that are not read keep their defaults.
std::optional<TSonCalisma> SonCalismaOku(const TMRPPlants& Fabrikalar, const QString& FabrikaKodu)
{
    const QString condition = Fabrikalar.PlantCondition(Fabrikalar.PlantFilter(FabrikaKodu)).text;
    const auto result = Database().run(
        ("select calismazamani, calismazamani, bastarih, bittarih, c_yedek1, c_yedek2, s_yedek1, s_yedek2, minstokbak,"
         " maxstoktamamla, bakkont, genelyapkoddestek, yapkodnotkontrol, isemno1, isemno2, isemharicno1, isemharicno2"
         " from tblmgpmas where mrpcalisti = 'E' and "
            + condition)
            .toStdString());
    TRowReader row(*result);
    if (!row.Next())
        return {};
    TSonCalisma run;
    // Day and time are read as two columns, which is why calismazamani is selected twice.
    const QDate day = row.Day();
    run.Baslangic = {day, row.Time()};
    TMRPProcessOptions& options = run.Secenekler;
    options.PlantCode = FabrikaKodu;
    options.BasTar = row.Day();
    options.Bittar = row.Day();
    // Same order as from c_yedek1 to yapkodnotkontrol in the select. c_yedek1, c_yedek2, s_yedek1
    // and s_yedek2 hold MamKont, IsEmKontrolCB, SipKont and TalepKontrol, as HeaderOf stores them.
    for (bool* flag :
        {&options.MamKont, &options.IsEmKontrolCB, &options.SipKont, &options.TalepKontrol, &options.MinStokBak,
            &options.MaxStokTamamla, &options.BakKont, &options.HasFamilySupport, &options.YapKodKontrolEdilmesin})
        *flag = row.IsOn();
    for (QString* number : {&options.IsEmNo__1, &options.IsEmNo__2, &options.IsEmHaricNo__1, &options.IsEmHaricNo__2})
        *number = row.Text();
    return run;
}

// ---- All of it

static void ClearTables(const TMRPPlants& plants, const QString& plant)
{
    // The header row is not deleted with the others, because WriteHeader still needs its flags and
    // its number.
    const std::string condition = " where " + plants.PlantCondition(plant).text.toStdString();
    std::vector<std::string> statements;
    for (const char* table : {"tblmrp", "tblmrp_detail", "tblmrpsip"})
        statements.push_back("delete from " + std::string(table) + condition);
    Database().runMany(statements);
}

// Clearing must come first, or it would take the new rows as well. All steps use the same filtered
// plant code, so that what is deleted, written and updated belongs to the same factory.
void SonuclariYaz(const TCalisma& Calisma)
{
    const QString plant = Calisma.Kaynak.Fabrikalar.PlantFilter(Calisma.Kaynak.Secenekler.PlantCode);
    TResultTables tables(Calisma, plant);
    ClearTables(Calisma.Kaynak.Fabrikalar, plant);
    tables.WriteDays();
    tables.WriteDetails();
    tables.WriteProposals();
    WriteHeader(Calisma, plant);
}

}  // namespace mrp
