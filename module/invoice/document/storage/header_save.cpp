/*
 * Stores the header of a document, new or changed, and the rows that hang on it. Both public ways
 * in lead to InternalUstBilgileriIsle, which checks first and then runs the steps of THeaderSave
 * in a fixed order: the number comes first because the later rows are keyed by it. The steps share
 * the document's main query, which TRowOf sets to one table and clears again, so two of them must
 * not be alive at once. A step that fails throws, and the exception ends as an entry in the error
 * list and a result of false.
 */
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/declared_params.h"
#include "module/core/sql/bound_sql.h"
#include "module/data/cards/customer.h"
#include "module/data/cards/exchange_rates.h"
#include "module/data/dataset/xquery.h"
#include "module/data/writing/batch.h"
#include "module/invoice/document/customer_reads.h"
#include "module/invoice/document/links/document_approval.h"
#include "module/invoice/document/numbers/edocument_numbers.h"
#include "module/invoice/document/links/edocument_records.h"
#include "module/invoice/document/checks/entry_rights.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/document/storage/header_columns.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/numbers/number.h"
#include "module/invoice/document/numbers/number_queries.h"
#include "module/invoice/document/numbers/number_series.h"
#include "module/invoice/document/storage/header_rows.h"
#include "module/invoice/document/storage/stored_state.h"
#include "module/invoice/document/text_helpers.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/params/param_record.h"
#include "platform/base/errors.h"

namespace {
// Leaves the current step by an exception; what follows a call does not run, so anything to be
// noted has to be set before it.
[[noreturn]] void Refuse(const QString& text) { RaiseWarning(text); }

// The document's main query, set to a table for one row; afterwards it is free for the next task.
class TRowOf {
public:
    TRowOf(TXQuery& query, const char* table, std::initializer_list<const char*> keys, int branch) : q(query)
    {
        // The query may still be open from an earlier task of the document.
        q.Close();
        q.TableName = table;
        q.MasterFields.Clear();
        for (const char* key : keys)
            q.MasterFields.Add(key);
        q.AfterInsertOpr = aiNone;
        q.AfterUpdateOpr = auNone;
        q.DefDBValExceptions = "SUBE_KODU;ISLETME_KODU";  // the header says where it belongs
        // The session's own branch needs no default here. The -1 that PlaceOrder gives to orders
        // for everybody adds none either.
        if (branch != NeededSession().Branch() && branch >= 0)
            q.DefaultDBValues.Add("Sube_Kodu=" + QString::number(branch));
    }
    // Runs when a step throws as well, so the next user of the query does not inherit this table,
    // its keys or its defaults. A setting added to the constructor needs its reset here.
    ~TRowOf()
    {
        q.Close();
        q.TableName.clear();
        q.DefDBValExceptions.clear();
        q.MasterFields.Clear();
        q.DefaultDBValues.Clear();
        q.AfterInsertOpr = aiInsert;
        q.AfterUpdateOpr = auNext;
    }
    TRowOf(const TRowOf&) = delete;
    // The condition goes into the statement as it is, so the caller has to quote the values in it.
    void Find(const QString& condition)  // the row for a change, else a new one
    {
        if (q.RecSQL("Select * From " + q.TableName + " Where " + condition))
            q.Edit();
        else
            q.Insert();
    }
private:
    TXQuery& q;
};

class THeaderSave {
public:
    THeaderSave(TGnlFat& document, TUstBilgiler& written) : fat(document), u(written), q(document.FQuery) {}
    bool Allowed() const;
    void GiveNumber(TFaturaDocNumber* controller);
    void WriteHeader(bool update);
    void RecordNumbers(bool update);
    void WriteNotes();
    void WriteForeignCurrency();
    void WriteWalkInCustomer();
private:
    bool IsOneOf(std::initializer_list<TAltFat> kinds) const
    {
        return std::ranges::find(kinds, u.FtIrSip) != kinds.end();
    }
    bool IsOrder() const { return IsOneOf({afASip, afSSip}); }
    bool IsRequestOrOffer() const { return u.FtIrSip >= afAlTalep && u.FtIrSip <= afSatTeklif; }
    bool IsSlip() const { return IsOneOf({afAmbarG, afAmbarC}); }
    // True for the same object and also for another one with the same kind, number, customer and
    // branch. The version that the document remembers may be compared and noted only then.
    bool IsOwnHeader() const
    {
        return &u == &fat.Ust
            || (u.FtIrSip == fat.Ust.FtIrSip && u.FatIrs_No == fat.Ust.FatIrs_No && u.Cari.Kod == fat.Ust.Cari.Kod
                && u.Sube == fat.Ust.Sube);
    }
    void FindStored();
    void WriteOrderType();
    TGnlFat& fat;
    // Either the document's own header or one that the caller passed in. Steps that read fat.Ust
    // beside it depend on the two agreeing.
    TUstBilgiler& u;
    TXQuery& q;
};
}

