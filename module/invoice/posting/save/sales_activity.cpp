#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/document.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/links/document_links.h"

// A new order or offer shows among the activities of its customer, once.
bool TLinkedRecords::WriteCrmSalesActivity(QString& ErrorText)
{
    const TBasisClass& session = NeededSession();
    const bool order = Ust.FtIrSip == afSSip;
    const QString code = (order ? Msg(683, "Order") : GetModuleMessageText(1341, 42)) + ' ' + Ust.FatIrs_No;
    const auto text = [](const QString& value) { return value.isEmpty() ? db::Cell() : db::Cell(value.toStdString()); };
    const db::Cell kind = order ? "2" : "1";
    try {
        TKorvanBaseDbConnection& database = FQuery2.DataBase();
        const auto user = database.run(
            "select crmkulkod from tblcrmkullanp where kullanici_no=$1", {std::to_string(session.User())});
        database.run("delete from tblcrmsatakt where sataktkod=$1 and satakttipkod=$2", {text(code), kind});
        database.run("insert into tblcrmsatakt "
                     "(sataktkod,sataktisim,cari_kod,sataktyapilan,satakttipkod,aciklama,durum,crmkulkod,kayittarih,"
                     "akttarih,kayittarihi,kayityapankul,sube_kodu)"
                     " values ($1,$1,$2,'C',$3,$4,'K',$5,current_date,current_date,current_date,$6,$7)",
            {text(code), text(Ust.Cari.Kod), kind,
                text(GetModuleMessageText(order ? 1342 : 1343, 42).replace("%s", Ust.FatIrs_No)),
                user->rows() ? text(QString::fromStdString(std::string(user->text(0, 0).value_or("")))) : db::Cell(),
                text(session.State().KorvanUserName.left(12)), std::to_string(session.Branch())});
        return true;
    } catch (const std::exception& error) {
        ErrorText = QString::fromUtf8(error.what());
        return false;
    }
}
