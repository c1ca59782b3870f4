/*
 * Runs script programs and keeps the names and objects they leave behind. Run wraps a program as
 * Linked code, Link enters its declarations into the globals or the calling frame, and then its
 * expression or body is carried out; procedures go through Call with a frame of their own. Calls
 * from outside pass an Entry, which makes the machine the innermost one and sets its locale.
 * Objects whose class has a class_terminate wait in dying until that has run. After Close the host
 * is gone, and the Entry that leaves last clears the machine.
 */
#include "platform/script/machine.h"
#include <QScopedValueRollback>

namespace script {
TScriptValue Declaration::First() const
{
    // Three cases: without sizes a constant's value or Empty, with an empty list of sizes an array
    // yet to be dimensioned, otherwise an array of those sizes.
    if (!sizes)
        return constant.value_or(TScriptValue());
    return TScriptValue(sizes->empty() ? new TScriptArray : new TScriptArray(*sizes));
}

static void Initialize(TScriptValue& variable, const Declaration& declaration)
{
    variable = declaration.First();
    // Only an array declared with sizes is marked as fixed; one declared with empty brackets is
    // not.
    variable.FixedSize = declaration.sizes && !declaration.sizes->empty();
}

// Looks only in the slot for reading. Null means no such member, a field, or a property that can
// only be written.
const Procedure* Class::Routine(const QString& key) const
{
    const auto found = members.find(key);
    return found == members.end() ? nullptr : found->second.routines[saGet];
}

// A variable seen as a member: variable, variable(args), variable = value, variable(args) = value.
static TScriptValue UseVariable(TScriptValue& variable, TScriptAccess access, TScriptArgs args)
{
    if (access == saGet)
        return ItemOf(variable, args);
    // The value to assign is the last argument. v = 5 comes with one argument and replaces the
    // variable; v(2) = 5 comes with two and changes an item.
    if (args.Count() == 1)
        variable = Assignable(args.Last(), access);
    else
        PutItem(variable, access, args);
    return {};
}

// --- objects of the script's classes

Instance::Instance(Machine& ofMachine, const Class& ofType, Linked& inCode)
    : owner(&ofMachine), machine(ofMachine), type(ofType), code(inCode), fields(type.fields.size())
{
    // fields runs parallel to type.fields, and Class::Member::field is an index into both.
    for (size_t i = 0; i < fields.size(); i++)
        Initialize(fields[i], type.fields[i]);
    // The machine lists its living instances without holding them, so that Clear can reach those
    // that only hold each other. The destructor and Lingers take them out again.
    machine.instances.insert(this);
}

Instance::~Instance() { machine.instances.erase(this); }

// True means that the object was put into dying, which holds it until its class_terminate has run.
bool Instance::Lingers()
{
    // The mark is set first whatever follows, so class_terminate is queued at most once and the
    // second time the object is let go. In a cleared machine it is not queued at all.
    if (std::exchange(terminated, true) || machine.cleared || !type.Routine("class_terminate")) {
        machine.instances.erase(this);  // it may wait a while to be deleted
        return false;
    }
    machine.dying.emplace_back(this);
    return true;
}

const TScriptMembers& Instance::Members() const
{
    // The table is empty because members differ by script class; Invoke looks them up in type
    // instead.
    static const TScriptMembers none("Object", {});
    return none;
}

TScriptValue Instance::Invoke(const QString& key, TScriptAccess access, TScriptArgs args)
{
    const auto found = type.members.find(key);
    if (found == type.members.end())
        Raise(NoSuchMember, key);
    const Class::Member& member = found->second;
    const Procedure* routine = member.routines[access];
    // A private member is reported just like one that does not exist. A member without a routine
    // for this access passes, and Use decides about it.
    if (member.field >= 0 ? !type.fields[size_t(member.field)].isPublic : routine && !routine->isPublic)
        Raise(NoSuchMember, key);
    // Keeps the machine entered for the length of the call, so that its locale holds and it is not
    // cleared underneath.
    const Machine::Entry entry(machine);
    return Use(member, key, access, args);
}

// Does not look at isPublic; Invoke has done so for calls from outside.
TScriptValue Instance::Use(const Class::Member& member, const QString& key, TScriptAccess access, TScriptArgs args)
{
    if (member.field >= 0)
        return UseVariable(fields[size_t(member.field)], access, args);
    const Procedure* getter = member.routines[saGet];
    const Procedure* routine = member.routines[access];
    // plain is a getter that answers something and takes no arguments, so any arguments given may
    // be meant for its answer.
    const bool plain = getter && getter->answers && getter->byValue.empty();
    // If the getter is not plain there is no other reading, so Call is left to raise
    // WrongArguments for a wrong count.
    if (routine && (int(routine->byValue.size()) == args.Count() || !plain))
        return machine.Call(*routine, code, this, args);
    // A single argument when writing is the value itself. Without a fitting routine it would only
    // replace the local copy of the answer below and be lost, so it is an error.
    if (!plain || (access != saGet && args.Count() == 1))
        Raise(WrongArguments, key);
    // obj.List(3) with a getter List without parameters first calls List and then takes item 3 of
    // what it answered.
    TScriptValue inner = machine.Call(*getter, code, this, {});  // the arguments belong to what it answers
    return UseVariable(inner, access, args);
}

void Instance::Run(const char* key)
{
    if (const Procedure* routine = type.Routine(key))
        machine.Call(*routine, code, this, {});
}

TScriptValue Machine::Create(const Global& className)
{
    auto* instance = new Instance(*this, *className.type, *className.code);
    // Held before the script runs, so an error in class_initialize releases the instance on the
    // way out. The mark then makes Lingers let it go without a class_terminate.
    TScriptValue held(instance);
    instance->terminated = true;  // one that could not be made has nothing to end
    instance->Run("class_initialize");
    instance->terminated = false;
    return held;
}

// Errors of Class_Terminate have nobody to go to.
void Machine::TerminateNow()
{
    // A class_terminate may lead here again. The inner call leaves at once, and the outer loop
    // finds what was added.
    if (terminating)
        return;
    const QScopedValueRollback once(terminating, true);
    const QScopedValueRollback<TScriptErrorState> sameError(err);
    // The list is taken out before it is walked, because a routine may add to dying while it runs.
    // The outer loop goes on until no new ones turn up.
    while (!dying.empty())
        for (TScriptValue& object : std::exchange(dying, {})) {
            try {
                static_cast<Instance*>(object.RawObject())->Run("class_terminate");
            } catch (const EScriptError&) {
            }
            // Lets each object go right after its routine; terminated is already set, so it does
            // not queue again.
            object = {};
        }
}

// --- coming in and going out

static thread_local Machine* innermost = nullptr;

Machine::Entry::Entry(Machine& entered)
    : held(&entered), machine(entered), outer(innermost), outerLocale(TScriptLocale::Current())
{
    // Checked before anything is counted, since the destructor does not run for an Entry whose
    // constructor threw.
    if (machine.cleared)
        Raise(ObjectNotSet);
    // Only the outermost entry starts the clock, so nested calls share one time limit. The locale
    // is chosen once and kept for later entries.
    if (machine.entries++ == 0) {
        machine.started = std::chrono::steady_clock::now();
        if (!machine.locale)
            machine.locale = machine.host ? machine.host->Locale : outerLocale;
    }
    innermost = &machine;
    TScriptLocale::Current() = machine.locale;
}

Machine::Entry::~Entry()
{
    // Clears while entries is still 1. Entries made by class_terminate then count from 2 and do
    // not start a second clearing when they leave.
    if (machine.entries == 1 && !machine.host)
        machine.Clear();
    machine.entries--;
    innermost = outer;
    TScriptLocale::Current() = outer ? outer->locale : outerLocale;  // a script may have set another meanwhile
}

void Machine::Close()
{
    // The time is noted before the host goes, because AskWhetherToGoOn measures from it once there
    // is none.
    closed = std::chrono::steady_clock::now();
    host = nullptr;
    // If nothing is running, leaving this entry clears the machine at once. Otherwise the count
    // stays above 1 here, and the entry of the running script clears it when it leaves.
    const Entry last(*this);
}

// Objects that hold each other go too.
void Machine::Clear()
{
    try {
        // Marks the living instances and queues those whose class_terminate has not run. The
        // routines run only after this loop, as they may make or release instances.
        for (Instance* instance : instances)
            if (!std::exchange(instance->terminated, true) && instance->type.Routine("class_terminate"))
                dying.emplace_back(instance);
        TerminateDying();
    } catch (const std::exception&) {  // it was stopped, and ends anyway
    }
    // Set only after the routines have run, since from here on an Entry raises ObjectNotSet and
    // Lingers queues no more.
    cleared = true;
    // Holds the instances while their fields are emptied. Otherwise clearing one could delete
    // another, whose destructor would change the list being walked.
    std::vector<TScriptValue> living(instances.begin(), instances.end());
    for (const TScriptValue& object : living)
        static_cast<Instance*>(object.RawObject())->fields.clear();
    dying.clear();
    memberSources.clear();
    globals.clear();
}

// Without a host nobody could stop it: it has a few seconds to end.
void Machine::AskWhetherToGoOn()
{
    using namespace std::chrono;
    constexpr int TicksBetween = 256;
    constexpr auto WithoutHost = 5s;
    // Refilled before the host is asked, so the next question is a full round away even if this
    // one throws.
    ticksLeft = TicksBetween;
    const auto now = steady_clock::now();
    const auto running = duration_cast<milliseconds>(now - started);
    // With a host a negative TimeOut means no limit, and the time runs from the outermost entry.
    // Without one it runs from Close, however long the script ran before.
    bool stop = host ? host->TimeOut >= 0 && running.count() > host->TimeOut : now - closed > WithoutHost;
    if (!stop && host && host->KeepRunning)
        stop = !std::function(host->KeepRunning)(running);  // a copy: the host may go meanwhile
    if (stop)
        throw EScriptStopped();
}

// --- names

Global& Machine::Declare(const QString& key)
{
    generation++;
    // Makes the entry if it is missing and otherwise gives back the present one unchanged; Link
    // needs this to let a variable keep its value.
    return globals[key];
}

void Machine::AddMembers(const TScriptValue& object)
{
    // The answer is dropped: the call stands here for its check, because Find later uses RawObject
    // without asking.
    object.ToObject();
    generation++;
    memberSources.push_back(object);
}

Global* Machine::FindDeclared(const QString& key)
{
    const auto found = globals.find(key);
    return found == globals.end() ? nullptr : &found->second;
}

Global* Machine::Find(const QString& key)
{
    if (Global* declared = FindDeclared(key))
        return declared;
    // Declared names win over members, and among the sources the one added first wins. The find is
    // stored as a global that is not public, so the next search ends at FindDeclared while Has
    // still hides it from outside.
    for (const TScriptValue& source : memberSources)
        if (source.RawObject()->Has(key))
            return &(globals[key] = {.kind = Global::MemberOfValue, .isPublic = false, .value = source});
    return nullptr;
}

const TScriptMembers& Machine::Members() const
{
    static const TScriptMembers none("VBScriptTypeInfo", {});
    return none;
}

bool Machine::Has(const QString& key) const
{
    const auto found = globals.find(key);
    // Class names stay hidden from outside even when public, because Invoke could neither call nor
    // read them.
    return found != globals.end() && found->second.isPublic && found->second.kind != Global::ClassName;
}

TScriptValue Machine::Invoke(const QString& key, TScriptAccess access, TScriptArgs args)
{
    // Asked before globals is indexed below, which would otherwise create an entry for an unknown
    // name.
    if (!Has(key))
        Raise(NoSuchMember, key);
    const Entry entry(*this);
    Global& global = globals[key];
    // Constants and procedures can only be read or called; after this, writing reaches nothing but
    // variables.
    if (global.kind != Global::Variable && access != saGet)
        Raise(IllegalAssignment, key);
    if (global.kind == Global::Routine)
        return Call(*global.procedure, *global.code, nullptr, args);
    return UseVariable(global.value, access, args);
}

// --- running

// What a program declares holds before its first statement. A variable that is there already keeps its value.
void Machine::Link(Linked& code, Frame& frame)
{
    const Program& program = *code.program;
    for (const Declaration& declaration : program.declared) {
        // Code run inside a procedure declares its variables in that procedure's frame. Its
        // procedures and classes still become globals further down.
        if (frame.procedure) {
            Initialize(frame.Added(declaration.key), declaration);
            continue;
        }
        Global& global = Declare(declaration.key);
        // A repeated plain declaration leaves the value alone. A constant, an array with sizes, or
        // a name that was a procedure or class before starts afresh.
        if (global.kind != Global::Variable || declaration.constant || declaration.sizes) {
            global = {.kind = declaration.constant ? Global::Constant : Global::Variable};
            Initialize(global.value, declaration);
        }
        global.isPublic = declaration.isPublic;
    }
    // Procedures with an owner belong to a class and are reached through it. The globals take bare
    // pointers into the program and to code, so both must live as long as the names do.
    for (const auto& procedure : program.procedures)
        if (!procedure->owner)
            Declare(procedure->key) = {
                .kind = Global::Routine, .isPublic = procedure->isPublic, .procedure = procedure.get(), .code = &code};
    for (const auto& type : program.classes)
        Declare(Key(type->name)) = {.kind = Global::ClassName, .type = type.get(), .code = &code};
}

TScriptValue Machine::Run(std::shared_ptr<const Program> program, Frame* caller)
{
    CheckStack();
    const auto code = std::make_shared<Linked>(std::move(program));
    // Kept because Link stores pointers into this code. A program with neither procedures nor
    // classes leaves none and may go when Run ends.
    if (!code->program->procedures.empty() || !code->program->classes.empty())
        kept.push_back(code);
    Frame outermost{*this, nullptr};
    // With a caller the program works in that frame and sees its variables; otherwise it gets one
    // without a procedure.
    Frame& frame = caller ? *caller : outermost;
    // The three settings are put back however the run ends, also after an error. Resuming after
    // errors starts switched off here, even if the caller has it on.
    const QScopedValueRollback itsCode(frame.code, code.get());
    const QScopedValueRollback itsErrors(frame.resumeNext, false);
    const QScopedValueRollback running(current, &frame);
    Link(*code, frame);
    if (code->program->expression)
        return code->program->expression->Value(frame);
    RunBlock(code->program->body, frame);
    return {};
}

TScriptValue Machine::Call(const Procedure& procedure, Linked& code, Instance* self, TScriptArgs args)
{
    // byValue has one entry for each parameter, so its size is the number of arguments required.
    if (size_t(args.Count()) != procedure.byValue.size())
        Raise(WrongArguments, procedure.key);
    CheckStack();
    Tick();
    const int count = procedure.SlotCount();
    QVarLengthArray<TScriptValue, 8> values(count);
    QVarLengthArray<TScriptValue*, 8> places(count);
    // Slot 0 takes the answer, the parameters follow from 1, and then the local variables. At
    // first each place points to the procedure's own value.
    for (int i = 0; i < count; i++)
        places[i] = &values[i];
    // By value the argument is copied into the slot. By reference the place points at the caller's
    // value, so an assignment in the procedure reaches the caller.
    for (int i = 0; i < args.Count(); i++)
        if (procedure.byValue[size_t(i)])
            values[i + 1] = args[i];
        else
            places[i + 1] = &args[i];
    // Starts behind the answer and the parameters. Only arrays need work, as other variables begin
    // Empty already.
    for (size_t i = procedure.byValue.size() + 1; i < procedure.declared.size(); i++)
        if (procedure.declared[i].sizes)
            Initialize(values[qsizetype(i)], procedure.declared[i]);
    Frame frame{*this, &code, &procedure, &code, self, places.data()};
    const QScopedValueRollback running(current, &frame);
    RunBlock(procedure.body, frame);
    // The body has left its answer in slot 0; if it assigned none, that is Empty.
    return std::move(values[0]);
}
}
