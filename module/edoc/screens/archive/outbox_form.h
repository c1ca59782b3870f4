// "E-Arşiv Giden Kutusu" (1/101): the e-archive invoices that the service has had, and what can still be done with
// them.
#pragma once
#include "module/edoc/engine/archive/outbox.h"
#include "module/edoc/screens/archive/working_form.h"
#include "module/ui/controls/range_fields.h"
#include "module/ui/grids/korvan_grid2.h"
#include "module/ui/pickers/card_pickers.h"
#include "platform/ui/controls/list.h"
#include "platform/ui/controls/menu.h"
#include "platform/ui/controls/tool_bar.h"

// Puts the filter, a toolbar and one grid together with two popup menus, one for the query button
// and one for the rows. The controls are constructed in the order of declaration and name their
// parent, so grpTarih has to come before its date pickers and OfflineProcessPopup before its
// items. The row commands share a small set of helpers: ChosenRecords and ChosenKeys say which
// rows are meant, KeyFor checks the command, and Done reports and reloads.
class TEArsivGidenKutusuForm : public TWorkingForm {
public:
    explicit TEArsivGidenKutusuForm(TComponent* owner);
    bool isSchedulerForm() const override { return true; }

    // Static, so the pointer that xBelge_No keeps to it stays valid for every instance of the
    // form.
    static const TPickerDef Documents;
    // clang-format off
    Ctl<TPanel> pnlUst{this, "pnlUst", {.align = alTop}};
    Ctl<TGroupBox> grpTarih{pnlUst, "grpTarih"};
    Ctl<TDateTimePicker> dtBaslangic{grpTarih, "dtBaslangic", {.label = -2677}};
    Ctl<TDateTimePicker> dtBitis{grpTarih, "dtBitis", {.label = -2208}};
    // The index is read by Filter(), which links it to the order in which the constructor adds the
    // entries.
    Ctl<TComboBox> cbTarihKisitTuru{grpTarih, "cbTarihKisitTuru", {.label = 4328, .chars = 22}};
    Ctl<TGroupBox> grpAralik{pnlUst, "grpAralik"};
    TCodeRangeFields xBelge_No{grpAralik, "xBelge_No", {.text = "Belge No Aralığı", .lookup = &Documents, .padded = true}};
    TCodeRangeFields xCari_Kod{grpAralik, "xCari_Kod", {.text = "Cari Kod Aralığı", .lookup = &cards::Customers}};
    // Has no lookup, so numbers are typed. Eleven characters hold a TCKN, which is one longer than
    // a VKN.
    TCodeRangeFields xVergi_No{grpAralik, "xVergi_No", {.text = "Vergi No Aralığı", .max = 11}};
    Ctl<TToolBar> tbIslem{this, "tbIslem", {.align = alTop}};
    Ctl<TToolButton> BitBtn1{tbIslem, "BitBtn1", {.msg = -2211, .click = ON(BitBtn1Click)}};
    Ctl<TToolButton> btnExcel{tbIslem, "btnExcel", {.msg = -5420, .click = ON(btnExcelClick)}};
    Ctl<TGroupBox> gbEArsivListe{this, "gbEArsivListe", {.text = "E-Arşiv Listesi", .align = alClient}};
    Ctl<TKorvanGrid2> cxEArsiv{gbEArsivListe, "cxEArsiv", {.align = alClient}};
    Ctl<TStatusBar> StatusBar{this, "StatusBar"};
    Ctl<TProgressBar> pbMain{this, "pbMain", {.at = {0, 0, 100, 6}, .align = alBottom}};

    // Hangs on the drop-down part of BitBtn1, whose plain click starts the status check.
    Own<TPopupMenu> SorguPopup{this, "SorguPopup"};
    MenuItem ZamanlanmGrev1{SorguPopup, "ZamanlanmGrev1", {.text = "Zamanlanmış Görev", .click = ON(ZamanlanmGrev1Click)}};
    // The grid's context menu. Its items are shown or hidden each time it opens, in
    // OfflineProcessPopupPopup, so a new item needs an entry there too.
    Own<TPopupMenu> OfflineProcessPopup{this, "OfflineProcessPopup"};
    MenuItem SubeDegistir1{OfflineProcessPopup, "SubeDegistir1", {.text = "Şube Değiştir", .click = ON(SubeDegistir1Click)}};
    MenuItem KontrolDurumu1{OfflineProcessPopup, "KontrolDurumu1", {.text = "Kontrol Durumu", .click = ON(KontrolDurumu1Click)}};
    MenuItem IptalFaturasiOlutur1{OfflineProcessPopup, "IptalFaturasiOlutur1",
        {.text = "E-Arşiv İptal Faturası Oluştur", .click = ON(IptalFaturasiOlutur1Click)}};
    MenuItem KorvanFaturaSil1{OfflineProcessPopup, "KorvanFaturaSil1", {.text = "Satış Faturası Sil", .click = ON(KorvanFaturaSil1Click)}};
    MenuItem EArivFaturasSil1{OfflineProcessPopup, "EArivFaturasSil1", {.text = "E-Arşiv Faturası Sil", .click = ON(EArivFaturasSil1Click)}};
    MenuItem EArsivIptalGeriAl{OfflineProcessPopup, "EArsivIptalGeriAl", {.text = "İptal Geri Al", .click = ON(EArsivIptalGeriAlClick)}};
    MenuItem eArsivItirazFaturasiOlustur{OfflineProcessPopup, "eArsivItirazFaturasiOlustur",
        {.text = "E-Arşiv İtiraz Faturası Oluştur", .click = ON(eArsivItirazFaturasiOlusturClick)}};
    // clang-format on

private:
    void AddColumns();
    TArsivKisit Filter() const;
    void LoadList() override;
    // Needs a valid record and a field that AddColumns has added, hidden or not.
    QVariant CellOf(int record, const char* field) const;
    // Row indices of the present view; they no longer fit once LoadList has run.
    std::vector<int> ChosenRecords() const;
    std::vector<int> ChosenKeys() const;
    int KeyFor(TOutboxCommand command) const;  // of the first chosen row, which still allows it
    // The common end of a command that succeeded: a notice, then a fresh list.
    void Done();
    // Off while the status check runs; the completion handler turns the controls on again.
    void SetControlsEnabled(bool on);

    void BitBtn1Click(TComponent*);
    void btnExcelClick(TComponent*) { cxEArsiv->SendToExcel(); }
    void ZamanlanmGrev1Click(TComponent*);
    void bgWorkerWork(TKorBackgroundWorker&);
    void bgWorkerWorkComplete(TKorBackgroundWorker&, bool);
    void cxEArsivLook(int record, const TGridCol*, TCellLook& look);
    void cxEArsivDblClick(TComponent*, int record, TGridCol*);
    void OfflineProcessPopupPopup(TComponent*);
    void SubeDegistir1Click(TComponent*);
    void KontrolDurumu1Click(TComponent*);
    void IptalFaturasiOlutur1Click(TComponent*);
    void KorvanFaturaSil1Click(TComponent*);
    void EArivFaturasSil1Click(TComponent*);
    void EArsivIptalGeriAlClick(TComponent*);
    void eArsivItirazFaturasiOlusturClick(TComponent*);

    TArsivKisit checked;  // the worker's, while it runs
    // Written by the work handler and read when it has ended; empty means that no error was
    // caught.
    QString fError;
};
