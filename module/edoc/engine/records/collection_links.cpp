/*
 * Reads the payment-link rules from tahsilatlinkkural and joins them into one Exists condition on
 * an invoice, checking each rule first because its text goes into the statement as it stands.
 */
#include "module/edoc/engine/records/collection_links.h"
#include "module/core/messages/catalogue.h"
#include "module/core/sql/column_expression.h"
#include "module/edoc/engine/records/rows.h"
#include "platform/base/errors.h"

bool IsCollectionRule(const QString& condition) { return IsColumnExpression(condition); }

QString CollectionLinkCondition(const QString& alias)
{
    const CachedRows rules = edoc::Read("select kuralno, linkkural from tahsilatlinkkural order by kuralno");
    QStringList conditions;
    for (int row = 0; row < rules.RowCount(); row++) {
        const QString condition = rules.Text("linkkural", row);
        if (!IsCollectionRule(condition))
            RaiseWarning(Msg(31721, "This rule for payment links is no condition:") + ' ' + rules.Text("kuralno", row));
        // The parentheses keep an AND or OR within one rule from binding with the ORs that join
        // the rules.
        conditions += '(' + condition + ')';
    }
    // Without rules the text below would end in an empty And (), which is no valid SQL.
    if (conditions.isEmpty())
        return "(1=0)";
    // The columns of FATREHBER, which has the session's branch alone: drafts are made for all.
    return QString("Exists (Select 1 From (Select D.*, C.CARI_ISIM, C.CARI_ISIM CARI_ISIM2 From TBLFATUIRS D"
                   " Left Join TBLCASABIT C On C.CARI_KOD = D.CARI_KODU) FATUIRS Where FATUIRS.SUBE_KODU = %1.SUBE_KODU"
                   " And FATUIRS.FTIRSIP = %1.FTIRSIP And FATUIRS.FATIRS_NO = %1.FATIRS_NO"
                   " And FATUIRS.CARI_KODU = %1.CARI_KODU And (")
               .arg(alias)
        + conditions.join(" OR ") + "))";
}
