// The operations of the order in the fields, what they use, and its expenses.
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/maintenance/engine/line_documents.h"
#include "module/maintenance/engine/results.h"
#include "module/maintenance/rules/lookups.h"
#include "module/maintenance/screens/order_fields.h"
#include "module/maintenance/screens/order_form.h"
#include "platform/base/errors.h"
#include "platform/ui/loss_question.h"
#include "platform/ui/questions.h"

// Runs the operations of an order with their stocks and workers, and books its expenses. Each list
// goes the same way: the engine prepares records, rows are made of them for the grid, and the
// focused row leads by its key back to the record that fills the fields. Key 0 means a new record
// throughout. PrepareLines must run first, since it binds the grids. Saving or deleting ends with
// reading the list again, which also empties or refills the fields, so typed values have to be
// collected before anything that reloads.
template <class T> static const T* RecordWith(const std::vector<T>& list, int key)
{
    const auto found = std::ranges::find(list, key, &T::FInckeyNo);
    return found == list.end() ? nullptr : &*found;
}

// Gives 0 when no row has the focus, as in an empty grid; stored records have other keys, so
// RecordWith then finds nothing.
template <class Row> static int FocusedKey(const TKorvanCxGrid& grid)
{
    const Row* row = grid.GetItem<Row>(grid.FocusedRecord());
    return row ? row->Key : 0;
}

// Ends the calling handler with a warning when the fields hold a new record, which has nothing
// stored to delete.
static void NeedChosen(int key)
{
    if (!key)
        RaiseWarning(Msg(41076, "Please choose a line"));
}

// Names the documents that outlive the deleted lines. Lines with the numbers "", "A1" and "A2"
// give "A1, A2"; with no number at all the second sentence is left out. Any answer but yes keeps
// the record. The name is put in before the second message is appended, so a "%1" within it cannot
// take the document numbers.
static bool ConfirmedLoss(const QString& what, const std::vector<TBakimEmriIslemStogu>& stocks = {})
{
    QStringList documents;
    for (const TBakimEmriIslemStogu& each : stocks)
        if (!each.FBelgeNo.isEmpty())
            documents += each.FBelgeNo;
    QString question = Msg(41077, "Delete %1?").arg(what);
    if (!documents.isEmpty())
        question += '\n' + Msg(41096, "What was made of it stays: %1").arg(documents.join(", "));
    return ShowMessageDialog(question, mkYesNoLoss) == mrYes;
}

void TfrmBakimEmri::PrepareLines()
{
    // ShowStock and IsStockTyped use the kind itself as the item index, so these items must stand
    // in the order of the enum values.
    for (const auto kind : {shtBilgi, shtHizmetKaydi, shtUretimSarf, shtStokCikisi})
        cmbHareket->Items.Add(HareketTipiMetni(kind));
    grdIslem->BindToList(operationRows);
    grdStok->BindToList(stockRows);
    grdPersonel->BindToList(workerRows);
    grdMasraf->BindToList(expenseRows);
    grdIslem->OnFocusedChanged = Method(this, &TfrmBakimEmri::grdIslemFocusedChanged);
    grdStok->OnFocusedChanged = Method(this, &TfrmBakimEmri::grdStokFocusedChanged);
    grdPersonel->OnFocusedChanged = Method(this, &TfrmBakimEmri::grdPersonelFocusedChanged);
}

// ---- Operations

