/*
 * Moves a transfer between THavaleKaydi and its database rows. One list pairs each column with its
 * member, and visitors walk it to read a row, fill a data set, or collect names and values for a
 * statement, so a column added there reaches all of them. InsertTransfer finds a free reference
 * number before it writes the charge rows, and LockTransfer holds the rows before it reads them.
 * The module also builds the key that ties postings to a transfer.
 */
#include "module/banking/engine/transfers/transfer_record.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/bound_values.h"
#include "module/core/text/text.h"
#include "module/data/dataset/audit.h"
#include "module/data/dataset/xquery.h"
#include "platform/base/errors.h"

QStringList THavaleKaydi::BankAccounts() const
{
    QStringList codes{KorHesKodu};
    // In a customer transfer KarsiHesKod is a customer's code, so it must not be looked up as a
    // bank account. Charges without an amount are left out, and a code may appear more than once.
    if (IslemTipi != dtCariHvl)
        codes += KarsiHesKod;
    for (const TMasrafGrubu* charge : {&GelGid, &Vergi, &DigMas})
        if (charge->Var())
            codes += charge->KorHesKodu;
    return codes;
}

TProgramNo TransferProgram(int IslemTipi)
{
    return {37, IslemTipi == dtCariHvl ? 13 : IslemTipi == dtBankaHvl ? 14 : 15};
}

QString TransferTitle(int IslemTipi)
{
    return IslemTipi == dtCariHvl ? Msg(37, 29, "Customer and supplier transfers")
        : IslemTipi == dtBankaHvl ? Msg(37, 31, "Transfers between banks")
                                  : Msg(37, 33, "Transfers within a bank");
}

QString TransferKey(int IslemTipi, const QString& ReferansNo)
{
    const TProgramNo program = TransferProgram(IslemTipi);
    // Module in two digits, program in three, then the reference number: module 37 and program 13
    // give 37013 in front of it.
    return QString::asprintf("%02d%03d", program.module, program.program) + ReferansNo;
}

bool IsPostedByThisProgram(const THavaleKaydi& Kayit, int FormTipi)
{
    // The program's part must stand before the reference number. If the number isn't in the key
    // the position is -1, and if it is empty or leads the key the position is 0; all of these
    // answer false.
    const qsizetype number = Kayit.EntegRefKey.indexOf(Kayit.ReferansNo);
    return FormTipi != dtVirman && number > 0 && Kayit.EntegRefKey.left(number).contains(TransferKey(FormTipi, {}));
}

// ---- Members and columns

static void EachChargeColumn(auto& charge, const std::string& before, const std::string& after, const auto& visit)
{
    // The column name is put together from three parts: VERGI, KORHESKODU and 1 make
    // VERGIKORHESKODU1, while the other groups have an empty ending.
    visit(before + "KORHESKODU" + after, charge.KorHesKodu);
    visit(before + "BA" + after, charge.BA);
    visit(before + "MUHKODU" + after, charge.MuhKodu);
    visit(before + "MUHREFKOD" + after, charge.MuhRefKod);
    visit(before + "PROJEKODU" + after, charge.ProjeKodu);
    visit(before + "TUTAR" + after, charge.Tutar);
    visit(before + "DOVIZTIPI" + after, charge.DovizTipi);
    visit(before + "DOVIZTUTAR" + after, charge.DovizTutar);
}

static void EachTransferColumn(auto& r, const auto& visit)
{
    // Has to stay the first entry: UpdateTransfer finds its row by $1, which is the value of the
    // first column visited.
    visit("REFERANSNO", r.ReferansNo);
    visit("KORHESKODU", r.KorHesKodu);
    visit("ISLEMTIPI", r.IslemTipi);
    visit("YERTIPI", r.YerTipi);
    visit("BA", r.BA);
    visit("BNKOPTARIH", r.BnkOpTarih);
    visit("EFFEKTIFTARIH", r.EffektifTarih);
    visit("VADETARIH", r.VadeTarih);
    visit("DEKONTNO", r.DekontNo);
    visit("YEDEK1", r.Yedek1);
    visit("DURUM", r.Durum);
    visit("TUTAR", r.Tutar);
    visit("DOVIZTIPI", r.DovizTipi);
    visit("DOVIZTUTAR", r.DovizTutar);
    visit("KUR", r.Kur);
    visit("ACIKLAMA", r.Aciklama);
    visit("KARSIACIKLAMA", r.KarsiAciklama);
    visit("YEVACIKLAMA", r.YevAciklama);
    visit("MUHREFKOD", r.MuhRefKod);
    visit("PROJEKODU", r.ProjeKodu);
    visit("PLASIYERKODU", r.PlasiyerKodu);
    visit("KARSIHESKOD", r.KarsiHesKod);
    visit("KARSIBANKAKODU", r.KarsiBankaKodu);
    visit("KARSISUBEKODU", r.KarsiSubeKodu);
    visit("KARSIBANKAHESNO", r.KarsiBankaHesNo);
    visit("KARSIIBANNO", r.KarsiIBANNo);
    visit("KARSIDOVIZTIPI", r.KarsiDovizTipi);
    visit("KARSIDOVIZTUTAR", r.KarsiDovizTutar);
    EachChargeColumn(r.GelGid, "GELGID", "", visit);
    EachChargeColumn(r.Vergi, "VERGI", "1", visit);
    EachChargeColumn(r.DigMas, "DIGMAS", "", visit);
    visit("DIGMASTUTARDUS", r.DigMasTutarDus);
    visit("MASRAFTEKCOK", r.MasrafTekCok);
    visit("ENTEGREFKEY", r.EntegRefKey);
    visit("ONAYTIPI", r.OnayTipi);
    visit("ONAYNUM", r.OnayNum);
    visit("TERSKAYIT", r.TersKayit);
    visit("TERSREFERANSNO", r.TersReferansNo);
    visit("YEDEK3", r.Yedek3);
    visit("YEDEK15", r.Yedek15);
}

