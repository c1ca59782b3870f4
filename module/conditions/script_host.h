// What runs a company's script, and how it sees the objects that are given to it.
#pragma once
#include <QVariant>
#include <memory>
class TComponent;

struct TConditionScriptObject {  // properties by name, indexed ones with their index
    virtual ~TConditionScriptObject() = default;
    virtual QVariant Get(const QString& property, int index = 0) = 0;  // raises for an unknown name or index
    virtual void Set(const QString& property, const QVariant& value, int index = 0) = 0;
    // null: the property is a value
    virtual std::unique_ptr<TConditionScriptObject> Object(const QString& property, int index = 0) = 0;
};
struct TConditionScriptHost {
    virtual ~TConditionScriptHost() = default;
    virtual void AddObject(const QString& name, TConditionScriptObject& object) = 0;
    virtual void AddObject(const QString& name, TComponent& component) = 0;
    virtual void ExecuteStatement(const QString& code) = 0;
    bool AllowUI = false;
};
using TScriptHostMaker = std::unique_ptr<TConditionScriptHost> (*)();
extern TScriptHostMaker CreateScriptHost;  // set by the house of the script language
