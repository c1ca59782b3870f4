/*
 * Posts a transport's cost in place of what an earlier confirmation posted, or only removes that.
 * Run fills the engine and settles the approval path first, then opens the transaction, locks the
 * stored transport, compares it with the row on the page, takes the old posting back and writes
 * the new one together with the row. TakeBackTransport uses the same removal inside its caller's
 * transaction. ENTEGREFKEY ties the transport to its cash movement or voucher, while the cost rows
 * of the goods are found by the transport number.
 */
#include "module/logistics/engine/transport/transport_confirmation.h"
#include "module/banking/engine/vouchers/whole_voucher.h"
#include "module/banking/rules/accounts/cash_movement.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/links/moved_costs.h"
#include "module/logistics/rules/transport/transport_documents.h"
#include "platform/base/errors.h"

// ---- Taking back

static CachedRows PostedUnder(const char* columns, const char* table, const QString& key)
{
    // One row is enough: callers need only the SIRA of a cash movement, or the series and number
    // that name a voucher as a whole.
    return CachedRows(Database().run(Sql("Select %1 From %2 Where SUBE_KODU = %3 And ENTEGREFKEY = %4 Limit 1",
        SqlPiece{columns}, SqlPiece{table}, NeededSession().Branch(), key)
                                         .toStdString()));
}

static void DeletePosted(const QString& key, const QString& caption)
{
    // A key leads to a cash movement or else to a voucher. If neither table knows it, nothing is
    // deleted and no warning is raised.
    if (const CachedRows cash = PostedUnder("SIRA", "TBLKASA", key); cash.Found()) {
        if (const TDeletedSafeResult gone = KasaHareketSil(cash.Integer("SIRA")); !gone.IsDeleted)
            RaiseWarning(Msg(-7302, "The cash movement was not deleted.") + ' ' + gone.Description);
    } else if (const CachedRows voucher = PostedUnder("SERI_NO, DEKONT_NO", "TBLDEKOTRA", key); voucher.Found()) {
        const auto gone = DekontSil(voucher.Text("SERI_NO"), voucher.Text("DEKONT_NO"), caption);
        if (!gone.IsDeleted)
            RaiseWarning(Msg(-7301, "The voucher was not deleted.") + ' ' + gone.Description);
    }
}

// What it adds to the goods. Those that went to another branch bear their part there; then I_YEDEK8 names the branch of
// the transport.
static QString CostRows(const QString& number)
{
    // A row of branch 3 with I_YEDEK8 = 1 belongs to the transport of branch 1; where I_YEDEK8 is
    // null, the row's own branch counts. The search spans several branches, so the number alone
    // would also find rows of another branch's transport.
    return Sql("SUBE_KODU = Any(K_BRANCHES()) And STHAR_FTIRSIP Is Null And FISNO = %2 And STHAR_HTUR = 'E' And"
               " Coalesce(I_YEDEK8, SUBE_KODU) = %1",
        NeededSession().Branch(), number);
}

static void TakeBackPosting(const QString& number, const QString& key, const QString& caption)
{
    // Without a key there is no ledger entry to look for, but the cost rows below are still
    // removed.
    if (!key.isEmpty())
        DeletePosted(key, caption);
    const QString costs = CostRows(number);
    // It is given the condition and not the rows, so it must run before the Delete; afterwards the
    // same condition finds nothing.
    LetCostsFollow(costs);
    Database().run(("Delete From TBLSTHAR Where " + costs).toStdString());
}

void TakeBackTransport(const QString& number, const QString& caption)
{
    // The key is the one that LockTransport returns, so the caller need not know what was posted.
    TakeBackPosting(number, LockTransport(number).postingKey, caption);
    Database().run(
        Sql("Delete From TBLNAKLIYEBELGELINK Where SUBE_KODU = %1 And NAKLIYENO = %2", NeededSession().Branch(), number)
            .toStdString());
}

// ---- Confirming

namespace {
class TConfirmation {
public:
    TConfirmation(TXQuery& row, const TTransportPosting& chosen) : transport(row), posting(chosen) {}
    void Run();
private:
    double Amount(const QString& column) const { return transport.FieldByName(column).AsFloat(); }
    QString Text(const QString& column) const { return transport.FieldByName(column).AsString().trimmed(); }
    void CheckUnchanged(const TStoredTransport& stored) const;
    void MakeEngine();
    TNakliyeMaliyeti Cost(const char* column, const char* withholding) const;
    void FillVoucher(TDekontEntegrasyon& voucher) const;
    void Post();

    // Both are references: the row and the choices must outlive this object.
    TXQuery& transport;
    const TTransportPosting& posting;
    std::unique_ptr<TNakliyeBaseEntegrasyon> engine;  // none: nothing is posted
};
}

