/*
 * Reads a customer's card with its e-document registrations, checks whether a code exists, and
 * deletes a movement of a customer through a stored procedure. CariBilgiGetir is the main path: it
 * picks the table, finds the row by code or barcode, lets ReadCard copy the columns and then lets
 * ReadRegistrations add what the registration tables say. The row found stays in the caller's
 * query, from which ReadCard reads, so no other statement may run on that query in between. The
 * walk-in customer needs no row and is answered without the database.
 */
#include "module/data/cards/customer.h"
#include "module/core/session/session.h"
#include "module/core/settings/shared_params.h"
#include "module/core/sql/bound_sql.h"
#include "module/core/sql/one_run.h"
#include "module/data/writing/procedure_call.h"
#include "module/data/dataset/statement.h"
#include "platform/database/errors.h"

static const QString kDeliveryCards = "CaSabitTeslim";
// The first condition that holds decides. Delivery customers go to their own table when they are
// kept apart, even if base tables were asked for; then come the base tables. CaSabitTek serves
// callers that ask for it and sessions in module 40 or 42. Without a session, the argument alone
// decides between the last two names.
static QString MasterTable(bool singleTable, bool deliveryCustomer, bool baseTables = false)
{
    if (deliveryCustomer && DeliveryCustomersApart.IsOn())
        return kDeliveryCards;
    if (baseTables)
        return "TblCasabit";
    const TBasisClass* session = CurrentSession();
    return singleTable || (session && (session->Module() == 40 || session->Module() == 42)) ? "CaSabitTek" : "CaSabit";
}

// The walk-in code always exists and leaves the query untouched. For other codes only the code
// itself is compared; unlike CariBilgiGetir, barcodes are not tried.
bool CariKodVarMi(const TCariKodu& code, TXQuery& query, bool singleTable, bool deliveryCustomer)
{
    return code == kWalkIn
        || query.RecSQL(TXQuery::SQLWithNoLock("Select Cari_Kod From " + MasterTable(singleTable, deliveryCustomer)
            + " Where Cari_Kod = " + QuotedSQLStr(code)));
}

static const TSpecialParam tobaccoDealerColumn{
    "FATURA", "SIGARA_CARI", 43103, "Column of the customer's card that marks a tobacco dealer", TSpecialParam::Text},
    pharmacistColumn{"FATURA", "ECZACIFATURASI_SAHA", 43104, "Column of the customer's card that marks a pharmacist",
        TSpecialParam::Text};

