// Words, declarations, and what a name means.
#include "platform/script/parser.h"
#include "platform/script/library/library.h"
#include <QScopedValueRollback>

namespace script {
// The parser is gone when this returns; the program lives on through the shared pointer.
std::shared_ptr<const Program> Compile(const Source& source) { return Parser(source).Parse(); }

Parser::Parser(const Source& given) : source(given), tokens(Tokens(given.text)) {}

std::shared_ptr<const Program> Parser::Parse()
{
    // Set by the caller or by Option Explicit, which must be the first statement of the text.
    program->explicitOnly = source.explicitOnly;
    SkipSeparators();
    if (source.isExpression) {
        program->expression = ParseExpression();
        SkipSeparators();
    } else {
        if (Takes("option")) {
            Expect("explicit", SyntaxError);
            EndStatement();
            program->explicitOnly = true;
        }
        program->body = ParseBlock();
    }
    // ParseBlock also stops at a closing word that nothing opened, such as a stray Loop, and that
    // is refused here.
    if (Peek().kind != Token::End)
        Fail(source.isExpression ? SyntaxError : ExpectedStatement);
    // Resolving waits until all is read, because taken, the class members and the slots of each
    // procedure must be complete. A name that this text itself declares at its outermost level
    // does not look into the surrounding procedure.
    for (Name* name : outermost.used)
        Resolve(*name, outermost.taken.contains(name->key) ? nullptr : source.inside, nullptr);
    for (const auto& [name, procedure] : unresolved)
        Resolve(*name, procedure, procedure);
    return program;
}

// --- words

bool Parser::Sees(const char* word, size_t ahead) const
{
    const Token& token = Peek(ahead);
    // Bracketed names and literals never match, so [next] can be a variable and the text "end"
    // closes nothing.
    return (token.kind == Token::Word || token.kind == Token::Sign) && token.key == QLatin1StringView(word);
}

bool Parser::Takes(const char* word)
{
    const bool seen = Sees(word);
    at += seen;
    return seen;
}

void Parser::Expect(const char* word, Error otherwise)
{
    if (!Takes(word))
        Fail(otherwise);
}

bool Parser::SeesIdentifier(size_t ahead) const
{
    // In lower case, as the keys are compared. Words such as step, property, default and error are
    // not in it: they count by their position and can still be names.
    static const QSet<QString> reserved{"and", "byref", "byval", "call", "case", "class", "const", "dim", "do", "each",
        "else", "elseif", "empty", "end", "eqv", "exit", "false", "for", "function", "get", "goto", "if", "imp", "in",
        "is", "let", "loop", "me", "mod", "new", "next", "not", "nothing", "null", "on", "option", "or", "preserve",
        "private", "public", "redim", "resume", "select", "set", "stop", "sub", "then", "to", "true", "until", "wend",
        "while", "with", "xor"};
    const Token& token = Peek(ahead);
    return (token.kind == Token::Bracketed && !token.key.isEmpty())
        || (token.kind == Token::Word && !reserved.contains(token.key));
}

QString Parser::Identifier()
{
    if (!SeesIdentifier())
        Fail(ExpectedIdentifier);
    return tokens[at++].spelled;
}

bool Parser::SeesStatementEnd() const
{
    // End is included so that a body may share its line with End If. Else counts only within a
    // one-line If.
    return SeesLineEnd() || Sees(":") || (oneLineIfs && Sees("else")) || Sees("end");
}

void Parser::SkipSeparators()
{
    while (Peek().kind == Token::NewLine || Sees(":"))
        at++;
}

void Parser::EndStatement()
{
    // Checks without taking: the separator or closing word is left for the loop that called.
    if (!SeesStatementEnd())
        Fail(ExpectedEndOfStatement);
}

void Parser::EndBlock(const char* word, Error otherwise)
{
    Expect("end", ExpectedEnd);
    Expect(word, otherwise);
}

// --- declarations

void Parser::Claim(Scope& in, const QString& key)
{
    // The name must have just been taken, since the error points at the token before at. Callers
    // therefore claim it before they read on.
    if (in.taken.contains(key))
        RaiseAt(NameRedefined, tokens[at - 1].place);
    in.taken.insert(key);
}

// Returns false only with nothing taken: once Public or Private is passed, one of the branches
// below reads a declaration or fails.
bool Parser::ParseDeclaration()
{
    const bool scoped = Sees("public") || Sees("private"), isPublic = !Sees("private");
    if (scoped && scope->procedure)
        Fail(SyntaxError);
    at += scoped;
    // Default is a keyword only if another word follows, as in Public Default Function; otherwise
    // Public Default declares a variable of that name. Takes stands last so that it runs when the
    // rest holds.
    const bool isDefault = scoped && isPublic && Sees("default") && Peek(1).kind == Token::Word && Takes("default");
    // Without Get, Let or Set behind it, property is an ordinary name, as in property = 3.
    const bool property = Sees("property") && (Sees("get", 1) || Sees("let", 1) || Sees("set", 1));
    if ((property || isDefault) && !inClass)
        Fail(OnlyInClass);
    if (property || Sees("sub") || Sees("function"))
        ParseProcedure(isPublic, isDefault);
    else if (isDefault)
        Fail(SyntaxError);
    else if (Takes("const"))
        ParseConstants(isPublic);
    else if (scoped || Takes("dim"))
        ParseVariables(isPublic);
    else if (Sees("class"))
        ParseClass();
    else
        return false;
    return true;
}

void Parser::ParseVariables(bool isPublic)
{
    do {
        Declaration variable{.key = Key(Identifier()), .isPublic = isPublic};
        Claim(*scope, variable.key);
        // Sizes are counts, not bounds: Dim a(3, 4) stores 4 and 5. Dim a() stores an empty list,
        // which differs from no list at all. INT32_MAX is refused because adding 1 would overflow.
        if (Takes("(")) {
            variable.sizes.emplace();
            while (!Sees(")") && (variable.sizes->empty() || Takes(","))) {
                const TScriptValue& bound = Peek().value;
                if (Peek().kind != Token::Literal || !bound.IsWhole() || bound.ToInt() < 0
                    || bound.ToInt() == INT32_MAX)
                    Fail(ExpectedInteger);
                variable.sizes->push_back(tokens[at++].value.ToInt() + 1);
            }
            Expect(")", ExpectedClosing);
        }
        scope->declared->push_back(std::move(variable));
    } while (Takes(","));
}

TScriptValue Parser::ParseConstant()
{
    const TScriptPlace place = Peek().place;
    const Expression* value = ParseExpression();
    // Const a = (-5) passes, since brackets are peeled off and ParseOperand has folded the minus.
    // 1 + 2 and the names of other constants are no literals and fail.
    while (const auto* brackets = dynamic_cast<const Brackets*>(value))
        value = brackets->inner;
    const auto* literal = dynamic_cast<const Literal*>(value);
    if (!literal)
        RaiseAt(ExpectedLiteral, place);
    return literal->value;
}

void Parser::ParseConstants(bool isPublic)
{
    // A class body itself may hold no constants, but its procedures may.
    if (inClass && !scope->procedure)
        Fail(SyntaxError);
    do {
        const QString key = Key(Identifier());
        Claim(*scope, key);
        Expect("=", ExpectedEquals);
        scope->declared->push_back({.key = key, .constant = ParseConstant(), .isPublic = isPublic});
    } while (Takes(","));
}

void Parser::ParseParameters(Procedure& procedure)
{
    if (!Takes("("))
        return;
    while (!Sees(")") && (procedure.byValue.empty() || Takes(","))) {
        // A parameter is by reference unless ByVal is written. Entry i here belongs to declared[i
        // + 1], because declared[0] is the result.
        procedure.byValue.push_back(!Takes("byref") && Takes("byval"));
        procedure.declared.push_back({Key(Identifier())});
        Claim(*scope, procedure.declared.back().key);
        // Empty brackets after a parameter are accepted and leave no trace.
        if (Takes("("))
            Expect(")", ExpectedClosing);
    }
    Expect(")", ExpectedClosing);
}

// Outside of classes the last procedure of a name holds. In a class only the three of a property share one.
void Parser::Enter(Procedure& procedure, TScriptAccess access, bool isDefault)
{
    if (!inClass)
        return;
    Class::Member& member = inClass->members[procedure.key];
    // A Sub or Function takes the saGet place, as Property Get does, so these clash under one
    // name. The check for fields needs the scope of the class, so ParseProcedure must call this
    // before it switches scope.
    if (member.routines[access] || scope->taken.contains(procedure.key))
        Fail(NameRedefined);
    member.routines[access] = &procedure;
    // The exchange stores the new key and gives back the old one; if that was not empty, there was
    // a default already.
    if (isDefault && !std::exchange(inClass->defaultKey, procedure.key).isEmpty())
        Fail(SecondDefault);
}

void Parser::ParseProcedure(bool isPublic, bool isDefault)
{
    if (scope->procedure || oneLineIfs)
        Fail(SyntaxError);
    const bool property = Takes("property"), sub = !property && Sees("sub");
    const TScriptAccess access = Sees("let") ? saLet : Sees("set") ? saSet : saGet;
    at++;
    // Held by pointer, so the addresses kept in class members and in unresolved stay valid as the
    // list grows.
    Procedure& procedure = *program->procedures.emplace_back(std::make_unique<Procedure>());
    procedure.key = Key(Identifier());
    procedure.isPublic = isPublic;
    procedure.answers = !sub && access == saGet;
    procedure.owner = inClass;
    // Slot 0 is the result. A Sub has it too, under an empty key that no name can match, so
    // parameters start at slot 1 in either case.
    procedure.declared.push_back({procedure.answers ? procedure.key : QString()});
    Enter(procedure, access, isDefault);

    const char* word = property ? "property" : sub ? "sub" : "function";
    // The name of a function is taken from the start, so that its parameters and variables cannot
    // hide its result.
    Scope own{.declared = &procedure.declared,
        .taken = {procedure.declared[0].key},
        .procedure = &procedure,
        .exitWord = word};
    const QScopedValueRollback inner(scope, &own);
    ParseParameters(procedure);
    // The value to be assigned needs a parameter to arrive in.
    if (access != saGet && procedure.byValue.empty())
        Fail(SetterWithoutValue);
    procedure.body = ParseBlock();
    EndBlock(word, property ? ExpectedProperty : sub ? ExpectedSub : ExpectedFunction);
    // The scope ends here, but fields and outer declarations may still follow, so its names are
    // handed on to Parse.
    for (Name* name : own.used)
        unresolved.emplace_back(name, &procedure);
}

void Parser::ParseClass()
{
    if (scope != &outermost || oneLineIfs)
        Fail(SyntaxError);
    at++;
    Class& type = *program->classes.emplace_back(std::make_unique<Class>());
    type.name = Identifier();
    Claim(outermost, Key(type.name));
    Scope own{&type.fields};
    const QScopedValueRollback inner(scope, &own);
    const QScopedValueRollback within(inClass, &type);
    for (SkipSeparators(); !Sees("end"); SkipSeparators()) {
        // Nothing but declarations may stand in a class. If the text runs out, this fails too, so
        // the loop ends.
        if (!ParseDeclaration())
            Fail(Sees("property") ? ExpectedAccessor : ExpectedEnd);
        EndStatement();
    }
    // Fields are numbered in the order of their declaration. A routine of the same name that came
    // before its field escapes Claim and is caught here.
    for (int i = 0; const Declaration& field : type.fields)
        if (!type.members.emplace(field.key, Class::Member{.field = i++}).second)
            Fail(NameRedefined);
    // A copy, so it must wait until all routines of the default member have been entered.
    if (!type.defaultKey.isEmpty())
        type.members[{}] = type.members[type.defaultKey];
    EndBlock("class", ExpectedClass);
}

// --- names

static bool ResolveInProcedure(Name& name, const Procedure& procedure)
{
    const auto found = std::ranges::find(procedure.declared, name.key, &Declaration::key);
    if (found == procedure.declared.end())
        return false;
    // The position in declared is the slot, so the list must not be reordered once names are
    // resolved.
    name.slot = int(found - procedure.declared.begin());
    name.kind = found->constant ? Name::Constant : name.slot == 0 ? Name::Result : Name::Local;
    name.constant = found->constant.value_or(TScriptValue());
    return true;
}

static bool ResolveInClass(Name& name, const Class& type)
{
    const auto found = type.members.find(name.key);
    if (found == type.members.end())
        return false;
    // Points into the map of the class, whose entries stay where they are when others are added.
    name.member = &found->second;
    name.slot = found->second.field;
    name.kind = name.slot >= 0 ? Name::Field : Name::Routine;
    return true;
}

// Code of Execute sees a procedure that is compiled already: that one gets no further slots.
void Parser::Resolve(Name& name, const Procedure* procedure, Procedure* growing)
{
    // What is nearest wins: the procedure's own names, then the members of its class, then
    // builtins and globals.
    if (procedure
        && (ResolveInProcedure(name, *procedure) || (procedure->owner && ResolveInClass(name, *procedure->owner))))
        return;
    name.builtin = Builtin(name.key);
    name.builtinConstant = BuiltinConstant(name.key);
    // All names with the same key share one number, which is the position of the key in
    // globalKeys.
    if (!globalNumbers.contains(name.key)) {
        globalNumbers.insert(name.key, int(program->globalKeys.size()));
        program->globalKeys.push_back(name.key);
    }
    name.global = globalNumbers.value(name.key);
    const bool known = name.builtin || name.builtinConstant || outermost.taken.contains(name.key)
        || program->explicitOnly;
    // SlotCount is the next free slot: with three declared and none spare, the first such name
    // gets 3 and the next 4. A declaration added later would collide with these.
    if (growing && !known && !growing->spareSlots.contains(name.key))
        growing->spareSlots.insert(name.key, growing->SlotCount());
    name.slot = procedure ? procedure->spareSlots.value(name.key, -1) : -1;
}
}