void TfrmBakimEmri::ShowOperations(int key)
{
    engine.PrepareBakimIslemList(shown);
    filling = true;
    operationRows.clear();
    // Rows and engine records are filled in the same order, so one index serves both. With key 0,
    // or a key that is gone, the first operation is chosen.
    int place = 0;
    for (const TBakimEmriIslemi& each : engine.BakimIslemList) {
        if (each.FInckeyNo == key)
            place = int(operationRows.size());
        operationRows.push_back(std::make_unique<TBakimIslemSatiri>(TBakimIslemSatiri{each.FInckeyNo,
            ShownLineNo(each.FSiraNo), each.FIslemIsmi, each.FAciklama, DateTimeText(each.FBasTarihi),
            DateTimeText(each.FBitTarihi), IslemDurumuMetni(each.FBakimEmriIslemDurumu)}));
    }
    grdIslem->ApplyChanges();
    grdIslem->FocusGridRow(place);
    grdIslem->ClearSelection();
    grdIslem->Select(place, !operationRows.empty());  // the one whose stocks and workers are below
    filling = false;
    // An empty list gives a default record with key 0, which turns the fields into those of a new
    // operation.
    ChooseOperation(engine.BakimIslemList.empty() ? TBakimEmriIslemi() : engine.BakimIslemList[size_t(place)]);
}

void TfrmBakimEmri::grdIslemFocusedChanged(TComponent*)
{
    const auto* chosen = RecordWith(engine.BakimIslemList, FocusedKey<TBakimIslemSatiri>(*grdIslem));
    // Refilling the grid also moves its focus, and the operation already in the fields needs no
    // reload, which would wipe what is typed.
    if (filling || !chosen || chosen->FInckeyNo == operation.FInckeyNo)
        return;
    stays = !MayDrop(AreLinesTyped());
    if (!stays)
        return ChooseOperation(*chosen);
    // The user stays, but the grid has already moved. Its focus is put back under filling, so that
    // this move is not taken for another choice.
    filling = true;
    grdIslem->FocusGridRow(
        int(std::ranges::find(engine.BakimIslemList, operation.FInckeyNo, &TBakimEmriIslemi::FInckeyNo)
            - engine.BakimIslemList.begin()));
    filling = false;
}

void TfrmBakimEmri::grdIslemClick(TComponent* grid)
{
    // If the focus change has just asked and the user stayed, stays is true and this click only
    // clears it. Otherwise the click does the choosing itself, which matters after btnIslemYeni:
    // the focused line is clicked without a focus change, while operation has key 0.
    if (!std::exchange(stays, false))
        grdIslemFocusedChanged(grid);
    // The call above may have set it again, but no further click follows; left true, it would
    // swallow the next one.
    stays = false;
}

void TfrmBakimEmri::ChooseOperation(const TBakimEmriIslemi& chosen)
{
    // The record is set first, because all three methods below read it.
    operation = chosen;
    ShowOperation();
    ShowStocks();
    ShowWorkers();
}

void TfrmBakimEmri::ShowOperation()
{
    const bool stored = operation.FInckeyNo;
    edtIslemSira->SetText(stored ? ShownLineNo(operation.FSiraNo) : NextLineNo(engine.BakimIslemList));
    // Only a new operation may be given another number than the proposed one, which comes from
    // NextLineNo.
    edtIslemSira->SetEnabled(!stored);
    edtIslem->SetText(operation.FIslemKodu);
    ShowMoment(*dtIslemBas, operation.FBasTarihi);
    ShowMoment(*dtIslemBit, operation.FBitTarihi);
    edtIslemAck->SetText(operation.FAciklama);
    chkIslemBitti->SetChecked(operation.FBakimEmriIslemDurumu == idKapali);
}

bool TfrmBakimEmri::IsOperationTyped() const
{
    // The line number is not compared, so the proposed one alone does not count as typed. Times
    // are compared through MinuteOf, so that differences below a minute do not raise a question
    // about loss.
    return edtIslem->Text().trimmed() != operation.FIslemKodu || edtIslemAck->Text().trimmed() != operation.FAciklama
        || chkIslemBitti->Checked() != (operation.FBakimEmriIslemDurumu == idKapali)
        || MinuteOf(MomentIn(*dtIslemBas)) != MinuteOf(operation.FBasTarihi)
        || MinuteOf(MomentIn(*dtIslemBit)) != MinuteOf(operation.FBitTarihi);
}

void TfrmBakimEmri::btnIslemYeniClick(TComponent*)
{
    if (!MayDrop(AreLinesTyped()))
        return;
    ChooseOperation({});
    FocusLater(edtIslem);
}

