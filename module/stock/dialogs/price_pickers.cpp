/*
 * Asks for a price in two modal windows: a grid of group prices where one cell is picked, and a
 * small box with a list of price types. ShowFiyatRehberi reads and filters the rows and opens its
 * window only when some are left; the window then turns the grid position back into a row and a
 * price number. Both functions return an empty optional unless the window ends with mrOk.
 */
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/settings/number_settings.h"
#include "module/stock/dialogs/list_window.h"
#include "module/stock/dialogs/stock_pickers.h"
#include "platform/ui/controls/list.h"

namespace {
class TFiyatRehFrm : public TStockListForm {
public:
    // Keeps a reference to the rows, so they must outlive the window, and there must be at least
    // one, because the end of the constructor looks at the first.
    TFiyatRehFrm(const std::vector<TGrupFiyati>& rows, const QString& ownGroup, bool currencies)
        : TStockListForm("FiyatRehFrm", {.tag = 24045, .width = 980, .height = 300}), prices(rows)
    {
        SetUpList(*FiyatListesi);
        SetUpButtons(*Tamam, Iptal);
        // SetUpButtons has just set mrOk. TamamClick sets the result itself, once it knows that a
        // price is chosen.
        Tamam->ModalResult = mrNone;
        // The column matters here, so the user has to stand on a cell and not on a whole row.
        FiyatListesi->RowSelect = false;
        FiyatListesi->AddColumn(" # ", 36, taRightJustify);
        FiyatListesi->AddColumn(Msg(4, 1229, "Price group"), 100);
        FiyatListesi->AddColumn(Msg(4, 592, "Description"), 150);
        for (const QString& title :
            {Msg(4, 511, "Price 1"), Msg(4, 512, "Price 2"), Msg(4, 513, "Price 3"), Msg(4, 514, "Price 4")})
            AddQuantityColumn(*FiyatListesi, title, 118);
        FiyatListesi->AddColumn("#24046", 90);
        FiyatListesi->AddColumn(Msg(4, 603, "Currency"), 80, taRightJustify).SetColVisible(currencies);
        const TNDSVal decimals = GetNDSVal();
        std::vector<QStringList> texts;
        for (const TGrupFiyati& row : prices) {
            // The number is worked out before the row is added, so it starts at 1. The reference
            // holds only until the next emplace_back, which may move the rows.
            QStringList& cells = texts.emplace_back(
                QStringList{QString::number(texts.size() + 1), row.FiyatGrubu, row.Aciklama});
            // A DovTip of 0 is the own currency; others use the decimals of foreign prices.
            for (const double price : row.Fiyatlar)
                cells += FormatNDSValue(price, decimals[row.DovTip ? ndstDovFiyat : ndstFiyat]);
            cells << row.OlcuBirimi << (row.DovTip ? QString::number(row.DovTip) : QString());
        }
        ShowRows(*FiyatListesi, texts);
        if (prices.front().FiyatGrubu == ownGroup)
            FiyatListesi->SetRowColor(1, cpEnable);
    }
    std::optional<TSecilenFiyat> Chosen() const  // the cell that the user stands on
    {
        // Column 5 gives 2, which is returned as price number 3. The columns before the prices and
        // those behind them give no choice.
        const int price = FiyatListesi->Col() - kFirstPrice;
        if (price < 0 || price > 3)
            return {};
        return TSecilenFiyat{prices[size_t(FiyatListesi->Row() - 1)], price + 1};
    }
private:
    // Number, group and description come first. This must change with the columns that the
    // constructor adds.
    static constexpr int kFirstPrice = 3;
    void TamamClick(TComponent*)
    {
        if (Chosen())
            ModalResult = mrOk;
        else
            ShowMessageDialog(Msg(4, 1982, "Choose a price first."), mkNotice);
    }
    const std::vector<TGrupFiyati>& prices;
    Ctl<TStrGrid> FiyatListesi{this, "FiyatListesi", {.dblclick = ON(TamamClick)}};
    Ctl<TKorBitButton> Tamam{this, "Tamam", {.msg = -44, .click = ON(TamamClick)}};
    Ctl<TKorBitButton> Iptal{this, "Iptal", {.msg = -25}};
};

class Tfiyatguncelleme : public TStockListForm {
public:
    Tfiyatguncelleme() : TStockListForm("fiyatguncelleme", {.tag = 24047, .border = bsDialog})
    {
        SetUpButtons(*OKBtn, IptalBtn);
        fiyattipi->SetStyle(csDropDownList);
        // AskFiyatTipi returns the position in this list, so another order here changes the
        // meaning of its answer.
        for (const int message : {873, 874, 875, 876, 882, 1974})
            fiyattipi->Items.Add(InvoiceText(message));
        fiyattipi->SetItemIndex(0);
    }
    Ctl<TComboBox> fiyattipi{this, "fiyattipi", {.label = 24048, .chars = 22}};
    Ctl<TKorBitButton> OKBtn{this, "OKBtn", {.msg = 1015}};
    Ctl<TKorBitButton> IptalBtn{this, "IptalBtn", {.msg = 1029}};
};
}

std::optional<TSecilenFiyat> ShowFiyatRehberi(const TGrupFiyatSorgusu& wanted, bool currencies)
{
    std::vector<TGrupFiyati> prices = ReadGroupPrices(wanted);
    if (!currencies)
        std::erase_if(prices, [](const TGrupFiyati& row) { return row.DovTip != 0; });
    if (prices.empty()) {
        ShowMessageDialog(Msg(4, 1983, "This stock has no valid list price."), mkNotice);
        return {};
    }
    // The window refers to "prices", which is declared earlier and therefore outlives it.
    const TStockWindow<TFiyatRehFrm> form(TForm::New<TFiyatRehFrm>(prices, wanted.FiyatGrubu, currencies));
    return form->ShowModal() == mrOk ? form->Chosen() : std::nullopt;
}

std::optional<int> AskFiyatTipi()
{
    const TStockWindow<Tfiyatguncelleme> form(TForm::New<Tfiyatguncelleme>());
    // The answer counts from 0 and is read while the form still exists.
    return form->ShowModal() == mrOk ? std::optional(form->fiyattipi->ItemIndex()) : std::nullopt;
}
