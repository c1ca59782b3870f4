/*
 * Loads what a session must know of its company and branch. ReadCompany fetches all rows in one
 * batch, and the functions before it copy columns from those cached rows into the company's values
 * and the session state. The state arrives partly filled by the login, with DatabaseName already
 * set because the statements need it, and is handed back complete. A branch without a row in
 * tblparam is refused before anything is copied.
 */
#include "module/core/session/param_loader.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "platform/base/errors.h"

// Numbered columns are addressed by prefix and number: KDV_ORAN_ and 3 give KDV_ORAN_3.
static QString WithNumber(const char* column, int n) { return QString(column) + QString::number(n); }

// Fills places 1 to count, since the columns count from 1; count must not exceed N. The element
// type chooses how a column is read: a letter with a blank as default, a text, or a number
// converted to T. The choice is made at compile time because the assignments of the other branches
// need not fit T.
template <class T, int N>
static void Read(Numbered<T, N>& values, const CachedRows& row, const char* column, int count = N)
{
    for (int n = 1; n <= count; n++)
        if constexpr (std::is_same_v<T, QChar>)
            values[n] = row.Flag(WithNumber(column, n), ' ');
        else if constexpr (std::is_same_v<T, QString>)
            values[n] = row.Text(WithNumber(column, n));
        else
            values[n] = T(row.Float(WithNumber(column, n)));
}

// The ledger integration of invoices. Discount accounts hold for all documents unless special code 2 chooses them.
static TFatura_entegre Invoices(const CachedRows& param, const CachedRows& discounts)
{
    // Takes two rows because the discount accounts stand in a table of their own; everything else
    // comes from the branch's parameters.
    TFatura_entegre ent;
    ent.SalesInvoiceIntegration = param.IsOn("SATIS_FATURA_ENT");
    ent.PurchaseInvoiceIntegration = param.IsOn("ALIS_FATURA_ENT");
    ent.WarehouseTransferIntegration = param.IsOn("DEPO_TRANS_ENT");
    ent.SpecialCode1SalesAcc = param.IsOn("OKOD1_SATMUHKODD");
    ent.SalesCodeCount = uint8_t(param.Integer("SATIS_KOD_ADEDI"));
    Read(ent.CodeValue, param, "KODUN_DEGERI_");
    Read(ent.SalesCode, param, "SATIS_KODU_");
    ent.SalesDiscountIntegration = param.IsOn("SAT_ISK_ENT");
    ent.PurchaseDiscountIntegration = param.IsOn("ALIS_ISK_ENT");
    ent.SpecialCode2Change = param.IsOn("OZELKOD2DEGISIM");
    // With special code 2 in use only its value is kept, and the two account lists stay as they
    // were constructed. Otherwise they come from the discount row without a special code, which is
    // the one that ReadCompany selects.
    if (ent.SpecialCode2Change) {
        ent.SpecialCode2Value = param.Flag("OZELKOD2DEGERI", ' ');
    } else {
        // Five columns are read whatever the length of the list, hence the explicit count.
        Read(ent.PurchaseAccCode, discounts, "ALIS_HES_KOD_", 5);
        Read(ent.SalesDiscountAccCode, discounts, "VERISK_HES_KOD_", 5);
    }
    Read(ent.PurchaseCostCode, param, "ALISM_HES_KOD_");
    Read(ent.SalesCostCode, param, "SATISM_HES_KOD_");
    Read(ent.PurchaseReturnCostCode, param, "ALISMIAD_HES_KOD_");
    Read(ent.SalesReturnCostCode, param, "SATISMIAD_HES_KOD_");
    ent.QuantityToLedger = param.IsOn("MIK_MUHA_GECSIN");
    ent.MultipleVAT = param.IsOn("BIRDEN_FAZLA_KDV");
    ent.VATCount = uint8_t(param.Integer("KAC_KDV"));
    // Here no count is given, so every place of the list is read, not only as many as VATCount
    // says; a reader of the list has to go by VATCount himself.
    Read(ent.VATRatio, param, "KDV_ORAN_");
    Read(ent.DiscountedVATAccCode, param, "IND_KDV_HES_KOD_");
    Read(ent.PromiseVATAccCode, param, "TAHED_KDV_HES_KOD_");
    Read(ent.ReturnDiscountedVATAccCode, param, "IADEKDVIND_");
    Read(ent.ReturnPayableVATAccCode, param, "IADEKDVODE_");
    ent.ItemBasedDiscount = param.IsOn("MALBAZINDA_ISKONTO");
    ent.WhichDiscount = param.Flag("HANGI_ISKONTO", ' ');
    ent.PurchaseDiscountItemBased = param.IsOn("ALISK_MBAZ");
    ent.SalesDiscountItemBased = param.IsOn("SATISK_MBAZ");
    ent.PurchaseReturnDiscountItemBased = param.IsOn("ALIADEISK_MBAZ");
    ent.SalesReturnDiscountItemBased = param.IsOn("SATIADEISK_MBAZ");
    ent.PurchaseDiscountSalesCode = param.Flag("ALISK_HANGI_SATKOD", ' ');
    ent.SalesDiscountSalesCode = param.Flag("SATISK_HANGI_SATKOD", ' ');
    ent.PurchaseReturnDiscountSalesCode = param.Flag("ALIADEISK_HANGI_SATKOD", ' ');
    ent.SalesReturnDiscountSalesCode = param.Flag("SATIADEISK_HANGI_SATKOD", ' ');
    ent.WhichQuantity = param.Flag("HANGI_MIKTAR", ' ');
    ent.RoundingAccCode = param.Text("YUVARLAMA_KODU");
    ent.RoundingCreditAccCode = param.Text("YUVARLAMA_KODU_ALACAK");
    ent.ItemBasedVAT = param.IsOn("MALBAZKDV");
    ent.SpecialCode2BasedVAT = param.IsOn("OZELKOD2BAZKDV");
    return ent;
}

