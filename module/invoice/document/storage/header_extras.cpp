/*
 * Keeps the rows that stand beside a stored document header: waybill extras, costs of the produce
 * exchange, export tables, direct debits for the bank and the fields that a company adds. The two
 * Insert methods delete the old row under the same condition before they append the new one, so a
 * second save leaves one row. Keys come from the header in memory, so its number must be settled
 * before a row is written. Direct debits work by difference instead: rows that the bank has
 * processed stay, and the others are worked out anew.
 */
#include "module/core/containers/record_tree.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/declared_params.h"
#include "module/core/sql/bound_sql.h"
#include "module/data/dataset/row_json.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/checks/document_checks.h"
#include "module/invoice/document/links/edocument_records.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/extension_records.h"
#include "module/invoice/document/storage/header_columns.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/storage/header_rows.h"
#include "module/invoice/document/totals/due_dates.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/line_rows.h"
#include "module/invoice/params/param_record.h"
#include "module/invoice/posting/journal/document_ledger.h"
#include "platform/database/schema.h"
#include <QRegularExpression>

// A row that takes the place of the document's earlier one.
template <class F> static void Append(const char* table, int branch, const F& fill)
{
    TXQuery q;
    q.TableName = table;
    q.AfterInsertOpr = aiNone;
    q.DefaultDBValues.Add("Sube_Kodu=" + QString::number(branch));
    // The condition is never true: the query brings the columns but no row, and the insert starts
    // from there.
    q.RecSQL(QString("Select * From ") + table + " Where 1=2");
    q.Insert();
    fill(q);
    q.Post();
}

static bool HasWaybillExtras(const TGnlFat& fat)
{
    // Insert and delete both ask this, so for a document outside these kinds or settings the table
    // is not touched.
    const TAltFat kind = fat.Ust.FtIrSip;
    return fat.Prm.EIRSALIYE && fat.Ust.EBelgeKont == 1
        && (kind == afSIrs || kind == afDepo || kind == afLokalDepo || kind == afAmbarC);
}

void THeaderRows::DeleteEIrsaliyeEkBilgiler()
{
    // The official number alone finds the row; branch and customer are not part of the condition.
    if (HasWaybillExtras(document))
        Database().run("delete from tbleirsek where gib_fatirs_no=$1", {Ust.Gib_Fatirs_No.toStdString()});
}

void THeaderRows::InsertEIrsaliyeEkBilgiler()
{
    // The row is keyed by the official number, so without one there is nothing to file it under.
    if (!HasWaybillExtras(document) || Ust.Gib_Fatirs_No.isEmpty())
        return;
    // The customer's template fills in only where the record has no number of its own yet. It is
    // read into the document, not just into the row. When no template is found, the record is
    // written as it stands.
    if (document.EIrsEkBilgiler.GIB_FATIRS_NO.isEmpty() && Prm.CARISABLON && !Ust.Cari.SablonKodu.isEmpty()) {
        TXQuery q;
        q.SQL.SetText("Select * From EIRSABLON Where TEMPLATEID = $0");
        if (q.RecParam({Ust.Cari.SablonKodu}))
            ReadEIrsSablonRecord(q, document.EIrsEkBilgiler);
    }
    DeleteEIrsaliyeEkBilgiler();
    Append("TBLEIRSEK", Ust.Sube, [&](TXQuery& q) { WriteEIrsEkRecord(q, document.EIrsEkBilgiler, Ust); });
}

static bool HasExchangeCosts(const TGnlFat& fat)
{
    return fat.Prm.HALFATURASI && fat.Ust.HalFaturasi == THalFatTip::ftHalKomisyon && fat.IsFatura();
}

void THeaderRows::DeleteHalMasrafEk()
{
    // The kind is part of the key, as a text of the single character that AltFatKod holds for it.
    if (HasExchangeCosts(document))
        Database().run("delete from tblhalmasrafek where sube_kodu=$1 and fatirsno=$2 and ckod=$3 and fkod=$4",
            {std::to_string(Ust.Sube), Ust.FatIrs_No.toStdString(), Ust.Cari.Kod.toStdString(),
                std::string(1, AltFatKod[Ust.FtIrSip])});
}

void THeaderRows::InsertHalMasrafEk()
{
    if (!HasExchangeCosts(document))
        return;
    DeleteHalMasrafEk();
    Append("TBLHALMASRAFEK", Ust.Sube, [&](TXQuery& q) { WriteHalEkRecord(q, document.FatHalEkBilgiler, Ust); });
}

// ---- Foreign trade and direct debit are parts of their own: where their tables are missing there is nothing to delete

