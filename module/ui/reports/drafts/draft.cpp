/*
 * Stores report drafts in the database and reads their large columns. A draft spans a pre-query
 * row, its own row, a list of permitted users and a default mark for each user. SaveToDB writes
 * these in that order, because the draft's row needs the key of the pre-query and the last two
 * need the key of the draft. The pre-query and the link data are read on first use and written
 * back only when they were set. A key of 0 or less belongs to a draft without a row yet.
 */
#include "module/ui/reports/drafts/draft.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/bound_values.h"
#include "module/core/sql/dialect.h"
#include "module/core/sql/scope.h"
#include "module/data/dataset/base_query.h"

static SqlPiece PreQueryTable() { return {QualifiedTableName("KORVAN", "RAPFORDATA")}; }
// Flags are stored as these letters. SaveSharedChoices and SaveVarsayilan spell out 'E' in their
// SQL, so a change here must reach them too.
static const char* DraftFlag(bool on) { return on ? "E" : "H"; }

QString GetDraftCompanyKey() { return NeededSession().State().DatabaseName.toUpper(); }

// The access decides whether bytes is input or output. When reading finds no row, it keeps what
// the caller passed.
void AccessDraftBlob(int number, TBlobAccess access, QByteArray& bytes)
{
    TXQuery q;
    const QString row = Sql("SIRANO = %1", number);
    if (access == TBlobAccess::Write) {
        WriteBlobField(q, PreQueryTable().text, "ONSORGU", row, bytes);
        q.Execute(Sql("Update %1 Set YTL4 = NULL Where SIRANO = %2", PreQueryTable(), number));
    } else if (q.RecSQL(Sql("Select ONSORGU From %1 Where SIRANO = %2", PreQueryTable(), number)))
        bytes = q.Fields(0).AsBytes();
}

static QByteArray ReadDraftColumn(int key, const char* column)
{
    TXQuery q;
    return ReadBlobField(q, "TBLRAPORTASLAK", column, Sql("INCKEYNO = %1", key));
}

static void WriteDraftColumn(int key, const char* column, const QByteArray& bytes)
{
    TXQuery q;
    // Empty content is stored as NULL. The column name goes into the statement as it stands,
    // without quoting, so it must be a fixed name from the code, as with the callers here.
    if (bytes.isEmpty())
        q.Execute(Sql("Update TBLRAPORTASLAK Set %1 = NULL Where INCKEYNO = %2", SqlPiece{column}, key));
    else
        WriteBlobField(q, "TBLRAPORTASLAK", column, Sql("INCKEYNO = %1", key), bytes);
}

// Updates the row with that key, or inserts one when there is none. Answers the key of the row.
static int PutDraftRow(const QString& table, const QString& keyColumn, int key,
    const std::vector<std::pair<const char*, db::Cell>>& columns)
{
    QStringList names, places;
    std::vector<db::Cell> values;
    // Names, places and values grow together, so the place $2 belongs to the second name and the
    // second value. The values travel apart from the statement's text.
    for (const auto& [name, value] : columns) {
        names += name;
        values.push_back(value);
        places += '$' + QString::number(values.size());
    }
    const SqlPiece into{table}, nameList{names.join(", ")}, placeList{places.join(", ")}, keyName{keyColumn};
    const QString update = Sql("Update %1 Set (%2) = (%3) Where %4 = %5", into, nameList, placeList, keyName, key);
    // A key of 0 or less goes straight to the insert, and so does a key whose row is gone. The key
    // column is not among the inserted ones, so the database assigns it and the answer may differ
    // from the key passed in. Callers must store the answer.
    if (key > 0 && Database().run(update.toStdString(), values)->affected())
        return key;
    const QString insert = Sql("Insert Into %1 (%2) Values (%3) Returning %4", into, nameList, placeList, keyName);
    return std::stoi(std::string(*Database().run(insert.toStdString(), values)->text(0, 0)));
}

