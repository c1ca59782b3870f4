#include "module/entry/demo_edocuments.h"
#include "module/core/format/calendar.h"
#include "module/core/format/dates.h"
#include "module/core/session/login.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/special_params.h"
#include "module/core/settings/shared_params.h"
#include "module/edoc/engine/exchange/efatura_manager.h"
#include "module/edoc/engine/exchange/envelope_manager.h"
#include "module/edoc/engine/exchange/response_manager.h"
#include "module/edoc/engine/incoming/matching.h"
#include "module/invoice/document/numbers/edocument_numbers.h"
#include "module/edoc/engine/records/envelope_records.h"
#include "module/edoc/engine/records/rows.h"
#include "module/entry/demo_document.h"
#include "module/entry/demo_documents.h"
#include "module/invoice/document/extension_records.h"
#include "module/invoice/params/params.h"
#include "platform/base/errors.h"
#include "platform/database/app_lock.h"

namespace {
constexpr const char *kTrader = "120100", *kTraderAsSupplier = "320100", *kPerson = "120101", *kTwoMailboxes = "120102";
constexpr const char *kLamp = "STK-001", *kChair = "STK-002", *kOil = "STK-003", *kRope = "HLT-001";

// Cards that only these documents need.
constexpr const char* kCards[] = {
    // Parcels need a postcode and a telephone number, transports a distance; the customer below has those of 120100.
    R"(update tblcasabit c set postakodu = coalesce(postakodu, postcode), cari_tel = coalesce(cari_tel, phone),
        nakliye_katsayisi = coalesce(nullif(nakliye_katsayisi, 0), distance)
        from (values ('120100', '06680', '0312 555 10 00', 450), ('120101', '35250', '0232 555 10 01', 330))
            as place (code, postcode, phone, distance)
        where cari_kod = code)",
    // A customer with two mailboxes, whose company is not here: what is sent to him stays on its way.
    R"(insert into tblcasabit select (jsonb_populate_record(t, '{"cari_kod": "120102", "cari_isim": "Çınar Market A.Ş.",
        "vergi_numarasi": "7310456287", "cari_adres": "Çınarlı Caddesi No: 21", "email": "muhasebe@cinar.example"}')).*
        from tblcasabit t where cari_kod = '120100' on conflict do nothing)",
    R"(insert into tblcasabitek select (jsonb_populate_record(t, '{"cari_kod": "120102"}')).*
        from tblcasabitek t where cari_kod = '120100' on conflict do nothing)",
    R"(insert into tblefatcari (identifier, alias, title, efattype, tarih, profileid, aktif)
        select '7310456287', 'urn:mail:' || box || '@cinar.example', 'Çınar Market A.Ş.', 'OZEL', date '2020-01-01', 1, 'E'
        from unnest(array['merkezpk', 'depopk']) as box on conflict do nothing)",
    // Rope, whose unit has no code of the authority: its invoice fails until somebody enters one. And a service that
    // the other company does not know, so that the purchase is left for its user to finish.
    R"(insert into tblstsabit select (jsonb_populate_record(t, own)).* from tblstsabit t, (values
        (jsonb '{"stok_kodu": "HLT-001", "stok_adi": "Halat", "olcu_br1": "MT"}'),
        (jsonb_build_object('stok_kodu', upper(left(current_schema, 2)) || '-BAKIM', 'stok_adi', 'Bakım hizmeti')))
        as cards (own) where t.stok_kodu = 'STK-001' on conflict do nothing)",
    R"(insert into tblstsabitek select (jsonb_populate_record(t, jsonb_build_object('stok_kodu', s.stok_kodu))).*
        from tblstsabitek t, tblstsabit s where t.stok_kodu = 'STK-001' and (s.stok_kodu = 'HLT-001' or s.stok_kodu ~ '-BAKIM$')
        on conflict do nothing)",
    R"(update tblsfatuprm set fat_altm2_varmi = 'E', fat_altm2_tanim = 'TEVKİFAT', tevkifatoranipay = 5,
        tevkifatoranipayda = 10 where coalesce(fat_altm2_varmi, 'H') <> 'E')",
    "update tblefatprm set efattevkod = 616 where coalesce(efattevkod, 0) = 0",
    "update tblearsivprm set efattevkod = 616 where coalesce(efattevkod, 0) = 0",
};