bool THeaderSave::Allowed() const
{
    if (!WasOpened(fat))  // whoever types or makes it was asked before
        return true;
    const auto may = [&](int module, int program) {
        return CheckDocumentRight(fat, u, poChange, {}, fat.FHata, {module, program});
    };
    if (IsOneOf({afSPSIrs, afSPAIrs}))
        return may(1, u.FtIrSip == afSPSIrs ? 3 : 4);
    // RightFor is called for every kind that gets this far, though its result serves copied orders
    // alone. IsOrder leaves two kinds, so the second branch is afASip.
    if (const TProgramOperation operation = RightFor(fat, poChange); IsOrder() && fat.Flagler.contains(fgKopyalama))
        return u.FtIrSip == afSSip ? CheckRight119(operation, u.Tarih) : CheckRight120(operation, u.Tarih);
    return may(-1, 0);
}

// ---- The number of a new document

static void CheckOfficialNumber(const TUstBilgiler& header, const db::Result& others)
{
    if (others.rows())
        Refuse(header.Gib_Fatirs_No + ' ' + Msg(4754, "is the official number of another"));
}

void THeaderSave::GiveNumber(TFaturaDocNumber* controller)
{
    // A change passes no controller, but it does not come here either. The error is a
    // std::exception, so it still ends as a refusal in the list.
    if (!controller)
        throw std::logic_error("a new document is saved without a number controller");
    controller->SetUstBilgiler(&u);
    controller->FEfatura = u.FtIrSip == afSFat
        && ((fat.EFaturaVar && fat.EFaturaCarisiMi())
            || (fat.Prm.EARSIVUYGULANSIN == 'E' && fat.Flagler.contains(fgPosFat)));
    // The question about the official number travels with the controller's own queries. It is
    // added last, so its answer is the last one in Answers.
    std::optional<db::Bound> official = OfficialNumberQuestion(u, fat.Flagler);
    if (official)
        controller->Also.push_back(*official);
    const TGnlFatNo number = controller->GetUniqueNumber();
    // The number came back unchanged, so it is kept, and the official number is judged by the
    // answer already received.
    if (number == u.FatIrs_No) {
        if (official)
            CheckOfficialNumber(u, *controller->Answers.back());
        return;
    }
    // The number is taken. A proforma, or a document that may not be renumbered by itself, is
    // refused here; the others go on with the new number.
    if (u.FtIrSip == afSProforma || !fat.FKayitliNoOtomatikGuncellensin)
        Refuse(u.FatIrs_No + ' ' + Msg(3644, "is the number of another document."));
    if (IsCariKeyedKind(u.FtIrSip) && HasLinesWithoutHeader(u))
        Refuse(Msg(21914, "The document %1 of this supplier was cleared away").arg(u.FatIrs_No));

    TUstBilgiler& own = fat.Ust;
    // Written to both headers, since the one being saved may be another object than the document's
    // own.
    u.FatIrs_No = own.FatIrs_No = number;
    // The official number may follow from the document number and is worked out again. It stays as
    // it was for fgEArsiv, and for kinds keyed by customer when it is already filled.
    QString changed = own.Gib_Fatirs_No;
    if (own.EBelgeKont == 1 && (own.FtIrSip == afSIrs || own.FtIrSip == afDepo || own.FtIrSip == afAmbarC))
        GibNoYilSonuKontrol(own.FatIrs_No, changed, own.Tarih);
    else if (!fat.Flagler.contains(fgEArsiv) && !(IsCariKeyedKind(own.FtIrSip) && !changed.isEmpty()))
        GetGibFatIrsNo(
            own.FtIrSip, fat.Prm, own.Cari, changed, false, own.Exporttype, own.Tipi, own.FatIrs_No, own.Tarih);
    u.Gib_Fatirs_No = own.Gib_Fatirs_No = changed;
    // The earlier answer was about the old official number, so the question is built and sent once
    // more.
    if ((official = OfficialNumberQuestion(own, fat.Flagler)))
        CheckOfficialNumber(own, *NeededSession().Connection().run(official->sql, official->values));
}

