#include "module/invoice/document/checks/document_checks.h"
#include "module/core/messages/catalogue.h"
#include "module/core/rights/program_rights.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/declared_params.h"
#include "module/core/sql/literals.h"
#include "module/core/text/text.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/checks/approved_transfers.h"
#include "module/invoice/document/customer_reads.h"
#include "module/invoice/document/links/edocument_records.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/extension_records.h"
#include "module/invoice/document/header_json.h"
#include "module/invoice/document/numbers/number_queries.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/who_said.h"
#include "module/invoice/params/param_record.h"
#include "module/invoice/posting/accounts/document_cards.h"
#include "module/invoice/posting/posting_key.h"
#include "platform/base/errors.h"
#include "platform/database/schema.h"
#include "platform/ui/controls/edit.h"

static std::string Letter(TAltFat kind) { return std::string(1, AltFatKod[kind]); }

// ---- Does it exist

static bool FindHeader(
    TXQuery& q, const char* table, const QString& condition, const TGnlFatNo& No, const TCariKodu& CariKod)
{
    return q.RecSQL("Select FTIRSIP, FATIRS_NO, CARI_KODU From " + QString(table) + " Where " + condition
        + " And FATIRS_NO = " + QuotedSQLStr(No)
        + (CariKod.isEmpty() ? QString() : " And CARI_KODU = " + QuotedSQLStr(CariKod)));
}

// With Duzelt the caller goes on to change the row that was found.
static void PrepareChange(TXQuery& q, TAltFat kind, bool change)
{
    q.Close();
    q.TableName = change ? AltFatUstTablo[kind] : "";
    q.MasterFields.Clear();
    if (change)
        for (const char* key : {"FTIRSIP", "FATIRS_NO", "CARI_KODU"})
            q.MasterFields.Add(key);
}

bool CheckDocumentExists(TXQuery& q, TAltFat AltFat, const TGnlFatNo& No, bool Duzelt, const TCariKodu& CariKod)
{
    PrepareChange(q, AltFat, Duzelt);
    return FindHeader(q, AltFatUstTablo[AltFat], q.WhereXValue() + "And" + FtIrSipCondition(AltFat), No, CariKod);
}

bool DocumentExists(TXQuery& q, TAltFat AltFat, const TGnlFatNo& No, bool Duzelt, const TCariKodu& CariKod)
{
    PrepareChange(q, AltFat, Duzelt);
    return FindHeader(q, AltFatUstTablo[AltFat], QString("FTIRSIP = '%1'").arg(QChar(AltFatKod[AltFat])), No, CariKod);
}

bool ExportRefNoVar(const TGnlFat& Fat, const QString& Referans)
{
    return !Fat.Onaylandimi() && (Fat.FAltFat == afSIrs || Fat.FAltFat == afAIrs) && !Referans.isEmpty()
        && Database()
               .run("select 1 from fatuirs where exportrefno=$1 and ftirsip=$2 and fatirs_no<>$3",
                   {Referans.toStdString(), Letter(Fat.FAltFat), Fat.Ust.FatIrs_No.toStdString()})
               ->rows();
}

bool IhrKayitliFaturaVar(const QString& Kod, const TGnlFatNo& No, const TCariKodu& CariKod, const QString& Tip)
{
    return (Kod == "1" || Kod == "2") && Tip == "6"
        && Database()
               .run("select 1 from fatuirs where ftirsip=$1 and fatirs_no=$2 and cari_kodu=$3 and ambar_kblno=$4",
                   {Kod.toStdString(), No.toStdString(), CariKod.toStdString(), kFreeOfCharge})
               ->rows();
}

// Returns of the other side may have moved the delivered quantity of an order line.
bool SiparisHareketVar(int SipKont, const TGnlFatNo& SipNo, TAltFat AltFat)
{
    const bool purchase = AltFat == afAFat || AltFat == afAIrs;
    if (!purchase && AltFat != afSFat && AltFat != afSIrs)
        return false;
    return GetCachedParamQuery(purchase ? PRM_SFATURA : PRM_AFATURA)->IsOn("IADETESMIK")
        && Database()
               .run(std::string("select 1 from sthar where sthar_sipnum=$1 and stra_sipkont=$2 and i_yedek8=255 and "
                                "sthar_ftirsip in ")
                       + (purchase ? "('1','3')" : "('2','4')"),
                   {SipNo.toStdString(), std::to_string(SipKont)})
               ->rows();
}