void RaiseAny(const QStringList& problems)
{
    if (!problems.isEmpty())
        RaiseWarning(problems.join('\n'));
}

QString YearOf(const QDateTime& day) { return day.toString("yyyy"); }

std::string StepName(const char* step) { return std::string("edocuments ") + step; }

bool IsDone(const char* step)
{
    return Database()
               .run("select 1 from korvan.schema_files where (company, file) = ($1, $2)",
                   {NeededSession().Login().company, StepName(step)})
               ->rows()
        > 0;
}

bool NoteStep(const char* step)  // false: it was noted before
{
    return Database()
               .run("insert into korvan.schema_files values ($1, $2) on conflict do nothing",
                   {NeededSession().Login().company, StepName(step)})
               ->affected()
        > 0;
}

// A program that is ended meanwhile has done all of it or nothing.
void Whole(const char* step, const std::function<void()>& work)
{
    db::Transaction all(Database());
    if (!NoteStep(step))
        return;
    work();
    all.commit();
}

// Its pieces are committed one by one, and each looks first whether it is there.
void InPieces(const char* step, const std::function<void()>& work)
{
    if (IsDone(step))
        return;
    work();
    NoteStep(step);
}

class TDemoTrader {  // one of the two companies
public:
    TDemoTrader(TBasisClass& session, const char* letters) : session(session), letters(letters) {}
    void Enter();
    void Send();
    void SendLate();  // what the other one has not downloaded yet
    void Answer(const TDemoTrader& seller);
    void SetBack(std::span<const TDemoTrader> sellers) const;
    void Transfer(const char* step) const
    {
        const SessionScope inForce(&session);
        InPieces(step, [] { RaiseAny(RunEDocumentDataTransfer().Problems); });
    }

private:
    QString Number(char series, int n) const { return letters + series + QString("%1").arg(n, 12, 10, QChar('0')); }
    QString Official(char series, int n) const
    {
        return letters + series + year + QString("%1").arg(n, 9, 10, QChar('0'));
    }
    void Save(
        char series, int n, int daysAgo, const char* customer, TDemoLines lines, TDemoTerms terms = TDemoTerms::Plain);
    void EnterInvoices();
    void EnterWaybills();
    void EnterArchiveInvoices();
    void Draft(char series, int n, const std::function<void(TEfaturaManager&)>& choose = {});
    void SendDrafts(char series, std::initializer_list<int> numbers, const QString& alias = {});
    int ArchiveKey(int n) const;
    void AnswerOnce(const QString& uuid, const std::function<void()>& prepare);
    void AnswerInvoice(const QString& official, TYanitFlag answer, const QString& reason = {});
    void AnswerWaybill(const QString& official);
    void BookPurchase(const TDemoTrader& seller);
    void TypePurchase(const TDemoTrader& seller);

    TBasisClass& session;
    const QString letters, year = YearOf(Today());
};

// ---- Documents

void TDemoTrader::Save(char series, int n, int daysAgo, const char* customer, TDemoLines lines, TDemoTerms terms)
{
    const TAltFat kind = series == 'I' ? afSIrs : afSFat;
    TDemoDocument document(kind);
    document.Begin({kind, Number(series, n), customer},
        std::max(Today().addDays(-daysAgo), LocalizationConvert::GetFirstDayDateofYear(Today())), terms);
    TUstBilgiler& u = document.fat.Ust;
    u.Gib_Fatirs_No = Official(series, n);
    if (kind == afSIrs) {
        u.EBelgeKont = 1;
        TEIrsEkBilgiler& carrier = document.fat.EIrsEkBilgiler;
        carrier.LICENSEPLATEID = "34KRV101";
        carrier.DPERSON1FIRSTNAME = "Hasan", carrier.DPERSON1FAMILYNAME = "Demir", carrier.DPERSON1NID = "11111111110";
        carrier.SEVKTAR = u.Tarih.addDays(1);
    }
    for (const TDemoLine& line : lines) {
        document.AddLine(line);
        if (line.dollars)
            u.DovizTip = 1;
    }
    if (series == 'A')
        u.Cari.EFaturaCari = false;
    document.Save(terms);
}

