// The second side of a document: the receipt of a transfer, or the sale of goods that went straight on to a customer.
#include "module/core/messages/catalogue.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "module/data/cards/customer.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/storage/header_rows.h"
#include "module/invoice/document/storage/stored_state.h"
#include "module/invoice/lines/line_rows.h"
#include "module/invoice/params/param_record.h"
#include "module/invoice/posting/accounts/document_accounts.h"
#include "module/invoice/posting/posting_key.h"
#include "module/invoice/posting/save/save_steps.h"
#include "module/invoice/posting/transit_sale.h"

// ---- The receiving side of a transfer

void DocumentSave::BeginReceipt()
{
    const QChar code = u.Update_Kodu, mark = u.Yedek;  // it is as far as the issue
    u = fat.KarsiUst();
    u.Update_Kodu = code;
    u.Yedek = mark;
    branch = u.Sube;
    direction = 'G';
}

// A saved transfer names another customer: its receiving side and its e-document are found by that code. WriteHeader,
// which comes next, raises SURUM of that side.
void DocumentSave::FollowReceivingCustomer()
{
    const QString before = fat.EskiUst.Cari_Kod2, now = fat.Ust.Cari_Kod2, number = fat.Ust.FatIrs_No;
    if (!posted || before == now)
        return;
    std::vector<std::string> statements;
    const auto add = [&](const QString& sql) { statements.push_back(sql.toStdString()); };
    if (fat.FAltFat == afDepo) {
        const int there = fat.Ust.GirisCikisKod.Giris;
        add(Sql("update tblfatuirs set cari_kodu=%1 where cari_kodu=%2 and fatirs_no=%3 and sube_kodu=%4 and "
                "ftirsip='9' and coalesce(yedek,'')<>'X'",
            now, before, number, there));
        for (const char* table : {"tblfatuek", "tblfatuvade"})
            add(Sql("update %5 set ckod=%1 where ckod=%2 and fatirsno=%3 and sube_kodu=%4 and fkod='9'", now, before,
                number, there, SqlPiece{table}));
        add(Sql("update tblsthar set sthar_aciklama=%1 where sthar_aciklama=%2 and fisno=%3 and sube_kodu=%4 and "
                "sthar_ftirsip='9' and coalesce(c_yedek6,'')<>'X'",
            now, before, number, there));
    }
    if (fat.Ust.EBelgeKont == 1) {
        const QString record = Sql(
            "cari_kodu=%1 and fatirs_no=%2 and ftirsip='8' and sube_kodu=%3", before, number, fat.FSube_Kodu);
        add(Sql("update tblefatzarf set cari_kodu=%1 where zarfid in (select zarfid from tblefatura where %2)", now,
            SqlPiece{record}));
        add(Sql("update tblefatura set cari_kodu=%1 where %2", now, SqlPiece{record}));
    }
    if (!statements.empty())
        fat.FQuery2.DataBase().runMany(statements);
}

// ---- The sale of goods that went straight on

static const QString transitMark = "TRN:";  // in front of the sales waybill's number, on the purchase waybill

// What a purchase waybill is to be, beside its own goods.
void DocumentSave::MarkPurchaseWaybill()
{
    fat.Waybills.FYeniIrsNo.clear();
    RemoveTransitSale();
    if (Has(fgTransIrs))
        fat.Ust.Aciklama = transitMark + fat.KarsiUst().FatIrs_No;
    else if (fat.FAltFat == afAIrs && fat.Ust.Aciklama.startsWith(transitMark))
        fat.Ust.Aciklama.clear();
    if (fat.FAltFat == afAIrs && fat.Ust.Yedek == 'F')  // in the ledger already: what stands there is corrected as well
        fat.Flagler += fgAlisIrsMuh;
}

// Its lines are written anew with each save, until it is invoiced. Without the mark the whole waybill goes, and so does
// that of another number or customer.
void DocumentSave::RemoveTransitSale()
{
    const TUstBilgiler& old = fat.EskiUst;
    if (!stored || fat.FAltFat != afAIrs || !old.Aciklama.startsWith(transitMark))
        return;
    TUstBilgiler sale = old;
    sale.FtIrSip = afSIrs;
    sale.FatIrs_No = old.Aciklama.mid(transitMark.size());
    sale.Cari = old.TesCari;
    LockStoredDocument(fat, fat.Ust);
    LockTransitSale(sale);
    saleBilled = IsTransitSaleBilled(sale);
    if (saleBilled) {
        fat.Waybills.FYeniIrsNo = sale.FatIrs_No;
        return Note(InvoiceText(5770).replace("%s", sale.FatIrs_No));
    }
    const QString lines = Sql(
        "from tblsthar where sthar_ftirsip='3' and fisno=%1 and sthar_aciklama=%2 and sube_kodu=%3", sale.FatIrs_No,
        sale.Cari.Kod, int(sale.Sube));
    std::vector<std::string> statements = KalemEkleriniSil(afSIrs, "select inckeyno " + lines);
    statements.push_back(("delete " + lines).toStdString());
    fat.FQuery2.DataBase().runMany(statements);
    const bool stays = Has(fgTransIrs) && PostingKey(fat.KarsiUst()) == PostingKey(sale);
    Require(CaharDbOp(fat.FKSPCall, PostingKey(sale), sale.Cari.Kod)
            && (stays || fat.HeaderRows.UstBilgileriSil(false, &sale)),
        1550, 1549);
}

void DocumentSave::BeginTransitSale()
{
    corrects = false;
    fat.Waybills.FYeniIrsNo.clear();  // the document has its number now
    u = fat.KarsiUst();
    u.Aciklama.clear();
    const auto sales = GetCachedParamQuery(PRM_SFATURA);
    const QChar risk = sales->Flag("MUSTERI_RISK_UYARISI");
    const bool waits = risk == 'E' || (risk == 'C' && u.Cari.RiskCari) || sales->IsOn("IRS_CARI");
    u.Update_Kodu = waits ? QChar('Y') : QChar();
    direction = 'C';
}

// It has prices and VAT of its own, and none of the discounts and costs of the purchase.
void DocumentSave::ValueTransitSale()
{
    u.Gen_Isk = {};
    u.Fat_AltM = u.Fat_AltMDetay = {};
    u.Yuvarlama = 0;
    PrepareLines();
    TGnlFat sale(fat.FHata, GetFatParam(afSIrs), afSIrs, true, nullptr, branch);
    sale.Ust = u;
    for (const TGnlKalemPtr& line : fat.FGnlKalemler.YedKlmList()) {
        TGnlKalem copy = *line;
        copy.Yed_Bf = copy.STra_BF;
        sale.FGnlKalemler.KalemEkleDuzelt(copy, nullptr, true);
    }
    sale.ToplamOlustur({.first = false});
    u = sale.Ust;
}
