// The state of one script: its global names, its objects, the calls under way. As an object it shows the script's
// public names to others.
#pragma once
#include "platform/script/host.h"
#include "platform/script/program.h"
#include <QVarLengthArray>
#include <unordered_map>
#include <unordered_set>

namespace script {
class Machine;
class Instance;
struct Linked;

struct Global {
    enum Kind { Variable, Constant, Routine, ClassName, MemberOfValue } kind = Variable;
    bool isPublic = true;
    TScriptValue value{};
    std::function<TScriptValue()> make{};  // of a constant that nobody has asked for yet
    const Procedure* procedure = nullptr;
    const Class* type = nullptr;
    Linked* code = nullptr;
};

struct Linked {  // a program in one machine
    struct Name {
        Global* global = nullptr;
        unsigned missingAt = 0;  // the machine's generation
    };
    explicit Linked(std::shared_ptr<const Program> compiled)
        : program(std::move(compiled)), names(program->globalKeys.size())
    {}
    const std::shared_ptr<const Program> program;
    std::vector<Name> names;
};

struct Frame {
    Machine& machine;
    Linked* code;
    const Procedure* procedure = nullptr;  // null outside of all
    Linked* procedureCode = nullptr;       // code is another during an Execute
    Instance* self = nullptr;
    TScriptValue* const* places = nullptr;  // of the procedure's slots
    const TScriptValue* with = nullptr;
    std::unique_ptr<std::map<QString, TScriptValue>> added{};  // variables that Execute brought
    bool resumeNext = false;
    TScriptValue& Added(const QString& key)
    {
        if (!added)
            added = std::make_unique<std::map<QString, TScriptValue>>();
        return (*added)[key];
    }
};

// An object of a script's own class.
class Instance : public TScriptObject {
public:
    Instance(Machine& machine, const Class& type, Linked& code);
    ~Instance() override;
    const TScriptMembers& Members() const override;
    QString TypeName() const override { return type.name; }
    bool Has(const QString& key) const override { return type.members.contains(key); }
    TScriptValue Invoke(const QString& key, TScriptAccess access, TScriptArgs args) override;
    TScriptValue Use(const Class::Member& member, const QString& key, TScriptAccess access, TScriptArgs args);
    void Run(const char* key);  // the routine of that name, if the class has one

    const TScriptValue owner;  // keeps the machine, and so the class
    Machine& machine;
    const Class& type;
    Linked& code;
    std::vector<TScriptValue> fields;
    bool terminated = false;
private:
    bool Lingers() override;
};

class Machine : public TScriptObject {
public:
    explicit Machine(TScriptHost& owner) : host(&owner) {}
    const TScriptMembers& Members() const override;
    bool Has(const QString& key) const override;
    TScriptValue Invoke(const QString& key, TScriptAccess access, TScriptArgs args) override;

    class Entry;   // around all that comes from outside
    void Close();  // the host has let go of it; where it is running, it ends first

    Global& Declare(const QString& key);
    void AddMembers(const TScriptValue& object);
    Global* FindDeclared(const QString& key);
    Global* Find(const QString& key);  // also among the members of objects that lend them
    Global* Find(Linked& code, int name)
    {
        Linked::Name& known = code.names[size_t(name)];
        if (!known.global && std::exchange(known.missingAt, generation) != generation)
            known.global = Find(code.program->globalKeys[size_t(name)]);
        return known.global;
    }

    // In the frame of the caller, or outside of all procedures.
    TScriptValue Run(std::shared_ptr<const Program> program, Frame* caller = nullptr);
    TScriptValue Call(const Procedure& procedure, Linked& code, Instance* self, TScriptArgs args);
    TScriptValue Create(const Global& className);

    void Tick()  // in every round of a loop and in every call
    {
        if (--ticksLeft < 0)
            AskWhetherToGoOn();
    }
    void TerminateDying()  // between statements, where nothing is half done
    {
        if (!dying.empty())
            TerminateNow();
    }

    TScriptHost* host;  // null once closed
    Frame* current = nullptr;
    const TScriptLocale* locale = nullptr;  // the host's, from its first run
    TScriptErrorState err;
    uint32_t randomSeed = 0x50000;
private:
    void Link(Linked& code, Frame& frame);
    void AskWhetherToGoOn();
    void TerminateNow();
    void Clear();
    std::unordered_map<QString, Global> globals;
    std::vector<TScriptValue> memberSources;
    std::vector<std::shared_ptr<Linked>> kept;  // whose procedures or classes may still be called
    std::unordered_set<Instance*> instances;
    std::vector<TScriptValue> dying;
    std::chrono::steady_clock::time_point started, closed;
    unsigned generation = 1;  // counts new names
    int entries = 0, ticksLeft = 0;
    bool cleared = false, terminating = false;
    friend class Instance;
};

class Machine::Entry {
public:
    explicit Entry(Machine& entered);
    ~Entry();
private:
    const TScriptValue held;
    Machine& machine;
    Machine* const outer;
    const TScriptLocale* const outerLocale;
};

Flow RunBlock(const Block& block, Frame& frame);
}