void TDemoTrader::EnterInvoices()
{
    const char* const service = letters == "DM" ? "DE-BAKIM" : "OR-BAKIM";
    Save('F', 1, 9, kTrader, {{kLamp, 12, 100}});
    Save('F', 2, 5, kTrader, {{kLamp, 10, 100, 10}, {kChair, 4, 250}, {kOil, 5, 80}});
    Save('F', 3, 4, kTrader, {{kLamp, 30, 140}});
    Save('F', 4, 1, kTrader, {{kOil, 24, 80}});
    Save('F', 5, 1, kTrader, {{.stock = kLamp, .quantity = 20, .price = 84.6, .dollars = 2}});
    Save('F', 6, 0, kTrader, {{kChair, 20, 250}}, TDemoTerms::Withheld);
    Save('F', 7, 0, kTrader, {{service, 1, 1250}});
    Save('F', 8, 0, kTrader, {{kChair, 2, 250}});
    Save('F', 9, 0, kTrader, {{kLamp, 3, 100}});
    Save('F', 10, 0, kTrader, {{kLamp, 8, 100}, {kOil, 12, 80}});
    Save('F', 11, 0, kTrader, {{kChair, 6, 250, 5}});
    Save('F', 12, 0, kTrader, {{kOil, 36, 80}});
    Save('F', 13, 0, kTrader, {{kLamp, 15, 100}});
    Save('F', 14, 0, kTrader, {{kChair, 3, 250}, {kLamp, 3, 100}});
    Save('F', 15, 0, kTrader, {{kRope, 50, 12}});
    Save('F', 16, 0, kTwoMailboxes, {{kOil, 60, 78}});
    Save('F', 17, 0, kTrader, {{kChair, 1, 250}});
}

void TDemoTrader::EnterWaybills()
{
    Save('I', 1, 2, kTrader, {{kLamp, 10, 100}, {kChair, 4, 250}});
    Save('I', 2, 0, kTrader, {{kOil, 24, 80}});
    Save('I', 3, 0, kTrader, {{kLamp, 5, 100}});
    Save('I', 4, 0, kTrader, {{kChair, 2, 250}});
    Save('I', 5, 0, kTrader, {{kLamp, 6, 100}, {kOil, 6, 80}});
    Save('I', 6, 0, kTrader, {{kChair, 8, 250}});
}

void TDemoTrader::EnterArchiveInvoices()
{
    Save('A', 1, 3, kPerson, {{kLamp, 1, 100}});
    Save('A', 2, 1, kPerson, {{kOil, 3, 80}, {kChair, 1, 250}});
    Save('A', 3, 1, kPerson, {{kChair, 2, 250}});
    Save('A', 4, 0, kTrader, {{kLamp, 4, 100}});  // as if the other one did not take part in e-invoices yet
    Save('A', 5, 0, kPerson, {{kLamp, 2, 100}});
    Save('A', 6, 0, kPerson, {{kOil, 2, 80}});
    Save('A', 7, 0, kPerson, {{kChair, 1, 250}, {kLamp, 1, 100}});
}

// ---- Drafts

void TDemoTrader::Draft(char series, int n, const std::function<void(TEfaturaManager&)>& choose)
{
    TEfaturaManager manager;
    manager.Irsaliye = series == 'I';
    manager.IsEArsiv = series == 'A';
    manager.AltFat = series == 'I' ? afSIrs : afSFat;
    if (choose)
        choose(manager);
    const TDocumentConverter::TPrepared prepared = manager.Prepare(Number(series, n));
    if (series == 'F' && n == 4)
        prepared.GnlFat->Ust.Cari.EFatTicariMi = false;
    manager.Build(prepared, manager.Store());
}