// Needs a session in force: a new draft takes its user, module, program, company and branch from
// it.
TRaporTaslakBilgi::TRaporTaslakBilgi(TRaporTaslakTipi kind) : RaporTaslakTipi(kind)
{
    const TBasisClass& session = NeededSession();
    KullaniciNo = RapForDataKulno = session.User();
    ModulNo = session.Module();
    ProgramNo = session.Program();
    // This number comes from the login and ProgramNo from the session, so the two may differ.
    // SameReport compares ProgramNo.
    RapForDataPrgno = session.Login().program;
    RapForDataSirket = GetDraftCompanyKey();
    RapForDataSube = QString::number(session.Branch());
    RapForDataTarih = QDateTime::currentDateTime();
    RapForDataYtl1 = session.State().SirketYili > 2004;  // amounts are in the lira of 2005
}

const QByteArray& TRaporTaslakBilgi::RapForDataOnSorgu() const
{
    // The test asks whether anything was read, not whether it is empty: an empty pre-query is also
    // kept and not asked for again. The returned reference points into the draft itself.
    if (!preQuery.bytes) {
        QByteArray read;
        AccessDraftBlob(RapForDataSirano, TBlobAccess::Read, read);
        preQuery.bytes = read;
    }
    return *preQuery.bytes;
}

const QByteArray& TRaporTaslakBilgi::RaporLinkData() const
{
    // Unlike the pre-query, empty link data is read again on each call until it is set. Set data
    // wins even when empty, so that cleared links do not come back from the table. A column of
    // blanks counts as empty.
    if (!linkData.set && linkData.bytes.value_or("").isEmpty()) {
        const QByteArray read = ReadDraftColumn(Inckeyno, "RAPORLINKDATA");
        linkData.bytes = read.trimmed().isEmpty() ? QByteArray() : read;
    }
    return *linkData.bytes;
}

QString TRaporTaslakBilgi::CustomColumn() const { return QString::fromUtf8(ReadDraftColumn(Inckeyno, "CUSTOMCOLUMN")); }

// Finds the row by Inckeyno, so a new draft must go through SaveToDB first. The text is not kept
// in the object; CustomColumn reads the table each time.
void TRaporTaslakBilgi::SaveCustomColumn(const QString& text) const
{
    WriteDraftColumn(Inckeyno, "CUSTOMCOLUMN", text.toUtf8());
}

// An administrator counts as the owner of every draft.
bool TRaporTaslakBilgi::IsMine() const
{
    return NeededSession().State().AdminKullanici || KullaniciNo == NeededSession().User();
}

// Module reports are told apart by their report number, the other kinds by module and program
// together. SaveVarsayilan repeats this rule in SQL, so both must change together.
bool TRaporTaslakBilgi::SameReport(const TRaporTaslakBilgi& other) const
{
    if (RaporTaslakTipi != other.RaporTaslakTipi)
        return false;
    return RaporTaslakTipi == rttModulRaporlari
        ? RapForDataRapno == other.RapForDataRapno
        : ModulNo == other.ModulNo && ProgramNo == other.ProgramNo;
}

QString TRaporTaslakBilgi::VarsayilanTaslakEkr() const
{
    return VarsayilanTaslak ? Msg(-1558, "Yes") : Msg(-1559, "No");
}

QString TRaporTaslakBilgi::YetkilendirmeText(TRaporTaslakYetkilendirmeTipi kind)
{
    switch (kind) {
    // Leaves the switch for the last return, so a value outside the four kinds also reads as the
    // narrowest permission.
    case tytBanaOzel: break;
    case tytTumKullanicilar: return Msg(-5699, "All users");
    case tytGrupBazinda: return Msg(14, 6472, "Chosen groups");
    case tytKullaniciBazinda: return Msg(14, 6473, "Chosen users");
    }
    return Msg(14, 6471, "Only me");
}

// The order matters: SaveRaporTaslak stores the RapForDataSirano that the first step got, and the
// last two steps use the Inckeyno that it got in turn.
void TRaporTaslakBilgi::SaveToDB()
{
    SaveRapForData();
    SaveRaporTaslak();
    SaveYetkililer();
    SaveVarsayilan();
}