void TConfirmation::CheckUnchanged(const TStoredTransport& stored) const
{
    // The locked record is held against the row as the user loaded it. A different key or change
    // date stops the confirmation before anything is taken back.
    if (stored.postingKey != Text("ENTEGREFKEY")
        || stored.changed != transport.FieldByName("DUZELTMETARIHI").AsDateTime())
        RaiseWarning(Msg(37036, "Another user has changed the transport"));
}

void TConfirmation::MakeEngine()
{
    // The engine stays empty then, and the later steps test for that. An earlier posting is still
    // taken back and the key is emptied.
    if (!posting.kind)
        return;
    engine = TEntegrasyonFactory::GetEntegrasyonEngine(*posting.kind);
    engine->FisNo = Text("NAKLIYENO");
    engine->Tarih = transport.FieldByName("NAKLIYETARIHI").AsDateTime();
    engine->GirisCikis = Text("GIRISCIKIS") == "C" ? 'C' : 'G';
    engine->GelirGiderHesap = posting.expenseAccount;
    engine->DagitimTip = posting.distribution;
    engine->Tutar = Amount("TOPLAMMALIYET");
    engine->DovizTipi = transport.FieldByName("DOVTIP").AsInteger();
    engine->DovizTutar = Amount("TOPLAMDOVMALIYET");
    engine->Kur = posting.rate;
    engine->Caption = posting.caption;
    // Cost divides by the rate, so this has to stand before FillVoucher.
    if (engine->DovizTipi != 0 && posting.rate <= 0)
        RaiseWarning(Msg(37037, "The exchange rate is missing."));
    if (auto* cash = dynamic_cast<TKasaEntegrasyon*>(engine.get()))
        cash->KasaKod = posting.cashRegister;
    else if (auto* voucher = dynamic_cast<TDekontEntegrasyon*>(engine.get()))
        FillVoucher(*voucher);
}

TNakliyeMaliyeti TConfirmation::Cost(const char* column, const char* withholding) const
{
    const double amount = Amount(column);
    // 1000 at a rate of 40 gives 25 in the foreign currency. With DovizTipi 0 the rate is not
    // touched, so it may be 0.
    return {amount, engine->DovizTipi != 0 ? amount / posting.rate : 0, Text(withholding)};
}

void TConfirmation::FillVoucher(TDekontEntegrasyon& voucher) const
{
    voucher.CariKod = Text("NAKCARKOD");
    voucher.KDVOran = posting.vatRate;
    voucher.Hesapkodu = posting.vatAccount;
    voucher.VadeTarihi = posting.dueDate;
    voucher.Maliyetler = {Cost("TASIMANETMALIYET", "TASTEV_KOD"), Cost("EKMALIYET1", "EXMAL1TEV_KOD"),
        Cost("EKMALIYET2", "EXMAL2TEV_KOD"), Cost("EKMALIYET3", "EXMAL3TEV_KOD"), Cost("EKMALIYET4", "EXMAL4TEV_KOD")};
}

void TConfirmation::Post()
{
    // Kept because the row in memory is no part of the transaction: if saving fails, it must show
    // its former key again, not that of a posting that was never committed.
    const QVariant before = transport.FieldByName("ENTEGREFKEY").Value();
    if (engine) {
        engine->DoEntegrasyon();
        LetCostsFollow(CostRows(engine->FisNo));
    }
    transport.Edit();
    // EntegRefKey is read after DoEntegrasyon has run. Without an engine the key becomes empty,
    // which later tells TakeBackPosting that there is nothing in the ledger.
    transport.FieldByName("ENTEGREFKEY").Set(engine ? engine->EntegRefKey : QString());
    try {
        transport.Post();
    } catch (...) {
        transport.FieldByName("ENTEGREFKEY").Set(before);
        throw;
    }
}

void TConfirmation::Run()
{
    // Both steps come before the transaction, so no lock is held while the approval path is being
    // settled.
    MakeEngine();
    if (engine)
        engine->AskApprovalPath();
    db::Transaction whole(Database());
    const TStoredTransport stored = LockTransport(Text("NAKLIYENO"));
    CheckUnchanged(stored);
    if (engine)
        engine->PrepareData();
    // CheckUnchanged and PrepareData stay outside, so their own messages reach the caller without
    // the text about saving. The old posting goes first, because CostRows could not tell old cost
    // rows from new ones.
    try {
        TakeBackPosting(Text("NAKLIYENO"), stored.postingKey, posting.caption);
        Post();
        whole.commit();
    } catch (const EAbort&) {  // a field was refused
        throw;
    } catch (const std::exception& error) {
        RaiseWarning(Msg(3335, "The transport was not saved.") + '\n' + QString::fromUtf8(error.what()));
    }
}

void ConfirmTransport(TXQuery& transport, const TTransportPosting& posting) { TConfirmation(transport, posting).Run(); }