static TStok_entegre Stocks(const CachedRows& param)
{
    // The column names are close to each other: SATIS_HES_KOD goes to SalesAcc and the numbered
    // SAT_HES_KOD1 to 3 to the fields after it, while SAT_HES_KOD without a number is read in
    // ReadParameters for Ent_C.
    TStok_entegre ent;
    ent.PurchaseAccDetail = param.IsOn("ALIS_HES_DET");
    ent.PurchaseAcc = param.Text("ALIS_HES_KOD");
    ent.PurchaseReturnAcc = param.Text("IADEAL_HES_KOD");
    ent.SalesAccDetail = param.IsOn("SATIS_HES_DET");
    ent.SalesAcc = param.Text("SATIS_HES_KOD");
    ent.SalesReturnAcc = param.Text("IADESAT_HES_KOD");
    ent.SalesAcc1 = param.Text("SAT_HES_KOD1");
    ent.SalesAcc2 = param.Text("SAT_HES_KOD2");
    ent.SalesAcc3 = param.Text("SAT_HES_KOD3");
    return ent;
}

static TOtv_entegre SpecialTax(const CachedRows& param)
{
    // A 0 and an empty column both mean the first code: '0' becomes '1', while '3' stays '3'. Code
    // that uses the result need not handle 0.
    const auto chosen = [&](const char* column) {
        const QChar code = param.Flag(column, '1');
        return code == '0' ? QChar('1') : code;
    };
    // Filled by position, so the order must follow the fields of TOtv_entegre. Most neighbours are
    // texts, and two that were swapped would still compile.
    return {param.Text("SATOTVKOD"), param.Text("SATIADEOTVKOD"), param.Text("ALOTVKOD"), param.Text("ALIADEOTVKOD"),
        chosen("SATOTV_HANGI_SATKOD"), chosen("ALOTV_HANGI_SATKOD"), param.Text("SATIS_OTV_TEVKIFAT"),
        param.Text("SATIS_IADEOTV_TEVKIFAT"), param.Text("ALIS_OTV_TEVKIFAT"), param.Text("ALIS_IADEOTV_TEVKIFAT")};
}