void TDemoTrader::Enter()
{
    const SessionScope inForce(&session);
    const AdministratorScope anyUser;
    const MailScope noMail(false);
    const NoDialogScope noQuestions;
    Whole("entered", [&] {
        for (const char* statement : kCards)
            Database().run(statement);
        if (SalesWithholding.Value().isEmpty())
            WriteSetting("FATURA", "SATISTEVKIFAT", "K");  // the ledger gets the half that is collected
        ForgetParamQueries();
        RefreshFatParams();
        EnterInvoices();
        EnterWaybills();
        EnterArchiveInvoices();
        for (int n = 1; n <= 12; n++)
            Draft('F', n, [&](TEfaturaManager& manager) { manager.DovizliDegerBasilsin = n == 5; });
        for (int n = 1; n <= 4; n++)
            Draft('I', n);
        for (int n = 1; n <= 5; n++)
            Draft('A', n);
    });
}

// ---- On their way

void TDemoTrader::SendDrafts(char series, std::initializer_list<int> numbers, const QString& alias)
{
    for (const int n : numbers) {  // an envelope each
        const CachedRows packed = edoc::Read(
            "select z.inckeyno from efatura e join tblefatzarf z on z.zarfid = e.zarfid and z.tip = 1 where "
            "e.fatirs_no = $1 and e.ftirsip = $2",
            {Number(series, n), series == 'I' ? "3" : "1"});
        if (packed.Found()) {
            TEFaturaFacade(series == 'I' ? esWaybills : esInvoices).Send(packed.Integer("inckeyno"));
            continue;
        }
        TEnvelopeManager envelopes;
        envelopes.Irsaliye = series == 'I';
        envelopes.Alias = alias;
        envelopes.PrepareEnvelopes({Number(series, n)});
        envelopes.SendDocumentToplu();
        if (alias.isEmpty())
            RaiseAny(envelopes.Errors);
    }
}

int TDemoTrader::ArchiveKey(int n) const
{
    return edoc::Read("select inckeyno from earsiv where fatirs_no = $1 and tip = '0'", {Number('A', n)})
        .Integer("inckeyno");
}

void TDemoTrader::Send()
{
    const SessionScope inForce(&session);
    InPieces("sent", [&] {
        SendDrafts('F', {1, 2, 3, 4, 5, 6, 7, 9});
        SendDrafts('F', {8}, "urn:mail:eskipk@kapali.example");
        SendDrafts('I', {1, 2});
        for (const int n : {1, 2, 3, 4})
            if (const int key = ArchiveKey(n);
                edoc::Read("select 1 from earsiv where inckeyno = $1 and earsivid is null", {key}).Found())
                GetEArsivFacade().SendEArchive(key);
            else
                GetEArsivFacade().QueryEArchive(key);
        if (!edoc::Read("select 1 from earsiv where fatirs_no = $1 and tip = '1'", {Number('A', 3)}).Found())
            CreateEArchiveCancellation(ArchiveKey(3));
    });
}

void TDemoTrader::SendLate()
{
    const SessionScope inForce(&session);
    InPieces("sent late", [&] {
        SendDrafts('F', {10});
        SendDrafts('I', {3});
        SetEnvelopeStatus(
            edoc::Read("select zarfid from efatura where gib_fatirs_no = $1", {Official('F', 9)}).Text("zarfid"), 1190);
    });
}

// ---- Received

CachedRows Received(const QString& official)
{
    return edoc::Read(
        "select uuid, zarfid, inckeyno from efatura where gib_fatirs_no = $1 and ftirsip in ('2', '4')", {official});
}

// What is packed already goes out with the next transfer.
void TDemoTrader::AnswerOnce(const QString& uuid, const std::function<void()>& prepare)
{
    const CachedRows answer = edoc::Read("select yedek3 from tblefatyanit where refzarfid = $1", {uuid});
    if (!answer.Found())
        prepare();
    else if (!answer.Text("yedek3").isEmpty())
        return;
    TEnvelopeManager envelopes;
    envelopes.PrepareAppResponseEnvelopes({{.FAppUUID = uuid}});
    envelopes.SendDocumentToplu();
    RaiseAny(envelopes.Errors);
}