// ---- The header row

static const TSpecialParam riskyOrderSavedTwice{
    "FATURA", "RISKLISIPARISBASIM", 44406, "A document that another user has completed meanwhile may be"};

// Whoever saves over a document that another user changed meanwhile would undo that change unseen.
void THeaderSave::FindStored()
{
    // Inside a transaction the row is locked, so the version and state compared below cannot
    // change before the write. An empty customer code is looked up as null, for a comparison with
    // = would not find it.
    if (!q.RecSQL(Bind("Select * From " + q.TableName + " Where FtIrSip = %1 And FatIrs_No = %2 And Cari_Kodu "
                + (u.Cari.Kod.isEmpty() ? "Is Null" : "= %3") + " And Sube_Kodu" + HeaderBranches(fat, u)
                + (q.DataBase().inTransaction() ? " For Update" : ""),
            AltFatKod[u.FtIrSip], u.FatIrs_No, u.Cari.Kod)))
        Refuse(Msg(3199, "The document was not found. Another user"));
    // If the document was opened at version 4 and the row now has 5, somebody saved in between.
    // Without a remembered version nothing is compared.
    if (fat.FSurum && IsOwnHeader() && *fat.FSurum != q.FieldByName("SURUM").AsInteger())
        Refuse(Msg(9100, "Another user changed the document after"));
    const QString stored = q.FieldByName("UPDATE_KODU").AsString();
    // Only a document that was incomplete (Y) in memory while the row has lost its Y goes on to
    // the check below.
    if (fat.Ust.FtIrSip == afDepo || fat.Ust.Update_Kodu != 'Y' || stored.startsWith('Y'))
        return;
    // It was completed meanwhile: somebody else typed on in this incomplete document.
    if (!riskyOrderSavedTwice.IsOn() || (fat.IsSiparis() && !stored.startsWith('X'))) {
        fat.Save.SonHataKodu = 999;
        Refuse(Msg(3200, "The document was completed meanwhile."));
    }
}

// Orders, requests and offers under approval stay open whatever was typed, and remember the side of the border.
void THeaderSave::WriteOrderType()
{
    const bool byBorder = fat.Flagler.contains(fgYurticiYurtdisi);
    const auto set = [&](int type) { q.FieldByName("TIPI").Set(type); };
    // The side of the border goes to C_YEDEK6 because TIPI, which held it, may be overwritten with
    // 3 here or with the closed type below.
    if (fat.Approval.OnayUygulanirMi() || byBorder) {
        q.FieldByName("C_YEDEK6").Set(u.Tipi == ftYurtDisi ? "E" : "X");
        if (!byBorder && !(u.FtIrSip == afASip && fat.Flagler.contains(fgSiparisOnayCaridenPasif)))
            set(3);
    }
    const TGnlKalemler& lines = fat.FGnlKalemler;
    // Requests and offers, unapproved documents and those without lines count as open. For the
    // rest the loop stops at the first line not marked K: K and K close the order, K and a blank
    // leave it open.
    bool open = IsRequestOrOffer() || !fat.Onaylandimi() || !lines.KalemAdedi();
    for (int i = 0; i < lines.KalemAdedi() && !open; i++)
        open = lines.GetKalem(i)->STra_HTUR != 'K';
    if (!open)  // every line is closed; a new one has no mark yet
        set(FatTipKod[ftKapali]);
    // Comes last so that it also wins over the closed type set just before.
    if (u.FtIrSip == afASip && fat.Flagler.contains(fgSiparisOnayCaridenAktif))
        set(3);
}

static const TSpecialParam unapprovedStays{
    "FATURA", "ONAYSIZBELGEDEGISMESIN", 44407, "Corrected orders, requests and offers keep their state"};