void TfrmBakimEmri::SaveOperation()
{
    TBakimEmriIslemi typed = operation;
    typed.FSiraNo = StoredLineNo(edtIslemSira->Text());
    typed.FIslemId = KeyOfCode(kWorks, edtIslem->Text());
    typed.FBasTarihi = MomentIn(*dtIslemBas);
    typed.FBitTarihi = MomentIn(*dtIslemBit);
    typed.FAciklama = edtIslemAck->Text().trimmed();
    typed.FBakimEmriIslemDurumu = chkIslemBitti->Checked() ? idKapali : idAcik;
    Accept(engine.BakimIslemiKaydet(shown, typed));
    // The key is taken from typed after the save, to bring the focus back to this operation.
    ShowOperations(typed.FInckeyNo);
}

// What stands in the fields counts, also when its own button was not pressed.
void TfrmBakimEmri::btnIslemKaydetClick(TComponent*)
{
    // False for a new operation with nothing typed in it: the stock and worker fields are then
    // left alone and the engine judges the empty operation.
    const bool known = operation.FInckeyNo || IsOperationTyped();
    // The lines go before the operation, because SaveOperation reloads everything below and
    // empties their fields. For a new operation the first of them saves it through
    // NeededOperation; it then has a key and equals its fields, so the last condition does not
    // save it twice.
    if (known && IsStockTyped())
        btnStokKaydetClick(nullptr);
    if (known && IsWorkerTyped())
        btnPersonelKaydetClick(nullptr);
    if (!operation.FInckeyNo || IsOperationTyped())
        SaveOperation();
}

void TfrmBakimEmri::SaveTypedLines()
{
    // Without this check a new operation with empty fields would be sent to the engine.
    if (AreLinesTyped())
        btnIslemKaydetClick(nullptr);
}

void TfrmBakimEmri::btnIslemSilClick(TComponent*)
{
    NeedChosen(operation.FInckeyNo);
    if (!ConfirmedLoss(operation.FIslemIsmi, engine.BakimIslemStoklariList))
        return;
    Accept(engine.BakimIslemiSil(shown, operation));
    ShowOperations();
}

void TfrmBakimEmri::btnIslemlerBittiClick(TComponent*)
{
    // Typed lines are saved first, since the reload at the end would drop them.
    SaveTypedLines();
    Accept(engine.UpdateBakimEmriIslemDurumu(&shown, idKapali));
    ShowOperations(operation.FInckeyNo);
}

// A new one is saved on the way.
const TBakimEmriIslemi& TfrmBakimEmri::NeededOperation()
{
    if (!operation.FInckeyNo && IsOperationTyped())
        SaveOperation();
    if (!operation.FInckeyNo)
        RaiseWarning(Msg(41078, "Please save the operation first"));
    return operation;
}

// ---- Stocks. A chosen line is corrected in the fields; once it is saved they wait for the next one.

void TfrmBakimEmri::ShowStocks()
{
    QSet<int> later;  // lines that could have a document, and that the user does not want to have it yet
    for (const auto& row : stockRows)
        if (row->Bekler && !row->Secim)
            later += row->Key;
    engine.PrepareBakimIslemStoklariList(operation);
    filling = true;
    stockRows.clear();
    for (const TBakimEmriIslemStogu& each : engine.BakimIslemStoklariList) {
        const bool waits = each.FBelgeNo.isEmpty() && each.FHareketTipi != shtBilgi;
        stockRows.push_back(std::make_unique<TBakimStokSatiri>(TBakimStokSatiri{each.FInckeyNo, waits,
            waits && !later.contains(each.FInckeyNo), ShownLineNo(each.FSiraNo), each.FStokKodu, each.FStokAdi,
            each.FMiktar, each.FBelgeNo, HareketTipiMetni(each.FHareketTipi),
            each.FBirimFiyat < 0 ? Msg(41092, "Its cost") : engine.MyFiyatToStr(each.FBirimFiyat), each.FBakiye,
            each.FAsgariStok}));
    }
    grdStok->ApplyChanges();
    grdStok->ClearSelection();
    filling = false;
    ShowStock({.FHareketTipi = shtStokCikisi});
}

