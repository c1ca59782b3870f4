// A line leaves the document: the questions before it, its row and what stands beside it. The notes of a line.
#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "module/invoice/document/checks/document_checks.h"
#include "module/invoice/document/checks/goods_checks.h"
#include "module/invoice/document/links/edocument_records.h"
#include "module/invoice/document/checks/entry_rights.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/document/numbers/number.h"
#include "module/invoice/document/storage/header_rows.h"
#include "module/invoice/document/storage/stored_state.h"
#include "module/invoice/form/conditions/conditions_tab.h"
#include "module/invoice/form/conditions/gifts.h"
#include "module/invoice/form/document_locks.h"
#include "module/invoice/form/known_codes.h"
#include "module/invoice/form/grid/line_grid.h"
#include "module/invoice/form/lines/line_editor.h"
#include "module/invoice/form/lines/stock_balance.h"
#include "module/invoice/form/sources/given_up_goods.h"
#include "module/invoice/lines/line_cells.h"
#include "module/invoice/lines/line_marks.h"
#include "module/invoice/lines/line_query.h"
#include "module/invoice/lines/line_rows.h"
#include "module/invoice/lines/line_rules.h"
#include "module/invoice/lines/source_documents.h"
#include "module/invoice/lines/stock_reads.h"
#include "module/invoice/lines/waybills/invoiced_waybills.h"
#include "module/ui/framework/message_numbers.h"
#include "platform/ui/loss_question.h"
#include "platform/ui/questions.h"
using namespace line_editor;

bool TGnlFatFrm::LineDeletionAllowed(int index)
{
    return index >= 0 && index < KalemSayisi() && KalemQ->State() != dsInsert && FEnable && !GnlFat->SiparisMerkez()
        && !Locks->OnHeader();
}

// Goods that came in with the line may have gone out again.
static bool StockAllowsDeletion(TGnlFatFrm& f, const TGnlKalem& line)
{
    const TAltFat kind = f.GnlFat->Ust.FtIrSip;
    const bool transfer = IsTransfer(kind);
    if (!OneOf(kind, {afAFat, afAIrs, afDepo, afLokalDepo, afAmbarG}) || f.GnlPrm->EKSI_BAKIYE_GOSTERIM != 'E'
        || !GetCachedParamQuery(PRM_STOK)->IsOn("GIR_IPT_EKSIBAKIYEKONTROL"))
        return true;
    const int branch = transfer ? -1 : NeededSession().Branch(), decimals = f.GnlFat->NDSVal[ndstMiktar];
    const auto row = StoredMovement(f, transfer ? line.IncKeyNo2 : line.IncKeyNo);
    if (!row || row->goods <= 0 || !GetDepoEksiBakiye(row->depot, *f.Query2, branch))
        return true;
    const double left = RoundToDecimals((long double)f.GnlFat->KalemBakiye(false, *f.Query2, row->stock, branch,
                                            row->depot, row->variant, false, f.GnlPrm->TarihselBakiye == 'E')
            - row->goods,
        decimals);
    if (left >= 0)
        return true;
    const bool stops = f.GnlPrm->EKSIDE_CIKMA == 'E';
    f.HataForm->Ekle(true, 0, 0, THataTip::htAcik,
        Msg(1728, "Stock:") + ' ' + line.STra_KOD + "\r\n" + (stops ? FormatNDSValue(left, decimals) + ' ' : QString())
            + Msg(1729, "is left in stock: the balance becomes"));
    return !stops;
}

static QString RevisionRefusal(TAltFat kind)
{
    return IsOrder(kind) ? Msg(2112, "The order has revisions") : GetModuleMessageText(103, 40);
}

bool TGnlFatFrm::MayDeleteLine(int index)
{
    const TGnlKalem* line = GnlFat->FGnlKalemler.GetKalem(index);
    if (!line || !LineDeletionAllowed(index))
        return false;
    const TAltFat kind = GnlFat->Ust.FtIrSip;
    const int key = line->IncKeyNo;
    CheckMrpBeforeLineDelete(index);
    if (!Locks->VoucherMayChange(false, true))
        return false;
    const auto refuse = [&](const QString& text) {
        HataForm->Ekle(true, 0, 0, THataTip::htAcik, text);
        return false;
    };
    if (GnlFat->Onaylandimi() && (GnlFat->Ust.Tipi == ftIade || OneOf(kind, {afAIrs, afDepo, afLokalDepo}))
        && IsInspected(*Query2, GnlFat->Ust.FatIrs_No, key))
        return refuse("Kalite kontrol kaydı yapılmış belge kalemi silinemez!");
    const bool waybillsCells = GnlFat->IsFatura() && line->Irs_Inckeyno > 0;  // they go back to it
    if (GnlFat->GoodsChecks.CheckDinamikDepoUstTip() && !waybillsCells && HasCells(*line))
        return refuse(Msg(4767, "A line with cell movements cannot be") + HowCellsAreGivenUp());
    if (!StockAllowsDeletion(*this, *line))
        return false;
    if (IsRevised(*GnlFat) || GnlFat->Sources.SonRevizyonluSip())
        return refuse(RevisionRefusal(kind));
    return true;
}

