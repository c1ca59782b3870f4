// Lines of customers' orders that are to be ordered from a supplier. Their extra field (EKALAN) says so: an "E", the
// supplier's code in the next 15 places, and an "O" in place 17 once his order was made. SATICIMIK tells how much the
// customer wanted then: what he wants beyond it is ordered as well.
#pragma once
#include "module/core/sql/conditions.h"
#include "module/core/sql/literals.h"
#include <memory>
#include <span>
#include <vector>

struct TSipOlusSecim {
    bool Selected = false;
    QString SiparisNo, CariKod, CariIsim, StokKod, StokIsim;
    int Sira = 0;
    QString EkAlan;
    int IncKeyNo = 0;
    double Wanted = 0, Ordered = 0;  // by the customer; and how much of it had a supplier got to order
    QString Supplier() const { return EkAlan.mid(1, 15).trimmed(); }
};
struct TCandidateFilter {
    TDateBounds orderDates{}, deliveryDates{};
    TTextBounds suppliers{}, orders{}, projects{};
};
std::vector<std::unique_ptr<TSipOlusSecim>> SipOlusAdayListesi(const TCandidateFilter& filter);  // by extra field

// Inside the transaction that saves their order. Whoever comes second finds another extra field or quantity, or an
// order with another number, and raises.
void MarkAsOrdered(std::span<const TSipOlusSecim> lines);

SqlPiece WaitsForSupplier(const char* row);  // a condition on lines, with their alias in the statement
QList<int> KeysOf(std::span<const TSipOlusSecim> lines);
