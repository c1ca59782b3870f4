#include "platform/script/error.h"
#include <pthread.h>

// The base class gets the description as UTF-8 for what(); the fields keep it as QString.
EScriptError::EScriptError(int number, const QString& description, const QString& source)
    : runtime_error(description.toStdString()), Number(number), Description(description), Source(source)
{}

namespace script {
QString Describe(int number)
{
    // Built on the first call and shared after that. TooDeep and OutOfMemory have the same text,
    // and a number without an entry, such as ObjectFailed, falls back to the unknown error.
    static const std::map<int, const char*> texts = {{InvalidCall, "Invalid procedure call or argument"},
        {Overflow, "Overflow"}, {OutOfMemory, "Out of memory"}, {SubscriptOutOfRange, "Subscript out of range"},
        {ArrayIsFixed, "This array is fixed or temporarily locked"}, {DivisionByZero, "Division by zero"},
        {TypeMismatch, "Type mismatch"}, {OutOfStack, "Out of stack space"}, {PermissionDenied, "Permission denied"},
        {ObjectNotSet, "Object variable not set"}, {InvalidUseOfNull, "Invalid use of Null"},
        {ObjectRequired, "Object required"}, {CannotCreateObject, "ActiveX component can't create object"},
        {NoSuchMember, "Object doesn't support this property or method"},
        {UnknownLocale, "Object doesn't support current locale setting"},
        {ArgumentNotOptional, "Argument not optional"},
        {WrongArguments, "Wrong number of arguments or invalid property assignment"},
        {NotACollection, "Object not a collection"},
        {KeyExists, "This key is already associated with an element of this collection"},
        {UndefinedVariable, "Variable is undefined"}, {IllegalAssignment, "Illegal assignment"},
        {UnqualifiedReference, "Invalid or unqualified reference"}, {UndefinedClass, "Class not defined"},
        {BadPattern, "Syntax error in regular expression"}, {ElementNotFound, "Element not found"},
        {TooDeep, "Out of memory"}, {SyntaxError, "Syntax error"}, {ExpectedOpening, "Expected '('"},
        {ExpectedClosing, "Expected ')'"}, {ExpectedBracket, "Expected ']'"},
        {ExpectedIdentifier, "Expected identifier"}, {ExpectedEquals, "Expected '='"}, {ExpectedIf, "Expected 'If'"},
        {ExpectedTo, "Expected 'To'"}, {ExpectedEnd, "Expected 'End'"}, {ExpectedFunction, "Expected 'Function'"},
        {ExpectedSub, "Expected 'Sub'"}, {ExpectedThen, "Expected 'Then'"}, {ExpectedWend, "Expected 'Wend'"},
        {ExpectedLoop, "Expected 'Loop'"}, {ExpectedNext, "Expected 'Next'"}, {ExpectedCase, "Expected 'Case'"},
        {ExpectedSelect, "Expected 'Select'"}, {ExpectedExpression, "Expected expression"},
        {ExpectedStatement, "Expected statement"}, {ExpectedEndOfStatement, "Expected end of statement"},
        {ExpectedInteger, "Expected integer constant"}, {ExpectedWith, "Expected 'With'"},
        {IdentifierTooLong, "Identifier too long"}, {InvalidNumber, "Invalid number"},
        {InvalidCharacter, "Invalid character"}, {UnterminatedString, "Unterminated string constant"},
        {InvalidMe, "Invalid use of 'Me' keyword"}, {InvalidExit, "Invalid 'exit' statement"},
        {NameRedefined, "Name redefined"}, {SubWithParentheses, "Cannot use parentheses when calling a Sub"},
        {ExpectedLiteral, "Expected literal constant"}, {ExpectedIn, "Expected 'In'"},
        {ExpectedClass, "Expected 'Class'"}, {OnlyInClass, "Must be defined inside a Class"},
        {ExpectedAccessor, "Expected Let or Set or Get in property declaration"},
        {ExpectedProperty, "Expected 'Property'"},
        {SecondDefault, "Cannot have multiple default property/method in a Class"},
        {SetterWithoutValue, "Property set or let must have at least one argument"}};
    const auto found = texts.find(number);
    return found == texts.end() ? "Unknown runtime error" : found->second;
}

EScriptError MakeError(Error number, const QString& name)
{
    // The number alone decides the source: 1001 to 1054 is the compiler, while 13, 5017 and 32811
    // are run time. A new compiler error has to lie in this range.
    const bool compiling = number >= TooDeep && number <= SetterWithoutValue;
    return {number, name.isEmpty() ? Describe(number) : Describe(number) + ": '" + name + '\'',
        compiling ? "VBScript compilation error" : "VBScript runtime error"};
}

void Raise(Error number, const QString& name) { throw MakeError(number, name); }

void RaiseAt(Error number, TScriptPlace place)
{
    EScriptError error = MakeError(number);
    error.Place = place;
    throw error;
}

// A quarter of the thread's stack stays for one statement and for what the program does when a script calls it.
static uintptr_t StackFloor()
{
    // If the attributes cannot be read, address and size stay 0, the floor is 0 and CheckStack
    // does not raise.
    pthread_attr_t attributes;
    void* lowest = nullptr;
    size_t size = 0;
    if (pthread_getattr_np(pthread_self(), &attributes) == 0) {
        pthread_attr_getstack(&attributes, &lowest, &size);
        pthread_attr_destroy(&attributes);
    }
    constexpr size_t MostUsed = 6 << 20;  // also where the system sets no limit
    // The stack grows down from lowest + size, and the floor lies below that by three quarters of
    // the size or by 6 MiB, whichever is less. A stack of 8 MiB keeps 2 MiB under the floor, one
    // of 1 MiB keeps 256 KiB.
    return uintptr_t(lowest) + size - std::min(size - size / 4, MostUsed);
}

void CheckStack()
{
    // Each thread has a stack of its own, so the floor is kept per thread. Recursive code has to
    // call this on its way down for the check to take effect.
    static thread_local const uintptr_t floor = StackFloor();
    if (uintptr_t(__builtin_frame_address(0)) < floor)
        Raise(OutOfStack);
}
}