void TfrmBakimEmri::ShowStock(const TBakimEmriIslemStogu& chosen)
{
    stock = chosen;
    edtStok->SetText(stock.FStokKodu);
    cmbHareket->SetItemIndex(stock.FHareketTipi);
    edtMiktar->SetFloat(stock.FMiktar);
    edtFiyat->SetFloat(stock.FBirimFiyat);
    // The code counts as known from here, so edtStokExit does not replace the price of a stored
    // line.
    passed.Know(*edtStok);
}

bool TfrmBakimEmri::IsStockTyped() const
{
    const QString code = edtStok->Text().trimmed();
    // Without a code nothing counts as typed, whatever the quantity and price say. Numbers are
    // compared as the texts the engine makes of them, so digits that are not shown make no
    // difference.
    return !code.isEmpty()
        && (code != stock.FStokKodu || cmbHareket->ItemIndex() != stock.FHareketTipi
            || engine.MyFloatToStr(edtMiktar->AsFloat()) != engine.MyFloatToStr(stock.FMiktar)
            || engine.MyFiyatToStr(edtFiyat->AsFloat()) != engine.MyFiyatToStr(stock.FBirimFiyat));
}

void TfrmBakimEmri::grdStokFocusedChanged(TComponent*)
{
    const auto* chosen = RecordWith(engine.BakimIslemStoklariList, FocusedKey<TBakimStokSatiri>(*grdStok));
    if (!filling && chosen && chosen->FInckeyNo != stock.FInckeyNo)
        ShowStock(*chosen);
}

// What is issued costs the machine what it cost the company, unless somebody knows better.
void TfrmBakimEmri::edtStokExit(TComponent*)
{
    ShowStoredCode(*edtStok, kStocks);
    const QString code = edtStok->Text().trimmed();
    const auto kind = HareketTipiOf(cmbHareket->ItemIndex());
    if (!code.isEmpty() && edtMiktar->AsFloat() == 0)
        edtMiktar->SetFloat(1);
    // A price is kept only if it is not 0 and belongs to the same code. Another code brings its
    // own price, even over one typed by hand.
    const bool priced = !passed.IsNew(*edtStok) && edtFiyat->AsFloat() != 0;
    if (!code.isEmpty() && !priced && (kind == shtStokCikisi || kind == shtUretimSarf))
        edtFiyat->SetFloat(StokMaliyetFiyati(code, std::max(edtMiktar->AsFloat(), 1.0), Today()));
}

void TfrmBakimEmri::btnStokKaydetClick(TComponent* button)
{
    // Everything is read from the fields before NeededOperation, because saving a new operation
    // empties them. Starting from a copy of stock keeps the key and the line number of a chosen
    // line.
    TBakimEmriIslemStogu typed = stock;
    typed.FStokKodu = StoredCode(kStocks, edtStok->Text());
    // Only a code that was typed and not found stops here; an empty one goes on to the engine. The
    // focus is set first, as the warning leaves the method.
    if (typed.FStokKodu.isEmpty() && !edtStok->Text().trimmed().isEmpty()) {
        FocusLater(edtStok);
        RaiseWarning(Msg(43, 206, "Stock %1 was not found").arg(edtStok->Text().trimmed()));
    }
    typed.FHareketTipi = HareketTipiOf(cmbHareket->ItemIndex());
    typed.FMiktar = edtMiktar->AsFloat();
    typed.FBirimFiyat = edtFiyat->AsFloat();
    const TBakimEmriIslemi& of = NeededOperation();
    // Numbered after NeededOperation, when the list is surely that of the operation the line goes
    // to.
    if (!typed.FInckeyNo)
        typed.FSiraNo = StoredLineNo(NextLineNo(engine.BakimIslemStoklariList));
    Accept(engine.BakimIslemStoguKaydet(shown, of, typed));
    ShowStocks();
    // The other methods pass nullptr, and then the focus is not moved.
    if (button)
        FocusLater(edtStok);
}