void TDemoTrader::AnswerInvoice(const QString& official, TYanitFlag answer, const QString& reason)
{
    const CachedRows invoice = Received(official);
    AnswerOnce(invoice.Text("uuid"), [&] {
        TApplicationResponseManager().PrepareAppResponse(invoice.Text("zarfid"), invoice.Text("uuid"), answer, reason);
    });
}

// One of its chairs arrived broken.
void TDemoTrader::AnswerWaybill(const QString& official)
{
    const CachedRows waybill = Received(official);
    AnswerOnce(waybill.Text("uuid"), [&] {
        TEIrsaliyeYanitObj answer(waybill.Text("uuid"), fgParcali, waybill.Text("zarfid"));
        answer.ObjeDoldur();
        answer.FKalemList.at(1).FReceivedQuantity -= 1;
        answer.FKalemList.at(1).FRejectedQuantity += 1;
        TApplicationResponseManager().PrepareDespatchResponse(answer);
    });
}

void TDemoTrader::BookPurchase(const TDemoTrader& seller)
{
    const CachedRows accepted = Received(seller.Official('F', 2));
    TEfaturaManager purchases;
    purchases.Unattended = true;
    if (!purchases.EfaturaToFatura(accepted.Text("zarfid"), accepted.Integer("inckeyno")))
        RaiseWarning(purchases.GetHataForm().HataMesajiGetir());
}

// Somebody has entered the paper copy before the e-invoice came: the two are still to be matched.
void TDemoTrader::TypePurchase(const TDemoTrader& seller)
{
    const QString official = seller.Official('F', 4);
    TDemoDocument purchase(afAFat);
    purchase.Begin({afAFat, PurchaseNumberFromEInvoiceId(official), kTraderAsSupplier}, Today());
    purchase.fat.Ust.Gib_Fatirs_No = official;
    purchase.AddLine({kOil, 24, 80});
    purchase.Save();
}

void TDemoTrader::Answer(const TDemoTrader& seller)
{
    QByteArray archived;
    {
        const SessionScope there(&seller.session);
        archived = GetEArchiveDocument(seller.ArchiveKey(4))->XMLVERI;
    }
    const SessionScope inForce(&session);
    const AdministratorScope anyUser;
    const MailScope noMail(false);
    const NoDialogScope noQuestions;
    InPieces("answered", [&] {
        AnswerInvoice(seller.Official('F', 2), fgKabul);
        AnswerInvoice(seller.Official('F', 3), fgRed, "Fiyat, siparişte anlaştığımızdan yüksek.");
        AnswerWaybill(seller.Official('I', 1));
    });
    Whole("booked", [&] { BookPurchase(seller); });
    Whole("typed", [&] { TypePurchase(seller); });
    InPieces("archived", [&] {
        GetEArsivFacade().SaveIncomingEArchive(archived);
        GetEArsivFacade().FetchIVDIncomingEArchives(Today().addDays(-30), Today());
    });
}

// The boxes look as if they had filled from day to day.
void TDemoTrader::SetBack(std::span<const TDemoTrader> sellers) const
{
    const SessionScope inForce(&session);
    static constexpr struct {
        char series;
        int number, days;
    } old[] = {{'F', 1, 9}, {'F', 2, 5}, {'F', 3, 4}, {'F', 4, 1}, {'F', 5, 1}, {'I', 1, 2}};
    const auto setBack = [](const QString& official, int days) {
        edoc::Run("with document as (update tblefatura set kayittarihi = kayittarihi - make_interval(days => $2) "
                  "where gib_fatirs_no = $1 returning zarfid) update tblefatzarf z set tarih = tarih - "
                  "make_interval(days => $2), kayittarihi = kayittarihi - make_interval(days => $2) from document d "
                  "where z.zarfid = d.zarfid",
            {official, days});
    };
    Whole("set back", [&] {
        for (const TDemoTrader& seller : sellers)
            for (const auto& [series, number, days] : old)
                setBack(seller.Official(series, number), days);
    });
}
}