static void ReadState(TSessionState& state, const CachedRows& param, const CachedRows& ledger, const CachedRows& stock,
    const CachedRows& log)
{
    // Sets only what comes from the parameter tables; the user, machine and login fields that
    // SessionOf filled are left alone.
    state.OtomatikIslemTipi = param.Flag("OTOMATIK_ISLEM_TIPI");
    state.ProjeUygulamasiVar = param.Flag("YEDEK11");
    state.EPostaSistemiVar = param.Flag("EPOSTAVAR");
    state.SmtpServerName = param.Text("SMTPSNAME");
    state.SmtpUserName = param.Text("SMTPUNAME");
    state.Yedek15 = param.Flag("YEDEK15");
    state.IleriGuvenlikSistemi = param.Flag("ILERIGUVENLIKSISTEMI");
    state.DeskhubVarmi = param.IsOn("DESKHUBVARMI");
    state.FormBaziGuvenlik = param.IsOn("FORMBAZIGUVENLIK");
    state.TamParaBr = param.Text("YEDEK6");
    state.OndalikliParaBr = param.Text("YEDEK7");
    state.IslTipBazHesKodDegisim = param.IsOn("ISLTIPBAZHESKODDEGISIM");
    state.KorvanScriptSystemActive = param.IsOn("SCRIPTSYSTEM");
    state.SmsAcik = param.IsOn("SMSACIK");
    state.Yedek34 = param.Integer("YEDEK34") == 1;
    state.Dokuman = uint8_t(param.Integer("DOKUMAN"));
    // Whether rights can be lent to a deputy. The switch after it decides whether TellRefusal
    // offers to ask for a missing right.
    state.KulHakDevir = param.IsOn("KULHAKDEVIR");
    state.YetkiTalepSis = param.IsOn("YETKITALEPSIS");
    state.YetkiTalepKullan = param.Text("YETKITALEPKULLAN");
    // The ledger switches are numbers and are compared with 1, unlike the letter columns around
    // them, which go through IsOn. A new field must follow the kind of its column.
    state.LedgerIntegration = param.Integer("MUHENTEG") == 1;
    state.LedgerOnline = param.Integer("MUHCEVRIMICI") == 1;
    state.LedgerReverseRecord = param.Integer("MUHTERSKAYIT") == 1;
    state.DovizliMuhasebeVar = uint8_t(ledger.Integer("DOVIZLI_MUHASEBE"));
    state.OzelMaliyet = stock.Flag("OZEL_MALIYET");
    // The log table keeps its switches as "1", but two of the fields are letters, so the value is
    // translated to 'E' or 'H'. Anything but "1", an empty column included, counts as off.
    state.LogSystemActive = log.Text("LOGTUTULSUN") == "1" ? 'E' : 'H';
    state.RaporlarLogaYazilsin = log.Text("RAPLOGAYAZILSIN") == "1";
    state.DuzeltEskiTut = log.Text("DUZELTESKITUT") == "1" ? 'E' : 'H';
}