bool VergiNoKayitli(const TCariKodu& CariKod, const QString& VergiNo, const QString& TCKimlikNo)
{
    return Database()
        .run("select 1 from casabit where cari_kod=$1 and vergi_numarasi=$2 union all select 1 from casabitek where "
             "cari_kod=$1 and tckimlikno=$3",
            {CariKod.toStdString(), VergiNo.toStdString(), TCKimlikNo.toStdString()})
        ->rows();
}

// ---- May it change

bool DepoTransferOnayli(const TGnlFat& Fat) { return !NeedsApproval(Fat.Ust) || Fat.DepoOnay(); }

bool FatEkAciklamaDegisti(const TGnlFatEk& Ek1, const TGnlFatEk& Ek2) { return Ek1.Acik.items != Ek2.Acik.items; }

QString GetDocumentKeyText(const TGnlFat& Fat)
{
    const TUstBilgiler& stored = Fat.EskiUst.FatIrs_No.isEmpty() ? Fat.Ust : Fat.EskiUst;
    return JoinKeyValues({stored.FatIrs_No, stored.Cari.Kod});
}

static const TSpecialParam salesInvoiceCurrencies{
    "FATURA", "SFATFARKLIDOVKONTYAPMA", 43215, "Lines of a sales invoice may have different currencies."},
    purchaseInvoiceCurrencies{
        "FATURA", "AFATFARKLIDOVKONTYAPMA", 43216, "Lines of a purchase invoice may have different currencies."},
    salesWaybillCurrencies{
        "FATURA", "SIRSFARKLIDOVKONTYAPMA", 43217, "Lines of a sales waybill may have different currencies."},
    purchaseWaybillCurrencies{
        "FATURA", "AIRSFARKLIDOVKONTYAPMA", 43218, "Lines of a purchase waybill may have different currencies."},
    exportCurrencies{
        "DISTICARET", "IHRPROFFARKLIDOVKONTYAPMA", 44611, "Lines of an export proforma may have different currencies."},
    importCurrencies{
        "DISTICARET", "ITHPROFFARKLIDOVKONTYAPMA", 44612, "Lines of an import proforma may have different currencies."};

bool IsFarkliDovKontYapma(TAltFat AltFat)
{
    switch (AltFat) {
    case afSFat: return salesInvoiceCurrencies.IsOn();
    case afAFat: return purchaseInvoiceCurrencies.IsOn();
    case afSIrs:
    case afSSIrs:
    case afSBirIrs: return salesWaybillCurrencies.IsOn();
    case afAIrs:
    case afSAIrs: return purchaseWaybillCurrencies.IsOn();
    case afSPSIrs:
    case afSProforma: return exportCurrencies.IsOn();
    case afSPAIrs:
    case afAProforma:
    case afAKProforma: return importCurrencies.IsOn();
    default: return false;
    }
}

// The currencies of a customer are those of his account and of domestic documents; 99 is any. Without them the first
// line decides.
bool FarkliDovizKontrol(TGnlFat& Fat, const TUstBilgiler& Ust, const TGnlKalem& Kalem, bool HataGoster, int DovTip)
{
    const TAltFat kind = Fat.FAltFat;
    if ((kind > afAIrs && kind < afSSIrs) || (kind > afSAIrs && kind < afSPSIrs) || Fat.Prm.DOVIZ_TAKIP != 'E'
        || Kalem.STOK_GRKOD == "KURFARKI")
        return true;
    const int own = Ust.Cari.DOVIZ_TIPI, domestic = Ust.Cari.YurtIciDovTip;
    if (own == 0 && IsFarkliDovKontYapma(kind))
        return true;
    const auto refuse = [&](const QString& text) {
        if (HataGoster && Fat.FHata)
            Fat.FHata->Ekle(false, 0, 0, THataTip::htIkaz, text);
        return false;
    };
    if (own || domestic)
        return DovTip == own || own == 99 || (domestic && DovTip == domestic)
            || refuse(DovTip ? GetModuleMessageText(7499, 255).replace("%d", QString::number(own))
                             : Msg(1866, "Documents of this customer are in"));
    const TGnlKalem* first = Fat.FGnlKalemler.GetKalem(0);
    return !first || first == &Kalem || first->STra_DOVTIP == DovTip || refuse(GetModuleMessageText(7500, 255));
}

