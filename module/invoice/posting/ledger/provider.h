// Where ledger postings go: staged rows that become vouchers later, or vouchers at once. The company's settings choose
// (provider_factory.h). A posting is known by the key of its source record. First the earlier ones are taken back, then
// the new lines are written. Every failure is raised. Without an open transaction each call has its own.
#pragma once
#include "module/invoice/posting/ledger/posting_record.h"

class TBaseARProvider {
public:
    virtual ~TBaseARProvider() = default;
    // takes earlier postings back; GetOldRecFound tells whether there were any
    virtual void ProcessOldRecord(const QString& EntegrefKey) = 0;
    virtual void Finish() {}  // what waited for new lines (TProviderOptions) goes without them
    // writes the lines and forgets them; the branch is for lines that name none
    virtual void ProcessNewRecord(const QString& SubeKodu) = 0;
    // writes a message in place of the lines
    virtual void ProcessLogRecord(const QString& SubeKodu, const QString& LogMessage) = 0;
    void AddToAccList(const Enteg_rec& AccItem) { AccList.push_back(AccItem); }
    void ClearAccList() { AccList.clear(); }
    Enteg_rec* GetLastAccountRecord() { return AccList.empty() ? nullptr : &AccList.back(); }
    bool GetOldRecFound() const { return FOldRecFound; }
    QString GetFisNo() const { return FFisNo; }  // of the voucher written, empty where vouchers are made later
    int FPrintAyKodu = 0, FPrintYilKodu = 0;     // its month and year
protected:
    bool FOldRecFound = false;
    QString FFisNo;
    std::vector<Enteg_rec> AccList;
};
