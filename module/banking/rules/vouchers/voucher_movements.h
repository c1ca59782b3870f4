// The stock, customer and bank movements of voucher lines.
#pragma once
#include "module/banking/rules/accounts/bank_movement.h"
#include "module/banking/rules/vouchers/general_voucher.h"
#include "module/invoice/posting/accounts/customer_movement.h"

void WriteVoucherStock(std::span<const TGenelDekont> lines);  // of the stock lines among them, with their serials

class TVoucherMovements {  // of customers and bank accounts: collected, then written together
public:
    explicit TVoucherMovements(std::span<const TGenelDekont> lines);  // holds their customers
    void Add(TGenelDekont& line);                                     // a movement for each due date
    void Write();
private:
    void AddCustomer(TGenelDekont& line);
    void AddBank(const TGenelDekont& line);
    std::vector<TCariHareketRecord> customers;
    std::vector<TGenelDekont*> owners;                      // the line of each of them
    std::map<int, std::vector<TBankaHareketRecord>> banks;  // by branch
};