void THeaderSave::WriteHeader(bool update)
{
    // Has to live to the end of the method, since its destructor clears the query that the steps
    // below fill.
    const TRowOf row(q, AltFatUstKaynak[u.FtIrSip], {"SUBE_KODU", "FTIRSIP", "FATIRS_NO", "CARI_KODU"}, u.Sube);
    QVariant keptType;
    if (update) {
        FindStored();
        q.Edit();
        // The stored type is read now because WriteUstRecord writes over the row. WriteOrderType
        // runs after it is put back and may still change it.
        if (fat.Onaylandimi() && (IsOrder() || IsRequestOrOffer()) && !fat.Approval.OnayUygulanirMi()
            && unapprovedStays.IsOn())
            keptType = q.FieldByName("TIPI").Value();
    } else {
        q.RecSQL("Select * From " + q.TableName + " Where 1=2");
        q.Insert();
        // Orders get this field in WriteOrderType instead, and for the two depot kinds it is left
        // alone.
        if (!IsOneOf({afDepo, afLokalDepo, afASip, afSSip}))
            q.FieldByName("C_YEDEK6").Set(u.Tipi == ftIhracat || u.Tipi == ftYurtDisi ? "E" : "X");
    }
    WriteUstRecord(q, u, fat);
    // A new document has no kept type; the empty value converts to 0 and nothing is put back.
    if (keptType.toInt())
        q.FieldByName("TIPI").Set(keptType);
    if (IsOrder() || IsRequestOrOffer())
        WriteOrderType();

    // Waybills that are made again keep the day and the user of the first time.
    if ((u.FtIrSip == afSPAIrs || (u.FtIrSip == afAIrs && fat.Flagler.contains(fgFatToIrs)))
        && !IsZeroDate(fat.Ust.KayitTarihi) && !fat.Ust.KayitYapanKullanici.isEmpty()) {
        q.DefaultDBValues.Add("KAYITTARIHI=" + DateTimeToLocalStr(fat.Ust.KayitTarihi));
        q.DefaultDBValues.Add("KAYITYAPANKUL=" + fat.Ust.KayitYapanKullanici);
    }
    // The row was found by FindStored, so a stored 4 becomes 5. Whoever still holds version 4 is
    // then refused there.
    const int version = update ? q.FieldByName("SURUM").AsInteger() + 1 : FirstVersion();
    q.FieldByName("SURUM").Set(version);
    // In a batch nothing is posted here, so the state passed along has to tell an update from an
    // insert.
    if (fat.batchInsUpd && fat.fEnableBatchInsUpd)  // nobody asks for it before its lines are written
        fat.batchInsUpd->GetFromXQuery(q, false, update ? dsEdit : dsInsert);
    else
        q.Post();
    // Another header's version must not be noted as that of the document.
    if (IsOwnHeader())
        NoteHeaderWritten(fat, u, version, !update);
}

// The last number of each series, as the next document will be offered it.
void THeaderSave::RecordNumbers(bool update)
{
    // A change records its number only if the document was not opened from storage and
    // BasimSonNumara is filled.
    if (fat.Save.Sonnoyazma || (update && (WasOpened(fat) || fat.Save.BasimSonNumara.isEmpty())))
        return;
    // This may be empty; the series is then a null character instead of the first one of the
    // number.
    const TGnlFatNo last = fat.HeaderRows.SonNumaraKontrol(u.FatIrs_No);
    StoreFaturaNo(last.isEmpty() ? QChar() : last[0],
        fat.Flagler.contains(fgIrsaliyeBirlesmis) || fat.Prm.FATURADA_SERI_VARMI == 'E', u.FtIrSip, last);
    // The first three characters are the series: ABC for a number that starts with ABC.
    if (NumberedAsEDocument(fat, u.FtIrSip))
        UpdateEfatNoTek(last.left(3), u.FtIrSip, last);
    // Slip numbers are kept at 15 characters, so 123 is recorded as twelve zeros and 123.
    if (fat.Prm.AMBNO_TAKIBI == 'E' && IsOneOf({afSIrs, afAIrs, afDepo, afLokalDepo}) && !u.AmbFisNo.isEmpty())
        StoreFaturaNo('0', false, afAmbarG, u.AmbFisNo.rightJustified(15, '0'));
}

// ---- Rows beside the header

void THeaderSave::WriteNotes()
{
    // Without notes the method leaves a stored row as it is.
    if (!fat.EkAciklamalar() || fat.SiparisMerkez())
        return;
    TRowOf row(q, "TBLFATUEK", {"SUBE_KODU", "FKOD", "FATIRSNO", "CKOD"}, u.Sube);
    // The row may hold an empty customer as null or as empty text; Coalesce finds both.
    row.Find("FKod = '" + QString(QChar(AltFatKod[u.FtIrSip])) + "' And FatIrsNo = " + QuotedSQLStr(u.FatIrs_No)
        + " And Coalesce(CKod,'') = " + QuotedSQLStr(u.Cari.Kod) + " And Sube_Kodu" + HeaderBranches(fat, u));
    WriteFatuEkRecord(q, fat.Ek, u);
    // TRowOf excludes the branch from the defaults, so it is set by hand.
    q.FieldByName("SUBE_KODU").Set(int(u.Sube));
    q.Post();
}