bool MayCostNothing(const TGnlFat& document, const TGnlKalem& line)
{
    const bool purchase = OneOf(document.FAltFat, {afAFat, afAIrs});
    const bool mayBeGift = IsReturn(document.Ust.Tipi) ? !line.KalemDetay.IadeFaturaNo.isEmpty() : purchase,
               isGift = mayBeGift && line.STra_BF == 0 && line.STra_DOVFIAT == 0
        && WhoSaid(line, LineTerm::Price) == SaidBy::User;
    return (purchase ? document.Prm.aF_FIAT0 : document.Prm.SF_FIAT0) == 'E' || isGift
        || CameWithEInvoice(document, line);
}

// Orders of a customer who has sub-codes are posted to the sub-code for deliveries.
bool SiparisCAltKodKontrol(TCustomEdit& Edit, TGnlFat& Fat, TXQuery& q, THataForm& Hata)
{
    if (!Fat.IsSiparis()
        || !q.RecSQL("Select CALTKOD,CARI_KOD From CARIALTKOD Where CALTKOD = " + QuotedSQLStr(Fat.Ust.Cari.Kod)
            + " And TIP = 3"))
        return true;
    const auto refuse = [&](int text) {
        Hata.Ekle(true, 0, 0, THataTip::htAcik, GetModuleMessageText(text, 1));
        Fat.Ust.Siparis = {};
        Fat.Ust.Yedek = QChar();
        if (Edit.CanFocus())
            Edit.SetFocus();
        Edit.SelectAll();
        Abort();
    };
    const QString owner = q.FieldByName("CARI_KOD").AsString();
    if (!q.RecSQL("Select CALTKOD From CARIALTKOD Where CARI_KOD = " + QuotedSQLStr(owner) + " And TIP = 4"))
        refuse(2010);
    Fat.Ust.Yedek = 'S';
    Fat.Ust.Siparis.ChKod = q.Fields(0).AsString();
    if (NeededSession().Company().MhHesEnt == 'E') {
        QString account;
        GetCariMuhKod(q, Fat.Ust.Siparis.ChKod, account);
        Fat.Ust.Siparis.ChKodMKod = account;
        if (Fat.Ust.Cari.M_KOD.isEmpty() || account.isEmpty())
            refuse(2011);
    }
    return true;
}

TFatTipler TypesUnderContract(bool ownSide)
{
    if (!ownSide)
        return {ftIade, ftZIade};
    return {ftKapali, ftAcik, ftMuhtelIf, ftIhracat, ftYurtici, ftYurtDisi};
}

// ---- What other records stand against a change

// Instalments that were paid, and returns that name the document. Bagli: such a return exists.
bool IadeEslemeKontrol(const TGnlFat& Fat, bool& Bagli)
{
    const TUstBilgiler& u = Fat.Ust;
    const std::string key = PostingKey(u).toStdString(), number = u.FatIrs_No.toStdString();
    Bagli = false;
    if (Fat.Cards.FirmaKrediKartiVar()) {
        Bagli = Database()
                    .run("select 1 from fatiadeesleme where fatno=$1 and cari_kodu=$2 and fattip='1' union all select "
                         "1 from fatiadeesleme where entegrefkey=$3",
                        {number, u.Cari.Kod.toStdString(), key})
                    ->rows();
        return Bagli
            || Database()
                   .run("select 1 from kartodemetra where entegrefkey=$1 and (hesapozetalindi='E' or odendi='E' or "
                        "c_yedek1='E')",
                       {key})
                   ->rows();
    }
    return Fat.Cards.KrediKartiVar()
        && Database().run("select 1 from bnkhestra where entegrefkey=$1 and yedek1='E'", {key})->rows();
}