static void ReadParameters(TG_VClass& company, const CachedRows& param, const CachedRows& ledger,
    const CachedRows& customers, const CachedRows& stock)
{
    // Some switches stay letters and others become bool through IsOn. A letter field has to be
    // compared with a letter: 'H' is a character too and not the same as off.
    company.LocalDepo = param.Flag("LOCAL_DEPO");
    company.Promosyon = param.Flag("PROMOSYON");
    company.FiatSistemi = param.Flag("FIAT_SISTEMI");
    company.DetayliFiatListesi = param.Flag("DETAYLI_FIAT_LISTESI");
    company.BranchPriceLists = param.IsOn("SUBELI_FIAT_LISTESI");
    company.BirdenFazlaKasa = param.Flag("BIRDEN_FAZLA_KASA");
    company.FirmaDovTipi = uint8_t(param.Integer("FIRMA_DOV_TIPI"));
    company.PlasiyerVar = param.Flag("PLASIYER_VAR");
    company.DovizTakibi = param.Flag("DOVIZ_TAKIBI");
    company.DovizCevrim = uint8_t(param.Integer("DOVIZ_CEVRIM"));
    company.Crapkod = param.Flag("CRAPKOD");
    company.MhHesEnt = param.Flag("MH_HES_ENT");
    company.KfEntBorcKod = param.Text("KF_ENT_BORCKOD");
    company.KfEntAlacKod = param.Text("KF_ENT_ALACKOD");
    company.UserSor = param.Flag("USER_SOR");
    company.FisBas = param.Flag("FISBAS");
    company.SeriTakibi = param.Flag("SERI_TAKIBI");
    company.KarmaKoli = param.Flag("KARMA_KOLI");
    company.BankaEntegre = param.Flag("BANKA_ENTEGRE");

    company.Yedek1 = param.Text("YEDEK1");
    company.Yedek2 = param.Text("YEDEK2");
    company.Yedek3 = param.Text("YEDEK3");
    company.Yedek4 = param.Text("YEDEK4");
    company.Yedek12 = param.Flag("YEDEK12");
    company.Yedek16 = param.Flag("YEDEK16");
    company.Yedek17 = param.Flag("YEDEK17");
    company.Yedek18 = param.Flag("YEDEK18", ' ');
    company.Yedek19 = param.IsOn("YEDEK19");
    company.Yedek20 = param.IsOn("YEDEK20");
    company.Yedek21 = uint8_t(param.Flag("YEDEK21", ' ').unicode());
    // These four keep the code of the character, not its digit: '1' is stored as 49, and an empty
    // column as 32, the blank. Only characters up to code 255 fit into the byte.
    company.Yedek22 = uint8_t(param.Flag("YEDEK22", ' ').unicode());
    company.Yedek23 = uint8_t(param.Flag("YEDEK23", ' ').unicode());
    company.Yedek24 = uint8_t(param.Flag("YEDEK24", ' ').unicode());
    // The next field differs from the four before it: it is a number in the table and becomes true
    // for 1 alone.
    company.Yedek25 = param.Integer("YEDEK25") == 1;
    company.Yedek33 = param.Integer("YEDEK33");

    // YEDEK4 exists in the ledger's table as well as in the branch's parameters, so this field is
    // kept apart from Yedek4.
    company.MuhYedek4 = ledger.IsOn("YEDEK4");
    company.MuhRef = ledger.IsOn("REF");
    // Gives CREF1, CREF2 and so on, as many as the list has places.
    Read(company.ResHesKod, ledger, "CREF");
    company.CariCYedek1 = customers.Integer("C_YEDEK1");
    company.StokCYedek2 = stock.IsOn("C_YEDEK2");
    company.StokCYedek6 = stock.Text("C_YEDEK6");
    company.StokCYedek7 = stock.Text("C_YEDEK7");
    company.EsnekYap = stock.IsOn("ESNEKYAP");
    // An empty column counts as 'Y'.
    company.EsnAcikTip = stock.Flag("ESNACIKTIP", 'Y');

    // LevelCount says how many of the levels are in use; the list itself is read to its full
    // length.
    company.AccountRecord.FixedLevels = param.IsOn("HES_SEV_SAB");
    company.AccountRecord.LevelCount = uint8_t(param.Integer("HS_SEV"));
    Read(company.AccountRecord.Seviyeler, param, "SEVIYELER");

    company.Ent_S = Stocks(param);
    // By position again: two switches, then two accounts, in the order of the fields.
    company.Ent_C = {
        param.IsOn("MUH_SATD"), param.IsOn("MUH_MUSTD"), param.Text("MUST_HES_KOD"), param.Text("SAT_HES_KOD")};
    company.Ent_O = SpecialTax(param);
    // Derives both columns from one prefix: MCEK gives MCEK_ENT for the switch and MCEK_HES_KOD
    // for the account.
    const auto notes = [&](const QString& kind) {
        return TEnt{param.IsOn(kind + "_ENT"), param.Text(kind + "_HES_KOD")};
    };
    company.Ent_Mc = notes("MCEK");
    company.Ent_Ms = notes("MSEN");
    company.Ent_Bc = notes("BCEK");
    company.Ent_Bs = notes("BSEN");
}