// Discounts of export documents in their currency, and the long code of warehouse slips.
void THeaderSave::WriteForeignCurrency()
{
    const bool abroad = fat.Ust.Tipi == ftIhracat || fat.Ust.Tipi == ftYurtDisi;
    if (!abroad && !IsSlip())
        return;
    double rate = GetKurFromQuery(fat.Ust.DovizTip, KurCariKoduGetir(fat.Ust), fat.Ust.Tarih);
    // A proforma with a foreign gross total can use its own rate, if disticparam says so: 3000
    // over 100 gives 30. The test for a total also keeps the division from zero.
    if (u.FtIrSip == afSProforma && fat.Ust.DovizBrutToplam) {
        const auto ownRate = NeededSession().Connection().run(
            "select 1 from disticparam where dis_tic_tipi=0 and c_yedek2='E'");
        if (ownRate->rows())
            rate = fat.Ust.BrutTutar / fat.Ust.DovizBrutToplam;
    }
    double net = 0;
    for (int i = 0; i < fat.FGnlKalemler.KalemAdedi(); i++) {
        const TGnlKalem& line = *fat.FGnlKalemler.GetKalem(i);
        // A price that includes KDV is reduced to the net one before it is multiplied by the
        // quantity: 120 at 20 percent counts as 100.
        net += line.STra_DOVFIAT / (u.KDV_Dahilmi ? 1 + line.STra_KDV / 100 : 1) * fat.FGnlKalemler.GCMFMik(line);
    }

    TRowOf row(q, "TBLFATUIRSDOVINFO", {"SUBE_KODU", "FATIRS_NO", "CARI_KODU", "FTIRSIP"}, u.Sube);
    row.Find("FtIrSip = '" + QString(QChar(AltFatKod[u.FtIrSip])) + "' And FatIrs_No = " + QuotedSQLStr(u.FatIrs_No)
        + " And " + (u.Cari.Kod.isEmpty() ? QString("Cari_Kodu Is Null") : "Cari_Kodu = " + QuotedSQLStr(u.Cari.Kod))
        + " And Sube_Kodu" + HeaderBranches(fat, u));
    const auto set = [&](const QString& column, const QVariant& value) { q.FieldByName(column).Set(value); };
    set("SUBE_KODU", int(u.Sube));
    set("FATIRS_NO", QString(u.FatIrs_No));
    set("CARI_KODU", QString(u.Cari.Kod));
    set("FTIRSIP", QString(QChar(AltFatKod[u.FtIrSip])));
    set("S_YEDEK1", QString(fat.Ust.TempUzunKod));
    if (IsSlip())
        set("C_YEDEK1", "X");
    for (int i = 1; i <= 3; i++) {
        // A reference into the header, so an amount worked out here stays in memory too.
        double& foreign = u.DovGen_Isk[i].Tutar;
        // Just a missing foreign amount is worked out: 300 at a rate of 30 gives 10. One that is
        // already there is kept, and with a rate of 0 it remains 0. A discount without a local
        // amount is stored as 0.
        if (u.Gen_Isk[i].Tutar > 0 && foreign == 0 && rate)
            foreign = u.Gen_Isk[i].Tutar / rate;
        set(QString("GEN_ISK%1T").arg(i), u.Gen_Isk[i].Tutar > 0 ? foreign : 0.0);
    }
    set("DOVIZTIP", u.DovizTip);
    set("BRUTTUTAR", net);
    set("GENELTOPLAM", u.DovizTut);
    q.Post();
}

void THeaderSave::WriteWalkInCustomer()
{
    if (u.Cari.Kod != kWalkIn || IsTransfer(fat.FAltFat) || !fat.Prm.MuhtelifCariKaydet)  // of a transfer: nobody
        return;
    TRowOf row(q, "TBLMUHTELIFCASABIT", {"SUBE_KODU", "FTIRSIP", "FATIRS_NO"}, u.Sube);
    // The customer is not part of this key: the code is kWalkIn for all of these rows and would
    // tell nothing apart.
    row.Find("Sube_Kodu" + HeaderBranches(fat, u) + " And FtIrSip = '" + QChar(AltFatKod[u.FtIrSip])
        + "' And FatIrs_No = " + QuotedSQLStr(u.FatIrs_No));
    q.FieldByName("SUBE_KODU").Set(int(u.Sube));
    WriteMuhtelifCari(q, u);
    q.Post();
}

