// The files that belong to one record of any kind: pictures are shown, others by the picture of their type. They stand
// in the table EVRAK, or in a document archive where the installation has one.
#pragma once
#include "module/data/dataset/xquery.h"
#include "module/ui/controls/picker.h"
#include "platform/ui/controls/container.h"
#include "platform/ui/controls/picture.h"

enum TTableType : uint8_t {  // what the record is; the numbers stand in the table
    ttGenel,
    ttStok,
    ttCari,
    ttPersonel,
    ttDemirbas,
    ttUAKAriza,
    ttUAKMas,
    ttDagPlasiyer,
    ttBnkSubeSabit,
    ttBnkHesSabit,
    ttKullanP,
    ttFatura,
    ttSiparis,
    ttTeklif,
    ttCrmSatAkt,
    ttCrmPazarAkt,
    ttCrmPazarAktNot,
    ttCrmAday,
    ttCrmFirsat,
    ttIsemri,
    ttCrmSkySabit,
    ttCrmAnkSabit,
    ttCekSenet,
    ttDisTicTbl,
    ttYapKod,
    ttEsnOz,
    ttTalTekKalem,
    ttSipKalem,
    ttIrsKalem,
    ttFatKalem,
    ttAmbar,
    ttKVKKCari,
    ttKVKKKullan,
    ttIletisimIzinKayitlari,
    ttProformaKalem,
    ttPolice,
    ttMasrafMas,
    ttMasrafTra,
    ttFMAE,
    ttDenetBilgi,
    ttDenetKonu,
    ttDenetBulgu,
    ttDenetAksiyon,
    ttSozlesme,
    ttDekont
};

class TKorImage : public TPanel {
public:
    TKorImage(TComponent* owner, const char* name = "");
    bool OwnsParts() const override { return true; }
    TTableType TableType() const { return type; }
    void SetTableType(TTableType newType);
    const QString& Code() const { return code; }
    // The record; reads its files. Where it has none, those that stand under another code, which then is its own.
    void SetCode(const QString& newCode, const QString& otherwise = {});
    bool ReadOnly() const { return readOnly; }
    void SetReadOnly(bool on);
    bool JustImages = false;  // lists pictures only
    bool Founded() const { return !files.empty(); }
    const QByteArray& Picture() const { return Resim->Picture(); }
    void AddFiles(const QStringList& names);
    void WndProc(TMessage& message) override;  // files that are dropped on it
    const TPropTable& PropTable() const override;

    // record number, file name, description
    TEvent<TComponent*, int, const QString&, const QString&> OnImagePreview, OnOpenContent;
    TNotifyEvent OnBeforeInsert, OnBeforeModify, OnBeforeDelete;

    Ctl<TLabel> Bilgi{this, "Bilgi", {.align = alTop}};
    Ctl<TImage> Resim{this, "Resim", {.align = alClient, .dblclick = ON(ResimDblClick)}};
    Ctl<TFlowPanel> Dugmeler{this, "Dugmeler", {.align = alBottom}};
private:
    enum TButtonKind : uint8_t {
        bkFirst,
        bkPrior,
        bkNext,
        bkLast,
        bkAdd,
        bkChange,
        bkDelete,
        bkList,
        bkStretch,
        bkOpen,
        bkDetails,
        bkArchive,
        bkCount
    };
    struct TFile {
        int number;
        QString name, description;
        QDateTime recorded;
        int size;
        bool picture;
        QString guid;
    };
    bool InArchive() const;                                    // files are kept by another program
    void Read(int wanted = 0, const QString& otherwise = {});  // the record number that is to be shown
    void ShowFile();
    void ShowButtons();
    QByteArray Content(const TFile& file) const;
    void ButtonClick(TComponent* sender);
    void Change();
    void Delete();
    void List();
    void Open();
    QString MarkInArchive() const;  // empty: the archive does not know the record yet
    void OpenArchive();
    void ResimDblClick(TComponent*);
    std::array<TKorSpeedButton*, bkCount> buttons{};
    std::vector<TFile> files;
    size_t current = 0;
    TTableType type = ttGenel;
    QString code;
    int previewed = 0;
    bool readOnly = false, failed = false;
    std::optional<std::pair<TAlign, TBounds>> small;  // where it stood before it filled its parent
};