bool YkdvFaturaKullanildi(const TGnlFat& Fat)
{
    if (Fat.FAltFat != afAFat || Fat.Ust.Cari.Kod.isEmpty()
        || !GetCachedParamQueryBySQL("TBLYKDV_PARAM")->IsOn("ALIS_FAT_DEGISTIRME"))
        return false;
    return Database()
        .run("select 1 from ykdv_fatura where fisno=$1 and cari_kod=$2 and tipi=$3 and kullanilan_miktar>0",
            {Fat.Ust.FatIrs_No.toStdString(), Fat.Ust.Cari.Kod.toStdString(), Letter(Fat.FAltFat)})
        ->rows();
}

// ---- Rows that go with a document

void DeleteMuhtelifCari(int Sube, TAltFat AltFat, const TGnlFatNo& No)
{
    Database().run("delete from tblmuhtelifcasabit where sube_kodu=$1 and ftirsip=$2 and fatirs_no=$3",
        {std::to_string(Sube), Letter(AltFat), No.toStdString()});
}

void DeleteExportDossier(const TGnlFatNo& No, const TCariKodu& CariKod, const QString& BelgeKodu, bool Ihracat)
{
    static constexpr const char* kExport[] = {"TBLIHRNAKLIYETRA", "TBLIHRSIGORTATRA", "TBLIHRAKREDATIF", "TBLIHRBANKA",
        "TBLCEKILIST", "TBLIHRKONSIMENTO", "TBLIHRDOSYAMAS"};
    static constexpr const char* kImport[] = {"ITHEKMALIYET"};
    for (const char* table : Ihracat ? std::span<const char* const>(kExport) : std::span<const char* const>(kImport))
        if (db::CatalogueOf(table))  // foreign trade is a part of its own
            Database().run(std::string("delete from ") + table + " where fatirs_no=$1 and cari_kod=$2 and ftirsip=$3"
                    + (Ihracat ? " and sube_kodu=-99 and dosyano=$1" : ""),
                {No.toStdString(), CariKod.toStdString(), BelgeKodu.toStdString()});
}

// As its header has it, which may have been set aside for the invoice. A waybill that is not kept has none any more.
static std::string SourceDate(int kind)
{
    const bool order = kind == 6 || kind == 7;
    const char* const letters = kind == 3 ? "'3','A','E','Z'" : kind == 4 ? "'4','B','F'" : kind == 6 ? "'6'" : "'7'";
    return std::string("coalesce((select max(tarih)::date from ") + (order ? "tblsipamas" : "tblfatuirs")
        + " where fatirs_no=$1::text and cari_kodu=$2::text and ftirsip in (" + letters + ")),$4::date)";
}

void BelgeBaglantiEkle(const TBelgeUcu& Kaynak, const TBelgeUcu& Hedef, const QString& StokKodu)
{
    const auto text = [](const QString& value) { return value.isEmpty() ? db::Cell() : db::Cell(value.toStdString()); };
    std::vector<db::Cell> values;
    for (const TBelgeUcu* end : {&Kaynak, &Hedef})
        for (db::Cell value :
            {text(end->No), text(end->CariKod), db::Cell(std::to_string(end->Tip)), text(FormatDateStr(end->Tarih)),
                db::Cell(std::to_string(end->Sira)), db::Cell(std::to_string(end->IncKeyNo))})
            values.push_back(std::move(value));
    values.push_back(text(StokKodu));
    Database().run(
        "insert into tblbelgebaglanti "
        "(kaynak_belge_no,kaynak_carikodu,kaynak_belge_tipi,kaynak_tarih,kaynak_belge_no_sira,kaynak_inckeyno,"
        "hedef_belge_no,hedef_carikodu,hedef_belge_tipi,hedef_tarih,hedef_belge_no_sira,hedef_inckeyno,stok_kodu) "
        "values ($1::text,$2::text,$3,"
            + SourceDate(Kaynak.Tip) + ",$5,$6,$7,$8,$9,$10,$11,$12,$13)",
        values);
}

void FatFlagJson(const QString& Bayrak, TUstBilgiler& Ust)
{
    const QString before = HeaderJson(Ust)["FatFlag"].toString();
    if (!before.split(',').contains(Bayrak))
        SetHeaderJson(Ust, "FatFlag", before.isEmpty() ? Bayrak : before + ',' + Bayrak);
}