void TfrmBakimEmri::btnStokSilClick(TComponent*)
{
    NeedChosen(stock.FInckeyNo);
    if (!ConfirmedLoss(stock.FStokKodu, {stock}))
        return;
    Accept(engine.BakimIslemStoguSil(shown, stock));
    ShowStocks();
}

// Of the ticked lines those whose kind makes such a document.
void TfrmBakimEmri::MakeDocuments(bool requests)
{
    // Saved first, so that the line just typed has a row and can be among the ticked ones.
    if (IsStockTyped())
        btnStokKaydetClick(nullptr);
    std::vector<TBakimEmriIslemStogu> lines;
    for (const auto& row : stockRows)
        if (const TBakimEmriIslemStogu* line = RecordWith(engine.BakimIslemStoklariList, row->Key);
            row->Secim && line && line->FHareketTipi != shtBilgi && (line->FHareketTipi == shtHizmetKaydi) == requests)
            lines.push_back(*line);
    if (lines.empty())
        RaiseWarning(
            requests ? Msg(41079, "No ticked line is to be requested") : Msg(41080, "No ticked line is to be issued"));
    const TBakimEmriKayitResult result = requests
        ? engine.IslemStoguSatinAlmaTalebiAc(shown, lines)
        : engine.IslemStoguStokHareketiOlustur(shown, lines);
    Accept(result);
    // The reload shows the new document numbers and takes the ticks off those lines. The message
    // below is made from result, which the reload does not touch.
    ShowStocks();
    QStringList made;
    for (const TBakimEmriKayitBelgesi& document : result.FKayitResultList) {
        const QString name =
            document.FBelgeTipi == shtHizmetKaydi ? Msg(41081, "Purchase request") : Msg(41082, "Warehouse slip");
        made += QString("%1 %2: %3 %4")
                    .arg(name, document.FBelgeNo, engine.MyFloatToStr(document.FMiktar), document.FStokKodu);
        if (!document.FAciklama.isEmpty())
            made += "    " + QString(document.FAciklama).replace("\t :", ":");
    }
    ShowMessageDialog(made.join('\n'), mkNotice);
}

// ---- Workers

void TfrmBakimEmri::ShowWorkers()
{
    engine.PrepareBakimIslemPersonelleriList(operation);
    filling = true;
    workerRows.clear();
    for (const TBakimEmriIslemPersoneli& each : engine.BakimIslemPersonelleriList)
        workerRows.push_back(std::make_unique<TBakimPersonelSatiri>(TBakimPersonelSatiri{each.FInckeyNo,
            ShownLineNo(each.FSiraNo), each.FPersonelKodu, each.FPersonelAdi, each.FSaatlikBirimUcret}));
    grdPersonel->ApplyChanges();
    grdPersonel->ClearSelection();
    filling = false;
    ShowWorker({});
}

void TfrmBakimEmri::ShowWorker(const TBakimEmriIslemPersoneli& chosen)
{
    worker = chosen;
    edtIsci->SetText(worker.FPersonelKodu);
    edtUcret->SetFloat(worker.FSaatlikBirimUcret);
    passed.Know(*edtIsci);
}

bool TfrmBakimEmri::IsWorkerTyped() const
{
    const QString code = edtIsci->Text().trimmed();
    return !code.isEmpty()
        && (code != worker.FPersonelKodu
            || engine.MyFiyatToStr(edtUcret->AsFloat()) != engine.MyFiyatToStr(worker.FSaatlikBirimUcret));
}

void TfrmBakimEmri::grdPersonelFocusedChanged(TComponent*)
{
    const auto* chosen = RecordWith(engine.BakimIslemPersonelleriList, FocusedKey<TBakimPersonelSatiri>(*grdPersonel));
    if (!filling && chosen && chosen->FInckeyNo != worker.FInckeyNo)
        ShowWorker(*chosen);
}