TCompanyValues ReadCompany(TKorvanBaseDbConnection& connection, TSessionState state, int branch)
{
    // The statements run as plain texts without parameters, so values are written into them. The
    // branch is an int and can bring only digits; the company's name is text and therefore goes
    // through QuotedSQLStr.
    const std::string ofBranch = " where sube_kodu=" + std::to_string(branch);
    // A subselect instead of a value, so that the unit need not be asked for in a round of its own
    // before the batch.
    const std::string unit = "(select isletme_kodu from tblsubeler" + ofBranch + ")";
    const std::string company = QuotedSQLStr(state.DatabaseName).toStdString();
    // The names are the positions of the statements below and later of their results. A new
    // statement needs its name at the same place, or the rows after it are taken for others.
    enum { Param, Ledger, Customers, Stock, Log, Discounts, Companies, Branches, Special };
    const std::string statements[] = {"select * from tblparam" + ofBranch,
        "select * from tblmuhaprm where isletme_kodu=" + unit, "select * from tblcariparam limit 1",
        "select * from tblstokparam limit 1", "select * from tbllogparam" + ofBranch,
        "select * from tblfatuisk" + ofBranch + " and coalesce(btrim(ozelkod2degeri),'')=''",
        "select sirketyili from korvan.sirketler30 where sirket=" + company,
        "select sube_kodu, isletme_kodu, unvan, merkezmi from tblsubeler where aktif='E' and isletme_kodu=" + unit
            + " order by sube_kodu",
        SpecialParams::Statement(company, unit, branch)};
    // Results are kept in the order of the statements, which is what makes the names above valid
    // as indexes.
    std::vector<CachedRows> rows;
    for (auto& result : connection.runMany(statements))
        rows.emplace_back(std::move(result));
    // Checked before the rows are used: the other tables may lack a row, but without this one
    // nearly every setting would silently be a default.
    if (!rows[Param].Found())
        RaiseWarning(QString("%1 numaralı şube için şirket parametreleri tanımlanmamış.").arg(branch));

    // Built as a changeable object here and handed out in the result when it is complete.
    auto values = std::make_shared<TG_VClass>();
    ReadParameters(*values, rows[Param], rows[Ledger], rows[Customers], rows[Stock]);
    values->Ent_F = Invoices(rows[Param], rows[Discounts]);
    ReadState(state, rows[Param], rows[Ledger], rows[Stock], rows[Log]);
    state.LogicalSegmentValue = branch;
    // A company whose list entry is not found works in the current calendar year.
    state.SirketYili = rows[Companies].Found() ? rows[Companies].Integer("SIRKETYILI") : QDate::currentDate().year();

    // A company with one branch is its own head office, whether its row says so or not.
    values->MerkezMi = rows[Branches].RowCount() <= 1;
    // With branches 0, marked as head office, and 3, a session at 3 gets MerkezMi false,
    // MerkezSubeKodu 0 and the title of 0. At 0 the mark of its own row makes MerkezMi true, and
    // its own title is used. If no row is marked, the branch's own title remains.
    QString headOffice, own;
    // The query gives only active branches of the same unit, so SubeListesi, by which HasBranches
    // decides, leaves out closed ones. Every row carries the same ISLETME_KODU, and it does not
    // matter that the last one stays.
    for (int i = 0; i < rows[Branches].RowCount(); i++) {
        const int code = rows[Branches].Integer("SUBE_KODU", i);
        values->IsletmeKodu = rows[Branches].Integer("ISLETME_KODU", i);
        values->SubeListesi.push_back(code);
        // If several rows were marked, the highest branch number would win, since the rows are
        // sorted by it.
        if (rows[Branches].IsOn("MERKEZMI", i)) {
            values->MerkezSubeKodu = code;
            headOffice = rows[Branches].Text("UNVAN", i);
        }
        if (code == branch) {
            // Joined with or, so that the true already set for a single branch is not lost when
            // its row has no mark.
            values->MerkezMi |= rows[Branches].IsOn("MERKEZMI", i);
            own = rows[Branches].Text("UNVAN", i);
        }
    }
    // The company's title stands at its head office; a branch may be called by its town.
    state.SirketAdi = values->MerkezMi || headOffice.isEmpty() ? own : headOffice;
    // State and values are moved out and must not be used after this; the special parameters are
    // made from the last row set of the batch.
    return {std::move(state), std::move(values), std::make_shared<SpecialParams>(rows[Special])};
}
