// What windows and engines of other areas propose for the lines of a document (document_screens.h). They only answer:
// the entry form puts each proposal through the checks of a typed line.
#pragma once
#include "module/invoice/lines/line_record.h"
#include "module/mrp/rules/recipes/recipe_item.h"

// A line of another document. Empty codes and numbers that are 0 leave what the editor proposes.
struct THizliKalemKayit {
    QString fStokKodu, fYapKod{}, fPlasiyerKod{}, fKosulKod{}, fRefKod{}, fProjeKod{};
    int fDepoKod = 0, fGDepoKod = 0;
    double fFiyat = 0, fKdvOran = 0, fMiktar = 0;
};

// New values of a line. An empty date leaves that of the line.
struct TKalemData {
    int FSira = 0;  // names the line: one of a correction has no row yet
    double FMiktar = 0, FMiktar2 = 0, FFiyat = 0, FDovFiyat = 0, FKDVOrani = 0;
    int FDovTip = 0, FDepoKodu = 0, FGirisDepoKodu = 0, FVadeGunu = 0;
    QString FMuhRefKodu, FProjeKodu, FKosulKodu, FTeslimCari, FMuhasebeKodu;
    QChar FFiyatEsasi;  // PriceBasis
    Numbered<double, 6> FIsk;
    QDateTime FVadeTarihi, FFiiliTarih, FYuklemeTarih, FSipTesTarih;

    static TKalemData Of(const TGnlKalem& line);  // as it is
    void PutInto(TGnlKalem& line) const;
};

struct TPlannedDelivery {
    double quantity = 0;
    QDateTime date{};
};

// A recipe and a plan are asked for the line of the call, which stands in the editor.
struct TLineProposals {
    QString workOrder;  // asked: its own recipe comes before that of the product
    int priority = 0;   // asked: of the alternative materials

    // asked: what was typed of lines whose quantity is only what the customer pays for, by their FSira
    QHash<int, double> typedQuantities;

    std::vector<THizliKalemKayit> picked;
    std::vector<TKalemData> changed;
    std::vector<TReceteKalem> recipe;
    bool workOrderLacksRecipe = false;
    double workOrderOpen = 0, workOrderReserved = 0;  // products still to be made; sets of materials kept for them
    std::vector<TPlannedDelivery> deliveries;
};