static void DeleteFrom(const char* table, const std::string& condition, std::initializer_list<db::Cell> values)
{
    // The table name becomes part of the statement, so pass literals as the callers here do; the
    // values are bound.
    if (db::CatalogueOf(table))
        Database().run(std::string("delete from ") + table + " where " + condition, values);
}

void THeaderRows::IhracatDosyasiSil()
{
    if (!IsIhracatKayitli(document))
        return;
    DeleteFrom("TBLIHRDOSYAMAS", "dosyano=$1", {Ust.FatIrs_No.toStdString()});
    // The document number is bound once and used twice, as dosyano and as fatirs_no. These three
    // tables also compare kind and customer, which the delete before the loop does not.
    for (const char* table : {"TBLCEKILIST", "TBLIHRNAKLIYETRA", "TBLIHRAKREDATIF"})
        DeleteFrom(table, "dosyano=$1 and fatirs_no=$1 and ftirsip=$2 and cari_kod=$3",
            {Ust.FatIrs_No.toStdString(), std::string(1, AltFatKod[Ust.FtIrSip]), Ust.Cari.Kod.toStdString()});
}

void TLineRows::DeleteIhracatEfatCekilist(int KalemInckeyno)
{
    DeleteFrom("TBLCEKILIST", "i_yedek1=$1", {std::to_string(KalemInckeyno)});
}

// What the bank has processed stays, and is reported.
void THeaderRows::DeleteEHODBS(bool DBSKontrol)
{
    // After a change of number or customer the rows still stand under the old key, so the earlier
    // header counts when it has a number.
    const TUstBilgiler& u = EskiUst.FatIrs_No.isEmpty() ? Ust : EskiUst;
    const db::Cell number = u.FatIrs_No.toStdString(), customer = u.Cari.Kod.toStdString(),
                   branch = std::to_string(u.Sube);
    // The question is sent only when a check is wanted and there is a list to report to. A hit is
    // a warning and does not stop the delete below.
    if (DBSKontrol && FHata
        && Database()
               .run("select 1 from tblehodbs where fatura_no=$1 and cari_kodu=$2 and sube_kodu=$3 and dbs_durum>0",
                   {number, customer, branch})
               ->rows())
        FHata->Ekle(false, 0, 0, THataTip::htIkaz, Msg(5886, "The bank has already processed direct"));
    DeleteFrom(
        "TBLEHODBS", "fatura_no=$1 and cari_kodu=$2 and sube_kodu=$3 and dbs_durum=0", {number, customer, branch});
}

bool THeaderRows::EnableEHODBS() const
{
    if (FAltFat != afSFat || (Ust.Tipi != ftAcik && Ust.Tipi != ftMuhtelIf) || !Ust.Cari.EHODBSCarisi)
        return false;
    // Only the first line is asked about a foreign currency, and a document without lines passes.
    const TGnlKalem* first = FGnlKalemler.IlkKalem();
    return !first || !first->STra_DOVTIP || IsFarkliDovKontYapma(afSFat);
}

namespace {
// One row to be written for the bank. Debits by project carry the number 0 and are told apart by
// the project.
struct TDebit {
    QDateTime date;
    QString project;
    int number;
};
}

// By instalment where the account is split, else by project where it is kept by project.
static std::vector<TDebit> DebitsOf(const TGnlFat& fat)
{
    const TUstBilgiler& u = fat.Ust;
    const QChar split = fat.Prm.CARIDE_BOLUNSUN;
    std::vector<TDebit> debits;
    // The result of the comparison is added to the number, so just amounts above zero raise it:
    // 100, 0 and 50 get 1, 1 and 2. Due dates count in days from the invoice date.
    if (split == 'E' || split == 'K')
        for (int number = 0; const auto& due : fat.DueDates.VadeTop)
            debits.push_back({u.Tarih.addDays(due.value.VadeGunu), due.value.ProjeKodu, number += due.value.Tutar > 0});
    else if (split > ' ' && split != 'H')
        return debits;
    // An account that is split but has no due dates goes on to the projects. A mark other than E,
    // K, H or a blank has already returned an empty list above, so nothing is collected for it.
    if (!debits.empty())
        return debits;
    QStringList projects;
    if (NeededSession().State().ProjeUygulamasiVar != 'H' && u.Cari.ProjeDetay)
        for (const TGnlKalemPtr& line : fat.FGnlKalemler.KlmList())
            projects += line->ProjeKodu;
    else
        projects += u.Proje_Kodu;
    // Lines of projects A, B and A give two debits, not three, both on the payment date.
    projects.removeDuplicates();
    for (const QString& project : projects)
        debits.push_back({u.OdemeTarihi, project, 0});
    return debits;
}