static bool AreEDocumentsMade()
{
    return Database().run("select 1 from korvan.schema_files where (company, file) = ('demo', 'edocuments')")->rows()
        > 0;
}

static bool MayBegin(TBasisClass& company)
{
    const SessionScope inForce(&company);
    return !Database()
                .run("select 1 from tblefatura union all select 1 from tblearsiv union all select 1 from tblfatuirs "
                     "where ftirsip in ('1', '3') and fatirs_no ~ '^(DM|OR)[FIA]' limit 1")
                ->rows();
}

// Whoever types the next document goes on with the company's ordinary numbers, not with a series of e-documents. They
// stand beside the steps until then.
static void KeepNumbers(TBasisClass& company)
{
    const SessionScope inForce(&company);
    Database().run(
        "insert into korvan.schema_files select $1, 'edocuments numbers ' || coalesce(jsonb_agg(n)::text, '[]') "
        "from tblfatuno n",
        {company.Login().company});
}

static void GiveNumbersBack(TBasisClass& company)
{
    const SessionScope inForce(&company);
    Whole("done", [&] {
        const auto kept = Database().run("select substr(file, 20) from korvan.schema_files where company = $1 and file "
                                         "like 'edocuments numbers %'",
            {company.Login().company});
        if (!kept->rows())
            return;
        Database().run("delete from tblfatuno");
        Database().run("insert into tblfatuno select * from jsonb_populate_recordset(null::tblfatuno, $1::jsonb)",
            {std::string(*kept->text(0, 0))});
    });
}

static void MakeEDocuments(TBasisClass& demo, TBasisClass& partner)
{
    TDemoTrader both[] = {{demo, "DM"}, {partner, "OR"}};
    for (TDemoTrader& company : both)
        company.Enter();
    for (TDemoTrader& company : both)
        company.Send();
    for (TDemoTrader& company : both)
        company.Transfer("received");
    both[0].Answer(both[1]);
    both[1].Answer(both[0]);
    both[0].Transfer("answers");
    both[1].Transfer("answers");
    both[0].Transfer("system responses");
    for (TDemoTrader& company : both)
        company.SendLate();
    for (const TDemoTrader& company : both)
        company.SetBack(both);
}

bool AddDemoEDocuments(TBasisClass& demo, TBasisClass& partner)
{
    const SessionScope inDemo(&demo);
    const db::AppLock alone(Database(), "demo edocuments", std::try_to_lock);
    if (!alone.Held() || AreEDocumentsMade())
        return false;
    const auto close = [&] {
        GiveNumbersBack(demo);
        GiveNumbersBack(partner);
        Database().run("insert into korvan.schema_files values ('demo', 'edocuments')");
    };
    const bool begun = IsDone("begun"), free = begun || (MayBegin(demo) && MayBegin(partner));
    if (free)
        try {
            if (!begun) {
                KeepNumbers(partner);
                KeepNumbers(demo);
                NoteStep("begun");
            }
            MakeEDocuments(demo, partner);
        } catch (const std::exception&) {  // its reason may stay: the user is told once, not at each start
            close();
            throw;
        }
    close();
    return free;
}

void AddDemoEDocuments()
{
    TBasisClass& own = NeededSession();
    const bool demo = own.Login().company == "demo";
    if ((!demo && own.Login().company != "ortak") || own.Branch() != 0)
        return;
    db::Login other = own.Login();
    other.company = demo ? "ortak" : "demo";
    if (!Database().run("select 1 from korvan.schema_files where company = $1 limit 1", {other.company})->rows()
        || AreEDocumentsMade())
        return;
    const auto partner = LogInAs(1, 0, other);
    TBasisClass &first = demo ? own : *partner, &second = demo ? *partner : own;
    {
        const SessionScope inForce(&first);
        AddDemoDocuments();  // it finds no place in a company that has documents
    }
    AddDemoEDocuments(first, second);
}