void TRaporTaslakBilgi::SaveRapForData()
{
    RapForDataSirano = PutDraftRow(PreQueryTable().text, "SIRANO", RapForDataSirano,
        {{"PRGNO", WholeCell(RapForDataPrgno)}, {"SIRKET", TextCell(RapForDataSirket)},
            {"SUBE", TextCell(RapForDataSube)}, {"RAPNO", TextCell(RapForDataRapno)},
            {"KULNO", WholeCell(RapForDataKulno)}, {"TARIH", TextCell(RapForDataTarih.toString("yyyy-MM-dd HH:mm:ss"))},
            {"ACIKLAMA", TextCell(RapForDataAciklama)}, {"YTL1", DraftFlag(RapForDataYtl1)},
            {"YTL2", DraftFlag(RapForDataYtl2)}});
    // The row must exist by now, as the bytes are written to it by its key. A pre-query that was
    // merely read is not written again.
    if (preQuery.set)
        AccessDraftBlob(RapForDataSirano, TBlobAccess::Write, *preQuery.bytes);
}

// User reports are programs of their own from 7000 on, numbered through all modules.
int TRaporTaslakBilgi::GetRaporunaEklenenProgNo() const
{
    // Gives -1 for a draft that is not added to a module and keeps a number it already has.
    // Otherwise it takes the next free one: after 7012 comes 7013, and when the highest stored is
    // -1, the result 0 is raised to 7000.
    constexpr int first = 7000;
    if (!ModulRaporunaEkle)
        return -1;
    if (ModulRaporunaEklenecekProgNo >= first)
        return ModulRaporunaEklenecekProgNo;
    TXQuery q;
    q.RecSQL("Select Max(RAPORUNA_EKLENEN_PROGNO) + 1 From RAPORTASLAK");
    return std::max(first, q.Fields(0).AsInteger());
}

void TRaporTaslakBilgi::SaveRaporTaslak()
{
    // Must come before the row is written, which stores this number. Keeping it in the draft makes
    // the next save use the same one.
    ModulRaporunaEklenecekProgNo = GetRaporunaEklenenProgNo();
    // In SUBE_KODU, -1 stands for a draft shared by all branches; otherwise it gets the branch of
    // the session.
    Inckeyno = PutDraftRow("TBLRAPORTASLAK", "INCKEYNO", Inckeyno,
        {{"KULNO", WholeCell(KullaniciNo)}, {"RAPFORDATA_SIRANO", WholeCell(RapForDataSirano)},
            {"YETKI_TIPI", WholeCell(YetkilendirmeTipi)}, {"MODUL_NO", WholeCell(ModulNo)},
            {"PROGRAM_NO", WholeCell(ProgramNo)}, {"TASLAK_TIPI", WholeCell(RaporTaslakTipi)},
            {"MODUL_RAPORUNA_EKLE", DraftFlag(ModulRaporunaEkle)},
            {"RAPORUNA_EKLENEN_MODULNO", WholeCell(ModulRaporunaEklenecekModulNo)},
            {"RAPORUNA_EKLENEN_PROGNO", WholeCell(ModulRaporunaEklenecekProgNo)}, {"S_YEDEK1", TextCell(GrupAciklama)},
            {"DINAMIKTARIH", TextCell(DinamikTarih.empty() ? QString() : DinamikTarih.Serialize())},
            {"I_YEDEK1", WholeCell(WebNavigatorRaportId)}, {"DBOBJECT_NAME", TextCell(DbObjectName)},
            {"RAPVIEWTYPE", WholeCell(RaporViewType)},
            {"SUBE_KODU", WholeCell(SubelerOrtak ? -1 : NeededSession().Branch())}});
    // Grid and pivot layouts have a column each, and a sheet has none. An empty layout leaves the
    // stored one in place.
    if (RaporViewType != rvtSheet && !Layout.isEmpty())
        WriteDraftColumn(Inckeyno, RaporViewType == rvtGrid ? "GRIDLAYOUT" : "PIVOTLAYOUT", Layout);
    if (linkData.set)
        WriteDraftColumn(Inckeyno, "RAPORLINKDATA", *linkData.bytes);
}