// A saved document without lines does not exist. A parcel goes with its contents, and an assortment whole.
bool TGnlFatFrm::AreAllOfDocument(const std::vector<const TGnlKalem*>& going) const
{
    const auto goes = [&](const TGnlKalemPtr& each) {
        return std::ranges::any_of(going, [&](const TGnlKalem* line) {
            return each.get() == line || (line->KoliStok && each->Koli_Inc == line->IncKeyNo)
                || (IsAssortmentLine(*line) && each->STra_KOD == line->STra_KOD && each->AsortiKod == line->AsortiKod);
        });
    };
    return GnlFat->Onaylandimi() && std::ranges::all_of(GnlFat->FGnlKalemler.KlmList(), goes);
}

void TGnlFatFrm::AskDeleteLine(int index)
{
    if (!MayDeleteLine(index))
        return;
    const TGnlKalem* line = GnlFat->FGnlKalemler.GetKalem(index);
    const bool whole = AreAllOfDocument({line});
    if (ShowMessageDialog(Message(whole ? 9120 : 2094), mkYesNoLoss) != mrYes)
        return;
    Gifts->DeleteWithGifts(index);
}

bool TGnlFatFrm::DeleteLine(int index)
{
    const TGnlKalem* line = GnlFat->FGnlKalemler.GetKalem(index);
    const bool whole = line && AreAllOfDocument({line});  // it goes at once
    const TGnlKalem gone = line ? *line : TGnlKalem();
    bool deleted = false;
    try {
        if (line)
            Balance->Warnings.remove(line->STra_KOD);
        const bool several = line && !whole && ((line->KoliStok && ParamFlagSet()) || IsAssortmentLine(*line));
        deleted = several ? AsortiKalemSilIslem(index) == 0 : GnlFat->FGnlKalemler.KalemSil(index);
    } catch (const EAbort&) {  // the list says why
    }
    if (deleted && whole) {
        LastSaved = {};
        GoOnAfter(Msg(9872, "Document %1 is deleted.").arg(GnlFat->Ust.FatIrs_No));
        return HataForm->Kontrol();
    }
    if (deleted) {
        Sources->GivenUp->HandOnFreeGoods(gone, nullptr);
        OfferWhatLinesHave(*this);
        KalemIlerle(index, 0);
    }
    PostMessage(Handle(), ToEntryForm::RefreshStatus);
    FocusAndSelect(Kod, true);
    return HataForm->Kontrol();
}

namespace {
struct Deletion {
    TGnlFatFrm& f;
    const TGnlKalem& line;
    TGnlFat& document = *f.GnlFat;
    const TAltFat kind = document.Ust.FtIrSip;

    [[noreturn]] void Refuse(const QString& text) const
    {
        f.HataForm->Ekle(false, 0, 0, THataTip::htIkaz, text);
        Abort();
    }

    // What other documents already took from the line.
    void CheckLinks() const
    {
        const bool order = IsOrder(f.AltFat);
        if (IsRevised(document))
            Refuse(RevisionRefusal(kind));
        if (order || IsRequestOrOffer(f.AltFat)) {
            if (f.AltFat == afSSip && !f.NoDispatchOrderLine(line.STra_SIPKONT, document.Ust.FatIrs_No, line.STra_KOD))
                Refuse(Msg(1691, "Goods of this line were delivered: it"));
            for (const bool freeGoods : {false, true})
                if (!f.CheckProcessedQuantity(false, freeGoods, line.IncKeyNo, 0))
                    Refuse(order ? Msg(1691, "Goods of this line were delivered: it") : GetModuleMessageText(100, 40));
        }
        if (OneOf(f.AltFat, {afAlTalep, afSatTalep})
            && document.Sources.TalebeBagliTeklifVar(*f.Query2, line.STra_KOD, line.STra_SIPKONT))
            Refuse(GetModuleMessageText(102, 40));
        if (IsInvoiceOrWaybill(f.AltFat) && !line.STra_SIPNUM.isEmpty()
            && SiparisHareketVar(line.STra_SIPKONT, line.STra_SIPNUM, f.AltFat)
            && ShowMessageDialog(Msg(4943, "Lines have returns. Delete all the same?"), mkYesNoLoss) != mrYes)
            Abort();
    }

    // The whole document with its postings.
    void CancelDocument() const
    {
        TFaturaDocNumber number(f.HataForm.get());
        if (!document.Iptal(&number, true, false, !f.FTranBaslatma, fiDefault))
            Refuse(Msg(1684, "The document could not be cancelled."));
    }