// Copies the current row of the query into the card. A column that the row does not have gives
// zero, an empty text or an invalid date rather than an error, so the same code serves tables with
// different columns. A misspelt name would therefore go unnoticed.
static void ReadCard(TCariMas& card, TXQuery& query)
{
    const auto value = [&](const char* column) { return query.FindField(column); };
    const auto text = [&](const char* column) {
        const TField* field = value(column);
        return field ? field->AsString() : QString();
    };
    const auto number = [&](const char* column) {
        const TField* field = value(column);
        return field ? field->AsInteger() : 0;
    };
    // Keeps the low eight bits only: 12 stays 12, while 300 would become 44.
    const auto small = [&](const char* column) { return uint8_t(number(column)); };
    const auto amount = [&](const char* column) {
        const TField* field = value(column);
        return field ? field->AsFloat() : 0;
    };
    const auto date = [&](const char* column) {
        const TField* field = value(column);
        return field ? field->AsDateTime() : QDateTime();
    };
    const auto letter = [&](const char* column) {
        const QString all = text(column);
        return all.isEmpty() ? QChar() : all[0];
    };
    // An empty column counts as H here, while letter gives a null character. Which of the two is
    // used decides what an unfilled flag means.
    const auto letterOrNo = [&](const char* column) {
        const QChar first = letter(column);
        return first.isNull() ? QChar('H') : first;
    };

    card.Sube_Kodu = number("SUBE_KODU");
    card.Isletme_Kodu = number("ISLETME_KODU");
    card.Kod = text("CARI_KOD");
    card.Tel = text("CARI_TEL");
    card.Il = text("CARI_IL");
    card.Isim = text("CARI_ISIM");
    card.Tip = letter("CARI_TIP");
    card.Grup_Kodu = text("GRUP_KODU");
    card.Rapor_Kodu1 = text("RAPOR_KODU1");
    card.Rapor_Kodu2 = text("RAPOR_KODU2");
    card.Rapor_Kodu3 = text("RAPOR_KODU3");
    card.Rapor_Kodu4 = text("RAPOR_KODU4");
    card.Rapor_Kodu5 = text("RAPOR_KODU5");
    card.Adres = text("CARI_ADRES");
    card.Ilce = text("CARI_ILCE");
    card.Vergi_Dairesi = text("VERGI_DAIRESI");
    card.Vergi_Numarasi = text("VERGI_NUMARASI");
    card.Fax = text("FAX");
    card.POSTAKODU = text("POSTAKODU");
    card.ULKE_KODU = text("ULKE_KODU");
    card.DETAY_KODU = number("DETAY_KODU");
    card.NAKLIYE_KATSAYISI = amount("NAKLIYE_KATSAYISI");
    card.RISK_SINIRI = amount("RISK_SINIRI");
    card.TEMINATI = amount("TEMINATI");
    card.CARISK = amount("CARISK");
    card.CCRISK = amount("CCRISK");
    card.SARISK = amount("SARISK");
    card.SCRISK = amount("SCRISK");
    card.CM_BORCT = amount("CM_BORCT");
    card.CM_ALACT = amount("CM_ALACT");
    card.CM_RAP_TARIH = date("CM_RAP_TARIH");
    card.KosulKodu = text("KOSULKODU");
    card.ISKONTO_ORANI = amount("ISKONTO_ORANI");
    card.VADE_GUNU = number("VADE_GUNU");
    card.LISTE_FIATI = small("LISTE_FIATI");
    card.ACIK1 = text("ACIK1");
    card.ACIK2 = text("ACIK2");
    card.ACIK3 = text("ACIK3");
    card.M_KOD = text("M_KOD");
    card.DOVIZ_TIPI = small("DOVIZ_TIPI");
    card.DOVIZ_TURU = small("DOVIZ_TURU");
    card.hesaptutmasekli = letter("HESAPTUTMASEKLI");
    // Some members take their value from a column with another name: this one from DOVIZLIMI, and
    // further down YurtIciDovTip from I_YEDEK1 and FirmaTakvimi from L_YEDEK1. Searching by the
    // member's name will not find the column.
    card.yedek1 = letter("DOVIZLIMI");
    card.UPDATE_KODU = letter("UPDATE_KODU");
    card.plasiyer_kodu = text("PLASIYER_KODU");
    card.kayittar = date("KAYITTARIHI");
    card.kayityapan = text("KAYITYAPANKUL");
    card.updatetar = date("DUZELTMETARIHI");
    card.updateyapan = text("DUZELTMEYAPANKUL");
    card.kull1n = amount("KULL1N");
    card.kull2n = amount("KULL2N");
    card.kull3n = amount("KULL3N");
    card.kull4n = amount("KULL4N");
    card.kull1s = text("KULL1S");
    card.kull2s = text("KULL2S");
    card.kull3s = text("KULL3S");
    card.kull4s = text("KULL4S");
    card.kull5n = amount("KULL5N");
    card.kull6n = amount("KULL6N");
    card.sales_volume = amount("SALES_VOLUME");
    card.prim = amount("PRIM");
    card.FIYATGRUBU = text("FIYATGRUBU");
    card.YurtIciDovTip = number("I_YEDEK1");
    card.Lokal_Depo = number("LOKALDEPO");
    card.KURFARKIBORC = text("KURFARKIBORC");
    card.KURFARKIALAC = text("KURFARKIALAC");
    card.Musteribazkdv = letter("MUSTERIBAZIKDV");
    card.OdeKod = text("ODEKOD");
    card.AgirlikIsk = amount("AGIRLIK_ISK");
    card.kull5s = text("KULL5S");
    card.kull6s = text("KULL6S");
    card.kull7s = text("KULL7S");
    card.kull8s = text("KULL8S");
    card.TCKimlikNo = text("TCKIMLIKNO");
    card.SablonKodu = text("EIRSSABLONKOD");
    card.EFatDznAdi = text("EFAT_DZNADI");
    card.EArsDznAdi = text("EARS_DZNADI");
    card.EIrsDznAdi = text("EIRS_DZNADI");
    card.EMustDznAdi = text("EMUST_DZNADI");
    card.EArsIntDznAdi = text("EARS_INT_DZNADI");
    card.TesBagliCari = text("BAGLICARIKOD");
    card.FirmaTakvimi = number("L_YEDEK1");
    card.EBelgeUnvan = text("EBELUNVAN");
    // Two letters, B and C, set the lock; any other value or an empty column leaves the card open.
    card.Kilit = letter("C_YEDEK1") == 'B' || letter("C_YEDEK1") == 'C';
    // True for H and for an empty column, so only another letter switches it off. The next flag
    // works the same way, while those after it need an explicit E and are false when empty.
    card.ProjeDetay = letterOrNo("C_YEDEK2") == 'H';
    card.GekapCari = letterOrNo("GEKAPHESAPLANMASIN") == 'H';
    card.MuhasebatCari = letter("MUHASEBAT") == 'E';
    card.RiskCari = letter("CARIRISK") == 'E';
    card.EHODBSCarisi = letter("EHODBSCARI") == 'E';

    // Settings name the column that marks cigarette dealers and pharmacists.
    const auto marked = [&](const TSpecialParam& column, const char* mark) {
        return column.IsOn() && text(column.Value().toLatin1()) == mark;
    };
    card.SigaraCari = TobaccoHasOwnVat.IsOn() && marked(tobaccoDealerColumn, "SIGARA");
    card.EczaciCari = marked(pharmacistColumn, "ECZACI");
}

