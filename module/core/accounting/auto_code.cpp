#include "module/core/accounting/auto_code.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/text/text.h"
#include "platform/base/errors.h"
#include "platform/system/suite_libraries.h"

// The letters in front of the number: as written, or made by the company's script. "($StokKodu)" stands for the stock.
static QString Prefix(const CachedRows& definition, const QString& stock)
{
    const QChar source = definition.Flag("SD", 'S');
    if (source == 'C') {
        using TOtoKodUret = QString(TBasisClass&, const QString& code, const QString& stock);
        for (const char* library : {"MiretDB.DLL", "Script"})  // a customer's own library comes first
            if (const auto script = GetModuleDLLProc<TOtoKodUret>(library, "OtoKodUret"))
                return script(NeededSession(), definition.Text("SCRIPTCODE"), stock);
        return {};
    }
    const QString start = UpperCaseForDB(definition.Text("BASLANGICKAREKTER").trimmed());
    if (source == 'D')  // the start was a query, run with whatever the stock code holds
        RaiseWarning(QString("\"%1\" numara tanımı sorgu ile başlıyor. Tanıma sabit bir başlangıç girin.")
                         .arg(definition.Text("YAPNUMKOD")));
    return QString(start).replace("($STOKKODU)", stock);
}

QString GenerateAutoCode(TAutoCode kind, const QString& stock, const QString& definition)
{
    const std::string table = kind == TAutoCode::Variant ? "tblesnyapnum" : "tblotoserinum";
    TKorvanBaseDbConnection& connection = NeededSession().Connection();
    const CachedRows found(connection.run("select * from " + table
            + " d where aktif='E' and $1 in ('', yapnumkod)"
              " and ($2='' or coalesce(c_yedek2,'')<>'1' or exists (select 1 from "
            + table
            + "stok s where s.yapnumkodstok=d.yapnumkod and s.stokkodu=$2))"
              " order by yapnumkod limit 1",
        {definition.toStdString(), stock.toStdString()}));
    if (!found.Found())
        return {};
    const QString prefix = Prefix(found, stock);
    const auto taken = connection.run(
        "update " + table + " set sonnumara=coalesce(sonnumara,0)+1 where yapnumkod=$1 returning sonnumara-1",
        {found.Text("YAPNUMKOD").toStdString()});
    const QString number = QString::fromUtf8(taken->text(0, 0).value());
    const qsizetype digits = found.Integer("UZUNLUK") - prefix.size();
    if (number.size() > digits)
        RaiseWarning(QString("\"%1\" numara tanımının numaraları bitti.").arg(found.Text("YAPNUMKOD")));
    return prefix + PadLeftChar(number, int(digits), '0');
}
