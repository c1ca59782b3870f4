// The kinds of expressions.
#pragma once
#include "platform/script/operators.h"
#include "platform/script/program.h"

namespace script {
struct Global;

struct Literal final : Expression {
    explicit Literal(TScriptValue given) : value(std::move(given)) {}
    TScriptValue Value(Frame&) const override { return value; }
    const TScriptValue value;  // never an array or an object: those belong to one thread
};

struct Name final : Expression {
    explicit Name(QString name) : spelled(std::move(name)), key(Key(spelled)) {}
    TScriptValue Value(Frame& frame) const override;
    TScriptValue Call(Frame& frame, const Expressions& args) const override;
    void Put(Frame& frame, const Expressions* args, TScriptValue value, TScriptAccess access) const override;
    TScriptValue* Variable(Frame& frame) const override;
    bool IsResult() const override { return kind == Result; }
    TScriptValue& Declared(Frame& frame) const;  // as a variable, which ReDim makes even under Option Explicit

    const QString spelled, key;
    // What the compiler found when the scope of the name had ended.
    enum Kind { Local, Result, Constant, Field, Routine, Outer } kind = Outer;
    int slot = -1;  // of the call or the object; of an outer name the spare one
    TScriptValue constant;
    const Class::Member* member = nullptr;
    int global = -1;
    const TScriptMember* builtin = nullptr;  // these two serve where the script has nothing of that name
    const TScriptValue* builtinConstant = nullptr;
private:
    TScriptValue* OuterVariable(Frame& frame, bool create) const;
    TScriptValue Use(Frame& frame, TScriptAccess access, TScriptArgs args) const;
};

struct Me : Expression {
    TScriptValue Value(Frame& frame) const override;
};

struct New : Expression {
    explicit New(const Name* name) : className(name) {}
    TScriptValue Value(Frame& frame) const override;
    const Name* const className;
};

struct Member : Expression {
    Member(const Expression* of, const QString& name) : object(of), key(Key(name)) {}
    TScriptValue Value(Frame& frame) const override { return Call(frame, {}); }
    TScriptValue Call(Frame& frame, const Expressions& args) const override;
    void Put(Frame& frame, const Expressions* args, TScriptValue value, TScriptAccess access) const override;
    const Expression* const object;  // null: that of With
    const QString key;
private:
    TScriptValue Object(Frame& frame) const;
};

struct Apply : Expression {  // a call, or an item
    Apply(const Expression* to, Expressions given) : target(to), args(std::move(given)) {}
    TScriptValue Value(Frame& frame) const override { return target->Call(frame, args); }
    void Put(Frame& frame, const Expressions* more, TScriptValue value, TScriptAccess access) const override;
    TScriptValue& Storage(Frame& frame, TScriptValue& spare) const override;
    const Expression* const target;
    const Expressions args;
};

struct Brackets : Expression {  // makes a value of a variable
    explicit Brackets(const Expression* inside) : inner(inside) {}
    TScriptValue Value(Frame& frame) const override { return inner->Value(frame); }
    const Expression* const inner;
};

struct Unary : Expression {
    Unary(TScriptValue (*apply)(const TScriptValue&), const Expression* to) : operation(apply), operand(to) {}
    TScriptValue Value(Frame& frame) const override { return operation(operand->Value(frame)); }
    TScriptValue (*const operation)(const TScriptValue&);
    const Expression* const operand;
};

struct Binary : Expression {
    Binary(Operator apply, const Expression* a, const Expression* b) : operation(apply), left(a), right(b) {}
    TScriptValue Value(Frame& frame) const override;
    const Operator operation;
    const Expression *const left, *const right;
};

struct Comparison : Expression {
    using Test = bool (*)(std::partial_ordering);
    Comparison(Test accepts, const Expression* a, const Expression* b);
    TScriptValue Value(Frame& frame) const override;
    const Test test;
    const Expression *const left, *const right;
    const Mixed mixed;
};
Mixed HowToCompare(const Expression* a, const Expression* b);

struct Concatenation : Expression {
    TScriptValue Value(Frame& frame) const override { return Join(frame, nullptr); }
    TScriptValue Join(Frame& frame, TScriptValue* replaced) const;  // the variable that will take the result
    Expressions parts;
};
}
