// The cost is paid out of a cash register: a row of KASA, and ledger lines whose other side is the register's account.
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/modules/module_table.h"
#include "module/core/plugins/services.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/core/text/text.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/posting/ledger/ledger_provider.h"
#include "module/invoice/posting/ledger/own_texts.h"
#include "module/logistics/engine/transport/freight_posting.h"
#include "module/ui/approval/workflow_tra.h"
#include "platform/base/errors.h"
#include "platform/database/errors.h"

// Pays a freight cost from a cash register. AskApprovalPath lets the user choose an approval path
// where that is in use, PrepareData keeps the register's last number, and DoEntegrasyon builds the
// cash row, starts the approval, writes the stock costs and ledger lines and posts the row last.
// The reference key ties the cash row to its ledger lines, and the approval number is copied from
// the row to those lines.
static constexpr TProgramNo CashProgram{6, 2};

// Module, kind, direction, moment and user, as all cash movements are known. A second one of the same second gets the
// next free one.
static QString FreeCashKey(QChar direction, const QDateTime& day, QTime& moment)
{
    // The moment is changed in the caller too, so the time stored in the row matches the one in
    // the key. QTime wraps at midnight: after 23:59:59 comes 00:00:00 with the day in the key
    // unchanged.
    for (;; moment = moment.addSecs(1)) {
        const QString key = (ModulNoText(CashProgram.module) + 'F' + direction + DateToYMDText(day)
            + moment.toString("HH:mm:ss") + PadLeftChar(QString::number(NeededSession().User()), 2))
                                .left(50);
        if (!TXQuery().RecSQL(Sql("Select 1 From TBLKASA Where ENTEGREFKEY = %1", key)))
            return key;
    }
}

// Used for the real row and for the preview shown when the approval path is chosen, so both have
// the same content. The description comes last, when the row passed for its text already has its
// other values.
void TKasaEntegrasyon::FillCashRow(TXQuery& cash) const
{
    cash.TableName = "TBLKASA";
    cash.AfterInsertOpr = aiNone;
    // The condition is never true: the query brings the columns without any row, ready for the
    // insert.
    cash.RecSQL("Select * From TBLKASA Where 1 = 2");
    cash.Insert();
    const auto set = [&](const char* column, const QVariant& value) { cash.FieldByName(column).Set(value); };
    set("SUBE_KODU", NeededSession().Branch());
    set("KSMAS_KOD", KasaKod);
    set("TARIH", Tarih);
    set("FISNO", FisNo);
    set("IO", "C");
    set("TIP", "F");
    set("CARI_MUH", "M");
    set("KAYNAK", 0);
    set("GECERLI", "E");
    set("TUTAR", Tutar);
    // Foreign amount and rate are left unset for a payment in local currency.
    if (DovizTipi) {
        set("DOVIZTUT", DovizTutar);
        set("KUR", Kur);
    }
    if (NeededSession().Company().PlasiyerVar == 'E')
        set("PLASIYER_KODU", PlasiyerKodu);
    set("KULL_ID", NeededSession().User());
    set("ACIKLAMA", GetCariMuhAciklama(127, cash, Msg(3330, "Freight")));
}

void TKasaEntegrasyon::AskApprovalPath()
{
    if (!NeededSession().State().DeskhubVarmi)
        return;
    // This row only shows the workflow what will be paid; it is never posted.
    TXQuery cash;
    FillCashRow(cash);
    approvalPath = ShowWorkflowPath(CashProgram, "KASA", cash, true).trimmed();
}

// Runs before the row is posted, because the approval's number and type are stored in the row
// itself.
static void BeginCashApproval(const QString& path, TXQuery& cash)
{
    TWorkFlowTra approval{.PATHKODU = path,
        .MODULNO = CashProgram.module,
        .PROGRAMNO = CashProgram.program,
        .DURUMU = wfDBeklemede,
        .DBOPTYPE = wfOpInsert,
        .ILKACIKLAMA = cash.FieldByName("ACIKLAMA").AsString(),
        .WFONTABLES = "TBLKASA,TBLMUHAGEC",
        .WFPROCESSTYPE = wfProInsert};
    approval.ExecMainProcess(wfProNone);
    cash.FieldByName("ONAYTIPI").Set(QString("I"));
    cash.FieldByName("ONAYNUM").Set(approval.Number());
}