// Used for reading and inserting alike. The reference number isn't among these columns, so
// InsertChargeRows adds it itself.
static void EachChargeRowColumn(auto& row, const auto& visit)
{
    visit("MUHKODU", row.MuhKodu);
    visit("MUHREFKOD", row.MuhRefKod);
    visit("PROJEKODU", row.ProjeKodu);
    visit("BNKKSTINCKEYNO", row.BnkKstIncKeyNo);
    visit("TUTAR", row.Tutar);
    visit("DOVIZTIPI", row.DovizTipi);
    visit("DOVIZTUTARI", row.DovizTutari);
}

namespace {
// The type of the member picks the overload and so the conversion; a member of a new type needs
// one of its own here and in CellOf.
struct TColumnReader {
    TDataSet& row;
    TField& Of(const std::string& column) const { return row.FieldByName(QString::fromStdString(column)); }
    void operator()(const std::string& column, QString& value) const { value = Of(column).AsString(); }
    void operator()(const std::string& column, int& value) const { value = Of(column).AsInteger(); }
    void operator()(const std::string& column, double& value) const { value = Of(column).AsFloat(); }
    void operator()(const std::string& column, QDateTime& value) const { value = Of(column).AsDateTime(); }
    // Anything but E reads as false, an empty field included.
    void operator()(const std::string& column, bool& value) const { value = Of(column).AsString() == "E"; }
    void operator()(const std::string& column, QChar& value) const
    {
        value = FirstCharOrDefault(Of(column).AsString(), QChar());
    }
};

// Names and values run in parallel, and the position in them gives the number of the placeholder.
// Add fills both together to keep them in step.
struct TColumnValues {
    std::vector<std::string> names;
    std::vector<db::Cell> values;
    static db::Cell CellOf(const QString& text) { return TextCell(text); }
    static db::Cell CellOf(int number) { return WholeCell(number); }
    static db::Cell CellOf(double number) { return NumberCell(number); }
    static db::Cell CellOf(const QDateTime& day) { return TextCell(FormatDateStr(day)); }
    static db::Cell CellOf(bool on) { return on ? "E" : "H"; }
    static db::Cell CellOf(QChar letter) { return TextCell(letter.isNull() ? QString() : QString(letter)); }
    void Add(const std::string& name, const auto& value)
    {
        names.push_back(QByteArray::fromStdString(name).toLower().toStdString());
        values.push_back(CellOf(value));
    }
    std::string Joined(const auto& textOf) const
    {
        std::string text;
        // Placeholders count from 1: the first column gets $1 and no comma, the second a comma and
        // $2. The caller's function decides whether the name, the placeholder or both are written.
        for (size_t i = 0; i < names.size(); i++)
            text += (i ? "," : "") + textOf(names[i], '$' + std::to_string(i + 1));
        return text;
    }
};
}

// ---- Reading

THavaleKaydi TransferOf(TDataSet& Satir)
{
    THavaleKaydi record;
    EachTransferColumn(record, TColumnReader{Satir});
    return record;
}

std::optional<THavaleKaydi> ReadTransfer(const QString& ReferansNo)
{
    TXQuery q;
    if (!q.RecSQL(Sql("Select * From BNKLOGTRA Where REFERANSNO = %1", ReferansNo)))
        return {};
    THavaleKaydi record = TransferOf(q);
    // Charge rows are fetched only for this value; for any other one Masraflar stays empty. The
    // query object can be reused, as the record has already been copied out of it.
    if (record.MasrafTekCok == 1)
        for (q.RecSQL(Sql("Select * From BNKMSRF Where REFERANSNO = %1 Order By INCKEYNO", ReferansNo)); !q.Eof();
             q.Next())
            EachChargeRowColumn(record.Masraflar.emplace_back(), TColumnReader{q});
    return record;
}

THavaleKaydi LockTransfer(const QString& ReferansNo)
{
    // Takes the reversals that point to this record along with it. The fixed order makes two
    // sessions lock the same rows in the same sequence, so that they don't block each other
    // crosswise.
    Database().run("select 1 from tblbnklogtra where referansno=$1 or tersreferansno=$1 order by referansno for update",
        {TextCell(ReferansNo)});
    // Read after the lock, not before: while this session waited, another may have changed the row
    // or removed it.
    std::optional<THavaleKaydi> record = ReadTransfer(ReferansNo);
    if (!record)
        RaiseWarning(ReferansNo + ' ' + Msg(34030, "was cancelled meanwhile"));
    return std::move(*record);
}

