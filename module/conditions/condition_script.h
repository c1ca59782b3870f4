// Conditions as the company's script sees them: the rows of the further conditions to read, the result of the line to
// change.
#pragma once
#include "module/conditions/conditions.h"
#include "module/conditions/script_host.h"
#include <stdexcept>

struct KosulException : std::runtime_error {
    using runtime_error::runtime_error;
};

class TKDetayCOM : public TConditionScriptObject {
public:
    TKDetayCOM(const TGnlKalem& Kalem, bool ReadOnly, TKosulDetay& Data, const TKosul& Kosul)
        : FKalem(Kalem), FReadOnly(ReadOnly), FData(Data), FKosul(Kosul)
    {}
    QVariant Get(const QString& property, int index) override;
    void Set(const QString& property, const QVariant& value, int index) override;
    std::unique_ptr<TConditionScriptObject> Object(const QString& property, int index) override;
private:
    const TGnlKalem& FKalem;
    const bool FReadOnly;
    TKosulDetay& FData;
    const TKosul& FKosul;
};
class TKRangeIskontoCOM : public TConditionScriptObject {
public:
    explicit TKRangeIskontoCOM(TRangeIskonto& Data) : FData(Data) {}
    QVariant Get(const QString& property, int index) override;
    void Set(const QString& property, const QVariant& value, int index) override;
    std::unique_ptr<TConditionScriptObject> Object(const QString&, int) override { return nullptr; }
private:
    TRangeIskonto& FData;
};
class TKMalFazlasiCOM : public TConditionScriptObject {
public:
    explicit TKMalFazlasiCOM(TMalFazlasi& Data) : FData(Data) {}
    QVariant Get(const QString& property, int index) override;
    void Set(const QString& property, const QVariant& value, int index) override;
    std::unique_ptr<TConditionScriptObject> Object(const QString&, int) override { return nullptr; }
private:
    TMalFazlasi& FData;
};
class TKDetaylarCOM : public TConditionScriptObject {  // counted from 0
public:
    TKDetaylarCOM(const TGnlKalem& Kalem, std::vector<TKosulDetay>& List, TKosulDetay& ResultDetay, const TKosul& Kosul)
        : FKalem(Kalem), FList(List), FResultDetay(ResultDetay), FKosul(Kosul)
    {}
    QVariant Get(const QString& property, int index) override;
    void Set(const QString& property, const QVariant& value, int index) override;
    std::unique_ptr<TConditionScriptObject> Object(const QString& property, int index) override;
private:
    const TGnlKalem& FKalem;
    std::vector<TKosulDetay>& FList;
    TKosulDetay& FResultDetay;
    const TKosul& FKosul;
};