// Orders for several branches are everybody's, at the head office of a holding those of all its units.
static void PlaceOrder(const TGnlFat& document, TUstBilgiler& header)
{
    const bool everybodys = header.SipIrsFatFlag == 'P';
    // Nothing to do when the P mark and branch -1 agree, both present or both absent. An order
    // with P in branch 3 moves to -1, and one that lost its P moves from -1 to the document's
    // branch.
    if (!IsOrder(header.FtIrSip) || everybodys == (header.Sube == -1))
        return;
    const int unit = NeededSession().Company().IsletmeKodu;
    header.Sube = int16_t(everybodys ? -1 : document.FSube_Kodu);
    // Unit 0 is the head office here; its orders for everybody get -1, those of another unit keep
    // that unit.
    header.Isletme_Kodu = int16_t(everybodys && unit == 0 ? -1 : unit);
}

// ---- What the document offers

bool THeaderRows::UstBilgileriKaydet(bool StartTrn, TUstBilgiler* UstBilgi, TFaturaDocNumber* FatDocNumberController)
{
    return InternalUstBilgileriIsle(StartTrn, UstBilgi, false, FatDocNumberController);
}

bool THeaderRows::UstBilgileriDuzelt(bool StartTrn, TUstBilgiler* UstBilgi)
{
    // No controller is needed, as a change keeps its number.
    return InternalUstBilgileriIsle(StartTrn, UstBilgi, true, nullptr);
}

bool THeaderRows::InternalUstBilgileriIsle(
    bool StartTrn, TUstBilgiler* UstBilgi, bool Duzelt, TFaturaDocNumber* FatDocNumberController)
{
    TUstBilgiler& header = UstBilgi ? *UstBilgi : Ust;
    // Returns false in any case; without an error list the reason is lost.
    const auto refuse = [&](const QString& reason) {
        if (FHata)
            FHata->Ekle(false, 0, 0, THataTip::htIkaz, reason);
        return false;
    };
    // Comes before the rights and the keys, since both work with the branch that it may change.
    PlaceOrder(document, header);
    THeaderSave save(document, header);
    if (!save.Allowed())
        return false;
    // Written by the bulk run that makes it, and never changed; one that came back is confirmed by its user.
    if (document.SubeFiltresiz() && !Flagler.contains(fgTopluFat) && StageOf(document) == Stage::Finished)
        return refuse(Msg(21973, "The head office made this invoice for several branches."));
    const bool hasType = header.FtIrSip <= afAIrs || header.FtIrSip == afASip || header.FtIrSip == afSSip
        || (header.FtIrSip >= afAlTalep && header.FtIrSip <= afSatTeklif);
    // This and the checks above return before a transaction is begun, so they have nothing to roll
    // back.
    if (hasType && header.Tipi == ftBos)
        return refuse(Msg(1994, "No document type is chosen."));
    if (StartTrn && !BeginDocTransaction(FQuery))
        return false;
    try {
        if (!Duzelt)
            save.GiveNumber(FatDocNumberController);
        // The header is written after its number is settled and before its rows; the number may
        // have been replaced in the step above.
        save.WriteHeader(Duzelt);
        save.RecordNumbers(Duzelt);
        save.WriteNotes();
        save.WriteForeignCurrency();
        // This step and the next take their key from the document's own header, while the
        // user-defined fields go by the one passed in. GiveNumber has put a new number into both.
        InsertEIrsaliyeEkBilgiler();
        InsertHalMasrafEk();
        KulTanimSahaUstYaz(header);
        save.WriteWalkInCustomer();
        // Nothing is committed here, even when StartTrn opened the transaction; that is left to
        // the caller.
        return true;
    } catch (const std::exception& error) {
        // A transaction that the caller began is the caller's to roll back. Until then, rows
        // written by earlier steps are still in it.
        if (StartTrn)
            RollbackTransaction(&FQuery.DataBase());
        return refuse(QString::fromUtf8(error.what()));
    }
}

std::unique_ptr<TXQuery> THeaderRows::CreateHeaderQuery()
{
    auto row = std::make_unique<TXQuery>();
    row->TableName = AltFatUstTablo[Ust.FtIrSip];
    row->RightChecking = false;
    row->RecSQL("Select * From " + row->TableName + " Where 1 = 2");
    // The row is filled but not posted, so the table does not change. The caller owns the query
    // and can read the header's columns from it.
    row->Insert();
    WriteUstRecord(*row, Ust, document);
    return row;
}
