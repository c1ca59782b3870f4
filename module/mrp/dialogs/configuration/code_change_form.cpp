/*
 * Shows the configuration made for one document line and hands the resulting product to a callback
 * when the user confirms. The constructor locks the fields and then loads the record once. The
 * optional "product" is set only for a finished configuration, and the OK button calls the
 * callback only if it is set, so in the other cases OK just closes the window.
 */
#include "module/mrp/dialogs/configuration/code_change_form.h"
#include "module/conditions/variants/configuration.h"
#include "module/core/messages/catalogue.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"

constexpr char Finished = 'D';  // DURUMU of a configuration whose product may be taken

TKonfigKodDegistirFrm::TKonfigKodDegistirFrm(
    TComponent* owner, TAltFat kind, int lineKey, std::function<void(const TConfiguredProduct&)> taker)
    : TFormChild(owner, "KonfigKodDegistirFrm", {.border = bsDialog}), take(std::move(taker))
{
    SetCaption("Ürün Konfigürasyon Kodu Değiştirme");
    btnStkTamam->SetKorButtonType(kbtnOk);
    btnStkIptal->SetKorButtonType(kbtnCancel);
    btnStkIptal->Cancel = true;
    // The window only displays, so its text fields are all disabled.
    for (TControl* part : Controls())
        if (auto* field = dynamic_cast<TEdit*>(part))
            field->SetEnabled(false);
    // Without code change the configuration code has no meaning for the user, so the field and its
    // label, found by name, are hidden.
    if (!KonfigKodDegisimAktif())
        for (const char* part : {"txtYeniStokYapKodu", "txtYeniStokYapKodu_L"})
            static_cast<TControl*>(FindComponent(part))->SetVisible(false);
    ShowRecord(kind, lineKey);
}

void TKonfigKodDegistirFrm::ShowRecord(TAltFat kind, int lineKey)
{
    TXQuery record;
    // The line key is looked up together with the code of the document kind. The left join still
    // finds a configuration whose base product has no stock record; its name is then empty.
    if (!record.RecSQL(Sql("SELECT B.*, S.STOK_ADI FROM CONFIGBELGELIST B LEFT JOIN STSABIT S"
                           " ON S.STOK_KODU = B.BAZ_MAMUL_KODU WHERE B.BELGE_ID = %1 AND B.BELGE_TIPI = %2",
            lineKey, AltFatKod[kind]))) {
        const QString none = Msg(-4911, "The line has no configuration.");
        for (TEdit* field : std::initializer_list<TEdit*>{
                 txtBelgeNo, txtBelgeSatiri, txtBelgeCari, txtBelgeTipi, txtYeniStokKodu, txtYeniStokYapKodu})
            field->SetText(none);
        // Leaves "product" unset, so there is nothing to hand over.
        return;
    }
    const auto text = [&](const char* column) { return record.FieldByName(column).AsString().trimmed(); };
    txtTaslakKodu->SetText(text("TASLAK_KODU"));
    txtBelgeNo->SetText(text("BELGE_NO"));
    txtBelgeSatiri->SetText(text("BELGE_KONT"));
    txtBelgeCari->SetText(text("BELGE_CARI"));
    txtBelgeTipi->SetText(kind == afSatTeklif ? Msg(-4761, "Sales offer")
            : kind == afSatTalep              ? Msg(-4921, "Sales request")
                                              : Msg(-4714, "Customer order"));
    // The document fields above are already filled, so an unfinished configuration still shows
    // where it belongs.
    if (text("DURUMU") != QChar(Finished)) {
        const QString unfinished = Msg(-4910, "The configuration is not finished.");
        for (TEdit* field : std::initializer_list<TEdit*>{txtYeniStokKodu, txtYeniStokYapKodu, txtYeniStokAdi})
            field->SetText(unfinished);
        return;
    }
    // Without a new stock code the base product is taken, with its own configuration code and the
    // joined stock name. Code, configuration code and name come from the same source and are never
    // mixed.
    product = text("YENI_STOK_KODU").isEmpty()
        ? TConfiguredProduct{text("BAZ_MAMUL_KODU"), text("BAZ_MAMYAPKOD"), text("STOK_ADI")}
        : TConfiguredProduct{text("YENI_STOK_KODU"), text("YENI_STOKYAPKOD"), text("YENI_STOK_ADI")};
    // Cleared in the product too, not just hidden, so the callback gets no configuration code
    // while the feature is off.
    if (!KonfigKodDegisimAktif())
        product->YapKod.clear();
    txtYeniStokKodu->SetText(product->StokKodu);
    txtYeniStokYapKodu->SetText(product->YapKod);
    txtYeniStokAdi->SetText(product->StokAdi);
}

// The document comes to the front when this window has gone.
void TKonfigKodDegistirFrm::btnStkTamamClick(TComponent*)
{
    Close();
    if (product)
        take(*product);
}