static void KeepCashNumber(const QString& cashRegister, const QString& number)
{
    // Only a database error is turned into the warning; other exceptions pass through unchanged.
    try {
        Database().run(
            Sql("Update KASANUM Set FISNO = %1 Where IO = 'G' And TIP = 'F' And KSMAS_KOD = %2", number, cashRegister)
                .toStdString());
    } catch (const EKorDataBaseError& error) {
        RaiseWarning(Msg(1046, "The last number of the cash register was not changed") + "\r\n"
            + QString::fromUtf8(error.what()));
    }
}

// The register's number is locked before the ledger, which many payments share: also where an earlier posting is taken
// back first.
void TKasaEntegrasyon::PrepareData()
{
    TNakliyeBaseEntegrasyon::PrepareData();
    KeepCashNumber(KasaKod, FisNo);
}

void TKasaEntegrasyon::DoEntegrasyon()
{
    QTime moment = QTime::currentTime();
    // May move the moment forward, so ZAMAN is set from it only afterwards.
    EntegRefKey = FreeCashKey(GirisCikis, Tarih, moment);
    TXQuery cash;
    FillCashRow(cash);
    cash.FieldByName("ZAMAN").Set(moment.toString("HH:mm:ss"));
    cash.FieldByName("ENTEGREFKEY").Set(EntegRefKey);
    // An empty path means that no approval was asked for or chosen, and the payment is written
    // without one.
    if (!approvalPath.isEmpty())
        BeginCashApproval(approvalPath, cash);
    WriteStockCosts();
    // Read back from the row, where BeginCashApproval put it, so that the ledger lines get the
    // same number.
    const int approval = cash.FieldByName("ONAYNUM").AsInteger();
    if (NeededSession().Company().MhHesEnt == 'E')
        PostToLedger(cash, approval);
    // Comes last, so the cash row is written only if the stock costs and the ledger posting raised
    // nothing.
    cash.Post();
}

// The provider adds the register's account.
void TKasaEntegrasyon::PostToLedger(TXQuery& cash, int approval) const
{
    Enteg_rec line;
    InitPostingRecord(line, KasaKod);
    line.EntegrefKey = EntegRefKey;
    line.KayitTipi = ktYeni;
    line.modulchoice = Caption;
    line.MGecDK = "KA";
    line.Tarih = line.EvrakTarihi = line.Belge_Tarih = Tarih;
    line.Belge_No = FisNo;
    line.Belge_Tipi = "Fatura";
    line.Doviz_Tipi = uint8_t(DovizTipi);
    // Lines waiting for approval get 'I', the same type as the cash row; without an approval
    // number they get 'A'.
    if (NeededSession().State().DeskhubVarmi) {
        line.OnayNum = approval;
        line.OnayTipi = approval > 0 ? 'I' : 'A';
    }
    const auto ledger = createARProvider();
    for (const gider_kalemi& cost : FGiderKalemleri) {
        // A cost counts as empty only if both its local and its foreign amount are zero.
        if (!cost.Tutar && !cost.dovtut)
            continue;
        // One record is reused for all costs, so every field that depends on the cost has to be
        // set anew in each pass, or it would keep the value of the one before.
        line.Kod = cost.kod;
        line.MuhRefKod = cost.referans;
        line.proje_kodu = cost.proje_kodu;
        line.Tutar = cost.Tutar;
        line.DovTut = cost.dovtut;
        line.Miktar = cost.miktar;
        line.Aciklama = GetCariMuhAciklama(28, cash, GetKalemAciklama(cost));
        ledger->AddToAccList(line);
    }
    ledger->ProcessNewRecord(QString::number(NeededSession().Branch()));
}
