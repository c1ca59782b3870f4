/*
 * Shows a list of vouchers with their debit and credit sums taken from the ledger. ShowVoucherList
 * opens the report form and starts a report thread that owns the vouchers. The query returns only
 * an index and two sums for each voucher, and the columns fetch the rest from the list by that
 * index. Each voucher number carries a link that opens the voucher.
 */
#include "module/logistics/screens/warehouse/voucher_list_report.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/sql/literals.h"
#include "module/reports/screens/module_report.h"

namespace {
class TEntFisRaporThread : public TFaturaRaporThread {
public:
    TEntFisRaporThread(TRaporForm& form, std::vector<TEntFisRec> vouchers, int reference)
        : TFaturaRaporThread(form), FisList(std::move(vouchers)), AktarimRefNo(reference)
    {}
private:
    // A voucher that the ledger no longer holds stays in the list, without sums.
    QString Statement() const override
    {
        QStringList rows;
        // The index goes along as SIRA, so the first voucher is row 0 and the order of the list
        // survives the query. SQL wants at least one row after Values, so the list must not be
        // empty.
        for (size_t i = 0; i < FisList.size(); i++)
            rows += Sql("(%1, %2, %3, %4)", int(i), FisList[i].Yil, FisList[i].Ay, FisList[i].FisNo);
        return Sql("Select V.SIRA, Sum(Case F.BA When '1' Then F.TUTAR Else 0 End) BORC, Sum(Case F.BA When '2' Then "
                   "F.TUTAR Else 0 End) ALACAK From (Values %1) V(SIRA, YIL, AY, FISNO) Left Join TBLMUHFIS F On "
                   "F.YIL_KODU = V.YIL And F.AY_KODU = V.AY And F.FISNO = V.FISNO Group By V.SIRA Order By V.SIRA",
            SqlPiece{rows.join(", ")});
    }
    // Belongs to the row the query stands on; at() throws if the index does not fit the list.
    const TEntFisRec& Voucher() const { return FisList.at(size_t(Field("SIRA").AsInteger())); }
    void WriteOpening() override
    {
        // Zero stands for no reference, and the line is left out.
        if (AktarimRefNo)
            WriteFreeLine({{Msg(13, 1193, "Transfer reference")}, {QString::number(AktarimRefNo)}});
    }
    void DeclareColumns() override
    {
        TextColumn(Msg(-6764, "Year"), [this] { return QString::number(Voucher().Yil); });
        TextColumn(Msg(13, 1189, "Month"), [this] { return QString::number(Voucher().Ay); });
        TextColumn(
            Msg(-1353, "Voucher no."), [this] { return Voucher().FisNo; }, [this] { return VoucherLink(); });
        TextColumn(Msg(13, 1190, "Date"), [this] { return DateText(Voucher().Tarih); });
        TextColumn(Msg(13, 1055, "Description"), [this] { return Voucher().Aciklama; });
        NumberColumn(Msg(13, 1056, "Debit"), ndstTutar, NumberOf("BORC"));
        NumberColumn(Msg(13, 1057, "Credit"), ndstTutar, NumberOf("ALACAK"));
    }
    TBasisRaporForm::TLinkMaker VoucherLink() const
    {
        // The voucher is copied into the link, which may be followed when the query has long moved
        // on to another row.
        return [of = Voucher()] {
            return TKorFormlinkFactory::GetKorLink(
                ActYevmiyeFis, {QString::number(of.Yil), QString::number(of.Ay), of.FisNo});
        };
    }
    bool HasTotalLine() const override { return false; }
    const std::vector<TEntFisRec> FisList;
    const int AktarimRefNo;
};
}

void ShowVoucherList(std::vector<TEntFisRec> FisList, int AktarimRefNo)
{
    TRaporForm& result = *TForm::New<TRaporForm>(nullptr);
    result.SetCaption(Msg(13, 1194, "Vouchers that were written"));
    result.Show();
    // The thread is given the form by reference, so the form is made and shown first.
    TRaporThread::Start(std::make_unique<TEntFisRaporThread>(result, std::move(FisList), AktarimRefNo));
}
