/*
 * Answers questions about dispatch and loading from the company's special settings, the parameters
 * and a few tables. The short functions at the top each wrap a setting and build on one another,
 * so callers need not know its key or its values. The later ones query the database for
 * warehouses, locked customers and tied order lines. Nothing is kept here between calls.
 */
#include "module/dispatch/rules/settings.h"
#include "module/core/messages/catalogue.h"
#include "module/core/rights/data_lock.h"
#include "module/core/session/session.h"
#include "module/core/settings/shared_params.h"
#include "module/core/sql/literals.h"
#include "module/core/text/text.h"
#include "module/data/cards/customer.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/params/param_record.h"
#include "platform/base/errors.h"

static const TSpecialParam eDocumentOfLoading{
    "EFATURA", "SEVKYUKLEME", 44301, "Documents that are made of a loading can get their e-document"},
    setsGoodsAside{
        "SEVKYUKLEME", "STOKTANAYIRMA", 44309, "Goods are set aside for their orders: with SEVK", TSpecialParam::Text},
    dispatchWholeOrders{"SEVKYUKLEME", "KUMULE", 44310, "Dispatches list whole orders, not their lines."},
    loadingMakesInvoices{"SEVKYUKLEME", "FATURA", 44311, "Loadings become invoices, unless waybills are chosen."},
    loadingAnyUnit{"SEVKYUKLEME", "DEGISKENOLCU", 44312, "Lines of a loading choose their unit."};

bool IsStoktanAyirma() { return setsGoodsAside.IsOn(); }
bool IsStoktanAyirmaSevkte() { return IsStoktanAyirma() && setsGoodsAside.Value() == "SEVK"; }
// Any value other than SEVK means loading, so with the setting on exactly one of the two holds.
bool IsStoktanAyirmaYuklemede() { return IsStoktanAyirma() && !IsStoktanAyirmaSevkte(); }
bool SetsGoodsAside(TSevkTip tip) { return tip == stSevk ? IsStoktanAyirmaSevkte() : IsStoktanAyirmaYuklemede(); }
// With SEVK, dispatches respect what is set aside and loadings do not. With another value both do,
// though only loadings set goods aside.
bool RespectsGoodsSetAside(TSevkTip tip) { return tip == stSevk ? IsStoktanAyirma() : IsStoktanAyirmaYuklemede(); }
bool IsKumule() { return dispatchWholeOrders.IsOn(); }
bool IsSevkYukFatura() { return loadingMakesInvoices.IsOn(); }
bool IsDegiskenOlcu() { return loadingAnyUnit.IsOn(); }
bool IsEFaturaSevkYukleme() { return eDocumentOfLoading.IsOn(); }

static const TSpecialParam dispatchWatchesStock{"SEVKYUKLEME", "STOK_BAKIYE_KONTROL", 44313,
    "The balance of stocks is checked: 0 by loadings, 1", TSpecialParam::Whole};

// An empty value counts as 0, so only loadings are checked. A value other than 0, 1, 2 or empty
// checks neither.
bool IsStokBakiyeKontrol(bool ForSevk)
{
    if (!dispatchWatchesStock.IsOn())
        return false;
    const QString where = dispatchWatchesStock.Value();  // 0 loading, 1 dispatch, 2 both
    return where == "2" || (ForSevk ? where == "1" : where == "0" || where.isEmpty());
}

bool ChecksStockBalance(TSevkTip tip, const PARAM& prm)
{
    return prm.EKSI_BAKIYE_GOSTERIM == 'E' && prm.EKSIDE_CIKMA == 'E' && IsStokBakiyeKontrol(tip == stSevk);
}

QStringList ColumnsOfSetting(const TSpecialParam& setting, const QString& table)
{
    if (!setting.IsOn())
        return {};
    TXQuery card;
    // The condition is never true: the statement brings no rows, only the columns to look the
    // names up in.
    card.RecSQL(Sql("Select * From %1 Where 1 = 2", SqlPiece{table}));
    QStringList columns;
    for (const QString& name : setting.Value().split(';')) {
        const QString column = name.trimmed();
        // Skips the gaps of doubled or trailing semicolons: "A; B;" gives A and B.
        if (column.isEmpty())
            continue;
        if (!card.FindField(column))
            RaiseWarning(Msg(32004, "In setting %1").arg(setting.key, column, table));
        columns += column;
    }
    return columns;
}

// Unless LocalDepo is E every warehouse passes, and the table is not asked. Otherwise the
// warehouse must belong to the session's branch.
bool IsDepoSubede(int DepoKodu)
{
    const TBasisClass& session = NeededSession();
    return session.Company().LocalDepo != 'E'
        || TXQuery().RecSQL(
            Sql("Select DEPO_KODU From STOKDP Where DEPO_KODU = %1 And SUBE_KODU = %2", DepoKodu, session.Branch()));
}

// The walk-in customer counts as locked whatever his card says. At least one program must be
// given, since their numbers fill an In list.
QSet<QString> LockedCustomers(const QStringList& customers, std::initializer_list<int> programs)
{
    QSet<QString> locked;
    if (customers.isEmpty())
        return locked;
    if (customers.contains(kWalkIn))
        locked += kWalkIn;
    QStringList numbers;
    for (const int program : programs)
        numbers += SqlValue(program);
    // B: locked for entry, C: altogether, D: for the programs that are listed.
    TXQuery q;
    q.RecSQL(Sql("Select CARI_KOD From TBLCASABIT Where CARI_KOD In %1 And (C_YEDEK1 In ('B','C') Or C_YEDEK1 = 'D' And"
                 " CARI_KOD In (Select CARI_KODU From TBLKILITDETAY Where MODUL_NO = 1 And PROGRAM_NO In (%2)))",
        customers, SqlPiece{numbers.join(',')}));
    for (; !q.Eof(); q.Next())
        locked += q.Fields(0).AsString();
    return locked;
}

bool IsSevkCariKilitli(const QString& CariKodu, int ProgramNo)
{
    return GetCariKilitKey(CariKodu, {1, ProgramNo}, true);
}

// A relation may hold the line at either end, and the Case picks the other one: for a row with 5
// and 9, asking for 5 gives 9 and asking for 9 gives 5.
std::vector<int> TiedOrderLines(int orderLine)
{
    std::vector<int> tied;
    if (!TiedGoodsStayTogether.IsOn())
        return tied;
    TXQuery q;
    q.RecSQL(Sql("Select Case SATIRINCKEYNO When %1 Then RELINCKEYNO Else SATIRINCKEYNO End From FATKALEMILISKI"
                 " Where %1 In (SATIRINCKEYNO, RELINCKEYNO) And TIP = 'Z' And UPDATE_KODU = 'Z' And KALEMYERI = '1'",
        orderLine));
    for (; !q.Eof(); q.Next())
        tied.push_back(q.Fields(0).AsInteger());
    return tied;
}

// "123" becomes twelve zeros and 123. Blanks are trimmed first, so a text of spaces stays empty
// instead of turning into fifteen zeros.
QString PaddedNumber(const QString& typed)
{
    const QString number = typed.trimmed();
    return number.isEmpty() ? number : PadLeftChar(number, 15, '0');
}