// An hour of his costs what his card says.
void TfrmBakimEmri::edtIsciExit(TComponent*)
{
    // The stored spelling is put into the field first, because the query compares it with sicilno
    // exactly.
    ShowStoredCode(*edtIsci, kWorkers);
    if (passed.IsNew(*edtIsci) || edtUcret->AsFloat() == 0)
        edtUcret->SetFloat(CachedRows(Database().run("select birimmaliyet from mrpisci where sicilno = $1",
                                          {edtIsci->Text().trimmed().toStdString()}))
                               .Float("BIRIMMALIYET"));
}

void TfrmBakimEmri::btnPersonelKaydetClick(TComponent* button)
{
    TBakimEmriIslemPersoneli typed = worker;
    // A negative answer of KeyOfCode becomes 0, so the engine sees no worker at all instead of a
    // strange key.
    typed.FPersonelId = std::max(KeyOfCode(kWorkers, edtIsci->Text()), 0);
    typed.FSaatlikBirimUcret = edtUcret->AsFloat();
    const TBakimEmriIslemi& of = NeededOperation();
    if (!typed.FInckeyNo)
        typed.FSiraNo = StoredLineNo(NextLineNo(engine.BakimIslemPersonelleriList));
    Accept(engine.BakimIslemPersoneliKaydet(shown, of, typed));
    ShowWorkers();
    if (button)
        FocusLater(edtIsci);
}

void TfrmBakimEmri::btnPersonelSilClick(TComponent*)
{
    NeedChosen(worker.FInckeyNo);
    if (!ConfirmedLoss(worker.FPersonelAdi))
        return;
    Accept(engine.BakimIslemPersoneliSil(shown, worker));
    ShowWorkers();
}

// ---- Expenses

void TfrmBakimEmri::ShowExpenses()
{
    // Invoices are read from the beginning of the chosen day, whatever time the control holds.
    expenses = engine.GetBakimEmriMasrafFaturaList(shown, dtMasraf->Date().startOfDay());
    expenseRows.clear();
    for (const TBakimEmriMasrafFaturasi& line : expenses.fList)
        expenseRows.push_back(std::make_unique<TBakimMasrafSatiri>(
            TBakimMasrafSatiri{line.FSecim, line.FFaturaNo, line.FTarih, line.FCariIsmi, line.FStokIsmi, line.FTutar}));
    grdMasraf->ApplyChanges();
    Tell(!expenseRows.empty()       ? QString()
            : MasrafSozlesmeIster() ? Msg(41094, "No invoice since then can be booked. Its supplier")
                                    : Msg(41095, "No invoice since then can be booked."));
    // The first one that is booked, else the newest invoice.
    const auto booked = std::ranges::find(expenseRows, true, [](const auto& row) { return row->Secim; });
    // Of five rows with none booked this gives index 4; if the third is booked, 2 is used. In an
    // empty list last is also the beginning, so the index is 0 and not -1.
    const auto last = expenseRows.end() - (expenseRows.empty() ? 0 : 1);
    grdMasraf->FocusGridRow(int((booked == expenseRows.end() ? last : booked) - expenseRows.begin()));
}

bool TfrmBakimEmri::AreExpensesTicked() const
{
    for (size_t i = 0; i < expenses.fList.size(); i++)
        if (expenses.fList[i].fSecimOrg != expenseRows[i]->Secim)
            return true;
    return false;
}

void TfrmBakimEmri::btnMasrafKaydetClick(TComponent*)
{
    for (size_t i = 0; i < expenses.fList.size(); i++)
        expenses.fList[i].FSecim = expenseRows[i]->Secim;
    // The right to change the order is checked here, before ApplyChanges writes. A refusal leaves
    // the ticks in the grid.
    Accept(EmirYetkisi(shown, poChange));
    expenses.ApplyChanges();
    ShowExpenses();
    // Must follow ShowExpenses, which sets the same label and would wipe this text.
    Tell(Msg(41083, "The expenses were saved"));
}