    std::vector<std::string> Companions() const
    {
        const TUstBilgiler& u = document.Ust;
        std::vector<std::string> sql = KalemEkleriniSil(kind, QString::number(line.IncKeyNo));
        const auto add = [&](const QString& text) { sql.push_back(text.toStdString()); };
        const QString code = QuotedSQLStr(QChar(AltFatKod[kind]));
        if (document.Prm.LinesHaveNotes() && IsTrade(kind))
            add("delete from ssatirac where bgtip = " + code + " and fatno = " + QuotedSQLStr(u.FatIrs_No)
                + " and ckod = " + QuotedSQLStr(u.Cari.Kod) + " and sirano = " + QString::number(line.Sira));
        if (const int files = KalemEvrakTipi(kind))
            add("delete from evrak where kod = "
                + QuotedSQLStr(BelgeEvrakKodu(u) + '_' + QString::number(line.IncKeyNo))
                + " and tablotipi = " + QString::number(files));
        return sql;
    }

    void DeleteRows() const
    {
        const bool last = document.FGnlKalemler.KalemAdedi() == 1;
        if (!line.Irsaliyeno.isEmpty() && document.IsFatura() && f.GnlPrm->IrsaliyeParcalama == 'E') {
            TFaturaDocNumber number(f.HataForm.get());
            TGnlKalem copy = line;
            if (!document.Waybills.IrsaliyeKalemSaklaGeriAl(
                    &number, copy, true, false, f.IrsAltFat, *f.Query2, false, *f.KalemQ))
                Abort();
        }
        f.KalemQ->Cancel();
        if (!f.KalemQ->FindKey({QString::number(line.IncKeyNo)}))
            Refuse(line.STra_KOD + ' ' + Msg(1687, ": the row of the line was not found."));
        ReleaseLineMarks(document, {{line.IncKeyNo}, {line.Sira}});
        f.KalemQ->Delete();
        f.KalemQ->DataBase().runMany(Companions());
        if (IsIhracatKayitli(document))
            document.LineRows.DeleteIhracatEfatCekilist(line.IncKeyNo);
        if (!last)
            return;
        if (!document.HeaderRows.UstBilgileriSil(false, nullptr))
            Refuse(Msg(1693, "The header of the document could not be"));
        NoteHeaderDeleted(document, document.Ust);
    }
};
}

// Of a document that is being typed the row goes at once; a saved one keeps its rows until the change is confirmed.
void TGnlFatFrm::KalemSilOlayi(int index, TGnlKalem& line)
{
    const Deletion deletion{*this, line};
    const bool saved = GnlFat->Onaylandimi(), last = saved ? AreAllOfDocument({&line}) : KalemSayisi() == 1;
    const TUstBilgiler before = GnlFat->Ust;
    const TTakenCosts costs(*GnlFat, &line);
    TGnlKalem gone = line;
    gone.STra_GCMIK = gone.STra_MALFISK = gone.Stra_Exportmik = 0;
    if (saved) {
        if (!CheckUserRight(-1, 0, poChange, {}, {}, line.STra_TAR, HataForm.get()))
            Abort();
        deletion.CheckLinks();
        if (last)
            deletion.CancelDocument();
        else
            costs.Follow(&gone);
    } else if (line.IncKeyNo > 0) {
        deletion.CheckLinks();
        try {
            WriteTypedDocument(*GnlFat, [&] {
                deletion.DeleteRows();
                if (!last && costs.Follow(&gone) && !GnlFat->HeaderRows.UstBilgileriDuzelt(false, nullptr))
                    Abort();
            });
        } catch (const std::exception& error) {
            GnlFat->Ust = before;
            const bool told = dynamic_cast<const EAbort*>(&error);
            deletion.Refuse(line.STra_KOD + ' ' + Msg(1696, ": the line could not be deleted.")
                + (told ? QString() : "\r\n" + QString::fromUtf8(error.what())));
        }
        if (last)
            GnlFat->FSurum.reset();  // its header is gone too
    }
    Sources->GivenUp->NoteGivenBack(line, nullptr);
    if (!last && OneOf(AltFat, {afAFat, afAIrs}) && !line.Ekalan1.isEmpty() && line.STra_KOD != kTemporaryStock)
        SaidCodes.push_back({line.Ekalan1, line.STra_KOD, {}});
    if (!last && line.KalemDetay.GelenMiktar > 0)
        DeletedAsSent.push_back(line);
    YeniKalemEklendi = true;
    if (FAktifKalem == &line)
        FAktifKalem = nullptr;
    GridSatiriSil(KalemListesi, index);
    if (Grid)
        Grid->LineDeleted(line);
    SetDegistirildi(true);
}