// The bank collects each of them once: an instalment by its number, the whole invoice by its project.
static void LeaveOutProcessed(const TGnlFat& fat, std::vector<TDebit>& debits)
{
    const TUstBilgiler& saved = fat.EskiUst.FatIrs_No.isEmpty() ? fat.Ust : fat.EskiUst;
    TXQuery q;
    int moved = 0;  // to another project since
    // Each processed row takes out the debits that match it: an instalment by its number alone,
    // number 0 by the project as well. A row that matches none raises moved by one, since erase_if
    // then returns 0.
    for (q.RecSQL(Sql("Select Distinct SIRANO, PROJE_KODU From TBLEHODBS Where FATURA_NO = %1 And CARI_KODU = %2"
                      " And SUBE_KODU = %3 And DBS_DURUM > 0",
             saved.FatIrs_No, fat.Ust.Cari.Kod, saved.Sube));
         !q.Eof(); q.Next())
        moved += !std::erase_if(debits, [&](const TDebit& debit) {
            return debit.number == q.Fields(0).AsInteger()
                && (debit.number > 0 || debit.project == q.Fields(1).AsString());
        });
    // For each processed row without a match one debit is dropped from the front. If the bank
    // processed project A and the invoice now has only B, moved is 1 and B is not collected again.
    // The smaller of the two counts keeps the range inside the list.
    debits.erase(debits.begin(), debits.begin() + std::min(moved, int(debits.size())));
}

// The invoice loses its mark when the rows cannot be written: nobody waits for a payment that the bank does not know
// of.
void THeaderRows::SaveEHODBSInfo()
{
    if (FAltFat != afSFat)
        return;
    const std::string branch = std::to_string(Ust.Sube), number = Ust.FatIrs_No.toStdString(),
                      customer = Ust.Cari.Kod.toStdString();
    try {
        db::Transaction together(Database());
        // This also runs for an invoice without the mark, so its unprocessed rows go and none
        // follow.
        DeleteEHODBS(true);
        std::vector<TDebit> debits;
        if (Ust.EHODBS) {
            debits = DebitsOf(document);
            LeaveOutProcessed(document, debits);
        }
        // New rows start with state 0, the one that DeleteEHODBS removes at the next save. An
        // empty project is stored as null.
        for (const TDebit& debit : debits)
            Database().run("insert into tblehodbs "
                           "(sube_kodu,fatura_no,cari_kodu,fatura_tarihi,vade_tarihi,proje_kodu,dbs_durum,sirano) "
                           "values ($1,$2,$3,$4,$5,nullif($6,''),0,$7)",
                {branch, number, customer, Ust.Tarih.date().toString(Qt::ISODate).toStdString(),
                    debit.date.date().toString(Qt::ISODate).toStdString(), debit.project.toStdString(),
                    std::to_string(debit.number)});
        together.commit();
    } catch (const std::exception&) {
        // The transaction was declared inside the try block and has ended by now, so this update
        // does not belong to it. It finds a row only when the header is already stored. The error
        // then goes on to the caller.
        if (Ust.EHODBS)
            Database().run(
                "update tblfatuirs set ehodbs='H' where sube_kodu=$1 and fatirs_no=$2 and cari_kodu=$3 and ftirsip='1'",
                {branch, number, customer});
        throw;
    }
}

// ---- User-defined fields of the header: columns that the company adds to a table beside it

bool THeaderRows::KulTanimSahaBelgeler(TAltFat aAltFat) const { return aAltFat < afAlTalep; }

static QString UserFieldText(const TUstBilgiler& u)  // %1 to %4: branch, kind, number, customer
{
    // Orders have a table of their own. In the other table a slip is told from the rest by an X in
    // YEDEK. Coalesce lets null count as empty; without it a null YEDEK would fail the <> test and
    // the row would not be found.
    const bool order = u.FtIrSip == afASip || u.FtIrSip == afSSip,
               slip = u.FtIrSip == afAmbarG || u.FtIrSip == afAmbarC;
    return QString("Select * From ") + (order ? "TBLSIPAMASSAHAEK" : "TBLFATUIRSSAHAEK")
        + " Where SUBE_KODU = %1 And FTIRSIP = %2 And FATIRS_NO = %3 And Coalesce(CARI_KODU,'') = %4 And "
          "Coalesce(YEDEK,'') "
        + (slip ? "= 'X'" : "<> 'X'");
}