void TRaporTaslakBilgi::SaveYetkililer() const
{
    // The old list is always removed, so a draft changed to a kind without a list keeps no
    // leftover users.
    TXQuery().Execute(Sql("Delete From TBLRAPORTASLAKYETKILILER Where RAPORTASLAKBILGI_ID = %1", Inckeyno));
    std::vector<std::vector<db::Cell>> rows;
    // A draft that is not shared keeps the entries for all branches, marked "-1", and those of the
    // session's branch; the others are dropped.
    for (const TTaslakYetkilisi& entry : YetkiliKullanicilar)
        if (SubelerOrtak || entry.branch == "-1" || entry.branch == QString::number(NeededSession().Branch()))
            rows.push_back({WholeCell(Inckeyno), WholeCell(entry.number), TextCell(entry.branch)});
    // The names must stand in the same order as the values put into each row above.
    static const std::string columns[] = {"raportaslakbilgi_id", "yetkili", "s_yedek1"};
    if (YetkilendirmeTipiListelimi() && !rows.empty())
        Database().insertMany("tblraportaslakyetkililer", columns, rows);
}

// A user has one default among the drafts of a report.
void TRaporTaslakBilgi::SaveVarsayilan() const
{
    const int user = NeededSession().User();
    TXQuery q;
    // Taking the mark away touches just this draft; another default of the same report stays.
    if (!VarsayilanTaslak) {
        q.Execute(
            Sql("Delete From TBLRAPORTASLAKVARSAYILAN Where KULNO = %1 And RAPORTASLAKBILGI_ID = %2", user, Inckeyno));
        return;
    }
    // This is finished SQL with its values already filled in, wrapped so that the statement below
    // takes it as text and not as a value. RFD and RT are the names given to the tables there.
    const SqlPiece report{RaporTaslakTipi == rttModulRaporlari
            ? Sql("RFD.RAPNO = %1", RapForDataRapno)
            : Sql("RT.MODUL_NO = %1 And RT.PROGRAM_NO = %2", ModulNo, ProgramNo)};
    // Clears the user's mark from every draft of the same report, and from this one by its key,
    // before the insert. Without it a second save would leave two marks.
    q.Execute(Sql("Delete From TBLRAPORTASLAKVARSAYILAN Where KULNO = %1 And RAPORTASLAKBILGI_ID In ("
                  "Select RT.INCKEYNO From RAPORTASLAK RT Inner Join %2 RFD On RFD.SIRANO = RT.RAPFORDATA_SIRANO "
                  "Where RT.INCKEYNO = %3 Or (RT.TASLAK_TIPI = %4 And %5))",
        user, PreQueryTable(), Inckeyno, int(RaporTaslakTipi), report));
    q.Execute(Sql("Insert Into TBLRAPORTASLAKVARSAYILAN (RAPORTASLAKBILGI_ID, KULNO, VARSAYILAN) Values (%1, %2, 'E')",
        Inckeyno, user));
}

void TRaporTaslakBilgi::SaveSharedChoices() const
{
    // The branch has three outcomes: sharing gives -1; a draft that was shared returns to its own
    // branch, so -1 becomes 3 for a draft of branch 3; one that was not shared keeps its value.
    Database().run("Update TBLRAPORTASLAK Set S_YEDEK1 = $1, DINAMIKTARIH = $2, "
                   "SUBE_KODU = Case When $3 = 'E' Then -1 When SUBE_KODU = -1 Then $4 Else SUBE_KODU End "
                   "Where INCKEYNO = $5",
        {TextCell(GrupAciklama), TextCell(DinamikTarih.Serialize()), DraftFlag(SubelerOrtak),
            WholeCell(RapForDataSube.toInt()), WholeCell(Inckeyno)});
    SaveVarsayilan();
}

// The pre-query stays: a copy of the company may name it too.
void TRaporTaslakBilgi::DeleteFromDB() const
{
    TXQuery q;
    // The rows that refer to the draft go first and the draft last, so none is left pointing at a
    // missing key in between.
    q.Execute(Sql("Delete From TBLRAPORTASLAKYETKILILER Where RAPORTASLAKBILGI_ID = %1", Inckeyno));
    q.Execute(Sql("Delete From TBLRAPORTASLAKVARSAYILAN Where RAPORTASLAKBILGI_ID = %1", Inckeyno));
    q.Execute(Sql("Delete From TBLRAPORTASLAK Where INCKEYNO = %1", Inckeyno));
}
