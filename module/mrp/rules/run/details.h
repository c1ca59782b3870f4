// For which plan lines each stock is needed, from the planned products down to the last material.
#pragma once
#include "module/mrp/rules/run/needs.h"

namespace mrp {

class TDetaylar {
public:
    TDetaylar(const TGirdi& Girdi, const std::vector<TMRP>& MRP);
    // Of the day that stands at the end of MRP next. "Gun" is not closed yet, "Giris" are its new receipts.
    void Ekle(const TStokNetleme& Netleme, const TMRP& Gun, double Giris, TIhtiyaclar Ihtiyaclar);
    std::span<const TDetail> Gunun(int Satir) const;

    // Plan lines that agree in product, day and order stand for each other: "SatirBazinda", when their order lines
    // agree, too.
    int Tepe(int Plan, bool SatirBazinda) const { return (SatirBazinda ? byLine : byOrder)[size_t(Plan)]; }
    std::vector<TDetail> Al() { return std::move(details); }

private:
    struct TEntry {
        TDetail detail;
        int recipe = -1;
        double Miktar = 0;
        bool StoktanDus = true;
    };
    void AddMaterial(const TIhtiyac& need, TDetail detail);
    void MergeEquals();
    struct TSum {
        int recipe;
        double received = 0, needed = 0;
    };
    TSum& SumOf(int recipe);

    const std::vector<TMRP>& rows;
    std::vector<int> byLine, byOrder;
    std::vector<TDetail> details;
    struct TShare {
        int recipe;
        double share;  // of what the recipe is asked for on that day
    };
    std::vector<TShare> shares;  // of the details
    std::vector<size_t> begins;  // of the details of each row
    std::vector<TEntry> day;     // while it is entered
    std::vector<TSum> sums;
};

}  // namespace mrp