// Puts three questions together: the customer's e-invoice registration, the company's own start
// with e-invoices, and the customer's e-waybill registration. The caller chooses the table of
// e-invoice users, as delivery customers have another one.
static void ReadRegistrations(TCariMas& card, const QString& code, const QString& invoiceUsers)
{
    const TBasisClass& session = NeededSession();
    const TQuestion<bool> ofInvoices{Bind(TXQuery::SQLWithNoLock("Select EFATTARIH,PROFILEID From " + invoiceUsers
                                              + " Where KORCARI=%1 Order By EFATTARIH"),  // since his first mailbox
                                         code),
        [&](const CachedRows& user) {
            // The rows are sorted by date, so the first holds the earliest one. PROFILEID is taken
            // from that same row, not from a later mailbox.
            if (user.Found())
                card.EFaturaTarih = user.Date("EFATTARIH");
            card.EFatTicariMi = user.Integer("PROFILEID") == 1;
            return user.Found();
        }};
    // Nobody gets an e-invoice before the company itself has begun with them.
    const QString ofBranch = "From TBLSUBELER Where SUBE_KODU = %1 And ISLETME_KODU = %2";
    // The branch is looked for by its VNO as well as its TCNO, and the earliest date found for
    // either counts.
    const TQuestion<QDateTime> ownStart{
        Bind(TXQuery::SQLWithNoLock("Select Min(EFATTARIH) EFATTARIH From " + invoiceUsers
                 + " Where EFATVERGI In ((Select VNO " + ofBranch + "), (Select TCNO " + ofBranch + "))"),
            session.Branch(), session.Company().IsletmeKodu),
        [](const CachedRows& own) { return own.Date("EFATTARIH"); }};
    const TQuestion<bool> ofWaybills{
        Bind(TXQuery::SQLWithNoLock("Select KORCARI From EIRSCARIEKR Where KORCARI=%1"), code),
        [](const CachedRows& user) { return user.Found(); }};
    QDateTime start;
    // The first answer also writes the date and the profile into the card while it is read. The
    // comparison below needs that date, so it must come after this call.
    std::tie(card.EFaturaCari, start, card.EIrsaliyeCari) = AskTogetherOnce(ofInvoices, ownStart, ofWaybills);
    // The later of the two dates holds. A customer registered since 1 March with a company that
    // began on 1 June gets 1 June; if the company began in January, 1 March stays. A card without
    // a date takes the company's start, so the date alone does not say that the customer is
    // registered; EFaturaCari does.
    if (start.isValid() && (!card.EFaturaTarih.isValid() || card.EFaturaTarih < start))
        card.EFaturaTarih = start;
}