// ---- Writing

void PutTransfer(const THavaleKaydi& Kayit, TDataSet& Satir)
{
    EachTransferColumn(Kayit, [&]<class T>(const std::string& column, const T& value) {
        TField& field = Satir.FieldByName(QString::fromStdString(column));
        // Flags and letters are stored as text, so they take the same conversion as in the
        // statements: true becomes E, false H, and a missing letter an empty text.
        if constexpr (std::is_same_v<T, bool> || std::is_same_v<T, QChar>)
            field.Set(QString::fromStdString(TColumnValues::CellOf(value).value_or("")));
        else
            field.Set(value);
    });
}

static TColumnValues TransferValues(const THavaleKaydi& record, const char* userColumn, const char* timeColumn)
{
    TColumnValues row;
    // These columns go in first and the user and time after them, so that the placeholders of the
    // list keep their numbers.
    EachTransferColumn(record, [&](const std::string& column, const auto& value) { row.Add(column, value); });
    // Only the first 12 characters of the user name are stored.
    row.Add(userColumn, NeededSession().State().KorvanUserName.left(12));
    row.Add(timeColumn, QDateTime::currentDateTime().toString("yyyy-MM-dd HH:mm:ss"));
    return row;
}

static long long WriteLogged(const std::string& statement, const TColumnValues& row)
{
    TXQuery log;
    log.SetLog(true);
    // The log information goes to the database ahead of the statement that it belongs to.
    SendLogInformation(log, Database());
    return Database().run(statement, row.values)->affected();
}

// Whoever is just saving the same number is waited for: it is ours if he gives up.
static bool InsertUnlessTaken(const THavaleKaydi& record)
{
    TColumnValues row = TransferValues(record, "KAYITYAPANKUL", "KAYITTARIHI");
    // Added on insert only, so a later update leaves the branch of the record alone.
    row.Add("SUBE_KODU", NeededSession().Branch());
    const std::string names = row.Joined([](const std::string& name, const std::string&) { return name; });
    const std::string places = row.Joined([](const std::string&, const std::string& place) { return place; });
    // If the number is taken, no row is affected and the 0 turns into false, without an error that
    // would spoil the open transaction.
    return WriteLogged("insert into tblbnklogtra (" + names + ") values (" + places + ") on conflict do nothing", row);
}

static void InsertChargeRows(const THavaleKaydi& record)
{
    // Declared outside the loop because its names are needed after it; every charge yields the
    // same columns in the same order, so the last set fits all rows.
    TColumnValues row;
    std::vector<std::vector<db::Cell>> rows;
    for (const TMasrafSatiri& charge : record.Masraflar) {
        row = {};
        row.Add("REFERANSNO", record.ReferansNo);
        EachChargeRowColumn(charge, [&](const std::string& column, const auto& value) { row.Add(column, value); });
        rows.push_back(row.values);
    }
    if (!rows.empty())
        Database().insertMany("tblbnkmsrf", row.names, rows);
}

void InsertTransfer(THavaleKaydi& Kayit)
{
    if (Kayit.ReferansNo.size() < RefNoUzunlugu)  // postings are found by the beginning of their key
        Kayit.ReferansNo = SonrakiBankaLogRefNo(Kayit.ReferansNo);
    for (;;) {
        // The key contains the number, so it is rebuilt for each number tried. A reversal keeps
        // the key that its caller gave it.
        if (!Kayit.TersKayit)
            Kayit.EntegRefKey = TransferKey(Kayit.IslemTipi, Kayit.ReferansNo);
        if (InsertUnlessTaken(Kayit))
            break;
        const QString next = SonrakiBankaLogRefNo(Kayit.ReferansNo);
        // Ends the search when the series doesn't advance or outgrows the fixed length; otherwise
        // the loop would not stop, or would store a number too long.
        if (next == Kayit.ReferansNo || next.size() > RefNoUzunlugu)
            RaiseWarning(Kayit.ReferansNo + ' ' + Msg(34031, "is taken, and its series has no further number"));
        Kayit.ReferansNo = next;
    }
    // Waits until the number is settled, as the rows refer to the transfer by it. The caller finds
    // the final number and key in the record it passed.
    InsertChargeRows(Kayit);
}

void UpdateTransfer(const THavaleKaydi& Kayit)
{
    // Writes every listed column from the record, so it has to be complete, not just the changed
    // fields. The charge rows in their own table aren't touched.
    const TColumnValues row = TransferValues(Kayit, "DUZELTMEYAPANKUL", "DUZELTMETARIHI");
    const std::string changes = row.Joined(
        [](const std::string& name, const std::string& to) { return name + '=' + to; });
    WriteLogged("update tblbnklogtra set " + changes + " where referansno=$1", row);
}
