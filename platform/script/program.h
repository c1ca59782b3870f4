// A compiled script: a tree that runs itself. It never changes, so threads share it; all that changes lies in the
// Machine and its Frames.
#pragma once
#include "platform/script/object.h"
#include <map>
#include <memory>

namespace script {
struct Frame;

struct Node {
    virtual ~Node() = default;
    TScriptPlace place;
};

struct Expression;
using Expressions = std::vector<const Expression*>;

struct Expression : Node {
    virtual TScriptValue Value(Frame& frame) const = 0;
    virtual TScriptValue Call(Frame& frame, const Expressions& args) const;  // this(args)
    // this = value, or this(args) = value
    virtual void Put(Frame& frame, const Expressions* args, TScriptValue value, TScriptAccess access) const;
    virtual TScriptValue* Variable(Frame&) const { return nullptr; }  // where it is one; valid while the frame lives
    // Where an array lies that is to be changed: valid until a script runs again. What lies nowhere goes to spare.
    virtual TScriptValue& Storage(Frame& frame, TScriptValue& spare) const;
    virtual bool IsResult() const { return false; }  // the name of the function that it stands in
    int depth = 1;
};

enum class Flow { Next, ExitFor, ExitDo, ExitProcedure };

struct Statement : Node {
    virtual Flow Run(Frame& frame) const = 0;
};
using Block = std::vector<const Statement*>;

struct Declaration {  // of a variable or a constant; it holds from the start of its scope
    QString key;
    std::optional<std::vector<int>> sizes{};  // of an array
    std::optional<TScriptValue> constant{};
    bool isPublic = true;
    TScriptValue First() const;
};

struct Class;

struct Procedure {
    QString key;
    bool isPublic = true;
    std::vector<bool> byValue;  // of each parameter
    bool answers = false;       // a function or a getter
    // The slots of a call: the result, the parameters, the declared variables, then one for each other name that it
    // uses, which serves when the script has nothing of that name.
    std::vector<Declaration> declared;
    QHash<QString, int> spareSlots;
    int SlotCount() const { return int(declared.size() + size_t(spareSlots.size())); }
    Block body;
    const Class* owner = nullptr;
};

struct Class {
    struct Member {
        int field = -1;
        const Procedure* routines[3] = {};  // by TScriptAccess
    };
    QString name, defaultKey;
    std::vector<Declaration> fields;
    std::map<QString, Member> members;  // the default member also under the empty key
    const Procedure* Routine(const QString& key) const;
};

struct Program {
    bool explicitOnly = false;
    std::vector<Declaration> declared;
    std::vector<std::unique_ptr<Procedure>> procedures;  // with those of the classes
    std::vector<std::unique_ptr<Class>> classes;
    Block body;
    const Expression* expression = nullptr;  // in the place of a body
    std::vector<QString> globalKeys;         // what it takes from outside its procedures, by number
    std::vector<std::unique_ptr<Node>> nodes;
};

struct Source {
    QString text;
    bool isExpression = false;
    const Procedure* inside = nullptr;  // whose variables it sees: Execute and Eval
    bool explicitOnly = false;
};
std::shared_ptr<const Program> Compile(const Source& source);
}
