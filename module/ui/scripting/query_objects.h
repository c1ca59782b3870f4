// Queries for scripts: the full one of forms and of GetNewQuery, and the small one of the condition script.
#pragma once
#include "module/data/dataset/xquery.h"
#include "platform/script/object.h"

class TScriptQuery : public TScriptObject {  // what the two have in common
public:
    TScriptQuery() : TScriptQuery(std::make_unique<TXQuery>()) {}
    explicit TScriptQuery(std::unique_ptr<TXQuery> own) : owned(std::move(own)), query(owned.get()) {}
    explicit TScriptQuery(TXQuery& lent) : query(&lent) {}
    TXQuery& Query() const;
    const void* Identity() const override { return query ? static_cast<const void*>(query.get()) : this; }
protected:
    static const TScriptMembers& Common();
    const std::unique_ptr<TXQuery> owned;
    const TRef<TXQuery> query;
};

class TKorIntXQuery : public TScriptQuery {
public:
    TKorIntXQuery();
    const TScriptMembers& Members() const override;
private:
    TScriptValue FSQL;  // goes into the query when that is opened
};

class TKorComQuery : public TScriptQuery {
public:
    TKorComQuery() { Query().SetLogIfEnabled(true); }
    using TScriptQuery::TScriptQuery;
    ~TKorComQuery() override;
    const TScriptMembers& Members() const override;
    void DoDeskhubBeforePost(const QString& note, int module, int program);
    void DoDeskhubAfterPost();
private:
    static const TScriptMembers& Settings();
    void SetCustomMdlNo(int number);
    void BuildComQueryInfo(QString& info) const;
    void SetCQEvents(const TScriptValue& events);
    class THooks;
    THooks& Hooks();
    THooks* hooks = nullptr;
    TScriptValue FXQEvents = TScriptValue::Nothing();
    int FCustomMdlNo = -1, FCustomPrgNo = -1;
    QString FCustomCaption;
    bool defaultDatabase = true;
};

// Around a run of a script: what DoDeskhubBeforePost began in it must end in it, since an open transaction would
// swallow all that the session saves later.
class TApprovalsOfRun {
public:
    TApprovalsOfRun();
    ~TApprovalsOfRun() { TakeBack(); }
    void End();  // raises when one was left open
private:
    bool TakeBack();
    const size_t before;
};