static db::Bound UserFieldRow(const TUstBilgiler& u)
{
    return Bind(TXQuery::SQLWithNoLock(UserFieldText(u)), u.Sube, AltFatKod[u.FtIrSip], u.FatIrs_No, u.Cari.Kod);
}

void THeaderRows::KulTanimSahaOku()
{
    if (Flagler.contains(fgDorbex) || !KulTanimSahaBelgeler(Ust.FtIrSip))
        return;
    TXQuery q;
    // The same question with the values written in, kept in the header; the read below binds them
    // instead. When no row is found the JSON becomes empty, so fields of an earlier read do not
    // linger.
    Ust.KulTanimSahaSQLText = Sql(UserFieldText(Ust), Ust.Sube, AltFatKod[Ust.FtIrSip], Ust.FatIrs_No, Ust.Cari.Kod);
    Ust.KulTanimSahaJson = q.RecSQL(UserFieldRow(Ust)) ? QueryFieldsToJsonText(q) : QString();
}

// Moves fields that end in another kind's letter to the letter of this kind. With _1 as its own
// ending, RENK_6 = x becomes RENK_1 = x unless RENK_1 already has a value. The foreign name goes
// either way, and a null is dropped.
QJsonObject OwnFieldsOfKind(QJsonObject fields, TAltFat kind)
{
    static const QRegularExpression letter("_[0-9A-Z]$");
    const QString own = QString("_%1").arg(QChar(AltFatKod[kind]));
    // keys() gives a list of its own, so taking fields out does not disturb the loop.
    for (const QString& name : fields.keys())
        if (name.contains(letter) && !name.endsWith(own)) {
            const QJsonValue value = fields.take(name);
            const QJsonValue here = fields.value(name.chopped(2) + own);
            if (!value.isNull() && (here.isUndefined() || here.isNull() || here == QString()))
                fields[name.chopped(2) + own] = value;
        }
    return fields;
}

void KulTanimSahaJsonAnahtarYaz(TUstBilgiler& Ust)
{
    if (Ust.KulTanimSahaJson.isEmpty())
        return;
    // The number may have changed since the text was read, as GiveNumber does it, so the key in
    // the text is written over. Text that is no JSON object counts as an empty one, which leaves
    // just these four fields.
    QJsonObject fields = OwnFieldsOfKind(QJsonDocument::fromJson(Ust.KulTanimSahaJson.toUtf8()).object(), Ust.FtIrSip);
    fields["FTIRSIP"] = QString(QChar(AltFatKod[Ust.FtIrSip]));
    fields["CARI_KODU"] = QString(Ust.Cari.Kod);
    fields["FATIRS_NO"] = QString(Ust.FatIrs_No);
    fields["SUBE_KODU"] = Ust.Sube;
    Ust.KulTanimSahaJson = QString::fromUtf8(QJsonDocument(fields).toJson(QJsonDocument::Compact));
}

void THeaderRows::KulTanimSahaUstYaz(TUstBilgiler& Ust)
{
    // The parameter hides the member of the same name, so the header passed in counts. An empty
    // text leaves a stored row as it is.
    if (Ust.KulTanimSahaJson.isEmpty() || !KulTanimSahaBelgeler(Ust.FtIrSip))
        return;
    // This has to come before the copying below, for the row takes branch, kind, number and
    // customer from the text.
    KulTanimSahaJsonAnahtarYaz(Ust);
    const bool order = Ust.FtIrSip == afASip || Ust.FtIrSip == afSSip;
    TXQuery q;
    q.TableName = order ? "TBLSIPAMASSAHAEK" : "TBLFATUIRSSAHAEK";
    q.MasterFields.SetText("SUBE_KODU\nFTIRSIP\nFATIRS_NO\nCARI_KODU\nYEDEK");
    q.AfterInsertOpr = aiNone;
    q.AfterUpdateOpr = auNone;
    q.DefDBValExceptions = "SUBE_KODU";
    if (q.RecSQL(UserFieldRow(Ust)))
        q.Edit();
    else
        q.Insert();
    q.MasterFields.Clear();  // the key comes with the other fields
    JsonToQueryFields(q, QJsonDocument::fromJson(Ust.KulTanimSahaJson.toUtf8()).object());
    // Set after the copying, so a YEDEK in the text cannot override it. It must agree with
    // UserFieldText, or the next read would miss the row.
    q.FieldByName("YEDEK").Set(Ust.FtIrSip == afAmbarG || Ust.FtIrSip == afAmbarC ? "X" : "");
    q.MasterFields.SetText("SUBE_KODU\nFTIRSIP\nFATIRS_NO\nCARI_KODU\nYEDEK");
    q.Post();
}