static const TSpecialParam customerBarcodesOff{
    "FATURA", "CARIBARKODKONTROLETME", 43105, "Customers are found by their codes alone, not by their barcodes."};

// Returns false if neither the code nor, where allowed, a barcode finds a card, and the card is
// then left as it was. On success, how decides whether the card is filled, and whether it is
// emptied first.
bool CariBilgiGetir(const TCariKodu& code, TCariMas& card, TXQuery& query, const TCariRead& how)
{
    if (code == kWalkIn) {
        if (card.Kod != kWalkIn && !how.keepRecord)  // of the one before nothing holds for him
            card = {};
        // A name already in a walk-in card stays, so one typed for a document survives a second
        // call. A card that held another customer gets the general name, also when keepRecord left
        // its other fields in place.
        if (card.Kod != kWalkIn || card.Isim.isEmpty())  // else it says already who he is: his document keeps it
            card.Isim = "MUHTELIF";
        card.Kod = kWalkIn;
        return true;
    }
    // Tries one master table and leaves the query on the row it finds. The join needs a row in the
    // additional table too, so a card without one is not found. The code comes first; only if it
    // fails, and the setting permits, is the same text taken as a barcode.
    const auto isIn = [&](const QString& master) {
        const QString noLock = WithNoLockText();
        const QString joined = "SELECT CS.*,CE.* FROM " + master + " CS" + noLock + "\nINNER JOIN "
            + (how.baseTables ? "TblCasabitEk" : "CasabitEk") + " CE" + noLock + "ON (CS.CARI_KOD=CE.CARI_KOD)\n";
        return query.RecSQL(Bind(joined + "WHERE CS.CARI_KOD=%1", code))
            || (!customerBarcodesOff.IsOn()  // else by a barcode of the customer
                && query.RecSQL(
                    Bind(joined + "INNER JOIN CARIBARKOD CB" + noLock + "ON (CS.CARI_KOD=CB.CARI_KOD AND CB.BARKOD=%1)",
                        code)));
    };
    QString master = MasterTable(how.singleTable, how.deliveryCustomer, how.baseTables);
    if (!isIn(master)) {  // an address of delivery is one, also where the lists show customers alone
        // The second table is tried only for a delivery customer, and only if it was not the one
        // just searched. Setting master afterwards matters: it selects the table of e-invoice
        // users below.
        if (!how.deliveryCustomer || master == kDeliveryCards || !isIn(kDeliveryCards))
            return false;
        master = kDeliveryCards;
    }
    // The caller wants the answer alone. The card stays unchanged, though the query holds the row.
    if (how.onlyCheck)
        return true;
    if (!how.keepRecord)
        card = {};
    card.EFaturaCari = card.EFatTicariMi = false;
    ReadCard(card, query);
    // Passes the code from the card, not the one given. If a barcode found the customer, the two
    // differ, and the registrations are stored under the code.
    ReadRegistrations(card, card.Kod, master == kDeliveryCards ? "EFATTESCARIEKR" : "EFATCARIEKR");
    return true;
}

// Returns whether the procedure ran without a database error, not whether a movement was there to
// delete.
bool CaharDbOp(TKSPCall& call, const TText<50>& documentNo, const TCariKodu& code)
{
    // The movement of this document and customer is deleted; all else is empty.
    static const char* const kParameters[] = {"", "$", "$", "$", "$", "$", "#0", "#0", "#0", "#0", "$", "$", "$", "#0",
        "#0", "#0", "#0", "$", "", "$", "#0", "$D", "$", "$A", "#0", "#0"};
    call.ProcedureName = "KSP_CAHAR_DBOP";
    // Every parameter is first given its neutral value, so none keeps one from an earlier use of
    // the same call object. Positions 0 and 18 are only placeholders here and get their values
    // after the loop; setting them before it would lose them.
    for (int i = 0; i < int(std::size(kParameters)); i++)
        call.SetParams(i, kParameters[i]);
    call.SetParams(0, "$" + code);
    call.SetParams(18, "$" + documentNo);
    try {
        call.Run();
        // Reached only if Run did not raise. Database errors become false, while an exception of
        // an unrelated type still goes on to the caller.
        return true;
    } catch (const EKorDataBaseError&) {  // kept in the call's LastErr
        return false;
    }
}
